// Short texts that ask for much work or much memory.
#include <gtest/gtest.h>

#include <new>

#include "bindings/zun-napi/src/expression.hpp"

namespace zun_napi {
namespace {

// Gives a printed result or, after "! ", the error message, so that both kinds of outcome can be
// compared and searched as plain text. The session is shared because the Expression that does the
// printing holds on to it.
std::string answer(const SharedSession& session, const std::string& source, Dialect dialect = Dialect::Mathematica) {
  const auto outcome = evaluate_source(*session, source, dialect);
  if (!outcome) return "! " + outcome.error().message;
  return Expression::from_outcome(session, dialect, *outcome, false)->to_string().value();
}

// How often an endless loop gets through its work tells what the work is charged, without a clock.
TEST(BoundedWork, IsPaidForByItsSize) {
  // Counted in steps, not in time, so the bounds below hold on a slow machine too. A row with 5 to
  // 30 passes says that one pass costs roughly 10,000 to 60,000 steps, which for a list of 10,000
  // entries is at least about one step an entry.
  constexpr uint64_t budget = 300'000;
  const char *list = "l = Range[10000]", *integer = "a = (7^9999)^4", *fraction = "q = 7^9999/3^9999";
  // One row: `given` is run once beforehand, `work` is repeated, and the number of finished passes
  // must lie from `least` to `most`. Too many passes mean that the work is charged too little, too
  // few that it is charged too much. A row with 0 and 0 must be stopped within its first pass.
  const struct {
    const char *given, *work;
    int least, most;
    Dialect dialect = Dialect::Mathematica;
    const char* ending = "budget_exceeded";
  } cases[] = {
      {"0", "Sum[1/3 + 0.5, {j, 2000}]", 1, 50},
      {"0", "Product[x/3 + 0.5, {i, 30}]", 0, 0},
      {"m = {{1, 2}, {3, 4}}", "Det[m]", 100, 1500},
      {"m = Table[Table[i^(10*j) + j, {i, 20}], {j, 20}]", "Inverse[m]", 0, 0},
      {"m = Table[Table[i^(10*j) + j, {i, 20}], {j, 20}]", "{Inverse[m]}", 0, 0},
      {"m = Table[Table[Mod[i^3*j^2 + i, 997], {i, 20}], {j, 20}]", "Inverse[m]", 1, 50},
      {"m = Table[Table[i*j, {i, 100}], {j, 100}]", "MatrixRank[m]", 1, 30},
      {"m = {{(7^9999)^10, (3^9999)^16}}", "RowReduce[m]", 0, 0},
      {"m = Table[Table[1/(7^99*i + j), {i, 20}], {j, 20}]", "Dot[m, m]", 0, 0},
      {"m = {{7^9999, 1}, {1, 7^9999}}", "m^40", 0, 0},
      {"0", "9999!", 5, 100},
      {"0", "Gamma[9999]", 5, 100},
      {list, "Max[l]", 5, 30},
      {list, "Min[l]", 5, 30},
      {list, "Variables[l]", 1, 30},
      {list, "Tr[l]", 1, 30},
      {list, "Cases[l, 1]", 5, 30},
      {integer, "ConstantArray[a, 100]", 1, 50},
      {integer, "Sqrt[a]", 1, 30},
      {integer, "a^(1/3)", 1, 30},
      {"a = 0.5*(7^9999)^40", "a == I", 10, 500},
      {fraction, "Floor[q]", 10, 500},
      {fraction, "q < q + 1", 10, 500},
      {fraction, "Union[{q, q + 1, q + 2}]", 1, 100},
      {fraction, "Norm[{q, 1/q}]", 0, 10},
      {"0", "g[g[g[g[g[g[g[g[g[g[k]]]]]]]]]]", 1000, 6000},
      {"l = Append[Range[10000], x]", "Dot[l, 2]", 5, 30},
      {"m = ConstantArray[Range[10^6], 10^6]", "Transpose[m]", 0, 1},
      {list, "ReplaceAll[x, l]", 5, 30},
      {"s = Apply[Plus, Array[f, 10000]]", "0*s", 5, 60},
      {"d = x; Do[d = f[d], {1000}]", "Coefficient[d, x]", 10, 200},
      {"w = x; Do[w = f[w, w], {40}]", "D[w, x]", 0, 2},
      {"0", "Series[Tan[x], {x, 0, 4000000000}]", 0, 0},
      {"0", "D[Abs[x*If[c > 1, 2, x]], x]", 100, 30'000},
      {"0", "Grad[Sign[y - Limit[1/t, t -> 0]], {x, y}]", 100, 30'000},
      // Rows, columns and lists that have no entries.
      {"0", "zeros(10^6, 0)", 0, 0, Dialect::Matlab},
      {"e = zeros(10^6, 0)", "rank(e)", 0, 0, Dialect::Matlab},
      {"e = zeros(10^6, 0)", "null(e)", 0, 0, Dialect::Matlab},
      {"e = zeros(10^6, 0)", "trace(e)", 0, 0, Dialect::Matlab},
      {"e = zeros(0, 10^7)", "sum(e, 2)", 3000, 100'000, Dialect::Matlab},
      {"a = ConstantArray[{}, 10^5]", "Flatten[a]", 0, 3},
      // Operations that stay after they have gone through a list.
      {"a = Append[ConstantArray[{1}, 10^5], {}]", "MapThread[g, a]", 1, 3},
      {"l = Range[10000]; a = Append[l, {1, 2}]; b = Append[l, {1}]", "a + b", 5, 30},
      {list, "Apply[Hold, l]", 5, 40},
      // Room that is held during a call.
      {"v = ConstantArray[0, 10^7]; f[x_] := MapAt[f, v, 1]", "f[0]", 0, 0, Dialect::Mathematica, "too_deep"},
      {"v = Array[g, 10^5]; With[{w = v}, f[n_] := {f[n], w}]", "f[1]", 0, 0},
      {"With[{w = Array[g, 10^4]}, f[n_] := If[n > 0, n, w]]; f[1]", "f[1]", 5, 30},
      {"With[{w = Array[g, 10^4]}, f[n_] := If[n > 0, n, D[n, x]; w]]; f[1]", "f[1]", 1, 7},
      {"Range[10^5]; f[n_] := Sum[f[j], {j, 10^5}]", "f[1]", 0, 0},
      // Many rules, definitions or questions, and what is asked about them again and again.
      {"r = Table[a[k] -> {y}, {k, 300}]; t = Append[Table[Sum[g[k, x], {x, n}], {k, 300}], Sum[g[a[1], y], {y, n}]]",
       "ReplaceAll[t, r]", 10, 100},
      {"v = Table[a*k, {k, 300}]; l = Table[If[EvenQ[k], v, h[x]], {k, 600}]; h[y_] := (c = y; y^2); g[e_] := D[e, x]",
       "g[l]", 0, 3},
      {"h[y_] := (s = y); Do[f[k] := 1, {k, 1000}]", "Select[{1, 2}, f]", 500, 5000},
      {"g[a_] := (h[y_] := (q[z_] := a*y*z; 0); 0)", "g[1]", 300, 2000},
      {"z = 3", "q[z, y_] := g[g[g[g[g[g[g[g[g[g[y]]]]]]]]]]", 7000, 100'000},
      {"x := {Solve[z == 1, x], Solve[z == 2, x]}", "x", 100, 1500},
      // The budget ends in the middle of a list of new terms.
      {"0", "Table[Range[k, 10^8, 11], {k, 9}]", 0, 0},
      {"l = Range[10^5]", "l + x", 0, 0},
      {"l = Range[10^5]", "MapAll[Sin, l]", 0, 0},
      {"l = Range[10^5]", "ListConvolve[{-1}, l]", 0, 0},
      {"v = kron(2:400, (1001:1400).^3)", "[v, 1]", 0, 0, Dialect::Matlab},
      {"v = kron(2:400, (1001:1400).^3)", "v + x", 0, 0, Dialect::Matlab},
      // With the full budget these make a million passes.
      {"0", "zeros(500, 0)", 3000, 100'000, Dialect::Matlab},
      {"a = {{x, y}, {}, {z}}", "Flatten[a]", 3000, 100'000},
      {"f[n_] := If[n > 0, n, {g[n], h[n], n^2}]", "f[1]", 3000, 100'000},
  };
  for (const auto& [given, work, least, most, dialect, ending] : cases) {
    SCOPED_TRACE(work);
    // A new session for each row, so that definitions and terms of one row cannot change the count
    // of the next.
    const auto session = std::make_shared<session::Session>();
    // The preparation runs before the budget is set, so what it costs does not shorten the loop.
    // It also sets the counter k, which has to exist before the first pass.
    ASSERT_TRUE(evaluate_source(*session, std::string(given) + "; k = 0", dialect));
    // A reference on purpose: the assignment and the later reset must reach the control that the
    // engine itself uses, not a copy.
    auto& control = session->engine().control;
    control = morvex_engine::SharedExecutionControl::new_root();
    *control->budget = budget;
    // The counter goes up after the work, so a pass that is cut off is not counted.
    const std::string pass = std::string(work) + "; k = k + 1";
    // Neither loop has an end of its own, so only a limit can stop it.
    const std::string loop = dialect == Dialect::Matlab ? "while true, " + pass + "; end" : "While[True, " + pass + "]";
    const uint32_t old_terms = session->engine().terms.size();
    // The limit must show as an error in the answer. For most rows that is the budget; the row
    // whose function calls itself through MapAt has to meet the depth limit first.
    EXPECT_NE(answer(session, loop, dialect).find(ending), std::string::npos);
    // That is 300,000 / 4 + 100 = 75,100 terms at most. It matters for rows that are stopped
    // halfway through a long list: they may not leave more terms behind than were paid for.
    EXPECT_LE(session->engine().terms.size() - old_terms, budget / 4 + 100);  // a new term costs four steps
    // The used-up budget has to go before k is read, since that is an evaluation too. It also
    // shows that the session still answers after it was stopped.
    control.reset();
    // If k cannot be read, the answer starts with "! " and std::stoi throws, which fails the test
    // instead of passing as a count.
    const int passes = std::stoi(answer(session, "k", dialect));
    EXPECT_GE(passes, least);
    EXPECT_LE(passes, most);
  }
}

// The counterpart of the test above: no budget is set here, and sizeable exact work has to come
// through under what a new session allows.
TEST(BoundedWork, LeavesRoomForLargeMatrices) {
  const auto session = std::make_shared<session::Session>();
  // Mod keeps the entries from 0 to 996, so the matrix is small to hold while the numbers inside
  // an elimination can grow long.
  answer(session, "square[n_] := Table[Table[Mod[i^3*j^2 + 7*i*j^3 + i + j, 997], {i, n}], {j, n}]");
  // Comparing the square with 0 gives a short answer that is True only if the determinant was
  // worked out and is not zero.
  EXPECT_EQ(answer(session, "m = square[200]; Det[m]^2 > 0"), "True");
  // A matrix times its inverse is the identity, whose trace is the number of rows, so exactly 80
  // is expected.
  EXPECT_EQ(answer(session, "m = square[80]; Tr[Dot[m, Inverse[m]]]"), "80");
}

TEST(BoundedWork, TextsHaveALimitInDigits) {
  const auto session = std::make_shared<session::Session>();
  // The number printed alone serves as the pattern for the longer texts, so its 8,451 digits need
  // not be spelled out here.
  const std::string digits = answer(session, "7^9999");
  EXPECT_EQ(answer(session, "{7^9999, -7^9999, f[7^9999]}"), "{" + digits + ", -" + digits + ", f[" + digits + "]}");
  EXPECT_EQ(answer(session, "[7^9999, x^(-7^9999), 7^9999]", Dialect::Matlab),
            "[" + digits + ", x^(-" + digits + "), " + digits + "]");

  // 40,000 times 8,451 digits
  const auto many = evaluate_source(*session, "ConstantArray[7^9999, 40000]", Dialect::Mathematica);
  // Evaluating and wrapping the list must succeed; only writing it out, about 338 million digits,
  // is refused.
  const Expression list = Expression::from_outcome(session, Dialect::Mathematica, many.value(), false).value();
  EXPECT_THROW((void)list.to_wolfram(), std::bad_alloc);
  EXPECT_THROW((void)list.to_matlab(), std::bad_alloc);
}

TEST(BoundedWork, ASessionReportsWhatItKeeps) {
  // Measures on a new session and takes off what an empty one reports, so that fixed costs do not
  // count towards the bounds.
  const auto growth = [](auto work) {
    const auto session = std::make_shared<session::Session>();
    const size_t empty = session->bytes();
    work(session);
    return session->bytes() - empty;
  };
  const auto after = [&](const char* source) { return growth([&](auto& session) { answer(session, source); }); };
  // The answer is only the number 60, yet the 3,600 entries made on the way must be counted.
  EXPECT_GT(after("Length[IdentityMatrix[60]]"), 60 * 60 * sizeof(morvex_numeric::Integer));
  EXPECT_GT(after("ConstantArray[x, 10^5]; 1"), 400'000u);
  // The inverses are thrown away by the loop but stay in the session, at 200 bytes or more a
  // round.
  EXPECT_GT(after("m = {{1, 2}, {3, 4}}; Do[Inverse[m], {1000}]"), 200'000u);
  // Long numbers, of 3,508 bytes or more each.
  EXPECT_GT(after("a = 7^9999; Do[a + k, {k, 1000}]"), 1000 * 3508u);
  EXPECT_GT(after("a = 7^9999; Do[k/a, {k, 100}]"), 100 * 3500u);
  // Each product doubles both sides, from 2 by 2 over 4, 8 and 16 to 32 by 32, which makes the
  // 1,024 entries of the bound.
  EXPECT_GT(after("m = {{7^9999, 7^9999}, {7^9999, 7^9999}}; Do[m = KroneckerProduct[m, {{1, 1}, {1, 1}}], {4}]; 0"),
            1024 * 3508u);

  std::string list = "{x";
  for (int i = 0; i < 1000; ++i) list += ", f[x]";
  // The Expression is already gone when the bytes are read again, so the growth is what parsing
  // leaves in the session: over 200,000 bytes for a text of about 6,000 characters.
  EXPECT_GT(growth([&](auto& session) { Expression::parse(session, list + "}", "mathematica").value(); }), 200'000u);
}

}  // namespace
}  // namespace zun_napi
