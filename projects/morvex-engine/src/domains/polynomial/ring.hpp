// The polynomial rings that a session knows.
#pragma once

#include "morvex-engine/src/domains/algebra/field_table.hpp"
#include "morvex-types/src/ids.hpp"

namespace morvex_engine::polynomial {

using morvex_types::RingId;

struct RingDescriptor;

class RingTable {
 public:
  // Null for a ring that nobody made.
  const RingDescriptor* get(RingId ring) const;

  // The session's one table of fields.
  algebra::FieldTable& fields() { return fields_; }
  const algebra::FieldTable& fields() const { return fields_; }

 private:
  algebra::FieldTable fields_;
};

}  // namespace morvex_engine::polynomial
