/*
 * Fixes how a ring's exponents are packed into 64-bit words, and does checked arithmetic on
 * unpacked exponent lists. compile picks the field width from the number of variables, and pack,
 * unpack and packed_divides all rely on that choice. The arithmetic on lists works with full
 * 32-bit exponents and leaves the packed limit to check_packable, so pack may still refuse a sum
 * that add_exponents returned.
 */
#include "morvex-engine/src/domains/polynomial/monomial_layout.hpp"

#include <algorithm>
#include <functional>

#include "morvex-engine/src/domains/polynomial/refusal.hpp"

namespace morvex_engine::polynomial {
namespace {

constexpr size_t max_variables_of_short_exponents = 8;

Diagnostic packed_overflow() { return refusal(DiagnosticCode::PolynomialDegreeOverflow, "packed_exponent_overflow"); }

Result<void> check_lengths(const MonomialLayout& layout, std::initializer_list<Exponents> lists) {
  for (Exponents list : lists) {
    if (list.size() != layout.variable_count) {
      return refusal(DiagnosticCode::PolynomialVariableMismatch, "monomial_layout_exponent_length");
    }
  }
  return {};
}

}  // namespace

Result<MonomialLayout> MonomialLayout::compile(const MonomialOrder& order, size_t variable_count) {
  const uint8_t bits = variable_count <= max_variables_of_short_exponents ? 16 : 32;
  CompiledMonomialOrder compiled = TRY(CompiledMonomialOrder::compile(order, variable_count));
  // Rounded up to whole words: 5 variables of 16 bits take 80 bits, so 2 words, and max_exponent
  // is 65535. At 32 bits the shift is by 0 and leaves the full range.
  return MonomialLayout{std::move(compiled), variable_count, (variable_count * bits + 63) / 64,
                        UINT32_MAX >> (32 - bits), bits};
}

Result<void> MonomialLayout::check_packable(Exponents exponents) const {
  TRY(check_lengths(*this, {exponents}));
  if (std::ranges::any_of(exponents, [&](uint32_t each) { return each > max_exponent; })) return packed_overflow();
  return {};
}

Result<std::vector<uint64_t>> MonomialLayout::pack(Exponents exponents) const {
  TRY(check_packable(exponents));
  std::vector<uint64_t> packed(words);
  // Both widths divide 64, so no exponent straddles two words. With 16 bits, exponent 5 starts at
  // bit 80, which is bit 16 of word 1.
  for (size_t i = 0; i < variable_count; ++i) packed[i * bits / 64] |= uint64_t{exponents[i]} << (i * bits % 64);
  return packed;
}

Result<std::vector<uint32_t>> MonomialLayout::unpack(std::span<const uint64_t> packed) const {
  if (packed.size() != words) return refusal(DiagnosticCode::PolynomialVariableMismatch, "packed_monomial_word_length");
  std::vector<uint32_t> exponents(variable_count);
  for (size_t i = 0; i < variable_count; ++i) exponents[i] = packed[i * bits / 64] >> (i * bits % 64) & max_exponent;
  return exponents;
}

Result<bool> MonomialLayout::packed_divides(std::span<const uint64_t> divisor,
                                            std::span<const uint64_t> multiple) const {
  // unpack refuses a wrong number of words, so both lists have the equal length that divides
  // needs.
  const std::vector<uint32_t> a = TRY(unpack(divisor)), b = TRY(unpack(multiple));
  return divides(a, b);
}

Result<std::vector<uint32_t>> MonomialLayout::add_exponents(Exponents a, Exponents b) const {
  TRY(check_lengths(*this, {a, b}));
  return add_exponent_vectors(a, b);
}

Result<std::vector<uint32_t>> MonomialLayout::lcm_exponents(Exponents a, Exponents b) const {
  TRY(check_lengths(*this, {a, b}));
  std::vector<uint32_t> lcm(variable_count);
  std::ranges::transform(a, b, lcm.begin(), std::ranges::max);
  return lcm;
}

Result<std::vector<uint32_t>> MonomialLayout::exponents_delta(Exponents a, Exponents b) const {
  TRY(check_lengths(*this, {a, b}));
  // Without this test an unsigned difference such as 2 - 3 would wrap to 2^32 - 1.
  if (!divides(b, a)) return packed_overflow();
  std::vector<uint32_t> delta(variable_count);
  std::ranges::transform(a, b, delta.begin(), std::minus());
  return delta;
}

Result<std::vector<uint32_t>> add_exponent_vectors(Exponents a, Exponents b) {
  std::vector<uint32_t> sum(std::min(a.size(), b.size()));
  for (size_t i = 0; i < sum.size(); ++i) {
    if (__builtin_add_overflow(a[i], b[i], &sum[i])) return degree_overflow();
  }
  return sum;
}

Diagnostic degree_overflow() { return refusal(DiagnosticCode::PolynomialDegreeOverflow, "exponent_add"); }

}  // namespace morvex_engine::polynomial
