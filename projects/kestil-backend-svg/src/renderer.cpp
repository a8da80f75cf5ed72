/*
 * Turns a scene into the text of an SVG document. A walk over the nodes hands each one to a single
 * Writer, which appends markup straight to the document and adds up the count that render returns.
 * Shapes in space are first projected by the scene's camera and then take the same path as flat
 * ones: y is flipped, the numbers are checked, and a form is filled in. The text reaches the
 * target only after the whole walk has succeeded.
 */
#include "kestil-backend-svg/src/renderer.hpp"

#include <algorithm>
#include <cmath>
#include <compare>
#include <type_traits>

#include "base/src/number_text.hpp"
#include "kestil-render/src/walk.hpp"

namespace kestil_backend_svg {

using namespace kestil_scene;
using kestil_render::color_to_css;
using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;
using kestil_types::Vec3;

namespace {

// Goes through the text once, so the ampersand of an entity just written is not escaped again.
// Other bytes pass unchanged, which keeps UTF-8 sequences whole.
std::string escaped(std::string_view text) {
  std::string result;
  for (const char c : text) {
    switch (c) {
      case '&':
        result += "&amp;";
        break;
      case '<':
        result += "&lt;";
        break;
      case '>':
        result += "&gt;";
        break;
      case '"':
        result += "&quot;";
        break;
      default:
        result += c;
    }
  }
  return result;
}

// What is smaller than 1, infinite or no number at all is drawn as 1.
double drawn_size(double size) { return std::isfinite(size) ? std::max(size, 1.0) : 1; }

// Appends each node to the one text of the document: what is copied on the way costs more than its numbers.
class Writer {
 public:
  Writer(const Scene& scene, double height, std::string& document)
      : scene_(scene), height_(height), document_(document) {}

  std::uint32_t elements() const { return elements_; }

  void operator()(const Group&) {}  // its children come by themselves

  // A list of points counts as finite as a whole, so a line that has lost every point is still
  // written and counted, with empty points. A width that isn't finite drops the line.
  void operator()(const Polyline& line) {
    elements_ += element(R"(<polyline fill="none" stroke="{}" stroke-width="{}" points="{}"/>)",
                         color_to_css(line.color), line.width, line.points);
  }

  void operator()(const Points& points) {
    const std::string color = color_to_css(points.color);
    for (const auto& [x, y] : points.points) circle(x, y, points.radius, color);
  }

  void operator()(const MeshNode& mesh) {
    const std::string color = color_to_css(mesh.color);
    each_triangle(mesh, [&](const Point2& a, const Point2& b, const Point2& c) { triangle(a, b, c, color); });
    ++elements_;  // also when nothing of it is drawn
  }

  // Works in two passes, because the order of drawing is known only once every triangle has a
  // depth, the mean of its corners' depths. Triangles of equal depth keep the mesh's order, and
  // strong_order ranks even NaN, with which a plain comparison would break the sort.
  void operator()(const Mesh3& mesh) {
    struct Triangle {
      double depth;
      Point2 a, b, c;
    };
    std::vector<Triangle> triangles;
    each_triangle(mesh, [&](const Vec3& first, const Vec3& second, const Vec3& third) {
      const auto a = project(first), b = project(second), c = project(third);
      if (!a || !b || !c) return;
      triangles.push_back({(a->depth + b->depth + c->depth) / 3, {a->x, a->y}, {b->x, b->y}, {c->x, c->y}});
    });
    // Farthest first, so that nearer ones cover them.
    std::ranges::stable_sort(
        triangles, [](double a, double b) { return std::strong_order(a, b) > 0; }, &Triangle::depth);
    const std::string color = color_to_css(mesh.color);
    bool drawn = false;
    // The |= calls triangle each time; a short-circuiting || would stop drawing after the first
    // success.
    for (const auto& [depth, a, b, c] : triangles) drawn |= triangle(a, b, c, color);
    elements_ += drawn;
  }

  void operator()(const Points3& points) {
    const std::string color = color_to_css(points.color);
    for (const Vec3& point : points.points) {
      if (const auto place = project(point)) circle(place->x, place->y, points.radius, color);
    }
  }

  void operator()(const Text& text) {
    elements_ +=
        element(R"(<text x="{}" y="{}" font-size="{}" fill="{}" font-family="monospace">{}</text>)", text.position.x,
                flip(text.position.y), text.size, color_to_css(text.color), escaped(text.text));
  }

  void operator()(const Axis& axis) {
    const std::string color = color_to_css(axis.color);
    const double x = axis.x, y = axis.y;
    const auto line = [&](double x1, double y1, double x2, double y2) {
      elements_ +=
          element(R"(<line x1="{}" y1="{}" x2="{}" y2="{}" stroke="{}" stroke-width="1"/>)", x1, y1, x2, y2, color);
    };
    constexpr double tick_length = 6;  // away from the panel
    if (axis.horizontal) {
      line(x, flip(y), x + axis.length, flip(y));
    } else {
      line(x, flip(y), x, flip(y + axis.length));
    }
    // At least two ticks, so the division below never has a zero divisor. With 3 ticks and a
    // length of 100, last is 2 and the ticks stand at 0, 50 and 100.
    const std::uint32_t last = std::max(axis.ticks, 2u) - 1;
    for (std::uint64_t k = 0; k <= last; ++k) {
      const double along = static_cast<double>(k) / last * axis.length;
      if (axis.horizontal) {
        // The length is added after the flip, so the tick points down the page.
        line(x + along, flip(y), x + along, flip(y) + tick_length);
      } else {
        line(x, flip(y + along), x - tick_length, flip(y + along));
      }
    }
  }

 private:
  // On the page y grows downward.
  double flip(double y) const { return height_ - y; }

  // The camera looks at the viewport as it was given, not at the size that is drawn.
  std::optional<ScreenPoint> project(const Vec3& point) const {
    return try_project_to_screen(scene_.camera, point, scene_.size.width, scene_.size.height);
  }

  void circle(double x, double y, float radius, const std::string& color) {
    elements_ += element(R"(<circle cx="{}" cy="{}" r="{}" fill="{}"/>)", x, flip(y), radius, color);
  }

  // Leaves the counting to the callers, since a mesh of many triangles is one element to them.
  bool triangle(const Point2& a, const Point2& b, const Point2& c, const std::string& color) {
    return element(R"(<polygon fill="{}" points="{},{} {},{} {},{}"/>)", color, a.x, flip(a.y), b.x, flip(b.y), c.x,
                   flip(c.y));
  }

  // Leaves out triangles with a corner that isn't there.
  static void each_triangle(const auto& mesh, auto&& draw) {
    const auto& [vertices, indices] = std::tie(mesh.vertices, mesh.indices);
    // Starts at the third index of a triangle, so one or two left over at the end are ignored: 8
    // indices give i = 2 and 5, two triangles.
    for (std::size_t i = 2; i < indices.size(); i += 3) {
      const std::uint32_t a = indices[i - 2], b = indices[i - 1], c = indices[i];
      if (std::max({a, b, c}) < vertices.size()) draw(vertices[a], vertices[b], vertices[c]);
    }
  }

  template <class Part>
  static bool is_finite(const Part& part) {
    if constexpr (std::is_floating_point_v<Part>) return std::isfinite(part);
    return true;
  }

  // Coordinates are doubles, other numbers floats.
  void put(double value) { document_ += fixed3_text(value); }
  // The type picks the format: a coordinate of 10 becomes 10.000, a float radius of 2.5 stays 2.5.
  void put(float value) { document_ += plain_text(value); }
  void put(const std::string& text) { document_ += text; }
  void put(const std::vector<Point2>& points) {
    const std::size_t start = document_.size();
    document_.reserve(start + 16 * points.size());  // what a point within a picture takes
    for (const auto& [x, y] : points) {
      if (!is_finite(x) || !is_finite(flip(y))) continue;
      // Compares sizes instead of counting points, since the first ones may have been skipped and
      // the list must not begin with a space.
      if (document_.size() != start) document_ += ' ';
      put(x), document_ += ',', put(flip(y));
    }
  }

  // Writes a line with the parts in the places marked {}; nothing when one of them is a number that isn't finite.
  template <class... Parts>
  bool element(std::string_view form, const Parts&... parts) {
    // Checked before anything is appended, so that no half-written element is left in the
    // document.
    if (!(is_finite(parts) && ...)) return false;
    const auto fill = [&](const auto& part) {
      // The form shrinks past each filled mark, so a {} inside an inserted text is never taken for
      // a mark. There must be as many marks as parts.
      const std::size_t place = form.find("{}");
      document_ += form.substr(0, place);
      put(part);
      form.remove_prefix(place + 2);
    };
    (fill(parts), ...);
    document_.append(form) += '\n';
    return true;
  }

  const Scene& scene_;
  const double height_;
  std::string& document_;
  std::uint32_t elements_ = 0;
};

}  // namespace

Result<std::uint32_t> SvgRenderer::render(const Scene& scene, kestil_render::RenderTarget& target) const {
  auto* svg = std::get_if<kestil_render::Svg>(&target);
  if (!svg) return std::unexpected(Diagnostic(ErrorCode::UnsupportedTarget, "SvgRenderer 需要 Svg 目标"));
  const double height = drawn_size(scene.size.height);
  const std::string w = plain_text(drawn_size(scene.size.width)), h = plain_text(height);
  std::string document = R"(<?xml version="1.0" encoding="UTF-8"?>)"
                         "\n"
                         R"(<svg xmlns="http://www.w3.org/2000/svg" width=")" +
                         w + R"(" height=")" + h + R"(" viewBox="0 0 )" + w + " " + h + "\">\n" +
                         R"(<rect width="100%" height="100%" fill="white"/>)"
                         "\n";
  Writer writer(scene, height, document);
  // The writer is visited by reference, so that one object keeps the count across all nodes.
  TRY(kestil_render::walk_node(scene, scene.root, [&](const NodeKind& node) { std::visit(writer, node); }));
  svg->text = std::move(document += "</svg>\n");
  return writer.elements();
}

Result<std::string> render_svg(const Scene& scene) {
  // A new target holds its first alternative; render works here only if that is Svg.
  kestil_render::RenderTarget target;
  TRY(SvgRenderer().render(scene, target));
  return std::get<kestil_render::Svg>(std::move(target)).text;
}

}  // namespace kestil_backend_svg
