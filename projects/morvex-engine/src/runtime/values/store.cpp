/*
 * Appends values to the session's store; the position of each becomes its id.
 */
#include "morvex-engine/src/runtime/values/store.hpp"

#include "morvex-engine/src/runtime/append.hpp"

namespace morvex_engine {

ValueId ValueStore::insert(StoredValue value) { return ValueId(append(values_, std::move(value))); }

}  // namespace morvex_engine
