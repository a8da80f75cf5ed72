/*
 * Names the condition kinds through a table indexed by the enum value, so the names must stand in
 * the order of ConditionKind.
 */
#include "morvex-types/src/assumption.hpp"

#include <iterator>

namespace morvex_types {

namespace {
constexpr std::string_view kind_names[] = {
    "Equal",    "NotEqual",    "Less", "LessEqual", "Greater", "GreaterEqual",  "Integer",
    "Positive", "NonNegative", "Real", "Complex",   "NonZero", "SymbolNonZero", "SymbolReal",
};
// SymbolReal is 13, so 14 names are required; their order isn't checked.
static_assert(std::size(kind_names) == static_cast<std::size_t>(ConditionKind::SymbolReal) + 1);
}  // namespace

std::string_view as_str(ConditionKind kind) { return kind_names[static_cast<std::size_t>(kind)]; }

}  // namespace morvex_types
