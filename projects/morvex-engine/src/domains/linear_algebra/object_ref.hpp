// MatrixObjectStore: the matrices of a session, by number. Entries stay for the life of the store.
//
// An interned entry never changes, and the same matrix always has the same one. An indexed assignment changes the
// assigned name only: `assign` writes into a copy, which becomes an entry of that name's own, and the next
// assignments change that own entry where it stands, as long as nothing else can still show it. `hold`, `release` and
// `keep` tell the store about whoever can; on interned entries they do nothing.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <unordered_map>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine::linear_algebra {

// The same in every process. Unequal matrices can have the same one.
uint64_t provisional_matrix_fingerprint(const MatrixValue& value);

// Without the limbs of long numbers, which the heap counts.
uint64_t bytes_in(const MatrixValue& value);

class MatrixObjectStore {
 public:
  size_t size() const { return entries_.size(); }
  uint64_t bytes() const { return bytes_; }
  bool contains(MatrixRef ref) const { return ref.value < size(); }

  MatrixRef intern(MatrixValue value);
  // Shares the stored matrix; nothing for a reference past the end.
  std::optional<MatrixValue> resolve_owning(MatrixRef ref) const;
  // How often the entry was changed in place.
  std::optional<uint64_t> revision(MatrixRef ref) const;

  // The running request has read the matrix into this value and may still show it. False: no note was needed.
  bool hold(MatrixRef ref, ValueId value);
  // It no longer does.
  void release(MatrixRef ref, ValueId value);
  // Something else holds the matrix from now on, so the entry never changes again.
  void keep(MatrixRef ref);

  // Lets `change` write into the matrix and returns the reference to bind to the assigned name. `first` is the next
  // free value at the time when the run began: a note from before belongs to somebody else.
  // A `change` that fails leaves the store as it was: it tests and converts everything before its first write.
  Result<MatrixRef> assign(MatrixRef ref, ValueId first, const std::function<Result<void>(MatrixValue&)>& change);

 private:
  struct Entry {
    MatrixValue value;
    bool fixed;  // interned, or kept by something
    uint64_t revision = 0;
    std::optional<ValueId> held_by = std::nullopt;
  };

  StableVector<Entry> entries_;
  std::unordered_multimap<uint64_t, uint64_t> interned_;  // fingerprint to entry
  uint64_t bytes_ = 0;
};

}  // namespace morvex_engine::linear_algebra
