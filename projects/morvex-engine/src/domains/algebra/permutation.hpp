// Permutations of the points 0 to degree - 1, as the vectors of their images. In a∘b, b acts first.
//
// Also what all work on groups shares: the limit on what is held, and what a product and a kept point cost.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::algebra {

using Images = std::span<const uint32_t>;  // a permutation that somebody else holds

struct RawPerm {
  std::vector<uint32_t> images;

  static RawPerm identity(uint32_t degree);
  static Result<RawPerm> compose(const RawPerm& a, const RawPerm& b);  // fails when the degrees differ
  static RawPerm inverse(const RawPerm& permutation);

  auto operator<=>(const RawPerm&) const = default;
};

// Whether the images are those of a permutation of that degree. The first offending entry decides the failure.
Result<void> validate_images(Images images, uint32_t degree);

// The first occurrence of each permutation, in the order given.
std::vector<RawPerm> dedupe_perms(std::vector<RawPerm> permutations);

// a∘b. All three have one degree; `product` may be `b`, but not `a`.
void compose_into(std::span<uint32_t> product, Images a, Images b);
bool is_identity(Images images);

// Distinct permutations of one degree in one block of memory, numbered in the order in which they came.
class PermutationSet {
 public:
  // Memory for `expected` members is taken at once.
  PermutationSet(uint32_t degree, size_t expected);

  uint32_t degree() const { return degree_; }
  uint32_t size() const { return size_; }
  Images operator[](uint32_t number) const { return Images(points_).subspan(size_t{number} * degree_, degree_); }
  std::optional<uint32_t> find(Images images) const;
  // For a permutation that is no member yet. Gives its number.
  uint32_t add(Images images);

  // The same members under the same numbers.
  bool operator==(const PermutationSet& other) const {
    return degree_ == other.degree_ && size_ == other.size_ && points_ == other.points_;
  }

 private:
  size_t slot_of(Images images) const;

  uint32_t degree_, size_ = 0;
  std::vector<uint32_t> points_;
  std::vector<uint32_t> slots_;  // open addressing: the numbers of the members, at most half full
};

// The most that one list of elements or of cosets, or one element table, holds: permutations times degree.
inline constexpr uint64_t max_held_points = uint64_t{1} << 26;

// A refusal of the group domain, named by one word.
Diagnostic group_failure(DiagnosticCode code, std::string_view operation);

// Both fail with budget_exceeded().
Result<void> spend_on_products(StepMeter meter, uint64_t products, uint32_t degree);
Result<void> spend_on_kept_points(StepMeter meter, uint64_t points);

}  // namespace morvex_engine::algebra
