// What a provider sees of the session while it answers: terms taken apart, symbols made, terms evaluated.
//
// A view that keeps nothing of its own. Ids past the end of the store are no error: every reader gives nothing for
// them.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/shape.hpp"

namespace morvex_engine {

class Session;

class DomainExecutionContext {
 public:
  explicit DomainExecutionContext(Session& session) : session_(session) {}

  Session& session() const { return session_; }

  // What they hand out points into the term store and stays good while terms are added.
  std::optional<Shape> shape(TermId term) const;
  std::optional<shape::Application> application_head(TermId term) const;
  bool is_positive_infinity_term(TermId term) const;
  std::optional<morvex_ir::NumericValue> number_of(TermId term) const;
  // An exact integer of 64 bits; a fraction with denominator 1 is one, the machine number 2.0 isn't.
  std::optional<int64_t> int_exp(TermId term) const;

  morvex_ir::NumericValue copy(const morvex_ir::NumericValue& value) const { return value.clone(); }
  TermId symbol(std::string_view name) const;

  // Evaluates the term as a request of its own. It spends the steps of the running request, and its result stays in the
  // session.
  Result<TermId> fold_term(TermId term) const;

 private:
  Session& session_;
};

}  // namespace morvex_engine
