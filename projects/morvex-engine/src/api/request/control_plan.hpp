// ControlPlan: the tree of control forms that a dialect builds for sequences, branches, loops, scopes, indexing and
// pattern collection.
//
// Plans don't change once built. A request holds its plan by a shared pointer, so copying either costs no more than a
// pointer, however deep the tree is, and dropping the last copy doesn't recurse.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "morvex-engine/src/api/request.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-rewriter/src/pattern.hpp"
#include "morvex-types/src/index_spec.hpp"

namespace morvex_engine {

namespace control {

using morvex_rewriter::TermPattern;
using morvex_types::IndexSpec;

struct Sequence {
  std::vector<MorvexRequest> items;
};
struct Branch {
  TermId condition;
  MorvexRequest then;
  std::optional<MorvexRequest> otherwise;
};
struct Cond {
  std::vector<std::pair<TermId, MorvexRequest>> clauses;
  std::optional<MorvexRequest> default_;
};
struct LoopWhile {
  TermId condition;
  MorvexRequest body;
};
struct CountedLoop {
  TermId variable;  // a symbol
  TermId iterator;  // the list or range of values
  MorvexRequest body;
};
struct Iterate {
  uint8_t mode = 0;  // 0 for a table; never read
  TermId binder;
  TermId range;
  MorvexRequest body;  // evaluates a term
};
struct Recover {
  MorvexRequest body;
  MorvexRequest handler;  // runs when the body rejects
};
// With a head it ends the whole program, and the failure names the head. Without one a Recover can catch it.
struct Reject {
  std::string head = {};
  std::optional<TermId> statement = {};  // what can't be run. Never evaluated, but its names are the request's
};
struct LocalScope {
  MorvexRequest body;
};
struct LexicalScope {
  MorvexRequest body;
};
struct DynamicScope {
  MorvexRequest body;
};
struct Index {
  TermId target;
  std::vector<IndexSpec> specs;
};
struct StoreIndex {
  TermId target;
  TermId value;
  std::vector<IndexSpec> specs;
  bool write_back = true;  // false: a symbol keeps its value, and the changed copy is the answer
};
struct Match {
  TermId subject;
  TermPattern pattern;
};
struct CollectMatches {
  TermId source;
  TermPattern pattern;
};
struct CollectRejects {
  TermId source;
  TermPattern pattern;
};
struct EarlyReturn {
  TermId value;
};

}  // namespace control

// The alternatives of a plan, by their index.
enum class ControlKind : uint8_t {
  Sequence,
  Branch,
  Cond,
  LoopWhile,
  CountedLoop,
  Iterate,
  Recover,
  Reject,
  LocalScope,
  LexicalScope,
  DynamicScope,
  Index,
  StoreIndex,
  Match,
  CollectMatches,
  CollectRejects,
  EarlyReturn,
};

struct ControlPlan {
  std::variant<control::Sequence, control::Branch, control::Cond, control::LoopWhile, control::CountedLoop,
               control::Iterate, control::Recover, control::Reject, control::LocalScope, control::LexicalScope,
               control::DynamicScope, control::Index, control::StoreIndex, control::Match, control::CollectMatches,
               control::CollectRejects, control::EarlyReturn>
      form;

  ControlKind kind() const { return ControlKind{static_cast<uint8_t>(form.index())}; }
  std::string_view name() const;  // "Sequence", "LoopWhile"
};

}  // namespace morvex_engine
