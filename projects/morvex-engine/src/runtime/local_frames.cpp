/*
 * Keeps the entries of all open frames in one stack, and for each name the position of its
 * innermost entry. Each entry remembers the one it hides, so a lookup starts at the right entry
 * and closing a frame brings back what was visible before. Closing also records how a Module's
 * locals ended.
 */
#include "morvex-engine/src/runtime/local_frames.hpp"

#include <cassert>

namespace morvex_engine {

void LocalFrames::close_to(uint32_t depth) noexcept {
  while (starts_.size() > depth) {
    while (entries_.size() > starts_.back()) {
      const Entry& entry = entries_.back();
      // Entries leave in reverse order, so this one is the innermost of its name and what it hides
      // becomes visible again.
      innermost_.find(entry.name)->second = entry.hides;
      if (entry.ending) {
        entry.ending->with_value = entry.binding.kind != LocalBinding::Kind::Cleared;
        entry.ending->always_with_value &= entry.ending->with_value;
      }
      assignments_ -= entry.assignments;
      entries_.pop_back();
    }
    starts_.pop_back();
  }
  if (entries_.empty()) innermost_.clear();
}

// A cleared entry is returned too, so the caller can tell it from a name that no frame holds.
const LocalBinding* LocalFrames::find(SymbolId name) const {
  const auto found = innermost_.find(name);
  return found == innermost_.end() || found->second == none ? nullptr : &entries_[found->second].binding;
}

const LocalBinding* LocalFrames::find_value(SymbolId name) const {
  const auto found = innermost_.find(name);
  uint32_t at = found == innermost_.end() ? none : found->second;
  while (at != none && entries_[at].binding.kind == LocalBinding::Kind::Cleared) at = entries_[at].hides;
  return at == none ? nullptr : &entries_[at].binding;
}

void LocalFrames::declare(SymbolId name, LocalBinding binding) {
  assert(!starts_.empty());
  uint32_t& holder = innermost_.try_emplace(name, none).first->second;
  // If the innermost frame starts at 3, a holder at 4 is overwritten, while one at 2 lies further
  // out and is hidden by a new entry.
  if (holder != none && holder >= starts_.back()) {
    entries_[holder].binding = binding;
    return;
  }
  entries_.push_back({name, holder, binding});
  holder = static_cast<uint32_t>(entries_.size() - 1);
}

void LocalFrames::declare_local(SymbolId name, LocalBinding binding) {
  declare(name, binding);
  // Growth of an unordered_map doesn't move its elements, so the entry can keep this pointer until
  // its frame closes.
  entries_[innermost_.at(name)].ending = &endings_[name];
}

std::optional<LocalFrames::Ending> LocalFrames::ending_of(SymbolId name) const {
  const auto found = endings_.find(name);
  return found == endings_.end() || find(name) ? std::nullopt : std::optional(found->second);
}

bool LocalFrames::assign(SymbolId name, LocalBinding binding) {
  const auto found = innermost_.find(name);
  if (found == innermost_.end() || found->second == none) return false;
  Entry& entry = entries_[found->second];
  entry.binding = binding;
  ++entry.assignments;
  ++assignments_;
  return true;
}

}  // namespace morvex_engine
