// Products, common divisors and factors next to a million small products of GMP, and what the road adds to a run of
// the provider.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "base/src/measure.hpp"
#include "morvex-engine/src/domains/polynomial/provider.hpp"
#include "morvex-engine/src/reasoning/from_domain.hpp"
#include "morvex-engine/src/reasoning/semantic_entry.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/tests/domains/polynomial/groebner/ideals.hpp"

#if __has_include(<gmp.h>)
#include "million_products.hpp"
#endif

namespace {

using namespace morvex_engine;
using namespace morvex_engine::polynomial;
using namespace morvex_engine::polynomial::testing;

// A session with its polynomial tools. The order of the members matters: domains refers into
// session, and ideals is built from the rings of domains. References that put gives belong to this
// session's store.
struct Bench {
  Session session;
  DomainState& domains = session.domains();
  Ideals ideals{domains.rings};

  PolynomialRef put(CanonicalPolynomial polynomial) {
    return domains.polynomials.intern(std::move(polynomial), domains.rings);
  }
  PolynomialRequest katsura(std::string_view coefficients, int n) {
    request::GroebnerF4 question{{{}, no_limit, no_limit}};
    for (CanonicalPolynomial& each : ideals.katsura(coefficients, n))
      question.generators.push_back(put(std::move(each)));
    return {std::move(question)};
  }
  // Calls the provider directly, without the goal, the budget or the record that ask goes through,
  // so one request can be run again and again.
  double time_of_run(const PolynomialRequest& request) {
    return best_time([&] { keep(execute_polynomial_with_rings(request, domains.rings, domains.polynomials).value()); });
  }
  // With the budget of one request. Gives the steps that it took.
  uint64_t ask(PolynomialRequest request) {
    // A new root for each question, so that the steps counted at the end are those of this
    // question alone.
    session.control = SharedExecutionControl::new_root();
    SemanticOutcome outcome =
        execute_domain_goal(session, {std::make_shared<const PolynomialRequest>(std::move(request))}).value();
    // Read before the outcome is moved away in the next statement.
    const bool is_new = std::holds_alternative<Answered>(outcome);
    ResultRecord record =
        computation_from_domain(session, domain_result_from_semantic_outcome(session, std::move(outcome)).value());
    // An answer found on file would make the figures measure a lookup. So within one session each
    // call needs a question that wasn't asked before.
    if (!is_new || record.status != ResultStatus::Exact) {
      std::puts("the question wasn't new, or its answer isn't exact");
      std::exit(1);
    }
    // The record stays in the session, which is how new_sums fills one up.
    session.results.insert(std::move(record));
    return SharedExecutionControl::root_budget - **session.control->budget;
  }
};

[[maybe_unused]] void runs(double unit) {
  Bench bench;
  Ideals& ideals = bench.ideals;
  const auto row = [&](std::string name, PolynomialRequest request, double bar) {
    print_ratio(name + " / a million products of GMP", bench.time_of_run(request) / unit, bar);
  };

  const RingId four = ideals.ring("Q", "xyzt");
  CanonicalPolynomial power = ideals.read(four, "1");
  // Ends as (1 + x + y + z + t)^10, which has 1001 terms, the monomials of degree up to 10 in four
  // variables.
  for (int i = 0; i < 10; ++i) power = *mul_polynomial(power, ideals.read(four, "1 + x + y + z + t"), ideals.rings);
  // Must be built before the next statement moves power into the store.
  const PolynomialRef next = bench.put(*add_polynomial(power, ideals.read(four, "1"), ideals.rings));
  row("f (f + 1), f = (1 + x + y + z + t)^10, over Q", {request::Mul{bench.put(std::move(power)), next}}, 4);

  Random random(1);
  const auto dense = [&] {
    PolynomialBuilder builder(ideals.ring(word_prime, "x"));
    for (uint32_t exponent = 0; exponent <= 2000; ++exponent)
      builder.push_term(random.between(1, 2147483628), {exponent});
    return bench.put(builder.build(ideals.rings).value());
  };
  // A braced list is evaluated from left to right, so the two polynomials are drawn in a fixed
  // order, and the second continues the random numbers of the first.
  row("gcd, degree 2000 over GF(p)", {request::Gcd{dense(), dense()}}, 2);

  // a is both the leading and the constant coefficient, so a search for rational roots p/q by
  // divisors would face 161,280 choices for p and as many for q, some 26 billion pairs.
  const PolynomialRef cubic =
      bench.put(ideals.read(ideals.ring("Q", "x"), "9200527969062830400x^3 + x + 9200527969062830400"));
  row("factors of a x^3 + x + a, 161,280 divisors of a", {request::Factor{cubic, 64, 64}}, 0.02);
}

void basis_on_the_road(std::string_view coefficients, std::string field) {
  double whole = 1e9, direct = 1e9;  // the best of several rounds in turn, so that a busy machine slows both
  for (int round = 0; round < 3; ++round) {
    // Each run needs a new session, because ask refuses a known question. So this time includes
    // making the session and the ideal, while the direct run below has both made before its clock
    // starts.
    whole = std::min(whole, best_time([&] {
                       Bench fresh;
                       fresh.ask(fresh.katsura(coefficients, 6));
                     }));
    Bench bench;
    direct = std::min(direct, bench.time_of_run(bench.katsura(coefficients, 6)));
  }
  print_ratio("F4, katsura 6 over " + field + ", planned and checked / one run of the provider", whole / direct, 3.3);
}

// The time of 100 new sums, the best of several sessions.
double new_sums(int earlier) {
  double best = 1e9;
  for (int round = 0; round < 5; ++round) {
    Bench bench;
    const RingId ring = bench.ideals.ring("Q", "x");
    // The number makes the question new. The untimed calls use 0 to earlier - 1 and the timed ones
    // go on from earlier, so none comes twice in a session.
    const auto ask = [&](int number) {
      bench.ask({request::Add{bench.put(bench.ideals.read(ring, "x^2 + " + std::to_string(number))),
                              bench.put(bench.ideals.read(ring, "x + 1"))}});
    };
    for (int i = 0; i < earlier; ++i) ask(i);
    // Timed by hand, since best_time could run the same sums again, and they would be known by
    // then.
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 100; ++i) ask(earlier + i);
    best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
  return best;
}

}  // namespace

int main() {
#if __has_include(<gmp.h>)
  runs(million_products());
#endif
  basis_on_the_road(word_prime, "GF(p)");
  basis_on_the_road("Q", "Q");
  Bench bench;
  // Below 1, the question fits into the budget of one request. The cast keeps the division from
  // being one of integers, which would give 0 for such a share.
  print_ratio("F4, katsura 7 over Q, planned and checked: its steps / those of one request",
              static_cast<double>(bench.ask(bench.katsura("Q", 7))) / SharedExecutionControl::root_budget, 1);
  print_ratio("a new sum after 20,000 others / after 100", new_sums(20'000) / new_sums(100), 3);
}
