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
  const auto root =
      std::ranges::find_if(numeric_, [=](const GcRoot& entry) { return entry.ptr && entry.root_id == root_id; });
  if (root == numeric_.end()) return false;
  remove(static_cast<std::uint32_t>(root - numeric_.begin()));
  return true;
}

std::uint64_t RootRegistry::add(std::uint64_t* payload, std::uint8_t kind) {
  std::uint32_t entry = last_vacant_;
  if (entry == none) {
    entry = static_cast<std::uint32_t>(numeric_.size());
    numeric_.emplace_back();
  } else {
    last_vacant_ = static_cast<std::uint32_t>(numeric_[entry].root_id);
  }
  numeric_[entry] = {payload, next_root_id_, kind};

  ObjectHeader& header = ObjectHeader::of(payload);
  header.first_root = header.roots == 0 ? entry : std::min(header.first_root, entry);
  if (header.roots < ObjectHeader::many_roots) ++header.roots;
  return next_root_id_++;
}

void RootRegistry::remove(std::uint32_t entry) noexcept {
  std::uint64_t* const payload = numeric_[entry].ptr;
  numeric_[entry] = {nullptr, last_vacant_, 0};
  last_vacant_ = entry;

  ObjectHeader& header = ObjectHeader::of(payload);
  if (header.roots == 1) {
    header.roots = 0;
    return;
  }
  const auto same = [=](const GcRoot& root) { return root.ptr == payload; };
  header.first_root = static_cast<std::uint32_t>(std::ranges::find_if(numeric_, same) - numeric_.begin());
  header.roots = static_cast<std::uint16_t>(
      std::min<std::ptrdiff_t>(std::ranges::count_if(numeric_, same), ObjectHeader::many_roots));
}

}  // namespace morvex_gc
