// HostSession: a session that JavaScript keeps. What one call defines is in force in the next.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "bindings/zun-napi/src/expression.hpp"

namespace zun_napi {

class HostSession {
 public:
  template <class T>
  using Outcome = session::Outcome<T>;

  static Outcome<HostSession> make(SharedSession session, const std::optional<std::string>& dialect);

  const SharedSession& session() const { return session_; }

  Outcome<void> evaluate_definition(const std::string& source, const EvaluateOptions& options) const;
  // Calls a function by name. The arguments are source text and go in as they are.
  Outcome<Expression> invoke(const std::string& name, const std::vector<std::string>& arguments,
                             const EvaluateOptions& options) const;
  // Both work in every dialect.
  Outcome<void> bind_json(const std::string& name, const std::string& text) const;
  Outcome<std::string> term_to_json(const Expression& expression) const;
  Outcome<void> clear_definitions() const;

 private:
  HostSession(SharedSession session, Dialect dialect) : session_(std::move(session)), dialect_(dialect) {}

  SharedSession session_;
  Dialect dialect_;
};

}  // namespace zun_napi
