// One input, or the body of one function, on its way to the engine. Whatever lowers a part of it gets this handed
// along, because the meaning of a part depends on what came before it. Parts are lowered in the order in which they
// run.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "dialects/zun-dialect-matlab/src/lower/names.hpp"
#include "morvex-engine/src/api/request.hpp"
#include "morvex-ir/src/operator/semantic.hpp"

namespace zun_dialect_matlab {

using morvex_engine::MorvexRequest;
using morvex_engine::SymbolId;
using morvex_engine::TermId;

// What an input shares with the functions that it defines.
struct Input {
  morvex_engine::Session& session;
  NameSet functions = {};
  uint64_t generated_entries = 0;  // of ranges, linspace, ones and their like
};

// An expression as it is evaluated, and as it is shown.
struct Operand {
  TermId term;
  TermId written;             // has no request embedded in it
  bool mentions_end = false;  // one that belongs to a subscript further out
};

// An expression that only a request can compute.
struct InnerRequest {
  MorvexRequest request;
  TermId written;  // the session knows it by this term, so equal terms must stand for equal requests
  bool mentions_end = false;
};

// Whether anybody may look at what a statement answers.
enum class Answer : uint8_t { Used, Dropped };

struct Lowering {
  Lowering(Input& input, Names::Place place)
      : input(input), session(input.session), names(input.session, input.functions, place) {}

  Input& input;
  morvex_engine::Session& session;
  Names names;
  std::optional<TermId> output = {};  // what `return` answers
  uint32_t open_tries = 0;
  uint32_t open_loops = 0;
  uint32_t loops = 0;  // met so far
  // What loops count with. A caught error leaves a loop without closing a scope, so no loop has one of its own.
  std::vector<SymbolId> hidden = {};

  SymbolId symbol(std::string_view name);
  SymbolId new_hidden_name();

  Operand operand(const MatlabForm& form);
  TermId form_to_eval_term(const MatlabForm& form) { return operand(form).term; }
  TermId form_to_term(const MatlabForm& form);
  // A term that fails whatever evaluates it.
  TermId refusal(const MatlabForm& form);

  MorvexRequest request(const MatlabForm& statement, Answer answer);
  // The same in the scope of the hidden names that it needs.
  MorvexRequest request_in_scope(const MatlabForm& statements);
};

// The head of the calls of a function that is handed over by its typed name.
morvex_ir::ApplicationHead head_by_name(morvex_engine::Session& session, std::string_view name);

// The request in a scope where these names are its own, and have no value at first.
MorvexRequest in_scope_of(std::span<const SymbolId> names, MorvexRequest request);

// Whether the statement or expression has no meaning here, whatever its parts are.
bool is_refused(const MatlabForm& call);
// What its refusal calls it: the first word of a command, the called name, or else the head of the form.
std::string_view statement_name(const MatlabForm& statement);
inline bool is_error(const MatlabForm& call) { return call.is_call("error") || call.is_call("Error"); }
inline bool is_assertion(const MatlabForm& call) {
  return call.typed() && *call.typed() == "assert" && !typed_arguments(call).empty();
}

}  // namespace zun_dialect_matlab
