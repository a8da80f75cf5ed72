/*
 * Finds the double that an exact term stands for, and tells terms that can have none from terms
 * whose value merely can't be computed here. MachineValues does the computing, while Lacks walks a
 * term without a value and ranks the reasons it meets. Both get their rule for odd roots from
 * values_in, so they agree on which terms have a value.
 */
#include "morvex-engine/src/plot/numeric_value.hpp"

#include <algorithm>
#include <unordered_map>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/machine_value.hpp"

namespace morvex_engine::plot {
namespace {

MachineValues values_in(const Session& session) {
  using enum MachineValues::OddRoots;
  return MachineValues(session.terms, {}, session.matrix_surface_mode ? Complex : Real);
}

// Why a term has no value. Of the reasons of several operands the last one here counts.
enum class Lack : uint8_t {
  None,
  Gap,
  Name,  // a gap in arithmetic; but another operator may bind it, as an integral does
  Undecided,
};

class Lacks {
 public:
  explicit Lacks(const Session& session) : session_(session), terms_(session.terms), values_(values_in(session)) {}

  Lack of(TermId term) {
    if (values_.of(term)) return Lack::None;
    if (terms_.symbol(term)) return is_imaginary_unit(session_, term) ? Lack::Gap : Lack::Name;
    if (const auto known = known_.find(term); known != known_.end()) return known->second;
    // The right side is evaluated first, so the recursion has filled the map before this slot is
    // made. A shared subterm is walked once.
    return known_[term] = of_compound(term);
  }

 private:
  Lack of_compound(TermId term) {
    const auto head = terms_.head(term);
    // A walk cut short by a low stack proves nothing, so it's answered like an unknown head.
    if ((head && !head->semantic()) || StackGuard::low()) return Lack::Undecided;
    const Children parts = terms_.children(term);
    Lack inside = parts.empty() || divides_by_zero(term) ? Lack::Gap : Lack::None;
    for (const TermId part : parts) inside = std::max(inside, of(part));
    // The operands may all have values and the result still none, as in an overflow: max(None,
    // Gap) is Gap. A Name or Undecided inside outranks that and stays.
    if (head && MachineValues::computes(*head->semantic(), parts.size())) return std::max(inside, Lack::Gap);
    // For other operators only a Gap inside settles the matter. In Floor[0.3*Pi] the operand has a
    // value, so the whole is Undecided.
    return inside == Lack::Gap ? Lack::Gap : Lack::Undecided;
  }

  bool divides_by_zero(TermId term) {
    const bool divides =
        terms_.is_application(term, SemanticOperator::Mod) || terms_.is_application(term, SemanticOperator::Quotient);
    const Children parts = terms_.children(term);
    const auto divisor = divides && parts.size() == 2 ? values_.of(parts[1]) : std::nullopt;
    return divisor && divisor->value == 0;
  }

  const Session& session_;
  const TermStore& terms_;
  MachineValues values_;
  std::unordered_map<TermId, Lack> known_;
};

}  // namespace

std::optional<double> numeric_value(const Session& session, TermId term) {
  const auto found = values_in(session).of(term);
  return found ? std::optional(found->value) : std::nullopt;
}

bool is_undecided(const Session& session, TermId term) { return Lacks(session).of(term) == Lack::Undecided; }

}  // namespace morvex_engine::plot
