/*
 * Turns a request into one line of text, so that tests can compare it with a string. Writer visits
 * the variant inside a request: its call operators write the alternatives, its text overloads
 * write the parts, and list joins parts with commas. Plans contain requests again, so text and the
 * call operators call each other down to terms, symbols and numbers. Terms, matrices, rules and
 * names are looked up in the session, which must be the one that the request was made in.
 */
#include "dialects/zun-dialect-mathematica/tests/lower/request_text.hpp"

#include <array>

#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/domains/solve/request.hpp"
#include "morvex-engine/tests/support/term_text.cpp"

namespace zun_dialect_mathematica {
namespace {

using namespace morvex_engine;
using morvex_rewriter::TermPattern;
using morvex_types::IndexSpec;

// The object is its own visitor: std::visit(*this, ...) picks the call operator by the type of the
// alternative. A new alternative without an operator here doesn't compile, so it can't be left out
// by accident.
class Writer {
 public:
  explicit Writer(Session& session) : session_(session) {}

  std::string operator()(const EvaluateTerm& evaluation) { return text(evaluation.term); }
  std::string operator()(const SessionCommand& command) { return std::visit(*this, command.form); }
  // The name comes from the plan, and the operator for its form adds only what stands between the
  // brackets. That is why the operators for control forms below write no head.
  std::string operator()(const MorvexRequest::Plan& plan) {
    return std::string(plan->name()) + "[" + std::visit(*this, plan->form) + "]";
  }
  std::string operator()(const DomainQuestion& question) {
    // The payloads are held by pointer, so they are dereferenced before the overload of question
    // is chosen.
    const std::string asked =
        std::visit([this](const auto& payload) { return this->question(*payload); }, question.request.value);
    // Puts the ordinary term inside the closing bracket: "Dot[w, 1x2 Rationals 1 2]" loses its "]"
    // and gets " | Dot[w, {{1, 2}}]]". This relies on the question's text ending in a bracket.
    return question.ordinary ? asked.substr(0, asked.size() - 1) + " | " + text(*question.ordinary) + "]" : asked;
  }

  std::string operator()(const command::Define& define) {
    return std::string("Define") + (define.delayed ? "Delayed" : "") + "[" + list(define.symbol, define.value) +
           origin(define.origin) + "]";
  }
  std::string operator()(const command::DefineMatrix& define) {
    return "DefineMatrix[" + list(define.symbol, define.matrix) + origin(define.origin) + "]";
  }
  std::string operator()(const command::ClearDefinition& clear) {
    return "Clear[" + text(clear.symbol) + origin(clear.origin) + "]";
  }
  // A registration holds only the number of a compiled rule, so pattern and request are fetched
  // from the session.
  std::string operator()(const command::RegisterRuleDispatch& registration) {
    const auto& rule = *std::get<std::shared_ptr<RequestRule>>(session_.compiled_rules[registration.rule.value]);
    // The rule is filed under a target, and its pattern has a head of its own. If the two differ,
    // the text starts with MisplacedRule, and the row fails although pattern and body may look
    // right.
    const bool fits = rule.pattern.head() == ApplicationHead(ExtensionOperatorId(registration.target));
    return std::string(fits ? "Rule[" : "MisplacedRule[") + list(rule.pattern, *rule.request) + "]";
  }

  std::string operator()(const control::Sequence& plan) { return list(plan.items); }
  std::string operator()(const control::Branch& plan) { return list(plan.condition, plan.then, plan.otherwise); }
  // Clauses are written with arrows and the default without one, so Which[c, a, d] reads Cond[c ->
  // a, d].
  std::string operator()(const control::Cond& plan) {
    std::vector<std::string> parts;
    for (const auto& [condition, then] : plan.clauses) parts.push_back(text(condition) + " -> " + text(then));
    if (plan.default_) parts.push_back(text(*plan.default_));
    return list(parts);
  }
  std::string operator()(const control::LoopWhile& plan) { return list(plan.condition, plan.body); }
  std::string operator()(const control::CountedLoop& plan) { return list(plan.variable, plan.iterator, plan.body); }
  std::string operator()(const control::Iterate& plan) { return list(plan.binder, plan.range, plan.body); }
  std::string operator()(const control::Recover& plan) { return list(plan.body, plan.handler); }
  std::string operator()(const control::Reject& plan) { return plan.head; }
  // The scopes write only their body. The local names show up there as Define and Clear, marked
  // with their origin.
  std::string operator()(const control::LocalScope& plan) { return text(plan.body); }
  std::string operator()(const control::LexicalScope& plan) { return text(plan.body); }
  std::string operator()(const control::DynamicScope& plan) { return text(plan.body); }
  std::string operator()(const control::Index& plan) { return list(plan.target, plan.specs); }
  // Without write_back the target keeps its value, which is what ReplacePart asks for; the word
  // copy tells it from an assignment to a part.
  std::string operator()(const control::StoreIndex& plan) {
    return list(plan.target, plan.value, plan.specs) + (plan.write_back ? "" : ", copy");
  }
  std::string operator()(const control::Match& plan) { return list(plan.subject, plan.pattern); }
  std::string operator()(const control::CollectMatches& plan) { return list(plan.source, plan.pattern); }
  std::string operator()(const control::CollectRejects& plan) { return list(plan.source, plan.pattern); }
  std::string operator()(const control::EarlyReturn& plan) { return text(plan.value); }

  std::string text(TermId term) { return term_text(session_, term); }
  std::string text(SymbolId symbol) { return session_.terms.symbols.name(symbol); }
  // Lets list take parts that are already written, as Cond and the calculus questions need.
  std::string text(const std::string& done) { return done; }
  std::string text(uint64_t number) { return std::to_string(number); }
  // Closes the circle: a request inside a plan is written by the same operators as the outermost
  // one.
  std::string text(const MorvexRequest& request) { return std::visit(*this, request.form()); }
  // 2x2 Rationals 1 2 3 4
  std::string text(MatrixRef ref) {
    const auto matrix = session_.matrices().resolve_owning(ref);
    // The shape has to be written, as the entries follow in one flat row: 1 2 3 4 could be 2x2 or
    // 1x4. The parent tells apart matrices whose entries look alike, such as Integers and
    // Rationals.
    std::string written = to_string(matrix->shape()) + " " + std::string(as_str(matrix->parent()));
    matrix->visit([&](const auto& entries) {
      for (uint64_t row = 0; row < entries.rows(); ++row) {
        for (uint64_t col = 0; col < entries.cols(); ++col) written += " " + entry_text(entries(row, col));
      }
    });
    return written;
  }
  static std::string entry_text(double entry) { return morvex_numeric::NumericValue(entry).to_render_string(); }
  static std::string entry_text(const morvex_numeric::Integer& entry) { return entry.to_decimal_string(); }
  static std::string entry_text(const morvex_numeric::Rational& entry) { return entry.to_wire_string(); }
  static std::string entry_text(const linear_algebra::ExactComplex& entry) {
    return entry.re.to_wire_string() + "," + entry.im.to_wire_string();
  }
  std::string text(const linear_algebra::MatrixOperand& operand) {
    return std::visit([this](auto value) { return text(value); }, operand.value);
  }
  // The two infinities are told apart by their position in the variant alone, so their order there
  // matters.
  std::string text(const calculus::LimitPoint& point) {
    const auto* finite = std::get_if<calculus::FinitePoint>(&point);
    return finite ? text(finite->term) : point.index() == 1 ? "+Infinity" : "-Infinity";
  }
  // Applications in a pattern get round brackets, which sets them off from terms: f[n_Integer, 0]
  // becomes f(n:_Integer, 0). Kinds that have no case here are written as a question mark.
  std::string text(const TermPattern& pattern) {
    switch (pattern.kind()) {
      case TermPattern::Kind::Blank:
        return "_";
      case TermPattern::Kind::Named:
        return text(pattern.name()) + ":" + text(pattern.inner());
      case TermPattern::Kind::Literal:
        return text(pattern.term());
      case TermPattern::Kind::Application:
        return std::string(*session_.extensions.name(pattern.head())) + "(" + list(pattern.parts()) + ")";
      case TermPattern::Kind::Typed:
        return std::get<morvex_rewriter::AtomKind>(pattern.constraint()) == morvex_rewriter::AtomKind::Integer
                   ? "_Integer"
                   : "_?";
      default:
        return "?";
    }
  }
  std::string text(const IndexSpec& spec) {
    if (const auto* at = std::get_if<IndexSpec::Position>(&spec.form)) return std::to_string(at->position);
    // The offset is written even if it is 0, and brings its own minus sign: end gives end0, and
    // end + -1 gives end-1.
    if (const auto* end = std::get_if<IndexSpec::FromEnd>(&spec.form)) return "end" + std::to_string(end->offset);
    if (const auto* span = std::get_if<IndexSpec::Span>(&spec.form)) {
      return std::to_string(span->start) + ";" + std::to_string(span->end) + ";" + std::to_string(span->step);
    }
    return std::holds_alternative<IndexSpec::All>(spec.form) ? "All" : "?";
  }
  template <class T>
  std::string text(const std::optional<T>& part) {
    return part ? text(*part) : "none";
  }
  template <class T>
  std::string text(const std::vector<T>& items) {
    return "{" + list(items) + "}";
  }

 private:
  // Only for things with begin(). The overload below asks for two parts or more, so a call with
  // one argument can mean only a range.
  template <class Range>
  std::string list(const Range& items) requires requires {
    items.begin();
  }
  {
    std::string written;
    for (const auto& item : items) written += (written.empty() ? "" : ", ") + text(item);
    return written;
  }
  template <class First, class... Rest>
  std::string list(const First& first, const Rest&... rest) requires(sizeof...(Rest) > 0) {
    return (text(first) + ... + (", " + text(rest)));
  }
  // Definitions that belong to neither Module nor Block get no mark.
  static std::string origin(BindingOrigin origin) {
    return origin == BindingOrigin::Module ? ", module" : origin == BindingOrigin::Block ? ", block" : "";
  }

  std::string question(const calculus::CalculusRequest& request) {
    using namespace calculus::request;
    const std::string kind = "Calculus" + std::to_string(request.value.index());
    // The empty string in front makes sure that list gets at least two arguments, as its second
    // overload demands. It leaves a separator at the start, which substr(2) cuts off: ", f, x"
    // becomes "f, x".
    const auto fields = [&](const auto&... parts) {
      return kind + "[" + list(std::string(), parts...).substr(2) + "]";
    };
    // An order that isn't given is written as none, so D[f, x] reads Calculus0[f, x, none].
    if (const auto* q = std::get_if<Derivative>(&request.value)) return fields(q->term, q->variable, q->order);
    if (const auto* q = std::get_if<Limit>(&request.value)) return fields(q->term, q->variable, q->point);
    if (const auto* q = std::get_if<Integral>(&request.value)) return fields(q->term, q->variable);
    if (const auto* q = std::get_if<DefiniteIntegral>(&request.value))
      return fields(q->term, q->variable, q->lower, q->upper);
    if (const auto* q = std::get_if<Taylor>(&request.value))
      return fields(q->term, q->variable, q->point, uint64_t{q->order});
    if (const auto* q = std::get_if<Residue>(&request.value)) return fields(q->term, q->variable, q->point);
    if (const auto* q = std::get_if<Gradient>(&request.value)) return fields(q->term, q->variables);
    if (const auto* q = std::get_if<Divergence>(&request.value)) return fields(q->components, q->variables);
    if (const auto* q = std::get_if<Curl>(&request.value)) return fields(q->components, q->variables);
    // What is left must be a Transform; std::get throws for another alternative. The first field
    // is the number of the transform's kind, 2 for ZTransform.
    const auto& q = std::get<Transform>(request.value);
    return fields(uint64_t(q.kind), q.term, q.from, q.to);
  }
  // One equation is written bare, while a system has vectors on both sides and so gets braces:
  // Solve[{Equal[a, 1], b}, {a, b}].
  std::string question(const solve::SolveRequest& request) {
    if (const auto* one = std::get_if<solve::UnivariateEquation>(&request.value)) {
      return "Solve[" + list(one->equation, one->unknown) + "]";
    }
    const auto& system = std::get<solve::LinearEquations>(request.value);
    return "Solve[" + list(system.equations, system.unknowns) + "]";
  }
  std::string question(const linear_algebra::LinearAlgebraRequest& request) {
    std::string written = std::string(*request.residual_head()) + "[" + list(request.used_operands());
    // Zero rows mean that the question carries no shape. ArrayReshape[m, {2, 3}] does, and ends in
    // 2x3.
    if (request.rows) written += ", " + std::to_string(request.rows) + "x" + std::to_string(request.cols);
    return written + "]";
  }
  // Taken only if none of the overloads above fits, since a plain function wins over a template
  // that matches equally well.
  template <class Other>
  std::string question(const Other&) {
    return "?";
  }

  Session& session_;
};

}  // namespace

std::string request_text(Session& session, const MorvexRequest& request) { return Writer(session).text(request); }

// Goes through as_written first, so the text shows the term in the form that the session gives for
// it.
std::string term_text(Session& session, TermId term) {
  constexpr std::string_view unit = "Complex[0, 1]";
  std::string written = write_term(session, session.as_written(term));
  // Searches from the start each time. The loop ends because a replacement shortens the text by 12
  // characters and "i" can't form the searched text again.
  for (size_t at; (at = written.find(unit)) != written.npos;) written.replace(at, unit.size(), "i");
  return written;
}

}  // namespace zun_dialect_mathematica
