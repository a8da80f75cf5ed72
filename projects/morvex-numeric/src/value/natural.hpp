// Natural: a non-negative integer of any length, one MagnitudePair whose sign bit stays clear.
//
// Operations that take a NumericContext make their limb requests against its budget, test its cancellation
// flag first and return refusals. The plain forms run under the thread's default context and throw
// HeapExhausted when its heap is full; a broken precondition ends the program with a text.
#pragma once

#include <compare>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "morvex-numeric/src/kernel/power.hpp"
#include "morvex-numeric/src/storage/pair.hpp"
#include "morvex-types/src/result.hpp"

namespace morvex_gc {
class GcHeap;
}

namespace morvex_numeric {

using morvex_types::Diagnostic;
using morvex_types::Result;

class NumericContext;

class Natural {
 public:
  Natural() = default;
  explicit Natural(uint64_t value) : pair_(value) {}
  // Takes the magnitude of a cell; a sign is dropped.
  explicit Natural(MagnitudePair pair) : pair_(std::move(pair)) { pair_.set_sign(false); }

  // From limbs, the lowest first, high zero limbs allowed.
  static Result<Natural> from_limb_slice_in(NumericContext& context, Limbs limbs);
  static Result<Natural> from_limbs(std::vector<uint64_t> limbs);
  // Takes the result that a kernel left in the context's output buffer, and resets the buffer.
  static Result<Natural> publish_from_out_buf(NumericContext& context);
  // Digits '0' to '9' only, at least one.
  static std::optional<Natural> parse(std::string_view digits);

  Natural clone() const { return Natural(pair_.clone()); }

  bool is_zero() const { return pair_.is_zero(); }
  bool is_one() const { return pair_.one_limb() && pair_.low() == 1; }
  Limbs limbs() const { return pair_.as_limbs(); }
  const MagnitudePair& pair() const& { return pair_; }
  MagnitudePair pair() && { return std::move(pair_); }
  uint64_t bits() const;  // 0 for zero

  static Result<Natural> try_add_u64(const Natural& a, uint64_t v, NumericContext& context);
  static Result<Natural> try_mul_u64(const Natural& a, uint64_t v, NumericContext& context);
  static Result<Natural> try_sqr(const Natural& a, NumericContext& context);
  static Result<std::pair<Natural, Natural>> try_div_rem(const Natural& a, const Natural& b, NumericContext& context);
  static Result<Natural> try_mod_pow_limbs(Limbs base, Limbs exponent, Limbs modulus, NumericContext& context);

  static Natural add_u64(const Natural& a, uint64_t v);
  static Natural mul_u64(const Natural& a, uint64_t v);
  static Natural mul(const Natural& a, const Natural& b);
  static Natural sub(const Natural& a, const Natural& b);                                        // needs a >= b
  static std::pair<Natural, Natural> div_rem(const Natural& a, const Natural& b);                // needs b != 0
  static Natural mod_pow(const Natural& base, const Natural& exponent, const Natural& modulus);  // needs modulus != 0
  void div2();                                                                                   // halves in place

  static std::string decimal_from_limbs(Limbs limbs);
  std::string to_decimal_string() const { return decimal_from_limbs(limbs()); }
  // Appends limb count (32 bits) and limbs, all little-endian; zero is written as one zero limb.
  static void wire_encode_limbs(Limbs limbs, std::vector<uint8_t>& out);
  // "Natural { limbs: [5] }"
  std::string structural_text() const;

  friend bool operator==(const Natural& a, const Natural& b) { return a.pair_ == b.pair_; }

 private:
  MagnitudePair pair_;
};

// A copy of a cell whose payload, if it has one, is new in the context's heap.
Result<MagnitudePair> clone_in(const MagnitudePair& pair, NumericContext& context);

// Magnitudes given as limbs without high zero limbs.
std::strong_ordering compare_magnitudes(Limbs a, Limbs b);
using kernel::bit_length;
// "[1, 2]"
std::string limb_list_text(Limbs limbs);

}  // namespace morvex_numeric
