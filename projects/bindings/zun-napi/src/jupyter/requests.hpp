// The requests of a notebook, and what the kernel answers.
#pragma once

#include <cstdint>
#include <expected>
#include <string>

#include "bindings/zun-napi/src/jupyter/socket.hpp"
#include "bindings/zun-napi/src/session_front.hpp"

namespace zun_napi::jupyter {

enum class Channel { Shell, Control };
enum class Next { Serve, Stop };

// What lasts as long as the kernel. All cells share the session.
struct Kernel {
  std::string key;
  Socket iopub;  // everyone who looks at the notebook listens here
  session::Session front{};
  int64_t execution_count = 0;
};

// A cell's failure is an answer. The failures here are those of sending, and end the kernel.
std::expected<Next, std::string> handle_request(Kernel& kernel, const wire::JupyterMessage& request, Socket& reply_to,
                                                Channel channel);

}  // namespace zun_napi::jupyter
