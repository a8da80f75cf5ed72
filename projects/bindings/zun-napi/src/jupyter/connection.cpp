/*
 * Loads a connection file in stages: it reads the bytes up to a limit, parses them as JSON, copies
 * the known values into the struct by way of one table, and then accepts or refuses the transport
 * and the signature scheme. The table serves both shapes of the file, by name for an object and by
 * position for an array, and also the search for repeated keys. Inner steps return bare reasons,
 * to which the loader adds whether reading or parsing failed.
 */
#include "bindings/zun-napi/src/jupyter/connection.hpp"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <memory>
#include <nlohmann/json.hpp>
#include <set>
#include <variant>

#include "base/src/try.hpp"
#include "bindings/zun-napi/src/json.hpp"

namespace zun_napi::jupyter::connection {
namespace {

using json::Value;

// The type of the member pointer decides how a value is checked and stored, so a new port or text
// needs just a row in the table.
struct Field {
  const char* name;
  std::variant<uint16_t ConnectionFile::*, std::string ConnectionFile::*> member;
  bool required = true;
};
// The order is part of the format, because an array is matched by index. The optional rows stand
// last since an array can leave out only its tail: seven values are enough, and the last two then
// keep their defaults.
constexpr Field fields[] = {
    {"shell_port", &ConnectionFile::shell_port},
    {"iopub_port", &ConnectionFile::iopub_port},
    {"stdin_port", &ConnectionFile::stdin_port},
    {"control_port", &ConnectionFile::control_port},
    {"hb_port", &ConnectionFile::hb_port},
    {"ip", &ConnectionFile::ip},
    {"key", &ConnectionFile::key},
    {"transport", &ConnectionFile::transport, false},
    {"signature_scheme", &ConnectionFile::signature_scheme, false},
};

std::expected<std::string, std::string> read_file(const std::string& path) {
  constexpr size_t limit = 1 << 20;
  const auto failure = [](int error) { return std::unexpected(std::string(std::strerror(error))); };
  if (path.contains('\0')) return failure(ENOENT);  // the system would read the file that is named before it
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rbe"), std::fclose);
  if (!file) return failure(errno);
  // One byte more than the limit lets a single read tell the cases apart: a file of 1048576 bytes
  // passes, and a longer one fills the extra byte and is refused without being read to its end.
  std::string text(limit + 1, '\0');
  const size_t size = std::fread(text.data(), 1, text.size(), file.get());
  if (std::ferror(file.get())) return failure(errno);
  if (size > limit) return failure(EFBIG);
  text.resize(size);
  if (!json::is_utf8(text)) return std::unexpected("not UTF-8 text");
  return text;
}

// The parsed value keeps only the last of several.
std::expected<void, std::string> check_for_repeated_keys(const std::string& text) {
  std::multiset<std::string> keys;
  // The callback also sees the keys of nested objects; depth 1 means those of the outermost one.
  // Returning true keeps the parser going.
  [[maybe_unused]] const Value again = Value::parse(text, [&](int depth, Value::parse_event_t event, Value& key) {
    if (event == Value::parse_event_t::key && depth == 1) keys.insert(key.get<std::string>());
    return true;
  });
  for (const Field& field : fields) {
    // A repeated key that isn't in the table does no harm to the fields and passes.
    if (keys.count(field.name) > 1) return std::unexpected(std::string("repeated key ") + field.name);
  }
  return {};
}

std::expected<void, std::string> read_field(const Value& value, const Field& field, ConnectionFile& file) {
  if (const auto* text = std::get_if<std::string ConnectionFile::*>(&field.member)) {
    if (!value.is_string()) return std::unexpected(std::string(field.name) + " is not a text");
    file.*(*text) = value.get<std::string>();
  } else {
    // Negative numbers and fractions don't count as unsigned here. The range is checked in 64 bits
    // before narrowing, or 65536 would become port 0.
    if (!value.is_number_unsigned() || value.get<uint64_t>() > UINT16_MAX) {
      return std::unexpected(std::string(field.name) + " is not a port number");
    }
    file.*std::get<uint16_t ConnectionFile::*>(field.member) = value.get<uint16_t>();
  }
  return {};
}

std::expected<ConnectionFile, std::string> parse(const std::string& text) {
  const Value value = TRY(json::read(text));
  if (!value.is_structured()) return std::unexpected("neither an object nor an array");
  if (value.is_object()) TRY(check_for_repeated_keys(text));
  if (value.is_array() && value.size() > std::size(fields)) return std::unexpected("too many values");
  ConnectionFile file;
  for (size_t i = 0; i < std::size(fields); ++i) {
    const Field& field = fields[i];
    // Presence decides, not content: an optional key that holds null is still read, and refused as
    // not a text.
    if (value.is_array() ? i < value.size() : value.contains(field.name)) {
      TRY(read_field(value.is_array() ? value[i] : value[field.name], field, file));
    } else if (field.required) {
      return std::unexpected(std::string("missing key ") + field.name);
    }
  }
  return file;
}

}  // namespace

std::expected<ConnectionFile, std::string> ConnectionFile::load(const std::string& path) {
  const auto text = read_file(path);
  if (!text) return std::unexpected("failed to read connection file " + path + ": " + text.error());
  auto file = parse(*text);
  if (!file) return std::unexpected("invalid connection file JSON: " + file.error());
  if (file->transport != "tcp") return std::unexpected("unsupported transport: " + file->transport);
  const std::string& scheme = file->signature_scheme;
  // An empty scheme is accepted too. The kernel takes just the key from this file for signing, so
  // the scheme has no effect after this check.
  if (scheme != "hmac-sha256" && scheme != "hmac-sha256.digest" && !scheme.empty()) {
    return std::unexpected("unsupported signature_scheme: " + scheme);
  }
  return file;
}

}  // namespace zun_napi::jupyter::connection
