// Evidence that one term rewrites to another.
#pragma once

#include <cstdint>
#include <span>

#include "morvex-engine/src/names.hpp"
#include "morvex-ir/src/store.hpp"
#include "morvex-rewriter/src/pattern.hpp"

namespace morvex_engine {

struct TypedRewriteRule {
  morvex_rewriter::TermPattern pattern;
  uint32_t id = 0;
  TermId rhs;
};

// Whether the first rule with this id turns `lhs` into `rhs`.
bool typed_rewrite_holds(morvex_ir::TermStore& terms, std::span<const TypedRewriteRule> rules, uint32_t rule,
                         TermId lhs, TermId rhs);

}  // namespace morvex_engine
