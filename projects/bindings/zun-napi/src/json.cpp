/*
 * Carries values between JSON text and the engine's terms with the library's Value in between:
 * read() and json_to_term() lead in, term_to_json() and write() lead out. Errors are returned as
 * text, and the exceptions of the parser are turned into it. Depth is limited in two ways: read()
 * counts brackets before the library sees the text, and the recursive functions ask
 * StackGuard::low(). Objects can be read and written, but no term is made from one or gives one.
 */
#include "bindings/zun-napi/src/json.hpp"

#include <cmath>
#include <nlohmann/json.hpp>

#include "base/src/stack_guard.hpp"
#include "base/src/try.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace zun_napi::json {

using morvex_engine::Session;
using morvex_ir::TermKind;
using morvex_ir::TermStore;
using morvex_numeric::NumericValue;

namespace {

constexpr const char* too_deep = "nested too deep";

std::unexpected<std::string> not_json(const std::string& reason) {
  return std::unexpected("term_not_json_surface:" + reason);
}

// The library reads any nesting and then overflows the stack with it. Behind the first mistake in the text the count
// may be wrong; the text is refused anyway.
bool is_nested_too_deep(std::string_view text) {
  size_t nesting = 0;
  bool in_string = false;
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (in_string) {
      // Passes over the escaped character, so that in "a\"[" the inner quote doesn't end the
      // string and the bracket isn't counted.
      if (c == '\\') ++i;
      if (c == '"') in_string = false;
    } else if (c == '"') {
      in_string = true;
    } else if (c == '[' || c == '{') {
      // Exactly max_nesting levels are still accepted; one more is refused.
      if (++nesting > max_nesting) return true;
    } else if ((c == ']' || c == '}') && nesting > 0) {
      --nesting;
    }
  }
  return false;
}

// "[json.exception...] parse error at line 1, column 2: ...; last read: '...'" without the name and the quotation.
std::string description(const Value::parse_error& error) {
  std::string_view text = error.what();
  // Where the marker is missing, find() gives npos and the text stays whole.
  text = text.substr(0, text.find("; last read: "));
  return std::string(text.substr(text.find("] ") + 2));
}

// Invalid UTF-8 becomes the replacement character here, where the library's default would throw.
std::string atom_text(const Value& atom) { return atom.dump(-1, ' ', false, Value::error_handler_t::replace); }

// Arrays and objects are written here, because the library doesn't look how much stack is left.
bool append(const Value& value, std::string& text) {
  if (StackGuard::low()) return false;
  if (value.is_number_integer()) {
    // is_number_integer() holds for unsigned values too, and these need their own getter:
    // 18446744073709551615 taken as int64_t would be written as -1.
    text += value.is_number_unsigned() ? std::to_string(value.get<uint64_t>()) : std::to_string(value.get<int64_t>());
    return true;
  }
  if (!value.is_structured()) {
    text += atom_text(value);
    return true;
  }
  text += value.is_array() ? '[' : '{';
  for (auto item = value.begin(); item != value.end(); ++item) {
    if (item != value.begin()) text += ',';
    if (value.is_object()) text += atom_text(item.key()) + ':';
    // The text is left half written on failure, and write() then drops it.
    if (!append(*item, text)) return false;
  }
  text += value.is_array() ? ']' : '}';
  return true;
}

TermId double_to_term(Session& session, double value) {
  constexpr double end = 0x1p63;
  // 2^63 itself is left out, because int64_t ends one below it, while -2^63 still fits. So 1e3
  // becomes the integer 1000, and 0.5 and 1e19 stay floating. NaN fails the first comparison and
  // the infinities fail the range, so the cast never sees them.
  const bool is_integer = value == std::trunc(value) && value >= -end && value < end;
  return is_integer ? push_int(session, static_cast<int64_t>(value)) : push_number(session, value);
}

std::expected<Value, std::string> number_to_json(const NumericValue& number) {
  if (const auto integer = number.as_exact_integer()) return *integer;
  const auto real = morvex_numeric::kernel_number::to_f64_lossy(number);
  if (!real) return std::unexpected("number_not_json_representable");
  // JSON has no infinity and no NaN, so both become null.
  return std::isfinite(*real) ? Value(*real) : Value();
}

std::string application_text(const TermStore& terms, TermId term) {
  const auto semantic = terms.head(term)->semantic();
  return "unevaluated_application head=" + std::string(semantic ? semantic->debug_label() : "extension") +
         " argc=" + std::to_string(terms.children(term).size());
}

// All levels draw on the same room, passed by reference. A term that occurs twice is charged
// twice, as it is copied twice: a list that holds one sublist twice, and so on for 30 levels,
// takes few terms but would grow to 2^30 items.
std::expected<Value, std::string> term_to_json(const TermStore& terms, TermId term, size_t& room) {
  if (!terms.contains(term)) return std::unexpected("term_out_of_range");
  const std::string* text = terms.text(term);
  const size_t size = sizeof(Value) + (text ? text->size() : 0);
  // Compared before it is subtracted, since the unsigned room would wrap round below zero.
  if (size > room) return not_json("too_large");
  room -= size;
  switch (terms.node(term).kind()) {
    case TermKind::Number:
      return number_to_json(*terms.number(term));
    case TermKind::String:
      return *text;
    case TermKind::Boolean:
      return *terms.boolean(term);
    case TermKind::Null:
      return Value();
    case TermKind::Symbol:
      return not_json("symbol_atom");
    case TermKind::Constant:
      return not_json("atom_not_json");
    case TermKind::Application:
      return not_json(application_text(terms, term));
    case TermKind::Collection:
      break;
  }
  // Only collections get this far, and only they recurse.
  if (StackGuard::low()) return std::unexpected(too_deep);
  Value::array_t items;
  // The first item that can't be converted ends the whole list, so a single symbol inside makes an
  // error and not a shorter array.
  for (const TermId item : terms.children(term)) items.push_back(TRY(term_to_json(terms, item, room)));
  return items;
}

}  // namespace

// Lets the library judge: dump() in its default, strict mode throws a type_error at the first
// invalid byte. The text it writes is thrown away.
bool is_utf8(std::string_view text) {
  try {
    (void)Value(text).dump();
    return true;
  } catch (const Value::type_error&) {
    return false;
  }
}

std::expected<Value, std::string> read(std::string_view text) {
  // The library takes a zero byte for the end and would pass over what follows.
  if (const size_t zero = text.find('\0'); zero != text.npos) {
    return std::unexpected("parse error: zero byte at offset " + std::to_string(zero));
  }
  if (is_nested_too_deep(text)) return std::unexpected(too_deep);
  try {
    return Value::parse(text);
  } catch (const Value::parse_error& error) {
    return std::unexpected(description(error));
  } catch (const Value::out_of_range&) {
    // 1e999 is correct JSON, but no finite double can hold it.
    return std::unexpected("parse error: a number is out of range");
  }
}

std::expected<std::string, std::string> write(const Value& value) {
  std::string text;
  if (!append(value, text)) return std::unexpected(too_deep);
  return text;
}

std::expected<TermId, std::string> json_to_term(Session& session, const Value& value) {
  if (StackGuard::low()) return std::unexpected(too_deep);
  switch (value.type()) {
    case Value::value_t::null:
      return push_null(session);
    case Value::value_t::boolean:
      return push_bool(session, value.get<bool>());
    case Value::value_t::number_integer:
      return push_int(session, value.get<int64_t>());
    case Value::value_t::number_unsigned:
      // The parser stores integers without a minus sign as unsigned, so 5 comes here and becomes
      // an integer. 9223372036854775808 is one too large for int64_t and falls through to the
      // doubles, where digits beyond a double's precision are lost.
      if (std::in_range<int64_t>(value.get<uint64_t>())) return push_int(session, value.get<int64_t>());
      [[fallthrough]];
    case Value::value_t::number_float:
      return double_to_term(session, value.get<double>());
    case Value::value_t::string:
      return push_string(session, value.get_ref<const std::string&>());
    case Value::value_t::array: {
      std::vector<TermId> items;
      items.reserve(value.size());
      // An item that has no term, such as an object, makes the whole array fail.
      for (const Value& item : value) items.push_back(TRY(json_to_term(session, item)));
      return push_list(session, items);
    }
    default:
      return std::unexpected("json_object_not_supported_in_harness_contract");
  }
}

std::expected<Value, std::string> term_to_json(const TermStore& terms, TermId term) {
  // Each call from outside starts with the full room, which the recursion then uses up.
  size_t room = max_size;
  return term_to_json(terms, term, room);
}

}  // namespace zun_napi::json
