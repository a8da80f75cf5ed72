// Forms to what the engine takes. Both modes of MATLAB are set in the session by the caller.
#pragma once

#include "dialects/zun-dialect-matlab/src/form.hpp"
#include "morvex-engine/src/api/request.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_matlab {

// The request that a typed form stands for.
morvex_engine::MorvexRequest lower_request(morvex_engine::Session& session, const MatlabForm& form);
// The form as a term of the session.
morvex_engine::TermId form_to_term(morvex_engine::Session& session, const MatlabForm& form);

}  // namespace zun_dialect_matlab
