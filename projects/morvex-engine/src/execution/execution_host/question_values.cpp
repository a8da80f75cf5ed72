#include "morvex-engine/src/execution/execution_host/question_values.hpp"

#include <algorithm>
#include <functional>
#include <ranges>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/calculus/workspace.hpp"
#include "morvex-engine/src/execution/compiler/free_names.hpp"
#include "morvex-engine/src/execution/compiler/question_places.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/outcome.hpp"
#include "morvex-engine/src/terms/patterns.hpp"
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

  // From left to right, as the parts are written: a call may change what the next one reads.
  Result<TermId> in(TermId term) {
    std::vector<Step> pending{{term}};
    std::vector<TermId> values;  // of the parts that are done and whose whole isn't
    while (!pending.empty()) {
      const auto [next, opened] = pending.back();
      pending.pop_back();
      if (!spend(session_, 1)) return budget_exceeded();
      const Changes now(session_);
      const Terms parts = session_.terms.children(next);
      const auto known = known_.find(next);
      if (!opened && known != known_.end() && known->second.since == now) {
        values.push_back(known->second.value);
      } else if (!is_plain_algebra(session_.terms, next)) {
        values.push_back(TRY(value_of(next)));
        known_.insert_or_assign(next, Known{values.back(), now});
      } else if (!opened) {
        pending.push_back({next, now});
        for (TermId part : std::views::reverse(parts)) pending.push_back({part});
      } else {
        const TermId value = TRY(around(next, Terms(values).last(parts.size())));
        values.resize(values.size() - parts.size());
        values.push_back(value);
        known_.insert_or_assign(next, Known{value, *opened});
      }
    }
    return values.back();
  }

 private:
  struct Step {
    TermId term;
    std::optional<Changes> opened = std::nullopt;  // before its parts, which come first
  };
  // Good until something changes, also by its own calls.
  struct Known {
    TermId value;
    Changes since;
  };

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
    const bool stays = name ? !is_worth_reading(session_, *name) : !session_.terms.contains(term);
    return stays ? term : re_eval_term(session_, term);
  }

  Session& session_;
  std::unordered_map<TermId, Known> known_;
};

// ---- Calls that stayed

// A call that was stored before its function was defined, by a value or by a rule.
bool is_defined_by_now(const Session& session, TermId call) {
  const auto function = session.terms.head(call)->extension();
  if (!function) return false;
  if (head_to_read(session, *function)) return true;
  const auto rules = session.definitions.extension_request_dispatch_rules(*function);
  session.meter().spend(rules->size());
  return std::ranges::any_of(*rules, [&](const auto& rule) {
    return match_call(session, *function, rule->pattern, session.terms.children(call)).has_value();
  });
}

// Numbers and undefined names: b[2] and b[n] are constants, whatever rules b has for other operands.
bool has_plain_operands(const Session& session, TermId call) {
  return std::ranges::all_of(session.terms.children(call), [&](TermId operand) {
    if (const auto name = session.terms.symbol(operand)) {
      return !is_worth_reading(session, *name) && !has_rules(session, *name);
    }
    return session.terms.number(operand) || session.terms.is_kind(operand, TermKind::Constant);
  });
}

// The outermost calls in plain algebra, but for those that are constants.
std::vector<TermId> calls_to_search(const Session& session, std::vector<TermId> pending) {
  std::vector<TermId> calls;
  std::unordered_set<TermId> seen;
  while (!pending.empty()) {
    const TermId next = pending.back();
    pending.pop_back();
    const Terms parts = session.terms.children(next);
    if (parts.empty() || session.terms.is_literal(next) || !seen.insert(next).second) continue;
    session.meter().spend(parts.size());
    if (is_plain_algebra(session.terms, next)) {
      pending.insert(pending.end(), parts.begin(), parts.end());
    } else if (!has_plain_operands(session, next) || is_defined_by_now(session, next)) {
      calls.push_back(next);
    }
  }
  return calls;
}

// Whether a name or a head in the term has rules, or the name such a value. Neither is looked into.
bool reads_definition(Session& session, TermId term, const std::function<bool(SymbolId, NameUse)>& has_such_value) {
  bool found = false;
  execution::compiler::for_free_names(session, term, [&](SymbolId name, NameUse use) {
    found = found || has_such_value(name, use) || has_rules(session, name);
  });
  const auto is_defined_call = [&](TermId part) {
    const auto head = session.terms.head(part);
    const auto function = head ? head->extension() : std::nullopt;
    return function && (has_rules(session, *function) || head_to_read(session, *function));
  };
  return found || any_part(session.terms, session.as_written(term), is_defined_call, session.meter());
}

bool is_transform(const DomainRequest& request) {
  const auto* asked = std::get_if<std::shared_ptr<const calculus::CalculusRequest>>(&request.value);
  return asked && (*asked)->kind() == calculus::CalculusKind::Transform;
}

}  // namespace

Result<Variable> variable_meant(Session& session, SymbolId name) {
  // From name to name, since the last may have a value without being less of a variable. They may form a circle.
  std::unordered_set<SymbolId> seen;
  while (!session.matrix_surface_mode && is_worth_reading(session, name) && seen.insert(name).second) {
    if (!spend(session, 1)) return budget_exceeded();
    const auto binding = session.find_binding(name);
    if (binding && (binding->kind == LocalBinding::Kind::Matrix || session.terms.is_literal(binding->term))) break;
    const bool is_name = binding && session.terms.symbol(binding->term);
    const TermId value = is_name ? binding->term : TRY(session.evaluate(session.terms.push(name)));
    if (!has_name(session, value)) break;
    const auto other = session.terms.symbol(value);
    if (!other) return Variable{name, true};
    name = *other;
  }
  return Variable{name};
}

Result<MeantQuestion> question_meant(Session& session, const DomainRequest& request) {
  const auto* asked = std::get_if<std::shared_ptr<const calculus::CalculusRequest>>(&request.value);
  if (!asked) return MeantQuestion{request, {}};
  std::vector<SymbolId> for_terms;
  std::optional<Diagnostic> failure;
  const auto meant = [&](SymbolId name) {
    if (failure) return name;
    Result<Variable> variable = variable_meant(session, name);
    if (!variable) return failure = std::move(variable).error(), name;
    if (variable->stands_for_term && !is_transform(request)) for_terms.push_back(variable->name);
    return variable->name;
  };
  DomainRequest renamed = rebuild(request, {.term = same, .name = meant, .matrix = same});
  if (failure) return *std::move(failure);
  return MeantQuestion{std::move(renamed), std::move(for_terms)};
}

AskedNames::AskedNames(Session& session, const DomainRequest& request)
    : session_(session), is_calculus_(request.domain() == Domain::Calculus), hidden_(session) {
  if (!is_about_names(request)) return;
  const auto hide = [&](SymbolId name) { return hidden_.add(name), name; };
  rebuild(request, {.term = same, .name = hide, .matrix = same});
}

Result<TermId> AskedNames::in_answer(TermId answer) {
  if (!hidden_.hides_any()) return answer;
  hidden_.release();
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

AskedPlaces::AskedPlaces(const Session& session, const DomainRequest& request) {
  if (session.matrix_surface_mode || !is_about_names(request)) return;
  const auto note = [&](TermId term) { return terms.push_back(term), term; };
  const auto count = [&](SymbolId name) {
    subjects = terms.size();
    variables.push_back(name);
    return name;
  };
  rebuild(request, {.term = note, .name = count, .matrix = same});
}

bool AskedPlaces::hold(const Session& session, SymbolId variable) const {
  const auto holds_it = [&](TermId term) { return morvex_rewriter::occurs_free(session.terms, term, variable); };
  return std::ranges::any_of(Terms(terms).first(subjects), holds_it);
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

bool has_doubtful_constant(Session& session, const AskedPlaces& asked, std::span<const SymbolId> for_terms) {
  if (std::ranges::any_of(for_terms, [&](SymbolId name) { return !asked.hold(session, name); })) return true;
  const auto has_open_value = [&](SymbolId name, NameUse) {
    const auto binding = session.find_binding(name);
    if (!binding) return is_worth_reading(session, name);
    return binding->kind != LocalBinding::Kind::Matrix && !session.terms.is_literal(binding->term);
  };
  const std::vector<TermId> calls = calls_to_search(session, asked.terms);
  return !calls.empty() && reads_definition(session, push_list(session, calls), has_open_value);
}

bool may_have_lost_variable(Session& session, const DomainQuestion& typed, const AskedPlaces& asked) {
  // This question hides the variable, and a question around it may have done so before. The variable's value isn't
  // evaluated, since it may ask this question again: only names that stay keep it from being a number.
  const auto is_lost = [&](SymbolId name) {
    const LocalBinding* local = session.frames.find_value(name);
    const auto binding = local ? std::optional(*local) : session.definitions.find(name);
    if (!binding || asked.hold(session, name)) return false;
    if (binding->kind != LocalBinding::Kind::Term || has_unknown_part(session, binding->term)) return true;
    const auto has_value = [&](SymbolId part) { return is_worth_reading(session, part); };
    return !has_name(session, binding->term) || std::ranges::any_of(names_in(session, binding->term), has_value);
  };
  // The second variable of a transform only comes with the answer.
  const size_t counted = is_transform(typed.request) ? 1 : asked.variables.size();
  if (std::ranges::none_of(asked.variables | std::views::take(counted), is_lost)) return false;

  // Where one of the variables is typed, the question counts as one about that.
  const AskedPlaces read(session, typed.request);
  if (std::ranges::any_of(read.variables, [&](SymbolId name) { return read.hold(session, name); })) return false;
  const auto is_read = [&](SymbolId name, NameUse use) {
    return use == NameUse::Read && is_worth_reading(session, name);
  };
  return typed.reads_argument ||
         reads_definition(session, push_list(session, Terms(read.terms).first(read.subjects)), is_read);
}

}  // namespace morvex_engine
