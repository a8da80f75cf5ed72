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

}  // namespace zun_dialect_matlab
