// Forms to terms, from the bottom up.
//
// Each form hands up what the forms around it would otherwise have to walk it for: the term that shows it, whether it
// mentions `end`, and its value if it is written from exact numbers, since 3 + 4i is one complex number.
#include <algorithm>
#include <memory>
#include <new>

#include "base/src/scope_guard.hpp"
#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-matlab/src/lower.hpp"
#include "dialects/zun-dialect-matlab/src/lower/control.hpp"
#include "dialects/zun-dialect-matlab/src/lower/domain_question.hpp"
#include "dialects/zun-dialect-matlab/src/lower/matrix.hpp"
#include "dialects/zun-dialect-matlab/src/lower/scalar.hpp"
#include "dialects/zun-dialect-matlab/src/lower/subscript.hpp"
#include "dialects/zun-dialect-matlab/src/number_literal.hpp"
#include "dialects/zun-dialect-matlab/src/surface.hpp"
#include "morvex-engine/src/api/request/plans.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace zun_dialect_matlab {
namespace {

using namespace morvex_engine;
using enum SemanticOperator::Kind;

// Keeps the texts of embedded requests apart from those of other dialects.
constexpr uint8_t matlab_text = 2;

// A term converts to this implicitly, as both what is evaluated and what is shown. The two part
// ways where a request is embedded or a form is refused.
struct Lowered : Operand {
  Lowered(TermId term) : Operand{term, term} {}
  Lowered(Operand operand) : Operand(operand) {}

  // Null unless the whole form is written from exact numbers. close_call takes it out to form the
  // value of the call around it.
  std::unique_ptr<ExactScalar> scalar;
};
using Parts = std::vector<Lowered>;

// Four arguments, the second of which is a name: the variable that lower_with_variable brings into
// scope.
bool is_plot(const MatlabForm& form) { return form.is_call("plot", 4) && is_name(form.items()[1]); }

// intmax('int32') and intmin('int32')
std::optional<int64_t> eval_matlab_int_bound(const MatlabForm& call) {
  const std::string* type = call.items().empty() ? nullptr : call.items()[0].text();
  if (!type || *type != "int32") return std::nullopt;
  if (call.is_call("intmax")) return INT32_MAX;
  return call.is_call("intmin") ? std::optional<int64_t>(INT32_MIN) : std::nullopt;
}

// Lowers one form for one purpose. Text only shows the form. Evaluation may also embed requests
// and refusals, and keeps the shown term beside the evaluated one. `lower` picks a rule, the rule
// lowers the parts through `lower` again, and `combine` joins what they hand up.
class TermLowering {
 public:
  enum class Purpose : uint8_t { Evaluation, Text };

  TermLowering(Lowering& in, Purpose purpose)
      : in_(in), session_(in.session), evaluates_(purpose == Purpose::Evaluation) {}

  // What isn't needed while the parts of a form are lowered is kept out of the frames of the recursion.
  Lowered lower(const MatlabForm& form) {
    // Running low on stack is treated like running out of memory: the whole lowering is abandoned,
    // not just this form.
    if (StackGuard::low()) throw std::bad_alloc();
    if (form.is_list()) return lower_brackets(form);
    return form.head() ? (this->*rule_for(form))(form) : lower_atom(form);
  }

  // Of a call behind a handle. What lowering refuses only shows when it is called.
  ApplicationHead head_behind_handle(const MatlabForm& call) {
    // Anything that isn't the built-in function is known by its name alone. A built-in one that
    // lowering refuses gets a head that holds a rejecting request, so making the handle succeeds
    // and calling it fails.
    if (!in_.names.is_builtin(call)) return head_by_typed_name(call);
    if (!is_refused(call) && !is_assertion(call)) return head_of(call);
    // Needs a call with a typed name, which head_by_name gives it.
    const std::string& name = *call.typed();
    return *session_.terms.head(session_.embed(push_string(session_, name), failing_call, plans::reject(name)));
  }

 private:
  using Rule = Lowered (TermLowering::*)(const MatlabForm& call);

  // The first rule that fits wins, so the order counts: refusals and assertions come before
  // subscripts, subscripts before calls by name, and the special built-in forms before lower_call.
  // A new rule that embeds something has to depend on `evaluates_`, or it would also turn up in
  // text.
  [[gnu::noinline]] Rule rule_for(const MatlabForm& call) const {
    using Self = TermLowering;
    const Forms items = call.items();
    const bool is_builtin = in_.names.is_builtin(call);
    if (evaluates_ && is_builtin && (is_refused(call) || call.is_call("Set", 2))) return &Self::lower_refused;
    if (evaluates_ && is_builtin && is_assertion(call)) return &Self::embed_assertion;
    if (subscript_of(in_.names, call)) return evaluates_ ? &Self::embed_subscript : &Self::show_subscript;
    // A typed Part that gets here was taken for a subscript by the parser and turned down by
    // subscript_of: in a function, f(1) without a variable f is a call of f.
    if (!is_builtin || (call.typed() && call.is_call("Part"))) return &Self::lower_by_typed_name;
    if (call.is_call("FunctionHandle", 1) && items[0].typed()) return &Self::lower_handle;
    if (call.is_call("Function") && !items.empty()) return &Self::lower_function;
    if (call.is_call("feval") && !items.empty() && items[0].is_call("FunctionHandle", 1)) return &Self::lower_feval;
    if (is_plot(call)) return &Self::lower_with_variable;
    if (is_calculus_call(call)) {
      // Here the second argument isn't made a variable, and the call goes by its typed name.
      if (is_about_a_value(in_.names, call)) return &Self::lower_by_typed_name;
      return evaluates_ && is_calculus_question(in_.names, call) ? &Self::embed_question : &Self::lower_with_variable;
    }
    if (is_linspace_or_logspace(call)) return &Self::lower_spaced_row;
    // The rules below embed requests or rearrange cells for evaluation. Text shows these forms as
    // plain calls.
    if (!evaluates_) return &Self::lower_call;
    if (call.is_call("And") || call.is_call("Or")) return &Self::embed_short_circuit;
    if (call.is_call("CompoundExpression")) return &Self::embed_statements;
    if (call.is_call("Cell", 1) && items[0].is_list()) return &Self::lower_cell;
    return &Self::lower_call;
  }

  Parts lower_all(Forms forms) {
    Parts parts;
    parts.reserve(forms.size());
    for (const MatlabForm& form : forms) parts.push_back(lower(form));
    return parts;
  }

  // Both terms of something that is made of these parts.
  template <class Push>
  static Lowered combine(std::span<const Lowered> parts, Push push) {
    // The evaluated and the written terms are collected side by side. If they are the same, the
    // term is pushed once and serves as both. Otherwise it is pushed a second time from the
    // written parts, so an embedded request deep inside still shows as it was typed.
    std::vector<TermId> terms, written;
    for (const Lowered& part : parts) terms.push_back(part.term), written.push_back(part.written);
    const TermId term = push(terms);
    return Operand{term, written == terms ? term : push(written), std::ranges::any_of(parts, &Operand::mentions_end)};
  }
  [[gnu::noinline]] Lowered apply(ApplicationHead head, std::span<const Lowered> arguments) {
    return combine(arguments, [&](Children terms) { return session_.terms.push_application(head, terms); });
  }
  [[gnu::noinline]] Lowered list(std::span<const Lowered> items) {
    return combine(items, [&](Children terms) { return push_list(session_, terms); });
  }
  ApplicationHead extension(std::string_view name) { return session_.extensions.intern(name); }

  // ---- Atoms

  [[gnu::noinline]] Lowered lower_atom(const MatlabForm& atom) {
    // Texts, truth values and the empty form carry neither an `end` nor an exact value, so they
    // return early. What remains is a number or a name.
    if (const std::string* text = atom.text()) return push_string(session_, *text);
    if (const auto truth = atom.boolean()) return push_bool(session_, *truth);
    if (atom.is_empty()) return push_null(session_);
    const std::string* name = evaluates_ && !atom.typed() ? atom.symbol() : nullptr;  // @name isn't evaluated
    // A name that calls its function without parentheses is made a typed call, so rule_for treats
    // it like one with them.
    if (name && in_.names.calls_alone(*name)) return lower(MatlabForm::call("Part", {atom}, *name));
    if (name && *name == "varargin") return lower_refused(atom);  // it would be the first argument, not a cell of all
    Lowered lowered = atom.number() ? push_number(session_, atom.number()->clone()) : push_name(*atom.symbol());
    // The mark starts here. `combine` carries it up through calls and lists until the subscript
    // around it uses it.
    lowered.mentions_end = atom.is_symbol("end");
    return with_value(atom, std::move(lowered), scalar_of_atom(in_.names, atom));
  }

  TermId push_name(const std::string& name) {
    // The parser leaves 3i a symbol because it is no number literal. Here it becomes the complex
    // number 0 + 3i.
    if (const auto factor = imaginary_literal(name)) {
      return push_number(session_, *morvex_numeric::Complex::try_new(0.0, *factor));
    }
    const bool is_infinity = name == "Inf" || name == "inf", is_nan = name == "NaN" || name == "nan";
    // Inf and NaN are ordinary names once a variable is called so.
    if (!(is_infinity || is_nan) || in_.names.is_variable(name)) return push_symbol_name(session_, name);
    return is_nan ? push_semantic(session_, Indeterminate, {}) : push_constant(session_, Constant::Infinity);
  }

  // 0.2i gives 0.2. No name begins like a number.
  static std::optional<double> imaginary_literal(std::string_view name) {
    // 4i gives 4. A name such as xi gives nothing, because x is no number.
    if (!name.ends_with('i') && !name.ends_with('j')) return std::nullopt;
    const auto factor = parse_number_literal(name.substr(0, name.size() - 1));
    return factor ? morvex_numeric::kernel_number::to_f64_lossy(*factor) : std::nullopt;
  }

  // Attaches the exact value to a form and, where the form is one complex number, puts that single
  // number in place of its term. Without a value the term stays as it is.
  Lowered with_value(const MatlabForm& form, Lowered lowered, std::optional<ExactScalar> scalar) {
    if (!scalar) return lowered;
    if (const auto number = is_complex_literal(form, *scalar) ? push_machine_complex(*scalar) : std::nullopt) {
      // This replaces the whole result, so the scalar may only be attached afterwards.
      lowered = *number;
    }
    lowered.scalar = std::make_unique<ExactScalar>(*std::move(scalar));
    return lowered;
  }

  // Gives nothing if either part has no machine value. The caller then keeps the term it built
  // from the parts.
  std::optional<TermId> push_machine_complex(const ExactScalar& scalar) {
    using morvex_numeric::kernel_number::to_f64_lossy;
    const auto re = to_f64_lossy(scalar.value.re.clone()), im = to_f64_lossy(scalar.value.im.clone());
    if (!re || !im) return std::nullopt;
    auto number = morvex_numeric::Complex::try_new(*re, *im);
    return number ? std::optional(push_number(session_, *std::move(number))) : std::nullopt;
  }

  // ---- Brackets

  std::optional<TermId> push_matrix(std::optional<MatrixValue> matrix) {
    if (!matrix) return std::nullopt;
    const auto literal = session_.term_from_matrix_literal(*std::move(matrix));
    return literal ? std::optional(*literal) : std::nullopt;
  }
  // Tries to make the whole form one matrix literal. Nothing means that it has to be lowered part
  // by part.
  [[gnu::noinline]] std::optional<TermId> push_literal(const MatlabForm& form) {
    return push_matrix(form.is_list() ? matrix_from_form(in_.names, form)
                                      : matrix_from_linspace_or_logspace_form(in_, form));
  }

  // What the elements are, and so how they fit together, is only known when they have been evaluated.
  Lowered lower_brackets(const MatlabForm& form) {
    if (const auto literal = push_literal(form)) return *literal;
    // Text keeps the nested lists, and so do empty brackets, which have no rows to join.
    if (!evaluates_ || form.items().empty()) return list(lower_all(form.items()));
    return around_rows(SemanticOperator(Join), form);
  }

  Lowered lower_cell(const MatlabForm& call) { return around_rows(extension("Cell"), call.items()[0]); }

  Lowered around_rows(ApplicationHead head, const MatlabForm& brackets) {
    Parts rows;
    // The items of a row are lowered one by one. Calling `lower` on the row would treat it as
    // brackets of its own. [x 1; y 2] becomes the head around {{x, 1}, {y, 2}}.
    for (const MatlabForm& row : rows_of(brackets)) rows.push_back(list(lower_all(row.items())));
    const Lowered all = list(rows);
    return apply(head, {&all, 1});
  }

  // With arguments that give no literal this is a call like any other.
  Lowered lower_spaced_row(const MatlabForm& call) {
    if (const auto literal = push_literal(call)) return *literal;
    return lower_call(call);
  }

  // ---- Calls

  Lowered lower_call(const MatlabForm& call) { return close_call(call, lower_all(call.items())); }

  // Applies the head to lowered arguments and then tries to read the call as one exact number. For
  // 3 + 4i both arguments carry a scalar, scalar_of_call adds them, and with_value replaces the
  // sum by a single complex number.
  [[gnu::noinline]] Lowered close_call(const MatlabForm& call, Parts arguments) {
    if (const auto bound = evaluates_ ? eval_matlab_int_bound(call) : std::nullopt) return push_int(session_, *bound);
    Lowered lowered = apply(head_of(call), arguments);
    std::vector<ExactScalar> values;
    for (Lowered& argument : arguments) {
      // One argument without an exact value is enough to leave the call without one.
      if (!argument.scalar) return lowered;
      // The scalar can be moved out, as the arguments' terms are already part of the applied term.
      values.push_back(std::move(*argument.scalar));
    }
    return with_value(call, std::move(lowered), scalar_of_call(call, values));
  }

  // Evaluation and text can differ here: floor with one argument, Span and the matrix heads are
  // renamed for evaluation only. A name without a semantic operator becomes an extension.
  ApplicationHead head_of(const MatlabForm& call) {
    if (call.is_call("Application") && !call.items().empty()) return SemanticOperator(ApplyHead);
    if (evaluates_ && (call.is_call("floor", 1) || call.is_call("Floor", 1))) return SemanticOperator(Floor);
    if (evaluates_ && call.is_call("Span")) return SemanticOperator(Range);
    const std::string_view name = evaluates_ ? matrix_head_in_terms(*call.head()) : *call.head();
    const auto semantic = surface_to_semantic(name);
    return semantic ? ApplicationHead(*semantic) : extension(name);
  }

  // A user's function, or a call that must not be taken for the built-in one.
  Lowered lower_by_typed_name(const MatlabForm& call) {
    return apply(head_by_typed_name(call), lower_all(typed_arguments(call)));
  }

  // A function the user has defined gets a head of its own, so it can't be confused with a
  // built-in one of the same name. Without a typed name the form's head is used.
  [[gnu::noinline]] ApplicationHead head_by_typed_name(const MatlabForm& call) {
    const std::string& name = call.typed() ? *call.typed() : *call.head();
    return extension(in_.names.is_function(name) ? user_function_head(name) : name);
  }

  // The second argument is the variable of the first, even if it is called i.
  Lowered lower_with_variable(const MatlabForm& call) {
    // `inside` has to live until the call is lowered, as the atoms ask the names whether i is a
    // variable. The call needs at least two arguments.
    const Names::Inside inside(in_.names, call.items().subspan(1, 1));
    return lower_call(call);
  }

  Lowered lower_function(const MatlabForm& call) {
    // The last item is the body and all before it are parameters, so there must be at least one
    // item.
    const Forms parameters = call.items().first(call.items().size() - 1);
    const Names::Inside inside(in_.names, parameters);
    // The parameters are lowered as text so that they stay names: evaluation could turn one into a
    // call. Both parts are lowered while `inside` has the parameters in scope.
    const Lowered parts[] = {list(TermLowering(in_, Purpose::Text).lower_all(parameters)), lower(call.items().back())};
    return apply(SemanticOperator(Function), parts);
  }

  // The name is a text: a variable that is called so doesn't matter.
  Lowered lower_handle(const MatlabForm& handle) {
    const Lowered name = push_string(session_, *handle.items()[0].typed());
    return apply(extension("FunctionHandle"), {&name, 1});
  }

  // Rewritten as a form and lowered again, so feval(@f, 1) follows the same rules as f(1).
  Lowered lower_feval(const MatlabForm& call) { return lower(call_of_handle(call)); }

  [[gnu::noinline]] MatlabForm call_of_handle(const MatlabForm& feval) const {
    const MatlabForm& target = feval.items()[0].items()[0];
    std::vector<MatlabForm> arguments(feval.items().begin() + 1, feval.items().end());
    // feval(@f, 1, 2) becomes f(1, 2) and keeps the typed name. With an anonymous function, or a
    // target called Part, the target is put in front of the arguments of an Application.
    if (target.symbol() && target.typed() && !target.is_symbol("Part")) {
      return MatlabForm::call(*target.symbol(), std::move(arguments), *target.typed());
    }
    arguments.insert(arguments.begin(), target);
    return MatlabForm::call("Application", std::move(arguments));
  }

  Lowered show_subscript(const MatlabForm& call) {
    const Subscript subscript = *subscript_of(in_.names, call);
    Parts parts = lower_all(subscript.positions);
    // The object goes in front of the positions, the same layout that read_part gives its written
    // term.
    parts.insert(parts.begin(), lower(subscript.object));
    return apply(extension("Part"), parts);
  }

  // ---- Requests in terms

  [[gnu::noinline]] Lowered embed(InnerRequest inner) {
    // A request that merely evaluates a term needs no embedding: the term is used directly. Any
    // other is embedded together with the text that stands for it.
    const auto* evaluation = std::get_if<EvaluateTerm>(&inner.request.form());
    const TermId term = evaluation ? evaluation->term : session_.embed(inner.written, matlab_text, inner.request);
    return Operand{term, inner.written, inner.mentions_end};
  }

  Lowered embed_subscript(const MatlabForm& call) {
    return embed(lower_subscript(in_, *subscript_of(in_.names, call)));
  }
  Lowered embed_question(const MatlabForm& call) { return embed(lower_calculus_question(in_, call)); }
  Lowered embed_short_circuit(const MatlabForm& call) { return embed(lower_short_circuit(in_, call)); }

  Lowered embed_statements(const MatlabForm& call) {
    // Shown as text while the statements become a request in the present scope.
    const TermId written = in_.form_to_term(call);
    return embed({in_.request_in_scope(call), written});
  }

  // As with error(...) inside an expression, no `try` catches it.
  Lowered embed_assertion(const MatlabForm& call) {
    // Set to 0 only while the assertion is lowered.
    const Restore tries(in_.open_tries, 0u);
    return embed_statements(call);
  }

  // The evaluated term rejects and the written one shows the form. Text never leads back here,
  // since the rules that do so require evaluation.
  Lowered lower_refused(const MatlabForm& call) { return Operand{in_.refusal(call), in_.form_to_term(call)}; }

  Lowering& in_;
  Session& session_;
  // Set once: parts that need the other purpose are lowered by another TermLowering.
  const bool evaluates_;
};

}  // namespace

Operand Lowering::operand(const MatlabForm& form) {
  return TermLowering(*this, TermLowering::Purpose::Evaluation).lower(form);
}

TermId Lowering::form_to_term(const MatlabForm& form) {
  // Text embeds nothing, so `term` and `written` are the same here.
  return TermLowering(*this, TermLowering::Purpose::Text).lower(form).term;
}

TermId Lowering::refusal(const MatlabForm& form) {
  const TermId written = form_to_term(form);
  // The form appears twice: as the text of the embedded request and as what the rejection reports.
  return session.embed(written, matlab_text, plans::reject(statement_name(form), written));
}

ApplicationHead head_by_name(Session& session, std::string_view name) {
  const std::string surface_name(map_matlab_head(name));
  Input input{session};
  Lowering in(input, Names::Place::Function);  // a variable doesn't hide the function
  // The call is made up just to be asked for its head. Its one empty argument matters: head_of
  // recognises floor only with exactly one.
  return TermLowering(in, TermLowering::Purpose::Evaluation)
      .head_behind_handle(MatlabForm::call(surface_name, {MatlabForm::empty()}, std::string(name)));
}

TermId form_to_term(Session& session, const MatlabForm& form) {
  Input input{session};
  Lowering in(input, Names::Place::Input);
  // The names the form assigns have to be known before lowering, since they decide between a
  // subscript and a call.
  in.names.assign_all_in(form);
  // A plot is lowered for evaluation, any other form as text.
  return is_plot(form) ? in.form_to_eval_term(form) : in.form_to_term(form);
}

}  // namespace zun_dialect_matlab
