// Forms to terms, from the bottom up.
//
// 3 + 4*I is one exact complex number, and so is anything that is added, subtracted and multiplied from such numbers.
// To know that of a call without reading its arguments again, each form hands its value up beside its term. Values are
// only computed where there is an I; a sum of plain numbers just says that it has one.
#include <algorithm>
#include <cmath>
#include <memory>
#include <new>
#include <unordered_map>

#include "base/src/scope_guard.hpp"
#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/literal.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/lowering.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/matrix.hpp"
#include "dialects/zun-dialect-mathematica/src/surface.hpp"
#include "morvex-engine/src/api/request/plans.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace zun_dialect_mathematica {
namespace {

using namespace morvex_engine;
using morvex_numeric::Integer;
using morvex_numeric::Rational;
using Items = std::span<const WolframForm>;
using enum SemanticOperator::Kind;
using Purpose = Lowering::Purpose;

// A slot with a larger number leaves its function without parameters.
constexpr int64_t max_parameters = 1'000'000;

// Texts of embedded requests are kept apart by what reads them. The body of a function may return from it; the same
// call elsewhere couldn't, and isn't embedded there.
constexpr uint8_t expression_text = 0, body_text = 1;

// The constructor is implicit, so a rule can return a bare TermId. That says the form is no exact
// scalar, and a sum or product around it isn't computed as a whole.
struct Lowered {
  Lowered(TermId term, bool is_scalar = false, std::unique_ptr<ExactScalar> value = nullptr)
      : term(term), is_scalar(is_scalar), value(std::move(value)) {}

  TermId term;
  bool is_scalar;                      // form_scalar_complex reads the form
  std::unique_ptr<ExactScalar> value;  // of a scalar with an I in it
};

std::string slot_name(int64_t index) { return std::string(slot_prefix) + std::to_string(index); }

// The largest slot of a function's body. What belongs to a function further inside doesn't count.
std::optional<int64_t> max_slot_index(const WolframForm& form) {
  // The recursion goes as deep as the form is nested. Running low on stack ends in an exception
  // here instead of an overflow.
  if (StackGuard::low()) throw std::bad_alloc();
  if (form.is_call("Slot")) return form.items().empty() ? std::nullopt : literal_integer(form.items()[0]);
  // A function with one argument owns the slots inside it. One with named parameters doesn't, so
  // its parts are searched like those of any call.
  if (form.is_call("Function", 1)) return std::nullopt;
  std::optional<int64_t> largest;
  if (form.head()) largest = max_slot_index(*form.head());
  // An empty optional is less than any number, so items without slots never replace a slot that
  // was found. #1 + #3 gives 3, and a body without slots gives nothing.
  for (const WolframForm& item : form.items()) largest = std::max(largest, max_slot_index(item));
  return largest;
}

bool is_integer_one(const WolframForm& form) { return form.number() && form.number()->as_exact_integer() == 1; }

// 1/x gives x.
const WolframForm* reciprocal_of(const WolframForm& form) {
  return form.is_call("Divide", 2) && is_integer_one(form.items()[0]) ? &form.items()[1] : nullptr;
}

// x + 1 or 1 + x
bool plus_symbol_plus_one(const WolframForm& form, const WolframForm& symbol) {
  // The operand must be a name: 1/(2*(2 + 1)) doesn't match, because 2 is no symbol.
  if (!symbol.symbol() || !form.is_call("Plus", 2)) return false;
  const Items items = form.items();
  return (items[0].is_symbol(*symbol.symbol()) && is_integer_one(items[1])) ||
         (is_integer_one(items[0]) && items[1].is_symbol(*symbol.symbol()));
}

std::optional<SemanticOperator> comparison_of(const WolframForm& form) {
  if (form.is_symbol("Equal")) return Equal;
  if (form.is_symbol("Less")) return Less;
  if (form.is_symbol("Greater")) return Greater;
  if (form.is_symbol("LessEqual")) return LessEqual;
  if (form.is_symbol("GreaterEqual")) return GreaterEqual;
  return std::nullopt;
}

// The length of a vector of whole numbers, when it is one itself.
std::optional<int64_t> integer_length(std::span<const int64_t> vector) {
  // The square of an int64_t can reach 2^126, which needs the wider type. The sum is checked after
  // each entry, so it stays below 2^63 before the next square is added and can't overflow either.
  __int128 squares = 0;
  for (int64_t entry : vector) {
    squares += static_cast<__int128>(entry) * entry;
    if (squares > INT64_MAX) return std::nullopt;
  }
  const auto sum = static_cast<int64_t>(squares);
  // A double has 53 bits, so the root of a large sum may be rounded up or down. The two loops move
  // it to the largest whole number whose square isn't above the sum. They multiply in 128 bits,
  // since the square of root + 1 can exceed int64_t.
  auto root = static_cast<int64_t>(std::sqrt(static_cast<double>(sum)));
  while (static_cast<__int128>(root) * root > sum) --root;
  while (static_cast<__int128>(root + 1) * (root + 1) <= sum) ++root;
  // For {3, 4} the sum is 25 and the root 5. For {1, 1} the root of 2 comes out as 1, whose square
  // isn't 2, so there is no length. A root of 0, from zeros or an empty vector, is refused because
  // the caller divides by the length.
  return root > 0 && root * root == sum ? std::optional(root) : std::nullopt;
}

// Holds only references. Parameters, mode and known requests live in the Lowering, so a temporary
// object made for one call goes on with the state that others left there.
class TermLowering {
 public:
  explicit TermLowering(Lowering& in) : in_(in), session_(in.session) {}

  Lowered lower(const WolframForm& form) {
    if (StackGuard::low()) throw std::bad_alloc();
    if (form.is_list()) return lower_list(form);
    if (!form.head()) return lower_atom(form);
    // A parameter hides the built-in meaning of its name. In Function[Plus, Plus[1, 2]] the inner
    // head is the argument that was passed, so it must be applied and not looked up among the
    // rules.
    if (!form.head()->symbol() || in_.parameters.contains(*form.head())) return lower_applied_head(form);
    const Rule rule = special_rule(*form.head()->symbol());
    return rule ? (this->*rule)(form) : lower_call(form);
  }

  // The same for a form that no rule takes as a request.
  TermId lower_declined(const WolframForm& form) { return asks(form) ? lower_as_function(form) : term(form); }

  // Under Purpose::Text, request_term makes plain calls instead of embedding. The text of a call
  // with requests in it is therefore one term of calls all the way down, which can serve as a key
  // for finding the request again.
  TermId text_of(const WolframForm& call, bool is_body) {
    const Purpose outer = std::exchange(in_.mode.purpose, Purpose::Text);
    const TermId text = request_term(call, is_body);
    in_.mode.purpose = outer;
    return text;
  }

  static bool is_special(std::string_view head) { return special_rule(head); }

 private:
  using Rule = Lowered (TermLowering::*)(const WolframForm& call);
  using Rewrite = std::optional<TermId> (TermLowering::*)(Items arguments);

  static Rule special_rule(std::string_view head);

  TermId term(const WolframForm& form) { return lower(form).term; }

  std::vector<TermId> terms(Items forms) {
    std::vector<TermId> lowered;
    lowered.reserve(forms.size());
    for (const WolframForm& form : forms) lowered.push_back(term(form));
    return lowered;
  }

  TermId semantic(SemanticOperator head, Children arguments) { return push_semantic(session_, head, arguments); }

  // Out of the recursion's frames like the other noinline methods. The arguments are lowered
  // already, so the checks below look at terms, not forms.
  [[gnu::noinline]] TermId push_surface_call(std::string_view name, Children arguments) {
    const auto known = surface_to_semantic(name);
    // The operator of this name is that of v[[i]]. For a list of positions the two mean different things.
    const bool may_get_list = arguments.empty() || (arguments.size() == 2 && !session_.terms.number(arguments[1]));
    // Sum knows the first level only, and would take others for an iterator.
    const bool may_get_levels =
        name == "Total" && arguments.size() > 1 && (arguments.size() > 2 || arguments[1] != push_int(session_, 1));
    // Total[v, 1] keeps its operator, while Total[v, 2] becomes an extension call. The level is
    // compared by term id, which relies on equal numbers having the same id.
    if (!known || (*known == Extract && may_get_list) || may_get_levels)
      return push_extension(session_, name, arguments);
    return semantic(*known, arguments);
  }

  // ---- Requests in terms

  // Whether the form is a call that a rule might take as a request.
  bool asks(const WolframForm& form) const {
    if (!form.head() || !form.head()->symbol() || in_.parameters.contains(*form.head())) return false;
    const Rule rule = special_rule(*form.head()->symbol());
    // Part counts even for v[[2]], which lower_part itself treats as an operand. Callers that use
    // this test must be ready for a form that no rule takes.
    return rule == &TermLowering::lower_request || rule == &TermLowering::lower_part;
  }

  Lowered lower_request(const WolframForm& call) { return request_term(call, false); }

  // Embedding lowers a call once for its text and its arguments again for the request. Nested
  // requests would repeat that work at every level if results weren't remembered.
  TermId request_term(const WolframForm& call, bool is_body) {
    if (const auto term = known_term(call, is_body)) return *term;
    const TermId term = in_.mode.purpose == Purpose::Text ? lower_as_function(call) : embed(call, is_body);
    return remember(call, is_body, term);
  }

  // One node can have several terms, so the key holds everything that changes the result: the
  // parameters in scope, the purpose, and whether the call is the body of a function. A new piece
  // of state that affects requests has to be added here, or a term from another context would be
  // returned.
  auto place(const WolframForm& call, bool is_body) const {
    return std::tuple(call.node(), in_.parameters.number(), in_.mode.purpose, is_body);
  }
  [[gnu::noinline]] std::optional<TermId> known_term(const WolframForm& call, bool is_body) const {
    const auto known = in_.known.find(place(call, is_body));
    return known == in_.known.end() ? std::nullopt : std::optional(known->second.term);
  }
  [[gnu::noinline]] TermId remember(const WolframForm& call, bool is_body, TermId term) {
    in_.known.emplace(place(call, is_body), Lowering::Known{call, term});
    return term;
  }

  TermId lower_as_function(const WolframForm& call) {
    // Goes straight to Extract, past the check in push_surface_call for positions that aren't
    // numbers. So v[[i]] stays an Extract when i is a name.
    if (call.is_call("Part", 2)) return semantic(Extract, terms(call.items()));
    return lower_call(call);
  }

  // The text is looked up first: a request that is known isn't made again.
  TermId embed(const WolframForm& call, bool is_body) {
    if (in_.open_requests == max_open_requests) return lower_as_function(call);  // it could never run
    const TermId text = text_of(call, is_body);
    if (const auto known = session_.find_embedded(text, expression_text)) return *known;
    // A request stored as a body contains a return, so it only matches where this call is a body
    // too. One stored as an expression has none and fits both places, which is why it is looked up
    // without a condition.
    if (const auto known = session_.find_embedded(text, body_text); known && is_body) return *known;
    const auto term = embed_request(call, text, is_body);
    return term ? *term : lower_as_function(call);
  }

  [[gnu::noinline]] std::optional<TermId> embed_request(const WolframForm& call, TermId text, bool is_body) {
    // The rules start from a fresh mode, so neither the purpose nor a return seen so far in the
    // outer form influences the inner request.
    const Lowering::Mode outer = std::exchange(in_.mode, {.is_used = true});
    ++in_.open_requests;
    auto request = in_.request_by_rule(call);
    --in_.open_requests;
    // Restores the outer mode and reads from the inner one whether a return was met. The flag
    // doesn't reach the outer mode, because the return belongs to this request alone.
    const bool returns = std::exchange(in_.mode, outer).returns;
    if (!request || (returns && !is_body)) return std::nullopt;
    const auto* plan = std::get_if<MorvexRequest::Plan>(&request->form());
    const auto* reject = plan ? std::get_if<control::Reject>(&(*plan)->form) : nullptr;
    // A refusal that names no statement gives nothing, and embed then lowers the call as a
    // function. One that names a statement is embedded like any request.
    if (reject && !reject->statement) return std::nullopt;
    const auto* evaluation = std::get_if<EvaluateTerm>(&request->form());
    // A request that only evaluates a term needs no wrapping where the surrounding form is
    // evaluated anyway. Under Holding it is still embedded.
    if (evaluation && outer.purpose == Purpose::Evaluation) return evaluation->term;
    return session_.embed(text, returns ? body_text : expression_text, *std::move(request));
  }

  // A statement is only run where it is called by its name. As an item or a function it would be passed over.
  bool names_statement(const WolframForm& form) const {
    return form.symbol() && is_statement(*form.symbol()) && !in_.parameters.contains(form);
  }
  // Only under Evaluation. In held forms and in texts the name of a statement is just a name and
  // nothing is passed over.
  bool is_refused(const WolframForm& form) const {
    return in_.mode.purpose == Purpose::Evaluation && names_statement(form);
  }

  // `whole` is the name, or the call that it is handed to.
  [[gnu::noinline]] TermId embed_refusal(const WolframForm& name, const WolframForm& whole) {
    // The switch to Text also ends the recursion: under Evaluation, lowering the name would find
    // it refused again and come back here without end.
    const Restore purpose(in_.mode.purpose, Purpose::Text);
    const TermId text = term(whole);
    return session_.embed(text, expression_text, plans::reject(*name.symbol(), text));
  }

  Lowered lower_held(const WolframForm& call) {
    const Purpose outer = in_.mode.purpose;
    // Only Evaluation turns into Holding. Inside a text the purpose has to stay Text, or requests
    // in the held call would be embedded in what should be a key.
    if (outer == Purpose::Evaluation) in_.mode.purpose = Purpose::Holding;
    const TermId held = lower_call(call);
    in_.mode.purpose = outer;
    return held;
  }

  // ---- Calls

  TermId lower_call(const WolframForm& call) { return push_surface_call(*call.head()->symbol(), terms(call.items())); }

  // f[x][y]
  [[gnu::noinline]] TermId lower_applied_head(const WolframForm& call) {
    // The head is the first operand and the arguments follow: f[x][y] becomes ApplyHead(f[x], y).
    std::vector<TermId> parts{term(*call.head())};
    parts.reserve(1 + call.items().size());
    for (const WolframForm& argument : call.items()) parts.push_back(term(argument));
    return semantic(ApplyHead, parts);
  }

  // What isn't needed while the parts of a form are lowered is kept out of the frames of the recursion.
  [[gnu::noinline]] Lowered lower_atom(const WolframForm& form) {
    if (const NumericValue* number = form.number()) return lower_number(number->clone());
    if (const std::string* text = form.text()) return push_string(session_, *text);
    // Comes before the symbol is pushed, so the bare name of a statement turns into a refusal
    // wherever it is evaluated as an item.
    if (is_refused(form)) return embed_refusal(form, form);
    // A request is known by its text, so that has to tell the statement from a parameter of its name.
    if (in_.mode.purpose == Purpose::Text && names_statement(form)) return lower_operator_value(form);
    return lower_symbol(*form.symbol());
  }

  Lowered lower_number(NumericValue number) {
    const bool is_scalar = number.get_if<Integer>() || number.get_if<Rational>();
    return {push_number(session_, std::move(number)), is_scalar};
  }

  Lowered lower_symbol(const std::string& name) {
    if (name == "I")
      return {imaginary_unit(), true, std::make_unique<ExactScalar>(ExactScalar{{{}, Integer(1)}, false})};
    if (name == "E") return push_constant(session_, Constant::E);
    if (name == "Pi") return push_constant(session_, Constant::Pi);
    if (name == "Infinity") return push_constant(session_, Constant::Infinity);
    if (name == "True") return push_bool(session_, true);
    if (name == "False") return push_bool(session_, false);
    if (name == "Null") return push_null(session_);
    return push_symbol_name(session_, name);
  }

  TermId imaginary_unit() { return push_number(session_, *morvex_numeric::Complex::try_new(0.0, 1.0)); }

  TermId lower_list(const WolframForm& list) {
    // A list that can be read as a matrix becomes one literal. If the form doesn't fit or the
    // session gives no term for it, the list is built from its items.
    if (const auto matrix = lower_matrix(list)) return *matrix;
    return push_list(session_, terms(list.items()));
  }

  [[gnu::noinline]] std::optional<TermId> lower_matrix(const WolframForm& list) {
    auto matrix = matrix_binding_from_form(list);
    if (!matrix) return std::nullopt;
    const auto literal = session_.term_from_matrix_literal(*std::move(matrix));
    return literal ? std::optional(*literal) : std::nullopt;
  }

  // Plus, Minus, Subtract and Times
  Lowered lower_arithmetic(const WolframForm& call) {
    // What literal_number reads becomes a single number term, and its arguments aren't lowered at
    // all.
    if (auto number = lower_negative_number(call)) return *std::move(number);
    std::vector<Lowered> arguments;
    arguments.reserve(call.items().size());
    // Calls lower and not term, because the scalar flag and the value of each argument are needed
    // to fold the call.
    for (const WolframForm& argument : call.items()) arguments.push_back(lower(argument));
    return lower_scalar_call(call, std::move(arguments));
  }

  [[gnu::noinline]] std::optional<Lowered> lower_negative_number(const WolframForm& call) {
    auto number = literal_number(call);
    return number ? std::optional(lower_number(*std::move(number))) : std::nullopt;
  }

  [[gnu::noinline]] Lowered lower_scalar_call(const WolframForm& call, std::vector<Lowered> arguments) {
    const bool is_scalar = std::ranges::all_of(arguments, &Lowered::is_scalar) && is_scalar_call(call);
    std::unique_ptr<ExactScalar> value;
    if (is_scalar && std::ranges::any_of(arguments, [](const Lowered& part) { return part.value != nullptr; })) {
      std::vector<ExactScalar> values;
      for (size_t at = 0; at < arguments.size(); ++at) {
        auto& known = arguments[at].value;
        values.push_back(known ? std::move(*known) : *form_scalar_complex(call.items()[at]));
      }
      value = std::make_unique<ExactScalar>(scalar_of_call(call, std::move(values)));
      const auto& [re, im] = value->value;
      const bool is_unit = re.is_zero() && Rational::abs(im) == Rational::one();
      if (!im.is_zero() && !is_unit) return {push_exact_complex(re, im), is_scalar, std::move(value)};
    }
    std::vector<TermId> terms;
    terms.reserve(arguments.size());
    for (const Lowered& argument : arguments) terms.push_back(argument.term);
    return {push_surface_call(*call.head()->symbol(), terms), is_scalar, std::move(value)};
  }

  // a + b*I, with the numbers as fractions and I as a name.
  TermId push_exact_complex(const Rational& re, const Rational& im) {
    const TermId unit = push_symbol_name(session_, "I");
    Rational size = Rational::abs(im);
    const TermId imaginary =
        size == Rational::one() ? unit : semantic(Multiply, {push_number(session_, std::move(size)), unit});
    if (re.is_zero()) return im.is_negative() ? semantic(Negate, {imaginary}) : imaginary;
    return semantic(im.is_negative() ? Subtract : Add, {push_number(session_, re.clone()), imaginary});
  }

  // Map[f, v] holds f[], a function that still lacks its arguments.
  TermId lower_operator_value(const WolframForm& form) {
    return form.symbol() && !in_.parameters.contains(form) ? push_surface_call(*form.symbol(), {}) : term(form);
  }

  Lowered lower_functional(const WolframForm& call) {
    // The function comes first in all heads with this rule. If it names a statement, the whole
    // call is refused before any argument is lowered.
    if (!call.items().empty() && is_refused(call.items()[0])) return embed_refusal(call.items()[0], call);
    std::vector<TermId> arguments;
    for (const WolframForm& argument : call.items()) {
      // The list is empty only for the first argument, so just the function is turned into an
      // operator value.
      arguments.push_back(arguments.empty() ? lower_operator_value(argument) : term(argument));
    }
    return push_surface_call(*call.head()->symbol(), arguments);
  }

  Lowered lower_select(const WolframForm& call) {
    // Select has its function second, so it can't share lower_functional. With another number of
    // arguments it stays a plain call.
    if (call.items().size() != 2) return lower_call(call);
    if (is_refused(call.items()[1])) return embed_refusal(call.items()[1], call);
    const TermId list = term(call.items()[0]);
    return semantic(Select, {list, lower_operator_value(call.items()[1])});
  }

  // One item from the front is taken out like any operand.
  Lowered lower_part(const WolframForm& call) {
    // v[[2]] is an item. v[[-1]], v[[0]], v[[i]] and v[[1, 2]] aren't, and are offered to the
    // rules as requests.
    const bool is_item = call.items().size() == 2 && literal_integer(call.items()[1]).value_or(0) > 0;
    return is_item ? lower_as_function(call) : request_term(call, false);
  }

  // With slots in it, the body of #1 + #3 & gets the parameters $slot1 to $slot3.
  Lowered lower_function(const WolframForm& call) {
    if (call.items().size() == 2) return lower_named_function(call);
    if (call.items().size() != 1) return lower_call(call);
    // The largest slot sets the count, not the number of different slots, since parameters match
    // arguments by position: #3 alone still needs three.
    const int64_t slots = max_slot_index(call.items()[0]).value_or(0);
    const bool has_parameters = 0 < slots && slots <= max_parameters;
    const TermId body = lower_slot_function(call.items()[0], has_parameters);
    if (!has_parameters) return semantic(Function, {body});
    return semantic(Function, {parameters(slots), body});
  }

  TermId lower_slot_function(const WolframForm& body, bool has_parameters) {
    static const std::string with_slots = "#", without_slots = "&";  // no names that a text can have
    // The entry binds no name, but it changes the parameters' number and with it the key of
    // remembered requests. A call with slots in it therefore isn't confused with the same call
    // outside the function.
    const Parameters::Inside inside(in_.parameters, {has_parameters ? &with_slots : &without_slots, 1});
    // The flag follows the innermost function with slots of its own, so it is put back once the
    // body is done.
    const bool outer = std::exchange(in_.slots_are_parameters, has_parameters);
    const TermId lowered = lower_body(body);
    in_.slots_are_parameters = outer;
    return lowered;
  }

  // Function[{x, y}, body] or Function[x, body]
  Lowered lower_named_function(const WolframForm& call) {
    const WolframForm& names = call.items()[0];
    std::vector<std::string> parameters;
    // A single name is viewed as a list of one, so both ways of declaring parameters run through
    // the same loop.
    for (const WolframForm& name : names.is_list() ? names.items() : Items(&names, 1)) {
      if (name.symbol()) parameters.push_back(*name.symbol());
    }
    // Opened before the declaration is lowered. A parameter that shares its name with a statement
    // is then a plain name there and isn't refused.
    const Parameters::Inside inside(in_.parameters, parameters);
    const TermId declaration = term(names);
    return semantic(Function, {declaration, lower_body(call.items()[1])});
  }

  // Passing true allows a request that returns to be embedded, which embed_request declines
  // elsewhere.
  TermId lower_body(const WolframForm& body) { return asks(body) ? request_term(body, true) : term(body); }

  TermId parameters(int64_t count) {
    std::vector<TermId> names;
    for (int64_t index = 1; index <= count; ++index) names.push_back(push_symbol_name(session_, slot_name(index)));
    // One parameter is a bare name and several are a list, the same two shapes that a function
    // with named parameters has.
    return count == 1 ? names[0] : push_list(session_, names);
  }

  Lowered lower_slot(const WolframForm& call) {
    const int64_t index = call.items().empty() ? 1 : literal_integer(call.items()[0]).value_or(1);
    // Without parameters, as when the largest slot is above max_parameters, there is no name to
    // refer to and the slot stays a call.
    if (!in_.slots_are_parameters || index < 1) return lower_call(call);  // #0 is the function itself
    return push_symbol_name(session_, slot_name(index));
  }

  // Heads that the engine has no operator for are written with others, when their arguments have this one shape.
  template <Rewrite rewrite>
  Lowered lower_rewritten(const WolframForm& call) {
    // The rewrite is a template argument, so each one yields a method of type Rule that fits the
    // table. When it returns nothing, the call is lowered as it stands.
    const auto rewritten = (this->*rewrite)(call.items());
    return rewritten ? *rewritten : lower_call(call);
  }

  std::optional<TermId> rewrite_surd(Items arguments) {
    if (arguments.size() != 2) return std::nullopt;
    const TermId x = term(arguments[0]);
    // Surd[x, 5] becomes Power(x, Divide(1, 5)). The exponent is a division because the degree can
    // be any term.
    return semantic(Power, {x, semantic(Divide, {push_int(session_, 1), term(arguments[1])})});
  }

  std::optional<TermId> rewrite_cube_root(Items arguments) {
    if (arguments.size() != 1) return std::nullopt;
    const TermId x = term(arguments[0]);
    return semantic(Power, {x, push_number(session_, *NumericValue::rational_i64(1, 3))});
  }

  // Clip[x, {a, b}]
  std::optional<TermId> rewrite_clip(Items arguments) {
    if (arguments.size() != 2 || !is_pair(arguments[1])) return std::nullopt;
    const TermId x = term(arguments[0]);
    const std::vector<TermId> ends = terms(arguments[1].items());
    // Clip[7, {0, 5}] gives Min(Max(7, 0), 5), which is 5.
    return semantic(Min, {semantic(Max, {x, ends[0]}), ends[1]});
  }

  // Rescale[x, {a, b}, {c, d}]
  std::optional<TermId> rewrite_rescale(Items arguments) {
    if (arguments.size() != 3 || !is_pair(arguments[1]) || !is_pair(arguments[2])) return std::nullopt;
    const TermId x = term(arguments[0]);
    const std::vector<TermId> from = terms(arguments[1].items());
    const std::vector<TermId> to = terms(arguments[2].items());
    // The position of x within the first range, which is then stretched over the second.
    // Rescale[5, {0, 10}, {0, 100}] has the part 5/10 and gives 0 + 1/2*100 = 50.
    const TermId part = semantic(Divide, {semantic(Subtract, {x, from[0]}), semantic(Subtract, {from[1], from[0]})});
    return semantic(Add, {to[0], semantic(Multiply, {part, semantic(Subtract, {to[1], to[0]})})});
  }

  static bool is_pair(const WolframForm& form) { return form.is_list() && form.items().size() == 2; }

  // 1/(x*(x + 1))
  std::optional<TermId> rewrite_apart(Items arguments) {
    const WolframForm* product = arguments.size() == 1 ? reciprocal_of(arguments[0]) : nullptr;
    if (!product || !product->is_call("Times", 2)) return std::nullopt;
    const WolframForm& left = product->items()[0];
    const WolframForm& right = product->items()[1];
    // Tells which factor is the bare name, since the product may be written either way round.
    const bool left_is_symbol = plus_symbol_plus_one(right, left);
    if (!left_is_symbol && !plus_symbol_plus_one(left, right)) return std::nullopt;
    const TermId x = term(left_is_symbol ? left : right), one = push_int(session_, 1);
    // 1/(x*(x + 1)) is 1/x - 1/(1 + x); for x = 2, 1/6 = 1/2 - 1/3.
    return semantic(Subtract, {semantic(Divide, {one, x}), semantic(Divide, {one, semantic(Add, {one, x})})});
  }

  // 1/a + 1/b
  std::optional<TermId> rewrite_together(Items arguments) {
    if (arguments.size() != 1 || !arguments[0].is_call("Plus", 2)) return std::nullopt;
    const WolframForm* left = reciprocal_of(arguments[0].items()[0]);
    const WolframForm* right = reciprocal_of(arguments[0].items()[1]);
    if (!left || !right) return std::nullopt;
    const TermId a = term(*left);
    const TermId b = term(*right);
    // With a = 2 and b = 3, 1/2 + 1/3 becomes (2 + 3)/(2*3), which is 5/6.
    return semantic(Divide, {semantic(Add, {a, b}), semantic(Multiply, {a, b})});
  }

  // Whole numbers with a whole length
  std::optional<TermId> rewrite_normalize(Items arguments) {
    if (arguments.size() != 1 || !arguments[0].is_list()) return std::nullopt;
    std::vector<int64_t> vector;
    for (const WolframForm& item : arguments[0].items()) {
      const auto entry = literal_integer(item);
      if (!entry) return std::nullopt;
      vector.push_back(*entry);
    }
    // {3, 4} has the length 5 and becomes {3/5, 4/5}. A vector without a whole length, like {1, 1}
    // or {0, 0}, is left as a call.
    const auto length = integer_length(vector);
    if (!length) return std::nullopt;
    const TermId divisor = push_int(session_, *length);
    std::vector<TermId> quotients;
    for (int64_t entry : vector) quotients.push_back(semantic(Divide, {push_int(session_, entry), divisor}));
    return push_list(session_, quotients);
  }

  // Inequality[a, Less, b, LessEqual, c]
  std::optional<TermId> rewrite_inequality(Items arguments) {
    // Operands stand at even places and comparisons between them, so a complete chain has an odd
    // number of arguments and at least three.
    if (arguments.size() < 3 || arguments.size() % 2 == 0) return std::nullopt;
    std::vector<SemanticOperator> comparisons;
    for (size_t at = 1; at < arguments.size(); at += 2) {
      const auto comparison = comparison_of(arguments[at]);
      if (!comparison) return std::nullopt;
      comparisons.push_back(*comparison);
    }
    std::vector<TermId> operands;
    for (size_t at = 0; at < arguments.size(); at += 2) operands.push_back(term(arguments[at]));
    // An order takes any number of operands, an equation two.
    const auto is_same_order = [&](SemanticOperator other) { return other == comparisons[0] && other != Equal; };
    // a < b < c becomes one Less of three operands. With two operands the single comparison is
    // enough, whether it is an order or an equation.
    if (operands.size() == 2 || std::ranges::all_of(comparisons, is_same_order))
      return semantic(comparisons[0], operands);
    std::vector<TermId> pairs;
    for (size_t at = 0; at < comparisons.size(); ++at) {
      // Neighbours share the operand between them: a < b <= c becomes And(Less(a, b), LessEqual(b,
      // c)), with the same term for b in both.
      pairs.push_back(semantic(comparisons[at], {operands[at], operands[at + 1]}));
    }
    return semantic(And, pairs);
  }

  Lowering& in_;
  Session& session_;
};

TermLowering::Rule TermLowering::special_rule(std::string_view head) {
  using Self = TermLowering;
  static const std::unordered_map<std::string_view, Rule> rules = [] {
    std::unordered_map<std::string_view, Rule> all{
        {"Plus", &Self::lower_arithmetic},
        {"Minus", &Self::lower_arithmetic},
        {"Subtract", &Self::lower_arithmetic},
        {"Times", &Self::lower_arithmetic},
        {"Map", &Self::lower_functional},
        {"Apply", &Self::lower_functional},
        {"MapAt", &Self::lower_functional},
        {"Array", &Self::lower_functional},
        {"MapAll", &Self::lower_functional},
        {"MapThread", &Self::lower_functional},
        {"MapIndexed", &Self::lower_functional},
        {"Select", &Self::lower_select},
        {"Part", &Self::lower_part},
        {"Function", &Self::lower_function},
        {"Slot", &Self::lower_slot},
        {"Surd", &Self::lower_rewritten<&Self::rewrite_surd>},
        {"Clip", &Self::lower_rewritten<&Self::rewrite_clip>},
        {"Apart", &Self::lower_rewritten<&Self::rewrite_apart>},
        {"Rescale", &Self::lower_rewritten<&Self::rewrite_rescale>},
        {"CubeRoot", &Self::lower_rewritten<&Self::rewrite_cube_root>},
        {"Together", &Self::lower_rewritten<&Self::rewrite_together>},
        {"Normalize", &Self::lower_rewritten<&Self::rewrite_normalize>},
        {"Inequality", &Self::lower_rewritten<&Self::rewrite_inequality>},
        {"Hold", &Self::lower_held},
        {"HoldForm", &Self::lower_held},
        {"HoldComplete", &Self::lower_held},
        {"Unevaluated", &Self::lower_held},
    };
    // try_emplace leaves the entries above alone, so a request head that has a rule of its own
    // keeps it. The map stores views, so the names from request_heads have to outlive it.
    for (const std::string_view head : request_heads()) all.try_emplace(head, &Self::lower_request);
    return all;
  }();
  const auto rule = rules.find(head);
  return rule == rules.end() ? nullptr : rule->second;
}

}  // namespace

Parameters::Inside::Inside(Parameters& parameters, std::span<const std::string> names)
    : parameters_(parameters), outer_count_(parameters.names_.size()), outer_number_(parameters.number_) {
  for (const std::string& name : names) {
    parameters.names_.push_back(name);
    const auto next = static_cast<uint32_t>(parameters.numbers_.size() + 1);
    // The number stands for the path of names from the outermost scope. Entering x and then y
    // again from the same scope finds the same two numbers, so requests remembered there are found
    // too. New numbers are one above the count so far and don't collide.
    parameters.number_ = parameters.numbers_.try_emplace({parameters.number_, name}, next).first->second;
  }
}

Parameters::Inside::~Inside() {
  // Cuts the names back to the outer count, so scopes must end in the reverse order of their
  // start. The numbers given out stay in the map for a later scope with the same names.
  parameters_.names_.resize(outer_count_);
  parameters_.number_ = outer_number_;
}

bool Parameters::contains(const WolframForm& form) const {
  return !names_.empty() && form.symbol() && std::ranges::find(names_, *form.symbol()) != names_.end();
}

TermId Lowering::term(const WolframForm& form) { return TermLowering(*this).lower(form).term; }

TermId Lowering::text(const WolframForm& call) { return TermLowering(*this).text_of(call, false); }

bool Lowering::is_built_in(const WolframForm& form) {
  const std::string* name = form.symbol();
  // A parameter hides whatever is built in under its name, so this comes before the tables are
  // asked.
  if (!name || parameters.contains(form)) return false;
  return !symbol(form) || *name == "List" || *name == "All" || surface_to_semantic(*name) ||
         TermLowering::is_special(*name) || asks_domain(*name);
}

MorvexRequest Lowering::request(const WolframForm& form) {
  if (auto request = request_by_rule(form)) return *std::move(request);
  // The rules have just declined this form. Lowering it in the usual way would ask them again
  // through embed, so it is lowered as a function instead.
  return EvaluateTerm{TermLowering(*this).lower_declined(form)};
}

// Each call starts with a new Lowering, so neither parameters nor remembered requests carry over
// from an earlier form.
TermId lower_wexpr(Session& session, const WolframForm& form) { return Lowering{session}.term(form); }

}  // namespace zun_dialect_mathematica
