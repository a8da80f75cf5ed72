/*
 * Composes, inverts and checks permutations stored as image vectors, and keeps distinct ones in a
 * numbered hash set. The set lays the images end to end in points_, while slots_ holds the numbers
 * that lead to them. Both find and add locate a member through slot_of, whose search ends only
 * because some slot is free. The last functions turn products and kept points into steps on a
 * meter.
 */
#include "morvex-engine/src/domains/algebra/permutation.hpp"

#include <algorithm>
#include <cassert>
#include <numeric>
#include <set>

#include "base/src/hash.hpp"
#include "morvex-engine/src/diagnostics.hpp"

namespace morvex_engine::algebra {
namespace {

constexpr uint32_t free_slot = UINT32_MAX;

Diagnostic invalid(std::string_view operation) { return group_failure(DiagnosticCode::PermutationInvalid, operation); }

}  // namespace

RawPerm RawPerm::identity(uint32_t degree) {
  RawPerm identity{std::vector<uint32_t>(degree)};
  std::iota(identity.images.begin(), identity.images.end(), 0u);
  return identity;
}

// The degrees are compared here because compose_into merely asserts that they agree.
Result<RawPerm> RawPerm::compose(const RawPerm& a, const RawPerm& b) {
  if (a.images.size() != b.images.size()) return invalid("degree_mismatch");
  RawPerm product{std::vector<uint32_t>(a.images.size())};
  compose_into(product.images, a.images, b.images);
  return product;
}

// Needs a real permutation, since each image serves as an index. Images 1, 2, 0 give 2, 0, 1.
RawPerm RawPerm::inverse(const RawPerm& permutation) {
  RawPerm inverse{std::vector<uint32_t>(permutation.images.size())};
  for (uint32_t point = 0; point < inverse.images.size(); ++point) inverse.images[permutation.images[point]] = point;
  return inverse;
}

Result<void> validate_images(Images images, uint32_t degree) {
  if (images.size() != degree) return invalid("image_length");
  std::vector<bool> seen(degree);
  for (uint32_t image : images) {
    // Has to come before the lookup in `seen`, which has just `degree` entries. With the right
    // length, range and no repeats, every point is hit once.
    if (image >= degree) return invalid("image_out_of_range");
    if (seen[image]) return invalid("not_bijective");
    seen[image] = true;
  }
  return {};
}

std::vector<RawPerm> dedupe_perms(std::vector<RawPerm> permutations) {
  // When this vector grows, its elements are moved as well, so the views in `seen` also survive
  // that.
  std::vector<RawPerm> distinct;
  std::set<Images, decltype(std::ranges::lexicographical_compare)> seen;
  for (RawPerm& permutation : permutations) {
    // A vector that is moved keeps its memory, so the view stays good.
    if (seen.insert(permutation.images).second) distinct.push_back(std::move(permutation));
  }
  return distinct;
}

void compose_into(std::span<uint32_t> product, Images a, Images b) {
  assert(product.size() == a.size() && a.size() == b.size());
  // b[point] is read just before its place is written and not again, which is why `product` may be
  // `b`. `a` is read out of order. For a = 1, 2, 0 and b = 0, 2, 1 the product is 1, 0, 2.
  for (size_t point = 0; point < product.size(); ++point) product[point] = a[b[point]];
}

bool is_identity(Images images) {
  for (size_t point = 0; point < images.size(); ++point) {
    if (images[point] != point) return false;
  }
  return true;
}

// The number of slots starts as a power of two and only doubles, as the mask in slot_of requires.
PermutationSet::PermutationSet(uint32_t degree, size_t expected) : degree_(degree), slots_(4, free_slot) {
  points_.reserve(expected * degree);
}

// The slot that holds it, or the free one where it belongs.
size_t PermutationSet::slot_of(Images images) const {
  size_t slot = TextHash()({reinterpret_cast<const char*>(images.data()), images.size_bytes()});
  for (;; ++slot) {
    slot &= slots_.size() - 1;
    // Linear probing: a different member in the slot sends the search on to the next one, and the
    // mask wraps it at the end.
    if (slots_[slot] == free_slot || std::ranges::equal((*this)[slots_[slot]], images)) return slot;
  }
}

std::optional<uint32_t> PermutationSet::find(Images images) const {
  const uint32_t number = slots_[slot_of(images)];
  return number == free_slot ? std::nullopt : std::optional(number);
}

uint32_t PermutationSet::add(Images images) {
  assert(images.size() == degree_);
  if (size_ >= slots_.size() / 2) {
    slots_ = std::vector(2 * slots_.size(), free_slot);
    // A member's slot depends on the number of slots, so all are placed anew. The slot for the new
    // member is looked up after this for the same reason.
    for (uint32_t number = 0; number < size_; ++number) slots_[slot_of((*this)[number])] = number;
  }
  const size_t slot = slot_of(images);
  assert(slots_[slot] == free_slot);
  points_.insert(points_.end(), images.begin(), images.end());
  slots_[slot] = size_;
  return size_++;
}

Diagnostic group_failure(DiagnosticCode code, std::string_view operation) {
  return Diagnostic(code).detail("domain", "group").detail("operation", operation);
}

Result<void> spend_on_products(StepMeter meter, uint64_t products, uint32_t degree) {
  // One step for each product and one more for every full 32 points: at degree 100 a product costs
  // 4.
  if (!meter.spend(products * (1 + degree / 32))) return budget_exceeded();
  return {};
}

Result<void> spend_on_kept_points(StepMeter meter, uint64_t points) {
  // Two points make one step, rounded down over the whole amount.
  if (!meter.spend(points * sizeof(uint32_t) / 8)) return budget_exceeded();
  return {};
}

}  // namespace morvex_engine::algebra
