// What the calculus provider answers.
#pragma once

#include <cstdint>
#include <optional>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/calculus/series.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-types/src/assumption.hpp"

namespace morvex_engine::calculus {

// Where in the plane of its variable a transform holds.
struct RegionOfConvergence {
  std::optional<TermId> condition;
  bool known = false;
  bool operator==(const RegionOfConvergence&) const = default;
};

struct DifferentialSolution {
  std::optional<TermId> residual;
  SymbolId function;  // the unknown function y
  SymbolId variable;  // its variable x
  TermId solution;
  bool operator==(const DifferentialSolution&) const = default;
};

namespace value {

using Rows = std::vector<std::vector<TermId>>;

struct Gradient {
  std::vector<SymbolId> variables;
  std::vector<TermId> components;
  TermId function;
  bool operator==(const Gradient&) const = default;
};
struct Jacobian {
  std::vector<TermId> functions;
  std::vector<SymbolId> variables;
  Rows rows;
  bool operator==(const Jacobian&) const = default;
};
struct Hessian {
  std::vector<SymbolId> variables;
  Rows rows;
  TermId function;
  bool operator==(const Hessian&) const = default;
};
struct Divergence {
  std::vector<TermId> components;
  std::vector<SymbolId> variables;
  TermId divergence;
  bool operator==(const Divergence&) const = default;
};
struct Curl {
  std::vector<TermId> components;
  std::vector<SymbolId> variables;
  std::vector<TermId> curl;
  bool operator==(const Curl&) const = default;
};
struct Residue {
  TermId function;
  SymbolId variable;
  TermId point;
  TermId residue;
  uint32_t order = 0;  // of the pole; 0 where there is none
  bool operator==(const Residue&) const = default;
};
struct Transform {
  RegionOfConvergence region;
  TermId term;
  SymbolId from;
  SymbolId to;
  TransformKind kind = TransformKind::Laplace;
  bool operator==(const Transform&) const = default;
};

}  // namespace value

struct CalculusValue {
  std::variant<TermId, SeriesRef, value::Gradient, value::Jacobian, value::Hessian, value::Divergence, value::Curl,
               value::Residue, DifferentialSolution, value::Transform>
      value;
  bool operator==(const CalculusValue&) const = default;
};

// A value, a value that holds under conditions, or a failure with an echo of the request beside it.
template <class T>
struct CalculusResult {
  T value;  // the echo, when there is a failure
  std::vector<morvex_types::Condition> conditions = {};
  std::optional<Diagnostic> failure = std::nullopt;

  bool is_unconditional() const { return !failure && conditions.empty(); }
  bool operator==(const CalculusResult&) const = default;
};

}  // namespace morvex_engine::calculus
