// What the polynomial provider answers. Answers never change; whoever keeps one shares it.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/algebra/property.hpp"
#include "morvex-engine/src/domains/polynomial/object.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-numeric/src/value/modular.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine::polynomial {

struct UnivariateDivisionValue {
  CanonicalPolynomial quotient, remainder;
  bool operator==(const UnivariateDivisionValue&) const = default;
};

struct PolynomialFactorComponent {
  CanonicalPolynomial polynomial;
  uint32_t multiplicity = 1;
  uint8_t certainty = 0;  // 0: certainly a factor that can't be split; 1: probably; else: may still split
  bool operator==(const PolynomialFactorComponent&) const = default;
};

enum class PolynomialFactorizationCompleteness : uint8_t { Complete, Probable, Partial, ResourceLimited };
std::string_view as_str(PolynomialFactorizationCompleteness completeness);  // "ResourceLimited"

struct PolynomialFactorization {
  morvex_numeric::NumericValue unit;
  std::vector<PolynomialFactorComponent> components;
  CanonicalPolynomial residual;  // what wasn't factored
  RingId ring;
  bool degree_limited = false, round_limited = false, has_residual = false;

  PolynomialFactorizationCompleteness completeness() const;
  bool operator==(const PolynomialFactorization&) const = default;
};

enum class GroebnerAlgorithm : uint8_t { Buchberger, F4 };
enum class GroebnerStatus : uint8_t { Complete, StepLimited, BasisLimited };

// What a computation of a Groebner basis says about itself.
struct GroebnerCertificate {
  std::optional<uint64_t> elimination_count;  // polynomials of the elimination ideal, when that was asked
  algebra::PropertyState<std::monostate> property_state;
  uint64_t input_generator_count = 0;
  uint64_t basis_length = 0;
  RingId ring;
  uint32_t step_count = 0;  // over all resumptions
  GroebnerAlgorithm algorithm = GroebnerAlgorithm::Buchberger;
  bool verified = false;

  // Says that the independent verifier has passed the basis; `verified` stays as it is.
  void mark_verified();
  bool is_verified() const;  // by flag and by state
  bool operator==(const GroebnerCertificate&) const = default;
};

// Where a computation stands: all that is needed to go on with it.
struct GroebnerFrontier {
  GroebnerCertificate certificate;
  std::vector<CanonicalPolynomial> basis;
  std::vector<std::pair<uint64_t, uint64_t>> pending_pairs;  // of positions in the basis; none when complete
  std::optional<CanonicalPolynomial> insertion;              // the element that had no place in the basis
  std::optional<std::vector<uint32_t>> sugars;               // of a stopped F4, one for each element
  std::optional<uint32_t> insertion_sugar;
  RingId ring;
  bool operator==(const GroebnerFrontier&) const = default;
};

struct GroebnerVerification {
  RingId ring;
  uint32_t pairs_checked = 0;
  bool passed = false;
  bool operator==(const GroebnerVerification&) const = default;
};

// What the routines in groebner/ return.
struct GroebnerComputation : GroebnerFrontier {
  GroebnerStatus status = GroebnerStatus::Complete;
  std::optional<GroebnerVerification> verification;  // of a complete basis
};

struct GroebnerBasisValue : GroebnerFrontier {
  GroebnerStatus status = GroebnerStatus::Complete;

  static GroebnerBasisValue from_computation(GroebnerComputation computation) {
    const GroebnerStatus status = computation.status;
    return {std::move(computation), status};
  }
  bool is_proven() const { return status == GroebnerStatus::Complete && certificate.is_verified(); }
  bool operator==(const GroebnerBasisValue&) const = default;
};

struct ModularImage {
  CanonicalPolynomial polynomial;
  morvex_numeric::Modulus modulus;  // a prime
  RingId source_ring, target_ring;
  bool vanished = false;  // nothing is left of a polynomial that had terms
  bool operator==(const ModularImage&) const = default;
};

struct Placeholder {
  bool operator==(const Placeholder&) const = default;
};

struct PolynomialDomainValue {
  std::variant<CanonicalPolynomial, UnivariateDivisionValue, PolynomialFactorization, GroebnerBasisValue, ModularImage,
               Placeholder>
      value;

  uint64_t hash() const;  // equal values have the same
  bool operator==(const PolynomialDomainValue&) const = default;
};

struct PolynomialResult : Result<PolynomialDomainValue> {
  using Result::Result;
};

}  // namespace morvex_engine::polynomial
