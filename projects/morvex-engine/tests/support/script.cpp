/*
 * Turns the text of a short program into one request and runs it on a session. Reader takes
 * statements off the front of the text and builds requests from them; reading already adds terms,
 * rules and matrices to the session, so a request must be run on the session it was read with.
 * Script::run then writes the term of the result, or a shortened refusal.
 */
#include "script.hpp"

#include <algorithm>
#include <cctype>
#include <vector>

#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "term_text.hpp"

namespace morvex_engine {
namespace {

using morvex_rewriter::AtomKind;
using morvex_rewriter::TermPattern;
using morvex_types::IndexSpec;

// Reads by recursive descent: sequence and statement call each other, and both move text_ forward,
// so what one leaves is where the next goes on.
class Reader {
 public:
  Reader(Session& session, std::string_view text) : session_(session), text_(text) {}

  // A single statement stays as it is, two or more become a ControlPlan. Reading stops where no
  // semicolon follows, which leaves a closing parenthesis to the caller.
  MorvexRequest sequence() {
    control::Sequence plan;
    do {
      plan.items.push_back(statement());
    } while (take(";"));
    return plan.items.size() == 1 ? plan.items[0] : MorvexRequest(ControlPlan{std::move(plan)});
  }

 private:
  // Leading spaces are dropped even when the wanted text isn't there; the rest moves on only on a
  // match.
  bool take(std::string_view wanted) {
    while (text_.starts_with(' ')) text_.remove_prefix(1);
    if (!text_.starts_with(wanted)) return false;
    text_.remove_prefix(wanted.size());
    return true;
  }
  TermId term() { return take_term(session_, text_); }
  SymbolId name() { return session_.terms.symbol(term()).value(); }

  MorvexRequest statement() {
    if (take("(")) {
      MorvexRequest body = sequence();
      take(")");
      return ControlPlan{control::LocalScope{std::move(body)}};
    }
    if (take("?")) return question();
    // The space in "clear ", "do " and "local " is part of the keyword, so a name such as double
    // isn't taken for a loop.
    if (take("clear ")) return SessionCommand{command::ClearDefinition{name()}};
    if (take("do ")) {
      const TermId variable = term();
      TermId values = term();
      // A number n stands for Range[1, n], so "do k 10" walks over Range[1, 10]. Other terms go in
      // as they are.
      if (session_.terms.number(values)) {
        values = push_semantic(session_, SemanticOperator::Range, {push_int(session_, 1), values});
      }
      take("(");
      MorvexRequest body = sequence();
      take(")");
      return ControlPlan{control::CountedLoop{variable, values, std::move(body)}};
    }
    const BindingOrigin origin = take("local ") ? BindingOrigin::Module : BindingOrigin::Ordinary;
    const TermId left = term();
    // A word of a term ends before "@", ":" and "=", so the sign that decides the kind of
    // statement is still at the front here.
    if (take("@")) return part(left);
    const bool delayed = take(":=");
    // "=" is tried only if ":=" wasn't there. With neither, the term is the whole statement and
    // gets evaluated.
    if (!delayed && !take("=")) return EvaluateTerm{left};
    if (const auto symbol = session_.terms.symbol(left)) {
      return SessionCommand{command::Define{*symbol, term(), delayed, origin}};
    }
    return rule(left);
  }

  MorvexRequest rule(TermId call) {
    const ExtensionOperatorId head = session_.terms.head(call)->extension().value();
    // The body is a whole statement, so it may be a sequence in parentheses or another rule. A
    // rule inside it adds its own entry first, which is why the index is taken only after the push
    // below.
    const MorvexRequest body = statement();
    session_.compiled_rules.push_back(
        std::make_shared<RequestRule>(pattern(call), std::make_shared<const MorvexRequest>(body), nullptr));
    const CompiledRuleId entry(static_cast<uint32_t>(session_.compiled_rules.size() - 1));
    return SessionCommand{command::RegisterRuleDispatch{head.value, entry}};
  }

  // Translates a term into a pattern, going down into its parts. "_" matches anything, "x_" does
  // so under the name x, "n_Integer" takes integers only; a symbol without an underscore and other
  // atoms match literally.
  TermPattern pattern(TermId term) {
    const TermStore& terms = session_.terms;
    if (const auto symbol = terms.symbol(term)) {
      const std::string text = terms.symbols.name(*symbol);
      const size_t blank = text.find('_');
      if (blank == text.npos) return TermPattern::literal(term);
      TermPattern inner;
      if (text.ends_with("_Integer")) inner = TermPattern::typed(AtomKind::Integer);
      return blank == 0 ? inner : TermPattern::named(session_.terms.symbols.intern(text.substr(0, blank)), inner);
    }
    if (!terms.contains(term) || terms.node(term).is_atom()) return TermPattern::literal(term);
    std::vector<TermPattern> parts;
    for (TermId child : terms.children(term)) parts.push_back(pattern(child));
    const auto head = terms.head(term);
    // A term without a head is a list and becomes a collection pattern.
    return head ? TermPattern::application(*head, std::move(parts)) : TermPattern::collection(std::move(parts));
  }

  // Gathers the positions after "@", so "x@1,-1" gives 1 and -1; an "=" after them makes it a
  // change instead of a read.
  MorvexRequest part(TermId target) {
    std::vector<IndexSpec> specs;
    do {
      specs.push_back({IndexSpec::Position{*session_.terms.number(term())->as_exact_integer()}});
    } while (take(","));
    if (take("=")) return ControlPlan{control::StoreIndex{target, term(), std::move(specs)}};
    return ControlPlan{control::Index{target, std::move(specs)}};
  }

  MorvexRequest question() {
    using namespace linear_algebra;
    const std::string operation = session_.terms.symbols.name(name());
    if (operation == "D") {
      const TermId subject = term();
      // The subject was read above, so name() now finds the variable that follows it in the text.
      return DomainQuestion{{std::make_shared<const calculus::CalculusRequest>(
          calculus::CalculusRequest{calculus::request::Derivative{subject, name(), {}}, {}})}};
    }
    LinearAlgebraRequest request{};
// Each known operation becomes a comparison with its own spelling, so "Det" selects
// MatrixOperation::Det.
#define X(known, operands, head) \
  if (operation == #known) request.operation = MatrixOperation::known;
    LINEAR_ALGEBRA_OPERATIONS(X)
#undef X
    for (MatrixOperand& operand : request.used_operands()) {
      const TermId value = term();
      // A symbol goes in by name; other terms are converted to an exact matrix and interned in the
      // session.
      if (const auto symbol = session_.terms.symbol(value)) {
        operand = *symbol;
      } else {
        operand = session_.matrices().intern(term_to_exact_matrix_session(session_, value).value());
      }
    }
    return DomainQuestion{{std::make_shared<const LinearAlgebraRequest>(std::move(request))}};
  }

  Session& session_;
  std::string_view text_;
};

}  // namespace

MorvexRequest Script::read(std::string_view text) { return Reader(session, text).sequence(); }

std::string Script::run(std::string_view text) { return run(read(text)); }

std::string Script::run(const MorvexRequest& request) {
  const auto result = execute_ir_request(session, request);
  if (result) {
    const auto term = session.results.require_symbolic_term(*result);
    return term ? write_term(session, *term) : "! " + term.error().to_string();
  }
  // Each common part is cut out once. The form with ", " comes before the bare one, so
  // "component=execute_ir_request, reason=r" becomes "reason=r" and no comma is left in front.
  std::string text = "! " + result.error().to_string();
  for (std::string_view common :
       {"backend=morvex-vm, ", "component=execute_ir_request, ", "component=execute_ir_request", "MORVEX_"}) {
    if (const size_t at = text.find(common); at != text.npos) text.erase(at, common.size());
  }
  return text;
}

}  // namespace morvex_engine
