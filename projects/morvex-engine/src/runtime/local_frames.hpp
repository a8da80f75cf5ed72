// LocalFrames: the names that scopes have declared, frame by frame, shared by all runs of a session.
//
// Looking a name up costs the same however many frames are open. Entries are copied out, because any of them may
// change as soon as something else runs.
//
// A Module's local has the same name in every call, and a function or a stored term can carry that name out of its
// scope. So it is remembered how each of them ended.
#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

// What a name stands for, in a frame or in the session's definitions.
struct LocalBinding {
  enum class Kind : uint8_t {
    Term,
    Matrix,
    Cleared,   // only in frames: the name has no value here, whatever is behind it
    Residual,  // only in definitions: the term is evaluated at each reading
  };
  Kind kind = Kind::Cleared;
  TermId term;       // of `Term` and `Residual`
  MatrixRef matrix;  // of `Matrix`

  static LocalBinding of(TermId term) { return {Kind::Term, term, {}}; }
  static LocalBinding of(MatrixRef matrix) { return {Kind::Matrix, {}, matrix}; }
  static LocalBinding residual(TermId term) { return {Kind::Residual, term, {}}; }
  static LocalBinding cleared() { return {}; }
  bool operator==(const LocalBinding&) const = default;
};

class LocalFrames {
 public:
  uint32_t depth() const { return static_cast<uint32_t>(starts_.size()); }
  void open() { starts_.push_back(static_cast<uint32_t>(entries_.size())); }
  void close_to(uint32_t depth) noexcept;  // closes all frames above; nothing when there are none

  const LocalBinding* find(SymbolId name) const;        // the innermost holder; good until the next change
  const LocalBinding* find_value(SymbolId name) const;  // the innermost value, also where the name is cleared since
  void declare(SymbolId name, LocalBinding binding);    // in the innermost frame; one must be open
  bool assign(SymbolId name, LocalBinding binding);     // in the innermost holder; false: no frame holds the name
  bool holds_bindings() const { return !entries_.empty(); }
  uint64_t assignments() const { return assignments_; }  // to names that are still held

  void declare_local(SymbolId name, LocalBinding binding);  // `declare` for a Module's local
  struct Ending {
    bool with_value = false;        // the last time
    bool always_with_value = true;  // so the name can't stand for itself in anything that was stored
  };
  // Nothing for a name that is no Module's local, and while a frame holds it.
  std::optional<Ending> ending_of(SymbolId name) const;

 private:
  static constexpr uint32_t none = UINT32_MAX;
  struct Entry {
    SymbolId name;
    uint32_t hides;  // the entry of the same name further out, or `none`
    LocalBinding binding;
    Ending* ending = nullptr;  // of a Module's local
    uint64_t assignments = 0;
  };

  std::vector<Entry> entries_;                        // innermost last
  std::vector<uint32_t> starts_;                      // the first entry of each frame
  std::unordered_map<SymbolId, uint32_t> innermost_;  // `none` once a name has left
  std::unordered_map<SymbolId, Ending> endings_;
  uint64_t assignments_ = 0;
};

}  // namespace morvex_engine
