/*
 * Builds the errors of parsers and prints them as a kind with named fields in braces. The macro
 * list that declares the kinds is expanded again here into a table of names, so printing only has
 * to pair each stored field with the name at the same index. Copies of an error share one constant
 * record.
 */
#include "vek-core/src/error.hpp"

#include <algorithm>
#include <array>
#include <cassert>
#include <vector>

namespace vek_core {
namespace {

struct Shape {
  std::string_view name;
  std::array<std::string_view, 3> fields;
};
constexpr Shape shapes[] = {
#define X(kind, ...) {#kind, {__VA_ARGS__}},
    VEK_ERROR_KINDS(X)
#undef X
};

// The enumeration expands the same list in the same order, so its value is the index of the row.
const Shape& shape(VekErrorKind kind) { return shapes[static_cast<size_t>(kind)]; }

std::string quoted(std::string_view text, char quote) {
  std::string result(1, quote);
  for (const char byte : text) {
    if (byte == '\\' || byte == quote) {
      result += {'\\', byte};
    } else if (const auto named = std::string_view("\0\t\n\r", 4).find(byte); named != std::string_view::npos) {
      // The explicit length 4 is needed because the literal begins with a zero byte, which would
      // otherwise end it. A newline is found at index 2 and gives `n`.
      result += {'\\', "0tnr"[named]};
    } else if ((byte >= 0 && byte < 0x20) || byte == 0x7f) {
      constexpr std::string_view digits = "0123456789abcdef";
      result += "\\u{";
      if (byte >= 16) result += digits[byte >> 4];
      result += {digits[byte & 15], '}'};
    } else {
      result += byte;
    }
  }
  return result += quote;
}

struct Print {
  std::string operator()(const std::string& text) const { return quoted(text, '"'); }
  std::string operator()(const VekError::Character& character) const { return quoted(character.utf8, '\''); }
  std::string operator()(uint64_t number) const { return std::to_string(number); }
  std::string operator()(std::optional<uint32_t> source_id) const {
    return source_id ? "Some(" + std::to_string(*source_id) + ")" : "None";
  }
};

}  // namespace

struct VekError::Record {
  VekErrorKind kind;
  std::vector<Field> fields;
};

VekError::VekError(VekErrorKind kind, std::initializer_list<Field> fields)
    : record_(std::make_shared<Record>(Record{kind, fields})) {
  // Names a kind doesn't use are empty in the table, so the others must match the fields given.
  assert(std::ranges::count_if(shape(kind).fields, [](std::string_view name) { return !name.empty(); }) ==
         std::ssize(record_->fields));
}

VekErrorKind VekError::kind() const { return record_->kind; }

std::string VekError::to_string() const {
  const Shape& names = shape(kind());
  std::string text(names.name);
  for (size_t i = 0; i < record_->fields.size(); ++i) {
    text += i == 0 ? " { " : ", ";
    text += names.fields[i];
    text += ": " + std::visit(Print(), record_->fields[i]);
  }
  // The opening brace comes with the first field, so this relies on each kind having at least one.
  return text + " }";
}

}  // namespace vek_core
