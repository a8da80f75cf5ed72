// Terms and forms as MATLAB text.
#pragma once

#include <string>

#include "dialects/zun-dialect-matlab/src/form.hpp"
#include "morvex-types/src/ids.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_matlab {

// Both throw std::bad_alloc for more than max_form_parts, before anything is written. Embedded requests are written
// out.
std::string render_matlab(morvex_engine::Session& session, morvex_types::TermId term);
// An expression that was parsed reads back as an equal form, save for machine numbers that look whole.
std::string render_matlab_form(const MatlabForm& form);

}  // namespace zun_dialect_matlab
