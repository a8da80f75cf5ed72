// Expressions become a row of operations in one block: arguments first, then what is applied to them. Terms may be deep
// and wide, so the open applications and collections stand on a work list with their finished arguments beside it.
//
// The machine passes at most 16 arguments. A longer list is built in runs of 16 that are joined; sums, products and
// their like are applied to runs and then to the partial results.
#include <algorithm>
#include <array>
#include <unordered_map>
#include <unordered_set>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/execution/compiler/chains.hpp"
#include "morvex-engine/src/execution/compiler/free_names.hpp"
#include "morvex-engine/src/execution/compiler/lowering.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-vm/src/instruction.hpp"

namespace morvex_engine::execution::compiler {

using morvex_ir::ApplicationHead;
using morvex_ir::Children;
using morvex_ir::CollectionKind;
using morvex_ir::TermKind;
using enum SemanticOperator::Kind;

bool holds(const Session& session, SemanticOperator head, size_t position, Children arguments) {
  const size_t count = arguments.size();
  if (session.matrix_surface_mode && (head == Sum || head == Product)) return false;
  switch (head) {
    case Hold:
    case HoldComplete:
    case Unevaluated:
    case Timing:
    case Trace:
    case ParallelEvaluate:
    case InputForm:
    case Function:
      return true;
    case Array:
    case Apply:
    case Map:
    case MapIndexed:
    case MapThread:
    case MapAt:
    case MapAll:
      return position == 0;
    case Select:
    case CollectMatches:
    case Matches:
      return position == 1;
    case Rule:
    case RuleDeferred:
      if (position == 0) return count >= 2 && (session.matrix_surface_mode || has_pattern(session, arguments[0]));
      return head == RuleDeferred || position >= 2;
    case Sum:
    case Product:
      return count > 2 || (position == 0 && count == 2);
    default:
      return false;
  }
}

namespace {

constexpr size_t max_run = morvex_vm::max_arguments;

bool gives_boolean(SemanticOperator head) {
  switch (head) {
    case Equal:
    case Unequal:
    case Identical:
    case Unidentical:
    case Less:
    case Greater:
    case LessEqual:
    case GreaterEqual:
    case And:
    case Or:
    case Not:
    case TrueQ:
      return true;
    default:
      return false;
  }
}

// A table over several variables isn't built. Evaluated once, without their values, its body would mean something else.
bool is_unbuilt_table(const Session& session, TermId call) {
  const auto head = session.terms.head(call);
  if (!head || session.terms.children(call).size() <= 2) return false;
  return !session.matrix_surface_mode && session.extensions.name(*head) == "Table";
}

// The e of Simplify[Unevaluated[e]], which is simplified as it stands.
std::optional<TermId> unevaluated_operand(const morvex_ir::TermStore& terms, TermId call, TermId operand) {
  if (!terms.is_application(call, Simplify) || !terms.is_application(operand, Unevaluated)) return std::nullopt;
  return terms.children(operand).size() == 1 ? std::optional(terms.children(operand)[0]) : std::nullopt;
}

// Applied to partial results, these give what they give for all arguments at once.
bool works_in_runs(SemanticOperator head) {
  return head == Add || head == Multiply || head == And || head == Or || head == Max || head == Min;
}

// Calls and lists that the term holds when its shared parts are written out, each of them at least one operation.
// Counts no further than the limit.
size_t unfolded_size(const Session& session, TermId root) {
  const morvex_ir::TermStore& terms = session.terms;
  std::unordered_map<TermId, size_t> sizes;
  const auto is_plain = [&](TermId term) { return terms.is_literal(term) || terms.children(term).empty(); };
  std::vector<TermId> pending{root};
  while (!pending.empty()) {
    const TermId term = pending.back();
    const auto head = terms.head(term);
    const auto semantic = head ? head->semantic() : std::nullopt;
    const Children children = terms.children(term);
    size_t size = 1;
    bool ready = true;
    for (size_t at = 0; at < children.size(); ++at) {
      if (is_plain(children[at]) || (semantic && holds(session, *semantic, at, children))) continue;
      const auto known = sizes.find(children[at]);
      if (known == sizes.end()) {
        pending.push_back(children[at]);
        ready = false;
      } else {
        size = std::min(size + known->second, ModuleBuilder::max_operations + 1);
      }
    }
    if (!ready) continue;
    sizes.emplace(term, size);
    pending.pop_back();
  }
  return sizes.at(root);
}

}  // namespace

// An application or collection whose arguments are on their way.
struct RequestLowering::Frame {
  TermId term;
  Children arguments;
  std::vector<TermId> chain = {};                  // what `arguments` points at, for a comparison chain
  std::vector<SemanticOperator> comparisons = {};  // between its neighbours, when they differ
  size_t first_value = 0;                          // its finished arguments, on the common stack
  size_t next = 0;
  std::optional<TermId> iterator_of = {};     // the Sum or Product that binds the first item
  const EmbeddedRequest* embedded = nullptr;  // whose names the arguments stand for

  // A name that the embedded request knows by itself, and one that it writes or asks about, is no value.
  bool stays_a_name(const morvex_ir::TermStore& terms, size_t position) const {
    const auto symbol = embedded ? terms.symbol(arguments[position]) : std::nullopt;
    if (!symbol) return false;
    const FreeName& name = embedded->names[position];
    return name.use != NameUse::Read || name.symbol == *symbol;
  }

  // A value in a question may mention its variables, which only the host can hide. It gets the place as Unevaluated[e].
  bool is_left_to_host(const Session& session, size_t position) const {
    const TermId place = arguments[position];
    return embedded && embedded->is_question() && !session.matrix_surface_mode &&
           !session.terms.children(place).empty() && !session.terms.is_literal(place);
  }
};

RequestLowering::Frame RequestLowering::open_application(TermId term, SemanticOperator head) {
  Frame frame{.term = term, .arguments = terms_.children(term)};
  if (session_.matrix_surface_mode) return frame;  // there 5 > 4 > 3 compares the answer of 5 > 4 with 3
  if (head == And) {
    if (collect_joined_compare_chain(terms_, term, frame.chain, frame.comparisons)) frame.arguments = frame.chain;
    return frame;
  }
  if (head != Less && head != Greater && head != LessEqual && head != GreaterEqual) return frame;

  const auto differs = [&](SemanticOperator comparison) { return comparison != head; };
  if (collect_mixed_compare_chain(terms_, term, frame.chain, frame.comparisons) &&
      std::ranges::any_of(frame.comparisons, differs)) {
    frame.arguments = frame.chain;
    return frame;
  }
  frame.chain.clear();
  frame.comparisons.clear();
  if (collect_compare_chain_args(terms_, head, term, frame.chain)) frame.arguments = frame.chain;
  return frame;
}

// Nobody knows whether a head without rules would want its arguments evaluated. As long as that changes nothing it does
// no harm. A call with an assignment in it becomes a request of its own, and only a head with rules has it run.
RequestLowering::Frame RequestLowering::open_call(TermId call) {
  const EmbeddedRequest* embedded = session_.embedded_request(call);
  if (!embedded) {
    if (!has_assignment(call)) return {.term = call, .arguments = terms_.children(call)};
    const TermId arguments = session_.terms.push_collection(morvex_ir::list_kind, terms_.children(call));
    call = session_.embed(call, held_call, EvaluateTerm{arguments});
    embedded = session_.embedded_request(call);
  }
  return {.term = call, .arguments = terms_.children(terms_.children(call)[0]), .embedded = embedded};
}

bool RequestLowering::has_assignment(TermId call) {
  if (!session_.embedded.any_assigns) return false;
  std::unordered_set<TermId> seen{call};
  std::vector<TermId> pending{call};
  while (!pending.empty()) {
    const TermId next = pending.back();
    pending.pop_back();
    const EmbeddedRequest* embedded = session_.embedded_request(next);
    if (embedded && embedded->assigns()) return true;
    const auto head = terms_.head(next);
    const auto semantic = head ? head->semantic() : std::nullopt;
    const Children parts = terms_.children(next);
    for (size_t at = 0; at < parts.size(); ++at) {
      if (terms_.is_literal(parts[at]) || (semantic && holds(session_, *semantic, at, parts))) continue;
      if (!without_assignment_.contains(parts[at]) && seen.insert(parts[at]).second) pending.push_back(parts[at]);
    }
  }
  without_assignment_.merge(seen);
  return false;
}

// A function that takes along the values which its free names have now. They go in all at once, parameters and
// variables alike, so that no name in a value is taken for a variable.
Result<SsaValueId> RequestLowering::lower_closure(Code& code, TermId function) {
  std::vector<TermId> names;
  std::unordered_set<SymbolId> seen;
  for_free_names(session_, function, [&](SymbolId name, NameUse) {
    if (seen.insert(name).second) names.push_back(session_.terms.push(name));
  });
  const SsaValueId typed = TRY(builder_.load_term(code, function));
  if (names.empty()) return typed;
  const TermId list = session_.terms.push_collection(morvex_ir::list_kind, names);
  const SsaValueId keys = TRY(builder_.load_term(code, list));
  return apply(code, Function, std::array{typed, keys, TRY(lower_pure_expr(code, list))});
}

// Either a value is there at once, or a frame is opened for it.
Result<void> RequestLowering::open_term(Code& code, TermId term, std::vector<Frame>& frames,
                                        std::vector<SsaValueId>& values) {
  if (!terms_.contains(term)) return missing_term();
  const morvex_ir::TermNode& node = terms_.node(term);
  switch (node.kind()) {
    case TermKind::Symbol: {
      if (is_parameter(node.symbol())) {
        values.push_back(TRY(hold(code, term)));
        return {};
      }
      const SsaValueId key = builder_.load(code, ConstantValue::symbol(node.symbol()));
      const auto effects = builder_.effects(EffectKind::BindingRead);
      values.push_back(builder_.emit(
          code, {.kind = OperationKind::ReadBinding, .effect_in = effects.in, .effect_out = effects.out}, {&key, 1}));
      return {};
    }
    case TermKind::Boolean:
      values.push_back(builder_.load(code, ConstantValue::boolean(node.boolean())));
      return {};
    case TermKind::Collection:
      if (terms_.is_literal(term)) break;
      frames.push_back({.term = term, .arguments = terms_.children(term)});
      frames.back().first_value = values.size();
      return {};
    case TermKind::Application: {
      const auto semantic = node.head().semantic();
      if (session_.matrix_surface_mode && semantic && *semantic == Function) {
        values.push_back(TRY(lower_closure(code, term)));
        return {};
      }
      frames.push_back(semantic ? open_application(term, *semantic) : open_call(term));
      frames.back().first_value = values.size();
      return {};
    }
    default:
      break;
  }
  values.push_back(TRY(builder_.load_term(code, term)));
  return {};
}

Result<SsaValueId> RequestLowering::lower_pure_expr(Code& code, TermId term) {
  std::vector<Frame> frames;
  std::vector<SsaValueId> values;
  TRY(open_term(code, term, frames, values));
  size_t look_ahead = builder_.operations() + 100'000;
  // Whoever asked may go on, and ask again.
  const auto too_large = [&] {
    session_.meter().spend(2 * builder_.operations());
    return budget_exceeded();
  };
  while (!frames.empty()) {
    if (builder_.is_full()) return too_large();
    if (builder_.operations() > look_ahead) {
      // A term that shares its parts can unfold without end. Better to know before memory is full of it.
      if (unfolded_size(session_, term) > ModuleBuilder::max_operations) return too_large();
      look_ahead = SIZE_MAX;
    }
    const size_t position = frames.back().next++;
    const Frame& frame = frames.back();
    if (position == frame.arguments.size()) {
      const SsaValueId result = close(code, frame, Values(values).subspan(frame.first_value));
      values.resize(frame.first_value);
      values.push_back(result);
      frames.pop_back();
      continue;
    }
    const TermId argument = frame.arguments[position];
    const auto head = terms_.head(frame.term);
    const auto semantic = head ? head->semantic() : std::nullopt;
    if (frame.stays_a_name(terms_, position) || is_unbuilt_table(session_, frame.term)) {
      values.push_back(TRY(hold(code, argument)));
    } else if (frame.is_left_to_host(session_, position)) {
      values.push_back(TRY(hold(code, session_.terms.push_application(Unevaluated, {argument}))));
    } else if (const auto as_it_stands = unevaluated_operand(terms_, frame.term, argument)) {
      values.push_back(TRY(hold(code, *as_it_stands)));
    } else if (frame.iterator_of && position == 0) {
      values.push_back(TRY(hold(code, *frame.iterator_of, {2, {1, 0}})));
    } else if (semantic && holds(session_, *semantic, position, frame.arguments)) {
      // Only forms that bind names have a say in what their parts mean.
      const bool binds = morvex_rewriter::binding_form(terms_, frame.term).has_value();
      values.push_back(
          TRY(binds ? hold(code, frame.term, {1, {static_cast<uint8_t>(position)}}) : hold(code, argument)));
    } else {
      const bool binds = semantic && position == 1 && !session_.matrix_surface_mode &&
                         (*semantic == Sum || *semantic == Product) &&
                         morvex_rewriter::binding_form(terms_, frame.term);
      const TermId whole = frame.term;
      const size_t depth = frames.size();
      TRY(open_term(code, argument, frames, values));
      if (binds && frames.size() > depth) frames.back().iterator_of = whole;
    }
  }
  return values[0];
}

template <class Combine>
std::vector<SsaValueId> RequestLowering::in_runs(Values values, Combine combine) {
  std::vector<SsaValueId> combined;
  for (size_t at = 0; at < values.size(); at += max_run) {
    combined.push_back(combine(values.subspan(at, std::min(max_run, values.size() - at))));
  }
  return combined;
}

SsaValueId RequestLowering::construct(Code& code, CollectionKind kind, Values items) {
  const auto build = [&](Values run) {
    return builder_.emit(
        code, {.kind = OperationKind::ConstructCollection, .index = kind.kind, .extra = kind.parameter}, run);
  };
  if (items.size() <= max_run) return build(items);
  std::vector<SsaValueId> parts = in_runs(items, build);
  if (kind != morvex_ir::list_kind) return construct(code, kind, parts);
  return apply(code, Join, parts);
}

SsaValueId RequestLowering::apply(Code& code, SemanticOperator head, Values arguments) {
  if (arguments.size() > max_run && (works_in_runs(head) || head == Join)) {
    // A last run of one value is passed on: Max of a single list would read its items.
    return apply(code, head,
                 in_runs(arguments, [&](Values run) { return run.size() == 1 ? run[0] : apply(code, head, run); }));
  }
  return builder_.emit(code,
                       {.kind = OperationKind::ApplySemantic,
                        .result_kind = gives_boolean(head) ? ValueKind::Boolean : ValueKind::Term,
                        .index = head.byte()},
                       arguments);
}

SsaValueId RequestLowering::close(Code& code, const Frame& frame, Values values) {
  const auto head = terms_.head(frame.term);
  if (!head) return construct(code, terms_.node(frame.term).collection(), values);
  if (!frame.comparisons.empty()) {  // each operand is computed once, also one between two others
    std::vector<SsaValueId> results;
    for (size_t at = 0; at < frame.comparisons.size(); ++at) {
      results.push_back(apply(code, frame.comparisons[at], values.subspan(at, 2)));
    }
    return apply(code, And, results);
  }
  if (const auto semantic = head->semantic()) return apply(code, *semantic, values);
  std::optional<SsaValueId> list;
  if (frame.embedded && values.size() > max_run)
    values = {&list.emplace(construct(code, morvex_ir::list_kind, values)), 1};
  return builder_.emit(code, {.kind = OperationKind::ApplyExtension, .index = head->extension()->value}, values);
}

bool RequestLowering::is_parameter(SymbolId symbol) const {
  return std::ranges::find(parameters_, symbol) != parameters_.end();
}

Result<SsaValueId> RequestLowering::hold(Code& code, TermId whole, CapturePath path) {
  TermId part = whole;
  for (uint8_t step = 0; step < path.steps; ++step) part = terms_.children(part)[path.child[step]];
  const SsaValueId result = TRY(builder_.load_term(code, part));
  if (mentions_parameter(whole)) captures_.terms.push_back({result.value, whole, path});
  return result;
}

Result<SsaValueId> RequestLowering::lower_predicate_expr(Code& code, TermId term) {
  const auto constant = [&]() -> std::optional<bool> {
    if (terms_.is_kind(term, TermKind::Null)) return false;
    if (const auto value = terms_.boolean(term)) return value;
    const auto* number = terms_.number(term);
    if (!number) return std::nullopt;
    if (number->is_zero()) return false;
    const auto* integer = number->get_if<morvex_numeric::Integer>();
    if (integer && integer->is_one()) return true;
    return std::nullopt;
  }();
  if (constant) return builder_.load(code, ConstantValue::boolean(*constant));
  const SsaValueId value = TRY(lower_pure_expr(code, term));
  const auto head = terms_.head(term);
  if (head && head->semantic() && gives_boolean(*head->semantic())) return value;
  return apply(code, TrueQ, {&value, 1});
}

}  // namespace morvex_engine::execution::compiler
