#include <gtest/gtest.h>

#include "../../support/script.hpp"
#include "../../support/term_text.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"

namespace morvex_engine {
namespace {

TEST(Bindings, names_live_in_the_scope_that_declares_them) {
  const std::pair<const char*, const char*> rows[] = {
      {"x", "x"},
      {"x = 3; {x, y}", "{3, y}"},
      {"x = {1, 2}; x = True; x", "True"},
      {"x = y; y = 2; x", "y"},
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

}  // namespace
}  // namespace morvex_engine
