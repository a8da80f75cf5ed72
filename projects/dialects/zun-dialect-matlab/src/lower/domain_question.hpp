// Calls that a mathematical domain answers: derivatives, integrals and functions of matrices.
#pragma once

#include <optional>
#include <string_view>

#include "dialects/zun-dialect-matlab/src/lower/lowering.hpp"

namespace zun_dialect_matlab {

// diff(f, x, ...) or int(f, x, ...) with a name in the second place.
bool is_calculus_call(const MatlabForm& call);
// Whether that name stands for a value, as in diff(v, n).
bool is_about_a_value(const Names& names, const MatlabForm& call);
bool is_calculus_question(const Names& names, const MatlabForm& call);
InnerRequest lower_calculus_question(Lowering& in, const MatlabForm& call);

// The head under which the engine knows a function of matrices. Other heads stay as they are.
std::string_view matrix_head_in_terms(std::string_view head);
// The question that a statement asks when its operands are literals or names. Whether the names stand for matrices is
// only known when it runs; if they don't, `ordinary` is evaluated.
std::optional<MorvexRequest> lower_matrix_question(Lowering& in, const MatlabForm& call, TermId ordinary);

}  // namespace zun_dialect_matlab
