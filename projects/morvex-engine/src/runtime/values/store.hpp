// ValueStore: the values of a session that are no terms, by number. Nothing is ever removed.
#pragma once

#include <cstdint>
#include <memory>
#include <variant>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-rewriter/src/pattern.hpp"

namespace morvex_engine {

// A pattern that an operation tests terms with while a request runs.
struct StoredPattern {
  morvex_rewriter::TermPattern pattern;
  bool rejects = false;  // choose what doesn't match
};

struct NullValue {};

using StoredValue = std::variant<std::unique_ptr<DomainResult>,  // never null, like the pattern
                                 TermId, bool, NullValue, MatrixRef, std::unique_ptr<const StoredPattern>>;
static_assert(sizeof(StoredValue) == 16);

class ValueStore {
 public:
  ValueId insert(StoredValue value);
  const StoredValue* find(ValueId id) const { return id.value < values_.size() ? &values_[id.value] : nullptr; }
  size_t size() const { return values_.size(); }

 private:
  StableVector<StoredValue> values_;
};

}  // namespace morvex_engine
