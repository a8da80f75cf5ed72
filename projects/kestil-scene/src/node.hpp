// What a scene is made of. Coordinates are those of the viewport, with y growing upward, save for the two kinds that
// are seen through the camera.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "kestil-types/src/color.hpp"
#include "kestil-types/src/ids.hpp"
#include "kestil-types/src/vec3.hpp"

namespace kestil_scene {

struct Point2 {
  double x, y;
  bool operator==(const Point2&) const = default;
};

struct Rect2 {
  Point2 min, max;
};

struct Group {
  std::vector<kestil_types::NodeId> children;  // in drawing order; each was inserted before the group
};

struct Polyline {
  std::vector<Point2> points;
  kestil_types::Color color;
  float width;
};

struct Points {
  std::vector<Point2> points;
  kestil_types::Color color;
  float radius;
};

// Indices are read in threes; what is left over at the end is ignored.
struct MeshNode {
  std::vector<Point2> vertices;
  std::vector<std::uint32_t> indices;
  kestil_types::Color color;

  static MeshNode from_rect(const Rect2& rect, kestil_types::Color color);
};

struct Mesh3 {
  std::optional<std::uint64_t> key;  // the layer it came from
  std::vector<kestil_types::Vec3> vertices;
  std::vector<std::uint32_t> indices;
  kestil_types::Color color;
};

struct Points3 {
  std::optional<std::uint64_t> key;
  std::vector<kestil_types::Vec3> points;
  kestil_types::Color color;
  float radius;
};

struct Text {
  std::string text;
  Point2 position;
  kestil_types::Color color;
  float size;
};

struct Axis {
  std::pair<double, double> domain;  // the data range it stands for; not drawn
  double x, y;
  double length;
  kestil_types::Color color;
  std::uint32_t ticks;  // from one end to the other, two at least
  bool horizontal;
};

using NodeKind = std::variant<Group, Polyline, Points, MeshNode, Mesh3, Points3, Text, Axis>;

struct SceneNode {
  NodeKind kind;
  kestil_types::NodeId id;
};

}  // namespace kestil_scene
