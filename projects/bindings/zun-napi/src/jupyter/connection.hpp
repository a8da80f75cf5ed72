// The file in which a notebook tells its kernel where to listen.
#pragma once

#include <cstdint>
#include <expected>
#include <string>

namespace zun_napi::jupyter::connection {

inline std::string default_transport() { return "tcp"; }
inline std::string default_signature_scheme() { return "hmac-sha256"; }

// A JSON object with these keys; others are skipped. Their values in this order, in an array, will do too.
struct ConnectionFile {
  uint16_t shell_port = 0;
  uint16_t iopub_port = 0;
  uint16_t stdin_port = 0;
  uint16_t control_port = 0;
  uint16_t hb_port = 0;
  std::string ip;
  std::string key;  // signs the messages; may be empty
  std::string transport = default_transport();
  std::string signature_scheme = default_signature_scheme();

  // A failure's text never shows the key.
  static std::expected<ConnectionFile, std::string> load(const std::string& path);
};

}  // namespace zun_napi::jupyter::connection
