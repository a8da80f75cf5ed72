// Short numbers move 19 digits at a time, which is what one limb holds. Long ones are cut in two at a power
// 10^(19 * 2^k): by a division on the way to text, by a product on the way back. Both halves then go the same way.
#include "morvex-numeric/src/kernel/decimal.hpp"

#include <algorithm>
#include <bit>
#include <cassert>
#include <vector>

#include "morvex-numeric/src/kernel/division.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"
#include "morvex-numeric/src/kernel/product.hpp"
#include "morvex-numeric/src/kernel/thread_scratch.hpp"

namespace morvex_numeric::kernel {

namespace {

constexpr std::size_t digits_per_limb = 19;
constexpr Limb limb_power = 10'000'000'000'000'000'000u;  // 10^19
constexpr std::size_t split_to_text = 30;                 // limbs
constexpr std::size_t split_from_text = 40 * digits_per_limb;

// Room for the value and for a product of two parts of it, which may have one zero limb more.
constexpr std::size_t limbs_for(std::size_t digits) { return digits / digits_per_limb + 2; }

// 10^(19 * 2^k) from k = 0 on, up to the last one with fewer than `digits` zeros.
std::vector<LimbVector> powers_below(std::size_t digits) {
  std::vector<LimbVector> powers = {{limb_power}};
  while (digits_per_limb << powers.size() < digits) powers.push_back(mul(powers.back(), powers.back()));
  return powers;
}

void write_limb(char* end, Limb value, std::size_t digits) {
  for (; digits > 0; --digits, value /= 10) *--end = static_cast<char>('0' + value % 10);
}

class Writer {
 public:
  Writer(std::size_t digits, std::size_t limbs) {
    if (limbs < split_to_text) return;
    powers_ = powers_below(digits);
    std::size_t room = 0;
    for (const LimbVector& power : powers_) room += power.size();
    shifted_powers_.resize(room);
    Limb* storage = shifted_powers_.data();
    for (const LimbVector& power : powers_) {
      if (power.size() > 1) divisors_.emplace_back(power.data(), power.size(), storage);
      storage += power.size();
    }
  }

  std::size_t scratch_limbs(std::size_t n) const {
    return 2 * n + 64 + (divisors_.empty() ? 0 : limb_ops::LongDivisor::scratch_limbs(divisors_.back().length()));
  }

  // Fills [begin, end) with the digits of the n limbs at `x`, zeros in front. `x` has room for one limb more and is
  // used up.
  void write(char* begin, char* end, Limb* x, std::size_t n, Limb* scratch) const {
    n = limb_ops::significant(x, n);
    if (n < split_to_text) return write_short(begin, end, x, n);
    // The largest power that leaves digits above it; the one of a single limb is never needed here.
    std::size_t k = divisors_.size();
    while (digits_per_limb << k >= static_cast<std::size_t>(end - begin)) --k;
    const limb_ops::LongDivisor& divisor = divisors_[k - 1];
    char* middle = end - (digits_per_limb << k);
    if (n < divisor.length()) {
      std::fill(begin, middle, '0');
      return write(middle, end, x, n, scratch);
    }
    const std::size_t m = n - divisor.length() + 1;
    Limb* quotient = scratch;
    scratch += m + 1;
    x[n] = limb_ops::shift_left(x, x, n, divisor.shift());
    divisor.divide_shifted(quotient, x, m, scratch);
    limb_ops::shift_right(x, x, divisor.length(), divisor.shift());
    write(begin, middle, quotient, m, scratch);
    write(middle, end, x, divisor.length(), scratch);
  }

 private:
  static void write_short(char* begin, char* end, Limb* x, std::size_t n) {
    static const limb_ops::LimbDivisor divisor(limb_power);
    while (n > 1) {
      const Limb digits = divisor.divide(x, x, n);
      write_limb(end, digits, digits_per_limb);
      end -= digits_per_limb;
      if (x[n - 1] == 0) --n;
    }
    for (Limb rest = n == 0 ? 0 : x[0]; end != begin; rest /= 10) *--end = static_cast<char>('0' + rest % 10);
  }

  std::vector<LimbVector> powers_;
  LimbVector shifted_powers_;
  std::vector<limb_ops::LongDivisor> divisors_;  // of the powers from k = 1 on
};

Limb read_limb(std::string_view digits) {
  Limb value = 0;
  for (char digit : digits) value = 10 * value + static_cast<Limb>(digit - '0');
  return value;
}

// Writes the value to `out`, which has limbs_for(digits) limbs, and returns its length without high zero limbs.
std::size_t read(Limb* out, std::string_view digits, const std::vector<LimbVector>& powers, Limb* scratch) {
  if (digits.size() <= split_from_text) {
    const std::size_t first = (digits.size() - 1) % digits_per_limb + 1;
    out[0] = read_limb(digits.substr(0, first));
    std::size_t n = out[0] != 0;
    for (std::size_t i = first; i < digits.size(); i += digits_per_limb) {
      const Limb carry = limb_ops::mul_limb(out, out, n, limb_power, read_limb(digits.substr(i, digits_per_limb)));
      if (carry != 0) out[n++] = carry;
    }
    return n;
  }
  std::size_t k = powers.size() - 1;
  while (digits_per_limb << k >= digits.size()) --k;
  const std::size_t split = digits.size() - (digits_per_limb << k);
  Limb *high = scratch, *low = high + limbs_for(split);
  scratch = low + limbs_for(digits.size() - split);
  const std::size_t high_length = read(high, digits.substr(0, split), powers, scratch);
  const std::size_t low_length = read(low, digits.substr(split), powers, scratch);
  if (high_length == 0) {
    std::copy_n(low, low_length, out);
    return low_length;
  }
  const LimbVector& power = powers[k];
  const std::size_t length = high_length + power.size();
  limb_ops::multiply(out, high, high_length, power.data(), power.size(), scratch);
  limb_ops::add(out, out, length, low, low_length);
  return limb_ops::significant(out, length);
}

}  // namespace

std::string to_decimal(Limbs x) {
  const std::size_t n = limb_ops::significant(x.data(), x.size());
  if (n == 0) return "0";
  // log10(2) < 30103 / 100000: room for all digits, and hardly ever for more than one zero in front.
  const std::size_t bits = 64 * n - static_cast<std::size_t>(std::countl_zero(x[n - 1]));
  const std::size_t digits = static_cast<std::size_t>(static_cast<unsigned __int128>(bits) * 30103 / 100000) + 1;
  std::string text(digits, '0');
  const Writer writer(digits, n);
  ThreadScratch thread_scratch;
  Limb* copy = thread_scratch.take(n + 1 + writer.scratch_limbs(n));
  std::copy_n(x.data(), n, copy);
  writer.write(text.data(), text.data() + digits, copy, n, copy + n + 1);
  text.erase(0, text.find_first_not_of('0'));
  return text;
}

LimbVector from_decimal(std::string_view digits) {
  assert(!digits.empty());
  LimbVector value(limbs_for(digits.size()));
  std::vector<LimbVector> powers;
  std::size_t scratch_limbs = 0;
  if (digits.size() > split_from_text) {
    powers = powers_below(digits.size());
    scratch_limbs = 2 * value.size() + 256 + limb_ops::product_scratch(value.size(), ProductAlgorithm::Toom3);
  }
  ThreadScratch scratch;
  value.resize(std::max<std::size_t>(read(value.data(), digits, powers, scratch.take(scratch_limbs)), 1));
  return value;
}

}  // namespace morvex_numeric::kernel
