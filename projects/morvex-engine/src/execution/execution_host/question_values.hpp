// Questions of calculus and equation solving get the values of what they ask about before they are planned.
//
// The rules of these domains read a term as typed: a name counts as a constant, and a call that isn't plain algebra as
// unknown. Both give way to their values here. Plain algebra stays as typed, because limits and integrals look at its
// shape; only arithmetic on numbers is done, and a negation becomes a product.
#pragma once

#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

// While this lives, the names that a question is about have no value, for the question and for all that is evaluated to
// answer it. Questions to other domains are about no names.
class AskedNames {
 public:
  AskedNames(Session& session, const DomainRequest& request);
  AskedNames(const AskedNames&) = delete;
  AskedNames& operator=(const AskedNames&) = delete;
  ~AskedNames() { release(); }

  // The names mean again what they meant, and so they do in an answer of calculus: D[x^2, x] is 6 for x = 3. What
  // stayed unevaluated keeps its variable, and the solution of an equation its unknowns. In the matrix-surface mode
  // the answer is final.
  Result<TermId> in_answer(TermId answer);

 private:
  void release();

  Session& session_;
  const bool is_calculus_;
  const uint32_t frames_;
};

// The request with the values in its terms. Requests to other domains stay.
Result<DomainRequest> with_values(Session& session, const DomainRequest& request);
// In the matrix-surface mode, whether the rules of calculus would misread those values: they have an opaque part other
// than plain algebra, or a power or function of an array, or a quotient by one.
bool is_beyond_scalar_rules(const Session& session, const DomainRequest& request);

}  // namespace morvex_engine
