// Control forms that take more than one step: short-circuit logic, loops and functions.
#pragma once

#include <optional>
#include <string>

#include "dialects/zun-dialect-matlab/src/lower/lowering.hpp"

namespace zun_dialect_matlab {

// Of an "And" or an "Or".
InnerRequest lower_short_circuit(Lowering& in, const MatlabForm& call);

MorvexRequest lower_while(Lowering& in, const MatlabForm& condition, const MatlabForm& body, Answer answer);
MorvexRequest lower_for(Lowering& in, const std::string& variable, const MatlabForm& values, const MatlabForm& body,
                        Answer answer);

// What stands behind the word `function`. All of its forms are names.
struct Signature {
  std::string name;
  Forms parameters, outputs;
};
std::optional<Signature> signature_from_form(const MatlabForm& header);

// Gives the session the function.
void lower_matlab_function_def(Input& input, const Signature& signature, const MatlabForm& body);

}  // namespace zun_dialect_matlab
