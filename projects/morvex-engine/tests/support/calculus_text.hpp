// Questions of calculus for tests, asked through the door of the domains. Terms are written as in term_text.hpp.
//
//   Asker asker;
//   asker.ask(request::Derivative{asker.term("Power[x, 2]"), asker.x, {}})   gives "Multiply[2, x]"
//
// Conditions follow the answer, "... if NonNegative x". A refusal is its code and what it shows, "! CODE echo".
#pragma once

#include <string>
#include <string_view>

#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine::calculus {

class Asker {
 public:
  using Question = decltype(CalculusRequest::value);

  std::string ask(Question question, CalculusAssumptions assumptions = {});
  CalculusResult<CalculusValue> answer(Question question, CalculusAssumptions assumptions = {});

  TermId term(std::string_view text);
  std::string text(TermId term) const;
  // From now on all questions together have so many steps.
  void limit_steps(uint64_t steps);

  Session session;
  const SymbolId x = session.terms.symbols.intern("x"), y = session.terms.symbols.intern("y");
};

}  // namespace morvex_engine::calculus
