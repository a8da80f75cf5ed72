/*
 * Calls an ExecutionHost directly, with slots made by hand, and compares what comes back as text.
 * The fixture ties one session, one request and one host together, so a test can put bindings,
 * matrices, rules or a budget into the session and see the host act on them. Cases cover held and
 * unknown operators, lists read as matrices and matrices written as lists, the budget, names and
 * scopes, and rules for calls.
 */
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"

#include <gtest/gtest.h>

#include "../../domains/linear_algebra/matrices.hpp"
#include "../../support/term_text.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/patterns.hpp"

namespace morvex_engine {
namespace {

using linear_algebra::matrix;
using linear_algebra::show;

struct Host : testing::Test {
  TermId term(std::string_view text) { return read_term(session, text); }
  SymbolId name(std::string_view text) { return session.terms.symbols.intern(text); }
  SlotValue slot(std::string_view text) { return SlotValue::term(term(text)); }
  // Puts a matrix into the session and wraps its value id, so that the slot holds a matrix and not
  // a list term.
  SlotValue stored(std::string_view text) {
    return SlotValue::value(session.values.insert(session.matrices().intern(matrix(text))));
  }

  // The answer's term, a slot that holds none, or the refusal's details.
  std::string text(const Outcome& outcome) {
    if (!outcome) {
      const std::string whole = outcome.error().to_string();
      // Cuts after the first comma and blank. The closing brace of the details stays, which is why
      // the expected refusals end in one.
      return "! " + whole.substr(whole.find(", ") + 2);  // behind the component
    }
    const std::string mark = outcome->kind() == HostOutcome::Kind::Residual ? "residual " : "";
    if (!outcome->slot().is(SlotValue::Kind::Term)) return mark + to_string(outcome->slot());
    return mark + write_term(session, outcome->slot().as_term());
  }
  // Tells three results apart: a refusal, a slot that is no matrix ("none"), and a matrix, shown
  // with its kind of entries.
  std::string matrix_of(SlotValue slot) {
    const Maybe<MatrixRef> ref = host.matrix_ref_or_intern_numeric(slot);
    if (!ref) return "! " + ref.error().to_string();
    return *ref ? show(*session.matrices().resolve_owning(**ref)) : "none";
  }

  Session session;
  CompiledRequest request;
  // Built from the session and the request, so it must stay below them.
  ExecutionHost host{session, request};
};

TEST_F(Host, operators_without_an_operation_stay) {
  const SlotValue operands[] = {SlotValue::symbol(name("x")), SlotValue::boolean(true), SlotValue::unit(),
                                stored("integers 1 2")};
  // Each slot is turned into a term for the residual: the unit becomes Null, and the stored matrix
  // becomes the list {{1, 2}}.
  EXPECT_EQ(text(host.apply_semantic(45, operands)), "residual Hold[x, True, Null, {{1, 2}}]");
  EXPECT_EQ(text(host.apply_semantic(45, {})), "residual Hold[]");
  // Codes without an operator are refused even with no operands. 296 is the first code past the
  // range that the loops over all operators use.
  for (uint32_t code : {0, 50, 100, 117, 199, 296, 1'000'000}) {
    EXPECT_EQ(text(host.apply_semantic(code, {})),
              "! op=" + std::to_string(code) + ", reason=apply_semantic_unknown_op}");
  }
  // A slot that can't be written as a term is refused, and so is a term id that the session never
  // gave out.
  const std::pair<SlotValue, const char*> refused[] = {
      {SlotValue(), "! reason=slot_not_term_like, slot=Empty}"},
      {SlotValue::scope(3), "! reason=slot_not_term_like, slot=Scope(3)}"},
      {SlotValue::term(TermId(1'000'000)), "! reason=term_out_of_range}"},
  };
  for (const auto& [slot, reason] : refused) EXPECT_EQ(text(host.apply_semantic(45, {&slot, 1})), reason);
}

TEST_F(Host, every_other_operator_has_an_operation) {
  // These 24 codes are the ones expected to have no function to run. 214, 215 and 219 lie between
  // the ranges and are not excused.
  const auto is_held_or_of_a_domain = [](uint32_t code) {
    return code == 45 || (200 <= code && code <= 213) || (216 <= code && code <= 218) || (220 <= code && code <= 225);
  };
  for (uint32_t code = 0; code < 296; ++code) {
    const auto operation = SemanticOperator::from_discriminant(code);
    if (!operation) continue;
    // The comparison works both ways: a missing function fails, and so does one that is added for
    // a code in the list above. Such a change has to touch both places.
    EXPECT_EQ(operation_of(*operation).run == nullptr, is_held_or_of_a_domain(code)) << operation->debug_label();
  }
}

TEST_F(Host, lists_of_numbers_are_matrices) {
  // Two steps lead from a to its list, by way of b, so a single lookup would not be enough.
  session.definitions.write_binding(name("a"), term("b"));
  session.definitions.write_binding(name("b"), term("{{1, 2}}"));
  session.definitions.write_matrix_binding(name("m"), session.matrices().intern(matrix("integers 5")));
  session.definitions.write_binding(name("n"), term("m"));
  // A residual binding is not followed: the row for later expects none in both modes, although its
  // term is a list of numbers.
  session.definitions.write_residual_binding(name("later"), term("{{1, 2}}"));
  // c, d and e form a circle and self names itself. The name into leads to the circle without
  // being part of it: into, c, d, e, c and so on. A search that only watches for its starting name
  // would never end there.
  for (const auto& [from, to] : {std::pair("c", "d"), {"d", "e"}, {"e", "c"}, {"self", "self"}, {"into", "c"}})
    session.definitions.write_binding(name(from), term(to));

  // Expected matrices with the matrix surface off and on. Only with it on does the flat list {1,
  // 2} count as a row, and only with it off are names followed to their values. Lists of whole
  // numbers are read as rationals, while stored matrices keep their kind.
  const struct {
    SlotValue slot;
    const char *lists, *surface;
  } rows[] = {
      {slot("{{1, 2}, {3, 4}}"), "rationals 1 2; 3 4", "rationals 1 2; 3 4"},
      {slot("{1, 2}"), "none", "rationals 1 2"},
      {slot("{}"), "none", "none"},
      {slot("{{}}"), "rationals 1x0", "rationals 1x0"},
      {slot("{{x}}"), "none", "none"},
      {slot("5"), "none", "none"},
      {stored("machine 0.5"), "machine 0.5", "machine 0.5"},
      {SlotValue::symbol(name("a")), "rationals 1 2", "none"},
      {slot("n"), "integers 5", "none"},
      {slot("later"), "none", "none"},
      {slot("unbound"), "none", "none"},
      {slot("c"), "none", "none"},  // bound in a circle
      {slot("self"), "none", "none"},
      {slot("into"), "none", "none"},
      {SlotValue::boolean(true), "none", "none"},
  };
  for (const auto& row : rows) {
    // The mode is set before each check, since the row before has left the surface on.
    session.matrix_surface_mode = false;
    EXPECT_EQ(matrix_of(row.slot), row.lists) << to_string(row.slot);
    session.matrix_surface_mode = true;
    EXPECT_EQ(matrix_of(row.slot), row.surface) << to_string(row.slot);
  }
}

TEST_F(Host, matrices_as_answers) {
  // The list keeps the rows but can lose the shape: 0x3 has no row to show its three columns and
  // becomes {}, while 1x0 becomes {{}}.
  const std::pair<const char*, const char*> rows[] = {
      {"integers 5", "{{5}}"}, {"integers 5 6 7", "{{5, 6, 7}}"}, {"integers 5; 6", "{{5}, {6}}"},
      {"integers 0x3", "{}"},  {"integers 1x0", "{{}}"},
  };
  for (const auto& [entries, list] : rows)
    EXPECT_EQ(text(host.host_outcome_from_structure_matrix(matrix(entries))), list);
  // A row is written without the outer list, so a single entry gives {5} and not {{5}}.
  EXPECT_EQ(text(host.row_outcome(matrix("integers 5"))), "{5}");
  session.matrix_surface_mode = true;
  // With the surface on the answer still shows integers. Had it passed through a list, it would
  // have been read back as rationals.
  EXPECT_EQ(matrix_of(host.host_outcome_from_structure_matrix(matrix("integers 5"))->slot()), "integers 5");
}

TEST_F(Host, new_matrices_and_lists_are_paid_for) {
  session.control = SharedExecutionControl::new_root();
  // A reference into the control, so what the host takes from the budget shows up here.
  std::optional<uint64_t>& budget = *session.control->budget;
  budget = 5;
  EXPECT_TRUE(host.matrix_value(matrix("integers 1 2")));
  // The 1x2 matrix uses up all 5, so the two constructions below must be refused.
  EXPECT_EQ(budget, 0u);
  const SlotValue one = slot("1");
  EXPECT_FALSE(host.construct_collection(2, 0, {&one, 1}));
  EXPECT_FALSE(host.host_outcome_from_structure_matrix(matrix("integers 1 2")));
}

TEST_F(Host, names_scopes_and_rules_are_tested) {
  // x is the first name that this test interns, which gives it the id 0 that a row below expects.
  const SlotValue x = SlotValue::symbol(name("x")), one = slot("1");
  // The entries of a braced list are evaluated in order, so the rows are one story: refused writes
  // leave x unbound, a later one binds it to 1, and then scopes are opened and closed. Scope 0
  // can't be closed while 1 is open, and closing it a second time is accepted. Moving a row can
  // change the answers after it.
  const std::pair<Outcome, const char*> rows[] = {
      {host.read_binding(SlotValue::boolean(true)), "! reason=read_key_not_symbol}"},
      {host.write_binding(one, one, 2, 0), "! reason=write_key_not_symbol}"},
      {host.write_binding(x, SlotValue::term(TermId(1'000'000)), 2, 0), "! reason=write_term_out_of_range}"},
      {host.write_binding(x, SlotValue::value(ValueId(1000)), 2, 0),
       "! reason=write_value_payload_unsupported, value=ValueId(1000)}"},
      {host.write_binding(x, SlotValue::scope(1), 2, 0), "! reason=write_value_unsupported, slot=Scope(1)}"},
      {host.register_rule_dispatch(one, 0, x, x), "! reason=write_key_not_symbol}"},
      {host.register_rule_dispatch(x, 0, x, x), "! reason=write_pattern_not_term}"},
      {host.register_rule_dispatch(x, 0, one, x), "! reason=write_value_unsupported}"},
      {host.register_compiled_rule(0, 0), "! reason=compiled_rule_missing}"},
      {host.read_binding(x), "Symbol(SymbolId(0))"},  // nothing was bound on the way
      {host.write_binding(x, one, 0, 0), "Unit"},     // without a scope a local name goes to the session
      {host.read_binding(x), "1"},
      {host.exit_scope(one), "! reason=exit_scope_bad_handle}"},
      {host.enter_scope({}), "Scope(0)"},
      {host.enter_scope({}), "Scope(1)"},
      {host.exit_scope(SlotValue::scope(0)), "! reason=exit_scope_mismatch}"},
      {host.exit_scope(SlotValue::scope(1)), "Unit"},
      {host.exit_scope(SlotValue::scope(0)), "Unit"},
      {host.exit_scope(SlotValue::scope(0)), "Unit"},
  };
  // All calls have been made by now. Only the writing as text happens here.
  for (const auto& [outcome, want] : rows) EXPECT_EQ(text(outcome), want);
}

TEST_F(Host, registered_rules_answer_calls) {
  const ExtensionOperatorId f = session.extensions.intern("f"), g = session.extensions.intern("g");
  const SlotValue x = SlotValue::symbol(name("x")), one = slot("1"), two = slot("2");
  EXPECT_TRUE(host.write_binding(x, one, 2, 0));
  // The pattern is given as a term and asks for the list {1} as the one argument, so f[{1}] fits
  // and f[1] stays as it is.
  EXPECT_TRUE(host.register_rule_dispatch(x, f.value, slot("f[{1}]"), two));
  EXPECT_EQ(text(host.read_binding(x)), to_string(x));  // the rules take the place of the value
  const SlotValue list = slot("{1}");
  EXPECT_EQ(text(host.apply_extension(f.value, {&list, 1})), "2");
  EXPECT_EQ(text(host.apply_extension(f.value, {&one, 1})), "residual f[1]");

  const DispatchTableId table = session.definitions.ensure_table_for_operator(g);
  // The list of compiled rules is empty in a new session, so this one has index 0, the second
  // argument below. Until a rule stands there, registering is refused as compiled_rule_missing.
  session.compiled_rules.push_back(TermRule{structural_pattern_from_term(session, term("g[1]")), term("3")});
  EXPECT_TRUE(host.register_compiled_rule(table.value, 0));
  EXPECT_EQ(text(host.apply_extension(g.value, {&one, 1})), "3");
}

}  // namespace
}  // namespace morvex_engine
