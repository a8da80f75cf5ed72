// Montgomery curves in Suyama's parametrisation, with points as (X : Z). Where K·P is the point at infinity modulo a
// prime factor, that factor divides Z. The ladder runs over the whole of K: taken prime by prime, it would pass through
// other points and find other factors.
#include "morvex-engine/src/domains/number_theory/factor/ecm.hpp"

#include "morvex-engine/src/domains/number_theory/euclid.hpp"
#include "morvex-engine/src/domains/number_theory/factor/divisors.hpp"
#include "morvex-engine/src/domains/number_theory/residues.hpp"

namespace morvex_engine::number_theory {
namespace {

constexpr double products_per_bit = 12;  // ten, and the sums between them

template <class Residues>
class Curve {
  using Value = typename Residues::Value;
  struct Point {
    Value x, z;
  };

 public:
  // With the starting point P = (start : 1).
  Curve(const Residues& residues, const Integer& a24, const Integer& start)
      : r_(residues), a24_(residues.from(a24)), start_(residues.from(start)) {}

  Value z_of_multiple(const Integer& multiplier) const {
    Point low{r_.from(1), r_.from(0)}, high{r_.copy(start_), r_.from(1)};  // always P apart
    for (uint64_t bit = multiplier.bits(); bit-- > 0;) {
      const bool set = multiplier.limbs()[bit / 64] >> bit % 64 & 1;
      Point &summed = set ? low : high, &doubled = set ? high : low;
      summed = mont_add(low, high);
      doubled = mont_dbl(doubled);
    }
    return std::move(low.z);
  }

 private:
  Value square(const Value& a) const { return r_.mul(a, a); }

  Point mont_add(const Point& a, const Point& b) const {  // of two points whose difference is P
    const Value p = r_.mul(r_.add(b.x, b.z), r_.sub(a.x, a.z)), q = r_.mul(r_.sub(b.x, b.z), r_.add(a.x, a.z));
    return {square(r_.add(p, q)), r_.mul(start_, square(r_.sub(p, q)))};
  }
  Point mont_dbl(const Point& a) const {
    const Value s = square(r_.add(a.x, a.z)), t = square(r_.sub(a.x, a.z)), w = r_.sub(s, t);
    return {r_.mul(s, t), r_.mul(w, r_.add(t, r_.mul(a24_, w)))};
  }

  const Residues& r_;
  Value a24_, start_;
};

Integer cube(const Integer& a) { return Integer::mul(a, Integer::mul(a, a)); }

// The divisor of n that one curve shows, which may be 1 or n. Nothing when the steps are gone.
std::optional<Integer> try_curve(const Integer& n, int64_t sigma, const StageOneMultiplier& b1, StepMeter meter) {
  const double limbs = length(n);
  if (!pay(meter, 2 * price::euclid(limbs, std::min(limbs, 2.)) + price::gcd(limbs, limbs))) return std::nullopt;
  const int64_t u = sigma * sigma - 5, v = 4 * sigma;
  auto [common, inverse] = gcd_with_cofactor(n, Integer::mul(cube(u), 16 * v));
  if (!common.is_one()) return std::move(common);
  const Integer a24 = Integer::mul(Integer::mul(cube(v - u), 3 * u + v), inverse);
  const Integer start = Integer::mul(cube(u), gcd_with_cofactor(n, cube(v)).factor);  // v is a unit, as 16u³v is

  const Integer* multiplier = b1.paid_for(products_per_bit * price::single_product(limbs), meter);
  if (!multiplier) return std::nullopt;
  return with_residues(n, [&](const auto& residues) {
    return residues.gcd_with_modulus(Curve(residues, a24, start).z_of_multiple(*multiplier));
  });
}

}  // namespace

std::optional<Integer> ecm_stage_one(const Integer& n, uint64_t seed, const StageOneMultiplier& b1, uint32_t curves,
                                     StepMeter meter) {
  if (n.is_one() || !n.is_odd()) return std::nullopt;
  for (uint64_t i = 0; i < curves; ++i) {
    auto divisor = try_curve(n, static_cast<int64_t>((i + seed) * 0x9E3779B9 % 50'000 + 6), b1, meter);
    if (!divisor) break;
    if (auto factor = proper(*std::move(divisor), n)) return factor;
  }
  return std::nullopt;
}

}  // namespace morvex_engine::number_theory
