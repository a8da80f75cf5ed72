// Subscripts, read and assigned to.
#pragma once

#include <optional>

#include "dialects/zun-dialect-matlab/src/lower/lowering.hpp"

namespace zun_dialect_matlab {

struct Subscript {
  MatlabForm object;
  Forms positions;
};

// Nothing for a call of a function, and for any other form.
std::optional<Subscript> subscript_of(const Names& names, const MatlabForm& form);

InnerRequest lower_subscript(Lowering& in, const Subscript& subscript);
// The object is a name, and there is a position.
MorvexRequest lower_store(Lowering& in, const Subscript& target, const MatlabForm& value);

}  // namespace zun_dialect_matlab
