/*
 * Draws a finished layout as points and lines. scene_from_layout visits the layers in order with
 * Marks, which appends to one list, and that list becomes the root group of the scene.
 */
#include "kestil-grammar/src/compile_graph.hpp"

namespace kestil_grammar {

using namespace kestil_scene;
using kestil_layout::LayoutPoint;
using kestil_layout::LayoutResult;
using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;

namespace {

// Returns true for a geometry it has drawn. The catch-all overload is taken only by kinds without
// an exact one and returns false, which the caller turns into a failure.
struct Marks {
  const LayoutResult& layout;
  const kestil_types::Color& color;
  std::vector<NodeKind>& marks;

  // Whether the geometry belongs to graphs and trees.
  bool operator()(const GeomNode& geom) const { return nodes(geom.radius); }
  bool operator()(const GeomTreeNode& geom) const { return nodes(geom.radius); }
  bool operator()(const GeomEdge& geom) const { return edges(geom.width); }
  bool operator()(const GeomTreeEdge& geom) const { return edges(geom.width); }
  bool operator()(const auto&) const { return false; }

 private:
  // All nodes of a layer go into a single mark, whereas edges get a line each.
  bool nodes(float radius) const {
    Points points{{}, color, radius};
    for (const auto& [id, at] : layout.positions) points.points.push_back({at.x, at.y});
    marks.push_back(std::move(points));
    return true;
  }
  // Without routes it adds nothing and still returns true, so an edge layer is accepted on a graph
  // without edges.
  bool edges(float width) const {
    for (const kestil_layout::EdgeRoute& route : layout.routes) {
      Polyline line{{}, color, width};
      for (const LayoutPoint& at : route.points) line.points.push_back({at.x, at.y});
      marks.push_back(std::move(line));
    }
    return true;
  }
};

}  // namespace

Result<Scene> scene_from_layout(const PlotSpec& plot, const LayoutResult& layout, double width, double height) {
  std::vector<NodeKind> marks;
  const Marks draw{layout, plot.theme.foreground, marks};
  for (std::size_t i = 0; i < plot.layers.size(); ++i) {
    // One refused layer fails the whole plot, and the marks collected so far are dropped. Layers
    // are numbered from 0 in the message.
    if (std::visit(draw, plot.layers[i].geom)) continue;
    return std::unexpected(Diagnostic(ErrorCode::UnsupportedSpec, "图/树坐标系仅支持 node/edge 或 tree_node/tree_edge")
                               .with_param("layer", std::to_string(i)));
  }
  Scene scene{.size = {width, height}};
  scene.root = scene.arena.insert_group(std::move(marks));
  return scene;
}

}  // namespace kestil_grammar
