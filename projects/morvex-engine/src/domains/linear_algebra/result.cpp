/*
 * Resolves the operands of a request, pays the price that can be foreseen and hands the matrices
 * to the algorithm for their operation and kind of entries. Two operands are first brought to a
 * common exact kind, because pricing in pairs needs it. Exact algorithms whose cost shows only as
 * they run get the meter as well. Each answer is then labelled with its Kind, and the first
 * failure on the way ends the request with its diagnostic.
 */
#include "morvex-engine/src/domains/linear_algebra/result.hpp"

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/eigen.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/eliminate.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/scalars.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/solve.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/elementwise.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"
#include "morvex-engine/src/domains/linear_algebra/price.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum DiagnosticCode;
using Kind = LinearAlgebraValue::Kind;

// For the two machine solves. Rank and condition number use rank_tolerance, which grows with the
// matrix and reaches this value at 100 rows.
constexpr double pivot_tolerance = 1e-12;

// The share of the largest entry that rounding may leave in a pivot.
double rank_tolerance(const MatrixValue& a) { return 1e-14 * static_cast<double>(a.rows()); }

// The failure, or the payload as an answer of this kind.
template <class T>
LinearAlgebraResult answer(Kind kind, Result<T> payload) {
  // Nothing checks that the kind goes with the payload, so the caller must pair them as the
  // enumeration says. Det and Tr, for example, have the same payload type and differ only in the
  // kind.
  return LinearAlgebraValue{kind, TRY(std::move(payload))};
}

// With a false flag this only wraps the matrix as a MatrixResult, which is how plain results use
// it. A failure passes through untouched.
Result<MatrixResult> transposed_if(bool flag, Result<MatrixValue> matrix) {
  MatrixValue value = TRY(std::move(matrix));
  return MatrixResult(flag ? transpose(value) : std::move(value));
}

LinearAlgebraResult truth(bool flag) { return LinearAlgebraValue{Kind::Array, MatrixResult(flag_matrix(flag))}; }

Result<MatrixValue> with_complex_entries(const MatrixValue& matrix) {
  return matrix.visit([&]<class T>(const StridedView<T>& entries) -> Result<MatrixValue> {
    // Each entry type that visit can meet must compile, including double, which has no exact
    // counterpart here. lift_entries turns machine matrices away before they get this far.
    if constexpr (WidensTo<T, ExactComplex>) {
      return generate(matrix.shape(),
                      [&](uint64_t row, uint64_t col) { return widened<ExactComplex>(entries(row, col)); });
    } else {
      return refusal(TypeMismatch, "cannot_promote_machine_to_exact");
    }
  });
}

// Gives both exact matrices the wider kind of entries: constructors make integers and literals make fractions, so
// these meet all the time.
Result<void> lift_entries(MatrixValue& a, MatrixValue& b) {
  using enum ElementParentKind;
  // A machine matrix beside an exact one is left as it is and not an error yet; whether the two go
  // together is decided later, by operation.
  if (a.is_machine() || b.is_machine()) return {};
  // Without machine numbers, the order of the enumerators is the order of width: integers,
  // fractions, complex numbers. Swapping the arguments once makes `a` the narrower one, so only
  // `a` has to change below. Reordering ElementParentKind would break this.
  if (a.parent() > b.parent()) return lift_entries(b, a);
  if (a.parent() == b.parent()) return {};
  a = TRY(b.parent() == ComplexExact ? with_complex_entries(a) : a.promote_integers_to_rationals());
  return {};
}

LinearAlgebraResult execute_binary(MatrixOperation operation, MatrixValue a, MatrixValue b, StepMeter meter) {
  using enum MatrixOperation;
  // Has to come before the price: steps_beforehand charges for pairs of entries only if both kinds
  // are equal, so integers times fractions would otherwise pay for no more than reading.
  TRY(lift_entries(a, b));
  if (!meter.spend(steps_beforehand(operation, a, b))) return budget_exceeded();
  // Sizes that don't fit are an error, entries that can't be multiplied only stay.
  if (operation == MatMul) TRY(MatrixShape::matmul(a.shape(), b.shape()));
  // The solves have payloads of their own and return from here; the other operations all give one
  // matrix and share the ending below.
  switch (operation) {
    case LinearSolve:
      // The next line looks only at `a` to choose the algorithm, so mixed operands must be gone by
      // then.
      if (a.is_machine() != b.is_machine()) return refusal(TypeMismatch, "solve_parent_mixed");
      if (a.is_machine()) return answer(Kind::MachineSolve, solve_machine(a, b, pivot_tolerance));
      return answer(Kind::ExactSolve, solve_exact(a, b, meter));
    case Mrdivide:
      if (a.is_machine() != b.is_machine()) return refusal(TypeMismatch, "right_solve_parent_mixed");
      if (a.is_machine()) return answer(Kind::MachineSolve, right_solve_machine(a, b, pivot_tolerance));
      return answer(Kind::ExactSolve, right_solve_exact(a, b, meter));
    default:
      break;
  }
  const auto product = [&] {
    switch (operation) {
      case MatMul:
        return matmul(a, b, meter);
      case DotTimes:
        return hadamard(a, b);
      case DotDivide:
        return elementwise_divide(a, b);
      case DotPower:
        return elementwise_power(a, b);
      case Dot:
        return dot(a, b, meter);
      case Cross:
        return cross(a, b);
      case KroneckerProduct:
        return kronecker(a, b);
      default:
        // Only the solves, which have returned, and operations with one operand are left. A new
        // operation with two operands needs a case here, since reaching this line is undefined.
        std::unreachable();
    }
  };
  // Dot and the elementwise operations may be shown as a flat list or a bare entry, while MatMul
  // stays a matrix even if its result is 1x1.
  return answer(operation == MatMul ? Kind::Matrix : Kind::Array, transposed_if(false, product()));
}

// Why a question has no answer for machine numbers.
Result<void> refuse_machine(MatrixOperation operation) {
  using enum MatrixOperation;
  const auto deferred = [](const char* reason, const char* hint = "use exact parent") {
    return refusal(UnsupportedOperation, reason).detail("hint", hint);
  };
  switch (operation) {
    case Det:
      return deferred("machine_det_deferred_l2", "use exact parent or LU in later slice");
    case RowReduce:
      return refusal(TypeMismatch, "rref_exact_only");
    case Inverse:
      return deferred("machine_inverse_deferred");
    case Tr:
      return deferred("machine_trace_deferred");
    case NullSpace:
      return deferred("machine_nullspace_deferred");
    case Norm:
      return deferred("machine_norm_deferred");
    // Transposing, rank and condition number are among those that go on with machine numbers.
    default:
      return {};
  }
}

LinearAlgebraResult execute_unary(const LinearAlgebraRequest& request, const MatrixValue& a, StepMeter meter) {
  using enum MatrixOperation;
  // Paid before the refusal below, so a question without a machine answer still costs its price.
  if (!meter.spend(steps_beforehand(request.operation, a))) return budget_exceeded();
  // Must stay in front of the switch: Det, Inverse, Tr and others go to their exact algorithm
  // there without another look at the kind.
  if (a.is_machine()) TRY(refuse_machine(request.operation));
  const auto matrix = [](Result<MatrixValue> value) {
    return answer(Kind::Matrix, transposed_if(false, std::move(value)));
  };
  switch (request.operation) {
    case Transpose:
      return matrix(transpose(a));
    case ConjugateTranspose:
      return matrix(conjugate_transpose(a));
    case IndexScalar:
      return matrix(index_scalar(a, request.rows, request.cols));
    case MatrixRank:
      // Both ranks have the same payload; the kind tells whether a tolerance was involved.
      if (a.is_machine()) return answer(Kind::NumericalRank, rank_machine(a, rank_tolerance(a)));
      return answer(Kind::Rank, rank_exact(a, meter));
    case Det:
      return answer(Kind::Determinant, det_bareiss(a, meter));
    case RowReduce:
      return answer(Kind::RowReduced, rref_rational(a, meter));
    case Inverse:
      return answer(Kind::InverseOutcome, invert_exact(a, meter));
    case Tr:
      return answer(Kind::Trace, trace_exact(a, meter));
    case Eigenvalues:
      // The transposed eigenvalues are labelled Matrix, so that they aren't flattened into a list
      // again when shown.
      return answer(request.flag ? Kind::Matrix : Kind::Array, transposed_if(request.flag, eigenvalues_exact(a)));
    case Eigenvectors:
      return answer(Kind::Matrix, transposed_if(request.flag, eigenvectors_exact(a)));
    case NullSpace: {
      // The basis is only one part of this record, so it is transposed in place and the rest is
      // kept, which transposed_if can't do.
      NullSpaceResult space = TRY(nullspace_exact(a, meter));
      if (request.flag) space.basis = transpose(space.basis.value);
      return LinearAlgebraValue{Kind::NullBasis, std::move(space)};
    }
    case Norm:
      return answer(Kind::TwoNorm, norm2_exact(a, meter));
    case ConditionNumber:
      return answer(Kind::ConditionEstimate, condition_number_machine(a, rank_tolerance(a)));
    case LowerTriangularize:
      return matrix(triangular_mask(a, Triangle::Lower));
    case UpperTriangularize:
      return matrix(triangular_mask(a, Triangle::Upper));
    case IsDiagonalMatrix:
      return truth(is_diagonal(a));
    case IsTriangular:
      return truth(request.flag ? is_lower_triangular(a) : is_upper_triangular(a));
    case IsSymmetricMatrix:
      return truth(is_symmetric(a));
    case Reshape:
      // Take the rows 1 2 3 and 4 5 6, reshaped to 3x2. By rows this gives 1 2, 3 4, 5 6. By
      // columns the entries are read as 1 4 2 5 3 6 and fill the columns, which gives the rows 1
      // 5, 4 3, 2 6.
      return matrix(
          reshape_with_order(a, request.rows, request.cols, request.flag ? Order::ColumnMajor : Order::RowMajor));
    case NumElements:
      return LinearAlgebraValue{Kind::Array, MatrixResult(num_elements_scalar(a))};
    case MatrixExp:
      return matrix(matrix_exp_exact(a));
    default:
      // Operations with two operands never get here, because the caller goes by the number of
      // operands in the table. A new one with a single operand needs a case above.
      std::unreachable();
  }
}

}  // namespace

// The pointer leads into the payload, so it lasts only as long as this value keeps that payload. A
// solve or an inverse without a solution gives null, as do ranks, condition numbers and exact
// scalars.
const MatrixResult* LinearAlgebraValue::matrix() const {
  const auto solution = [](const auto& outcome) { return outcome.solution ? &*outcome.solution : nullptr; };
  if (const auto* result = std::get_if<MatrixResult>(&payload)) return result;
  if (const auto* reduced = std::get_if<RrefResult>(&payload)) return &reduced->matrix;
  if (const auto* space = std::get_if<NullSpaceResult>(&payload)) return &space->basis;
  if (const auto* outcome = std::get_if<ExactSolveOutcome>(&payload)) return solution(*outcome);
  if (const auto* outcome = std::get_if<MachineSolveOutcome>(&payload)) return solution(*outcome);
  return nullptr;
}

LinearAlgebraResult execute_linear_algebra_with_bindings(const LinearAlgebraRequest& request,
                                                         const MatrixObjectStore& store, const MatrixLookup& lookup,
                                                         StepMeter meter) {
  MatrixValue a = TRY(request.operands[0].resolve_value(store, lookup));
  // The second operand is resolved only if the operation has one, so a name left in an unused
  // place is never looked up. If both would fail, the failure of the first is reported.
  if (request.used_operands().size() == 1) return execute_unary(request, a, meter);
  return execute_binary(request.operation, std::move(a), TRY(request.operands[1].resolve_value(store, lookup)), meter);
}

}  // namespace morvex_engine::linear_algebra
