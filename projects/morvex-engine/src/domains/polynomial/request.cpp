/*
 * Lists the references of a request in the order of `visit_refs`, repeats included: adding x to x
 * gives two.
 */
#include "morvex-engine/src/domains/polynomial/request.hpp"

namespace morvex_engine::polynomial {

std::vector<PolynomialRef> refs_from_request(const PolynomialRequest& request) {
  std::vector<PolynomialRef> refs;
  visit_refs(request, [&](PolynomialRef ref) { refs.push_back(ref); });
  return refs;
}

}  // namespace morvex_engine::polynomial
