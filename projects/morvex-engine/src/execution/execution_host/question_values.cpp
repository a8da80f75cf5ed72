#include "morvex-engine/src/execution/execution_host/question_values.hpp"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "morvex-engine/src/domains/calculus/workspace.hpp"
#include "morvex-engine/src/execution/compiler/question_places.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/outcome.hpp"
#include "morvex-engine/src/terms/search.hpp"

namespace morvex_engine {

using execution::compiler::rebuild;
using morvex_ir::TermKind;

namespace {

bool is_about_names(const DomainRequest& request) {
  return request.domain() == Domain::Calculus || request.domain() == Domain::Solve;
}

constexpr auto same = [](const auto& place) { return place; };

bool is_plain_algebra(const TermStore& terms, TermId term) {
  const auto head = terms.head(term);
  if (!head) return terms.is_kind(term, TermKind::Collection);
  const auto operation = head->semantic();
  if (!operation) return false;
  if (operation->elementary() || calculus::is_arithmetic(*operation)) return true;
  switch (*operation) {
    case SemanticOperator::Equal:
    case SemanticOperator::Unequal:
    case SemanticOperator::Less:
    case SemanticOperator::Greater:
    case SemanticOperator::LessEqual:
    case SemanticOperator::GreaterEqual:
    case SemanticOperator::Sqrt:
    case SemanticOperator::Abs:
      return true;
    default:
      return false;
  }
}

// The rules for these take their operand for a number. With a matrix the factors don't commute, and a function's
// derivative would have to be multiplied entry by entry.
bool is_nonlinear_in_array(const Session& session, TermId term) {
  const TermStore& terms = session.terms;
  const Terms operands = terms.children(term);
  if (!terms.head(term) || operands.empty()) return false;
  if (terms.is_application(term, SemanticOperator::Divide)) return may_be_list(session, operands.back());
  for (SemanticOperator linear :
       {SemanticOperator::Add, SemanticOperator::Subtract, SemanticOperator::Multiply, SemanticOperator::Negate}) {
    if (terms.is_application(term, linear)) return false;
  }
  return std::ranges::any_of(operands, [&](TermId operand) { return may_be_list(session, operand); });
}

class Values {
 public:
  explicit Values(Session& session) : session_(session) {}

  Result<TermId> in(TermId term) {
    std::vector<TermId> pending{term}, parts;
    while (!pending.empty()) {
      const TermId next = pending.back();
      const bool is_whole = !is_plain_algebra(session_.terms, next);
      if (is_whole && !known_.contains(next)) known_.emplace(next, TRY(value_of(next)));
      const Terms children = is_whole ? Terms() : session_.terms.children(next);
      const size_t open = pending.size();
      for (TermId child : children) {
        if (!known_.contains(child)) pending.push_back(child);
      }
      if (pending.size() != open) continue;
      pending.pop_back();
      if (known_.contains(next)) continue;
      parts.clear();
      for (TermId child : children) parts.push_back(known_.at(child));
      known_.emplace(next, TRY(around(next, parts)));
    }
    return known_.at(term);
  }

 private:
  // The rules look for numbers and for products with -1, and would find none in 1/2 or Negate[x].
  Result<TermId> around(TermId term, Terms parts) {
    const TermStore& terms = session_.terms;
    const auto head = terms.head(term);
    if (head && calculus::is_arithmetic(*head->semantic()) &&
        std::ranges::all_of(parts, [&](TermId part) { return terms.number(part); })) {
      const Result<TermId> value = evaluate_arithmetic_terms(session_, *head->semantic(), parts);
      if (value && terms.number(*value)) return value;
    }
    if (head && head->is(SemanticOperator::Negate) && parts.size() == 1) {
      return push_semantic(session_, SemanticOperator::Multiply, {push_int(session_, -1), parts[0]});
    }
    return std::ranges::equal(parts, terms.children(term)) ? term : with_items(session_, term, parts);
  }

  // A name without a value isn't worth a run. Whether there is such a term at all is tested with the question.
  Result<TermId> value_of(TermId term) {
    const auto name = session_.terms.symbol(term);
    const bool stays = name ? !session_.find_binding(*name) : !session_.terms.contains(term);
    return stays ? term : re_eval_term(session_, term);
  }

  Session& session_;
  std::unordered_map<TermId, TermId> known_;
};

}  // namespace

AskedNames::AskedNames(Session& session, const DomainRequest& request)
    : session_(session), is_calculus_(request.domain() == Domain::Calculus), frames_(session.frames.depth()) {
  if (!is_about_names(request)) return;
  const auto hide = [&](SymbolId name) {
    // Where nothing is hidden no frame is opened: answers found under local names aren't remembered.
    if (!session.find_binding(name)) return name;
    if (session.frames.depth() == frames_) session.frames.open();
    session.frames.declare(name, LocalBinding::cleared());
    return name;
  };
  rebuild(request, {.term = same, .name = hide, .matrix = same});
}

void AskedNames::release() { session_.frames.close_to(frames_); }

Result<TermId> AskedNames::in_answer(TermId answer) {
  if (session_.frames.depth() == frames_) return answer;
  release();
  if (session_.matrix_surface_mode) return answer;  // a value is final
  return is_calculus_ && !has_open_calculus(session_.terms, answer) ? re_eval_term(session_, answer) : answer;
}

Result<DomainRequest> with_values(Session& session, const DomainRequest& request) {
  if (!is_about_names(request)) return request;
  Values values(session);
  std::optional<Diagnostic> failure;
  const auto value = [&](TermId term) {
    if (failure) return term;
    Result<TermId> found = values.in(term);
    if (!found) failure = std::move(found).error();
    // An equation may come with conditions, x^2 == 4 && x > 0, whose parts count.
    if (found && request.domain() == Domain::Solve) return session.as_written(*found);
    return found.value_or(term);
  };
  DomainRequest asked = rebuild(request, {.term = value, .name = same, .matrix = same});
  if (failure) return *std::move(failure);
  return asked;
}

bool is_beyond_scalar_rules(const Session& session, const DomainRequest& request) {
  const auto is_opaque = [&](TermId part) {
    session.meter().spend(1 + session.terms.children(part).size());
    if (is_plain_algebra(session.terms, part)) return is_nonlinear_in_array(session, part);
    return is_unknown_list(session, part);
  };
  bool found = false;
  const auto search = [&](TermId term) { return found = found || any_part(session.terms, term, is_opaque), term; };
  rebuild(request, {.term = search, .name = same, .matrix = same});
  return found;
}

}  // namespace morvex_engine
