#include "morvex-engine/src/domains/number_theory/roots.hpp"

#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_engine::number_theory {

Integer isqrt(const Integer& n) {
  return n.is_negative() ? Integer() : morvex_numeric::value_or_exhausted(Integer::int_sqrt(n));
}

std::optional<Integer> isqrt_if_exact(const Integer& n) {
  Integer root = isqrt(n);
  if (Integer::mul(root, root) != n) return std::nullopt;
  return root;
}

}  // namespace morvex_engine::number_theory
