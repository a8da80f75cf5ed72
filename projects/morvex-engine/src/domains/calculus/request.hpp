// CalculusRequest: a question to the calculus provider, of one of fifteen kinds, with its assumptions.
//
// Built by a dialect and not changed afterwards. Terms and variables belong to the session that is asked.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <variant>
#include <vector>

#include "morvex-engine/src/names.hpp"
#include "morvex-types/src/assumption.hpp"

namespace morvex_engine::calculus {

struct FinitePoint {
  TermId term;
  bool operator==(const FinitePoint&) const = default;
};
struct PositiveInfinity {
  bool operator==(const PositiveInfinity&) const = default;
};
struct NegativeInfinity {
  bool operator==(const NegativeInfinity&) const = default;
};
using LimitPoint = std::variant<FinitePoint, PositiveInfinity, NegativeInfinity>;

enum class LimitDirection : uint8_t { TwoSided, FromBelow, FromAbove };
enum class TransformKind : uint8_t { Laplace, Fourier, Z };

struct CalculusAssumptions {
  std::vector<morvex_types::Condition> conditions;  // `resolved` has no meaning here
  std::optional<uint32_t> tag;                      // hashed into the identity of a request, read by nothing else
  bool operator==(const CalculusAssumptions&) const = default;
};

// What is asked, kind by kind.
namespace request {

struct Derivative {
  TermId term;
  SymbolId variable;
  std::optional<uint32_t> order;
  bool operator==(const Derivative&) const = default;
};
struct Limit {
  TermId term;
  SymbolId variable;
  LimitPoint point;
  LimitDirection direction = LimitDirection::TwoSided;
  bool operator==(const Limit&) const = default;
};
struct Integral {
  TermId term;
  SymbolId variable;
  bool operator==(const Integral&) const = default;
};
struct DefiniteIntegral {
  TermId term;
  SymbolId variable;
  TermId lower;
  TermId upper;
  bool operator==(const DefiniteIntegral&) const = default;
};
struct Taylor {
  TermId term;
  SymbolId variable;
  TermId point;
  uint32_t order = 0;
  bool operator==(const Taylor&) const = default;
};
struct Laurent {
  TermId term;
  SymbolId variable;
  TermId point;
  uint32_t order = 0;
  bool operator==(const Laurent&) const = default;
};
struct Asymptotic {  // around plus infinity
  TermId term;
  SymbolId variable;
  uint32_t order = 0;
  bool operator==(const Asymptotic&) const = default;
};
struct Residue {
  TermId term;
  SymbolId variable;
  TermId point;
  bool operator==(const Residue&) const = default;
};
struct Gradient {
  TermId term;
  std::vector<SymbolId> variables;
  bool operator==(const Gradient&) const = default;
};
struct Jacobian {
  std::vector<TermId> terms;
  std::vector<SymbolId> variables;
  bool operator==(const Jacobian&) const = default;
};
struct Hessian {
  TermId term;
  std::vector<SymbolId> variables;
  bool operator==(const Hessian&) const = default;
};
struct Divergence {
  std::vector<TermId> components;
  std::vector<SymbolId> variables;
  bool operator==(const Divergence&) const = default;
};
struct Curl {
  std::vector<TermId> components;
  std::vector<SymbolId> variables;
  bool operator==(const Curl&) const = default;
};
struct DSolve {
  TermId equation;
  SymbolId function;                                 // the unknown function y
  SymbolId variable;                                 // its variable x
  std::optional<std::pair<TermId, TermId>> initial;  // x0 and y(x0)
  bool operator==(const DSolve&) const = default;
};
struct Transform {
  TransformKind kind = TransformKind::Laplace;
  TermId term;
  SymbolId from;
  SymbolId to;
  bool operator==(const Transform&) const = default;
};

}  // namespace request

// The alternatives of a request, by their index.
enum class CalculusKind : uint8_t {
  Derivative,
  Limit,
  Integral,
  DefiniteIntegral,
  Taylor,
  Laurent,
  Asymptotic,
  Residue,
  Gradient,
  Jacobian,
  Hessian,
  Divergence,
  Curl,
  DSolve,
  Transform,
};
constexpr bool is_series(CalculusKind kind) { return kind >= CalculusKind::Taylor && kind <= CalculusKind::Asymptotic; }

struct CalculusRequest {
  std::variant<request::Derivative, request::Limit, request::Integral, request::DefiniteIntegral, request::Taylor,
               request::Laurent, request::Asymptotic, request::Residue, request::Gradient, request::Jacobian,
               request::Hessian, request::Divergence, request::Curl, request::DSolve, request::Transform>
      value;
  CalculusAssumptions assumptions;

  CalculusKind kind() const { return CalculusKind{static_cast<uint8_t>(value.index())}; }
  // What is differentiated, integrated or expanded, and in which variable. None for every other kind.
  std::optional<std::pair<TermId, SymbolId>> subject() const;
  bool operator==(const CalculusRequest&) const = default;
};

}  // namespace morvex_engine::calculus
