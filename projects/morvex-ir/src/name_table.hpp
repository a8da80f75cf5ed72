// Names to dense ids, 0, 1, 2, ... in the order in which they first came. Names are compared byte for byte,
// and none is ever removed. Symbols and extension heads each have a table of this kind.
#pragma once

#include <cassert>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/src/hash.hpp"
#include "base/src/stable_vector.hpp"

namespace morvex_ir {

template <class Id>
class NameTable {
 public:
  Id intern(std::string_view name) {
    if (const auto known = find(name)) return *known;
    const Id id(static_cast<uint32_t>(names_.size()));
    // The key is a view of the stored name. Should memory run out in between, the name stays without a
    // meaning and nothing else is wrong.
    const std::string& stored = names_.emplace_back(name);
    index_.emplace(stored, id);
    return id;
  }

  std::optional<Id> find(std::string_view name) const {
    const auto entry = index_.find(name);
    if (entry == index_.end()) return std::nullopt;
    return entry->second;
  }

  std::size_t size() const { return names_.size(); }
  bool contains(Id id) const { return id.value < names_.size(); }
  const std::string& name(Id id) const { return names_[id.value]; }

 private:
  StableVector<std::string> names_;
  std::unordered_map<std::string_view, Id, TextHash> index_;
};

}  // namespace morvex_ir
