// Expression: what parsing, evaluating, simplifying and differentiating give to JavaScript.
//
// A handle stands for a parsed form or for a stored result, and keeps the session of either alive. It never changes:
// whatever computes gives a new handle of the same session and dialect.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "bindings/zun-napi/src/dialects.hpp"
#include "bindings/zun-napi/src/options.hpp"
#include "bindings/zun-napi/src/session_front.hpp"

namespace zun_napi {

using SharedSession = std::shared_ptr<session::Session>;

class Expression {
 public:
  template <class T>
  using Outcome = session::Outcome<T>;

  static Outcome<Expression> parse(SharedSession session, std::string_view source,
                                   const std::optional<std::string>& dialect);
  // The result, or its simplification.
  static Outcome<Expression> from_outcome(SharedSession session, Dialect dialect, zun_types::EvalOutcome outcome,
                                          bool simplify);

  const SharedSession& session() const { return session_; }

  std::string status() const;
  std::string coverage() const;
  std::string dialect() const;
  std::optional<std::string> provider() const;
  std::optional<uint32_t> derived_from() const;
  std::vector<std::string> evidence() const;
  std::vector<std::string> conditions() const;
  std::vector<std::string> diagnostics() const;

  Outcome<Expression> d(const std::string& variable) const;
  Outcome<Expression> evaluate(const EvaluateOptions& options) const;
  Outcome<Expression> simplify() const;
  // Two forms of one dialect as they were typed, anything else by its value's text in the Wolfram language.
  Outcome<bool> is_equal(const Expression& other) const;
  Outcome<std::string> plot_svg() const;
  Outcome<std::string> to_string() const;  // in the handle's dialect
  Outcome<std::string> to_wolfram() const;
  Outcome<std::string> to_matlab() const;

  // The term that the handle stands for.
  Outcome<session::TermId> materialize_root() const;

 private:
  using Content = std::variant<HeldForm, zun_types::EvalOutcome>;

  Expression(SharedSession session, Dialect dialect, Content content)
      : session_(std::move(session)), dialect_(dialect), content_(std::move(content)) {}

  const zun_types::EvalOutcome* outcome() const { return std::get_if<zun_types::EvalOutcome>(&content_); }
  template <class Form>
  const Form* form() const {
    const HeldForm* held = std::get_if<HeldForm>(&content_);
    return held ? std::get_if<Form>(held) : nullptr;
  }
  Outcome<Expression> derive(Outcome<zun_types::EvalOutcome> outcome) const;

  SharedSession session_;
  Dialect dialect_;
  Content content_;
};

}  // namespace zun_napi
