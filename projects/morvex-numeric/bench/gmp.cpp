// How long integers take next to GMP, which is measured in the same run on the same operands, and how the time grows
// with the length. Both sides make a fresh result and free it again.
#if __has_include(<gmp.h>)

#include <gmp.h>

#include <array>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "base/src/measure.hpp"
#include "base/src/random.hpp"
#include "morvex-numeric/src/value/integer.hpp"

namespace {

using morvex_numeric::Integer;
using morvex_numeric::Natural;

// The same number on both sides.
struct Operand {
  Integer ours;
  mpz_t gmp;
  std::string text;

  // Fills `limbs` random limbs, the least significant first, and hands them to both sides. `limbs`
  // must be at least 1, since the first and last limb are touched.
  Operand(Random& random, std::size_t limbs, bool odd = false) {
    std::vector<std::uint64_t> value(limbs);
    for (auto& limb : value) limb = random();
    // Keeps the top limb from being zero, so the number really has the length asked for.
    value.back() |= 1;
    if (odd) value.front() |= 1;
    mpz_init(gmp);
    // The -1 says that the least significant limb comes first. This has to run before `value` is
    // moved away in the next step.
    mpz_import(gmp, limbs, -1, sizeof(std::uint64_t), 0, 0, value.data());
    ours = Integer(*Natural::from_limbs(std::move(value)));
    text = ours.to_decimal_string();
  }
  ~Operand() { mpz_clear(gmp); }
  // A copy would share GMP's limbs, and both destructors would free them.
  Operand(const Operand&) = delete;
};

// Wraps an operation so that creating and clearing the result fall inside the timed call. An mpz_t
// parameter is a pointer, so the operation writes into this very `result`.
template <class F>
auto with_result(F operation) {
  return [operation] {
    mpz_t result;
    mpz_init(result);
    operation(result);
    mpz_clear(result);
  };
}

// Only quotients of these are printed, so the unit doesn't matter.
struct Times {
  double ours, gmp;
};

struct Row {
  const char* name;
  std::array<double, 5> bars;  // for 1, 10, 100, 1,000 and 10,000 limbs; 0: none
  // A plain function pointer, so the lambdas in the table can't capture anything.
  Times (*measure)(Random&, std::size_t limbs);
  std::size_t growth_from;  // limbs; 0: not measured
  // Doubling the length gives about 2 for linear time and 4 for quadratic time. A bar of 3.2 thus
  // lies below quadratic growth, and 4.3 for gcd just above it.
  double growth_bar;        // for twice as many
};

// `bars` is read with the same index, so the two must keep the same order and count.
constexpr std::array<std::size_t, 5> lengths = {1, 10, 100, 1000, 10000};

const Row rows[] = {
    {"add",
     {0.5, 2.5, 3, 3, 3},
     [](Random& random, std::size_t n) {
       const Operand a(random, n), b(random, n);
       return Times{best_time([&] { keep(Integer::add(a.ours, b.ours)); }),
                    best_time(with_result([&](mpz_t result) { mpz_add(result, a.gmp, b.gmp); }))};
     },
     0,
     0},
    {"multiply",
     {0.5, 2.5, 2, 2.5, 3},
     [](Random& random, std::size_t n) {
       const Operand a(random, n), b(random, n);
       return Times{best_time([&] { keep(Integer::mul(a.ours, b.ours)); }),
                    best_time(with_result([&](mpz_t result) { mpz_mul(result, a.gmp, b.gmp); }))};
     },
     25000,
     3.2},
    {"divide twice the length",
     {0.5, 2.5, 2, 2.5, 3.5},
     [](Random& random, std::size_t n) {
       const Operand a(random, 2 * n), b(random, n);
       return Times{best_time([&] { keep(Integer::div_rem_trunc(a.ours, b.ours)); }),
                    best_time(with_result([&](mpz_t quotient) {
                      with_result([&](mpz_t remainder) { mpz_tdiv_qr(quotient, remainder, a.gmp, b.gmp); })();
                    }))};
     },
     25000,
     3.2},
    {"gcd",
     {0.7, 2, 2, 2.5, 0},
     [](Random& random, std::size_t n) {
       const Operand a(random, n), b(random, n);
       return Times{best_time([&] { keep(Integer::gcd(a.ours, b.ours)); }),
                    best_time(with_result([&](mpz_t result) { mpz_gcd(result, a.gmp, b.gmp); }))};
     },
     5000,
     4.3},
    {"power modulo",
     {1, 2.5, 2.5, 3.5, 4},
     [](Random& random, std::size_t n) {
       // The modulus is odd. From 1,000 limbs on the exponent is a single limb: at 10,000 limbs it
       // has at most 64 bits instead of 640,000.
       const Operand base(random, n), modulus(random, n, true), exponent(random, n < 1000 ? n : 1);
       return Times{
           best_time([&] { keep(Integer::mod_pow(base.ours, exponent.ours, modulus.ours)); }),
           best_time(with_result([&](mpz_t result) { mpz_powm(result, base.gmp, exponent.gmp, modulus.gmp); }))};
     },
     0,
     0},
    {"to decimal text",
     {1, 2, 2.5, 3, 4},
     [](Random& random, std::size_t n) {
       const Operand a(random, n);
       // With a null buffer GMP allocates the text itself, by default with malloc, hence the plain
       // free.
       return Times{best_time([&] { keep(a.ours.to_decimal_string()); }),
                    best_time([&] { std::free(mpz_get_str(nullptr, 10, a.gmp)); })};
     },
     25000,
     3.2},
    {"from decimal text",
     {1, 2, 2.5, 3, 4},
     [](Random& random, std::size_t n) {
       const Operand a(random, n);
       // The text was made along with the operand, so writing it isn't part of the time.
       return Times{best_time([&] { keep(Integer::parse(a.text)); }),
                    best_time(with_result([&](mpz_t result) { mpz_set_str(result, a.text.c_str(), 10); }))};
     },
     25000,
     3.2},
};

}  // namespace

int main() {
  // All rows draw from this one generator in turn, so adding or moving a row changes the operands
  // of those after it.
  Random random(1);
  for (const Row& row : rows) {
    for (std::size_t i = 0; i < lengths.size(); ++i) {
      if (row.bars[i] == 0) continue;
      const Times times = row.measure(random, lengths[i]);
      print_ratio(std::string(row.name) + ", " + std::to_string(lengths[i]) + " limbs / GMP", times.ours / times.gmp,
                  row.bars[i]);
    }
    if (row.growth_from == 0) continue;
    // Growth sets our own time against itself: for "multiply", 50,000 limbs against 25,000. GMP's
    // time is measured too but dropped.
    const double shorter = row.measure(random, row.growth_from).ours,
                 longer = row.measure(random, 2 * row.growth_from).ours;
    print_ratio(std::string(row.name) + ", " + std::to_string(2 * row.growth_from) + " limbs / half of that",
                longer / shorter, row.growth_bar);
  }
}

#else

#include <cstdio>

int main() { std::puts("  left out: GMP isn't installed"); }

#endif
