/*
 * Throws the exception being handled once more to sort it by type; the outer try takes unknown
 * types and failures to copy the text, and both end in the fixed text.
 */
#include "bindings/zun-napi/src/caught.hpp"

#include <exception>
#include <new>

#include "morvex-numeric/src/policy/context.hpp"

namespace zun_napi {

std::string caught_text() noexcept {
  try {
    try {
      throw;
    } catch (const morvex_numeric::HeapExhausted& exhausted) {
      return exhausted.diagnostic.to_string();
    } catch (const std::bad_alloc&) {
    } catch (const std::exception& other) {
      return other.what();
    }
  } catch (...) {
  }
  return "out of memory";  // short enough to need none
}

}  // namespace zun_napi
