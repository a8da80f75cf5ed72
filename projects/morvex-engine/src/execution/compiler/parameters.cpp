#include "morvex-engine/src/execution/compiler/parameters.hpp"

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/execution/compiler/bind_request.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

namespace {

using morvex_rewriter::BindingMap;
using morvex_vm::SlotValue;

constexpr std::string_view hidden_mark = "$argument";

// The arguments under local names of their own, in a frame that ends with the call. In the matrix-surface mode an
// argument is final, and written into a term it would be evaluated again, among the variables of the function.
BindingMap behind_names(Session& session, const BindingMap& arguments) {
  BindingMap names;
  session.frames.open();
  for (const auto& [parameter, value] : arguments) {
    const SymbolId name =
        session.terms.symbols.intern(std::string(session.terms.symbols.name(parameter)).append(hidden_mark));
    session.frames.declare(name, LocalBinding::of(value));
    names.insert(parameter, session.terms.push(name));
  }
  return names;
}

// A question without an ordinary form has nothing else to offer when an argument doesn't fit.
Result<bool> fill_calls(Session& session, CompiledRequest& request, const RuleParameters& parameters,
                        const BindingMap& arguments) {
  const BindingMap in_terms = session.matrix_surface_mode ? behind_names(session, arguments) : arguments;
  for (uint32_t call : parameters.provider_calls) {
    auto& descriptor = request.provider_calls[call];
    DomainQuestion question =
        execution::compiler::bind_question(session, session.questions[*descriptor.request], arguments, in_terms);
    if (!question.fits && !question.ordinary) return false;
    descriptor.request = session.questions.size();
    session.questions.push_back(std::move(question));
  }
  for (uint32_t at : parameters.rules) {
    morvex_vm::Instruction& registration = request.program.instructions[at];
    registration.b = TRY(execution::compiler::bind_rule(session, CompiledRuleId(registration.b), arguments)).value;
  }
  return true;
}

}  // namespace

TermId behind_hidden_name(const Session& session, TermId term) {
  const auto name = session.terms.symbol(term);
  const bool is_hidden = name && session.terms.symbols.name(*name).ends_with(hidden_mark);
  const auto binding = is_hidden ? session.find_binding(*name) : std::nullopt;
  return binding && binding->kind == LocalBinding::Kind::Term ? binding->term : term;
}

Result<std::optional<FilledRequest>> fill_parameters(Session& session, std::shared_ptr<const CompiledRequest> request,
                                                     const BindingMap& arguments) {
  FilledRequest filled{std::move(request), {}};
  filled.constants = filled.request->program.constants;
  const std::shared_ptr<const RuleParameters> parameters = filled.request->parameters;
  if (!parameters) return std::optional(std::move(filled));

  // Parts of one term stand together, and share the fresh names that it may have got.
  std::optional<TermId> whole;
  TermId bound;
  for (const auto& place : parameters->terms) {
    if (whole != place.whole) {
      whole = place.whole;
      const auto name = session.terms.symbol(place.whole);
      const TermId* argument = name ? arguments.find(*name) : nullptr;
      bound = argument ? *argument : substitute_free(session, place.whole, arguments);
    }
    TermId part = bound;
    for (uint8_t step = 0; step < place.path.steps; ++step) part = session.terms.children(part)[place.path.child[step]];
    filled.constants[place.constant] = SlotValue::term(part);
  }
  for (const auto& place : parameters->patterns) {
    const auto& stored = *std::get<std::unique_ptr<const StoredPattern>>(*session.values.find(place.pattern));
    auto pattern = execution::compiler::bind_pattern(session, stored.pattern, arguments);
    filled.constants[place.constant] = SlotValue::value(
        session.values.insert(std::make_unique<const StoredPattern>(std::move(pattern), stored.rejects)));
  }
  if (parameters->provider_calls.empty() && parameters->rules.empty()) return std::optional(std::move(filled));

  // The copy is held as long as the registers are, and an instruction takes the room of more than two.
  if (!spend(session, 2 * place_steps(filled.request->program.instructions.size()))) return budget_exceeded();
  auto own = std::make_shared<CompiledRequest>(*filled.request);
  if (!TRY(fill_calls(session, *own, *parameters, arguments))) return std::optional<FilledRequest>();
  filled.request = std::move(own);
  return std::optional(std::move(filled));
}

}  // namespace morvex_engine
