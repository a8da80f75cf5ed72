/*
 * Turns the strategy into a yes or no: absent or `none` gives false, `simplify` true, other text
 * an error quoting it.
 */
#include "bindings/zun-napi/src/options.hpp"

namespace zun_napi {

session::Outcome<bool> asks_to_simplify(const EvaluateOptions& options) {
  if (!options.strategy || *options.strategy == "none") return false;
  if (*options.strategy == "simplify") return true;
  return std::unexpected(
      zun_types::ZunError{"unknown evaluate strategy `" + *options.strategy + "` (expected `none` or `simplify`)", {}});
}

}  // namespace zun_napi
