// A position that isn't written out is computed into a local name. While that happens `end` is a local name too, with
// the length of its axis as value. So an expression with `end` in it is the same term in every subscript.
#include "dialects/zun-dialect-matlab/src/lower/subscript.hpp"

#include "dialects/zun-dialect-matlab/src/surface.hpp"
#include "morvex-engine/src/api/request/plans.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace zun_dialect_matlab {
namespace {

using namespace morvex_engine;
using morvex_types::IndexSpec;

// `linear`: it is the only subscript.
std::optional<IndexSpec> index_spec_of(const Session& session, TermId term, bool linear) {
  // Gives nothing for a term that is no number, and for a number that is no exact integer, so
  // those go on to the other cases.
  const auto integer = [&](TermId part) {
    const NumericValue* number = session.terms.number(part);
    return number ? number->as_exact_integer() : std::nullopt;
  };
  // A(5) asks for Linear{5}, and the 5 in A(5, 2) is Position{5}.
  if (const auto position = integer(term)) {
    return linear ? IndexSpec{IndexSpec::Linear{*position}} : IndexSpec{IndexSpec::Position{*position}};
  }
  const auto name = symbol_name(session, term);
  if (name == ":") return linear ? IndexSpec{IndexSpec::Colon()} : IndexSpec{IndexSpec::All()};
  if (name == "end") return IndexSpec{IndexSpec::FromEnd{0}};

  // Both remaining shapes keep an integer in the second part: the offset of `end + 2`, or the last
  // value of a range.
  const Children parts = session.terms.children(term);
  const auto second = parts.size() >= 2 ? integer(parts[1]) : std::nullopt;
  if (!second) return std::nullopt;
  // `end` has to be the first summand: end + 2 gives FromEnd{2}, while a sum in another order is
  // left to be computed.
  if (session.terms.is_application(term, SemanticOperator::Add) && parts.size() == 2 &&
      symbol_name(session, parts[0]) == "end") {
    return IndexSpec{IndexSpec::FromEnd{*second}};
  }
  if (!session.terms.is_application(term, SemanticOperator::Range) || parts.size() > 3) return std::nullopt;
  // The step stands last, as in the forms: 1:2:9 has the parts 1, 9, 2 and gives Span{1, 9, 2}.
  // Without a third part the step is 1.
  const auto start = integer(parts[0]), step = parts.size() == 3 ? integer(parts[2]) : 1;
  return start && step ? std::optional(IndexSpec{IndexSpec::Span{*start, *second, *step}}) : std::nullopt;
}

std::vector<Operand> operands_of(Lowering& in, Forms forms) {
  std::vector<Operand> operands;
  operands.reserve(forms.size());
  for (const MatlabForm& form : forms) {
    // A variable called All wins over the word, so the names have to be asked first.
    const bool is_all = form.is_symbol("All") && !in.names.is_variable("All");
    operands.push_back(in.operand(is_all ? MatlabForm::symbol(":") : form));
  }
  return operands;
}

// An object that is asked for its size is computed once, before; then `object` becomes the name that holds it.
[[gnu::noinline]] plans::Positions positions_in(Lowering& in, TermId& object, std::span<const Operand> subscripts) {
  Session& session = in.session;
  plans::Positions positions;
  // Adds a definition and returns the name's term. The definitions keep their order, so the one of
  // `end` can refer to `$object`, which is declared before it.
  const auto declare = [&](std::string_view name, TermId value) {
    positions.definitions.push_back(plans::define(in.symbol(name), value, BindingOrigin::Module));
    return push_symbol_name(session, name);
  };
  const bool linear = subscripts.size() == 1;
  for (const Operand& subscript : subscripts) {
    // A position that can be read off the term needs no definition, even if it mentions `end`.
    if (auto spec = index_spec_of(session, subscript.term, linear)) {
      positions.specs.push_back(*std::move(spec));
      continue;
    }
    if (subscript.mentions_end) {
      // After the first declaration the object is a symbol, so a second subscript with `end`
      // reuses the name and the object isn't computed again.
      if (!session.terms.symbol(object)) object = declare("$object", object);
      // The axis is counted by the specs already there, so each subscript has to add exactly one
      // before the next is looked at. In A(1, end/2) there is one spec, and the axis is 2.
      const TermId axis = push_int(session, static_cast<int64_t>(positions.specs.size() + 1));
      // A lone subscript counts through all elements, so its `end` is NumElements. Otherwise it is
      // the Size along this axis. It is declared anew for each computed subscript that mentions
      // it, just before that subscript is added.
      declare("end", linear ? push_matlab_call(session, "NumElements", {object})
                            : push_matlab_call(session, "Size", {object, axis}));
    }
    positions.add_computed(session.terms, subscript.term);
  }
  return positions;
}

[[gnu::noinline]] InnerRequest read_part(Lowering& in, Operand object, std::span<const Operand> subscripts) {
  std::vector<TermId> parts{object.written};
  for (const Operand& subscript : subscripts) parts.push_back(subscript.written);
  // Made from the written terms before positions_in can replace the object by `$object`, so that
  // name doesn't show up in the text.
  const TermId written = push_extension(in.session, "Part", parts);
  // x() has no position to index with, and becomes an application of x to nothing.
  if (subscripts.empty()) {
    const TermId call = push_semantic(in.session, SemanticOperator::ApplyHead, {object.term});
    return {plans::evaluate(call), written, object.mentions_end};
  }
  // Has to come before the plan, which must hold the object's new name if it got one.
  plans::Positions positions = positions_in(in, object.term, subscripts);
  ControlPlan plan{control::Index{object.term, positions.specs}};
  // Only the object's `end` is handed outwards. One in the subscripts belongs to this object: in
  // A(B(end)) it is the length of B, and A must not define it.
  return {std::move(positions).request(std::move(plan)), written, object.mentions_end};
}

}  // namespace

std::optional<Subscript> subscript_of(const Names& names, const MatlabForm& form) {
  // The typed name decides before the head does, since the parser only guessed between call and
  // subscript. For a variable the positions may be empty, as in x().
  if (const std::string* name = form.typed()) {
    if (names.is_variable(*name)) return Subscript{MatlabForm::symbol(*name), typed_arguments(form)};
    // In a function no other name has a value, but a function of that name may still be defined.
    if (names.calls_alone(*name) || names.place() == Names::Place::Function) return std::nullopt;
  }
  const Forms items = form.items();
  if (items.size() < 2) return std::nullopt;
  // The parser makes an Application of name(1)(2) if it took the name for a function. If the name
  // is a variable here, both pairs of parentheses are subscripts.
  const bool is_chained = form.is_call("Application") && items[0].typed() && names.is_variable(*items[0].typed());
  if (!form.is_call("Part") && !is_chained) return std::nullopt;
  return Subscript{items[0], items.subspan(1)};
}

InnerRequest lower_subscript(Lowering& in, const Subscript& subscript) {
  const Operand object = in.operand(subscript.object);
  return read_part(in, object, operands_of(in, subscript.positions));
}

MorvexRequest lower_store(Lowering& in, const Subscript& target, const MatlabForm& value) {
  const TermId stored = in.form_to_eval_term(value);
  TermId name = push_symbol_name(in.session, *target.object.symbol());
  // The object is a symbol already, so no `$object` is declared and the store goes to the variable
  // itself.
  plans::Positions positions = positions_in(in, name, operands_of(in, target.positions));
  ControlPlan plan{control::StoreIndex{name, stored, positions.specs}};
  return std::move(positions).request(std::move(plan));
}

}  // namespace zun_dialect_matlab
