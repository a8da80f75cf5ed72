// A layer draws all data as marks of one kind, its geometry.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "kestil-grammar/src/mapping.hpp"

namespace kestil_grammar {

struct GeomLine {
  static constexpr std::string_view name = "geom_line";
  float width = 1;
};

struct GeomPoint {
  static constexpr std::string_view name = "geom_point";
  float radius = 1;
};

struct GeomBar {
  static constexpr std::string_view name = "geom_bar";
  double width = 1;  // in units of the x column
};

struct GeomText {
  static constexpr std::string_view name = "geom_text";
  std::optional<std::string> text;  // for every row, when no column gives the labels
  float size = 10;
};

struct GeomSurface {
  static constexpr std::string_view name = "geom_surface";
};

struct GeomPoint3d {
  static constexpr std::string_view name = "geom_point3d";
  float radius = 1;
};

struct GeomNode {
  static constexpr std::string_view name = "geom_node";
  float radius = 1;
};

struct GeomEdge {
  static constexpr std::string_view name = "geom_edge";
  float width = 1;
};

struct GeomTreeNode {
  static constexpr std::string_view name = "geom_tree_node";
  float radius = 1;
};

struct GeomTreeEdge {
  static constexpr std::string_view name = "geom_tree_edge";
  float width = 1;
};

using Geom = std::variant<GeomLine, GeomPoint, GeomBar, GeomText, GeomSurface, GeomPoint3d, GeomNode, GeomEdge,
                          GeomTreeNode, GeomTreeEdge>;

struct LayerSpec {
  std::optional<std::string> data = {};  // data of its own; refused so far
  Mapping mapping = {};                  // over the plot's
  Geom geom;
};

}  // namespace kestil_grammar
