// The text for whatever came out of the engine. To be called in a catch block; never fails itself.
//
// Exhausted memory ends one call, not the process: it is caught where a request comes in from outside, which is in the
// callbacks of Node.js and at a notebook's cell.
#pragma once

#include <string>

namespace zun_napi {

std::string caught_text() noexcept;

}  // namespace zun_napi
