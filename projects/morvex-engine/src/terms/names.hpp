// The names in a value.
#pragma once

#include <cstdint>
#include <vector>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

// All that occur in the term, bound ones too, each once. Remembered for each term.
const std::vector<SymbolId>& names_in(Session& session, TermId term);

// In the matrix-surface mode a value is final: a name in it had no value when it was computed, and doesn't take one
// later. Whoever has to evaluate a value again adds it here, and its names have no values while this lives. Outside
// that mode nothing is hidden.
class FinalValues {
 public:
  explicit FinalValues(Session& session);
  FinalValues(const FinalValues&) = delete;
  FinalValues& operator=(const FinalValues&) = delete;
  ~FinalValues();

  void add(TermId value);

 private:
  Session& session_;
  const uint32_t frames_;
};

}  // namespace morvex_engine
