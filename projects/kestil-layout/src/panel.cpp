/*
 * Cuts what the margins leave of the whole area into a grid of equal cells and hands them out row
 * by row, from the left within a row. The checks run in order of count, spacing, margins and cell
 * size, so the first that fails gives the message. A single panel is a grid of one by one.
 */
#include "kestil-layout/src/panel.hpp"

#include <algorithm>
#include <cmath>

namespace kestil_layout {

using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;

namespace {

std::unexpected<Diagnostic> refuse(const char* message) {
  return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, message));
}

// One of `count` equal parts with gaps between them.
double cell_size(double whole, std::size_t count, double spacing) { return (whole - (count - 1) * spacing) / count; }

}  // namespace

Result<std::vector<PanelRect>> layout_facet_panels(const Margins& margins, std::size_t count,
                                                   std::optional<std::size_t> columns, double width, double height,
                                                   double spacing) {
  if (count == 0) return refuse("分面面板数不能为 0");
  if (spacing < 0) return refuse("分面间距不能为负");
  const double usable_width = width - margins.right - margins.left;
  const double usable_height = height - margins.top - margins.bottom;
  if (usable_width <= 0 || usable_height <= 0) return refuse("外边距过大，无可用绘图区");

  // 5 panels without a number of columns get ceil(2.24) = 3. A given 0 becomes 1, or the next line
  // would divide by zero.
  const std::size_t across =
      std::max<std::size_t>(columns ? *columns : static_cast<std::size_t>(std::ceil(std::sqrt(count))), 1);
  // Rounds up: 7 panels, 3 across, need 6 / 3 + 1 = 3 rows. The subtraction can't wrap, as 0 was
  // refused above.
  const std::size_t rows = (count - 1) / across + 1;
  const double cell_width = cell_size(usable_width, across, spacing);
  const double cell_height = cell_size(usable_height, rows, spacing);
  if (cell_width <= 0 || cell_height <= 0) return refuse("分面网格单元尺寸无效");

  std::vector<PanelRect> panels;
  panels.reserve(count);
  for (std::size_t i = 0; i < count; ++i) {
    const double x = margins.left + (i % across) * (cell_width + spacing);
    // y grows upward, so the first row gets the largest offset.
    const double y = margins.bottom + (rows - 1 - i / across) * (cell_height + spacing);
    panels.push_back({x, y, x + cell_width, y + cell_height});
  }
  return panels;
}

Result<PanelRect> layout_single_panel(const Margins& margins, double width, double height) {
  return TRY(layout_facet_panels(margins, 1, 1, width, height, 0)).front();
}

}  // namespace kestil_layout
