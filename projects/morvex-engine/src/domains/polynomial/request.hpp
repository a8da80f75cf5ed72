// PolynomialRequest: one operation on polynomials of the session's store.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/polynomial/object.hpp"

namespace morvex_engine::polynomial {

// What is asked, kind by kind.
namespace request {

struct Normalize {
  PolynomialRef polynomial;
  bool operator==(const Normalize&) const = default;
};
struct Add {
  PolynomialRef lhs, rhs;
  bool operator==(const Add&) const = default;
};
struct Mul {
  PolynomialRef lhs, rhs;
  bool operator==(const Mul&) const = default;
};
struct Div {
  PolynomialRef lhs, rhs;
  uint8_t mode = 0;  // which kind of division, for those who divide
  bool operator==(const Div&) const = default;
};
struct Gcd {
  PolynomialRef lhs, rhs;
  bool operator==(const Gcd&) const = default;
};
struct Factor {
  PolynomialRef polynomial;
  uint32_t max_degree = 0, max_rounds = 0;
  bool operator==(const Factor&) const = default;
};

struct Generators {
  std::vector<PolynomialRef> generators;
  uint32_t step_limit = 0, basis_limit = 0;
  bool operator==(const Generators&) const = default;
};
struct Groebner : Generators {
  bool operator==(const Groebner&) const = default;
};
struct GroebnerF4 : Generators {
  bool operator==(const GroebnerF4&) const = default;
};
struct Eliminate : Generators {
  bool operator==(const Eliminate&) const = default;
};

// The state in which an earlier computation stopped.
struct ResumeGroebner {
  std::vector<PolynomialRef> basis;
  std::optional<PolynomialRef> insertion;                    // the element that had no place in the basis
  std::vector<std::pair<uint64_t, uint64_t>> pending_pairs;  // of positions in the basis
  uint32_t step_limit = 0, basis_limit = 0;
  uint64_t input_generator_count = 0;
  uint32_t step_count = 0;
  bool operator==(const ResumeGroebner&) const = default;
};
struct ResumeGroebnerF4 : ResumeGroebner {
  std::optional<std::vector<uint32_t>> sugars;
  std::optional<uint32_t> insertion_sugar;
  bool operator==(const ResumeGroebnerF4&) const = default;
};

struct ModularImage {
  PolynomialRef polynomial;
  RingId target_ring;
  bool operator==(const ModularImage&) const = default;
};
struct ReconstructModular {
  PolynomialRef polynomial;
  RingId target_ring;
  bool operator==(const ReconstructModular&) const = default;
};
struct CrtCombineModular {
  std::vector<PolynomialRef> images;
  RingId integer_ring, target_ring;
  bool operator==(const CrtCombineModular&) const = default;
};

}  // namespace request

struct PolynomialRequest {
  std::variant<request::Normalize, request::Add, request::Mul, request::Div, request::Gcd, request::Factor,
               request::Groebner, request::GroebnerF4, request::Eliminate, request::ResumeGroebner,
               request::ResumeGroebnerF4, request::ModularImage, request::ReconstructModular,
               request::CrtCombineModular>
      value;
  bool operator==(const PolynomialRequest&) const = default;
};

// Shows `visit` every reference that the request names, in order; in a request that is still being built they can
// be replaced.
template <class Request, class Visit>
void visit_refs(Request& request, Visit visit) {
  std::visit(
      [&](auto& question) {
        if constexpr (requires { question.polynomial; }) visit(question.polynomial);
        if constexpr (requires { question.lhs; }) visit(question.lhs), visit(question.rhs);
        if constexpr (requires { question.generators; })
          for (auto& ref : question.generators) visit(ref);
        if constexpr (requires { question.images; })
          for (auto& ref : question.images) visit(ref);
        if constexpr (requires { question.basis; }) {
          for (auto& ref : question.basis) visit(ref);
          if (question.insertion) visit(*question.insertion);
        }
      },
      request.value);
}

std::vector<PolynomialRef> refs_from_request(const PolynomialRequest& request);

}  // namespace morvex_engine::polynomial
