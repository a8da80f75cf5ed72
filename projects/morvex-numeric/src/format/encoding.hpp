// The canonical encoding "MNV1": a number as bytes that depend on its value alone, for fingerprints. Nothing reads
// it back. A value that isn't in canonical form is refused.
//
// Integers are little-endian. A magnitude is its limb count (32 bits) and its limbs.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "morvex-numeric/src/value/interval.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_numeric {

struct NumericValueWire {
  uint16_t version = 1;
  uint8_t kind_code = 0;
  uint8_t sign_code = 0;  // 0 for zero and for kinds without a sign, 1 positive, 2 negative
  std::vector<uint8_t> payload;
  std::optional<uint32_t> precision;  // in bits

  static Result<NumericValueWire> encode(const NumericValue& value);
  friend bool operator==(const NumericValueWire&, const NumericValueWire&) = default;
};

// Why a value isn't canonical. The encoder gives the named ones; the numbers of all are fixed.
Diagnostic reject_non_canonical(uint8_t reason);

struct RealPayload {
  uint8_t sign_code;
  std::vector<uint8_t> bytes;
};
Result<RealPayload> encode_real_payload(const Real& value);
Result<std::vector<uint8_t>> encode_nested_real(const Real& value);  // the sign code first
Result<std::vector<uint8_t>> encode_interval_payload(const Interval& value);
// The refusal to report for a failed PAdicValue::validate.
Diagnostic map_padic_validate(Diagnostic failure);

}  // namespace morvex_numeric
