// Permutations for tests, and groups the slow way: as the closure of their generators under products.
#pragma once

#include <algorithm>
#include <numeric>
#include <set>
#include <span>
#include <vector>

#include "base/src/random.hpp"
#include "morvex-engine/src/domains/algebra/permutation.hpp"
#include "morvex-engine/src/domains/group/types.hpp"
#include "morvex-engine/tests/domains/algebra/outcomes.hpp"

namespace morvex_engine::algebra {

using Perms = std::vector<RawPerm>;

inline std::string said(const RawPerm& permutation) { return said(permutation.images); }

// The right factor acts first. Both must have the same degree, because a refusal is unwrapped
// here.
inline RawPerm operator*(const RawPerm& a, const RawPerm& b) { return RawPerm::compose(a, b).value(); }

// Starts from the identity and overwrites images, so the cycles must be disjoint; overlapping ones
// would not be composed. The remainder closes each cycle: 0, 1, 2 gives the images 1 2 0.
inline RawPerm cycles(uint32_t degree, const std::vector<std::vector<uint32_t>>& cycles) {
  RawPerm permutation = RawPerm::identity(degree);
  for (const auto& cycle : cycles) {
    for (size_t i = 0; i < cycle.size(); ++i) permutation.images[cycle[i]] = cycle[(i + 1) % cycle.size()];
  }
  return permutation;
}

// (first first+1 ... degree-1)
inline RawPerm rotation(uint32_t degree, uint32_t first = 0) {
  std::vector<uint32_t> points(degree - first);
  std::iota(points.begin(), points.end(), first);
  return cycles(degree, {points});
}

// Needs at least two points. The rotation comes first and the transposition second, an order on
// which lists of images for these generators depend.
inline Perms symmetric(uint32_t degree) { return {rotation(degree), cycles(degree, {{0, 1}})}; }

inline RawPerm shuffled(Random& random, uint32_t degree) {
  RawPerm permutation = RawPerm::identity(degree);
  std::ranges::shuffle(permutation.images, random);
  return permutation;
}

// Powers and short cycles among them, since shuffles alone nearly always give the whole symmetric group or its half.
inline Perms random_generators(Random& random, uint32_t degree) {
  // Between none and three generators, so callers must carry the degree separately.
  Perms generators(random.below(4));
  for (RawPerm& generator : generators) {
    // The shuffle is kept apart from the generator, which becomes one of its first six powers.
    const RawPerm first = generator = shuffled(random, degree);
    for (uint64_t power = random.below(6); power > 0; --power) generator = generator * first;
    // Two images of one permutation are distinct, so this is a true transposition. The degree is
    // tested first, since smaller permutations have no second image.
    if (degree >= 2 && random.one_in(3)) generator = cycles(degree, {{first.images[0], first.images[1]}});
  }
  return generators;
}

inline RawPerm random_member(Random& random, const std::set<RawPerm>& group) {
  return *std::next(group.begin(), static_cast<std::ptrdiff_t>(random.below(group.size())));
}

inline std::set<RawPerm> closure(const Perms& generators, uint32_t degree) {
  std::set<RawPerm> group{RawPerm::identity(degree)};
  // Holds elements not yet multiplied by the generators. Each enters once, when the set reports it
  // as new, so the loop ends. Inverses need no separate step, because in a finite group they are
  // powers.
  for (Perms open{*group.begin()}; !open.empty();) {
    const RawPerm element = std::move(open.back());
    open.pop_back();
    for (const RawPerm& generator : generators) {
      if (const auto [product, is_new] = group.insert(element * generator); is_new) open.push_back(*product);
    }
  }
  return group;
}

// Copies the images without checking them, so that malformed permutations reach the code under
// test.
inline std::vector<group::Permutation> given(const Perms& permutations) {
  std::vector<group::Permutation> requested;
  for (const RawPerm& permutation : permutations) requested.push_back({permutation.images});
  return requested;
}

}  // namespace morvex_engine::algebra
