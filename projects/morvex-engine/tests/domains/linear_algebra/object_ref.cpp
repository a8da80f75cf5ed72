/*
 * Checks how a store of matrices hands out references and when an assignment may change an entry
 * in place. Interning the same matrix again gives the same reference, whereas an assignment to an
 * interned matrix first makes an entry of its own. Later assignments reuse that entry unless it is
 * kept, or held since before the run's first value. The last test follows an operand, either a
 * reference or a name, through the lookup to the store and pins the failure of both steps.
 */
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/domains/linear_algebra/operand.hpp"
#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

// Two machine matrices whose fingerprints collide.
MatrixValue colliding(int which) {
  return which ? matrix("machine 0.0031783541577154214 0.0017224197055603532")
               : matrix("machine 13.000268040251388 105.450811519358");
}

TEST(MatrixObjectStore, Fingerprints) {
  // The values are written out in full, so a change to the hashing shows here.
  EXPECT_EQ(provisional_matrix_fingerprint(matrix("integers 0x0")), 0x98022acdb459eaa5);
  EXPECT_EQ(provisional_matrix_fingerprint(matrix("integers -3 10")), 0x06f7223daff84d5f);
  // This proves that the pair collides, which the next test relies on.
  for (int which : {0, 1}) EXPECT_EQ(provisional_matrix_fingerprint(colliding(which)), 0xf5f0baac2c16c14d);
}

// The first round adds the entries and the second must find them under the same references,
// because next starts again at 0. The ten texts take 0 to 9, the column layout 10 and the
// colliding pair 11 and 12, so the size is 13 after both rounds. NaN must find itself again, and
// 0.0 and -0.0 must stay apart.
TEST(MatrixObjectStore, EqualMatricesShareAnEntry) {
  MatrixObjectStore store;
  const char* different[] = {"integers 5",       "rationals 5",  "rationals 1/2",
                             "complex 1/2,0",    "machine NaN",  "machine 0.0",
                             "machine -0.0",     "integers 0x0", "integers 123456789012345678901234567890",
                             "integers 1 2; 3 4"};
  for (int round : {0, 1}) {
    uint64_t next = 0;
    for (const char* each : different) EXPECT_EQ(store.intern(matrix(each)), MatrixRef(next++)) << each << round;
    EXPECT_EQ(store.intern(view("integers 1 2; 3 4")), MatrixRef(next++));  // the same entries in another layout
    for (int which : {0, 1}) EXPECT_EQ(store.intern(colliding(which)), MatrixRef(next++));
    EXPECT_EQ(store.size(), next);
  }
  // References count from 0, so the size is the first one not handed out.
  EXPECT_EQ(store.resolve_owning(MatrixRef(store.size())), std::nullopt);
}

// What the runs of a session do with the store: read names, assign to entries, bind the outcome.
struct Assignments {
  MatrixObjectStore store;
  uint32_t next_value = 0;

  // Overwrites the entry in the top left corner. The last argument is the first value of the
  // assigning run, against which the store weighs earlier holds.
  Result<MatrixRef> assign(MatrixRef ref, int64_t entry, ValueId first) {
    return store.assign(ref, first, [&](MatrixValue& target) { return target.set_owned(0, 0, Integer(entry)); });
  }
  // Dereferences the lookup unchecked, so the reference must come from this store.
  std::string text(MatrixRef ref) { return show(*store.resolve_owning(ref)); }
};

TEST(MatrixObjectStore, AnAssignmentChangesOneNameOnly) {
  Assignments run;
  const MatrixRef literal = run.store.intern(matrix("integers 1 2"));
  const MatrixRef own = run.assign(literal, 5, ValueId(0)).value();
  EXPECT_NE(own, literal);
  EXPECT_EQ(run.text(literal), "integers 1 2");
  EXPECT_EQ(run.assign(own, 6, ValueId(0)), own);  // in place
  EXPECT_EQ(run.text(own), "integers 6 2");
  // The copy began at revision 0; the change in place made it 1.
  EXPECT_EQ(run.store.revision(own), 1u);
  EXPECT_EQ(run.store.size(), 2u);

  // An interned matrix never becomes the own entry of a name.
  const MatrixRef same = run.store.intern(matrix("integers 6 2"));
  // Both read 6 2 by now. Were they one entry, the next assignment in place would change the
  // interned matrix as well.
  EXPECT_NE(same, own);

  // Something else holds it: it stays.
  run.store.keep(own);
  const MatrixRef third = run.assign(own, 7, ValueId(0)).value();
  EXPECT_EQ(run.text(own), "integers 6 2");
  EXPECT_EQ(run.text(third), "integers 7 2");
}

// A hold from before the run's first value forces a copy. The note at 3 survives the release at 4,
// so a run from 4 copies and a run from 3 doesn't.
TEST(MatrixObjectStore, WhatARunStillShowsIsCopied) {
  Assignments run;
  const MatrixRef own = run.assign(run.store.intern(matrix("integers 1 2")), 5, ValueId(0)).value();
  run.store.hold(own, ValueId(3));
  run.store.hold(own, ValueId(4));  // the first note counts
  run.store.release(own, ValueId(4));
  // A run that began at value 4 leaves the note of the run around it alone.
  const MatrixRef copy = run.assign(own, 6, ValueId(4)).value();
  EXPECT_NE(copy, own);
  EXPECT_EQ(run.text(own), "integers 5 2");
  EXPECT_EQ(run.assign(own, 7, ValueId(3)), own);  // its own note doesn't hinder it
  run.store.hold(own, ValueId(8));
  run.store.release(own, ValueId(8));
  // A note left at 3 or 8 would lie before 9 and force a copy, so neither may remain.
  EXPECT_EQ(run.assign(own, 8, ValueId(9)), own);
}

TEST(MatrixObjectStore, AFailedAssignmentChangesNothing) {
  Assignments run;
  // Row 9, column 9 lies outside the 1x2 matrices used here, so the change itself fails.
  const auto refuse = [](MatrixValue& target) { return target.set_owned(9, 9, Integer(1)); };
  const MatrixRef literal = run.store.intern(matrix("integers 1 2"));
  EXPECT_FALSE(run.store.assign(literal, ValueId(0), refuse));
  // The copy begun for the literal must not stay behind as a second entry.
  EXPECT_EQ(run.store.size(), 1u);
  const MatrixRef own = run.assign(literal, 5, ValueId(0)).value();
  EXPECT_FALSE(run.store.assign(own, ValueId(0), refuse));
  EXPECT_EQ(run.store.revision(own), 0u);
  EXPECT_EQ(run.text(own), "integers 5 2");
}

TEST(MatrixOperand, NamesAndReferences) {
  MatrixObjectStore store;
  store.intern(matrix("integers 5"));
  // Names 0 and 1 lead to the references of the same number and higher names to none. The store
  // holds just reference 0, so name 1 is bound but leads nowhere, which must be told apart from
  // the unbound name 2.
  const MatrixLookup lookup = [](SymbolId name) -> std::optional<MatrixRef> {
    if (name.value > 1) return std::nullopt;
    return MatrixRef(name.value);
  };
  const std::pair<MatrixOperand, const char*> cases[] = {
      {MatrixRef(0), "integers 5"},
      {SymbolId(0), "integers 5"},
      {MatrixRef(1),
       "! MORVEX_UNSUPPORTED_OPERATION args={ref=1} details={domain=linear_algebra, reason=missing_matrix_ref}"},
      {SymbolId(1),
       "! MORVEX_UNSUPPORTED_OPERATION args={ref=1} details={domain=linear_algebra, reason=missing_matrix_ref}"},
      {SymbolId(2),
       "! MORVEX_UNSUPPORTED_OPERATION args={symbol=2} details={domain=linear_algebra, reason=missing_matrix_binding}"},
  };
  for (const auto& [operand, want] : cases) EXPECT_EQ(show(operand.resolve_value(store, lookup)), want);
  EXPECT_EQ(MatrixOperand(SymbolId(1)).resolve_ref(store, lookup), MatrixRef(1));  // the name's reference is untested
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
