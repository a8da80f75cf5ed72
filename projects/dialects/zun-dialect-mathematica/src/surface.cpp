/*
 * Keeps the names of built-in operators in both directions, in one table that is filled on first
 * use. An operator starts with its debug label as both names, then the rows of exceptions
 * overwrite those. Last, the typed names are turned round into a map and the synonyms are added.
 * Reading a name searches that map, while printing indexes an array by the operator's byte.
 */
#include "dialects/zun-dialect-mathematica/src/surface.hpp"

#include <array>
#include <unordered_map>

namespace zun_dialect_mathematica {
namespace {

using morvex_ir::ElementaryFunction;
using morvex_ir::SemanticOperator;
using enum SemanticOperator::Kind;

// An operator is typed and printed by its label, except for these. What has no typed name never comes from a text.
struct Names {
  SemanticOperator semantic;
  // An empty typed name keeps the operator out of the typed map, even though its label would have
  // put it there.
  std::string_view typed, printed;
};
constexpr Names other_names[] = {
    {Add, "Plus", "Plus"},
    {Multiply, "Times", "Times"},
    {Negate, "Minus", "Minus"},
    // These may be names of a user's functions. Where they aren't, the engine takes their calls for the operators.
    {ElementwiseMultiply, "", "DotTimes"},
    {ElementwiseDivide, "", "DotDivide"},
    {ElementwisePower, "", "DotPower"},
    {Determinant, "", "Determinant"},
    {ElementwiseAnd, "", "ElementwiseAnd"},
    {ElementwiseOr, "", "ElementwiseOr"},
    {Identical, "SameQ", "Identical"},
    {Unidentical, "UnsameQ", "Unidentical"},
    {TrueQ, "", "TrueQ"},
    {ApplyHead, "", "Application"},
    {Size, "Dimensions", "Dimensions"},
    {Zeros, "", "Zeros"},
    {Ones, "", "Ones"},
    {Eye, "IdentityMatrix", "IdentityMatrix"},
    {RuleDeferred, "RuleDelayed", "RuleDelayed"},
    {CollectMatches, "", "CollectMatches"},
    {Matches, "", "Matches"},
    {MemberOf, "Element", "Element"},
    {RealPart, "Re", "Re"},
    {ImaginaryPart, "Im", "Im"},
    // "Sqrt" and "Abs" are typed for the general operators.
    {ElementaryFunction::Sqrt, "", "Sqrt"},
    {ElementaryFunction::Abs, "", "Abs"},
    {PolyGamma, "", "PolyGamma"},
    {Differentiate, "", "Differentiate"},
    {Integrate, "", "Integrate"},
    {Limit, "", "Limit"},
    {Series, "", "Series"},
    {LaurentSeries, "", "LaurentSeries"},
    {Asymptotic, "", "Asymptotic"},
    {Residue, "", "Residue"},
    {DSolve, "", "DSolve"},
    {LaplaceTransform, "", "LaplaceTransform"},
    {FourierTransform, "", "FourierTransform"},
    {ZTransform, "", "ZTransform"},
    {Divergence, "", "Divergence"},
    {Curl, "", "Curl"},
};

// Further names that are only typed.
constexpr std::pair<std::string_view, SemanticOperator> synonyms[] = {
    {"Span", Range}, {"Total", Sum}, {"Det", Determinant}, {"HoldForm", Hold}, {"HeavisideTheta", UnitStep},
};

struct Tables {
  std::unordered_map<std::string_view, SemanticOperator> typed;
  std::array<std::string_view, 256> printed;  // by the operator's byte

  Tables() {
    std::array<std::string_view, 256> typed_names;
    constexpr uint32_t codes = 296;
    // Codes run to 295, past the 256 slots, so the slot is the operator's byte and not the code.
    // Codes without an operator are skipped.
    for (uint32_t code = 0; code < codes; ++code)
      if (const auto semantic = SemanticOperator::from_discriminant(code))
        typed_names[semantic->byte()] = printed[semantic->byte()] = semantic->debug_label();
    // Has to follow the labels, since it replaces them: Identical ends up typed as "SameQ" and
    // printed as "Identical".
    for (const Names& row : other_names) {
      typed_names[row.semantic.byte()] = row.typed;
      printed[row.semantic.byte()] = row.printed;
    }
    // Slots that are still empty or were emptied by a row are passed over. If two slots had the
    // same typed name, emplace would keep the one with the lower byte.
    for (size_t byte = 0; byte < typed_names.size(); ++byte)
      if (!typed_names[byte].empty())
        typed.emplace(typed_names[byte], SemanticOperator::from_byte(static_cast<uint8_t>(byte)));
    // insert doesn't replace a name that is already there. "Det" is read as Determinant, whose own
    // row has no typed name, and is printed back as "Determinant".
    typed.insert(std::begin(synonyms), std::end(synonyms));
  }
};

// Built once, by the first call, even if several threads make it together.
const Tables& tables() {
  static const Tables tables;
  return tables;
}

}  // namespace

std::optional<SemanticOperator> surface_to_semantic(std::string_view name) {
  const auto row = tables().typed.find(name);
  return row == tables().typed.end() ? std::nullopt : std::optional(row->second);
}

std::string_view semantic_to_surface(SemanticOperator semantic) { return tables().printed[semantic.byte()]; }

}  // namespace zun_dialect_mathematica
