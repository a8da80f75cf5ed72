// What a term tells about its value. A call that wasn't evaluated is opaque: it may stand for a list of any length or
// for any number, so its operands are no parts, and nothing may count, cut or compare it as if it were its value.
//
// All answers are remembered for each term, so asking again costs nothing. Those about calls of the user's functions
// are forgotten whenever a rule comes or goes.
#pragma once

#include <optional>

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

// Whether the term is opaque, which these are:
//   - an operation on lists or of algebra, a predicate, an embedded request, and a call of a head that begins with a
//     capital: Rest[x], Divisors[6];
//   - a call of a user's function that one of its rules matches, or may match once its opaque arguments are known;
//   - an operation on numbers or truth values with a list or an opaque term as an operand: Abs[{1, -2}];
//   - an open question of calculus about a list or an opaque term;
//   - such an operation without any name in it, Floor[Pi], but for exact values like 1 + Sqrt[2] and Sin[1];
//   - in the matrix-surface mode also a text, a function, every call of an extension head, and whatever holds one.
bool is_unknown_list(const Session& session, TermId term);
// The term is opaque, or an item of it is, in lists of any depth.
bool has_unknown_item(const Session& session, TermId term);
// Anything in it is opaque, so that it may be equal to a term that looks different.
bool has_unknown_part(const Session& session, TermId term);
// A list, or an opaque term with a list in it. Zero times it isn't the number 0.
bool may_be_list(const Session& session, TermId term);
// Something in it is a blank, or another form that only patterns have.
bool has_pattern(const Session& session, TermId term);
// A slot that no parameter stands for, as ## and #0.
bool has_slot(const Session& session, TermId term);
// Something in it is a name other than the imaginary unit.
bool has_name(const Session& session, TermId term);
// A flat list, or a list of equally long flat lists. Known in the matrix-surface mode only.
bool is_rectangular(const Session& session, TermId term);

// Whether the term, or one of these, is a list as it stands.
bool is_list(const Session& session, TermId term);
bool any_list(const Session& session, Terms terms);
bool is_sum_or_product(const TermStore& terms, TermId term);
// Hold or HoldComplete: what is in it counts as it is written.
bool is_hold(const TermStore& terms, TermId term);
// Whether an entry of this list of rows is a list again.
bool has_third_level(const Session& session, TermId rows);

// Items of a list or arguments of an application. None for an atom, an opaque term and an open question of calculus,
// and in the matrix-surface mode for every application.
std::optional<Terms> container_items(const Session& session, TermId term);

}  // namespace morvex_engine
