/*
 * Turns a ring or a polynomial into a sequence of bytes and hashes them as they are produced, so
 * no image is ever stored. A four-letter tag starts each kind of image and seeds the hash. The
 * image of a polynomial holds its ring's stored fingerprint instead of the ring's parts, so the
 * ring must be in the table first. The order and width of the writes are the format: changing
 * either changes the fingerprints.
 */
#include "morvex-engine/src/domains/polynomial/fingerprint.hpp"

#include <string>

#include "base/src/hash.hpp"
#include "morvex-engine/src/domains/algebra/field_table.hpp"
#include "morvex-numeric/src/format/encoding.hpp"

namespace morvex_engine::polynomial {
namespace {

using morvex_numeric::NumericValue;
using morvex_numeric::NumericValueWire;

// Hashes the bytes of an image as they come. Numbers are little-endian.
class Image {
 public:
  explicit Image(std::string_view magic) : hash_(fnv1a(magic)) {}

  void u8(uint8_t value) { hash_ = fnv_mix(hash_, value); }
  // Takes 64 bits so that sizes need no cast, but only the low four bytes enter: 2^32 + 1 is
  // written like 1.
  void u32(uint64_t value) { little_endian(value, 4); }
  void u64(uint64_t value) { little_endian(value, 8); }
  // False, and nothing is written, for a number without a canonical encoding.
  bool number(const NumericValue& value) {
    const Result<NumericValueWire> wire = NumericValueWire::encode(value);
    if (!wire) return false;
    u8(wire->kind_code);
    u8(wire->sign_code);
    // The length goes before the bytes, so that the end of one number can't be mistaken for the
    // start of the next.
    u32(wire->payload.size());
    for (uint8_t byte : wire->payload) u8(byte);
    return true;
  }
  uint64_t hash() const { return hash_; }

 private:
  void little_endian(uint64_t value, int bytes) {
    // The product binds tighter than the shift: 0x0102 in four bytes is written as 02 01 00 00.
    for (int i = 0; i < bytes; ++i) u8(static_cast<uint8_t>(value >> 8 * i));
  }

  uint64_t hash_;
};

void encode_monomial_order(const MonomialOrder& order, Image& image) {
  for (const MonomialOrder::Node& node : order.nodes()) {
    image.u8(std::to_underlying(node.kind));
    // Depends on the order in which the kinds are declared: Weighted and those after it write
    // their count.
    if (node.kind >= MonomialOrder::Kind::Weighted) image.u32(node.count);
    for (uint32_t weight : node.weights) image.u32(weight);
  }
}

}  // namespace

uint64_t RingFingerprint::from_parts(const CoefficientDomain& domain, std::span<const SymbolId> variables,
                                     const MonomialOrder& order, const algebra::FieldTable& fields) {
  Image image("MPR1");
  image.u8(std::to_underlying(domain.kind));
  if (domain.modulus) image.number(domain.modulus->value().clone());
  if (domain.field) {
    image.number(*fields.characteristic(*domain.field));
    image.u32(domain.field->value);
  }
  image.u32(variables.size());
  for (SymbolId variable : variables) image.u32(variable.value);
  encode_monomial_order(order, image);
  return image.hash();
}

Result<uint64_t> PolynomialFingerprint::from_polynomial(const CanonicalPolynomial& polynomial, const RingTable& rings) {
  const RingDescriptor* ring = rings.get(polynomial.ring);
  if (!ring) {
    return refusal(DiagnosticCode::UnsupportedOperation, "fingerprint_unknown_ring")
        .detail("ring_id", std::to_string(polynomial.ring.value));
  }
  Image image("MPP1");
  image.u64(ring->fingerprint);
  image.u32(polynomial.terms.size());
  for (const MonomialTerm& term : polynomial.terms) {
    if (term.exponents.size() != ring->variables.size()) {
      return refusal(DiagnosticCode::PolynomialVariableMismatch, "fingerprint_exponent_length");
    }
    if (!image.number(term.coefficient)) {
      return refusal(DiagnosticCode::UnsupportedOperation, "fingerprint_coefficient_wire");
    }
    image.u32(term.exponents.size());
    for (uint32_t exponent : term.exponents) image.u32(exponent);
  }
  return image.hash();
}

// Reads neither coefficients nor exponents and looks up no ring, so it can't fail. In one ring, x
// + 1 and x + 2 get the same value.
uint64_t PolynomialFingerprint::fallback(const CanonicalPolynomial& polynomial) {
  Image image("MPP0");
  image.u32(polynomial.ring.value);
  image.u32(polynomial.terms.size());
  return image.hash();
}

Result<uint64_t> ring_fingerprint_for(RingId ring, const RingTable& rings) {
  if (const RingDescriptor* descriptor = rings.get(ring)) return descriptor->fingerprint;
  return refusal(DiagnosticCode::UnsupportedOperation, "cache_key_unknown_ring");
}

}  // namespace morvex_engine::polynomial
