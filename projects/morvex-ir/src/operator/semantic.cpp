/*
 * Expands the operator lists of the header at compile time into two tables: by_byte gives an
 * operator's label and code, by_code leads from a code back to the byte. The methods at the end
 * are plain lookups in them. A byte or code outside the tables stops the build, because at() can't
 * throw in a constant expression.
 */
#include "morvex-ir/src/operator/semantic.hpp"

#include <array>

namespace morvex_ir {
namespace {

struct Row {
  std::string_view label;
  uint32_t code = 0;
};

constexpr std::size_t operator_bytes = 162;
constexpr std::size_t code_limit = 296;

constexpr auto by_byte = [] {
  std::array<Row, operator_bytes> rows{};
#define X(label, byte, code) rows.at(byte) = {#label, code};
  MORVEX_ELEMENTARY_FUNCTIONS(X)
  MORVEX_OPERATORS(X)
#undef X
  return rows;
}();

// The free byte doubles as the mark for codes without an operator, code 0 among them.
constexpr uint8_t no_operator = 138;

constexpr auto by_code = [] {
  std::array<uint8_t, code_limit> bytes{};
  bytes.fill(no_operator);
  for (std::size_t byte = 0; byte < operator_bytes; ++byte)
    if (by_byte[byte].code) bytes.at(by_byte[byte].code) = static_cast<uint8_t>(byte);
  return bytes;
}();

constexpr std::size_t operators = [] {
  std::size_t count = 0;
  for (uint8_t byte : by_code) count += byte != no_operator;
  return count;
}();
// Two rows with one byte or one code would leave fewer.
static_assert(operators == 161 && by_byte[no_operator].code == 0);

}  // namespace

uint32_t SemanticOperator::discriminant() const { return by_byte[byte_].code; }

std::string_view SemanticOperator::debug_label() const { return by_byte[byte_].label; }

std::optional<SemanticOperator> SemanticOperator::from_discriminant(uint32_t code) {
  if (code >= code_limit || by_code[code] == no_operator) return std::nullopt;
  return from_byte(by_code[code]);
}

}  // namespace morvex_ir
