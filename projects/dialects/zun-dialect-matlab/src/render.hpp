// Terms and forms as MATLAB text.
#pragma once

#include <string>

#include "dialects/zun-dialect-matlab/src/form.hpp"
#include "morvex-types/src/ids.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_matlab {

std::string render_matlab(const morvex_engine::Session& session, morvex_types::TermId term);
std::string render_matlab_form(const MatlabForm& form);

}  // namespace zun_dialect_matlab
