// JSON text, and the values that terms and JSON share: null, truth values, numbers, strings and lists.
//
// Failures are texts. None of them quotes the text that was read, which may hold a key.
#pragma once

#include <expected>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

#include "morvex-types/src/ids.hpp"

namespace morvex_engine {
class Session;
}
namespace morvex_ir {
class TermStore;
}

namespace zun_napi::json {

using Value = nlohmann::json;  // sorts the keys of an object by bytes
using morvex_types::TermId;

inline constexpr size_t max_nesting = 128;           // arrays and objects inside one another, in text that is read
inline constexpr size_t max_size = size_t{1} << 28;  // bytes of a term's value; lists that share parts grow fast

bool is_utf8(std::string_view text);

// One value with white space around it. Of a repeated key the last value counts.
std::expected<Value, std::string> read(std::string_view text);
// Without spaces. Bytes that aren't UTF-8 become U+FFFD.
std::expected<std::string, std::string> write(const Value& value);

std::expected<TermId, std::string> json_to_term(morvex_engine::Session& session, const Value& value);
std::expected<Value, std::string> term_to_json(const morvex_ir::TermStore& terms, TermId term);

}  // namespace zun_napi::json
