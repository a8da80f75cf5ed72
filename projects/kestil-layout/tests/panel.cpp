/*
 * Compares panels with exact corners and refusals with their full text.
 */
#include "kestil-layout/src/panel.hpp"

#include <gtest/gtest.h>

#include "kestil-types/tests/failure_text.hpp"

namespace kestil_layout {
namespace {

// In the order left, bottom, right, top; 640 by 480 leaves 576 by 428.
constexpr Margins margins{48, 36, 16, 16};

TEST(Panels, FillRowsFromTheTop) {
  EXPECT_EQ(layout_single_panel(margins, 640, 480), (PanelRect{48, 36, 624, 464}));
  // With gaps of 8 the cells are (576 - 8) / 2 = 284 wide and (428 - 8) / 2 = 210 high.
  EXPECT_EQ(
      layout_facet_panels(margins, 4, {}, 640, 480, 8),
      (std::vector<PanelRect>{{48, 254, 332, 464}, {340, 254, 624, 464}, {48, 36, 332, 246}, {340, 36, 624, 246}}));
  // The fourth panel is alone in its row but keeps the width of a third, 192.
  const auto short_row = layout_facet_panels(margins, 4, 3, 640, 480, 0);
  ASSERT_TRUE(short_row);
  EXPECT_EQ(short_row->back(), (PanelRect{48, 36, 240, 250}));
  EXPECT_EQ(layout_facet_panels(margins, 2, 0, 640, 480, 0)->size(), 2u);  // counts as one column
}

// The first three also break a later rule, which fixes the order of the checks. In the last, two
// gaps of 288 use up the whole width of 576.
TEST(Panels, RefusesWithoutRoom) {
  const std::pair<kestil_types::Result<std::vector<PanelRect>>, std::string> cases[] = {
      {layout_facet_panels(margins, 0, {}, 640, 480, -1), "kestil_validation_failed 分面面板数不能为 0"},
      {layout_facet_panels(margins, 1, {}, 10, 480, -1), "kestil_validation_failed 分面间距不能为负"},
      {layout_facet_panels(margins, 9, {}, 64, 480, 100), "kestil_validation_failed 外边距过大，无可用绘图区"},
      {layout_facet_panels(margins, 9, {}, 640, 480, 288), "kestil_validation_failed 分面网格单元尺寸无效"},
  };
  for (const auto& [result, failure] : cases) EXPECT_EQ(failure_text(result), failure);
}

}  // namespace
}  // namespace kestil_layout
