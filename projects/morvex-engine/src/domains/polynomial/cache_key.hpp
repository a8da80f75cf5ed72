// Under what a polynomial request's outcome is remembered: the content of its operands and not their references, so
// equal questions meet however they were put.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "morvex-engine/src/domains/polynomial/object.hpp"
#include "morvex-engine/src/domains/polynomial/request.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine::polynomial {

enum class PolynomialCacheOperation : uint8_t {
  Normalize,
  Add,
  Mul,
  Groebner,
  GroebnerF4,
  Eliminate,
  ResumeGroebner,
  ResumeGroebnerF4,
  ModularImage,
  ReconstructModular,
  CrtCombineModular,
};
std::string_view as_str(PolynomialCacheOperation operation);  // "groebner_f4"

struct PolynomialCacheKey {
  std::vector<uint64_t> input_fingerprints = {};  // sorted where the order of the operands doesn't matter
  uint64_t ring_fingerprint = 0;
  uint64_t limits_fingerprint = 0;  // of the other parameters
  PolynomialCacheOperation operation = PolynomialCacheOperation::Normalize;
  PolynomialRequest parameters = {};  // the request with blank operands: different ones can share a fingerprint
  // No part of the key's identity: the ring, and the operands' fingerprints as the request had them.
  RingId ring = {};
  std::vector<uint64_t> request_order = {};

  bool operator==(const PolynomialCacheKey& other) const {
    return operation == other.operation && ring_fingerprint == other.ring_fingerprint &&
           limits_fingerprint == other.limits_fingerprint && input_fingerprints == other.input_fingerprints &&
           parameters == other.parameters;
  }
};

// Stands for the key in the claim graph. The same in every run.
uint64_t request_fingerprint(const PolynomialCacheKey& key);

uint64_t limits_fingerprint(uint32_t step_limit, uint32_t basis_limit);

// Divisions, common divisors and factorisations have no key.
bool is_cacheable(const PolynomialRequest& request);
// Operands stand in it with the fingerprints of their entries, so it holds for this store only.
Result<PolynomialCacheKey> cache_key_for_request(const PolynomialRequest& request, const RingTable& rings,
                                                 const PolynomialObjectStore& store);

}  // namespace morvex_engine::polynomial
