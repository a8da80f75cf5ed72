/*
 * Builds the key under which a polynomial request's outcome is remembered. The request is visited
 * by type: KeyBuilder takes the types it has an overload for, and the others are refused. Operands
 * are first looked up in the store, then their fingerprints, the ring's fingerprint and a digest
 * of the remaining parameters are put together. Where operand order doesn't matter, the
 * fingerprints are sorted last. The request itself, with its operands blanked, completes the key.
 */
#include "morvex-engine/src/domains/polynomial/cache_key.hpp"

#include <algorithm>
#include <array>

#include "base/src/hash.hpp"
#include "morvex-engine/src/domains/polynomial/fingerprint.hpp"

namespace morvex_engine::polynomial {
namespace {

using Operation = PolynomialCacheOperation;
using Key = Result<PolynomialCacheKey>;

Diagnostic ring_mismatch() { return refusal(DiagnosticCode::DomainMismatch, "cache_key_ring_mismatch"); }

// For operands that are a set with repetitions.
Key in_any_order(Key key) {
  // `request_order` isn't sorted along, so it still tells how the operands were asked. A refusal
  // passes through unchanged.
  if (key) std::ranges::sort(key->input_fingerprints);
  return key;
}

// The number of pairs goes in before the pairs, so that lists of different lengths can't run into
// the fields after them. Of the insertion only its presence counts here.
uint64_t resume_digest(const request::ResumeGroebner& asked) {
  SipHash13 hash;
  hash.u32(asked.step_limit).u32(asked.basis_limit).u64(asked.input_generator_count).u32(asked.step_count);
  hash.u64(asked.pending_pairs.size());
  for (const auto& [first, second] : asked.pending_pairs) hash.u64(first).u64(second);
  return hash.u8(asked.insertion.has_value()).finish();
}

uint64_t f4_digest(const request::ResumeGroebnerF4& asked) {
  SipHash13 hash;
  // A missing list and an empty one both go in as size 0, so the digest alone doesn't tell them
  // apart.
  hash.u64(resume_digest(asked)).u64(asked.sugars ? asked.sugars->size() : 0);
  if (asked.sugars) {
    for (uint32_t sugar : *asked.sugars) hash.u32(sugar);
  }
  // The flag keeps a missing sugar apart from a sugar of 0.
  hash.u64(asked.insertion_sugar.has_value());
  if (asked.insertion_sugar) hash.u32(*asked.insertion_sugar);
  return hash.finish();
}

// The overloads of the call operator decide what is cacheable. A request type derived from one
// listed here, as ResumeGroebnerF4 is from ResumeGroebner, would silently use its base's overload
// if it had none of its own, and so get the wrong operation and digest.
struct KeyBuilder {
  const RingTable& rings;
  std::vector<const PolynomialObjectEntry*> operands;  // all that the request names, in order

  Key operator()(const request::Normalize&) const { return one_ring_key(Operation::Normalize, 0); }
  // The operands keep their order, so a + b and b + a have different keys.
  Key operator()(const request::Add&) const { return two_input_key(Operation::Add); }
  Key operator()(const request::Mul&) const { return two_input_key(Operation::Mul); }
  Key operator()(const request::Groebner& asked) const { return many_input_key(Operation::Groebner, asked); }
  Key operator()(const request::GroebnerF4& asked) const { return many_input_key(Operation::GroebnerF4, asked); }
  Key operator()(const request::Eliminate& asked) const { return many_input_key(Operation::Eliminate, asked); }
  Key operator()(const request::ResumeGroebner& asked) const {
    return resume_groebner_key(Operation::ResumeGroebner, asked, resume_digest(asked));
  }
  Key operator()(const request::ResumeGroebnerF4& asked) const {
    return resume_groebner_key(Operation::ResumeGroebnerF4, asked, f4_digest(asked));
  }
  // The key's ring is that of the operands. The target ring only enters through the digest, which
  // keeps images of one polynomial in different rings apart.
  Key operator()(const request::ModularImage& asked) const {
    const uint64_t target = TRY(named_ring(asked.target_ring, "cache_key_unknown_image_ring"));
    return one_ring_key(Operation::ModularImage, SipHash13().u64(target).finish());
  }
  Key operator()(const request::ReconstructModular& asked) const {
    const uint64_t target = TRY(named_ring(asked.target_ring, "cache_key_unknown_target_ring"));
    return one_ring_key(Operation::ReconstructModular, SipHash13().u64(target).finish());
  }
  // The images may lie in different rings, so this doesn't go through `one_ring_key`. The key
  // takes the integer ring as its own, and the rings of the images go into the digest.
  Key operator()(const request::CrtCombineModular& asked) const {
    if (operands.size() < 2) return refusal(DiagnosticCode::DomainError, "cache_key_crt_combine_too_few_images");
    SipHash13 digest;
    digest.u64(TRY(named_ring(asked.integer_ring, "cache_key_unknown_integer_ring")));
    digest.u64(TRY(named_ring(asked.target_ring, "cache_key_unknown_target_ring")));
    for (const auto* image : operands) digest.u64(TRY(ring_fingerprint_for(image->polynomial.ring, rings)));
    return in_any_order(key_in(asked.integer_ring, Operation::CrtCombineModular, digest.finish()));
  }

  Result<uint64_t> named_ring(RingId ring, std::string_view when_unknown) const {
    if (const RingDescriptor* descriptor = rings.get(ring)) return descriptor->fingerprint;
    return refusal(DiagnosticCode::UnsupportedOperation, when_unknown);
  }

  Key key_in(RingId ring, Operation operation, uint64_t limits) const {
    std::vector<uint64_t> fingerprints;
    fingerprints.reserve(operands.size());
    for (const auto* operand : operands) fingerprints.push_back(operand->fingerprint);
    const uint64_t ring_fingerprint = TRY(ring_fingerprint_for(ring, rings));
    // Braces evaluate from left to right: the list is copied into `input_fingerprints` before the
    // last member moves it away.
    return PolynomialCacheKey{fingerprints, ring_fingerprint, limits, operation, {}, ring, std::move(fingerprints)};
  }
  // There is an operand.
  Key one_ring_key(Operation operation, uint64_t limits) const {
    // The first operand sets the ring, and the others must share it. `front` needs a list that
    // isn't empty, which the callers for generators and resumed bases check first.
    PolynomialCacheKey key = TRY(key_in(operands.front()->polynomial.ring, operation, limits));
    const auto is_foreign = [&](const auto* operand) { return operand->polynomial.ring != key.ring; };
    if (std::ranges::any_of(operands, is_foreign)) return ring_mismatch();
    return key;
  }
  Key two_input_key(Operation operation) const {
    const RingId ring = operands[0]->polynomial.ring;
    if (operands[1]->polynomial.ring != ring) return ring_mismatch();
    return key_in(ring, operation, 0);
  }
  Key many_input_key(Operation operation, const request::Generators& asked) const {
    if (operands.empty()) return refusal(DiagnosticCode::DomainError, "cache_key_empty_generators");
    // Generators count as a set with repetitions: f, g and g, f share a key, but f, f, g has
    // another.
    return in_any_order(one_ring_key(operation, limits_fingerprint(asked.step_limit, asked.basis_limit)));
  }
  // The operands aren't sorted here, unlike the generators of a fresh computation.
  Key resume_groebner_key(Operation operation, const request::ResumeGroebner& asked, uint64_t digest) const {
    if (asked.basis.empty()) return refusal(DiagnosticCode::DomainError, "cache_key_empty_resume_candidates");
    return one_ring_key(operation, digest);
  }
};

// Settled at compile time by whether an overload of KeyBuilder accepts the type.
template <class Question>
concept Cacheable = std::invocable<KeyBuilder, const Question&>;

}  // namespace

std::string_view as_str(PolynomialCacheOperation operation) {
  // Indexed by the enumerator's value, so the names must stand in the order of the enum:
  // GroebnerF4 is 4 and finds "groebner_f4". A new operation needs its name at the same place and
  // a larger array.
  static constexpr std::array<std::string_view, 11> names{"normalize",
                                                          "add",
                                                          "mul",
                                                          "groebner",
                                                          "groebner_f4",
                                                          "eliminate",
                                                          "resume_groebner",
                                                          "resume_groebner_f4",
                                                          "modular_image",
                                                          "reconstruct_modular",
                                                          "crt_combine_modular"};
  return names[static_cast<size_t>(operation)];
}

// Leaves `parameters` out, so keys that compare unequal may share this number. The operation
// enters by its enumerator's value, and renumbering the enum would change the results.
uint64_t request_fingerprint(const PolynomialCacheKey& key) {
  SipHash13 hash;
  hash.u64(static_cast<uint64_t>(key.operation)).u64(key.ring_fingerprint).u64(key.input_fingerprints.size());
  for (uint64_t fingerprint : key.input_fingerprints) hash.u64(fingerprint);
  return hash.u64(key.limits_fingerprint).finish();
}

uint64_t limits_fingerprint(uint32_t step_limit, uint32_t basis_limit) {
  return SipHash13().u32(step_limit).u32(basis_limit).finish();
}

bool is_cacheable(const PolynomialRequest& request) {
  return std::visit([]<class Question>(const Question&) { return Cacheable<Question>; }, request.value);
}

Result<PolynomialCacheKey> cache_key_for_request(const PolynomialRequest& request, const RingTable& rings,
                                                 const PolynomialObjectStore& store) {
  return std::visit(
      [&]<class Question>(const Question& asked) -> Key {
        // The branch must be `constexpr`, since calling the builder with a type that it has no
        // overload for wouldn't compile.
        if constexpr (Cacheable<Question>) {
          const KeyBuilder builder{rings, TRY(store.require_all(refs_from_request(request)))};
          PolynomialCacheKey key = TRY(builder(asked));
          key.parameters = request;
          // References would otherwise take part in the comparison of keys, and equal operands
          // under different references would no longer meet.
          visit_refs(key.parameters, [](PolynomialRef& operand) { operand = {}; });
          return key;
        } else {
          return refusal(DiagnosticCode::UnsupportedOperation, "cache_key_unsupported");
        }
      },
      request.value);
}

}  // namespace morvex_engine::polynomial
