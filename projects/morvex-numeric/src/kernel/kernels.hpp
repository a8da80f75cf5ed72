// Arithmetic on magnitudes given as runs of limbs: the kernel table that every NumericContext carries, and the same
// operations on plain arrays for code that needs no budget. See buffers.hpp for limbs, buffers and limb requests.
//
// Operands have at least one limb, may carry high zero limbs, and never overlap a result buffer. Results are
// canonical. Nothing here looks at a cancellation flag.
#pragma once

#include <compare>
#include <string_view>
#include <utility>
#include <vector>

#include "morvex-numeric/src/kernel/buffers.hpp"

namespace morvex_numeric {

// How a product is computed. `None` is for an empty operand and gives zero.
enum class ProductAlgorithm : std::uint8_t { None = 0, Schoolbook = 1, Karatsuba = 2, Toom3 = 3 };
enum class DivisionAlgorithm : std::uint8_t { Knuth, Blocks };

inline constexpr std::size_t karatsuba_threshold = 32;  // limbs of the longer operand
inline constexpr std::size_t toom3_threshold = 96;

struct LimbSum {
  Limb sum;
  Limb carry;
};
struct LimbProduct {
  Limb low;
  Limb high;
};

struct LimbKernels {
  using Result = morvex_types::Result<void>;

  std::string_view name;
  Result (*add_into)(Limbs lhs, Limbs rhs, LimbBuffer& out, ScratchWorkspace&, LimbBudget);
  Result (*sub_into)(Limbs lhs, Limbs rhs, LimbBuffer& out, ScratchWorkspace&, LimbBudget);  // needs lhs >= rhs
  Result (*mul_into)(Limbs lhs, Limbs rhs, ProductAlgorithm, LimbBuffer& out, ScratchWorkspace&, LimbBudget);
  Result (*mul_1_into)(Limbs x, Limb scalar, LimbBuffer& out, ScratchWorkspace&, LimbBudget);
  Result (*sqr_into)(Limbs x, ProductAlgorithm, LimbBuffer& out, ScratchWorkspace&, LimbBudget);
  // Truncating division; a zero divisor is refused.
  Result (*div_rem_into)(Limbs dividend, Limbs divisor, DivisionAlgorithm, LimbBuffer& quotient, LimbBuffer& remainder,
                         ScratchWorkspace&, LimbBudget);
  LimbSum (*add_1)(Limb a, Limb b);
  LimbProduct (*mul_1x1)(Limb a, Limb b);
};

extern const LimbKernels portable_kernels;    // "portable", used by every context that the system builds
extern const LimbKernels x86_64_adx_kernels;  // "x86_64_adx"

// The algorithm for operands of these normalized lengths.
ProductAlgorithm choose_product(std::size_t longer_limbs, bool allow_karatsuba = true, bool allow_toom3 = true);
DivisionAlgorithm choose_division(std::size_t dividend_limbs, std::size_t divisor_limbs, bool allow_blocks = true);

namespace kernel {

using LimbVector = std::vector<Limb>;

// Limbs up to the highest that isn't zero; 1 for a zero with limbs, 0 for an empty run.
std::size_t normalized_length(Limbs x);
bool is_zero(Limbs x);  // false for an empty run
std::strong_ordering cmp_slice(Limbs a, Limbs b);

struct ShortProduct {
  Limb limbs[4];
  std::uint8_t length;  // significant limbs; 0 for zero
};
ShortProduct mul_2(Limb a0, Limb a1, Limb b0, Limb b1);
ShortProduct mul_2x1(Limb a0, Limb a1, Limb b);

LimbVector mul(Limbs a, Limbs b);
LimbVector add_n(Limbs a, Limbs b);
LimbVector mul_1(Limbs a, Limb scalar);
LimbVector sub_n(Limbs a, Limbs b);                           // needs a >= b
std::pair<LimbVector, LimbVector> div_rem(Limbs a, Limbs b);  // quotient and remainder; needs b != 0
LimbVector gcd_limbs_raw(Limbs a, Limbs b);                   // gcd(0, b) = b
Limb gcd_limb(Limb a, Limb b);
unsigned __int128 gcd_two_limbs(unsigned __int128 a, unsigned __int128 b);

// Working limbs that a Karatsuba product of operands up to n limbs is charged for.
std::uint64_t karatsuba_scratch_limbs(std::uint64_t n);

// Montgomery form modulo an odd m of k limbs: x is held as x * 2^(64 k) mod m.
struct MontgomeryData {
  Limb m_prime;          // -1/m mod 2^64
  LimbVector r_squared;  // 2^(128 k) mod m
};
MontgomeryData montgomery_precompute(Limbs m);
LimbVector mul_mod_mont_with(Limbs a, Limbs b, Limbs m, Limb m_prime);  // a * b / 2^(64 k) mod m, for a, b < m
LimbVector mod_pow_montgomery_precomputed(Limbs base, Limbs exponent, Limbs m, Limb m_prime, Limbs r_squared);
// base^exponent mod m for any m that isn't zero.
LimbVector mod_pow(Limbs base, Limbs exponent, Limbs m);

}  // namespace kernel
}  // namespace morvex_numeric
