// BsgsChain: the stabiliser chain of a permutation group, which gives its order and tells its members.
//
// The base ascends: each point is the least that the stabiliser of the points before it moves. A chain doesn't change
// once it is built, and holds at most `max_chain_points`.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "morvex-engine/src/domains/algebra/permutation.hpp"
#include "morvex-numeric/src/value/integer.hpp"

namespace morvex_engine::algebra {

using morvex_numeric::Integer;

// The elements of the largest quotient alone fill `max_held_points`. Its generators and its index need a little more.
inline constexpr uint64_t max_chain_points = max_held_points + 14 * 8192;

class BsgsChain {
 public:
  // The generators are permutations of that degree.
  static Result<BsgsChain> from_generators(std::span<const RawPerm> generators, uint32_t degree, StepMeter meter = {});

  uint32_t degree() const { return degree_; }
  const Integer& order() const { return order_; }
  std::vector<uint32_t> base() const;
  // Of the base point of that level, under the stabiliser of the base points before it.
  std::span<const uint32_t> orbit(size_t level) const { return levels_[level].orbit; }
  // They generate the stabiliser of the base points before that level; none beyond the last.
  std::vector<const RawPerm*> strong_generators(size_t level) const;

  // False for what is no permutation of that degree. Fails only when the steps are gone.
  Result<bool> contains(const RawPerm& permutation, StepMeter meter = {}) const;
  // The least element of the coset x∘G, images compared from the front.
  Result<RawPerm> least_in_coset(RawPerm x, StepMeter meter = {}) const;
  // Each once, the identity first. Refused when they are more than `max_held_points`.
  Result<std::vector<RawPerm>> all_elements(StepMeter meter = {}) const;

 private:
  class Builder;

  // For each point y of the orbit one element u_y of the level's group takes the base point to y.
  struct Level {
    std::vector<uint32_t> orbit;       // the base point first
    std::vector<uint32_t> position;    // of each point in the orbit
    std::vector<RawPerm> inverses;     // of the u_y, in the order of the orbit
    std::vector<uint32_t> generators;  // places in `generators_`

    uint32_t point() const { return orbit.front(); }
  };

  explicit BsgsChain(uint32_t degree) : degree_(degree) {}
  // Whether it belongs to the group of level `first`. Works in `rest`.
  Result<bool> sift(std::span<uint32_t> rest, size_t first, StepMeter meter) const;

  std::vector<Level> levels_;
  std::vector<RawPerm> generators_;
  Integer order_ = 1;
  uint32_t degree_;
};

inline Diagnostic chain_too_large() { return group_failure(DiagnosticCode::NumericResourceLimit, "chain_too_large"); }

}  // namespace morvex_engine::algebra
