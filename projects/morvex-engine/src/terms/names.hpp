// The names in a value, and what a name stands for.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

// All that occur in the term, bound ones too, each once. Remembered for each term.
const std::vector<SymbolId>& names_in(Session& session, TermId term);

// Whether reading the name gives anything but the name: its value, or the refusal for a local that has lost its value.
bool is_worth_reading(const Session& session, SymbolId name);
// The name of a head, if reading it is worth while. In the matrix-surface mode no head is read.
std::optional<SymbolId> head_to_read(const Session& session, ExtensionOperatorId head);
// Functions of the language begin with a capital, also those that aren't built.
bool is_of_language(const Session& session, ExtensionOperatorId head);
bool has_rules(const Session& session, ExtensionOperatorId head);
bool has_rules(const Session& session, SymbolId name);

// How often anything was changed that a request could change outside itself. If it is the same afterwards, nothing was.
struct Changes {
  explicit Changes(const Session& session);
  uint64_t definitions, assignments;
  bool operator==(const Changes&) const = default;
};

// The names that are added have no values while this lives, or until they are released.
class HiddenNames {
 public:
  explicit HiddenNames(Session& session);
  HiddenNames(const HiddenNames&) = delete;
  HiddenNames& operator=(const HiddenNames&) = delete;
  ~HiddenNames() { release(); }

  void add(SymbolId name);
  bool hides_any() const;
  void release();

 private:
  Session& session_;
  const uint32_t frames_;
};

// In the matrix-surface mode a value is final: a name in it had no value when it was computed, and doesn't take one
// later. Whoever has to evaluate a value again adds it here, and its names have no values while this lives. Outside
// that mode nothing is hidden.
class FinalValues {
 public:
  explicit FinalValues(Session& session) : session_(session), hidden_(session) {}

  void add(TermId value);

 private:
  Session& session_;
  HiddenNames hidden_;
};

}  // namespace morvex_engine
