/*
 * Answers calls of matrix functions by name, with lists of terms as operands. A call goes from the
 * table of heads through question_of, which turns the lists into stored matrices and a request, to
 * answer_about_matrices, which runs it, and matrix_outcome, which decides between a matrix and a
 * term as the form of the answer. None at a step means that the call stays as it is, while errors
 * such as a spent budget are passed on. The session's matrix-surface mode changes much on the way:
 * which heads are known, how vectors are read and which answers count as matrices.
 */
#include "morvex-engine/src/execution/execution_host/matrix_heads.hpp"

#include <algorithm>
#include <string_view>
#include <unordered_map>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/reasoning/resolve.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

using linear_algebra::LinearAlgebraRequest;
using linear_algebra::LinearAlgebraValue;
using linear_algebra::MatrixOperation;
using linear_algebra::MatrixValue;
using morvex_ir::TermKind;

namespace {

// All heads that an unanswered question is shown with, and those that are only typed.
const std::unordered_map<std::string_view, LinearAlgebraRequest>& heads() {
  // Built once, at the first call. The keys are views, so the names from residual_head() must
  // outlive the table.
  static const auto heads = [] {
    std::unordered_map<std::string_view, LinearAlgebraRequest> table;
    const auto add = [&](LinearAlgebraRequest request) {
      // Operations without a head are left out. Where two share a head the later one wins, so the
      // order of the additions counts.
      if (const auto head = request.residual_head()) table.insert_or_assign(*head, request);
    };
// Makes one add() call for each operation in the list, so a new operation with a head gets here by
// itself.
#define X(name, operands, head) add({MatrixOperation::name, {}});
    LINEAR_ALGEBRA_OPERATIONS(X)
#undef X
    add({MatrixOperation::IsTriangular, {}, true});
    add({MatrixOperation::Reshape, {}, true});
    // Further names for operations that exist already. TensorProduct is a matrix product, of a
    // column and a row once turn_vectors has done its part.
    table["TensorProduct"] = {MatrixOperation::MatMul, {}};
    table["SymmetricMatrixQ"] = {MatrixOperation::IsSymmetricMatrix, {}};
    table["ArrayReshape"] = {MatrixOperation::Reshape, {}};
    return table;
  }();
  return heads;
}

// The functions of lists among them. The other heads mean something in the matrix-surface mode only.
constexpr std::string_view list_heads[] = {"Transpose",
                                           "ConjugateTranspose",
                                           "TensorProduct",
                                           "MatrixRank",
                                           "Det",
                                           "RowReduce",
                                           "LinearSolve",
                                           "Inverse",
                                           "Tr",
                                           "Eigenvalues",
                                           "Eigenvectors",
                                           "Dot",
                                           "Cross",
                                           "NullSpace",
                                           "Norm",
                                           "LowerTriangularize",
                                           "UpperTriangularize",
                                           "KroneckerProduct",
                                           "SymmetricMatrixQ",
                                           "MatrixExp",
                                           "ArrayReshape"};

// The pointer leads into the shared table, which lives until the program ends. Callers must copy
// the request before they fill it in, as question_of does.
const LinearAlgebraRequest* find_head(const Session& session, std::string_view head) {
  const auto known = heads().find(head);
  if (known == heads().end()) return nullptr;
  const bool answers = session.matrix_surface_mode || std::ranges::find(list_heads, head) != std::end(list_heads);
  return answers ? &known->second : nullptr;
}

// The trace of a flat list is its total. In the matrix-surface mode such a list is a matrix of one row.
bool is_trace_of_vector(const Session& session, std::string_view head, Terms arguments) {
  // Items that are lists or still unknown rule this out, and the call takes the usual way through
  // question_of.
  if (head != "Tr" || arguments.size() != 1 || session.matrix_surface_mode) return false;
  return is_list(session, arguments[0]) && !any_list(session, session.terms.children(arguments[0])) &&
         !has_unknown_item(session, arguments[0]);
}

// ArrayReshape[m, {2, 3}], and ReshapeRowMajor[m, 2, 3] as it is shown.
bool read_sides(const Session& session, Terms sides, LinearAlgebraRequest& request) {
  // A single argument is opened as a list of sides, while two arguments are the sides themselves.
  // Both {2, 3} and 2, 3 give 2 rows and 3 columns.
  if (sides.size() == 1) sides = session.terms.children(sides[0]);
  if (sides.size() != 2) return false;
  const auto rows = exact_integer(session.terms, sides[0]), cols = exact_integer(session.terms, sides[1]);
  // The request is written only after both sides have passed, so a failed reading leaves it
  // unchanged.
  if (!rows || !cols || *rows < 0 || *cols < 0) return false;
  request.rows = static_cast<uint64_t>(*rows);
  request.cols = static_cast<uint64_t>(*cols);
  return true;
}

// The operand must already be a reference to a stored matrix, as it is after the loop in
// question_of; std::get throws for anything else.
MatrixValue operand_of(Session& session, const LinearAlgebraRequest& request, size_t at) {
  return *session.matrices().resolve_owning(std::get<MatrixRef>(request.operands[at].value));
}

// Lists that are no matrices by themselves: the right factor of a product is a column where that fits, and the left one
// of a tensor product always.
void turn_vectors(Session& session, std::string_view head, Terms arguments, LinearAlgebraRequest& request) {
  // The head is compared and not the operation, because TensorProduct runs as MatMul and couldn't
  // be told from it otherwise.
  if (head != "Dot" && head != "TensorProduct") return;
  const size_t column = head == "Dot" ? 1 : 0;
  const auto matrix = [&](size_t at) { return operand_of(session, request, at); };
  if (!is_flat_list(session, arguments[column])) return;
  // A flat list is stored as one row. In {{1, 2}, {3, 4}} . {5, 6} both have 2 columns, so the row
  // is turned into a 2 by 1 column and the product fits. Where the columns differ the row stays a
  // row.
  if (head == "Dot" && matrix(0).cols() != matrix(1).cols()) return;
  request.operands[column] = new_matrix(session, transpose(matrix(column)));
}

// Of two vectors in any direction, the first one conjugated. None for other matrices.
std::optional<LinearAlgebraRequest> scalar_product(Session& session, LinearAlgebraRequest request) {
  // Brings each vector into a column first, then turns the first one into a conjugated row.
  // Vectors of length n thus meet as 1 by n and n by 1, whatever their directions were, and the
  // product has one entry.
  for (size_t at = 0; at < 2; ++at) {
    const MatrixValue vector = operand_of(session, request, at);
    // One side of length 1 is enough, so a 1 by 1 matrix passes and a 2 by 2 matrix ends it. The
    // request is a copy, and the caller's own stays unchanged.
    if (vector.rows() != 1 && vector.cols() != 1) return std::nullopt;
    const MatrixValue column = vector.cols() == 1 ? vector : transpose(vector);
    request.operands[at] = new_matrix(session, at == 0 ? conjugate_transpose(column) : column);
  }
  return request;
}

// The question that a call asks. None when an operand isn't a list of numbers.
std::optional<LinearAlgebraRequest> question_of(Session& session, std::string_view head, Terms arguments) {
  // Checks the arguments from the cheapest test to the dearest: the head, their number, what
  // follows the operands, and only then the lists, which are stored as matrices one after the
  // other.
  const LinearAlgebraRequest* known = find_head(session, head);
  if (!known) return std::nullopt;
  LinearAlgebraRequest request = *known;
  // A view into the request: what the loop below assigns to it becomes the operands of the request
  // itself.
  const auto operands = request.used_operands();
  if (arguments.size() < operands.size()) return std::nullopt;
  const Terms others = arguments.subspan(operands.size());
  // Reshape needs its sides after the matrix. For other operations an argument too many means that
  // the question is a different one, so Inverse[m, 2] gets no answer here.
  if (request.operation == MatrixOperation::Reshape ? !read_sides(session, others, request) : !others.empty()) {
    return std::nullopt;
  }
  // Only two flat lists make a tensor product that is a matrix. With deeper lists the result would
  // have more than two levels.
  if (head == "TensorProduct" && !(is_flat_list(session, arguments[0]) && is_flat_list(session, arguments[1]))) {
    return std::nullopt;
  }
  for (size_t at = 0; at < operands.size(); ++at) {
    auto matrix = list_as_matrix(session, arguments[at]);
    // In matrix-surface mode a bare number is a 1 by 1 matrix, so 5 is wrapped as {5} and read
    // again. Outside that mode it ends the question.
    const bool is_single = session.matrix_surface_mode && !is_list(session, arguments[at]);
    if (is_single) matrix = list_as_matrix(session, push_list(session, {arguments[at]}));
    if (!matrix) return std::nullopt;
    operands[at] = *matrix;
  }
  using enum MatrixOperation;
  // Leaves before turn_vectors, since scalar_product settles the direction of both vectors itself.
  if (session.matrix_surface_mode && request.operation == Dot) return scalar_product(session, request);
  turn_vectors(session, head, arguments, request);
  // For these three operations the flag follows the mode. Other requests keep the flag of their
  // table entry.
  if (request.operation == Eigenvalues || request.operation == Eigenvectors || request.operation == NullSpace) {
    request.flag = session.matrix_surface_mode;
  }
  return request;
}

// Whether the answer is a matrix, with rows and columns that count for whatever comes next.
bool is_matrix(const Session& session, MatrixOperation operation, const LinearAlgebraValue& value,
               bool has_flat_factor) {
  using Kind = LinearAlgebraValue::Kind;
  if (!value.matrix()) return false;
  // Outside matrix-surface mode an array is a matrix only as a product of two proper matrices. A
  // flat factor makes the result flat, and a 1 by 1 result is given as a term as well.
  const bool is_product = operation == MatrixOperation::Dot || operation == MatrixOperation::KroneckerProduct;
  const bool is_number = value.matrix()->rows() == 1 && value.matrix()->cols() == 1;
  switch (value.kind) {
    case Kind::Matrix:
    case Kind::RowReduced:
    case Kind::InverseOutcome:
      return true;
    case Kind::Array:
      return session.matrix_surface_mode || (is_product && !has_flat_factor && !is_number);
    default:
      return false;
  }
}

// The answer says why there is no solution, or only one of many.
bool is_partial(const LinearAlgebraValue& value) {
  // Exact and machine solutions have the same disposition in different types, hence the generic
  // parameter. For other payloads get_if gives a null pointer, and the answer isn't partial.
  const auto lacks = [](const auto* outcome) {
    return outcome && outcome->disposition.kind != linear_algebra::SolveDisposition::Kind::Unique;
  };
  return lacks(std::get_if<linear_algebra::ExactSolveOutcome>(&value.payload)) ||
         lacks(std::get_if<linear_algebra::MachineSolveOutcome>(&value.payload));
}

// Whether operands of other sizes are an error. Many other operations mean something for them, such as a quotient the
// best approximation, even if it isn't computed here.
bool needs_fitting_sizes(const Session& session, MatrixOperation operation) {
  using enum MatrixOperation;
  // Outside matrix-surface mode no mismatch is an error, and the call just stays unanswered.
  return session.matrix_surface_mode &&
         (operation == MatMul || operation == Det || operation == Inverse || operation == Eigenvalues);
}

}  // namespace

// Runs a request on stored matrices and sorts the results into three: errors that the user must
// see, refusals that become none, and answers, with a doubt raised for approximate ones.
Maybe<LinearAlgebraValue> answer_about_matrices(Session& session, const LinearAlgebraRequest& request) {
  auto result = execute_linear_algebra_with_bindings(request, session.matrices(),
                                                     linear_algebra::matrix_lookup(session), session.meter());
  // Has to come before unless_refused, which would make a refusal of the mismatch, and its message
  // would be lost.
  if (!result && result.error().code() == DiagnosticCode::ShapeMismatch &&
      needs_fitting_sizes(session, request.operation)) {
    return std::move(result).error();
  }
  auto answer = unless_refused(std::move(result));
  // The meter is asked on its own, so that a computation cut short by the budget is reported and
  // not taken for a question without an answer.
  if (session.meter().gone()) return budget_exceeded();
  // 0/0 is no answer.
  if (answer && answer->matrix() && !all_machine_entries(answer->matrix()->value, [](double x) { return x == x; })) {
    // A NaN is the only double that differs from itself. One such entry drops the whole matrix,
    // while infinities pass.
    return std::nullopt;
  }
  const auto is_approximate = [](const auto& payload) {
    return payload.guarantee == linear_algebra::AlgorithmGuarantee::Approximate;
  };
  // Raised only here, after the answers that are dropped have left, so a refused attempt leaves no
  // doubt behind in the session.
  if (answer && std::visit(is_approximate, answer->payload)) session.raise_doubt(Doubt::Approximate);
  return answer;
}

// Gives a matrix where the answer counts as one, and a term otherwise. None stands both for a
// refusal and for a value that can't be written as a term.
Maybe<HostOutcome> matrix_outcome(ExecutionHost& host, const LinearAlgebraRequest& request, bool has_flat_factor) {
  auto value = TRY(answer_about_matrices(host.session(), request));
  if (!value) return std::nullopt;
  if (is_matrix(host.session(), request.operation, *value, has_flat_factor)) {
    MatrixValue& matrix = value->matrix()->value;
    const auto is_column = [&](size_t at) { return operand_of(host.session(), request, at).cols() == 1; };
    // Two columns get their cross product as a column; one row among them leaves the result as it
    // came. The operation is tested first, so the operands are looked up for Cross alone.
    if (request.operation == MatrixOperation::Cross && is_column(0) && is_column(1)) matrix = transpose(matrix);
    return TRY(host.matrix_value(std::move(matrix)));
  }
  const auto term = linear_algebra_value_symbolic_term(host.session(), *value);
  if (!term) return std::nullopt;
  // A partial answer goes back as a residual, so that it isn't taken for a finished result.
  return is_partial(*value) ? HostOutcome::residual(SlotValue::term(*term)) : answer(*term);
}

// Looks at the name and the mode only. Whether there is an answer depends on the arguments, so
// apply_matrix_head can still give none for a head that passes here.
bool is_matrix_head(const Session& session, ExtensionOperatorId head) {
  const auto name = session.extensions.name(head);
  return name && (find_head(session, *name) || matrix_operator(session, head));
}

// A head without a name equals none of the texts and falls through to none. The mode isn't asked,
// so these names are found in both.
std::optional<SemanticOperator> matrix_operator(const Session& session, ExtensionOperatorId head) {
  const auto name = session.extensions.name(head);
  if (name == "Determinant") return SemanticOperator::Determinant;
  if (name == "DotTimes") return SemanticOperator::ElementwiseMultiply;
  if (name == "DotDivide") return SemanticOperator::ElementwiseDivide;
  if (name == "DotPower") return SemanticOperator::ElementwisePower;
  return std::nullopt;
}

// Takes the trace of a flat list first. question_of would store {1, 2, 3} as a matrix of one row,
// while the total wanted here is 6.
Maybe<HostOutcome> apply_matrix_head(ExecutionHost& host, ExtensionOperatorId head, Terms arguments) {
  Session& session = host.session();
  const auto name = session.extensions.name(head);
  if (!name) return std::nullopt;
  if (is_trace_of_vector(session, *name, arguments)) {
    const Terms items = session.terms.children(arguments[0]);
    // The budget is charged for each item before the sum is built.
    if (!spend(session, items.size())) return budget_exceeded();
    return answer(fold_plus_symbolic(session, items));
  }
  const auto request = question_of(session, *name, arguments);
  if (!request) return std::nullopt;
  // Only the operands count as factors. In ArrayReshape[m, {2, 3}] the sides are a flat list too
  // and would otherwise pass for a flat factor. The original arguments are asked because the
  // request may hold a vector that has been turned already.
  const Terms factors = arguments.first(request->used_operands().size());
  return matrix_outcome(host, *request,
                        std::ranges::any_of(factors, [&](TermId factor) { return is_flat_list(session, factor); }));
}

// Stops at the first entry that fails. A machine matrix without entries passes. The test is a
// plain function pointer, so a lambda given here can't capture anything.
bool all_machine_entries(const MatrixValue& matrix, bool (*test)(double)) {
  return matrix.visit([&]<class T>(const linear_algebra::StridedView<T>& entries) {
    if constexpr (std::same_as<T, double>) {
      for (uint64_t row = 0; row < entries.rows(); ++row) {
        for (uint64_t col = 0; col < entries.cols(); ++col) {
          if (!test(entries(row, col))) return false;
        }
      }
    }
    return true;
  });
}

// Only the first item is looked at, so callers that must rule out lists further on need any_list.
// An empty list counts as flat.
bool is_flat_list(const Session& session, TermId list) {
  const Terms items = session.terms.children(list);
  return items.empty() || !session.terms.is_kind(items[0], TermKind::Collection);
}

}  // namespace morvex_engine
