/*
 * Tests matching, comparison of patterns, substitution and the search for free names on small
 * terms. A fixture owns the context in which the terms are made. Results are compared by id where
 * the exact term is known, and as rendered text where fresh names make the ids unpredictable.
 * Tables hold the single cases, and a randomized test checks the rule for free names on nested
 * terms.
 */
#include "morvex-rewriter/src/binder.hpp"

#include <gtest/gtest.h>

#include <functional>

#include "base/src/random.hpp"
#include "morvex-ir/src/build/builder.hpp"

namespace morvex_rewriter {
namespace {

using namespace morvex_ir;
using enum SemanticOperator::Kind;
using morvex_numeric::Integer;
using morvex_numeric::Rational;
using Pattern = TermPattern;

class Binder : public testing::Test {
 protected:
  SymbolId name(std::string_view text) { return context.terms.symbols.intern(text); }
  TermId symbol(std::string_view text) { return make.symbol_id(name(text)); }
  TermId number(int64_t value) { return make.int_(value); }
  TermId f(Children arguments) { return make.application(context.extensions.intern("f"), arguments); }
  // Structure as text, to compare terms that hold fresh names.
  std::string text(TermId term) {
    if (const auto* value = context.terms.number(term)) return value->to_render_string();
    if (const auto id = context.terms.symbol(term)) return context.terms.symbols.name(*id);
    std::string parts;
    for (TermId child : context.terms.children(term)) parts += (parts.empty() ? "" : ", ") + text(child);
    const auto head = context.terms.head(term);
    // A term without a head prints in braces whatever its kind, so a list of x and y reads {x, y}.
    if (!head) return "{" + parts + "}";
    // A head that isn't semantic prints as f; that is enough here, as f is the one extension these
    // tests intern.
    return (head->semantic() ? std::string(head->semantic()->debug_label()) : "f") + "[" + parts + "]";
  }

  // The order of these members matters: `make` is built from `context.terms`, and x, y and z are
  // made through `make`.
  TermContext context;
  TermBuilder make{context.terms};
  const TermId x = symbol("x"), y = symbol("y"), z = symbol("z");
};

// Each row pairs one term with one pattern. The typed patterns have a Blank inside unless a row
// gives an inner one, so the constraint alone decides.
TEST_F(Binder, MatchTable) {
  const Pattern any;
  const Pattern named = Pattern::named(name("a"));
  const auto typed = [](TypeConstraint constraint) { return Pattern::typed(constraint); };
  const TermId one = number(1);
  const TermId sum = make.application(Add, {x, one});
  const TermId pair = make.list({one, one});
  // An id far beyond the few terms made here. Blank has to accept it and a typed pattern has to
  // refuse it.
  const TermId past = TermId(1'000'000);
  // A rational with the value 3, which AtomKind::Integer has to accept by its value.
  const TermId whole = make.number(Rational(Integer(3)));
  // 10^20 is above the 64-bit limit of about 9.2 * 10^18. As an integer it still counts as
  // Integer; as a rational it doesn't.
  const Integer large = *Integer::parse("100000000000000000000");
  const ApplicationHead add = Add;
  struct Row {
    const char* what;
    TermId term;
    Pattern pattern;
    bool matches;
  };
  // Kinds with a parameter are compared in full: {8, 1} doesn't meet {8, 2}. In the last row the
  // list meets its kind, but the inner pattern wants one item and the list has two.
  const Row rows[] = {
      {"blank, even past the end", past, any, true},
      {"literal", sum, Pattern::literal(sum), true},
      {"other literal", sum, Pattern::literal(x), false},
      {"equal arguments under one name", f({sum, sum}), Pattern::application_any_head({named, named}), true},
      {"different arguments under one name", f({sum, x}), Pattern::application_any_head({named, named}), false},
      {"items", pair, Pattern::collection({any, any}), true},
      {"too few patterns", pair, Pattern::collection({any}), false},
      {"no collection", sum, Pattern::collection({any, any}), false},
      {"head", sum, Pattern::application(add, {any, any}), true},
      {"other head", sum, Pattern::application(Multiply, {any, any}), false},
      {"no application", pair, Pattern::application_any_head({any, any}), false},
      {"typed by head", sum, typed(add), true},
      {"typed by head, no application", pair, typed(add), false},
      {"integer", one, typed(AtomKind::Integer), true},
      {"large integer", make.number(large.clone()), typed(AtomKind::Integer), true},
      {"whole fraction", whole, typed(AtomKind::Integer), true},
      {"large whole fraction", make.number(Rational(large.clone())), typed(AtomKind::Integer), false},
      {"double", make.real(3.0), typed(AtomKind::Integer), false},
      {"double as number", make.real(3.0), typed(AtomKind::Number), true},
      {"symbol", x, typed(AtomKind::Symbol), true},
      {"constant is no symbol", make.constant(Constant::Pi), typed(AtomKind::Symbol), false},
      {"null", make.null(), typed(AtomKind::Null), true},
      {"typed past the end", past, typed(AtomKind::Null), false},
      {"list kind", pair, typed(CollectionKind{2, 9}), true},
      {"other kind", pair, typed(CollectionKind{3}), false},
      {"parameter of kind 8", make.collection({8, 1}, {}), typed(CollectionKind{8, 2}), false},
      {"constraint and inner pattern", pair, Pattern::typed(list_kind, Pattern::collection({any})), false},
  };
  for (const Row& row : rows) {
    // A fresh map for each row, since a name bound by one row would restrict what it matches in
    // the next.
    BindingMap bindings;
    EXPECT_EQ(match_pattern(context.terms, row.term, row.pattern, bindings), row.matches) << row.what;
  }
}

TEST_F(Binder, BindingsComeLeftToRightAndStay) {
  BindingMap bindings;
  const Pattern patterns[] = {Pattern::named(name("a")), Pattern::named(name("b"), Pattern::typed(AtomKind::Integer)),
                              Pattern::named(name("c"))};
  // Two terms against three patterns fail on the count, before x is bound to a.
  EXPECT_FALSE(zip_match(context.terms, {x, y}, patterns, bindings));
  EXPECT_TRUE(bindings.empty());
  // Here a takes x, then y fails the Integer constraint of b. The binding of a stays after the
  // failure, so a caller can't take the map for unchanged when the answer is false.
  EXPECT_FALSE(zip_match(context.terms, {x, y, z}, patterns, bindings));
  EXPECT_EQ(bindings, (BindingMap{{name("a"), x}}));
}

// Names may differ as long as they correspond one to one, in both directions.
TEST_F(Binder, PatternsAreTheSameUpToTheirNames) {
  const auto call = [&](std::string_view first, std::string_view second) {
    return Pattern::application_any_head({Pattern::named(name(first)), Pattern::named(name(second))});
  };
  EXPECT_TRUE(same_pattern(context.terms, call("a", "a"), call("b", "b")));
  // Swapped names still correspond: a stands for b and b for a throughout.
  EXPECT_TRUE(same_pattern(context.terms, call("a", "b"), call("b", "a")));
  // The left a would have to stand for both a and b. The next line turns the sides round, which a
  // check in one direction only would let through.
  EXPECT_FALSE(same_pattern(context.terms, call("a", "a"), call("a", "b")));
  EXPECT_FALSE(same_pattern(context.terms, call("a", "b"), call("a", "a")));
  EXPECT_FALSE(same_pattern(context.terms, Pattern::literal(x), Pattern::literal(y)));
  EXPECT_FALSE(same_pattern(context.terms, Pattern::typed(AtomKind::Integer), Pattern::typed(AtomKind::Number)));
  // One Blank item against two: the number of parts counts even if each part matches everything.
  EXPECT_FALSE(same_pattern(context.terms, Pattern::collection({{}}), Pattern::collection({{}, {}})));
}

TEST_F(Binder, SubstituteOnceAndEverywhere) {
  // The span {3, 7} is given here so that the rebuilt term can be checked for it below.
  const TermId fx = make.application(context.extensions.intern("f"), {x}, {3, 7});
  const BindingMap to_five{{name("x"), number(5)}};
  EXPECT_EQ(substitute(context.terms, fx, {}), fx);
  // Nothing is replaced, so the id has to stay. The comparison also relies on a second f[y]
  // getting the id of the first.
  EXPECT_EQ(substitute(context.terms, f({y}), to_five), f({y}));
  const TermId f5 = substitute(context.terms, fx, to_five);
  EXPECT_EQ(text(f5), "f[5]");
  EXPECT_EQ(context.terms.span(f5), (SourceSpan{3, 7}));
  // Terms put in are left alone, so names can change places.
  const BindingMap swap{{name("x"), y}, {name("y"), x}};
  // Plain `substitute` replaces the x in the parameter place of Function as well; respect for
  // bound names is the business of `substitute_free`.
  EXPECT_EQ(text(substitute(context.terms, make.application(Function, {x, make.list({x, y})}), swap)),
            "Function[y, {y, x}]");
}

// Each level uses the one below twice, so 200 levels stand for 2^200 leaves but hold only 200
// applications. A rewrite that followed every path would never finish.
TEST_F(Binder, SharedPartsAreRewrittenOnce) {
  for (const bool free : {false, true}) {
    TermId term = x;
    for (int level = 0; level < 200; ++level) term = f({term, term});
    const uint32_t before = context.terms.size();
    const BindingMap bindings{{name("x"), symbol(free ? "free" : "plain")}};
    // Counted after the replacement symbol is made, as that may add a term itself. What comes on
    // top is the rewrite alone: one new application for each of the 200 levels.
    const uint32_t added = context.terms.size();
    const TermId replaced = free ? substitute_free(context, term, bindings) : substitute(context.terms, term, bindings);
    EXPECT_EQ(context.terms.size(), added + 200);
    // The 200 applications and the symbol at the bottom, which counts as one level.
    EXPECT_EQ(context.terms.depth(replaced), 201u);
    EXPECT_LE(before, added);
  }
}

// Function binds the names in its first argument, Sum the first item of an iterator list that has
// more than one item. Such names aren't replaced in the body, and they get a fresh name when a
// term put in there would otherwise be caught by them.
TEST_F(Binder, BoundNamesKeepTheirMeaning) {
  const auto function = [&](TermId names, TermId body) { return make.application(Function, {names, body}); };
  const auto sum = [&](TermId body, TermId iterator) { return make.application(Sum, {body, iterator}); };
  const TermId x_y = make.application(Add, {x, y});
  struct Row {
    TermId term;
    BindingMap bindings;
    std::string answer;
  };
  // Take Function[x, Add[x, y]] with x for y. Replacing alone would give Add[x, x], where both
  // belong to the function. With the parameter renamed the answer is Function[x$1, Add[x$1, x]],
  // and the second x stays free. A Function with one argument names no parameter, so its body is
  // replaced like any other term.
  const Row rows[] = {
      {function(x, x_y), {{name("x"), number(1)}}, "Function[x, Add[x, y]]"},
      {function(x, x_y), {{name("y"), number(1)}}, "Function[x, Add[x, 1]]"},
      // The x put in for y isn't the function's own.
      {function(x, x_y), {{name("y"), x}}, "Function[x$1, Add[x$1, x]]"},
      // Nothing put in, nothing renamed.
      {function(x, make.list({x})), {{name("y"), x}}, "Function[x, {x}]"},
      {function(make.list({x, z}), make.list({x, y, z})), {{name("y"), z}}, "Function[{x, z$1}, {x, z, z$1}]"},
      // The inner function hides the outer one's name, renamed or not.
      {function(x, make.list({y, function(x, x_y), x})),
       {{name("y"), x}},
       "Function[x$1, {x, Function[x$1, Add[x$1, x]], x$1}]"},
      {make.application(Function, {x_y}), {{name("x"), number(1)}}, "Function[Add[1, y]]"},
      // Bounds stand outside.
      {sum(x_y, make.list({x, number(1), x})), {{name("x"), number(9)}}, "Sum[Add[x, y], {x, 1, 9}]"},
      {sum(x_y, make.list({x, number(1), y})), {{name("y"), x}}, "Sum[Add[x$1, x], {x$1, 1, x}]"},
      // A list of one item holds a count.
      {sum(x_y, make.list({x})), {{name("x"), number(9)}}, "Sum[Add[9, y], {9}]"},
      // One shared body, free in one place and bound in the other.
      {make.list({x_y, function(x, x_y), x_y}),
       {{name("x"), number(1)}},
       "{Add[1, y], Function[x, Add[x, y]], Add[1, y]}"},
  };
  for (const Row& row : rows) {
    // The context is shared by all rows, so the counter is set back to start each row from the
    // same number.
    context.fresh_names = 0;
    const std::string written = text(row.term);
    std::string answer = text(substitute_free(context, row.term, row.bindings));
    // Names of earlier rows are taken, so each gets a later number.
    for (size_t at = answer.find('$'); at != std::string::npos; at = answer.find('$', at + 1)) {
      // Turns x$12 into x$1. Each answer ends in a bracket or brace, so a character that isn't a
      // digit follows every number. Fresh names that differ in the number alone look the same
      // afterwards.
      answer.replace(at + 1, answer.find_first_not_of("0123456789", at + 1) - at - 1, "1");
    }
    EXPECT_EQ(answer, row.answer) << written;
  }
}

// What is free afterwards: the names that were free and not replaced, and those of the terms that were put in.
TEST_F(Binder, NothingIsCaughtAndNothingEscapes) {
  Random random;
  // With four names to draw from, bound names and names inside the replacements often coincide,
  // which is the case under test.
  const std::vector<TermId> names{x, y, z, symbol("u")};
  const auto any_name = [&] { return names[random.below(names.size())]; };
  // Random terms of limited nesting: at level 0 a leaf is certain, above it the chance is one in
  // five. The cases cover a single parameter, a list of two that may be the same name, an iterator
  // with a bound, and a call that binds nothing.
  const std::function<TermId(int)> any_term = [&](int levels) -> TermId {
    if (levels == 0 || random.one_in(5)) return random.one_in(4) ? number(7) : any_name();
    switch (random.below(4)) {
      case 0:
        return make.application(Function, {any_name(), any_term(levels - 1)});
      case 1:
        return make.application(Function, {make.list({any_name(), any_name()}), any_term(levels - 1)});
      case 2:
        return make.application(Sum, {any_term(levels - 1), make.list({any_name(), any_term(levels - 1)})});
      default:
        return f({any_term(levels - 1), any_term(levels - 1)});
    }
  };
  const auto is_free = [&](TermId term, TermId name) {
    return occurs_free(context.terms, term, *context.terms.symbol(name));
  };
  for (int round = 0; round < 2000; ++round) {
    const TermId term = any_term(5);
    BindingMap bindings;
    // Each name is replaced with a chance of one half, so the map may be empty or hold all four.
    for (TermId name : names)
      if (random.one_in(2)) bindings.insert(*context.terms.symbol(name), any_term(2));
    const TermId result = substitute_free(context, term, bindings);
    for (TermId name : names) {
      // For f[x, y] with 7 for x and x for y, x is expected to be free: its own occurrence is
      // gone, but y was free and its replacement brings x in. Fresh names aren't among the four
      // and so aren't checked.
      bool expected = is_free(term, name) && !bindings.find(*context.terms.symbol(name));
      for (const auto& [key, value] : bindings) {
        expected = expected || (occurs_free(context.terms, term, key) && is_free(value, name));
      }
      ASSERT_EQ(is_free(result, name), expected) << text(term) << " became " << text(result);
    }
  }
}

TEST_F(Binder, OccursFree) {
  // Function[x, {x, y}], in which x is bound and y is free.
  const TermId bound = make.application(Function, {x, make.list({x, y})});
  EXPECT_FALSE(occurs_free(context.terms, bound, name("x")));
  EXPECT_TRUE(occurs_free(context.terms, bound, name("y")));
  // One free occurrence is enough, even beside a term that binds the same name.
  EXPECT_TRUE(occurs_free(context.terms, make.list({bound, x}), name("x")));
  // In Product[x, {x, x}] the second x of the iterator is the bound; it stands outside the binding
  // and so is free.
  EXPECT_TRUE(occurs_free(context.terms, make.application(Product, {x, make.list({x, x})}), name("x")));
}

}  // namespace
}  // namespace morvex_rewriter
