/*
 * Checks the layer that holds what names and operators mean. A name is bound to a term, a residual
 * term or a matrix, or is the head of an operator with rules, and each new meaning replaces the
 * last. Rules sit in numbered tables that are shared by all names of an operator, so a write to
 * one name can affect others. Every change must raise the revision.
 */
#include "morvex-engine/src/runtime/definitions.hpp"

#include <gtest/gtest.h>

#include "morvex-ir/src/context.hpp"

namespace morvex_engine {
namespace {

using morvex_rewriter::TermPattern;

const SymbolId x(0), y(1), z(2);
const ExtensionOperatorId f(0), g(1);
const auto term = [](uint32_t id) { return LocalBinding::of(TermId(id)); };

TEST(Definitions, ANameHasOneMeaningAtATime) {
  const LocalBinding meanings[] = {term(4), LocalBinding::residual(TermId(5)), LocalBinding::of(MatrixRef(6))};
  // The kinds 0 to 2 match the indices of meanings, 3 makes the name a head of f, and 4 takes its
  // meaning away.
  const auto write = [&](DefinitionLayer& layer, size_t kind) {
    switch (kind) {
      case 0:
        return layer.write_binding(x, TermId(4));
      case 1:
        return layer.write_residual_binding(x, TermId(5));
      case 2:
        return layer.write_matrix_binding(x, MatrixRef(6));
      case 3:
        return layer.register_extension_rule_for_symbol(x, f, {}, TermId(7));
      default:
        return layer.clear_symbol(x);
    }
  };
  // All 20 pairs are tried on a fresh layer, including a kind that follows itself.
  for (size_t first = 0; first < 4; ++first) {
    for (size_t second = 0; second < 5; ++second) {
      DefinitionLayer layer;
      write(layer, first);
      uint64_t revision = layer.revision();
      write(layer, second);
      EXPECT_GT(layer.revision(), revision) << first << second;
      EXPECT_EQ(layer.find(x), second < 3 ? std::optional(meanings[second]) : std::nullopt) << first << second;
      EXPECT_EQ(layer.head_of(x).has_value(), second == 3) << first << second;
      // Registering a second rule for the same head adds to the first, which gives 2. After
      // another meaning there is only the new rule, and any other second write drops the rules of
      // f.
      const size_t rules = second == 3 ? 1 + (first == 3) : 0;
      EXPECT_EQ(layer.extension_dispatch_rules(f)->size(), rules) << first << second;
    }
  }
}

TEST(Definitions, WritingToANameClearsItsHeadForAllNames) {
  DefinitionLayer layer;
  layer.register_extension_rule_for_symbol(x, f, {}, TermId(1));
  layer.register_extension_rule_for_symbol(y, f, {}, TermId(2));
  layer.register_extension_rule_for_symbol(z, f, {}, TermId(3));
  layer.register_extension_rule_for_symbol(z, g, {}, TermId(4));  // z leaves f, whose rules stay
  const auto held = layer.extension_dispatch_rules(f);
  ASSERT_EQ(held->size(), 3u);
  EXPECT_EQ((*held)[2].replacement, TermId(3));

  // x is a head of f, so binding it empties f and takes the head from y as well. z has moved to g
  // and keeps it.
  layer.write_binding(x, TermId(9));
  EXPECT_EQ(layer.head_of(y), std::nullopt);
  EXPECT_EQ(layer.head_of(z), g);
  EXPECT_TRUE(layer.extension_dispatch_rules(f)->empty());
  EXPECT_EQ(layer.extension_dispatch_rules(g)->size(), 1u);
  EXPECT_EQ(held->size(), 3u);  // whoever tries the rules keeps them
}

TEST(Definitions, TablesAreNumberedAnewAfterClear) {
  DefinitionLayer layer;
  // Tables made directly and tables made for an operator share one count: 0 here, 1 for f, then 2.
  EXPECT_EQ(layer.alloc_dispatch_table(), DispatchTableId(0));
  const DispatchTableId table = layer.ensure_table_for_operator(f);
  EXPECT_EQ(layer.ensure_table_for_operator(f), table);
  EXPECT_EQ(layer.alloc_dispatch_table(), DispatchTableId(2));
  layer.append_rule(DispatchTableId(40), {}, TermId(1));  // a table that nobody asked for is made
  layer.append_rule(table, {}, TermId(1));
  layer.append_rule(table, {}, TermId(1));  // equal rules both stay
  EXPECT_EQ(layer.extension_dispatch_rules(f)->size(), 2u);
  const uint64_t revision = layer.revision();
  layer.clear();
  EXPECT_GT(layer.revision(), revision);
  EXPECT_TRUE(layer.extension_dispatch_rules(f)->empty());
  // The numbers start again at 0, while the revision goes on rising, so an old table id must not
  // be kept across clear.
  EXPECT_EQ(layer.alloc_dispatch_table(), DispatchTableId(0));
}

TEST(Definitions, ARequestRuleTakesThePlaceOfAnEqualOne) {
  morvex_ir::TermContext context;
  DefinitionLayer layer;
  const auto define = [&](std::vector<TermPattern> arguments, uint32_t answer) {
    auto request = std::make_shared<const MorvexRequest>(EvaluateTerm{TermId(answer)});
    layer.register_extension_request_rule(context.terms, f,
                                          std::make_shared<RequestRule>(RequestRule{
                                              TermPattern::application(f, std::move(arguments)), request, nullptr}));
  };
  // Lists the answers in the order in which the rules are held, so both a replacement and its
  // position can be seen.
  const auto answers = [&] {
    std::vector<uint32_t> ids;
    for (const auto& rule : *layer.extension_request_dispatch_rules(f)) {
      ids.push_back(std::get<EvaluateTerm>(rule->request->form()).term.value);
    }
    return ids;
  };
  const TermPattern any_x = TermPattern::named(x), any_y = TermPattern::named(y);
  define({any_x}, 1);
  define({any_x, any_y}, 2);
  define({any_x, any_x}, 3);
  EXPECT_EQ(answers(), (std::vector<uint32_t>{1, 3, 2}));  // the repeated name is narrower
  // Patterns are equal if they differ only in their names. Rule 4 thus replaces 1, and 5 with y, x
  // replaces 2 with x, y, each in its old position. Rule 3 repeats one name and stays.
  define({any_y}, 4);
  define({any_y, any_x}, 5);
  EXPECT_EQ(answers(), (std::vector<uint32_t>{4, 3, 5}));
  layer.clear_extension(f);
  EXPECT_TRUE(answers().empty());
}

}  // namespace
}  // namespace morvex_engine
