/*
 * Converts between values of JavaScript and C++ and turns a Failure into a JavaScript exception.
 * The `read` overloads fill the variable they are given, the `write` overloads make a new value,
 * and both return trouble from Node-API as a Failure. The readers build on each other: options,
 * optional strings and arrays end in the one for a plain string.
 */
#include "bindings/zun-napi/src/node/value.hpp"

#include <new>

#include "base/src/try.hpp"

namespace zun_napi::node {
namespace {

// The place in the table is the number of the status: napi_array_expected is 8 and gives
// `ArrayExpected`. Names must keep the order of the enum; a status past the end, such as
// napi_cannot_run_js with 23, gives `Unknown`.
const char* status_name(napi_status status) {
  static constexpr const char* names[] = {
      "Ok",
      "InvalidArg",
      "ObjectExpected",
      "StringExpected",
      "NameExpected",
      "FunctionExpected",
      "NumberExpected",
      "BooleanExpected",
      "ArrayExpected",
      "GenericFailure",
      "PendingException",
      "Cancelled",
      "EscapeCalledTwice",
      "HandleScopeMismatch",
      "CallbackScopeMismatch",
      "QueueFull",
      "Closing",
      "BigintExpected",
      "DateExpected",
      "ArrayBufferExpected",
      "DetachableArraybufferExpected",
      "WouldDeadlock",
      "NoExternalBuffersAllowed",
  };
  return static_cast<size_t>(status) < std::size(names) ? names[status] : "Unknown";
}

Outcome<napi_valuetype> type_of(napi_env env, napi_value value) {
  napi_valuetype type = napi_undefined;
  TRY(check(napi_typeof(env, value, &type), "Failed to get the type of a value"));
  return type;
}

Outcome<bool> is_absent(napi_env env, napi_value value) {
  const napi_valuetype type = TRY(type_of(env, value));
  return type == napi_undefined || type == napi_null;
}

}  // namespace

void throw_error(napi_env env, const Failure& failure) noexcept {
  bool pending = false;
  if (napi_is_exception_pending(env, &pending) == napi_ok && pending) return;
  napi_value code = nullptr, message = nullptr, error = nullptr;
  // Each step runs only if the one before succeeded, so no handle is used that wasn't made.
  const bool thrown =
      napi_create_string_utf8(env, status_name(failure.status), NAPI_AUTO_LENGTH, &code) == napi_ok &&
      napi_create_string_utf8(env, failure.message.data(), failure.message.size(), &message) == napi_ok &&
      napi_create_error(env, code, message, &error) == napi_ok && napi_throw(env, error) == napi_ok;
  // A message can be longer than a string of JavaScript. Returning without an exception would look like success.
  if (!thrown) napi_throw_error(env, status_name(napi_generic_failure), "out of memory");
}

// Asks for the length first, then reads. The size counts bytes of UTF-8 without the closing zero,
// so `π` gives 2; the second call gets 3, and the zero lands on the terminator that std::string
// keeps after its text.
Outcome<void> read(napi_env env, napi_value value, std::string& text) {
  size_t size = 0;
  TRY(check(napi_get_value_string_utf8(env, value, nullptr, 0, &size), "A string is expected"));
  text.resize(size);
  return check(napi_get_value_string_utf8(env, value, text.data(), size + 1, &size), "Failed to read a string");
}

Outcome<void> read(napi_env env, napi_value value, std::optional<std::string>& text) {
  // `text` is left as it came, so the caller has to pass an empty optional.
  if (TRY(is_absent(env, value))) return {};
  return read(env, value, text.emplace());
}

Outcome<void> read(napi_env env, napi_value value, std::vector<std::string>& texts) {
  // An array can claim any length and find its elements in a prototype.
  constexpr size_t most_memory = size_t{1} << 28;
  bool is_array = false;
  TRY(check(napi_is_array(env, value, &is_array), "Failed to get the type of a value"));
  if (!is_array) return std::unexpected(Failure("An array of strings is expected", napi_array_expected));
  uint32_t length = 0;
  TRY(check(napi_get_array_length(env, value, &length), "Failed to get the length of an array"));
  size_t memory = 0;
  for (uint32_t i = 0; i < length; ++i) {
    napi_value element = nullptr;
    TRY(check(napi_get_element(env, value, i, &element), "Failed to get an element of an array"));
    TRY(read(env, element, texts.emplace_back()));
    // Counted as the strings come, not from the claimed length. Where a std::string object takes
    // 32 bytes, 8388608 empty strings reach the limit of 2^28, and the next one throws. `guarded`
    // turns that into a JavaScript exception.
    memory += sizeof(std::string) + texts.back().size();
    if (memory > most_memory) throw std::bad_alloc();
  }
  return {};
}

// Options that are undefined or null count as not given. Inside them only an undefined or missing
// `strategy` does: null goes on to the string reader and fails, with the name of the option added
// to the message.
Outcome<void> read(napi_env env, napi_value value, EvaluateOptions& options) {
  if (TRY(is_absent(env, value))) return {};
  napi_value strategy = nullptr;
  TRY(check(napi_get_named_property(env, value, "strategy", &strategy), "Failed to get property"));
  if (TRY(type_of(env, strategy)) == napi_undefined) return {};
  auto outcome = read(env, strategy, options.strategy.emplace());
  if (!outcome) outcome.error().message += " in `EvaluateOptions.strategy`";
  return outcome;
}

// The length is passed along, so `text` needs no closing zero.
Outcome<napi_value> write(napi_env env, std::string_view text) {
  napi_value value = nullptr;
  TRY(check(napi_create_string_utf8(env, text.data(), text.size(), &value), "Failed to make a string"));
  return value;
}

Outcome<napi_value> write(napi_env env, bool flag) {
  napi_value value = nullptr;
  TRY(check(napi_get_boolean(env, flag, &value), "Failed to make a truth value"));
  return value;
}

Outcome<napi_value> write(napi_env env, uint32_t number) {
  napi_value value = nullptr;
  TRY(check(napi_create_uint32(env, number, &value), "Failed to make a number"));
  return value;
}

// An empty vector gives an empty array, not null.
Outcome<napi_value> write(napi_env env, const std::vector<std::string>& texts) {
  napi_value array = nullptr;
  TRY(check(napi_create_array_with_length(env, texts.size(), &array), "Failed to make an array"));
  for (uint32_t i = 0; i < texts.size(); ++i) {
    TRY(check(napi_set_element(env, array, i, TRY(write(env, texts[i]))), "Failed to fill an array"));
  }
  return array;
}

Outcome<napi_value> write_undefined(napi_env env) {
  napi_value value = nullptr;
  TRY(check(napi_get_undefined(env, &value), "Failed to get undefined"));
  return value;
}

Outcome<napi_value> write_null(napi_env env) {
  napi_value value = nullptr;
  TRY(check(napi_get_null(env, &value), "Failed to get null"));
  return value;
}

}  // namespace zun_napi::node
