/*
 * Turns calls for derivatives, integrals and matrix functions into questions to the engine's
 * domains; no answer is computed here. For calculus, is_calculus_question is the gate:
 * lower_calculus_question reads the variable and the order without checking them again. For
 * matrices a table maps the head to an operation, and lower_matrix_question fills one request with
 * operands and sides, giving nothing as soon as a part doesn't fit. A matrix question carries an
 * ordinary term along, a calculus question has none. Both read names through the Lowering, so what
 * was assigned before decides what a call becomes.
 */
#include "dialects/zun-dialect-matlab/src/lower/domain_question.hpp"

#include <unordered_map>

#include "dialects/zun-dialect-matlab/src/lower/matrix.hpp"
#include "dialects/zun-dialect-matlab/src/lower/scalar.hpp"
#include "dialects/zun-dialect-matlab/src/surface.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/elementwise.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace zun_dialect_matlab {
namespace {

using namespace morvex_engine;
using calculus::CalculusRequest;
using linear_algebra::LinearAlgebraRequest;
using linear_algebra::MatrixOperation;

template <class Question>
MorvexRequest ask(Question question, std::optional<TermId> ordinary = std::nullopt) {
  return DomainQuestion{DomainRequest{std::make_shared<const Question>(std::move(question))}, ordinary};
}

// ---- Calculus

bool is_derivative(const MatlabForm& call) { return call.is_call("D") || call.is_call("diff") || call.is_call("Diff"); }
bool is_integral(const MatlabForm& call) {
  return call.is_call("Integrate") || call.is_call("int") || call.is_call("Int") || call.is_call("integral");
}

// A missing order is 1. diff(f, x, 3) gives 3, while an order of 0, a negative or symbolic one,
// one above UINT32_MAX, or a fourth argument gives nothing.
std::optional<uint32_t> order_of(const MatlabForm& derivative) {
  if (derivative.items().size() == 2) return 1;
  const int64_t order = derivative.items().size() == 3 ? exact_integer(derivative.items()[2]).value_or(0) : 0;
  return order > 0 && order <= UINT32_MAX ? std::optional(static_cast<uint32_t>(order)) : std::nullopt;
}

// The second argument must be a symbol and a derivative must have a valid order, since both are
// dereferenced unchecked. The question takes the function as it is evaluated, the shown term takes
// it as it is written, because that one may not have a request embedded.
[[gnu::noinline]] InnerRequest ask_calculus(Lowering& in, const MatlabForm& call, Operand function) {
  const SymbolId variable = in.symbol(*call.items()[1].symbol());
  std::vector<TermId> parts{function.written, in.session.terms.push(variable)};
  CalculusRequest question{.value = calculus::request::Integral{function.term, variable}, .assumptions = {}};
  if (is_derivative(call)) {
    const auto order = order_of(call);
    if (call.items().size() == 3) parts.push_back(push_int(in.session, *order));
    // Order 1 is passed as no order, so diff(f, x) and diff(f, x, 1) ask the same question, though
    // only the second shows its 1.
    question.value = calculus::request::Derivative{function.term, variable, order == 1u ? std::nullopt : order};
  }
  const TermId written = push_extension(in.session, is_derivative(call) ? "D" : "Integrate", parts);
  return {ask(std::move(question)), written, function.mentions_end};
}

// ---- Matrices

struct MatrixFunction {
  MatrixOperation operation;
  // Tells apart rows that share an operation: IsTril and IsTriu are both IsTriangular, with and
  // without it.
  bool flag = false;
  bool is_operator = false;  // its terms have an operator as their head

  LinearAlgebraRequest request() const { return {.operation = operation, .operands = {}, .flag = flag}; }
};

// dot and cross aren't among them: the domain doesn't take vectors in every direction.
const MatrixFunction* matrix_function(std::string_view head) {
  using enum MatrixOperation;
  // clang-format off
  static const std::unordered_map<std::string_view, MatrixFunction> functions{
      {"Times", {MatMul, false, true}}, {"Divide", {Mrdivide, false, true}}, {"Mrdivide", {Mrdivide}},
      {"DotTimes", {DotTimes, false, true}}, {"DotDivide", {DotDivide, false, true}},
      {"DotPower", {DotPower, false, true}}, {"Det", {Det, false, true}}, {"Determinant", {Det, false, true}},
      {"Transpose", {Transpose}}, {"ConjugateTranspose", {ConjugateTranspose}},
      {"MatrixRank", {MatrixRank}}, {"Rank", {MatrixRank}},
      {"RowReduce", {RowReduce}}, {"Rref", {RowReduce}},
      {"LinearSolve", {LinearSolve}}, {"Mldivide", {LinearSolve}},
      {"Inverse", {Inverse}}, {"Tr", {Tr}}, {"Trace", {Tr}}, {"Norm", {Norm}},
      {"Eigenvalues", {Eigenvalues, true}}, {"Eig", {Eigenvalues, true}}, {"Eigenvectors", {Eigenvectors, true}},
      {"NullSpace", {NullSpace, true}}, {"Null", {NullSpace, true}},
      {"ConditionNumber", {ConditionNumber}}, {"Cond", {ConditionNumber}},
      {"LowerTriangularize", {LowerTriangularize}}, {"Tril", {LowerTriangularize}},
      {"UpperTriangularize", {UpperTriangularize}}, {"Triu", {UpperTriangularize}},
      {"KroneckerProduct", {KroneckerProduct}}, {"Kron", {KroneckerProduct}},
      {"IsDiagonalMatrix", {IsDiagonalMatrix}}, {"IsDiag", {IsDiagonalMatrix}},
      {"IsLowerTriangular", {IsTriangular, true}}, {"IsTril", {IsTriangular, true}},
      {"IsUpperTriangular", {IsTriangular}}, {"IsTriu", {IsTriangular}},
      {"IsSymmetricMatrix", {IsSymmetricMatrix}}, {"IsSymmetric", {IsSymmetricMatrix}},
      {"Reshape", {Reshape, true}}, {"NumElements", {NumElements}}, {"Numel", {NumElements}},
      {"MatrixExp", {MatrixExp}}, {"Expm", {MatrixExp}},
  };
  // clang-format on
  const auto row = functions.find(head);
  // The table is static and never changed, so the pointer stays good after the call.
  return row == functions.end() ? nullptr : &row->second;
}

// Sides must be exact integers from 0 up: 2, 3 gives 2 rows and 3 columns. A side that can't be
// read becomes -1 and is stored wrapped around, so the request is of use only after true.
bool read_sides(Forms sides, LinearAlgebraRequest& request) {
  if (sides.size() != 2) return false;
  const int64_t rows = exact_integer(sides[0]).value_or(-1), cols = exact_integer(sides[1]).value_or(-1);
  request.rows = static_cast<uint64_t>(rows);
  request.cols = static_cast<uint64_t>(cols);
  return rows >= 0 && cols >= 0;
}

// There must be at least as many arguments as used operands. After false some operands may already
// be filled; the one reader tried next, read_broadcast_power, sets both of its own.
bool read_operands(Lowering& in, Forms arguments, LinearAlgebraRequest& request) {
  using enum MatrixOperation;
  // What is transposed is written out or a name; nothing is put together for it.
  const bool transposes = request.operation == Transpose || request.operation == ConjugateTranspose;
  if (transposes && !arguments[0].symbol() && !matrix_from_form(in.names, arguments[0])) return false;
  for (size_t at = 0; at < request.used_operands().size(); ++at) {
    const auto operand = matrix_operand_from_form(in, arguments[at]);
    if (!operand) return false;
    request.operands[at] = *operand;
  }
  return true;
}

// A literal to the power of one exact number.
bool read_broadcast_power(Lowering& in, Forms arguments, LinearAlgebraRequest& request) {
  if (request.operation != MatrixOperation::DotPower) return false;
  auto base = matrix_from_form(in.names, arguments[0]);
  const auto exponent = base ? form_scalar_rational(in.names, arguments[1]) : std::nullopt;
  // For [1 2; 3 4] .^ 2 this builds the matrix of exponents from the base and the 2. It has to
  // come before the base is moved into the session, and a failure up to here interns nothing.
  auto exponents = exponent ? broadcast_scalar_exponent_matrix(*base, *exponent) : std::nullopt;
  if (!exponents) return false;
  request.operands[0] = in.session.matrices().intern(*std::move(base));
  request.operands[1] = in.session.matrices().intern(*std::move(exponents));
  return true;
}

}  // namespace

bool is_calculus_call(const MatlabForm& call) {
  return (is_derivative(call) || is_integral(call)) && call.items().size() >= 2 && is_name(call.items()[1]);
}

// Needs a call that passed is_calculus_call, as the symbol is dereferenced. Parameters are
// excepted, so diff(f, x) inside a function can still ask about its parameter x.
bool is_about_a_value(const Names& names, const MatlabForm& call) {
  const std::string& name = *call.items()[1].symbol();
  return names.is_variable(name) && !names.is_parameter(name);
}

bool is_calculus_question(const Names& names, const MatlabForm& call) {
  if (!is_calculus_call(call) || is_about_a_value(names, call)) return false;
  // An integral with bounds, such as int(f, x, 0, 1), has four arguments and is no question here.
  return is_derivative(call) ? order_of(call).has_value() : call.items().size() == 2;
}

InnerRequest lower_calculus_question(Lowering& in, const MatlabForm& call) {
  // Has to be open before the function is lowered, so that the variable of the call is treated as
  // a name within it.
  const Names::Inside inside(in.names, call.items().subspan(1, 1));
  return ask_calculus(in, call, in.operand(call.items()[0]));
}

std::string_view matrix_head_in_terms(std::string_view head) {
  const MatrixFunction* function = matrix_function(head);
  // A row that isn't marked as an operator needs an operation with a residual head, which is
  // dereferenced unchecked.
  return function && !function->is_operator ? *function->request().residual_head() : head;
}

std::optional<MorvexRequest> lower_matrix_question(Lowering& in, const MatlabForm& call, TermId ordinary) {
  const MatrixFunction* function = matrix_function(*call.head());
  if (!function) return std::nullopt;
  LinearAlgebraRequest request = function->request();
  const Forms arguments = call.items();
  // Has to come before the subspan below, which may not start past the end.
  if (arguments.size() < request.used_operands().size()) return std::nullopt;
  const Forms others = arguments.subspan(request.used_operands().size());
  // Only Reshape takes arguments beyond its operands, and those must be its two sides. Any other
  // call with one too many is left to the caller.
  if (request.operation == MatrixOperation::Reshape ? !read_sides(others, request) : !others.empty()) {
    return std::nullopt;
  }
  if (!read_operands(in, arguments, request) && !read_broadcast_power(in, arguments, request)) return std::nullopt;
  return ask(request, ordinary);
}

}  // namespace zun_dialect_matlab
