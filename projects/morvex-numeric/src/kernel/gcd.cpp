#include <algorithm>
#include <bit>

#include "morvex-numeric/src/kernel/kernels.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"

namespace morvex_numeric::kernel {

namespace {

std::size_t trailing_zeros(const LimbVector& x) {
  std::size_t i = 0;
  while (x[i] == 0) ++i;
  return 64 * i + static_cast<std::size_t>(std::countr_zero(x[i]));
}

void shift_right_by(LimbVector& x, std::size_t bits) {
  x.erase(x.begin(), x.begin() + static_cast<std::ptrdiff_t>(bits / 64));
  limb_ops::shift_right(x.data(), x.data(), x.size(), bits % 64);
  x.resize(std::max<std::size_t>(limb_ops::significant(x.data(), x.size()), 1));
}

}  // namespace

LimbVector gcd_limbs_raw(Limbs a, Limbs b) {
  LimbVector u = add_n(a, Limbs()), v = add_n(b, Limbs());
  if (is_zero(u)) return v;
  if (is_zero(v)) return u;
  const std::size_t common = std::min(trailing_zeros(u), trailing_zeros(v));
  shift_right_by(v, trailing_zeros(v));
  while (!is_zero(u)) {
    shift_right_by(u, trailing_zeros(u));
    if (cmp_slice(u, v) < 0) std::swap(u, v);
    u = sub_n(u, v);
  }
  LimbVector result(common / 64 + v.size() + 1);
  result.back() = limb_ops::shift_left(result.data() + common / 64, v.data(), v.size(), common % 64);
  result.resize(limb_ops::significant(result.data(), result.size()));
  return result;
}

}  // namespace morvex_numeric::kernel
