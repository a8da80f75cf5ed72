// Sums, products, means and determinants.
#include <algorithm>
#include <set>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"
#include "morvex-engine/src/domains/linear_algebra/price.hpp"
#include "morvex-engine/src/execution/compiler/free_names.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_lists.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_heads.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_paths.hpp"
#include "morvex-engine/src/execution/execution_host/term_paths.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/iterator.hpp"
#include "morvex-engine/src/terms/names.hpp"
#include "morvex-engine/src/terms/patterns.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine {

using linear_algebra::ExactComplex;
using linear_algebra::MatrixValue;
using linear_algebra::StridedView;
using morvex_ir::TermKind;
namespace kernel_number = morvex_numeric::kernel_number;

// ---- Sums and products

namespace {

Result<TermId> total(Session& session, SemanticOperator operation, Terms terms) {
  // Any operation other than Sum is taken as a product, so callers must pass one of the two.
  const bool adds = operation == SemanticOperator::Sum;
  return evaluate_arithmetic_terms(session, adds ? SemanticOperator::Add : SemanticOperator::Multiply, terms);
}

// 1 or 2, also as the only item of a list.
std::optional<int64_t> dimension_of(const TermStore& terms, TermId term) {
  // Only one level of list is taken off: {2} counts as 2, while {1, 2} is left as it is and gives
  // none.
  if (terms.is_kind(term, TermKind::Collection) && terms.children(term).size() == 1) term = terms.children(term)[0];
  const auto value = exact_integer(terms, term);
  // An empty optional equals neither number, so a term that isn't an exact integer gives none as
  // well.
  return value == 1 || value == 2 ? value : std::nullopt;
}

// A list with the total of each column. A single row, which only the matrix-surface mode brings here, gives its total.
// None for machine numbers.
Maybe<TermId> matrix_totals(Session& session, SemanticOperator operation, const MatrixValue& matrix) {
  const bool adds = operation == SemanticOperator::Sum;
  return matrix.visit([&]<class T>(const StridedView<T>& entries) -> Maybe<TermId> {
    if constexpr (std::same_as<T, double>) {
      return std::nullopt;
    } else {
      // The loop below adds up rows, so a matrix is transposed to bring its columns there. For
      // {{1, 2}, {3, 4}} the lines are 1, 3 and 2, 4, which give the sums {4, 6} and the products
      // {3, 8}. A single row is its own line.
      const StridedView<T> lines = entries.rows() == 1 ? entries : entries.transposed();
      std::vector<TermId> totals;
      for (uint64_t line = 0; line < lines.rows(); ++line) {
        // Starts from 0 for sums and 1 for products, which is also the total of a line without
        // entries.
        ExactComplex sum{adds ? Rational() : Rational::one(), Rational()};
        for (uint64_t i = 0; i < lines.cols(); ++i) {
          const auto entry = linear_algebra::widened<ExactComplex>(lines(line, i));
          // The price depends on the size of the running total, which can grow with each entry, so
          // it is paid anew before each step.
          if (!spend(session, linear_algebra::arithmetic_steps(sum, entry))) return budget_exceeded();
          sum = (adds ? linear_algebra::complex_add : linear_algebra::complex_mul)(sum, entry);
        }
        totals.push_back(complex_exact_to_term_session(session, std::move(sum)));
      }
      // A single row made exactly one line, so its total is there to be given without a list
      // around it.
      return entries.rows() == 1 ? totals[0] : TRY(new_list(session, totals));
    }
  });
}

Maybe<TermId> list_total(Session& session, SemanticOperator operation, TermId list) {
  // None, and not a failure, when the term isn't a list, so that the caller can leave the
  // operation as it stands.
  const auto items = TRY(list_items(session, list));
  if (!items) return std::nullopt;
  return TRY(total(session, operation, *items));
}

// The names that mean something of their own in a part of a body.
struct InnerNames {
  // Holds the names of out_of_reach too, so a test against this set covers both kinds.
  std::set<SymbolId> all;
  std::set<SymbolId> out_of_reach;  // those of functions, tables and scopes, which a value that is put in can't mention
};

Result<InnerNames> inner_names(Session& session, TermId body) {
  InnerNames inner;
  const auto add = [&](SymbolId name, bool is_in_reach) {
    inner.all.insert(name);
    if (!is_in_reach) inner.out_of_reach.insert(name);
  };
  // The search is run for what add collects on the way. Its own result isn't used.
  TRY(search_parts(session, body, [&](TermId part) {
    if (const auto form = morvex_rewriter::binding_form(session.terms, part)) {
      for (TermId name : form->names) {
        const auto symbol = session.terms.symbol(name);
        // Variables of a function are out of reach, those of other binding forms aren't.
        if (symbol) add(*symbol, !session.terms.is_application(part, SemanticOperator::Function));
      }
    } else if (const EmbeddedRequest* request = session.embedded_request(part)) {
      // An embedded request is judged by the names it writes. One missing from its free names is
      // local to it, hence out of reach. A free name that is only read means nothing of its own
      // here and is skipped.
      for (SymbolId name : names_in(session, request->written)) {
        const auto free = std::ranges::find(request->names, name, &FreeName::symbol);
        if (free == request->names.end()) {
          add(name, false);
        } else if (free->use != NameUse::Read) {
          add(name, free->use == NameUse::Asked && request->is_question());
        }
      }
    }
    return false;
  }));
  return inner;
}

// The body of a sum that stays, with the present values of the names that it reads: they may be others by the time it
// is evaluated. A value finds the variable of this sum and of those inside under their names, as it would have then.
Result<TermId> with_present_values(Session& session, TermId body, TermId iterator) {
  // Names are sorted by use: those that are read may get their value, and asked takes every other
  // use, written ones included.
  std::set<SymbolId> read, asked;
  bool assigns = false;
  const bool defines = execution::compiler::for_free_names(session, body, [&](SymbolId name, NameUse use) {
    assigns |= use == NameUse::Written;
    (use == NameUse::Read ? read : asked).insert(name);
  });
  const Terms items = session.terms.children(iterator);
  // The variable is the first of several items, as i in {i, 1, n}. An iterator with a single item
  // has none.
  const auto variable = items.size() > 1 ? session.terms.symbol(items[0]) : std::nullopt;
  // What remains are names with a binding that isn't residual, that are only read and aren't the
  // variable of this sum. Others have no present value to put in, or are needed as names.
  std::erase_if(read, [&](SymbolId name) {
    const auto binding = session.find_binding(name);
    return !binding || binding->kind == LocalBinding::Kind::Residual || name == variable || asked.contains(name);
  });
  // A body that assigns or defines can change what its names mean while it is evaluated, so values
  // fixed now might be wrong later. It is left whole.
  if (assigns || defines || read.empty()) return body;

  const InnerNames inner = TRY(inner_names(session, body));
  morvex_rewriter::BindingMap values, with_inner_names;
  for (SymbolId name : read) {
    // Each round hides all the inner names again, so their number is paid for once per name that
    // is read.
    if (!spend(session, inner.all.size())) return budget_exceeded();
    HiddenNames hidden(session);
    // The variable and the inner names are hidden while the value is computed, so they stay names
    // in it instead of taking values from outside. If a is i + 1 in a sum over i, the value keeps
    // its i, which the sum fills in later.
    if (variable) hidden.add(*variable);
    for (SymbolId other : inner.all) {
      // The name itself must stay visible, or its own value couldn't be found.
      if (other != name) hidden.add(other);
    }
    const TermId value = TRY(session.evaluate(session.terms.push(name)));
    const auto mentions = [&](const std::set<SymbolId>& names) {
      return std::ranges::any_of(names_in(session, value), [&](SymbolId other) { return names.contains(other); });
    };
    // A value free of inner names can go in anywhere. One that mentions them goes in only if all
    // of them are in reach and the name itself isn't an inner one. Otherwise the name stays
    // unreplaced in the body.
    if (!mentions(inner.all)) {
      values.insert(name, value);
    } else if (!mentions(inner.out_of_reach) && !inner.all.contains(name)) {
      with_inner_names.insert(name, value);
    }
  }
  // The plain values go in first, and the ones with inner names are put into the result of that.
  return morvex_rewriter::substitute(session.terms, substitute_binds(session, body, values), with_inner_names);
}

}  // namespace

Outcome apply_sum_product(ExecutionHost& host, SemanticOperator operation, Args slots) {
  Session& session = host.session();
  std::optional<int64_t> dimension;
  // One operand means the total along the first dimension, so a matrix gives column totals.
  if (slots.size() == 1) dimension = 1;
  if (slots.size() == 2) dimension = dimension_of(session.terms, TRY(host.slot_as_term(slots[1])));
  // Of a list, 2 is no dimension but the number of levels to add up.
  if (const auto matrix = dimension == 1 ? TRY(matrix_operand(host, slots[0])) : std::nullopt) {
    // Machine numbers give no totals here, and the operands then go on as terms below.
    if (const auto totals = TRY(matrix_totals(session, operation, *matrix))) return answer(*totals);
  }
  return on_terms(host, operation, slots, [&](Session&, Terms operands) -> Maybe<TermId> {
    if (operands.size() == 1) return list_total(session, operation, operands[0]);
    if (operands.size() != 2) return std::nullopt;
    const TermId body = operands[0], iterator = operands[1];
    // A second operand that reads as 1 or 2 is no iterator with a range, so no table of values is
    // made for it.
    const auto values = dimension ? std::nullopt : TRY(table_values_session(session, body, iterator));
    if (values) return TRY(total(session, operation, *values));
    if (session.matrix_surface_mode || !is_list(session, iterator)) return std::nullopt;
    // The iterator is a list but gave no values, so the sum or product stays, with the names in
    // its body settled now.
    return push_semantic(session, operation, {TRY(with_present_values(session, body, iterator)), iterator});
  });
}

// ---- Means and determinants

namespace {

// Of a flat list of numbers that can be added.
Maybe<TermId> mean(Session& session, TermId list) {
  const auto items = TRY(list_items(session, list));
  // Refusing the empty list here also keeps the division below from a zero count.
  if (!items || items->empty()) return std::nullopt;
  NumericValue sum = 0;
  for (TermId item : *items) {
    const NumericValue* number = session.terms.number(item);
    if (number && !spend_on_product(session, sum, *number)) return budget_exceeded();
    // An item that isn't a number, or an addition that is refused, ends in none for the whole
    // list. For {1, 2, 4} the sum runs through 1, 3 and 7 and is then divided by 3.
    auto next = number ? unless_refused(kernel_number::add(sum, *number)) : std::nullopt;
    if (!next) return std::nullopt;
    sum = *std::move(next);
  }
  auto quotient = unless_refused(kernel_number::div(sum, static_cast<int64_t>(items->size())));
  return quotient ? std::optional(push_number(session, *std::move(quotient))) : std::nullopt;
}

}  // namespace

Outcome apply_mean(ExecutionHost& host, SemanticOperator operation, Args slots) {
  // Reads the first operand without a check, so there must be at least one. If mean gives none,
  // the operation is echoed with the slots as they came.
  const TermId list = TRY(host.slot_as_term(slots[0]));
  if (const auto value = TRY(mean(host.session(), list))) return answer(*value);
  return host.apply_residual_echo(operation, slots);
}

Outcome apply_determinant(ExecutionHost& host, SemanticOperator operation, Args slots) {
  using linear_algebra::MatrixOperation;
  Session& session = host.session();
  auto matrix = TRY(host.matrix_ref_or_intern_numeric(slots[0]));
  // A list that isn't a matrix of numbers by the first way gets a second try as a matrix of its
  // entries.
  if (!matrix) matrix = list_as_matrix(session, TRY(host.slot_as_term(slots[0])));
  const auto value = matrix ? TRY(answer_about_matrices(session, {MatrixOperation::Det, {*matrix}})) : std::nullopt;
  const auto term = value ? linear_algebra_value_symbolic_term(session, *value) : std::nullopt;
  // Each step before passes none along, so an operand that is no matrix, a determinant without an
  // answer and a value without a term all end here unevaluated.
  return term ? answer(*term) : host.unevaluated(operation, slots);
}

}  // namespace morvex_engine
