// The polynomial rings that a session knows.
#pragma once

#include "morvex-types/src/ids.hpp"

namespace morvex_engine::polynomial {

using morvex_types::RingId;

struct RingDescriptor;

class RingTable {
 public:
  // Null for a ring that nobody made.
  const RingDescriptor* get(RingId ring) const;
};

}  // namespace morvex_engine::polynomial
