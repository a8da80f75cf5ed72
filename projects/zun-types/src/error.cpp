/*
 * Splits an engine diagnostic into its full text and its bare code.
 */
#include "zun-types/src/error.hpp"

namespace zun_types {

ZunError ZunError::from_diagnostic(morvex_types::Diagnostic diagnostic) {
  return {diagnostic.to_string(), std::string(as_str(diagnostic.code()))};
}

}  // namespace zun_types
