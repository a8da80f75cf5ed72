// The notebook kernel: answers the cells of one notebook until it is told to stop.
#pragma once

#include <expected>
#include <string>

namespace zun_napi::jupyter {

// Blocks the calling thread. The path leads to the connection file; a failure is a text.
std::expected<void, std::string> run_jupyter_kernel(const std::string& connection_file);

}  // namespace zun_napi::jupyter
