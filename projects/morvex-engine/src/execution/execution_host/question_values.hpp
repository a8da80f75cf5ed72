// Questions of calculus and equation solving get the values of what they ask about before they are planned.
//
// The rules of these domains read a term as typed: a name counts as a constant, and a call that isn't plain algebra as
// unknown. Both give way to their values here. Plain algebra stays as typed, because limits and integrals look at its
// shape; only arithmetic on numbers is done, and a negation becomes a product. Where a name or a call is left that may
// be no constant, the question isn't asked.
#pragma once

#include <span>
#include <vector>

#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/terms/names.hpp"

namespace morvex_engine {

class Session;

// What the variable of a question of calculus means: after z = t it is t. In the matrix-surface mode itself.
struct Variable {
  SymbolId name;
  bool stands_for_term = false;  // its value holds a name and is none itself: z = t + 1
};
Result<Variable> variable_meant(Session& session, SymbolId name);

// A question with the variables that are meant. Those of other domains than calculus stay.
struct MeantQuestion {
  DomainRequest request;
  std::vector<SymbolId> for_terms;  // the variables that stand for terms; none of a transform
};
Result<MeantQuestion> question_meant(Session& session, const DomainRequest& request);

// While this lives, the names that a question is about have no value, for the question and for all that is evaluated to
// answer it. Questions to other domains are about no names.
class AskedNames {
 public:
  AskedNames(Session& session, const DomainRequest& request);

  // The names mean again what they meant, and so they do in an answer of calculus: D[x^2, x] is 6 for x = 3. What
  // stayed unevaluated keeps its variable, and the solution of an equation its unknowns. In the matrix-surface mode
  // the answer is final.
  Result<TermId> in_answer(TermId answer);

 private:
  Session& session_;
  const bool is_calculus_;
  HiddenNames hidden_;
};

// The request with the values in its terms. Requests to other domains stay.
Result<DomainRequest> with_values(Session& session, const DomainRequest& request);

// What stands in a question of calculus or equation solving. Nothing in the matrix-surface mode, nor of other domains.
struct AskedPlaces {
  std::vector<TermId> terms;
  size_t subjects = 0;  // how many come before the variables; bounds and points stand behind them
  std::vector<SymbolId> variables;

  AskedPlaces(const Session& session, const DomainRequest& request);
  bool hold(const Session& session, SymbolId variable) const;  // in the subjects
};

// In the matrix-surface mode, whether the rules of calculus would misread those values: they have an opaque part other
// than plain algebra, or a power or function of an array, or a quotient by one.
bool is_beyond_scalar_rules(const Session& session, const DomainRequest& request);
// Outside that mode, whether they would take for a constant what may be none: all that is asked about, if a variable
// stands for a term and doesn't occur in it; or a call that stayed and hides a definition, as Sum[p[k], {k, n}] does.
bool has_doubtful_constant(Session& session, const AskedPlaces& asked, std::span<const SymbolId> for_terms);
// Whether what is asked about may have lost a variable to a value. After r = 2 that of Pi*r^2 is 4*Pi, and doesn't tell
// that it was about r. The question is given as typed, and with its values; its variables are hidden.
bool may_have_lost_variable(Session& session, const DomainQuestion& typed, const AskedPlaces& asked);

}  // namespace morvex_engine
