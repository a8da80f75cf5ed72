// Matrix functions inside an expression: Inverse[Transpose[m]], Map[Tr, {a, b}].
//
// A call that is the whole input is a question to the domain of linear algebra. Anywhere else it is an operation like
// others: it answers when its operands are lists of numbers, and stays as it is when they aren't or when the domain
// refuses.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class ExecutionHost;
class Session;

bool is_matrix_head(const Session& session, ExtensionOperatorId head);
// The operator with a name that a user may give to a function. It is meant where the user has none.
std::optional<SemanticOperator> matrix_operator(const Session& session, ExtensionOperatorId head);
// None: the head isn't that of a matrix function, or there is no answer.
Maybe<HostOutcome> apply_matrix_head(ExecutionHost& host, ExtensionOperatorId head, Terms arguments);

// What the domain answers about stored matrices; none when it refuses.
Maybe<linear_algebra::LinearAlgebraValue> answer_about_matrices(Session& session,
                                                                const linear_algebra::LinearAlgebraRequest& request);
// The same as an outcome. A product with a flat factor is flat itself.
Maybe<HostOutcome> matrix_outcome(ExecutionHost& host, const linear_algebra::LinearAlgebraRequest& request,
                                  bool has_flat_factor = false);

// True for a matrix without machine numbers.
bool all_machine_entries(const linear_algebra::MatrixValue& matrix, bool (*test)(double));
// Not a list of rows.
bool is_flat_list(const Session& session, TermId list);

}  // namespace morvex_engine
