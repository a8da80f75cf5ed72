/*
 * Withdraws roots by id through a linear search, and brings a payload's header up to date after
 * one of several roots has gone.
 */
#include "morvex-gc/src/root.hpp"

#include <algorithm>

namespace morvex_gc {

bool RootRegistry::unregister(std::uint64_t root_id) {
  const auto root = std::ranges::find(object_roots, root_id, &ObjectRoot::root_id);
  if (root == object_roots.end()) return false;
  object_roots.erase(root);
  return true;
}

bool RootRegistry::unregister_numeric(std::uint64_t root_id) {
  // A vacant entry keeps a list link in root_id, which could equal the wanted id.
  const auto root =
      std::ranges::find_if(numeric_, [=](const GcRoot& entry) { return entry.ptr && entry.root_id == root_id; });
  if (root == numeric_.end()) return false;
  remove(static_cast<std::uint32_t>(root - numeric_.begin()));
  return true;
}

// The header's count stops at many_roots, so it is taken anew, not lowered; with entries 2, 5 and
// 7, losing 2 makes first_root 5.
void RootRegistry::find_lowest(std::uint64_t* payload) noexcept {
  const auto same = [=](const GcRoot& root) { return root.ptr == payload; };
  ObjectHeader& header = ObjectHeader::of(payload);
  header.first_root = static_cast<std::uint32_t>(std::ranges::find_if(numeric_, same) - numeric_.begin());
  header.roots = static_cast<std::uint16_t>(
      std::min<std::ptrdiff_t>(std::ranges::count_if(numeric_, same), ObjectHeader::many_roots));
}

}  // namespace morvex_gc
