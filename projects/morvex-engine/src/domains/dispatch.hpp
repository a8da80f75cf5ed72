// The envelopes in which a question reaches a mathematical domain and its answer comes back.
//
// The n-th alternative of a request is always answered by the n-th of a result. Requests don't change once built, so
// a copy of an envelope shares its payload. The payload types are only declared here: whoever makes or reads one
// includes the header of that domain, and `std::make_shared` must stand where the type is complete.
#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <string_view>
#include <variant>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

namespace calculus {
struct CalculusRequest;
struct CalculusValue;
template <class T>
struct CalculusResult;
}  // namespace calculus
namespace number_theory {
struct NumberTheoryRequest;
struct NumberTheoryResult;
}  // namespace number_theory
namespace polynomial {
struct PolynomialRequest;
struct PolynomialResult;
}  // namespace polynomial
namespace group {
struct GroupRequest;
struct GroupResult;
}  // namespace group
namespace field {
struct FieldRequest;
struct FieldResult;
}  // namespace field
namespace galois {
struct GaloisRequest;
struct GaloisResult;
}  // namespace galois
namespace graph_theory {
struct GraphTheoryRequest;
struct GraphTheoryResult;
}  // namespace graph_theory
namespace linear_algebra {
struct LinearAlgebraRequest;
struct LinearAlgebraResult;
}  // namespace linear_algebra
namespace optimization {
struct OptimizationRequest;
struct OptimizationResult;
}  // namespace optimization
namespace solve {
struct SolveRequest;
struct SolveOutcome;
}  // namespace solve

// The alternatives of both envelopes, by their index.
enum class Domain : size_t {
  Calculus,
  NumberTheory,
  Polynomial,
  Group,
  Field,
  Galois,
  GraphTheory,
  LinearAlgebra,
  Optimization,
  Solve,
};

struct DomainRequest {
  std::variant<std::shared_ptr<const calculus::CalculusRequest>,
               std::shared_ptr<const number_theory::NumberTheoryRequest>,
               std::shared_ptr<const polynomial::PolynomialRequest>, std::shared_ptr<const group::GroupRequest>,
               std::shared_ptr<const field::FieldRequest>, std::shared_ptr<const galois::GaloisRequest>,
               std::shared_ptr<const graph_theory::GraphTheoryRequest>,
               std::shared_ptr<const linear_algebra::LinearAlgebraRequest>,
               std::shared_ptr<const optimization::OptimizationRequest>, std::shared_ptr<const solve::SolveRequest>>
      value;

  Domain domain() const { return Domain{value.index()}; }
};

struct DomainResult {
  std::variant<
      std::shared_ptr<const calculus::CalculusResult<calculus::CalculusValue>>,
      std::shared_ptr<const number_theory::NumberTheoryResult>, std::shared_ptr<const polynomial::PolynomialResult>,
      std::shared_ptr<const group::GroupResult>, std::shared_ptr<const field::FieldResult>,
      std::shared_ptr<const galois::GaloisResult>, std::shared_ptr<const graph_theory::GraphTheoryResult>,
      std::shared_ptr<linear_algebra::LinearAlgebraResult>,  // the record of an answer writes its matrix reference here
      std::shared_ptr<const optimization::OptimizationResult>, std::shared_ptr<const solve::SolveOutcome>>
      value;

  Domain domain() const { return Domain{value.index()}; }
};

// A domain request as a dialect asks it and a session keeps it.
struct DomainQuestion {
  DomainRequest request;
  std::optional<TermId> ordinary = std::nullopt;  // what would be evaluated if no domain were asked
  bool fits = true;  // false: an argument of a called rule has no place in the request, and `ordinary` counts
  bool asks_about_argument = false;  // a name that it is about came through a parameter
  bool reads_argument = false;       // so did a part of what is differentiated, integrated or the like
};

}  // namespace morvex_engine
