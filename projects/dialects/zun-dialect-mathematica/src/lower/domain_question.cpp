// Calls that a mathematical domain answers: calculus, equations and matrices.
#include <unordered_map>

#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/lowering.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/matrix.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/operands.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/domains/solve/request.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace zun_dialect_mathematica {
namespace {

using namespace morvex_engine;
using calculus::CalculusRequest;
using calculus::TransformKind;
using linear_algebra::LinearAlgebraRequest;
using linear_algebra::MatrixOperation;
using solve::SolveRequest;
using Items = std::span<const WolframForm>;
using Request = std::optional<MorvexRequest>;
using enum MatrixOperation;

// A rule pairs the exact number of arguments with the function that lowers them.
// lower_domain_question compares the count before the call, so the functions index call.items()
// without testing its size. The count of a new entry must cover the highest index its function
// reads: lower_transform reads items()[2] and is listed with 3.
struct QuestionRule {
  size_t arguments;
  Request (*lower)(Lowering&, const WolframForm& call);
};

// The question is moved into a shared constant object. The ordinary term, if given, goes along as
// a second way to read the same call; lower_dot is the one caller here that gives it.
template <class Question>
MorvexRequest ask(Question question, std::optional<TermId> ordinary = std::nullopt) {
  return DomainQuestion{DomainRequest{std::make_shared<const Question>(std::move(question))}, ordinary};
}

// ---- Calculus

template <class Question>
MorvexRequest ask_calculus(Question question) {
  // Calculus questions from this dialect carry no assumptions of their own.
  return ask(CalculusRequest{.value = std::move(question), .assumptions = {}});
}

// A plain symbol, as in D[f, x], leaves the order unset; any other second argument has to be
// readable by derivative_spec. The spec is settled before the first argument is lowered, so a
// declined call adds no term for it here.
Request lower_derivative(Lowering& in, const WolframForm& call) {
  const WolframForm& variable = call.items()[1];
  const auto symbol = in.symbol(variable);
  const auto spec = symbol ? std::optional(DerivativeSpec{*symbol, std::nullopt}) : derivative_spec(in, variable);
  if (!spec) return std::nullopt;
  return ask_calculus(calculus::request::Derivative{in.term(call.items()[0]), spec->variable, spec->order});
}

Request lower_limit(Lowering& in, const WolframForm& call) {
  const auto rule = limit_rule(in, call.items()[1]);
  if (!rule) return std::nullopt;
  return ask_calculus(calculus::request::Limit{in.term(call.items()[0]), rule->variable, rule->point});
}

// The form of the second argument picks the question: Integrate[f, x] has a bare symbol and
// becomes an Integral, while anything else must pass definite_integral_spec, which supplies the
// variable and both bounds.
Request lower_integral(Lowering& in, const WolframForm& call) {
  const WolframForm& variable = call.items()[1];
  if (const auto symbol = in.symbol(variable)) {
    return ask_calculus(calculus::request::Integral{in.term(call.items()[0]), *symbol});
  }
  const auto spec = definite_integral_spec(in, variable);
  if (!spec) return std::nullopt;
  const TermId term = in.term(call.items()[0]);
  return ask_calculus(calculus::request::DefiniteIntegral{term, spec->variable, spec->lower, spec->upper});
}

Request lower_series(Lowering& in, const WolframForm& call) {
  const auto spec = series_spec(in, call.items()[1]);
  if (!spec) return std::nullopt;
  const TermId term = in.term(call.items()[0]);
  return ask_calculus(calculus::request::Taylor{term, spec->variable, spec->point, spec->order});
}

Request lower_residue(Lowering& in, const WolframForm& call) {
  const auto spec = residue_spec(in, call.items()[1]);
  if (!spec) return std::nullopt;
  return ask_calculus(calculus::request::Residue{in.term(call.items()[0]), spec->variable, spec->point});
}

Request lower_gradient(Lowering& in, const WolframForm& call) {
  auto variables = symbol_list(in, call.items()[1]);
  if (!variables) return std::nullopt;
  return ask_calculus(calculus::request::Gradient{in.term(call.items()[0]), *std::move(variables)});
}

// Divergence and Curl take the same two lists, so one template serves both. The lengths of the
// lists aren't compared here; they reach the domain as written.
template <class Question>
Request lower_vector_field(Lowering& in, const WolframForm& call) {
  auto components = term_list(in, call.items()[0]);
  if (!components) return std::nullopt;
  auto variables = symbol_list(in, call.items()[1]);
  if (!variables) return std::nullopt;
  return ask_calculus(Question{*std::move(components), *std::move(variables)});
}

// The kind is a template parameter because the table holds plain function pointers, which can't
// carry an extra value. In LaplaceTransform[f, t, s], from is t and to is s; if either isn't a
// symbol, the call is declined.
template <TransformKind kind>
Request lower_transform(Lowering& in, const WolframForm& call) {
  const auto from = in.symbol(call.items()[1]), to = in.symbol(call.items()[2]);
  if (!from || !to) return std::nullopt;
  return ask_calculus(calculus::request::Transform{kind, in.term(call.items()[0]), *from, *to});
}

// ---- Equations

Request lower_solve(Lowering& in, const WolframForm& call) {
  auto unknowns = symbol_list(in, call.items()[1]);
  // A bare symbol counts as a list of one, so Solve[e, x] and Solve[e, {x}] take the same path.
  if (const auto symbol = in.symbol(call.items()[1])) unknowns = {*symbol};
  if (!unknowns || unknowns->empty()) return std::nullopt;
  auto equations = term_list(in, call.items()[0]);
  // An equation outside a list is likewise wrapped as a list of one. An empty list is a different
  // case: it is read successfully and then declined by the test below.
  if (!equations) equations = {in.term(call.items()[0])};
  if (equations->empty()) return std::nullopt;
  // Exactly one equation in one unknown goes to the univariate solver. Every other shape is asked
  // as a linear system, so one equation in {x, y} is one too; whether the equations really are
  // linear isn't tested here.
  if (equations->size() == 1 && unknowns->size() == 1) {
    return ask(SolveRequest{solve::UnivariateEquation{equations->front(), unknowns->front()}});
  }
  return ask(SolveRequest{solve::LinearEquations{*std::move(equations), *std::move(unknowns)}});
}

// ---- Matrices

MatrixOperand store(Lowering& in, MatrixValue matrix) { return in.session.matrices().intern(std::move(matrix)); }

// The operation is fixed at compile time so that each instance fits the table as a function
// pointer. An argument that matrix_operand_from_form can't use declines the call.
template <MatrixOperation operation>
Request lower_matrix_function(Lowering& in, const WolframForm& call) {
  const auto operand = matrix_operand_from_form(in.session, call.items()[0]);
  if (!operand) return std::nullopt;
  return ask(LinearAlgebraRequest{.operation = operation, .operands = {*operand}});
}

// A flat list is added up, which is no question about a matrix, and a name may stand for one.
Request lower_trace(Lowering& in, const WolframForm& call) {
  if (call.items()[0].symbol() || is_vector_form(call.items()[0])) return std::nullopt;
  return lower_matrix_function<Tr>(in, call);
}

// Written out, or a name; nothing that has to be put together first.
template <MatrixOperation operation>
Request lower_transpose(Lowering& in, const WolframForm& call) {
  if (auto matrix = matrix_from_form(call.items()[0])) {
    return ask(LinearAlgebraRequest{.operation = operation, .operands = {store(in, *std::move(matrix))}});
  }
  const auto symbol = in.symbol(call.items()[0]);
  if (!symbol) return std::nullopt;
  return ask(LinearAlgebraRequest{.operation = operation, .operands = {*symbol}});
}

// Gives the bare request and not a finished question, because lower_dot has to look at the
// operands before it asks. The order of the operands is that of the arguments, which matters for
// products that don't commute.
std::optional<LinearAlgebraRequest> matrix_operation(Lowering& in, MatrixOperation operation, Items arguments) {
  const auto left = matrix_operand_from_form(in.session, arguments[0]);
  const auto right = matrix_operand_from_form(in.session, arguments[1]);
  if (!left || !right) return std::nullopt;
  return LinearAlgebraRequest{.operation = operation, .operands = {*left, *right}};
}

template <MatrixOperation operation>
Request lower_matrix_operation(Lowering& in, const WolframForm& call) {
  auto request = matrix_operation(in, operation, call.items());
  if (!request) return std::nullopt;
  return ask(*std::move(request));
}

// Both matrices are moved into the session's store, and the request keeps just the operands that
// come back. The left one is stored first and stays first in the request.
Request ask_of_pair(Lowering& in, MatrixOperation operation, MatrixPair matrices) {
  const MatrixOperand left = store(in, std::move(matrices.left));
  return ask(LinearAlgebraRequest{.operation = operation, .operands = {left, store(in, std::move(matrices.right))}});
}

// What the names stand for is only known when the request runs, so the product is also an ordinary operation.
Request lower_dot(Lowering& in, const WolframForm& call) {
  if (auto matrices = dot_matrices_from_forms(call.items()[0], call.items()[1])) {
    return ask_of_pair(in, Dot, *std::move(matrices));
  }
  auto request = matrix_operation(in, Dot, call.items());
  if (!request) return std::nullopt;
  const auto is_name = [](const MatrixOperand& operand) { return std::holds_alternative<SymbolId>(operand.value); };
  // Settled in its own statement because the next one moves the request away, and C++ doesn't fix
  // the order in which function arguments are evaluated. One name is enough: if a is kept as a
  // name in Dot[a, b], the whole call is also lowered as a term.
  const bool is_ordinary = std::ranges::any_of(request->used_operands(), is_name);
  return ask(*std::move(request), is_ordinary ? std::optional(in.term(call)) : std::nullopt);
}

// The two forms are rewritten as a pair of matrices whose matrix product is then asked for. Unlike
// lower_dot, there is no second attempt with single operands: without a pair the call is declined.
Request lower_tensor_product(Lowering& in, const WolframForm& call) {
  auto matrices = tensor_product_matrices_from_forms(call.items()[0], call.items()[1]);
  if (!matrices) return std::nullopt;
  return ask_of_pair(in, MatMul, *std::move(matrices));
}

// The first of the two sides becomes the row count and the second the column count. Both the
// operand and the sides must be readable, or the call is declined.
Request lower_array_reshape(Lowering& in, const WolframForm& call) {
  const auto operand = matrix_operand_from_form(in.session, call.items()[0]);
  const auto sides = array_reshape_dims(call.items()[1]);
  if (!operand || !sides) return std::nullopt;
  return ask(
      LinearAlgebraRequest{.operation = Reshape, .operands = {*operand}, .rows = sides->first, .cols = sides->second});
}

// The two tables are kept apart because question_heads lists this one alone. An entry added here
// also shows up there; one added to matrix_functions is known just to asks_domain and
// lower_domain_question.
constexpr std::pair<std::string_view, QuestionRule> questions[] = {
    {"D", {2, lower_derivative}},
    {"Limit", {2, lower_limit}},
    {"Integrate", {2, lower_integral}},
    {"Series", {2, lower_series}},
    {"Residue", {2, lower_residue}},
    {"Grad", {2, lower_gradient}},
    {"Div", {2, lower_vector_field<calculus::request::Divergence>}},
    {"Curl", {2, lower_vector_field<calculus::request::Curl>}},
    {"LaplaceTransform", {3, lower_transform<TransformKind::Laplace>}},
    {"FourierTransform", {3, lower_transform<TransformKind::Fourier>}},
    {"ZTransform", {3, lower_transform<TransformKind::Z>}},
    {"Solve", {2, lower_solve}},
};

// In terms these are functions of what their operands turn out to be.
constexpr std::pair<std::string_view, QuestionRule> matrix_functions[] = {
    {"Transpose", {1, lower_transpose<Transpose>}},
    {"ConjugateTranspose", {1, lower_transpose<ConjugateTranspose>}},
    {"TensorProduct", {2, lower_tensor_product}},
    {"MatrixRank", {1, lower_matrix_function<MatrixRank>}},
    {"Det", {1, lower_matrix_function<Det>}},
    {"RowReduce", {1, lower_matrix_function<RowReduce>}},
    {"LinearSolve", {2, lower_matrix_operation<LinearSolve>}},
    {"Inverse", {1, lower_matrix_function<Inverse>}},
    {"Tr", {1, lower_trace}},
    {"Eigenvalues", {1, lower_matrix_function<Eigenvalues>}},
    {"Eigenvectors", {1, lower_matrix_function<Eigenvectors>}},
    {"Dot", {2, lower_dot}},
    {"Cross", {2, lower_matrix_operation<Cross>}},
    {"NullSpace", {1, lower_matrix_function<NullSpace>}},
    {"Norm", {1, lower_matrix_function<Norm>}},
    {"LowerTriangularize", {1, lower_matrix_function<LowerTriangularize>}},
    {"UpperTriangularize", {1, lower_matrix_function<UpperTriangularize>}},
    {"KroneckerProduct", {2, lower_matrix_operation<KroneckerProduct>}},
    {"SymmetricMatrixQ", {1, lower_matrix_function<IsSymmetricMatrix>}},
    {"MatrixExp", {1, lower_matrix_function<MatrixExp>}},
    {"ArrayReshape", {2, lower_array_reshape}},
};

// Built on first use and shared from then on. The keys are views of string literals, so they stay
// valid for the whole run. Inserting keeps an entry that is already there: a head in both tables
// would keep its rule from questions.
const std::unordered_map<std::string_view, QuestionRule>& question_rules() {
  static const std::unordered_map<std::string_view, QuestionRule> question_rules = [] {
    std::unordered_map<std::string_view, QuestionRule> all(std::begin(questions), std::end(questions));
    all.insert(std::begin(matrix_functions), std::end(matrix_functions));
    return all;
  }();
  return question_rules;
}

}  // namespace

// Matrix heads are left out, so Det is missing from this list although asks_domain("Det") is true.
// The order is that of the table.
std::vector<std::string_view> question_heads() {
  std::vector<std::string_view> heads;
  for (const auto& [head, rule] : questions) heads.push_back(head);
  return heads;
}

// Looks at the head alone. D with three arguments passes here and is still declined by
// lower_domain_question, so a true answer doesn't promise a request.
bool asks_domain(std::string_view head) { return question_rules().contains(head); }

// The head must be a symbol, since it is dereferenced without a test. An unknown head, a wrong
// argument count and arguments that the rule can't use all give the same empty result: D[f, x, y]
// has 3 items where its rule wants 2.
std::optional<MorvexRequest> lower_domain_question(Lowering& in, const WolframForm& call) {
  const auto rule = question_rules().find(*call.head()->symbol());
  if (rule == question_rules().end() || call.items().size() != rule->second.arguments) return std::nullopt;
  return rule->second.lower(in, call);
}

}  // namespace zun_dialect_mathematica
