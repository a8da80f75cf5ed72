/*
 * Checks that names get dense ids in order of first use, and that fresh symbols step around names
 * already taken.
 */
#include "morvex-ir/src/name_table.hpp"

#include <gtest/gtest.h>

#include "morvex-ir/src/context.hpp"

namespace morvex_ir {
namespace {

TEST(NameTable, DenseIdsInOrderOfFirstUse) {
  SymbolTable names;
  // Case and a trailing space count: "F" and "f " get ids of their own, while a repeated "f" gets
  // 0 again.
  const std::pair<std::string, uint32_t> uses[] = {{"f", 0},  {"g", 1}, {"f", 0}, {"F", 2},
                                                   {"f ", 3}, {"", 4},  {"g", 1}};
  for (const auto& [name, id] : uses) EXPECT_EQ(names.intern(name), SymbolId(id)) << name;
  EXPECT_EQ(names.size(), 5u);
  EXPECT_EQ(names.name(SymbolId(3)), "f ");
  EXPECT_FALSE(names.find("h"));
  // Keys are views of stored names, which must not move as the table grows.
  for (int index = 0; index < 10000; ++index) names.intern("name" + std::to_string(index));
  EXPECT_EQ(names.find("g"), SymbolId(1));
}

TEST(TermContext, FreshSymbolsAvoidNamesInUse) {
  TermContext context;
  context.terms.symbols.intern("x$2");
  EXPECT_EQ(context.terms.symbols.name(context.fresh_symbol("x")), "x$1");
  // "x$2" was interned by hand above, so the suffix goes from 1 to 3.
  EXPECT_EQ(context.terms.symbols.name(context.fresh_symbol("x")), "x$3");
  // The old suffix is replaced, not extended.
  EXPECT_EQ(context.terms.symbols.name(context.fresh_symbol("x$3")), "x$4");
}

}  // namespace
}  // namespace morvex_ir
