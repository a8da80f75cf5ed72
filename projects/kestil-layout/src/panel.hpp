// Divides the area within the margins into panels.
#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "kestil-types/src/diagnostic.hpp"

namespace kestil_layout {

struct Margins {
  double left, bottom, right, top;
  bool operator==(const Margins&) const = default;
};

struct PanelRect {
  double x0, y0;  // lower left corner
  double x1, y1;  // upper right corner
  bool operator==(const PanelRect&) const = default;
};

// Equal panels in rows from the top; without a number of columns about as many as rows.
kestil_types::Result<std::vector<PanelRect>> layout_facet_panels(const Margins& margins, std::size_t count,
                                                                 std::optional<std::size_t> columns, double width,
                                                                 double height, double spacing);

kestil_types::Result<PanelRect> layout_single_panel(const Margins& margins, double width, double height);

}  // namespace kestil_layout
