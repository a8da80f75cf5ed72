// What the solver found, and how much of all solutions that is.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "morvex-engine/src/names.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine::solve {

enum class CoverageStatus : uint8_t {
  Complete,  // there is no other solution
  CompleteUnderAssumptions,
  CertifiedSubset,  // all are solutions, and there may be more
  CertifiedSuperset,
  LocalOnly,  // found with machine numbers
  Probable,
  ResourceLimited,
  Unsupported,
  Invalid,
};
std::string_view as_str(CoverageStatus coverage);  // the enumerator's name

struct SolutionBranch {
  enum class Form : uint8_t { Isolated = 1, Particular };  // the latter is one of an infinite family

  std::vector<morvex_numeric::NumericValue> values;  // one for each unknown, in their order
  Form form = Form::Isolated;
};

// How far a solution in machine numbers can be trusted.
struct NumericNote {
  std::string text;
  double estimate;  // of the conditioning
  bool is_within_threshold;
};

struct SolutionSet {
  std::vector<SymbolId> unknowns;
  std::vector<SolutionBranch> branches;
  CoverageStatus coverage;
  std::optional<NumericNote> numeric_note = std::nullopt;
};

struct SolveOutcome {
  TermId term;                      // the lists of rules, or the question
  Result<CoverageStatus> coverage;  // of the rules, or why the question comes back
};

}  // namespace morvex_engine::solve
