#pragma once

#include <cstdint>

namespace kestil_types {

// A node of one arena.
struct NodeId {
  std::uint64_t value;
  bool operator==(const NodeId&) const = default;
};

}  // namespace kestil_types
