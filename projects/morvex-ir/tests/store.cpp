/*
 * Builds terms through the builder and checks what the store promises about them: equal terms
 * share one id, the first source span is kept, and children stay at their address while the store
 * grows. Other tests cover equality beyond ids, depth and the limit on it, and references that
 * carry a store id and a generation. The fixture gives each test a fresh store, so sizes and ids
 * don't depend on the tests before.
 */
#include "morvex-ir/src/store.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <new>

#include "base/src/random.hpp"
#include "base/src/stack_guard.hpp"
#include "morvex-ir/src/build/builder.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_ir {
namespace {

using enum SemanticOperator::Kind;

// The store is declared ahead of the builder because members are initialized in that order and the
// builder is made from the store.
class Terms : public testing::Test {
 protected:
  TermId symbol(std::string_view name) { return make.symbol_id(store.symbols.intern(name)); }

  TermStore store;
  TermBuilder make{store};
};

TEST_F(Terms, FingerprintsDependOnlyOnTheTerm) {
  // The values are written out, so a change in how fingerprints are computed shows up here even if
  // it is consistent within one run.
  const std::pair<TermId, uint64_t> rows[] = {
      {make.list({}), 0x12338bb5bad732f7},
      {make.string("abc"), 0x37235ce1fe5cb7a},
      {make.string(""), 0xfde34dc0f4315ad0},
      {make.int_(1), 0x3554a7a5a8bc9481},
      {make.null(), 0x87b65e528bb828d9},
      {make.boolean(true), 0x10f184ecdd8aacdd},
      {make.constant(Constant::Infinity), 0x8f55e1912d8cbc3e},
  };
  for (const auto& [term, fingerprint] : rows) EXPECT_EQ(store.fingerprint(term), fingerprint) << term;
}

TEST_F(Terms, EqualTermsAreStoredOnce) {
  const TermId x = symbol("x");
  // Makes a new 10^100 on each call, so the second round offers an equal number held in another
  // object.
  const auto large = [] { return *morvex_numeric::Integer::pow_u32(10, 100); };
  const auto push_all = [&] {
    const TermId sum = make.application(Add, {x, make.int_(1)});
    const TermId quotient = make.number(*NumericValue::rational_i64(1, 3));
    return std::vector{sum,
                       quotient,
                       make.list({x, sum, quotient}),
                       make.application(ExtensionOperatorId(0), {x}),
                       make.application(ElementaryFunction::Exp, {x}),
                       make.application(Add, {}),
                       make.collection({3, 0}, {}),
                       make.collection({8, 1}, {x}),
                       make.collection({8, 0x1001}, {x}),  // one fingerprint with the one before
                       make.string("x"),
                       make.real(2.0),
                       make.int_(2),
                       make.int_(INT64_MIN),
                       make.number(large()),
                       make.number(morvex_numeric::Integer::neg(large())),
                       make.number(morvex_numeric::Rational::try_new(1, large()).value())};
  };
  const std::vector<TermId> first = push_all();
  const uint32_t size = store.size();
  // The second round must find each term again: the same ids in the same order, and no growth.
  EXPECT_EQ(push_all(), first);
  EXPECT_EQ(store.size(), size);
  // Compares each pair once. The real 2.0 and the integer 2 must differ, as must the string "x"
  // and the symbol inside the other terms.
  for (size_t left = 0; left < first.size(); ++left)
    for (size_t right = 0; right < left; ++right) EXPECT_FALSE(store.structural_eq(first[left], first[right]));
  // Only kind 8 has a parameter.
  EXPECT_EQ(make.collection({2, 5}, {x}), make.list({x}));
}

TEST_F(Terms, TheFirstSpanStays) {
  const TermId plain = make.int_(5);
  const TermId written = make.int_(6, {3, 4});
  // The term 5 was first made without a span and stays so; a later span doesn't fill the gap.
  make.int_(5, {1, 2});
  make.int_(6, {7, 8});
  EXPECT_EQ(store.span(plain), SourceSpan());
  EXPECT_EQ(store.span(written), (SourceSpan{3, 4}));
  // An id beyond the stored terms reads as an empty span instead of failing.
  EXPECT_EQ(store.span(TermId(99)), SourceSpan());
}

TEST_F(Terms, DoublesThatCompareOddly) {
  // The two zeros compare equal and so share a term. A NaN equals nothing, itself included, so
  // each one made below is a new term.
  EXPECT_EQ(make.real(0.0), make.real(-0.0));
  const TermId nan = make.real(NAN);
  const TermId other = make.real(NAN);
  EXPECT_NE(nan, other);
  // The same id is enough for equality, even though the number inside doesn't equal itself.
  EXPECT_TRUE(store.structural_eq(nan, nan));
  EXPECT_FALSE(store.structural_eq(make.list({nan}), make.list({other})));
}

// Numbers that compare equal and read differently are two terms, so equality has to look inside.
TEST_F(Terms, StructuralEqualityLooksPastTheIds) {
  const auto complex = [&](double imaginary) {
    return make.number(morvex_numeric::Complex::try_new(1.0, imaginary).value());
  };
  TermId left = complex(0.0);
  TermId right = complex(-0.0);
  ASSERT_NE(left, right);
  // Each level doubles the paths, not the work.
  for (int level = 0; level < 200; ++level) {
    left = make.application(Add, {left, left});
    right = make.application(Add, {right, right});
  }
  // A comparison that forgot the pairs it had already settled would walk 2^200 paths here.
  EXPECT_TRUE(store.structural_eq(left, right));
  // The right side is one level deeper, 201 applications against 200.
  EXPECT_FALSE(store.structural_eq(left, make.application(Add, {right, right})));
  // Ids that name no term are equal to themselves and to nothing else.
  EXPECT_TRUE(store.structural_eq(TermId(100000), TermId(100000)));
  EXPECT_FALSE(store.structural_eq(TermId(100000), left));
}

TEST_F(Terms, ChildrenStayWhereTheyAre) {
  Random random;
  std::vector<std::pair<TermId, std::vector<TermId>>> pushed;
  std::vector<Children> spans;
  for (int round = 0; round < 300; ++round) {
    // Every tenth round draws its length from a far wider range, so long lists arrive between
    // short ones while the earlier spans are still held.
    std::vector<TermId> items(random.below(round % 10 == 0 ? 3000 : 8));
    for (TermId& item : items) item = make.int_(static_cast<int64_t>(random.below(1000)));
    pushed.emplace_back(make.list(items), items);
    spans.push_back(store.children(pushed.back().first));
  }
  for (size_t index = 0; index < pushed.size(); ++index) {
    const auto& [term, items] = pushed[index];
    ASSERT_TRUE(std::ranges::equal(spans[index], items));
    // Compares addresses, not just contents: the span was taken right after its own push and has
    // to survive all the later ones.
    ASSERT_EQ(spans[index].data(), store.children(term).data());
    ASSERT_EQ(make.list(items), term);
    // Pushing out of the store itself.
    if (items.empty()) continue;
    ASSERT_EQ(store.children(make.list(spans[index].subspan(1))).size(), items.size() - 1);
  }
}

TEST_F(Terms, DepthAndLiterals) {
  const TermId one = make.int_(1);
  const TermId x = symbol("x");
  const TermId past = TermId(1000000);
  struct Row {
    TermId term;
    uint32_t depth;
    bool literal;
  };
  // A leaf or an empty list has depth 1, and a list is one deeper than its deepest child: {1, {1}}
  // gives 3. An application isn't a literal even over literals. An unknown id counts as depth 1
  // and not literal, so a list around it has depth 2.
  const Row rows[] = {
      {one, 1, true},
      {x, 1, false},
      {make.constant(Constant::Pi), 1, true},
      {make.list({}), 1, true},
      {make.list({one, make.list({one})}), 3, true},
      {make.list({one, make.list({x})}), 3, false},
      {make.list({make.application(Add, {one, one})}), 3, false},
      {make.list({past}), 2, false},
      {past, 1, false},
  };
  for (const Row& row : rows) {
    EXPECT_EQ(store.depth(row.term), row.depth) << row.term;
    EXPECT_EQ(store.is_literal(row.term), row.literal) << row.term;
  }
}

TEST_F(Terms, ATooDeepTermEndsTheRun) {
  std::optional<uint64_t> budget = 1'000'000;
  store.running_budget = &budget;
  TermId term = make.int_(1);
  while (store.depth(term) < max_form_levels) term = make.list({term});
  // Reaching the limit exactly leaves most of the budget; the next level is what takes it all.
  EXPECT_GT(budget, 900'000u);
  term = make.list({term});
  EXPECT_EQ(budget, 0u);
  // Not only when it is new.
  budget = 7;
  // This is the list that `term` already names, so nothing new is stored, yet the budget must drop
  // to 0 again.
  make.list({store.children(term)[0]});
  EXPECT_EQ(budget, 0u);
  // The count stops long before it could overflow its bits.
  for (int level = 0; level < 70000; ++level) term = make.list({term});
  // 32767 is 2^15 - 1; the depth stays there although the loop adds 70,000 levels.
  EXPECT_EQ(store.depth(term), 32767u);
}

TEST_F(Terms, ReferencesAreChecked) {
  const TermId one = make.int_(1);
  // The first row is wrong in all three fields and the second in two, which fixes the order of the
  // checks: store, then generation, then term.
  const std::pair<TermRef, std::string> refusals[] = {
      {{store.id() + 1, TermId(9), 2}, "foreign_term_store"},
      {{store.id(), TermId(9), 2}, "stale_term_generation"},
      {{store.id(), TermId(9), 1}, "term_out_of_range"},
  };
  EXPECT_EQ(store.check_ref(store.reference(one)).value(), one);
  for (const auto& [reference, reason] : refusals) {
    const auto refused = store.check_ref(reference);
    ASSERT_FALSE(refused);
    EXPECT_EQ(refused.error().details().at("reason"), morvex_types::DiagnosticValue(reason));
  }
  EXPECT_EQ(store.check_ref(refusals[1].first).error().to_string(),
            "MORVEX_UNSUPPORTED_OPERATION details={actual=2, component=TermStore, expected=1, "
            "reason=stale_term_generation, term=9}");
  // The two are initialized from left to right, so their ids must follow each other.
  const TermStore next, after_that;
  EXPECT_EQ(next.id() + 1, after_that.id());
}

}  // namespace
}  // namespace morvex_ir
