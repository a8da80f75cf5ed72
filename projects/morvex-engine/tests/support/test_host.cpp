/*
 * A small host for the virtual machine that works on a Session, enough to run compiled requests in
 * tests. Operators compute on whole numbers and otherwise give the application back as a residual.
 * Names are looked up and written through the session's frames and definitions, and calls of
 * extensions try the registered rules in order. Slots pass through to_term on their way to
 * becoming terms, so that is where an unfit operand is refused. What the host doesn't support ends
 * in a fault made by refuse.
 */
#include "test_host.hpp"

#include <algorithm>

#include "morvex-engine/src/execution/compiled_request.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-ir/src/build/builder.hpp"
#include "morvex-rewriter/src/binder.hpp"

namespace morvex_engine {
namespace {

using morvex_ir::Children;
using morvex_ir::SemanticOperator;
using morvex_rewriter::BindingMap;
using morvex_rewriter::TermPattern;
using morvex_types::IndexSpec;
using morvex_vm::HostOutcome;
using morvex_vm::HostResult;
using morvex_vm::SlotArguments;
using morvex_vm::SlotValue;
using Terms = std::vector<TermId>;

// The component marks a refusal as made by this host, not one passed on from the session.
Diagnostic refuse(std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation).detail("component", "test_host").detail("reason", reason);
}

class TestHost final : public morvex_vm::VmHost {
 public:
  TestHost(Session& session, const CompiledRequest& request) : session_(session), request_(request) {}

  HostResult apply_semantic(uint32_t code, SlotArguments slots) override {
    const SemanticOperator head = *SemanticOperator::from_discriminant(code);
    // These two go first because their second slot holds a stored pattern, which to_terms would
    // refuse.
    if (head == SemanticOperator::Matches || head == SemanticOperator::CollectMatches) return match(head, slots);
    const Terms arguments = TRY(to_terms(slots));

    // Collects the arguments that are whole numbers. If known holds, none was left out and
    // numbers[i] is the value of arguments[i]. It also holds for no arguments at all.
    std::vector<int64_t> numbers;
    for (TermId argument : arguments) {
      const auto* number = store().number(argument);
      if (const auto whole = number ? number->as_exact_integer() : std::nullopt) numbers.push_back(*whole);
    }
    const bool known = numbers.size() == arguments.size();
    // start is both the running value and the answer for no arguments: Add over 2, 3, 4 goes 0, 2,
    // 5, 9, and Add[] gives 0.
    const auto fold = [&](int64_t start, auto step) {
      for (int64_t number : numbers) step(start, number);
      return HostOutcome::value(SlotValue::term(terms().int_(start)));
    };
    // Looks for a neighbouring pair that breaks the comparison; the answer is true if there is
    // none. Less[1, 3, 2] fails at 3 and 2, while a single argument has no pair and gives true.
    const auto compare = [&](auto holds) {
      return HostOutcome::value(
          SlotValue::boolean(std::ranges::adjacent_find(numbers, std::not_fn(holds)) == numbers.end()));
    };
    switch (head) {
      case SemanticOperator::Add:
        if (known) return fold(0, [](int64_t& sum, int64_t number) { sum += number; });
        break;
      case SemanticOperator::Multiply:
        if (known) return fold(1, [](int64_t& product, int64_t number) { product *= number; });
        break;
      case SemanticOperator::Max:
        if (known) return fold(INT64_MIN, [](int64_t& most, int64_t number) { most = std::max(most, number); });
        break;
      case SemanticOperator::Subtract:
        if (known) return HostOutcome::value(SlotValue::term(terms().int_(numbers[0] - numbers[1])));
        break;
      case SemanticOperator::Power:
        // A negative exponent stays residual: the loop in power wouldn't run and the answer would
        // be 1.
        if (known && numbers[1] >= 0) {
          return HostOutcome::value(SlotValue::term(terms().int_(power(numbers[0], numbers[1]))));
        }
        break;
      case SemanticOperator::Less:
        if (known) return compare(std::less());
        break;
      case SemanticOperator::LessEqual:
        if (known) return compare(std::less_equal());
        break;
      case SemanticOperator::Greater:
        if (known) return compare(std::greater());
        break;
      case SemanticOperator::GreaterEqual:
        if (known) return compare(std::greater_equal());
        break;
      case SemanticOperator::Equal:
        if (known) return compare(std::equal_to());
        break;
      case SemanticOperator::TrueQ:
        // Whatever isn't the truth value True gives false, a symbol included, so TrueQ leaves no
        // residual.
        return HostOutcome::value(SlotValue::boolean(store().boolean(arguments[0]).value_or(false)));
      case SemanticOperator::Range:
        // Both ends belong to the range: Range[2, 4] gives {2, 3, 4}, and Range[3, 1] the empty
        // list.
        if (known && numbers.size() == 2) {
          Terms items;
          for (int64_t item = numbers[0]; item <= numbers[1]; ++item) items.push_back(terms().int_(item));
          return HostOutcome::value(SlotValue::term(terms().list(items)));
        }
        break;
      case SemanticOperator::Join: {
        Terms items;
        // Strings the children of the arguments together in order: Join[{1}, {2, 3}] gives {1, 2,
        // 3}.
        for (TermId list : arguments) std::ranges::copy(store().children(list), std::back_inserter(items));
        return HostOutcome::value(SlotValue::term(terms().list(items)));
      }
      default:
        break;
    }
    // Reached by the operators not handled above and by those whose arguments didn't fit. The
    // application is built from the converted arguments, so a flag among them is now a term.
    return HostOutcome::residual(SlotValue::term(terms().application(head, arguments)));
  }

  // No provider is run. The fault carries the number of the request, so a test can see which call
  // was reached.
  HostResult call_provider(uint32_t call, SlotArguments) override {
    return HostOutcome::fault(refuse("provider " + std::to_string(*request_.provider_calls[call].request)));
  }

  HostResult read_binding(SlotValue key) override {
    const auto binding = session_.find_binding(key.as_symbol());
    // A name without a binding stands for itself, and that counts as a value and not as a
    // residual.
    if (!binding) return HostOutcome::value(SlotValue::term(terms().symbol_id(key.as_symbol())));
    if (binding->kind == LocalBinding::Kind::Matrix) {
      // A matrix has no term here; it is put among the session's values and travels as a handle,
      // which write_binding turns back into a matrix binding.
      return HostOutcome::value(SlotValue::value(session_.values.insert(binding->matrix)));
    }
    if (binding->kind == LocalBinding::Kind::Term) return HostOutcome::value(SlotValue::term(binding->term));
    // What is left is a residual binding. Its term is evaluated at each read, so it follows later
    // changes to the names inside it.
    return HostOutcome::value(SlotValue::term(TRY(session_.evaluate(binding->term))));
  }

  // Decides first what is bound, then where. A declaration goes into the frames, an ordinary write
  // changes a frame that has the name, and the lasting definitions are touched only if no frame
  // took it.
  HostResult write_binding(SlotValue key, SlotValue value, uint8_t mode, uint8_t delayed) override {
    const SymbolId name = key.as_symbol();
    LocalBinding binding;
    // A Unit passes both branches and leaves the binding as constructed, which is the case the
    // Cleared branch below is for.
    if (value.is(SlotValue::Kind::Value)) {
      binding = LocalBinding::of(std::get<MatrixRef>(*session_.values.find(value.as_value())));
    } else if (!value.is(SlotValue::Kind::Unit)) {
      binding = LocalBinding::of(TRY(to_term(value)));
    }
    const auto done = [] { return HostOutcome::value(SlotValue::unit()); };
    if (BindingOrigin{mode} != BindingOrigin::Ordinary) return session_.frames.declare(name, binding), done();
    // Must come before the definitions are written, or a write inside a scope would also change
    // the name outside it.
    if (session_.frames.assign(name, binding)) return done();
    if (binding.kind == LocalBinding::Kind::Cleared) {
      session_.clear_definition(name);
    } else if (binding.kind == LocalBinding::Kind::Matrix) {
      session_.definitions.write_matrix_binding(name, binding.matrix);
    } else if (delayed != 0) {
      // delayed matters only for lasting definitions. There the term is kept to be evaluated at
      // each read, while a frame keeps it as a plain term.
      session_.definitions.write_residual_binding(name, binding.term);
    } else {
      session_.definitions.write_binding(name, binding.term);
    }
    return done();
  }

  // The scope handed out is the depth after opening, so exit_scope closes to one less. With no
  // frame open before, that is scope 1, closed to 0; frames opened inside and still open go with
  // it.
  HostResult enter_scope(std::optional<SlotValue>) override {
    session_.frames.open();
    return HostOutcome::value(SlotValue::scope(session_.frames.depth()));
  }
  HostResult exit_scope(SlotValue scope) override {
    session_.frames.close_to(scope.as_scope() - 1);
    return HostOutcome::value(SlotValue::unit());
  }

  HostResult construct_collection(uint32_t kind, uint32_t parameter, SlotArguments items) override {
    return HostOutcome::value(SlotValue::term(terms().collection({kind, parameter}, TRY(to_terms(items)))));
  }

  // Each spec goes one level deeper into the result of the one before: for {{1, 2}, {3, 4}}, the
  // positions 2 and 1 lead to {3, 4} and then to 3.
  HostResult apply_index(uint32_t row, SlotValue target) override {
    TermId term = TRY(to_term(target));
    for (const IndexSpec& spec : request_.index_specs[row]) {
      const auto* index = std::get_if<IndexSpec::Position>(&spec.form);
      // Positions count from 1. Zero and negative ones are refused, so -1 doesn't mean the last
      // item here, and the check below 1 must come before the cast to an unsigned type.
      if (!index || index->position < 1 || static_cast<size_t>(index->position) > store().children(term).size()) {
        return HostOutcome::fault(refuse("index"));
      }
      term = store().children(term)[index->position - 1];
    }
    return HostOutcome::value(SlotValue::term(term));
  }
  HostResult apply_store_index(uint32_t row, SlotValue target, SlotValue value) override {
    const TermId list = TRY(to_term(target));
    const auto* index = std::get_if<IndexSpec::Position>(&request_.index_specs[row][0].form);
    // The items are copied and a new list is made from them, so the target term itself keeps its
    // old item. Only the first spec of the row is used.
    Terms items(store().children(list).begin(), store().children(list).end());
    if (!index || index->position < 1 || static_cast<size_t>(index->position) > items.size()) {
      return HostOutcome::fault(refuse("index"));
    }
    items[index->position - 1] = TRY(to_term(value));
    return HostOutcome::value(SlotValue::term(terms().list(items)));
  }

  // Tries the request rules first and the term rules after them, in the order they are stored, and
  // the first that fits decides. If none does, the call comes back as a residual.
  HostResult apply_extension(uint32_t extension, SlotArguments slots) override {
    const ExtensionOperatorId head(extension);
    const Terms arguments = TRY(to_terms(slots));
    // The head is compared before the arguments are matched to the pattern's parts, which fills
    // the bindings.
    const auto fits = [&](const TermPattern& pattern, BindingMap& bindings) {
      return pattern.kind() == TermPattern::Kind::Application && pattern.head() == head &&
             morvex_rewriter::zip_match(store(), arguments, pattern.parts(), bindings);
    };
    const auto request_rules = session_.definitions.extension_request_dispatch_rules(head);
    for (const auto& rule : *request_rules) {
      // New for each rule, so that a match that failed halfway leaves no bindings to the next.
      BindingMap bindings;
      if (!fits(rule->pattern, bindings)) continue;
      const std::optional<ResultId> result = TRY(execute_rule(session_, *rule, bindings));
      // A rule that fits but yields no result ends the search among request rules; the term rules
      // still get their turn.
      if (!result) break;
      return HostOutcome::value(SlotValue::term(TRY(session_.results.require_symbolic_term(*result))));
    }
    const auto term_rules = session_.definitions.extension_dispatch_rules(head);
    for (const TermRule& rule : *term_rules) {
      BindingMap bindings;
      if (!fits(rule.pattern, bindings)) continue;
      // The bound arguments are put into the replacement first, then the whole is evaluated, so a
      // rule may lead to further rules.
      const TermId replaced = morvex_rewriter::substitute_free(session_, rule.replacement, bindings);
      return HostOutcome::value(SlotValue::term(TRY(session_.evaluate(replaced))));
    }
    return HostOutcome::residual(SlotValue::term(terms().application(head, arguments)));
  }

  // Rules reach this host through register_compiled_rule, by their index in the session's compiled
  // rules.
  HostResult register_rule_dispatch(SlotValue, uint32_t, SlotValue, SlotValue) override {
    return HostOutcome::fault(refuse("register_rule_dispatch"));
  }
  HostResult register_compiled_rule(uint32_t target, uint32_t rule) override {
    const CompiledRule& made = session_.compiled_rules[rule];
    // The kind of the rule decides how target is read: as the number of an extension operator for
    // a request rule, as that of a dispatch table for a term rule.
    if (const auto* request_rule = std::get_if<std::shared_ptr<RequestRule>>(&made)) {
      session_.definitions.register_extension_request_rule(store(), ExtensionOperatorId(target), *request_rule);
    } else {
      const TermRule& term_rule = std::get<TermRule>(made);
      session_.definitions.append_rule(DispatchTableId(target), term_rule.pattern, term_rule.replacement);
    }
    return HostOutcome::value(SlotValue::unit());
  }

 private:
  morvex_ir::TermStore& store() { return session_.terms; }
  // A builder is made for each use, but they all write to the session's store, so the ids fit
  // together.
  morvex_ir::TermBuilder terms() { return morvex_ir::TermBuilder(session_.terms); }

  // Multiplies step by step: 2 to the 3 goes 1, 2, 4, 8. An exponent of 0 gives 1.
  static int64_t power(int64_t base, int64_t exponent) {
    int64_t result = 1;
    while (exponent-- > 0) result *= base;
    return result;
  }

  // Gives a slot its term: a flag becomes True or False, a Unit Null, and a result its symbolic
  // term, which fails if it has none. Other kinds, such as the handle of a matrix, are refused
  // with the slot's text as the reason.
  Result<TermId> to_term(SlotValue slot) {
    using Kind = SlotValue::Kind;
    switch (slot.kind()) {
      case Kind::Boolean:
        return terms().boolean(slot.as_boolean());
      case Kind::Term:
        return slot.as_term();
      case Kind::Symbol:
        return terms().symbol_id(slot.as_symbol());
      case Kind::Result:
        return session_.results.require_symbolic_term(slot.as_result());
      case Kind::Unit:
        return terms().null();
      default:
        return refuse(to_string(slot));
    }
  }
  Result<Terms> to_terms(SlotArguments slots) {
    Terms made;
    for (SlotValue slot : slots) made.push_back(TRY(to_term(slot)));
    return made;
  }

  // Slot 0 is the subject and slot 1 the handle of a stored pattern. Matches tests the subject
  // itself, CollectMatches its children.
  HostResult match(SemanticOperator head, SlotArguments slots) {
    const TermId subject = TRY(to_term(slots[0]));
    // These are references into the session's values, which go on owning the pattern.
    const auto& [pattern, rejects] =
        *std::get<std::unique_ptr<const StoredPattern>>(*session_.values.find(slots[1].as_value()));
    const auto matches = [&](TermId term) {
      // Each item starts without bindings, so a name bound by one item doesn't restrict the next.
      BindingMap bindings;
      return morvex_rewriter::match_pattern(store(), term, pattern, bindings);
    };
    if (head == SemanticOperator::Matches) return HostOutcome::value(SlotValue::boolean(matches(subject)));
    Terms chosen;
    for (TermId item : store().children(subject)) {
      // rejects turns the choice around: false keeps the items that match, true those that don't.
      // Matches above doesn't look at it.
      if (matches(item) != rejects) chosen.push_back(item);
    }
    return HostOutcome::value(SlotValue::term(terms().list(chosen)));
  }

  // Both are held by reference and must outlive the host.
  Session& session_;
  const CompiledRequest& request_;
};

}  // namespace

std::unique_ptr<morvex_vm::VmHost> make_test_host(Session& session, const CompiledRequest& request) {
  return std::make_unique<TestHost>(session, request);
}

}  // namespace morvex_engine
