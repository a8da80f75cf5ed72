// What the calls of a rule put into its compiled request.
//
// The request is compiled once, with the parameters standing for terms that aren't known yet. Every constant of the
// program that mentions one is listed here. A call copies the constants, puts its arguments into the listed ones and
// runs. Questions to domains, and rules that the request defines, are copied with the arguments in them.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "morvex-engine/src/execution/compiled_request.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-rewriter/src/binder.hpp"
#include "morvex-vm/src/slot.hpp"

namespace morvex_engine {

class Session;

// Which part of a term is meant: none, one or two steps down. The held argument of a form that binds names is taken
// out after the whole form got the values, so that the names keep their meaning.
struct CapturePath {
  uint8_t steps = 0;
  uint8_t child[2] = {};
};

struct RuleParameters {
  struct Term {
    uint32_t constant;  // of the program; during compilation the value that it is loaded into
    TermId whole;
    CapturePath path;
  };
  struct Pattern {
    uint32_t constant;
    ValueId pattern;
  };
  std::vector<Term> terms;
  std::vector<Pattern> patterns;
  std::vector<uint32_t> provider_calls;  // by their number
  std::vector<uint32_t> rules;           // the instructions that register one

  bool empty() const { return terms.empty() && patterns.empty() && provider_calls.empty() && rules.empty(); }
};

struct FilledRequest {
  std::shared_ptr<const CompiledRequest> request;  // as compiled, or a copy with questions and rules of its own
  std::vector<morvex_vm::VmConstant> constants;    // in place of the program's
};

// In the matrix-surface mode the terms of a question have hidden names in the place of the arguments. This gives the
// argument for such a name, and any other term as it is.
TermId behind_hidden_name(const Session& session, TermId term);

// Nothing: an argument has no place in the request, and the call stays unevaluated.
Result<std::optional<FilledRequest>> fill_parameters(Session& session, std::shared_ptr<const CompiledRequest> request,
                                                     const morvex_rewriter::BindingMap& arguments);

}  // namespace morvex_engine
