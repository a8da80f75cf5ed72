/*
 * Folds sums, products, powers and differences and checks the results, first against tables of
 * written terms and then against other ways to the same answer. Random products are compared with
 * a plain multiplying out, and random expressions with their values once numbers are put in for
 * the symbols. The last test watches how folding ends when its budget runs out. Terms belong to a
 * session, so everything that is compared by id has to come from the same one.
 */
#include <gtest/gtest.h>

#include <unordered_map>

#include "base/src/random.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/tests/support/term_text.hpp"

namespace morvex_engine {
namespace {

// Folds the arguments of a sum, product, power or difference.
TermId fold(Session& session, TermId term) {
  const Terms arguments = session.terms.children(term);
  // Only the outermost operator is folded; the arguments go in as they were read. Any other head
  // ends up in the default, so the rows may only use these four operators.
  switch (*session.terms.head(term)->semantic()) {
    case SemanticOperator::Add:
      return fold_plus_symbolic(session, arguments);
    case SemanticOperator::Multiply:
      return fold_times_symbolic(session, arguments);
    case SemanticOperator::Power:
      return fold_power_symbolic(session, arguments);
    default:
      return fold_subtract_symbolic(session, arguments);
  }
}

TEST(Fold, brings_like_terms_together) {
  // Numbers are added up and moved to the front, and summands that differ only in their factor are
  // joined: 2xy + 3xy = 5xy. Among machine and exact numbers, 0.5 + 0.25 gives 0.75 while 1/7
  // stays by itself; in the same way 1/7 x + 2/7 x gives 3/7 x beside 0.5 x. A nested sum that is
  // the only summand comes back untouched.
  const std::pair<const char*, const char*> rows[] = {
      {"Add[]", "0"},
      {"Add[x, 2, y, 3]", "Add[5, x, y]"},
      {"Add[x, 2, -2]", "x"},
      {"Add[x, 0.0]", "x"},
      {"Add[Multiply[2, x, y], Multiply[3, x, y]]", "Multiply[5, x, y]"},
      {"Add[Multiply[x, y], Multiply[y, x]]", "Multiply[2, x, y]"},
      {"Add[Add[x, Add[y, 1]]]", "Add[x, Add[y, 1]]"},
      // Nobody knows 1/7 as a machine number, so both stay; a third number joins the one that takes it.
      {"Add[0.5, x, 1/7, 0.25]", "Add[0.75, 1/7, x]"},
      {"Add[Multiply[0.5, x], Multiply[1/7, x], y, Multiply[2/7, x]]", "Add[Multiply[0.5, x], Multiply[3/7, x], y]"},
      {"Subtract[x, y]", "Add[x, Multiply[-1, y]]"},
      {"Subtract[x, x]", "0"},
      {"Subtract[x]", "Multiply[-1, x]"},
      {"Subtract[x, y, z]", "Subtract[x, y, z]"},
      // Infinities of one sign add up, others can't.
      {"Subtract[Infinity, Infinity]", "Indeterminate[]"},
      {"Add[Multiply[5, Infinity], x, Multiply[-2, Infinity]]", "Indeterminate[]"},
      {"Add[Multiply[2, Infinity], Multiply[3, Infinity]]", "Multiply[5, Infinity]"},
      {"Subtract[Power[0, -1], Power[0, -1]]", "Indeterminate[]"},
  };
  for (const auto& [text, answer] : rows) {
    // A session for each row, so that no answer depends on terms or settings that another row left
    // behind.
    Session session;
    EXPECT_EQ(write_term(session, fold(session, read_term(session, text))), answer) << text;
  }
}

TEST(Fold, brings_like_bases_together) {
  // Exponents of like bases are added, so x · x^-1 is x^0 = 1. An infinite factor is searched for
  // before zero wins, even inside a summand, but Divide[x, 0] isn't taken for one. 1e-300 · 1e-300
  // is below the smallest double and becomes 0, which then takes x with it. A power is shared out
  // over a product whose number stands first: (2x)^2 gives 4x^2, while Multiply[x, 2] stays whole.
  const std::pair<const char*, const char*> rows[] = {
      {"Multiply[]", "1"},
      {"Multiply[3, x, 2]", "Multiply[6, x]"},
      {"Multiply[1.0, x]", "x"},
      {"Multiply[x, y, x]", "Multiply[Power[x, 2], y]"},
      {"Multiply[x, Power[x, -1]]", "1"},
      {"Multiply[Power[x, a], Power[x, b]]", "Power[x, Add[a, b]]"},
      {"Multiply[Pi, Pi]", "Multiply[Pi, Pi]"},
      {"Multiply[0.5, x, 1/7]", "Multiply[0.5, 1/7, x]"},
      // Zero takes everything but the infinite.
      {"Multiply[0.0, x]", "0"},
      {"Multiply[0, Infinity]", "Indeterminate[]"},
      {"Multiply[0, Divide[1, 0]]", "Indeterminate[]"},
      {"Multiply[0, Power[0, -1]]", "Indeterminate[]"},
      {"Multiply[0, Divide[x, 0]]", "0"},
      {"Multiply[0, Add[1, Multiply[x, Infinity]]]", "Indeterminate[]"},
      {"Multiply[x, 1e-300, 1e-300]", "0"},
      {"Multiply[Power[Infinity, 2], Power[Infinity, -2]]", "Indeterminate[]"},
      {"Multiply[x, Indeterminate[]]", "Indeterminate[]"},
      {"Multiply[x, Power[0, 2], Power[0, -2]]", "Indeterminate[]"},
      {"Power[Multiply[2, x], 2]", "Multiply[4, Power[x, 2]]"},
      {"Power[Multiply[x, 2], 2]", "Power[Multiply[x, 2], 2]"},
      {"Power[Power[x, 1/2], 2]", "x"},
      {"Power[x, 1/2]", "Power[x, 1/2]"},
      {"Power[{1, 2}, 0]", "Power[{1, 2}, 0]"},
      {"Power[0, 0]", "Indeterminate[]"},
      {"Power[x, 0]", "1"},
      {"Power[Indeterminate[], -1]", "Indeterminate[]"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(write_term(session, fold(session, read_term(session, text))), answer) << text;
  }
  Session session;
  // The same power that is Indeterminate in the table is 1 in this mode.
  session.matlab_numeric_mode = true;
  EXPECT_EQ(write_term(session, fold(session, read_term(session, "Power[0, 0]"))), "1");
}

TEST(Fold, multiplies_out) {
  // After multiplying out, like terms are joined again: (1 + x)(-1 + x) = -1 + x - x + x^2, where
  // the middle cancels. Add[] is an empty sum, thus 0, and makes the product 0.
  const std::pair<const char*, const char*> rows[] = {
      {"Multiply[2, Add[1, x]]", "Add[2, Multiply[2, x]]"},
      {"Multiply[Add[1, x], Add[-1, x]]", "Add[-1, Power[x, 2]]"},
      {"Multiply[x, Add[]]", "0"},
      {"Multiply[Add[x, 1], Add[y, 2], 0]", "0"},
      {"Subtract[Add[x, y], Add[y, 2]]", "Add[-2, x]"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(write_term(session, fold(session, read_term(session, text))), answer) << text;
  }
}

// Takes one sum after the other apart and remembers nothing. Functions that are called nowhere else stand for the sums
// while the other factors are folded.
TermId multiply_out_plainly(Session& session, std::vector<TermId> factors) {
  const TermStore& terms = session.terms;
  // The loop below overwrites factors with marks, but a product of 0 has to be folded again with
  // the sums themselves, because a mark hides what its sum contains.
  const std::vector<TermId> given = factors;
  std::unordered_map<TermId, TermId> sums;
  for (TermId& factor : factors) {
    if (!terms.is_application(factor, SemanticOperator::Add)) continue;
    const TermId mark = push_extension(session, "sum", {factor});
    sums.emplace(mark, factor);
    factor = mark;
  }
  const TermId product = fold_times_symbolic(session, factors);
  if (product == push_int(session, 0)) return fold_times_symbolic(session, given);  // it sees infinite summands
  // The folded product may be a single factor or a Multiply of several; either way it becomes a
  // plain list in which the marks can be looked up.
  factors = {product};
  if (terms.is_application(product, SemanticOperator::Multiply)) {
    const Children inner = terms.children(product);
    factors.assign(inner.begin(), inner.end());
  }
  std::optional<TermId> first;
  std::vector<TermId> others;
  for (TermId factor : factors) {
    const auto sum = sums.find(factor);
    // The first mark found is the sum to take apart now. The others turn back into their sums and
    // are left to the calls below.
    if (!first && sum != sums.end()) {
      first = sum->second;
    } else {
      others.push_back(sum == sums.end() ? factor : sum->second);
    }
  }
  // Without a sum there is nothing to multiply out, and this ends the recursion.
  if (!first) return product;
  std::vector<TermId> products;
  for (TermId summand : terms.children(*first)) {
    // Each summand takes its turn as the last factor and is removed again, so others is the same
    // for the next one. With x + 1 taken apart in (x + 1)(y + 2), the calls get (y + 2)·x and (y +
    // 2)·1, and their results are added up.
    others.push_back(summand);
    products.push_back(multiply_out_plainly(session, others));
    others.pop_back();
  }
  return fold_plus_symbolic(session, products);
}

TEST(Fold, remembers_products_without_changing_them) {
  // The machine number has to stay last, because three rounds out of four leave out the last
  // entry. x is listed twice and so comes up twice as often.
  const char* atoms[] = {"x",           "y",           "z",  "x",        "1",    "-1", "2", "-3", "1/2", "Power[x, -1]",
                         "Power[y, 2]", "Power[x, a]", "Pi", "Infinity", "f[x]", "0.1"};
  Random random;
  for (int round = 0; round < 3000; ++round) {
    Session session;
    // Machine numbers only now and then, since they change the way.
    const size_t kinds = std::size(atoms) - (round % 4 != 0);
    const auto atom = [&] { return read_term(session, atoms[random.below(kinds)]); };
    std::vector<TermId> factors;
    // One to five factors are drawn, each made from one to three summands, and a summand is an
    // atom or a product of two. Taking the sums apart one by one stays small enough for thousands
    // of rounds.
    for (uint64_t count = 1 + random.below(5); count > 0; --count) {
      std::vector<TermId> summands;
      for (uint64_t parts = 1 + random.below(3); parts > 0; --parts) {
        summands.push_back(random.below(2) ? atom() : fold_times_symbolic(session, {atom(), atom()}));
      }
      factors.push_back(fold_plus_symbolic(session, summands));
    }
    // Both ways run in the same session on the same factors, and the written terms have to agree
    // to the letter, order included.
    const std::string product = write_term(session, fold_times_symbolic(session, factors));
    ASSERT_EQ(product, write_term(session, multiply_out_plainly(session, factors)))
        << write_term(session, push_list(session, factors));
  }
}

TermId random_expression(Session& session, Random& random, int depth) {
  // Depth 0 always gives a leaf, which bounds the tree; one branch in six ends earlier. Leaves are
  // symbols two times out of three, otherwise thirds, with 0 among them, so divisions by zero do
  // occur.
  if (depth == 0 || random.one_in(6)) {
    if (!random.one_in(3)) return push_symbol_name(session, random.below(2) ? "x" : "y");
    return push_number(session, NumericValue::rational_i64(random.between(-4, 4), 3).value());
  }
  const auto part = [&] { return random_expression(session, random, depth - 1); };
  const TermId a = part(), b = part();
  // Two of the six draws reach the default, which makes products twice as frequent as each other
  // operator.
  switch (random.below(6)) {
    case 0:
      return push_semantic(session, SemanticOperator::Subtract, {a, b});
    case 1:
      return push_semantic(session, SemanticOperator::Divide, {a, b});
    case 2:
      return push_semantic(session, SemanticOperator::Power, {a, push_int(session, random.between(-2, 3))});
    case 3:
      return push_semantic(session, SemanticOperator::Add, {a, b, part()});
    default:
      return push_semantic(session, SemanticOperator::Multiply, {a, b});
  }
}

// An expression folded first and given numbers afterwards has the value that it has with the numbers from the start.
TEST(Fold, keeps_the_value) {
  Random random;
  Session session;
  const SymbolId names[] = {session.terms.symbols.intern("x"), session.terms.symbols.intern("y")};
  int compared = 0;
  for (int round = 0; round < 2000; ++round) {
    const TermId whole = random_expression(session, random, 4);
    // Has to happen before x and y get their values, or there would be nothing symbolic to fold.
    const TermId folded = session.evaluate(whole).value();
    // Numbers at which nothing is zero unless it always is.
    for (SymbolId name : names) {
      const NumericValue value = NumericValue::rational_i64(random.between(1000, 9999), 7).value();
      session.definitions.write_binding(name, push_number(session, value.clone()));
    }
    const TermId expected = session.evaluate(whole).value(), actual = session.evaluate(folded).value();
    // The session serves all rounds, so the bindings must go before the next expression is folded
    // with free symbols.
    for (SymbolId name : names) session.clear_definition(name);
    // An expression may have no number as its value, for instance after a division by zero; such
    // rounds are left out.
    if (!session.terms.number(expected) || !session.terms.number(actual)) continue;
    ++compared;
    ASSERT_EQ(actual, expected) << write_term(session, whole) << " became " << write_term(session, folded);
  }
  // Keeps the test from passing with nearly all rounds left out: more than half of the 2000 must
  // have been compared.
  EXPECT_GT(compared, 1000);
}

TEST(Fold, multiplies_long_products_out_as_far_as_the_budget_reaches) {
  Session session;
  std::vector<TermId> factors;
  for (int64_t i = 1; i <= 40; ++i) {
    // The factors are x + 1 to x + 40. Multiplied out without joining they would give 2^40
    // products, but powers of x come together, so only the 41 summands from x^0 to x^40 remain.
    // The first is 1 · 2 · ... · 40.
    factors.push_back(fold_plus_symbolic(session, {push_symbol_name(session, "x"), push_int(session, i)}));
  }
  const Children summands = session.terms.children(fold_times_symbolic(session, factors));
  ASSERT_EQ(summands.size(), 41u);
  EXPECT_EQ(write_term(session, summands[0]), "815915283247897734345611269596115894272000000000");  // 40!
  EXPECT_EQ(write_term(session, summands[40]), "Power[x, 40]");

  // 2^40 products: when the budget is gone, the product stays as it stands.
  factors.clear();
  for (int i = 1; i <= 40; ++i) {
    const std::string number = std::to_string(i);
    // Here each factor has two symbols of its own, so no two products are alike and nothing can be
    // joined.
    factors.push_back(read_term(session, "Add[a" + number + ", b" + number + "]"));
  }
  session.control = SharedExecutionControl::new_root();
  *session.control->budget = 100'000;
  // Equal terms share an id, so this asks for exactly the unfolded product, with no half-finished
  // sum.
  EXPECT_EQ(fold_times_symbolic(session, factors), push_semantic(session, SemanticOperator::Multiply, factors));
  // A budget of 0 shows that multiplying out was begun and ran dry, and wasn't just skipped.
  EXPECT_EQ(*session.control->budget, 0u);
}

}  // namespace
}  // namespace morvex_engine
