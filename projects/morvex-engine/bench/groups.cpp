// What a stabiliser chain takes, in products of permutations.
#include <algorithm>
#include <vector>

#include "base/src/measure.hpp"
#include "base/src/random.hpp"
#include "morvex-engine/src/domains/algebra/bsgs.hpp"

int main() {
  using namespace morvex_engine::algebra;
  constexpr uint32_t degree = 40;
  Random random(1);
  // Both start as the identity, and shuffling the images keeps each point exactly once, so they
  // remain permutations. The fixed seed matters, since the work for a chain depends on its
  // generators.
  std::vector generators(2, RawPerm::identity(degree));
  for (RawPerm& generator : generators) std::ranges::shuffle(generator.images, random);

  const double chain = best_time([&] { keep(BsgsChain::from_generators(generators, degree)); });
  // One product of the same degree serves as the unit.
  const double product = best_time([&] { keep(RawPerm::compose(generators[0], generators[1])); });
  print_ratio("chain of two random generators of degree 40 / one product", chain / product, 600'000);
}
