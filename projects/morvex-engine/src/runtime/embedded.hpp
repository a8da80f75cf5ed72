// Requests inside terms, such as the If in 1 + If[x > y, 1, 2].
//
// In the term stands an application of a private head to the list of the names that are free in the request. So
// whatever walks terms sees an unknown function of x and y. What stands in the place of a name says what has been put
// in since the text was read. An entry is made once for each text and never changes, but for the requests compiled for
// it.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>
#include <utility>
#include <variant>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/api/request.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

struct RequestRule;

// In the place of a dialect: the call of a function whose arguments the request evaluates, if the function has rules.
inline constexpr uint8_t held_call = UINT8_MAX;
// Likewise: the body of a table, with its variable declared.
inline constexpr uint8_t table_body = UINT8_MAX - 1;
// Likewise: a call that fails. What is written is the head of the statement that can't be run, as a text.
inline constexpr uint8_t failing_call = UINT8_MAX - 2;

enum class NameUse : uint8_t {
  Read,
  Asked,      // the variable of a question of calculus, so only a symbol can stand there
  SolvedFor,  // likewise the unknown of an equation
  Written,    // assigned, cleared or counted with
};

struct FreeName {
  SymbolId symbol;
  NameUse use = NameUse::Read;
};

struct EmbeddedRequest {
  TermId written;  // the call as an ordinary term
  MorvexRequest request;
  std::vector<FreeName> names;
  uint8_t dialect = 0;
  bool defines = false;  // gives a function outside itself a rule

  // The request as a rule, for each combination of names that stand for a value or for another name.
  struct Form {
    std::vector<std::optional<SymbolId>> names;  // nothing: a value
    std::shared_ptr<RequestRule> rule;           // none: the other name already means something in the request
  };
  static constexpr size_t max_forms = 64;
  std::vector<Form> forms = {};

  // Changes something outside itself.
  bool assigns() const;
  bool is_question() const { return std::holds_alternative<DomainQuestion>(request.form()); }
};

// The entries of a session.
struct EmbeddedRequests {
  StableVector<EmbeddedRequest> entries;       // by the number of the private head
  std::unordered_map<uint64_t, TermId> terms;  // what stands in terms for a text
  bool any_assigns = false;
  bool any_function_assigns = false;  // a rule was made whose body changes something outside itself

  // Equal terms can mean different things in different dialects.
  static uint64_t key(TermId written, uint8_t dialect) { return uint64_t{dialect} << 32 | written.value; }
};

}  // namespace morvex_engine
