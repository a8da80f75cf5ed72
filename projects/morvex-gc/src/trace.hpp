// Objects of a heap that refer to one another, and how a collection follows them. The engine keeps none at present:
// the tables stay empty, and numbers need roots only.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace morvex_gc {

struct GcObjectId {
  std::uint32_t index;
  std::uint32_t generation;
};

struct ObjectSlot {
  std::byte* payload = nullptr;  // null in a free slot
  std::uint32_t generation = 1;  // names the object together with the index; never 0
  bool marked = false;
};

struct ObjectTable {
  std::vector<ObjectSlot> slots;
  std::vector<std::uint32_t> free_slots;
};

class Tracer {
 public:
  virtual ~Tracer() = default;
  virtual void mark_object(GcObjectId object) = 0;
  virtual void mark_allocation(std::byte* payload) = 0;  // may be null
};

class ObjectGraph {
 public:
  virtual ~ObjectGraph() = default;
  // Tells the tracer everything that the object refers to.
  virtual void trace_object(GcObjectId object, Tracer& tracer) = 0;
};

class EmptyObjectGraph final : public ObjectGraph {
 public:
  void trace_object(GcObjectId, Tracer&) override {}
};

}  // namespace morvex_gc
