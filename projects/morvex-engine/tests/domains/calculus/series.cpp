/*
 * Checks that the store gives equal series one reference and different ones their own, even if
 * only the order or one exponent differs.
 */
#include "morvex-engine/src/domains/calculus/series.hpp"

#include <gtest/gtest.h>

namespace morvex_engine::calculus {
namespace {

TEST(SeriesObjectStore, EqualSeriesShareOneEntry) {
  const Series series{{{TermId(1), -1}, {TermId(2), 0}}, {SeriesRemainder::Kind::BigO, TermId(3)}, {}, TermId(4), 5};
  Series other_order = series, other_power = series;
  other_order.order = 6;
  other_power.terms[0].second = 1;

  SeriesObjectStore store;
  const SeriesRef made = store.intern(series);
  EXPECT_EQ(store.intern(series), made);
  EXPECT_NE(store.intern(other_order), made);
  const SeriesRef last = store.intern(other_power);
  EXPECT_EQ(store.size(), 3u);
  EXPECT_EQ(*store.get(last), other_power);
  // With three series stored, 3 refers to none of them, and the lookup yields null.
  EXPECT_EQ(store.get({3}), nullptr);
}

}  // namespace
}  // namespace morvex_engine::calculus
