// The places of a question to a domain that hold terms or names.
//
// Only calculus, solving and linear algebra are known here; the other domains are asked with values that mention no
// names.
#pragma once

#include <functional>

#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/domains/linear_algebra/operand.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine::execution::compiler {

using linear_algebra::MatrixOperand;

struct QuestionPlaces {
  std::function<TermId(TermId)> term;
  std::function<SymbolId(SymbolId)> name;  // only a symbol can stand here
  std::function<MatrixOperand(const MatrixOperand&)> matrix;
};

// The request with what is answered at each of its places.
DomainRequest rebuild(const DomainRequest& request, const QuestionPlaces& places);

}  // namespace morvex_engine::execution::compiler
