/*
 * Checks which value a name has after assignments, local scopes, loops and clearing, by running
 * short scripts and comparing the last answer. The second test makes a computation fail inside a
 * local scope and looks at the names afterwards.
 */
#include <gtest/gtest.h>

#include "../../support/script.hpp"
#include "../../support/term_text.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"

namespace morvex_engine {
namespace {

TEST(Bindings, names_live_in_the_scope_that_declares_them) {
  // Clearing a local name doesn't uncover the outer one: inside the scope k has no value, and
  // after it k is 1 again.
  const std::pair<const char*, const char*> rows[] = {
      {"x", "x"},
      {"x = 3; {x, y}", "{3, y}"},
      {"x = {1, 2}; x = True; x", "True"},
      {"x = y; y = 2; x", "2"},
      {"x = {x, y}; y = 2; x", "{x, 2}"},
      // A delayed value is evaluated at each reading, and sees local names.
      {"x := {y, 1}; y = 2; x", "{2, 1}"},
      {"x := {t, 1}; (local t = 4; x)", "{4, 1}"},
      // An assignment goes to whoever holds the name.
      {"a = 0; (local k = 4; a = k); {a, k}", "{4, k}"},
      {"k = 1; (local k = 2; (k = 3); k = {k, k}); k", "1"},
      {"k = 1; (local k = 2; clear k; {k, k})", "{k, k}"},
      {"k = 1; (local k = 2; clear k); k", "1"},
      {"k = 1; clear k; k", "k"},
      {"t = 9; (local t = 0; do t {1, 4} (p = t)); {p, t}", "{4, 9}"},
  };
  for (const auto& [text, answer] : rows) EXPECT_EQ(Script().run(text), answer) << text;
}

TEST(Bindings, a_full_heap_leaves_names_as_they_were) {
  Script script;
  std::vector<morvex_numeric::Integer> kept;
  // Large blocks fill the heap first, then ever smaller ones fill the gaps that are left.
  for (const size_t limbs : {1 << 20, 1 << 14, 1 << 8, 8}) {
    const morvex_numeric::Integer value(*morvex_numeric::Natural::from_limbs(std::vector<uint64_t>(limbs, 1)));
    try {
      for (;;) kept.push_back(value.clone());
    } catch (const morvex_numeric::HeapExhausted&) {
    }
  }
  // Only the error code is compared. The failure leaves the scope early, so the next line checks
  // that b is 1 again and not 7.
  EXPECT_EQ(script.run("b = 1; (local b = 7; Factorial[9000])").substr(0, 24), "! NUMERIC_RESOURCE_LIMIT");
  EXPECT_EQ(script.run("b"), "1");
  kept.clear();
  EXPECT_EQ(script.run("Factorial[20]"), "2432902008176640000");
}

}  // namespace
}  // namespace morvex_engine
