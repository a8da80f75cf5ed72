// Messages of the notebook protocol, and their form on the wire: frames for routing, a delimiter, a signature, and four
// frames of JSON that it covers.
//
// The key is used as it stands, without decoding. An empty one switches signing off in both directions. Call
// sodium_init() once before anything here.
#pragma once

#include <array>
#include <expected>
#include <nlohmann/json.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "bindings/zun-napi/src/json.hpp"

namespace zun_napi::jupyter {

using Frames = std::vector<std::string>;  // one message of ZeroMQ

namespace wire {

using json::Value;

inline constexpr const char* protocol_version = "5.3";

struct JupyterMessage {
  Frames identities;  // where it came from and goes back to; of a publication, its topic
  Value header;       // these four may hold any JSON
  Value parent_header;
  Value metadata;
  Value content;

  static std::expected<JupyterMessage, std::string> from_zmq(Frames frames, std::string_view key);
  Frames to_zmq(std::string_view key) const;

  // Both answer a request: one to whoever asked, the other to all who listen to the topic.
  static JupyterMessage reply(const JupyterMessage& parent, std::string_view msg_type, Value content);
  static JupyterMessage iopub(const JupyterMessage& parent, std::string_view topic, std::string_view msg_type,
                              Value content);
};

// A user name that is no text becomes "zun".
Value make_header(std::string_view msg_type, std::string_view session, const Value& username);
// HMAC-SHA-256 over the parts one after another, in lowercase hexadecimal.
std::string sign(std::string_view key, const std::array<std::string_view, 4>& parts);
std::expected<Value, std::string> parse_json_frame(std::string_view bytes, std::string_view name);

// What an object holds under a key; null when it is no object or has no such key.
const Value& member(const Value& object, const char* key);
// The text there, or an empty one.
std::string text_member(const Value& object, const char* key);

}  // namespace wire
}  // namespace zun_napi::jupyter
