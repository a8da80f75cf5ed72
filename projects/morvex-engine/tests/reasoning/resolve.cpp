/*
 * Checks how the operands of a matrix request are resolved against a session. An open local frame
 * is asked before the definitions, a name that leads to a matrix becomes a reference to it, and a
 * name that leads to none stays a name. Nested lists of numbers are turned into stored matrices on
 * the way, which is why the session's matrix store is read back. Whole requests are then resolved
 * or classified with the same bindings.
 */
#include "morvex-engine/src/reasoning/resolve.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

TEST(Resolve, NamesBoundToMatrices) {
  Session session;
  const MatrixRef global = session.matrices().intern(matrix("integers 1")),
                  local = session.matrices().intern(matrix("integers 2"));
  const SymbolId m = session.terms.symbols.intern("m"), free = session.terms.symbols.intern("free");
  session.definitions.write_matrix_binding(m, global);
  EXPECT_EQ(resolve_matrix_operand(session, m), MatrixOperand(global));
  session.frames.open();
  session.frames.declare(m, LocalBinding::of(local));
  EXPECT_EQ(resolve_matrix_operand(session, m), MatrixOperand(local));  // the scope hides the definition
  EXPECT_EQ(matrix_lookup(session)(m), local);
  EXPECT_EQ(resolve_matrix_operand(session, free), MatrixOperand(free));
  EXPECT_EQ(resolve_matrix_operand(session, global), MatrixOperand(global));

  // The frame opened above is still open, so m stands for the local matrix here and not for the
  // global one.
  const LinearAlgebraRequest request{MatrixOperation::MatMul, {m, free}};
  EXPECT_EQ(resolve_own_numeric_bindings(session, request),
            (LinearAlgebraRequest{MatrixOperation::MatMul, {local, free}}));
  // MatMul uses both operands, so the unbound name is enough to make this false.
  EXPECT_FALSE(operands_are_matrices(session, request));
  EXPECT_TRUE(operands_are_matrices(session, {MatrixOperation::MatMul, {m, global}}));
  EXPECT_TRUE(operands_are_matrices(session, {MatrixOperation::Det, {m, free}}));  // only the first is used
}

TEST(Resolve, NamesBoundToLists) {
  Session session;
  const auto define = [&](const char* name, TermId value) {
    const SymbolId symbol = session.terms.symbols.intern(name);
    session.definitions.write_binding(symbol, value);
    return symbol;
  };
  const TermId one = push_int(session, 1), two = push_int(session, 2);
  // The outer list holds one row, {1, 2}, which gives a matrix of one row and two columns. The
  // entry of names is a symbol and no number, so that list can't become a matrix.
  const SymbolId list = define("list", push_list(session, {push_list(session, {one, two})})),
                 number = define("number", two),
                 names = define("names", push_list(session, {push_symbol_name(session, "x")}));

  const MatrixOperand read = resolve_matrix_operand(session, list);
  EXPECT_EQ(show(*session.matrices().resolve_owning(std::get<MatrixRef>(read.value))), "rationals 1 2");
  EXPECT_EQ(resolve_matrix_operand(session, list), read);  // stored once
  EXPECT_EQ(resolve_matrix_operand(session, names), MatrixOperand(names));

  // A number can be read as a matrix, but x * y with a number is no matrix request.
  EXPECT_NE(resolve_matrix_operand(session, number), MatrixOperand(number));
  EXPECT_TRUE(operands_are_matrices(session, {MatrixOperation::DotTimes, {list, read}}));
  EXPECT_FALSE(operands_are_matrices(session, {MatrixOperation::DotTimes, {list, number}}));
  EXPECT_FALSE(operands_are_matrices(session, {MatrixOperation::DotTimes, {names, list}}));
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
