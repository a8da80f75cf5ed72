/*
 * Turns a plot into a scene of drawable nodes. compile_plot checks the plot, then visits its
 * coordinate space with Compiler. In the plane, both scales are resolved once, and each panel is
 * drawn through a shared Frame into a group of its own. In space, each layer becomes one node in
 * data units and the scene takes the camera. Graphs and trees are laid out first and then drawn by
 * scene_from_layout.
 */
#include "kestil-grammar/src/compile.hpp"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "kestil-grammar/src/compile_graph.hpp"
#include "kestil-grammar/src/scale.hpp"
#include "kestil-grammar/src/validate.hpp"

namespace kestil_grammar {

using namespace kestil_scene;
using kestil_data::ColumnTable;
using kestil_layout::LayoutResult;
using kestil_layout::LayoutViewport;
using kestil_layout::Margins;
using kestil_layout::PanelRect;
using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;

namespace {

// One layer's marks in one panel.
struct FlatMarks {
  const ColumnTable& table;  // the rows of the panel
  // Held by value, as merge returns a new object; the references reach into draw_panel's arguments
  // and locals, so the visitor must not outlive that call.
  const Mapping mapping;
  const Frame& frame;
  const kestil_types::Color& color;
  std::vector<NodeKind>& nodes;

  // A line needs two finite points. Rows without finite values are skipped, so the line joins the
  // points on either side of them.
  Result<void> operator()(const GeomLine& geom) const {
    nodes.push_back(Polyline{TRY(project_xy_points(table, mapping, frame, 2)), color, geom.width});
    return {};
  }

  Result<void> operator()(const GeomPoint& geom) const {
    nodes.push_back(Points{TRY(project_xy_points(table, mapping, frame, 1)), color, geom.radius});
    return {};
  }

  Result<void> operator()(const GeomText& geom) const {
    // Null when no column is mapped; every row then gets the geometry's own text, and value()
    // throws if that is missing too.
    const std::vector<std::string>* labels =
        mapping.label ? &TRY(table.string_column(*mapping.label))->values : nullptr;
    const std::vector<Point2> points = TRY(project_xy_points(table, mapping, frame, 1));
    // Projection skips rows that aren't finite, which would shift the labels against the points:
    // three rows with one NaN give two points, and the second could get the wrong label. Such a
    // table is refused instead.
    if (points.size() != table.row_count()) {
      return std::unexpected(Diagnostic(ErrorCode::ColumnLengthMismatch, "文本标签与坐标行数不一致"));
    }
    for (std::size_t i = 0; i < points.size(); ++i) {
      nodes.push_back(Text{labels ? (*labels)[i] : geom.text.value(), points[i], color, geom.size});
    }
    return {};
  }

  Result<void> operator()(const GeomBar& geom) const {
    const std::vector<double>& xs = TRY(table.float_column(mapping.x.value()))->values;
    const std::vector<double>& ys = TRY(table.float_column(mapping.y.value()))->values;
    // The list already holds the axes and the marks of earlier layers, so only growth from here
    // shows that this layer drew something.
    const std::size_t before = nodes.size();
    // Bars start at the value 0 and reach half their width to each side: x 3 with width 1 covers
    // 2.5 to 3.5.
    const double half = geom.width * 0.5, base = position(0, frame.y);
    for (std::size_t row = 0; row < xs.size(); ++row) {
      if (!std::isfinite(xs[row]) || !std::isfinite(ys[row])) continue;
      const double left = xs[row] - half, right = xs[row] + half;
      // Both edges are projected, so a positive centre isn't enough: x 0.4 with width 1 has its
      // left edge at -0.1.
      if (frame.x.log10 && (left <= 0 || right <= 0)) {
        return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "log10 scale 不能映射非正值"));
      }
      const Point2 a = frame.place(position(right, frame.x), position(ys[row], frame.y));
      const Point2 b = frame.place(position(left, frame.x), base);
      // a and b are opposite corners, but which is the lower one depends on the sign of y and on
      // the direction of the scales, so the ends are sorted.
      const Rect2 bar{{std::fmin(a.x, b.x), std::fmin(a.y, b.y)}, {std::fmax(a.x, b.x), std::fmax(a.y, b.y)}};
      nodes.push_back(MeshNode::from_rect(bar, color));
    }
    if (nodes.size() == before) return std::unexpected(Diagnostic(ErrorCode::EmptyData, "没有可绘制的柱"));
    return {};
  }

  Result<void> operator()(const auto&) const { return {}; }  // none of the others belongs to a valid plot
};

// A panel's background, label, axes and marks, in drawing order.
Result<std::vector<NodeKind>> draw_panel(const PlotSpec& plot, const ColumnTable& table, const std::string* label,
                                         const Frame& frame) {
  const auto& [x0, y0, x1, y1] = frame.rect;
  const Theme& theme = plot.theme;
  std::vector<NodeKind> nodes;
  if (theme.panel_background) nodes.push_back(MeshNode::from_rect({{x0, y0}, {x1, y1}}, *theme.panel_background));
  // The label sits inside the upper left corner: with y1 at 100 and font size 10 its y is 88.
  if (label) nodes.push_back(Text{*label, {x0 + 2, y1 - theme.font_size - 2}, theme.foreground, theme.font_size});

  // Both axes start at the corner x0, y0 and differ in scale, length and direction.
  const auto axis = [&](const ResolvedScale& scale, double length, bool horizontal) {
    return Axis{{scale.min, scale.max}, frame.rect.x0, frame.rect.y0, length, theme.axis_color, 5, horizontal};
  };
  // Flipping swaps the scales, not the lengths: the horizontal axis is as long as the panel is
  // wide either way.
  nodes.push_back(axis(frame.flip ? frame.y : frame.x, x1 - x0, true));
  nodes.push_back(axis(frame.flip ? frame.x : frame.y, y1 - y0, false));

  for (const LayerSpec& layer : plot.layers) {
    const FlatMarks draw{table, Mapping::merge(plot.mapping, layer.mapping), frame, theme.foreground, nodes};
    TRY(std::visit(draw, layer.geom));
  }
  return nodes;
}

// The values of the facet's column in the order in which they first appear, each with its rows.
Result<std::vector<std::pair<std::string, ColumnTable>>> split(const ColumnTable& table, const std::string& column) {
  const std::vector<std::string>& values = TRY(table.string_column(column))->values;
  // The keys are views of the strings in the table's column, which stays unchanged while the map
  // lives. The map only finds levels; their order comes from rows.
  std::unordered_map<std::string_view, std::size_t> levels;
  std::vector<std::vector<std::size_t>> rows;
  for (std::size_t row = 0; row < values.size(); ++row) {
    // emplace leaves a known value alone, otherwise it stores the index that the new entry of rows
    // will get. Values a, b, a give the rows {0, 2} and {1}.
    const auto [level, is_new] = levels.emplace(values[row], rows.size());
    if (is_new) rows.emplace_back();
    rows[level->second].push_back(row);
  }
  std::vector<std::pair<std::string, ColumnTable>> parts;
  for (const std::vector<std::size_t>& part : rows) {
    // A part is made together with its first row, so it is never empty and front() is valid.
    parts.emplace_back(values[part.front()], TRY(table.select_rows(part)));
  }
  return parts;
}

// Visitor over the coordinate space. std::get throws when the data is of another kind than the
// space needs, so the plot has to be checked before the visit.
struct Compiler {
  const PlotSpec& plot;
  const Viewport& viewport;

  Result<Scene> operator()(const Cartesian2d& space) const {
    const auto& table = std::get<ColumnTable>(plot.data);
    // Resolved from the whole table and not from a panel's rows, so that all facets share the same
    // axes. The rect stays empty until add sets it.
    Frame frame{TRY(resolve_scale(plot, table, "x", space.x_limits)),
                TRY(resolve_scale(plot, table, "y", space.y_limits)),
                {},
                space.flip};
    Scene scene = empty_scene();
    Group root;
    // Draws one panel and hangs it under the root. The frame is shared, so its rect must be set
    // before draw_panel reads it.
    const auto add = [&](const ColumnTable& rows, const std::string* label, const PanelRect& rect) -> Result<void> {
      frame.rect = rect;
      root.children.push_back(scene.arena.insert_group(TRY(draw_panel(plot, rows, label, frame))));
      return {};
    };
    if (plot.facet) {
      // Holds the labels and rows that add is given pointers and references to, so it has to live
      // through the loop below.
      const auto parts = TRY(split(table, plot.facet->column));
      const std::vector<PanelRect> rects = TRY(kestil_layout::layout_facet_panels(
          margins(), parts.size(), plot.facet->ncol, viewport.width, viewport.height, plot.theme.panel_spacing));
      for (std::size_t i = 0; i < parts.size(); ++i) TRY(add(parts[i].second, &parts[i].first, rects[i]));
    } else {
      TRY(add(table, nullptr, TRY(kestil_layout::layout_single_panel(margins(), viewport.width, viewport.height))));
    }
    // Comes last, since root must already list its panels when it is moved into the arena.
    scene.root = scene.arena.insert(std::move(root));
    return scene;
  }

  Result<Scene> operator()(const Cartesian3d& space) const {
    std::vector<NodeKind> nodes;
    for (const LayerSpec& layer : plot.layers) {
      // Taken before the push, and each layer pushes one node, so the key equals the layer's
      // index.
      const std::uint64_t key = nodes.size();
      if (const auto* geom = std::get_if<GeomPoint3d>(&layer.geom)) {
        nodes.push_back(Points3{key, TRY(points_in_space(layer)), plot.theme.foreground, geom->radius});
      } else {
        // Any layer that isn't points is drawn as the surface of the grid.
        auto mesh = TRY(std::get<kestil_data::GridData>(plot.data).triangulate());
        nodes.push_back(Mesh3{key, std::move(mesh.vertices), std::move(mesh.indices), plot.theme.foreground});
      }
    }
    Scene scene = empty_scene();
    scene.camera = std::visit([](const auto& camera) { return Camera(camera); }, space.camera);
    scene.root = scene.arena.insert_group(std::move(nodes));
    return scene;
  }

  Result<Scene> operator()(const GraphSpace& space) const {
    return lay_out(std::get<kestil_data::GraphData>(plot.data), space.layout);
  }
  Result<Scene> operator()(const TreeSpace& space) const {
    return lay_out(std::get<kestil_data::TreeData>(plot.data), space.layout);
  }

 private:
  // The viewport's margins replace the theme's as a whole, not side by side.
  const Margins& margins() const { return viewport.margins ? *viewport.margins : plot.theme.margins; }
  Scene empty_scene() const { return {.size = {viewport.width, viewport.height}}; }

  Result<std::vector<kestil_types::Vec3>> points_in_space(const LayerSpec& layer) const {
    const auto& table = std::get<ColumnTable>(plot.data);
    const Mapping mapping = Mapping::merge(plot.mapping, layer.mapping);
    const std::vector<double>& xs = TRY(table.float_column(mapping.x.value()))->values;
    const std::vector<double>& ys = TRY(table.float_column(mapping.y.value()))->values;
    const std::vector<double>& zs = TRY(table.float_column(mapping.z.value()))->values;
    std::vector<kestil_types::Vec3> points;
    // One index serves all three columns, which relies on their equal length. A row is dropped if
    // any of its coordinates isn't finite.
    for (std::size_t row = 0; row < xs.size(); ++row) {
      if (std::isfinite(xs[row]) && std::isfinite(ys[row]) && std::isfinite(zs[row])) {
        points.push_back({xs[row], ys[row], zs[row]});
      }
    }
    if (points.empty()) return std::unexpected(Diagnostic(ErrorCode::EmptyData, "没有可绘制的三维点"));
    return points;
  }

  Result<Scene> lay_out(const auto& data, const auto& kind) const {
    // One margin serves all sides, the smaller of left and bottom but at least 8: 48 and 36 give
    // 36, 3 and 20 give 8.
    const double margin = std::fmax(std::fmin(margins().left, margins().bottom), 8);
    const LayoutViewport area{viewport.width, viewport.height, margin};
    const LayoutResult layout = TRY(std::visit([&](const auto& way) { return way.layout(data, area); }, kind));
    return scene_from_layout(plot, layout, viewport.width, viewport.height);
  }
};

}  // namespace

// The check must come first: the visit unpacks variants and optionals that throw when they hold
// something else or nothing.
Result<Scene> compile_plot(const PlotSpec& plot, const Viewport& viewport) {
  TRY(validate_plot(plot));
  return std::visit(Compiler{plot, viewport}, plot.coord);
}

}  // namespace kestil_grammar
