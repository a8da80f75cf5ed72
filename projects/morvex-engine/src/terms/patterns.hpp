// Terms as patterns without wildcards, the sameness of terms, and replacement in terms. Unchanged parts keep their ids.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "morvex-engine/src/names.hpp"
#include "morvex-rewriter/src/binder.hpp"

namespace morvex_engine {

class Session;
class HiddenNames;

// Matches the same term; its collections match those of any kind.
morvex_rewriter::TermPattern structural_pattern_from_term(const Session& session, TermId term);
bool pattern_matches(const Session& session, TermId term, TermId pattern);
// The terms to be met are evaluated, as those that they are compared with were.
Result<morvex_rewriter::TermPattern> with_values(Session& session, const morvex_rewriter::TermPattern& pattern);

// The values of the parameters, if the rule is one for this call.
std::optional<morvex_rewriter::BindingMap> match_call(const Session& session, ExtensionOperatorId function,
                                                      const morvex_rewriter::TermPattern& rule,
                                                      morvex_ir::Children arguments);

// The term with the operands of all sums and products in one order, but for those inside Hold. It is for comparing and
// is never shown, since the order is that of the ids. In the matrix-surface mode, where factors may be matrices, it is
// the term itself. Remembered for each term.
TermId sorted_form(Session& session, TermId term);
// Whether the terms are the same but for that order.
bool is_same(Session& session, TermId left, TermId right);
// Where the term stands among the items, likewise; from 1. Not for the matrix-surface mode.
std::vector<int64_t> places_of_same(Session& session, morvex_ir::Children items, TermId term);
// Whether the terms could be the same as they stand, if the values of their opaque parts were known.
bool may_be_same(Session& session, TermId left, TermId right);

// Whether the term or anything in it is wanted, paid for with a step for each part. A closed part isn't looked into.
Result<bool> search_parts(Session& session, TermId term, const std::function<bool(TermId)>& is_wanted,
                          const std::function<bool(TermId)>& is_closed = {});
// The name that stands for the head of a list or an application. None for an atom.
std::optional<std::string_view> head_name(const Session& session, TermId term);
// That name as a term, equal to the one that is typed. In the matrix-surface mode an application's head is a function.
TermId head_term(Session& session, TermId compound);

struct Replacement {
  TermId literal, by;
};
// What is replaced by a rule or by the rules in a list. Anything else is passed over.
std::vector<Replacement> replacements_in(const Session& session, TermId rules);
// In one walk each subterm that equals a literal is replaced, by the first rule that fits. What was put in isn't
// searched.
TermId replace_literals(Session& session, TermId term, std::span<const Replacement> rules);
TermId replace_literal(Session& session, TermId term, TermId literal, TermId by);

// Hides what the replacements that stayed in a value wait to replace, or x -> 4 would become 0 -> 4 after x = 0.
void hide_left_sides(Session& session, TermId value, HiddenNames& hidden);
// Evaluates a value again, with those names hidden until no replacement is left.
Result<TermId> evaluate_value(Session& session, TermId value);

// Free occurrences only: names that an inner Function, Sum or Product binds keep their meaning. All at once.
TermId substitute_binds(Session& session, TermId term, const morvex_rewriter::BindingMap& bindings);
TermId substitute_symbol(Session& session, TermId term, SymbolId symbol, TermId replacement);

}  // namespace morvex_engine
