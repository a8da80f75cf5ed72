#include "morvex-numeric/src/value/natural.hpp"

#include <algorithm>
#include <bit>
#include <cassert>

#include "morvex-numeric/src/value/integer.hpp"

namespace morvex_numeric {

std::strong_ordering compare_magnitudes(Limbs a, Limbs b) {
  if (a.size() != b.size()) return a.size() <=> b.size();
  return std::lexicographical_compare_three_way(a.rbegin(), a.rend(), b.rbegin(), b.rend());
}

uint64_t bit_length(Limbs limbs) {
  return limbs.empty() ? 0 : 64 * limbs.size() - static_cast<uint64_t>(std::countl_zero(limbs.back()));
}

std::string limb_list_text(Limbs limbs) {
  std::string text = "[";
  for (const char* separator = ""; uint64_t limb : limbs) {
    text += separator + std::to_string(limb);
    separator = ", ";
  }
  return text + "]";
}

uint64_t Natural::bits() const { return bit_length(limbs()); }

std::string Natural::structural_text() const { return "Natural { limbs: " + limb_list_text(limbs()) + " }"; }

void Natural::wire_encode_limbs(Limbs limbs, std::vector<uint8_t>& out) {
  const auto append = [&out](uint64_t value, int bytes) {
    for (int i = 0; i < bytes; ++i) out.push_back(static_cast<uint8_t>(value >> 8 * i));
  };
  const bool zero = std::ranges::all_of(limbs, [](uint64_t limb) { return limb == 0; });
  append(zero ? 1 : limbs.size(), 4);
  if (zero) append(0, 8);
  else
    for (uint64_t limb : limbs) append(limb, 8);
}

// What follows knows magnitudes below 2^128 only.

namespace {
using Wide = unsigned __int128;

Wide wide(Limbs limbs) {
  assert(limbs.size() <= 2);
  return limbs.size() == 2 ? Wide{limbs[1]} << 64 | limbs[0] : Wide{limbs[0]};
}
Natural natural(Wide value) {
  const uint64_t limbs[2] = {static_cast<uint64_t>(value), static_cast<uint64_t>(value >> 64)};
  return Natural(MagnitudePair::from_inline_limbs(limbs));
}
}  // namespace

std::string Natural::decimal_from_limbs(Limbs limbs) {
  if (limbs.empty()) return "0";
  std::string digits;
  Wide value = wide(limbs);
  do digits += static_cast<char>('0' + static_cast<int>(value % 10));
  while ((value /= 10) != 0);
  std::ranges::reverse(digits);
  return digits;
}

std::optional<Natural> Natural::parse(std::string_view digits) {
  if (digits.empty()) return {};
  Wide value = 0;
  for (char digit : digits) {
    if (digit < '0' || digit > '9') return {};
    [[maybe_unused]] bool overflow = __builtin_mul_overflow(value, Wide{10}, &value);
    overflow |= __builtin_add_overflow(value, static_cast<Wide>(digit - '0'), &value);
    assert(!overflow);
  }
  return natural(value);
}

std::pair<Natural, Natural> Natural::div_rem(const Natural& a, const Natural& b) {
  const Wide x = wide(a.limbs()), y = wide(b.limbs());
  return {natural(x / y), natural(x % y)};
}

Result<MagnitudePair> clone_in(const MagnitudePair& pair, NumericContext&) { return pair.clone(); }

void Natural::div2() { *this = natural(wide(limbs()) >> 1); }

}  // namespace morvex_numeric
