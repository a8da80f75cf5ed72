// With the pivot p, the pivot q before it, and f in the pivot's column of some row, that row's entry x above or below
// the entry y of the pivot's row becomes (p*x - f*y) / q. Every such number is a minor of the matrix, so
//
// - its size is known beforehand: at most the product of the norms of the rows it is made of (Hadamard), and
// - the division is exact, so it may be done modulo a power of two, where it is a multiplication.
//
// For q = 2^t * o with odd o that gives the new entry times 2^t as (p/o)*x + (-f/o)*y. p/o is computed once for a pivot
// and -f/o once for a row, which leaves two products for an entry, and only their lower halves.
#include "morvex-engine/src/domains/linear_algebra/exact/fraction_free.hpp"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <functional>
#include <numeric>
#include <span>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/scaled.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-numeric/src/kernel/column_sum.hpp"
#include "morvex-numeric/src/kernel/product.hpp"
#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/policy/limits.hpp"

namespace morvex_engine::linear_algebra {
namespace {

namespace limb_ops = morvex_numeric::limb_ops;
using Limb = FractionFreeRows::Limb;

// log2 of the Euclidean norm, or a little more; 0 for a row of zeros.
double size_of(std::span<const Integer> row) {
  uint64_t bits = 0;
  for (const Integer& entry : row) bits = std::max(bits, entry.bits());
  if (bits == 0) return 0;
  double squares = 0;  // of the entries divided by 2^bits
  for (const Integer& entry : row) {
    if (entry.bits() + 100 < bits) continue;
    const auto limbs = entry.limbs();
    double top = static_cast<double>(limbs.back());
    uint64_t lower = limbs.size() - 1;
    if (lower > 0) top = top * 0x1p64 + static_cast<double>(limbs[--lower]);
    const double part = std::ldexp(top, static_cast<int>(64 * lower - bits));
    squares += part * part;
  }
  constexpr double rounding = 1e-6;
  return static_cast<double>(bits) + std::log2(squares) / 2 + rounding;
}

// Limbs that hold every number of this size with its sign.
uint64_t width_for(double bits) { return static_cast<uint64_t>(bits + 65) / 64; }

bool negative(const Limb* x, uint64_t n) { return x[n - 1] >> 63 != 0; }
bool zero(const Limb* x, uint64_t n) {
  return std::all_of(x, x + n, [](Limb limb) { return limb == 0; });
}
void negate(Limb* out, const Limb* x, uint64_t n) {
  std::transform(x, x + n, out, std::bit_not());
  limb_ops::add_limb(out, out, n, 1);
}
void store(Limb* out, uint64_t n, const Integer& value) {
  const auto limbs = value.limbs();
  std::fill(std::ranges::copy(limbs, out).out, out + n, 0);
  if (value.is_negative()) negate(out, out, n);
}
// out = x / 2^bits, rounded down.
void shift_right(Limb* out, const Limb* x, uint64_t n, uint64_t bits) {
  const uint64_t limbs = bits / 64, top = n - limbs - 1;
  bits %= 64;
  x += limbs;
  for (uint64_t i = 0; i < top; ++i) out[i] = x[i] >> bits | x[i + 1] << 1 << (63 - bits);
  const auto highest = static_cast<int64_t>(x[top]);
  out[top] = static_cast<Limb>(highest >> bits);
  for (uint64_t i = top + 1; i < n; ++i) out[i] = static_cast<Limb>(highest >> 63);
}

uint64_t trailing_zeros(std::span<const Limb> limbs) {
  const auto first = std::ranges::find_if(limbs, [](Limb limb) { return limb != 0; });
  return 64 * static_cast<uint64_t>(first - limbs.begin()) + static_cast<uint64_t>(std::countr_zero(*first));
}

// Calculates with numbers of n limbs modulo 2^(64 n).
class Modular {
 public:
  explicit Modular(uint64_t n) : n_(n), memory_(2 * n + (n < long_width ? 0 : long_scratch(n))) {}

  void multiply(Limb* out, const Limb* a, const Limb* b) { multiply(out, a, b, n_); }

  // a*b + c*d
  void sum_of_products(Limb* out, const Limb* a, const Limb* b, const Limb* c, const Limb* d) {
    if (n_ < long_width) {
      limb_ops::ColumnSum sum;
      for (uint64_t k = 0; k < n_; ++k) {
        limb_ops::ColumnSum other;
        for (uint64_t i = 0; i <= k; ++i) {
          sum.add(static_cast<limb_ops::DoubleLimb>(a[i]) * b[k - i]);
          other.add(static_cast<limb_ops::DoubleLimb>(c[i]) * d[k - i]);
        }
        sum.add(other);
        out[k] = sum.take_limb();
      }
    } else {
      multiply(memory_.data(), a, b, n_);
      multiply(out, c, d, n_);
      limb_ops::add(out, out, memory_.data(), n_);
    }
  }

  // 1/a for an odd a: each round of Newton's method doubles the number of right limbs.
  void invert(Limb* out, const Limb* a) {
    Limb inverse = 3 * a[0] ^ 2;  // right in 5 bits
    for (int round = 0; round < 4; ++round) inverse *= 2 - a[0] * inverse;
    std::fill_n(out, n_, 0);
    out[0] = inverse;
    Limb *rest = memory_.data(), *next = rest + n_;
    for (uint64_t n = 1; n < n_;) {
      n = std::min(2 * n, n_);
      multiply(rest, a, out, n);
      negate(rest, rest, n);
      limb_ops::add_limb(rest, rest, n, 2);
      multiply(next, rest, out, n);
      std::copy_n(next, n, out);
    }
  }

 private:
  static constexpr uint64_t long_width = 350;  // from here on a whole product by parts is faster than half a plain one
  static uint64_t long_scratch(uint64_t n) {
    return 2 * n + limb_ops::product_scratch(n, morvex_numeric::ProductAlgorithm::Toom3);
  }

  void multiply(Limb* out, const Limb* a, const Limb* b, uint64_t n) {
    if (n < long_width) {
      limb_ops::ColumnSum sum;
      for (uint64_t k = 0; k < n; ++k) {
        sum.add(limb_ops::column(a, b + k, static_cast<std::ptrdiff_t>(k + 1)));
        out[k] = sum.take_limb();
      }
    } else {
      Limb* product = memory_.data() + 2 * n_;
      limb_ops::multiply(product, a, n, b, n, product + 2 * n);
      std::copy_n(product, n, out);
    }
  }

  uint64_t n_;
  std::vector<Limb> memory_;
};

uint64_t bytes_of(MatrixShape shape, uint64_t width) { return shape.rows * shape.cols * width * sizeof(Limb); }
uint64_t byte_limit() { return morvex_gc::GcHeap::shared_default()->limits().arena_bytes_limit; }

}  // namespace

Result<WholeRows> WholeRows::of(const StridedView<Rational>& rows, StepMeter meter) {
  Scaled whole = TRY(scaled(rows, meter));
  const MatrixShape shape{rows.rows(), rows.cols()};
  WholeRows made{shape, std::move(whole.numerators)};
  for (uint64_t row = 0; row < shape.rows; ++row) {
    made.sizes.push_back(size_of(std::span(made.numbers).subspan(row * shape.cols, shape.cols)));
    if (!meter.spend(product_steps(limbs_in(made.denominator), limbs_in(whole.denominators[row]))))
      return budget_exceeded();
    made.denominator = Integer::mul(made.denominator, whole.denominators[row]);
  }
  std::vector<double> largest = made.sizes;
  std::ranges::sort(largest, std::greater());
  largest.resize(std::min(shape.rows, shape.cols));
  made.final_width = width_for(std::reduce(largest.begin(), largest.end()));
  return made;
}

bool WholeRows::fit() const { return bytes_of(shape, final_width) <= byte_limit(); }

FractionFreeRows::FractionFreeRows(const WholeRows& rows, StepMeter meter)
    : meter_(meter), shape_(rows.shape), size_(rows.sizes), denominator_(rows.denominator.clone()) {
  check_size(rows.final_width);
  const uint64_t count = rows.numbers.size();
  limbs_.reserve(count * rows.final_width);
  width_ = width_for(size_.empty() ? 0 : std::ranges::max(size_));
  meter_.spend(pass_steps(count * width_));
  limbs_.resize(count * width_);
  for (uint64_t i = 0; i < count; ++i) store(limbs_.data() + i * width_, width_, rows.numbers[i]);
}

void FractionFreeRows::check_size(uint64_t width) const {
  const uint64_t bytes = bytes_of(shape_, width), limit = byte_limit();
  if (bytes <= limit) return;
  throw morvex_numeric::HeapExhausted(
      morvex_numeric::gc_alloc_error(morvex_gc::GcError::arena_bytes_limit(bytes, limit)));
}

void FractionFreeRows::widen(double bits) {
  const uint64_t width = width_for(bits);
  if (width <= width_) return;
  check_size(width);
  const uint64_t count = shape_.rows * shape_.cols;
  meter_.spend(pass_steps(count * width));
  limbs_.resize(count * width);
  for (uint64_t i = count; i-- > 0;) {  // from the last, as each moves up
    const Limb* from = limbs_.data() + i * width_;
    Limb* to = limbs_.data() + i * width;
    const Limb sign = negative(from, width_) ? ~Limb{0} : 0;
    std::memmove(to, from, width_ * sizeof(Limb));
    std::fill(to + width_, to + width, sign);
  }
  width_ = width;
}

bool FractionFreeRows::is_zero(uint64_t row, uint64_t col) const { return zero(at(row, col), width_); }

bool FractionFreeRows::eliminate(uint64_t col, Scope scope) {
  const uint64_t row = rank();
  uint64_t found = row;
  while (found < shape_.rows && is_zero(found, col)) ++found;
  if (!meter_.spend(pass_steps((shape_.rows + shape_.cols) * width_)) || found == shape_.rows) return false;
  if (found != row) {
    std::swap_ranges(at(row, 0), at(row + 1, 0), at(found, 0));
    std::swap(size_[row], size_[found]);
    odd_ = !odd_;
  }
  pivot_size_ += size_[row];
  const auto below = size_.begin() + static_cast<std::ptrdiff_t>(row + 1);
  const double largest = below == size_.end() ? 0 : *std::max_element(below, size_.end());
  const uint64_t twos = trailing_zeros(pivot_.limbs());
  widen(pivot_size_ + largest + static_cast<double>(twos));
  clear(row, col, twos, scope);
  pivot_cols_.push_back(col);
  pivot_ = integer(row, col);
  return true;
}

void FractionFreeRows::clear(uint64_t row, uint64_t col, uint64_t twos, Scope scope) {
  const uint64_t n = width_;
  // Of so many entries: two half products each, and they are quick on single limbs.
  const auto pay = [&](uint64_t entries) {
    return meter_.spend(entries * (n + 2) / 16 + entries * product_steps(n, n));
  };
  if (!meter_.spend(8) || !pay(3)) return;
  Modular modular(n);
  std::vector<Limb> memory(5 * n);
  Limb *previous = memory.data(), *inverse = previous + n, *p = inverse + n, *f = p + n, *x = f + n;
  store(previous, n, pivot_);
  const bool same = std::equal(previous, previous + n, at(row, col));
  shift_right(x, previous, n, twos);
  modular.invert(inverse, x);
  modular.multiply(p, at(row, col), inverse);

  const uint64_t first_row = scope == Scope::All ? 0 : row + 1, first_col = scope == Scope::All ? 0 : col + 1;
  for (uint64_t i = first_row; i < shape_.rows; ++i) {
    const bool cleared = is_zero(i, col);
    if (i == row || (cleared && same)) continue;
    if (!pay(1 + shape_.cols - first_col)) return;
    modular.multiply(f, at(i, col), inverse);
    negate(f, f, n);
    const Limb* y = at(row, first_col);
    for (Limb *entry = at(i, first_col), *end = at(i + 1, 0); entry != end; entry += n, y += n) {
      const bool alone = cleared || zero(y, n);
      if (alone && zero(entry, n)) continue;
      std::copy_n(entry, n, x);
      if (alone) {
        modular.multiply(entry, p, x);
      } else {
        modular.sum_of_products(entry, p, x, f, y);
      }
      if (twos != 0) shift_right(entry, entry, n, twos);
    }
  }
}

Integer FractionFreeRows::integer(uint64_t row, uint64_t col) const {
  std::vector<Limb> limbs(at(row, col), at(row, col) + width_);
  const bool below_zero = negative(limbs.data(), width_);
  if (below_zero) negate(limbs.data(), limbs.data(), width_);
  return Integer::from_mag_sign(
      morvex_numeric::value_or_exhausted(morvex_numeric::Natural::from_limbs(std::move(limbs))), below_zero);
}

// All entries have the last pivot as denominator. Few share a long factor with it, so most of the work of reducing them
// is saved by splitting it first: the remainder of their product tells which prime factors matter.
std::vector<Rational> FractionFreeRows::reduced(uint64_t first_col) const {
  const Integer denominator = Integer::abs(pivot_);
  std::vector<Integer> numerators;
  Integer product = 1;
  const uint64_t size = limbs_in(denominator);
  for (uint64_t row = 0; row < rank(); ++row) {
    for (uint64_t col = first_col; col < shape_.cols; ++col) {
      numerators.push_back(integer(row, col));
      const Integer& entry = numerators.back();
      if (!meter_.spend(2 + pass_steps(width_))) return {};
      if (entry.is_zero()) continue;
      if (!meter_.spend(product_steps(size, limbs_in(entry)) + division_steps(size + limbs_in(entry), size))) return {};
      product = *Integer::rem(Integer::mul(product, entry), denominator);
    }
  }
  Integer shared = 1, rest = denominator.clone();
  // Once the budget is gone there are no more common factors to be found.
  const auto gcd = [&](const Integer& a, const Integer& b) {
    return meter_.spend(2 * gcd_steps(limbs_in(a), limbs_in(b))) && !meter_.gone() ? Integer::gcd(a, b) : Integer(1);
  };
  for (Integer factor = gcd(product, rest); !factor.is_one(); factor = gcd(factor, rest)) {
    shared = Integer::mul(shared, factor);
    rest = *Integer::div(rest, factor);
  }
  std::vector<Rational> fractions;
  fractions.reserve(numerators.size());
  for (Integer& entry : numerators) {
    if (pivot_.is_negative()) entry = Integer::neg(entry);
    const Integer factor = gcd(entry, entry.is_zero() ? denominator : shared);
    if (meter_.gone()) return {};
    fractions.push_back(factor.is_one()
                            ? Rational::coprime(std::move(entry), denominator.clone())
                            : Rational::coprime(*Integer::div(entry, factor), *Integer::div(denominator, factor)));
  }
  return fractions;
}

Rational FractionFreeRows::determinant() const {
  assert(rank() == shape_.rows && rank() == shape_.cols);
  if (!meter_.spend(gcd_steps(limbs_in(pivot_), limbs_in(denominator_)))) return {};
  return Rational::make(odd_ ? Integer::neg(pivot_) : pivot_.clone(), denominator_.clone());
}

}  // namespace morvex_engine::linear_algebra
