// Questions about a single term, and whether it lies in a domain. They look at the term as it stands,
// unless it is opaque.
#include <algorithm>

#include "morvex-engine/src/execution/execution_host/dispatch_arithmetic.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_engine {

using morvex_ir::TermKind;
using morvex_numeric::NumericKind;

namespace {

using Verdict = std::optional<bool>;  // none: the question stays as it was asked

// A fraction counts when it reduces to a whole number. The machine real 2.0 doesn't, since only
// exact integers and fractions are looked at.
bool is_integer(const NumericValue& number) {
  const auto* fraction = number.get_if<morvex_numeric::Rational>();
  return number.kind() == NumericKind::Integer || (fraction && fraction->is_integer());
}

// Every row is measured against the first, so {{1, 2}, {3, 4}} passes and {{1, 2}, {3}} doesn't.
// The empty list has to be ruled out by itself, since all_of is true of no rows. What the entries
// are isn't looked at here.
bool is_matrix(const TermStore& terms, Children rows) {
  return !rows.empty() && std::ranges::all_of(rows, [&](TermId row) {
    return terms.is_kind(row, TermKind::Collection) && terms.children(row).size() == terms.children(rows[0]).size();
  });
}

// Pi or E.
bool is_finite_constant(const TermStore& terms, TermId term) {
  return terms.is_kind(term, TermKind::Constant) && terms.node(term).constant() != Constant::Infinity;
}

// False and none differ: false is an answer, while none makes apply_predicate give the question
// back as a term. What may turn out to be a list is left open before any case sees it.
Verdict judge(const Session& session, SemanticOperator question, TermId term) {
  if (is_unknown_list(session, term)) return std::nullopt;
  const TermStore& terms = session.terms;
  const NumericValue* number = terms.number(term);
  const bool is_node = terms.contains(term);
  const bool is_collection = terms.is_kind(term, TermKind::Collection);
  const Children items = terms.children(term);
  switch (question) {
    case SemanticOperator::EvenQ: {
      // No exact integer means no answer rather than false. Comparing the remainder with 0 suits
      // both signs: -4 is even, -3 isn't.
      const auto integer = number ? number->as_exact_integer() : std::nullopt;
      return integer ? Verdict(*integer % 2 == 0) : std::nullopt;
    }
    case SemanticOperator::IntegerQ:
      return number ? Verdict(is_integer(*number)) : std::nullopt;
    case SemanticOperator::AtomQ:
      return is_node && terms.node(term).is_atom();
    case SemanticOperator::ListQ:
      return is_collection && terms.node(term).collection() == morvex_ir::list_kind;
    case SemanticOperator::NumericQ:
    case SemanticOperator::NumberQ:
      // A compound such as x + 1 may still become a number, so it stays open. An atom is decided
      // now, and a name that reached this point unevaluated gets false. Pi and E pass NumericQ but
      // not NumberQ.
      if (!is_node || !terms.node(term).is_atom()) return std::nullopt;
      if (question == SemanticOperator::NumericQ && is_finite_constant(terms, term)) return true;
      return number || is_imaginary_unit(session, term);
    case SemanticOperator::PossibleZeroQ:
      return number ? Verdict(number->is_zero()) : std::nullopt;
    case SemanticOperator::StringQ:
      return terms.is_kind(term, TermKind::String);
    case SemanticOperator::Positive: {
      if (!number) return std::nullopt;
      // A number that can't be ordered against 0 gives false, not an open question, and so does 0
      // itself.
      const auto order = morvex_numeric::kernel_number::compare(*number, 0);
      return order && *order > 0;
    }
    case SemanticOperator::VectorQ:
      // An item that may yet become a list would change the answer, so this comes before the items
      // are judged.
      if (has_unknown_item(session, term)) return std::nullopt;
      return is_collection && !any_list(session, items);
    case SemanticOperator::MatrixQ:
      if (has_unknown_item(session, term)) return std::nullopt;
      // Rows of equal length aren't enough: {{{1}}, {{2}}} has them too, but its entries are
      // lists.
      return is_collection && is_matrix(terms, items) && !has_third_level(session, term);
    case SemanticOperator::BooleanQ:
      // This never answers false: whatever isn't a boolean keeps the question open.
      return terms.boolean(term) ? Verdict(true) : std::nullopt;
    default:
      return std::nullopt;
  }
}

Verdict number_in_reals(const NumericValue& number) {
  switch (number.kind()) {
    case NumericKind::Integer:
    case NumericKind::Rational:
    case NumericKind::Real:
      return true;
    case NumericKind::Complex: {
      // The imaginary part is held either as a double or as a Decimal, and each needs its own test
      // for zero. A complex number whose imaginary part is 0 counts as real.
      const morvex_numeric::Real& imaginary = number.get_if<morvex_numeric::Complex>()->im();
      const double* machine = std::get_if<double>(&imaginary);
      return machine ? *machine == 0 : std::get<morvex_numeric::Decimal>(imaginary).is_zero();
    }
    case NumericKind::Interval:
    case NumericKind::Algebraic:
      return std::nullopt;
    case NumericKind::Modular:
    case NumericKind::FiniteField:
    case NumericKind::PAdic:
      return false;
  }
  return std::nullopt;
}

// Only Integers, Reals and Complexes are known, by name. With any other domain the question stays
// open, even for a plain number.
Verdict lies_in(const TermStore& terms, TermId term, TermId domain) {
  const auto name = terms.symbol(domain);
  const std::string_view text = name ? std::string_view(terms.symbols.name(*name)) : "";
  const bool integers = text == "Integers", reals = text == "Reals";
  if (!integers && !reals && text != "Complexes") return std::nullopt;
  if (const NumericValue* number = terms.number(term)) {
    if (integers) return is_integer(*number);
    // A complex number lies in Complexes at once. The other kinds get the same verdict as for
    // Reals: 1/2 is in both, a modular number in neither, and an interval stays open.
    return !reals && number->kind() == NumericKind::Complex ? true : number_in_reals(*number);
  }
  // Pi lies in Reals and Complexes but not in Integers. Infinity, names and compounds stay open.
  return is_finite_constant(terms, term) ? Verdict(!integers) : std::nullopt;
}

}  // namespace

Outcome apply_predicate(ExecutionHost& host, SemanticOperator question, Args slots) {
  Session& session = host.session();
  const TermId term = TRY(host.slot_as_term(slots[0]));
  const bool reads_items = question == SemanticOperator::VectorQ || question == SemanticOperator::MatrixQ;
  // These two go through the items, so the work is charged by their number before judge starts.
  if (reads_items) spend(session, session.terms.children(term).size());
  // This asks whether there is a verdict, not what it says; a verdict of false is pushed as well.
  if (const Verdict verdict = judge(session, question, term)) return answer(push_bool(session, *verdict));
  return answer(push_semantic(session, question, {term}));
}

Outcome apply_member_of(ExecutionHost& host, SemanticOperator question, Args slots) {
  Session& session = host.session();
  const std::vector<TermId> operands = TRY(host.slots_as_terms(slots));
  const Verdict verdict = lies_in(session.terms, operands[0], operands[1]);
  // An open question is rebuilt from the operands as terms, not from the slots.
  return answer(verdict ? push_bool(session, *verdict) : push_semantic(session, question, operands));
}

}  // namespace morvex_engine
