// Groebner bases of the usual test systems, their verification included, next to a million small products of GMP.
#include <cstdio>
#include <string>

#include "base/src/measure.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/buchberger.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/f4.hpp"
#include "morvex-engine/tests/domains/polynomial/groebner/ideals.hpp"

#if __has_include(<gmp.h>)
#include "million_products.hpp"

using namespace morvex_engine::polynomial;
using namespace morvex_engine::polynomial::testing;

int main() {
  Ideals ideals;
  // The products are timed once, and each row divides by that time, so the bars depend less on the
  // speed of the machine.
  const double unit = million_products();
  const auto row = [&](std::string name, auto compute, const List& generators, double bar) {
    const double time = best_time([&] {
      // Each run works on a copy, so that the generators are there for the next one; the copying
      // is timed with the rest. No limit applies here, unlike in price below.
      keep(compute(clone(generators), ideals.rings, no_limit, no_limit, morvex_engine::StepMeter()).value());
    });
    print_ratio(name + " / a million products of GMP", time / unit, bar);
  };
  row("F4, katsura 6 over GF(p)", compute_groebner_basis_f4, ideals.katsura(word_prime, 6), 0.65);
  row("F4, katsura 7 over GF(p)", compute_groebner_basis_f4, ideals.katsura(word_prime, 7), 6);
  row("F4, cyclic 6 over GF(p)", compute_groebner_basis_f4, ideals.cyclic(word_prime, 6), 0.6);
  row("F4, katsura 6 over Q", compute_groebner_basis_f4, ideals.katsura("Q", 6), 4.3);
  row("F4, katsura 7 over Q", compute_groebner_basis_f4, ideals.katsura("Q", 7), 40);
  row("F4, cyclic 6 over Q", compute_groebner_basis_f4, ideals.cyclic("Q", 6), 3.5);
  row("Buchberger, katsura 4 over GF(p)", compute_groebner_basis, ideals.katsura(word_prime, 4), 30);

  // Work that no budget is enough for shows whether its price is right.
  const auto price = [&](std::string name, auto compute, const List& generators) {
    // The budget is meant to run out: the time is then that of 2,000,000 steps, whatever the
    // system.
    const double time = best_time(
        [&] { keep(ran_out(compute(clone(generators), ideals.rings, no_limit, no_limit, Budget{2'000'000}))); });
    // Time over steps is the seconds a step takes, here set against 50 ns: a run of 0.1 s means 50
    // ns a step and a ratio of 1.
    print_ratio(name + ": a step / 50 ns", time / 2e6 / 50e-9, 3);
  };
  // Reducing the first polynomial by a - 1 lowers the exponent by one at a time, over four billion
  // times in all, far beyond the budget.
  const List endless = ideals.list(ideals.ring("Q", "abcdefghi"), "a^4294967295, a - 1");
  price("F4, katsura 8 over GF(2^64 + 13)", compute_groebner_basis_f4, ideals.katsura(long_prime, 8));
  price("F4, a closure without end", compute_groebner_basis_f4, endless);
  price("Buchberger, a reduction of two terms without end", compute_groebner_basis, endless);
}
#else
// Without GMP there is no unit to measure by, so the program still builds but only says so.
int main() { std::puts("Groebner bases: GMP isn't installed"); }
#endif
