// Let a be the leading coefficient and c the constant, not 0. A root u/v has v | a and u | c, so a·u/v is an integer of
// at most |a·c|. Modulo a prime that doesn't divide a the root is one of the residues at which the polynomial vanishes.
// If it is a simple one, Newton's step lifts it to ever higher powers of the prime, and once the modulus exceeds
// 2|a·c| the symmetric residue of a times it is that integer. Every candidate is tested by an exact division.
//
// A repeated root is repeated modulo every prime. So when the first few primes fail, repeated factors are divided out;
// after that only the primes that divide the discriminant can fail.
#include "morvex-engine/src/domains/polynomial/rational_roots.hpp"

#include <algorithm>
#include <cassert>

#include "morvex-engine/src/domains/polynomial/content.hpp"
#include "morvex-engine/src/numeric_clone.hpp"

namespace morvex_engine::polynomial {
namespace {

constexpr int primes_before_gcd = 5;
constexpr uint64_t operations_for_first_prime = 1 << 20;

// Two of n roots seldom meet modulo a prime well above n², and few terms allow few roots. But every residue is tried.
uint64_t search_start(const Dense<Integer>& f) {
  const uint64_t terms = f.size() - std::ranges::count_if(f, &Integer::is_zero);
  return std::min(4 * terms * terms, operations_for_first_prime / f.size());
}

struct ResidueRoots {
  uint64_t prime;
  std::vector<uint64_t> residues;
};

// None when one of them is repeated.
Result<std::optional<ResidueRoots>> simple_roots_in(FpWordKernel field, const Dense<Integer>& f, Work& work) {
  const uint64_t prime = field.prime();
  TRY(work.pay(2 * prime * f.size()));
  const Dense<uint64_t> image = TRY(image_in(field, f, work));

  ResidueRoots roots{prime, {}};
  for (uint64_t residue = 0; residue < prime; ++residue) {
    const auto x = field.multiplier(residue);
    uint64_t value = 0, slope = 0;
    for (size_t i = image.size(); i-- > 0;) {
      slope = field.add(field.mul(x, slope), value);
      value = field.add(field.mul(x, value), image[i]);
    }
    if (value != 0) continue;
    if (slope == 0) return std::nullopt;
    roots.residues.push_back(residue);
  }
  return roots;
}

Dense<Rational> as_fractions(Dense<Integer> list) {
  return {std::move_iterator(list.begin()), std::move_iterator(list.end())};
}

// f / gcd(f, f'), which has the same roots, each once.
Result<Dense<Integer>> squarefree_part(Dense<Integer> f, Work& work) {
  TRY(check_size(f.size(), sizeof(Rational)));
  TRY(work.pay(2 * total_length(f)));
  Dense<Integer> derivative(f.size() - 1);
  for (size_t i = 1; i < f.size(); ++i) derivative[i - 1] = Integer::mul(f[i], i);
  TRY(remove_content(derivative, work));
  const Dense<Rational> repeated = as_fractions(TRY(primitive_gcd(f, derivative, work)));

  Dense<Rational> list = as_fractions(std::move(f));
  TRY(divide_in_place(Fractions(), list, repeated, work));
  Dense<Integer> quotient;
  for (Rational& entry : std::span(list).subspan(repeated.size() - 1)) {
    assert(entry.is_integer());
    quotient.push_back(std::move(entry).numerator());
  }
  return quotient;
}

// May take repeated factors out of `f`.
Result<ResidueRoots> find_simple_roots(Dense<Integer>& f, Work& work) {
  uint64_t prime = search_start(f);
  for (int failed = 0;; ++failed) {
    if (failed == primes_before_gcd) f = TRY(squarefree_part(std::move(f), work));
    const FpWordKernel field = TRY(next_field_not_dividing(f.back(), prime, work));
    if (auto roots = TRY(simple_roots_in(field, f, work))) return *std::move(roots);
    prime = field.prime();
  }
}

// A simple root of a polynomial modulo a power of a prime.
class LiftedRoot {
 public:
  LiftedRoot(uint64_t residue, uint64_t prime) : root_(residue), modulus_(prime), field_(prime) {}
  const Integer& modulus() const { return modulus_; }

  // The only fraction over `denominator` with this residue whose numerator is at most half the modulus.
  Result<Rational> as_fraction(const Integer& denominator, Work& work) const {
    TRY(work.pay(4 * length(denominator) * length(modulus_)));
    Integer numerator = TRY(Integer::rem_euclid(Integer::mul(denominator, root_), modulus_));
    if (Integer::add(numerator, numerator) > modulus_) numerator = Integer::sub(numerator, modulus_);
    return Rational::make(std::move(numerator), denominator.clone());
  }

  // Squares the modulus. The inverse of the slope follows by Newton's step too.
  Result<void> lift(const Dense<Integer>& f, Work& work) {
    const uint64_t limbs = length(modulus_);
    TRY(work.pay(8 * limbs * limbs * (f.size() + 2) + 2 * limbs * total_length(f)));
    const Integer squared = Integer::mul(modulus_, modulus_);
    Integer value, slope;
    for (size_t i = f.size(); i-- > 0;) {
      slope = TRY(Integer::rem(Integer::add(Integer::mul(slope, root_), value), modulus_));
      value = TRY(Integer::rem(Integer::add(Integer::mul(value, root_), f[i]), squared));
    }
    if (inverse_slope_.is_zero()) inverse_slope_ = TRY(field_.inverse(field_.reduce(slope)));
    const Integer correction = Integer::sub(2, Integer::mul(slope, inverse_slope_));
    inverse_slope_ = TRY(Integer::rem(Integer::mul(inverse_slope_, correction), modulus_));
    root_ = TRY(Integer::rem(Integer::sub(root_, Integer::mul(value, inverse_slope_)), squared));
    modulus_ = squared.clone();
    return {};
  }

 private:
  Integer root_, modulus_;
  Integer inverse_slope_;  // 0 until the first step
  FpWordKernel field_;
};

// The rational root with this residue, if there is one. It is divided out, which makes the next one cheaper. Most
// roots are far below the bound, so each modulus is tried.
Result<std::optional<Rational>> take_root(Dense<Integer>& f, LiftedRoot lifted, Work& work) {
  const uint64_t bound_bits = f.back().bits() + f.front().bits() + 1;
  for (;;) {
    Rational candidate = TRY(lifted.as_fraction(f.back(), work));
    if (auto quotient = TRY(divide_by_root(f, candidate, work))) {
      f = *std::move(quotient);
      return candidate;
    }
    if (lifted.modulus().bits() > bound_bits) return std::nullopt;
    TRY(lifted.lift(f, work));
  }
}

}  // namespace

Result<std::vector<Rational>> rational_roots(const Dense<Integer>& polynomial, Work& work) {
  std::vector<Rational> roots;
  const auto lowest = std::ranges::find_if_not(polynomial, &Integer::is_zero);
  if (lowest != polynomial.begin()) roots.emplace_back();
  TRY(work.pay(total_length(polynomial)));
  Dense<Integer> f = clone_integers({lowest, polynomial.end()});
  if (f.size() == 1) return roots;

  const ResidueRoots found = TRY(find_simple_roots(f, work));
  for (uint64_t residue : found.residues) {
    if (auto root = TRY(take_root(f, LiftedRoot(residue, found.prime), work))) roots.push_back(*std::move(root));
  }
  return roots;
}

// Starts at the end where it divides by the larger of u and v. So the entries don't grow, and most numbers that are
// no roots fail at once.
Result<std::optional<Dense<Integer>>> divide_by_root(const Dense<Integer>& polynomial, const Rational& root,
                                                     Work& work) {
  const bool from_top = Integer::abs(root.numerator()) <= root.denominator();
  const Integer divisor = from_top ? root.denominator().clone() : Integer::neg(root.numerator());
  const Integer carried = from_top ? root.numerator().clone() : Integer::neg(root.denominator());
  const size_t degree = polynomial.size() - 1;
  const auto entry = [&](size_t step) -> const Integer& { return polynomial[from_top ? degree - step : step]; };

  Dense<Integer> quotient;
  Footprint footprint;
  Integer rest = entry(0).clone();
  for (size_t step = 1; step <= degree; ++step) {
    TRY(work.pay(length(rest) * (length(divisor) + length(carried)) + length(entry(step))));
    auto [next, remainder] = TRY(Integer::div_rem_trunc(rest, divisor));
    if (!remainder.is_zero()) return std::nullopt;
    rest = Integer::add(entry(step), Integer::mul(carried, next));
    TRY(footprint.add(1, sizeof(Integer)));
    TRY(footprint.add_limbs(next));
    quotient.push_back(std::move(next));
  }
  if (!rest.is_zero()) return std::nullopt;
  if (from_top) std::ranges::reverse(quotient);
  return quotient;
}

}  // namespace morvex_engine::polynomial
