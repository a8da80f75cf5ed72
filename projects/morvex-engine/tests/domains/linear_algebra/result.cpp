/*
 * Puts matrix operations to execute_linear_algebra_with_bindings and compares the answers, printed
 * as text, with literals. The table tests describe a case as a Question, ask turns it into a fresh
 * store and a request, and expect_answers checks the kind, prints the payload through the show
 * overloads and asks again. Refusals calls ask directly and compares whole error texts. Operands
 * has its own store and name lookup, to reach operands given by name, and the last test executes
 * nothing but reads the heads of bare requests.
 */
#include "morvex-engine/src/domains/linear_algebra/result.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum MatrixOperation;
using Kind = LinearAlgebraValue::Kind;
using linear_algebra::show;

// Printing doubles as a check: a machine value must be marked Approximate and an exact one Exact,
// and the result must carry neither a matrix reference nor a revision. The using-declaration above
// is needed because the overloads declared here would otherwise hide the outer show from ordinary
// lookup.
std::string show(const MatrixResult& result) {
  EXPECT_EQ(result.guarantee, result.value.is_machine() ? AlgorithmGuarantee::Approximate : AlgorithmGuarantee::Exact);
  EXPECT_FALSE(result.matrix_ref || result.revision);
  return show(result.value);
}
// The guarantee is part of the text, so a rank of 1 reads "1 Exact" for integers but "1
// Approximate" for machine numbers.
std::string show(const RankResult& result) {
  return std::to_string(result.rank) + " " + std::string(as_str(result.guarantee));
}
std::string show(const ConditionNumberResult& result) { return show(result.condition_number); }
std::string show(const ExactScalarResult& result) { return show(result.value); }
std::string show(const RrefResult& result) { return show(result.matrix); }
std::string show(const NullSpaceResult& result) { return show(result.basis); }
// Serves the payloads that have a disposition, such as solves and inverses. The solution follows
// only if there is one: "Unique machine 1.5", but plain "Singular".
std::string show(const auto& outcome) requires requires { outcome.disposition; }
{ return std::string(as_str(outcome.disposition.kind)) + (outcome.solution ? " " + show(*outcome.solution) : ""); }

// Runs a question about stored matrices: up to two, then the flag and the two numbers.
struct Question {
  MatrixOperation operation;
  // An empty b means that there is no second operand.
  const char *a, *b = "";
  bool flag = false;
  // The operation decides what the numbers mean: a position counted from zero for IndexScalar, the
  // new shape for Reshape.
  uint64_t rows = 0, cols = 0;
};
// Builds a new store for every call, so no matrix is left over from an earlier question. The
// lookup knows no names, which is enough here because the operands are direct references into that
// store.
LinearAlgebraResult ask(const Question& question) {
  MatrixObjectStore store;
  LinearAlgebraRequest request{
      question.operation, {store.intern(matrix(question.a))}, question.flag, question.rows, question.cols};
  // Tests the first character, so "" leaves the second operand unset.
  if (*question.b) request.operands[1] = store.intern(matrix(question.b));
  return execute_linear_algebra_with_bindings(request, store, [](SymbolId) { return std::nullopt; });
}

// The visit must compile for every payload alternative, so a new payload type needs a show
// overload even if no case uses it.
void expect_answers(std::initializer_list<std::tuple<Question, Kind, const char*>> cases) {
  for (const auto& [question, kind, want] : cases) {
    // The cases share the checks below, so a failure is traced to its operation number and operand
    // texts.
    SCOPED_TRACE(std::to_string(static_cast<int>(question.operation)) + " " + question.a + " | " + question.b);
    const LinearAlgebraResult answer = ask(question);
    // Has to be an ASSERT, since the lines below dereference the answer. A refusal therefore also
    // skips the remaining cases of the list.
    ASSERT_TRUE(answer) << answer.error();
    EXPECT_EQ(answer->kind, kind);
    EXPECT_EQ(std::visit([](const auto& payload) { return show(payload); }, answer->payload), want);
    EXPECT_EQ(*ask(question), *answer);  // a second run gives the same answer
  }
}

// The flag picks a variant: IsTriangular asks about the lower triangle when it is true, and
// Reshape then reads and fills by columns, so 1 2; 3 4 becomes 1 3 2 4 instead of 1 2 3 4.
// Predicates answer with the integer 1 or 0 as an Array.
TEST(Provider, Structure) {
  expect_answers({
      {{Transpose, "integers 1 2"}, Kind::Matrix, "integers 1; 2"},
      {{ConjugateTranspose, "complex 1,2 3,4"}, Kind::Matrix, "complex 1,-2; 3,-4"},
      {{IndexScalar, "machine 0.5 1.5", "", false, 0, 1}, Kind::Matrix, "machine 1.5"},
      {{LowerTriangularize, "integers 1 2; 3 4"}, Kind::Matrix, "integers 1 0; 3 4"},
      {{UpperTriangularize, "integers 1 2; 3 4"}, Kind::Matrix, "integers 1 2; 0 4"},
      {{IsDiagonalMatrix, "integers 1 0; 0 4"}, Kind::Array, "integers 1"},
      {{IsTriangular, "integers 1 0; 3 4", "", true}, Kind::Array, "integers 1"},
      {{IsTriangular, "integers 1 0; 3 4", "", false}, Kind::Array, "integers 0"},
      {{IsSymmetricMatrix, "integers 1 2; 2 4"}, Kind::Array, "integers 1"},
      {{Reshape, "integers 1 2; 3 4", "", false, 1, 4}, Kind::Matrix, "integers 1 2 3 4"},
      {{Reshape, "integers 1 2; 3 4", "", true, 1, 4}, Kind::Matrix, "integers 1 3 2 4"},
      {{NumElements, "machine 1.0 2.0"}, Kind::Array, "integers 2"},
  });
}

// One rational operand on either side makes the result rational, even when its entries are whole,
// while integers times integers stay integers. Integers also lift to complex: (1+2i)·1 + 3·1 =
// 4+2i.
TEST(Provider, ProductsLiftIntegersToFractions) {
  expect_answers({
      {{MatMul, "integers 1 0; 0 1", "rationals 1 2; 3 4"}, Kind::Matrix, "rationals 1 2; 3 4"},
      {{MatMul, "rationals 1 2; 3 4", "integers 1 0; 0 1"}, Kind::Matrix, "rationals 1 2; 3 4"},
      {{MatMul, "integers 2", "integers 3"}, Kind::Matrix, "integers 6"},
      {{MatMul, "complex 1,2 3,0", "integers 1; 1"}, Kind::Matrix, "complex 4,2"},
      {{Dot, "integers 1 2", "rationals 1; 2"}, Kind::Array, "rationals 5"},
      {{DotTimes, "integers 1 2", "rationals 3 4"}, Kind::Array, "rationals 3 8"},
      {{DotDivide, "rationals 1 2", "integers 3 4"}, Kind::Array, "rationals 1/3 1/2"},
      {{DotPower, "integers 3 2", "rationals 2 3"}, Kind::Array, "rationals 9 8"},
      {{Cross, "rationals 1 0 0", "integers 0 1 0"}, Kind::Array, "rationals 0 0 1"},
      {{KroneckerProduct, "integers 1 2", "rationals 1/2"}, Kind::Array, "rationals 1/2 1"},
  });
}

// The condition number is a machine estimate even for an integer matrix: 8 / 2 prints as 4.0.
// Mrdivide solves X·B = A, so 1 3 over twice the identity gives 0.5 1.5.
TEST(Provider, MachineMatrices) {
  expect_answers({
      {{MatrixRank, "machine 0.0 1.0; 0.0 0.0"}, Kind::NumericalRank, "1 Approximate"},
      {{ConditionNumber, "integers 2 0; 0 8"}, Kind::ConditionEstimate, "4.0"},
      {{LinearSolve, "machine 2.0", "machine 3.0"}, Kind::MachineSolve, "Unique machine 1.5"},
      {{LinearSolve, "machine 0.0", "machine 3.0"}, Kind::MachineSolve, "Singular"},
      {{Mrdivide, "machine 1.0 3.0", "machine 2.0 0.0; 0.0 2.0"}, Kind::MachineSolve, "Unique machine 0.5 1.5"},
  });
}

// Eigenvalues come largest first and the eigenvectors follow that order: for the diagonal 1, 3, 2
// the flagged result has the unit vectors e2, e3, e1 as its columns. For NullSpace too the flag
// turns basis rows into columns. Row reduction and inversion of integers give rationals, but
// MatrixExp gives machine numbers even for an integer matrix.
TEST(Provider, ExactMatrices) {
  expect_answers({
      {{MatrixRank, "integers 1 2; 2 4"}, Kind::Rank, "1 Exact"},
      {{Det, "integers 1 2; 3 4"}, Kind::Determinant, "-2"},
      {{RowReduce, "integers 1 2; 2 4"}, Kind::RowReduced, "rationals 1 2; 0 0"},
      {{LinearSolve, "integers 2", "rationals 3"}, Kind::ExactSolve, "Unique rationals 3/2"},
      {{LinearSolve, "integers 1; 1", "integers 1; 2"}, Kind::ExactSolve, "Inconsistent"},
      {{Mrdivide, "integers 1 2", "integers 1 0; 0 2"}, Kind::ExactSolve, "Unique rationals 1 1"},
      {{Inverse, "integers 2 0; 0 4"}, Kind::InverseOutcome, "Unique rationals 1/2 0; 0 1/4"},
      {{Inverse, "integers 1 2; 2 4"}, Kind::InverseOutcome, "Singular"},
      {{Tr, "integers 1 2; 3 4"}, Kind::Trace, "5"},
      {{Norm, "integers 3 4"}, Kind::TwoNorm, "5"},
      {{Eigenvalues, "integers 3 0; 0 7"}, Kind::Array, "rationals 7 3"},
      {{Eigenvalues, "integers 3 0; 0 7", "", true}, Kind::Matrix, "rationals 7; 3"},
      {{Eigenvectors, "integers 2 2; 2 -1"}, Kind::Matrix, "rationals 2 1; 1 -2"},
      {{Eigenvectors, "integers 1 0 0; 0 3 0; 0 0 2", "", true}, Kind::Matrix, "rationals 0 0 1; 1 0 0; 0 1 0"},
      {{NullSpace, "integers 1 2 3"}, Kind::NullBasis, "rationals -2 1 0; -3 0 1"},
      {{NullSpace, "integers 1 2 3", "", true}, Kind::NullBasis, "rationals -2 -3; 1 0; 0 1"},
      {{MatrixExp, "integers 0 0; 0 0"}, Kind::Matrix, "machine 1.0 0.0; 0.0 1.0"},
  });
}

// Exact and machine operands are not mixed in products or solves: integers lift to rationals but
// not to machine numbers. The Det and Inverse cases are 1x2 and still get the machine refusal, so
// that reason wins over the shape.
TEST(Provider, Refusals) {
  const std::pair<Question, std::string> cases[] = {
      {{Det, "machine 1.0 2.0"},
       "MORVEX_UNSUPPORTED_OPERATION details={hint=use exact parent or LU in later slice, "
       "reason=machine_det_deferred_l2}"},
      {{RowReduce, "machine 1.0"}, "MORVEX_TYPE_MISMATCH details={reason=rref_exact_only}"},
      {{Inverse, "machine 1.0 2.0"},
       "MORVEX_UNSUPPORTED_OPERATION details={hint=use exact parent, reason=machine_inverse_deferred}"},
      {{Tr, "machine 1.0"},
       "MORVEX_UNSUPPORTED_OPERATION details={hint=use exact parent, reason=machine_trace_deferred}"},
      {{NullSpace, "machine 1.0"},
       "MORVEX_UNSUPPORTED_OPERATION details={hint=use exact parent, reason=machine_nullspace_deferred}"},
      {{Norm, "machine 1.0"},
       "MORVEX_UNSUPPORTED_OPERATION details={hint=use exact parent, reason=machine_norm_deferred}"},
      {{LinearSolve, "machine 1.0", "integers 1 2"}, "MORVEX_TYPE_MISMATCH details={reason=solve_parent_mixed}"},
      {{Mrdivide, "rationals 1", "machine 1.0"}, "MORVEX_TYPE_MISMATCH details={reason=right_solve_parent_mixed}"},
      {{MatMul, "integers 1", "machine 1.0"},
       "MORVEX_TYPE_MISMATCH details={lhs=Integers, reason=element_parent_mismatch, rhs=MachineReal}"},
      {{IndexScalar, "integers 1", "", false, 1, 0}, "MORVEX_INVALID_INDEX details={col=0, cols=1, row=1, rows=1}"},
  };
  for (const auto& [question, want] : cases) {
    const LinearAlgebraResult answer = ask(question);
    // Testing !answer first keeps error() from being called on a success. As this is an EXPECT,
    // the other cases still run.
    EXPECT_TRUE(!answer && answer.error().to_string() == want) << want << "\n"
                                                               << (answer ? "" : answer.error().to_string());
  }
}

TEST(Provider, Operands) {
  MatrixObjectStore store;
  // The only matrix in the store. The cases rely on it getting reference 0, which leaves reference
  // 1 missing.
  store.intern(matrix("integers 5"));
  // Name 0 is bound to reference 0 and all other names are unbound.
  const MatrixLookup lookup = [](SymbolId name) { return name.value ? std::nullopt : std::optional(MatrixRef(0)); };
  // Gives the printed matrix on success and otherwise just the "reason" detail of the error, which
  // must be present as a string.
  const auto run = [&](LinearAlgebraRequest request) {
    const auto answer = execute_linear_algebra_with_bindings(request, store, lookup);
    return answer ? show(answer->matrix()->value)
                  : std::string(std::get<std::string>(answer.error().details().at("reason").value()));
  };
  EXPECT_EQ(run({MatMul, {SymbolId(0), MatrixRef(0)}}), "integers 25");
  // Both operands are bad here, and the unbound name on the left is the one reported.
  EXPECT_EQ(run({MatMul, {SymbolId(1), MatrixRef(1)}}), "missing_matrix_binding");
  EXPECT_EQ(run({MatMul, {SymbolId(0), MatrixRef(1)}}), "missing_matrix_ref");
  EXPECT_EQ(run({IndexScalar, {MatrixRef(1)}}), "missing_matrix_ref");
}

// The head can depend on the flag, as for IsTriangular and Reshape, and it need not match the
// operation's name: MatMul gives "Dot". IndexScalar has no head at all, hence the optional.
TEST(Provider, HeadsOfUnansweredQuestions) {
  const std::pair<LinearAlgebraRequest, std::optional<std::string_view>> cases[] = {
      {{MatMul, {}}, "Dot"},
      {{IndexScalar, {}}, std::nullopt},
      {{IsTriangular, {}, true}, "IsLowerTriangular"},
      {{IsTriangular, {}, false}, "IsUpperTriangular"},
      {{Reshape, {}, true}, "ReshapeColumnMajor"},
      {{Reshape, {}, false}, "ReshapeRowMajor"},
      {{Eigenvalues, {}, true}, "Eigenvalues"},
  };
  for (const auto& [request, want] : cases) EXPECT_EQ(request.residual_head(), want);
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
