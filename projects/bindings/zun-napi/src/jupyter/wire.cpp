/*
 * Converts between ZeroMQ frames and messages, and builds the answers to a request. Reading finds
 * the delimiter, checks the signature over the frames as they came, and parses them after that;
 * writing turns the four parts into text first and signs those very bytes. An answer copies the
 * session, the user name and the whole header of its request, and gets a date and an id of its
 * own. Members are looked up without assuming a shape, so odd JSON reads as missing values.
 */
#include "bindings/zun-napi/src/jupyter/wire.hpp"

#include <sodium.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "base/src/try.hpp"

namespace zun_napi::jupyter::wire {
namespace {

constexpr std::string_view delimiter = "<IDS|MSG>";

std::string hexadecimal(const unsigned char* bytes, size_t size) {
  // A digest of 32 bytes needs 65 characters here and leaves 64 once the zero is gone.
  std::string text(2 * size + 1, '\0');  // with the zero that the library writes
  sodium_bin2hex(text.data(), text.size(), bytes, size);
  text.pop_back();
  return text;
}

// 2026-03-01T09:05:07.042Z
std::string now() {
  using namespace std::chrono;
  // Rounding down to milliseconds gives the clock below subseconds of three digits. The system
  // clock counts in UTC, which the Z states.
  const auto time = floor<milliseconds>(system_clock::now());
  const year_month_day date(floor<days>(time));
  const hh_mm_ss clock(time - floor<days>(time));
  char text[64];
  std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d.%03dZ", int(date.year()), unsigned(date.month()),
                unsigned(date.day()), int(clock.hours().count()), int(clock.minutes().count()),
                int(clock.seconds().count()), int(clock.subseconds().count()));
  return text;
}

std::string random_uuid() {
  unsigned char bytes[16];
  randombytes_buf(bytes, sizeof bytes);
  bytes[6] = (bytes[6] & 0x0f) | 0x40;  // version 4
  // The top two bits become 10, the variant of standard UUIDs: 0xff turns into 0xbf, so this
  // byte's first digit is 8, 9, a or b.
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  std::string text = hexadecimal(bytes, sizeof bytes);
  // The positions allow for the hyphens put in before them, so they must rise. The 32 digits
  // become 36 characters in groups of 8, 4, 4, 4 and 12.
  for (const size_t hyphen : {8, 13, 18, 23}) text.insert(hyphen, 1, '-');
  return text;
}

// Replies and publications differ just in the frames put before the delimiter, which the caller
// passes in.
JupyterMessage answer(const JupyterMessage& parent, Frames identities, std::string_view msg_type, Value content) {
  return {
      .identities = std::move(identities),
      .header = make_header(msg_type, text_member(parent.header, "session"), member(parent.header, "username")),
      .parent_header = parent.header,
      .metadata = Value::object(),
      .content = std::move(content),
  };
}

}  // namespace

std::expected<JupyterMessage, std::string> JupyterMessage::from_zmq(Frames frames, std::string_view key) {
  const auto found = std::ranges::find(frames, delimiter);
  if (found == frames.end()) return std::unexpected("missing <IDS|MSG> delimiter");
  // The distance counts the delimiter itself: it, the signature and four parts make six frames.
  // Frames beyond those are accepted and dropped.
  if (frames.end() - found <= 5) return std::unexpected("incomplete Jupyter wire message");
  const std::string& signature = found[1];
  if (!json::is_utf8(signature)) return std::unexpected("signature is not utf-8");
  if (!key.empty()) {
    // Signs the received bytes. JSON that was parsed and written again could differ in spaces or
    // in the order of keys, and would no longer match.
    const std::string expected = sign(key, {found[2], found[3], found[4], found[5]});
    // The sizes must be compared first, because sodium_memcmp reads that many bytes from both
    // sides. Its time doesn't depend on where they differ.
    if (signature.size() != expected.size() || sodium_memcmp(signature.data(), expected.data(), expected.size()) != 0) {
      return std::unexpected("HMAC signature mismatch");
    }
  }
  JupyterMessage message;
  message.header = TRY(parse_json_frame(found[2], "header"));
  message.parent_header = TRY(parse_json_frame(found[3], "parent_header"));
  message.metadata = TRY(parse_json_frame(found[4], "metadata"));
  message.content = TRY(parse_json_frame(found[5], "content"));
  // Comes after the parsing, which still reads the frames behind the delimiter. What remains are
  // the routing frames.
  frames.erase(found, frames.end());
  message.identities = std::move(frames);
  return message;
}

Frames JupyterMessage::to_zmq(std::string_view key) const {
  std::array<std::string, 4> parts;
  std::ranges::transform(std::array{&header, &parent_header, &metadata, &content}, parts.begin(),
                         [](const Value* part) { return json::write(*part).value(); });
  Frames frames = identities;
  frames.emplace_back(delimiter);
  // Without a key an empty frame still holds the signature's place, so the parts keep their
  // positions. Signing has to precede the move below, which empties the parts.
  frames.push_back(key.empty() ? "" : sign(key, {parts[0], parts[1], parts[2], parts[3]}));
  std::ranges::move(parts, std::back_inserter(frames));
  return frames;
}

JupyterMessage JupyterMessage::reply(const JupyterMessage& parent, std::string_view msg_type, Value content) {
  return answer(parent, parent.identities, msg_type, std::move(content));
}

JupyterMessage JupyterMessage::iopub(const JupyterMessage& parent, std::string_view topic, std::string_view msg_type,
                                     Value content) {
  return answer(parent, {std::string(topic)}, msg_type, std::move(content));
}

Value make_header(std::string_view msg_type, std::string_view session, const Value& username) {
  return {
      {"date", now()},
      {"msg_id", random_uuid()},
      {"msg_type", msg_type},
      {"session", session},
      {"username", username.is_string() ? username : "zun"},
      {"version", protocol_version},
  };
}

std::string sign(std::string_view key, const std::array<std::string_view, 4>& parts) {
  const auto bytes = [](std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); };
  crypto_auth_hmacsha256_state state;
  // This form takes a key of any length, where the library's single call expects exactly 32 bytes.
  crypto_auth_hmacsha256_init(&state, bytes(key), key.size());
  for (const std::string_view part : parts) crypto_auth_hmacsha256_update(&state, bytes(part), part.size());
  unsigned char digest[crypto_auth_hmacsha256_BYTES];
  crypto_auth_hmacsha256_final(&state, digest);
  return hexadecimal(digest, sizeof digest);
}

std::expected<Value, std::string> parse_json_frame(std::string_view bytes, std::string_view name) {
  auto value = json::read(bytes);
  // Names the frame that failed, so the four can be told apart.
  if (!value) return std::unexpected("invalid " + std::string(name) + " JSON: " + value.error());
  return value;
}

const Value& member(const Value& object, const char* key) {
  // Static, so that the reference stays valid after the return. Otherwise the result points into
  // the object and must not outlive it. A lookup in something that is no object finds nothing and
  // ends up here too.
  static const Value none;
  const auto found = object.find(key);
  return found == object.end() ? none : *found;
}

std::string text_member(const Value& object, const char* key) {
  const Value& value = member(object, key);
  return value.is_string() ? value.get<std::string>() : "";
}

}  // namespace zun_napi::jupyter::wire
