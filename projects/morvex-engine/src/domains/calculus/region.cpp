/*
 * Builds the condition terms for regions of convergence: either the variable is a member of a
 * named set, or a measure of it, its real part or absolute value, exceeds a bound.
 */
#include "morvex-engine/src/domains/calculus/region.hpp"

namespace morvex_engine::calculus {
namespace {

RegionOfConvergence member_of(const Workspace& work, SymbolId variable, std::string_view set) {
  return {work.apply(SemanticOperator::MemberOf, {work.symbol(variable), work.symbol(set)}), true};
}

// The comparison is strict, so the boundary is left out: for s and a bound of 2 the condition is
// Greater[RealPart[s], 2].
RegionOfConvergence greater(const Workspace& work, SemanticOperator measure, SymbolId variable, TermId bound) {
  return {work.apply(SemanticOperator::Greater, {work.apply(measure, {work.symbol(variable)}), bound}), true};
}

}  // namespace

RegionOfConvergence entire_plane(const Workspace& work, SymbolId s) { return member_of(work, s, "Complexes"); }

RegionOfConvergence real_line(const Workspace& work, SymbolId w) { return member_of(work, w, "Reals"); }

RegionOfConvergence re_s_greater(const Workspace& work, SymbolId s, TermId bound) {
  return greater(work, SemanticOperator::RealPart, s, bound);
}

RegionOfConvergence abs_z_greater(const Workspace& work, SymbolId z, TermId radius) {
  return greater(work, SemanticOperator::Abs, z, radius);
}

}  // namespace morvex_engine::calculus
