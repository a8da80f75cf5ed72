// Forms to what the engine takes. Both modes of MATLAB are set in the session by the caller. Nothing here evaluates
// anything, and nothing fails but for memory or stack, which throws.
#pragma once

#include "dialects/zun-dialect-matlab/src/form.hpp"
#include "morvex-engine/src/api/request.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_matlab {

// The request that a typed form stands for. It goes by the variables that the session has now, and the functions that
// the form defines are the session's from here on.
morvex_engine::MorvexRequest lower_request(morvex_engine::Session& session, const MatlabForm& form);
// The form as a term that shows it, and isn't meant to be evaluated. Only the arguments of a plot are.
morvex_engine::TermId form_to_term(morvex_engine::Session& session, const MatlabForm& form);

// A whole input as the argument of a call, where it stands for its answer. A statement by itself is none there.
MatlabForm as_argument(const MatlabForm& input);
// A request about a value that was computed before. A value is final: after x = x + 1, the x in it isn't the variable.
morvex_engine::MorvexRequest without_variables(morvex_engine::Session& session, morvex_engine::TermId value,
                                               morvex_engine::MorvexRequest request);

}  // namespace zun_dialect_matlab
