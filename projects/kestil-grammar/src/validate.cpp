/*
 * Checks whether a plot's parts fit together and reports the first fault found, since each failure
 * goes straight back to the caller. The coordinate space selects the checks; those on the whole
 * plot come before the walk through the layers in order. The flat, graph and tree spaces need one
 * kind of data for all layers and check it once, while in space each layer decides which kind it
 * needs. The order of the checks decides which of several faults a user sees.
 */
#include "kestil-grammar/src/validate.hpp"

#include <algorithm>

namespace kestil_grammar {

using kestil_data::ColumnTable;
using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;

namespace {

std::unexpected<Diagnostic> refuse(const char* message) {
  return std::unexpected(Diagnostic(ErrorCode::UnsupportedSpec, message));
}

// The position counts from 0 and travels as a parameter, which leaves the message a constant.
std::unexpected<Diagnostic> refuse_layer(const char* message, std::size_t position) {
  return std::unexpected(Diagnostic(ErrorCode::UnsupportedSpec, message).with_param("layer", std::to_string(position)));
}

std::unexpected<Diagnostic> missing(std::string message, std::size_t position, const char* channel) {
  return std::unexpected(Diagnostic(ErrorCode::MissingMapping, std::move(message))
                             .with_param("layer", std::to_string(position))
                             .with_param("aesthetic", channel));
}

// Every geometry that places points needs an x and a y column of numbers.
Result<void> validate_xy_layer(const ColumnTable& table, const Mapping& merged, std::size_t position,
                               std::string_view geometry) {
  // `merged` must already hold the layer's mapping combined with the plot's. With neither channel
  // mapped, x is the one reported. The columns are fetched only to learn whether they exist and
  // hold numbers; the values are not used here.
  if (!merged.x) return missing(std::string(geometry) + " 需要 x mapping", position, "x");
  if (!merged.y) return missing(std::string(geometry) + " 需要 y mapping", position, "y");
  TRY(table.float_column(*merged.x));
  TRY(table.float_column(*merged.y));
  return {};
}

Result<void> validate_layers(const PlotSpec& plot, auto&& validate_layer) {
  for (std::size_t position = 0; position < plot.layers.size(); ++position) {
    // Comes before the layer's own check, so a layer that brings data is refused for that even if
    // its geometry doesn't fit either.
    if (plot.layers[position].data) return refuse_layer("尚未支持层级覆盖数据", position);
    TRY(validate_layer(plot.layers[position], position));
  }
  return {};
}

// A layer of a plot in the plane.
struct FlatLayer {
  // Plot and table are borrowed, so a FlatLayer must not outlive the visit that it is made for;
  // the merged mapping is its own.
  const PlotSpec& plot;
  const ColumnTable& table;
  const Mapping merged;
  const std::size_t position;

  Result<void> operator()(const GeomLine&) const { return xy(GeomLine::name); }
  Result<void> operator()(const GeomPoint&) const { return xy(GeomPoint::name); }
  Result<void> operator()(const GeomBar&) const {
    TRY(xy(GeomBar::name));
    // Bars stand on 0, which has no logarithm.
    const auto is_log_y = [](const ScaleSpec& s) { return s.aesthetic == "y" && s.kind == ScaleKind::Log10; };
    if (std::ranges::none_of(plot.scales, is_log_y)) return {};  // any of them counts, not only the last
    return refuse_layer("geom_bar 暂不支持 log10 y scale", position);
  }
  Result<void> operator()(const GeomText& geom) const {
    TRY(xy(GeomText::name));
    // A mapped label is checked even where a constant text is given: a label column of numbers
    // fails despite the text.
    if (merged.label) {
      TRY(table.string_column(*merged.label));
    } else if (!geom.text) {
      return missing("geom_text 需要 label mapping 或常量 text", position, "label");
    }
    return {};
  }
  Result<void> operator()(const GeomSurface&) const { return space(); }
  Result<void> operator()(const GeomPoint3d&) const { return space(); }
  // Takes what no overload above names, here the graph and tree geometries. A geometry newly added
  // to the variant would also end up here, refused with this message, and not stop the build.
  Result<void> operator()(const auto&) const { return refuse_layer("图/树 geom 需要对应坐标系", position); }

 private:
  Result<void> xy(std::string_view geometry) const { return validate_xy_layer(table, merged, position, geometry); }
  Result<void> space() const { return refuse_layer("三维 geom 需要 cartesian3d", position); }
};

struct Validator {
  const PlotSpec& plot;

  Result<void> operator()(const Cartesian2d&) const {
    const auto* table = std::get_if<ColumnTable>(&plot.data);
    if (!table) return refuse("二维图需要 ColumnTable");
    TRY(table->validate());
    for (const ScaleSpec& scale : plot.scales) {
      // Without a domain there is nothing to compare yet; the range then comes from the data, and
      // resolve_scale refuses it if it isn't positive. Scales that a later one replaces are
      // checked too.
      if (scale.kind != ScaleKind::Log10 || !scale.domain) continue;
      if (scale.domain->first <= 0 || scale.domain->second <= 0) {
        return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "log10 scale 的 domain 必须为正")
                                   .with_param("aesthetic", scale.aesthetic));
      }
    }
    if (plot.facet) {
      TRY(table->string_column(plot.facet->column));
      // An unset ncol doesn't equal 0 and passes.
      if (plot.facet->ncol == 0) return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "facet ncol 不能为 0"));
    }
    return validate_layers(plot, [&](const LayerSpec& layer, std::size_t position) {
      return std::visit(FlatLayer{plot, *table, Mapping::merge(plot.mapping, layer.mapping), position}, layer.geom);
    });
  }

  Result<void> operator()(const Cartesian3d&) const {
    if (plot.facet) return refuse("三维图暂不支持分面");
    // The kind of data depends on the geometry, so it is checked for each layer. Surfaces and
    // points can't share a plot: a grid fails at the first point layer, a table at the first
    // surface.
    return validate_layers(plot, [&](const LayerSpec& layer, std::size_t position) -> Result<void> {
      if (std::holds_alternative<GeomSurface>(layer.geom)) {
        const auto* grid = std::get_if<kestil_data::GridData>(&plot.data);
        return grid ? grid->validate() : refuse_layer("geom_surface 需要 GridData", position);
      }
      if (!std::holds_alternative<GeomPoint3d>(layer.geom)) {
        return refuse_layer("三维坐标系仅支持 surface / point3d", position);
      }
      const auto* table = std::get_if<ColumnTable>(&plot.data);
      if (!table) return refuse_layer("geom_point3d 需要 ColumnTable", position);
      TRY(table->validate());
      const Mapping merged = Mapping::merge(plot.mapping, layer.mapping);
      TRY(validate_xy_layer(*table, merged, position, GeomPoint3d::name));
      if (!merged.z) return missing("geom_point3d 需要 z mapping", position, "z");
      TRY(table->float_column(*merged.z));
      return {};
    });
  }

  Result<void> operator()(const GraphSpace&) const {
    const auto* graph = std::get_if<kestil_data::GraphData>(&plot.data);
    if (!graph) return refuse("graph-space 需要 GraphData");
    // Before the facet, so an empty graph is reported as such even in a faceted plot.
    TRY(graph->validate());
    if (plot.facet) return refuse("图布局暂不支持分面");
    return validate_layers(plot, [](const LayerSpec& layer, std::size_t position) -> Result<void> {
      // Nodes and edges take their places from the layout, so no mapping is checked.
      if (std::holds_alternative<GeomNode>(layer.geom) || std::holds_alternative<GeomEdge>(layer.geom)) return {};
      return refuse_layer("graph-space 仅支持 geom_node / geom_edge", position);
    });
  }

  Result<void> operator()(const TreeSpace&) const {
    const auto* tree = std::get_if<kestil_data::TreeData>(&plot.data);
    if (!tree) return refuse("tree-space 需要 TreeData");
    TRY(tree->validate());
    if (plot.facet) return refuse("树布局暂不支持分面");
    return validate_layers(plot, [](const LayerSpec& layer, std::size_t position) -> Result<void> {
      if (std::holds_alternative<GeomTreeNode>(layer.geom) || std::holds_alternative<GeomTreeEdge>(layer.geom))
        return {};
      return refuse_layer("tree-space 仅支持 geom_tree_node / geom_tree_edge", position);
    });
  }
};

}  // namespace

Result<void> validate_plot(const PlotSpec& plot) {
  // Must come first: in space the data is only looked at layer by layer, and a plot without layers
  // would pass with any data.
  if (plot.layers.empty()) return std::unexpected(Diagnostic(ErrorCode::InvalidLayer, "至少需要一个图层"));
  return std::visit(Validator{plot}, plot.coord);
}

}  // namespace kestil_grammar
