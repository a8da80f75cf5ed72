// Short operands are multiplied column by column: all products of one column are summed in a register, with a count of
// its overflows, before a limb is written. This beats the row by row form from 8 limbs on.
//
// Karatsuba's product cuts both operands in two and saves one of four products:
//   a*b = lo + (lo + hi - (a0 - a1)*(b0 - b1)) * B^h + hi * B^2h,  lo = a0*b0, hi = a1*b1.
// Toom's cuts them in three, multiplies the values at 0, 1, -1, 2 and infinity, and solves for the five coefficients
// in an order that never meets a negative number. Both call themselves with a quarter or a third less work each time.
//
// Operands of different length: the longer one is cut into pieces as long as the shorter one.
#include "morvex-numeric/src/kernel/product.hpp"

#include <algorithm>
#include <cassert>
#include <utility>

#include "morvex-numeric/src/kernel/column_sum.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"

namespace morvex_numeric::limb_ops {

namespace {

constexpr std::size_t column_threshold = 8;

// out = |a - b| for operands of n and m <= n limbs; whether a < b.
bool distance(Limb* out, const Limb* a, std::size_t n, const Limb* b, std::size_t m) {
  if (significant(a + m, n - m) == 0 && compare(a, b, m) < 0) {
    sub(out, b, a, m);
    std::fill_n(out + m, n - m, 0);
    return true;
  }
  sub(out, a, n, b, m);
  return false;
}

void multiply_balanced(Limb* out, const Limb* a, const Limb* b, std::size_t n, Limb* scratch, ProductAlgorithm best);

// scratch: 2 * half limbs, and what the next level needs.
void karatsuba(Limb* out, const Limb* a, const Limb* b, std::size_t n, Limb* scratch, ProductAlgorithm best) {
  const std::size_t half = (n + 1) / 2, rest = n - half;
  Limb* middle = scratch;
  scratch += 2 * half;
  bool negative = distance(out, a, half, a + half, rest);
  if (a == b) {
    negative = false;
    multiply_balanced(middle, out, out, half, scratch, best);
  } else {
    negative ^= distance(out + half, b, half, b + half, rest);
    multiply_balanced(middle, out, out + half, half, scratch, best);
  }
  Limb* high = out + 2 * half;
  multiply_balanced(out, a, b, half, scratch, best);
  multiply_balanced(high, a + half, b + half, rest, scratch, best);

  Limb carry;
  if (negative) {
    carry = add(middle, middle, out, 2 * half);
    carry += add(middle, middle, 2 * half, high, 2 * rest);
  } else {  // out + high - middle: at most one of the two steps wraps, and the sum is never negative
    carry = 0 - sub(middle, out, middle, 2 * half);
    carry += add(middle, middle, 2 * half, high, 2 * rest);
  }
  carry += add(out + half, out + half, middle, 2 * half);
  [[maybe_unused]] const Limb lost = add_limb(out + 3 * half, out + 3 * half, 2 * n - 3 * half, carry);
  assert(lost == 0);
}

void halve(Limb* a, std::size_t n) { shift_right(a, a, n, 1); }

void divide_by_3(Limb* a, std::size_t n) {  // exact
  constexpr Limb inverse = 0xAAAAAAAAAAAAAAAB;
  Limb borrow = 0;
  for (std::size_t i = 0; i < n; ++i) {
    const Limb value = a[i] - borrow;
    borrow = a[i] < borrow;
    a[i] = value * inverse;
    borrow += static_cast<Limb>(static_cast<DoubleLimb>(a[i]) * 3 >> 64);
  }
}

// The three parts of an operand, the value of the parts at 1, |value| at -1 and the value at 2, in k + 1 limbs each.
struct ToomOperand {
  const Limb* x;
  std::size_t k, top;  // limbs of the two lower parts and of the highest

  void at_one(Limb* out) const {
    out[k] = add(out, x, k, x + 2 * k, top);
    out[k] += add(out, out, x + k, k);
  }
  bool at_minus_one(Limb* out) const {
    out[k] = add(out, x, k, x + 2 * k, top);
    return distance(out, out, k + 1, x + k, k);
  }
  void at_two(Limb* out) const {  // (2 * x2 + x1) * 2 + x0
    out[top] = shift_left(out, x + 2 * k, top, 1);
    std::fill_n(out + top + 1, k - top, 0);
    out[k] += add(out, out, x + k, k);
    shift_left(out, out, k + 1, 1);
    out[k] += add(out, out, x, k);
  }
};

// scratch: 3 * (2 * part + 2) limbs, and what the next level needs.
void toom3(Limb* out, const Limb* a, const Limb* b, std::size_t n, Limb* scratch, ProductAlgorithm best) {
  const std::size_t k = (n + 2) / 3, top = n - 2 * k, size = 2 * k + 2;
  Limb *one = scratch, *minus_one = one + size, *two = minus_one + size;
  scratch += 3 * size;
  const ToomOperand left{a, k, top}, right{b, k, top};
  Limb *x = out, *y = a == b ? out : out + k + 1;  // the operands' values lie where the result will be
  const bool square = a == b;

  left.at_one(x);
  if (!square) right.at_one(y);
  multiply_balanced(one, x, y, k + 1, scratch, best);
  bool negative = left.at_minus_one(x);
  negative = square ? false : negative ^ right.at_minus_one(y);
  multiply_balanced(minus_one, x, y, k + 1, scratch, best);
  left.at_two(x);
  if (!square) right.at_two(y);
  multiply_balanced(two, x, y, k + 1, scratch, best);
  Limb *zero = out, *infinity = out + 4 * k;
  multiply_balanced(zero, a, b, k, scratch, best);
  multiply_balanced(infinity, a + 2 * k, b + 2 * k, top, scratch, best);

  // With c0 to c4 for the coefficients, c0 = zero and c4 = infinity:
  if (negative) {
    add(two, two, minus_one, size);
    add(minus_one, one, minus_one, size);
  } else {
    sub(two, two, minus_one, size);
    sub(minus_one, one, minus_one, size);
  }
  divide_by_3(two, size);            // c1 + c2 + 3 c3 + 5 c4
  halve(minus_one, size);            // c1 + c3
  sub(one, one, size, zero, 2 * k);  // c1 + c2 + c3 + c4
  sub(two, two, one, size);
  halve(two, size);  // c3 + 2 c4
  sub(one, one, minus_one, size);
  sub(one, one, size, infinity, 2 * top);  // c2
  sub(two, two, size, infinity, 2 * top);
  sub(two, two, size, infinity, 2 * top);  // c3
  sub(minus_one, minus_one, two, size);    // c1

  const std::size_t length = 2 * n;
  std::copy_n(one, 2 * k, out + 2 * k);
  add_limb(infinity, infinity, length - 4 * k, one[2 * k]);
  add(out + k, out + k, length - k, minus_one, 2 * k + 1);
  const std::size_t rest = std::min(2 * k + 1, length - 3 * k);
  assert(significant(two, size) <= rest);
  add(out + 3 * k, out + 3 * k, length - 3 * k, two, rest);
}

void multiply_balanced(Limb* out, const Limb* a, const Limb* b, std::size_t n, Limb* scratch, ProductAlgorithm best) {
  if (n < karatsuba_threshold || best <= ProductAlgorithm::Schoolbook) {
    if (a == b)
      square_schoolbook(out, a, n);
    else
      multiply_schoolbook(out, a, n, b, n);
  } else if (n < toom3_threshold || best == ProductAlgorithm::Karatsuba) {
    karatsuba(out, a, b, n, scratch, best);
  } else {
    toom3(out, a, b, n, scratch, best);
  }
}

}  // namespace

void multiply_schoolbook(Limb* out, const Limb* a, std::size_t a_length, const Limb* b, std::size_t b_length) {
  if (a_length < b_length) std::swap(a, b), std::swap(a_length, b_length);
  assert(b_length > 0);
  if (b_length < column_threshold) {
    out[a_length] = mul_limb(out, a, a_length, b[0]);
    for (std::size_t j = 1; j < b_length; ++j) out[a_length + j] = add_mul_limb(out + j, a, a_length, b[j]);
    return;
  }
  ColumnSum sum;
  for (std::size_t k = 0; k < a_length + b_length - 1; ++k) {
    const std::size_t first = k < b_length ? 0 : k - b_length + 1, last = std::min(k, a_length - 1);
    sum.add(column(a + first, b + (k - first), static_cast<std::ptrdiff_t>(last - first + 1)));
    out[k] = sum.take_limb();
  }
  out[a_length + b_length - 1] = sum.take_limb();
}

void square_schoolbook(Limb* out, const Limb* a, std::size_t n) {
  ColumnSum sum;
  for (std::size_t k = 0; k < 2 * n - 1; ++k) {
    const std::size_t first = k < n ? 0 : k - n + 1;
    // each pair a[i] * a[j] once, with i < j
    const ColumnSum crossed = column(a + first, a + (k - first), static_cast<std::ptrdiff_t>((k + 1) / 2 - first));
    sum.add(crossed);
    sum.add(crossed);
    if (k % 2 == 0) sum.add(static_cast<DoubleLimb>(a[k / 2]) * a[k / 2]);
    out[k] = sum.take_limb();
  }
  out[2 * n - 1] = sum.take_limb();
}

std::size_t product_scratch(std::size_t shorter_length, ProductAlgorithm best) {
  if (shorter_length < karatsuba_threshold || best <= ProductAlgorithm::Schoolbook) return 0;
  // A balanced product of n limbs takes 2n + 10 for itself and leaves at most n / 2 + 1: below 4n + 1024 in all. An
  // unbalanced one holds a piece of 2n limbs, and again one for the last, shorter piece.
  return 8 * shorter_length + 1024;
}

void multiply(Limb* out, const Limb* a, std::size_t a_length, const Limb* b, std::size_t b_length, Limb* scratch,
              ProductAlgorithm best) {
  if (a_length < b_length) std::swap(a, b), std::swap(a_length, b_length);
  if (b_length < karatsuba_threshold || best <= ProductAlgorithm::Schoolbook)
    return multiply_schoolbook(out, a, a_length, b, b_length);
  if (a_length == b_length) return multiply_balanced(out, a, b, a_length, scratch, best);

  Limb* piece = scratch;
  scratch += 2 * b_length;
  multiply_balanced(out, a, b, b_length, scratch, best);
  for (std::size_t done = b_length; done < a_length; done += b_length) {
    const std::size_t length = std::min(b_length, a_length - done);
    multiply(piece, b, b_length, a + done, length, scratch, best);
    // out ends at done + b_length; its top b_length limbs overlap the piece.
    const Limb carry = add(out + done, out + done, piece, b_length);
    add_limb(out + done + b_length, piece + b_length, length, carry);
  }
}

void square(Limb* out, const Limb* a, std::size_t n, Limb* scratch, ProductAlgorithm best) {
  multiply_balanced(out, a, a, n, scratch, best);
}

}  // namespace morvex_numeric::limb_ops
