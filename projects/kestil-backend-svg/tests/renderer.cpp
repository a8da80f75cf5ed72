/*
 * Renders small scenes and compares the whole text of each document, so a change in markup, number
 * format or order shows up. scene_of puts the nodes into a root group, and document builds the
 * expected text around the lines given for them. The tests go through kinds of nodes, the drawing
 * order in space, odd page sizes, and scenes or targets that must be refused.
 */
#include "kestil-backend-svg/src/renderer.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "kestil-types/tests/failure_text.hpp"

namespace kestil_backend_svg {
namespace {

using namespace kestil_scene;
using kestil_render::RenderTarget;
using kestil_render::Svg;

constexpr kestil_types::Color black{0, 0, 0, 1};
constexpr double nan = NAN, infinity = INFINITY;

Scene scene_of(std::vector<NodeKind> nodes, Size size = {640, 480}, Camera camera = {}) {
  Scene scene{.camera = camera, .size = size};
  scene.root = scene.arena.insert_group(std::move(nodes));
  return scene;
}

using Lines = std::vector<std::string>;

// Takes the sizes as text, so that their format is part of what is expected and isn't worked out
// by the code under test. Without lines it is the page of a scene in which nothing is drawn.
std::string document(const std::string& width, const std::string& height, const Lines& lines = {}) {
  std::string body;
  for (const std::string& line : lines) body += line + "\n";
  return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"" + width +
         "\" height=\"" + height + "\" viewBox=\"0 0 " + width + " " + height +
         "\">\n<rect width=\"100%\" height=\"100%\" fill=\"white\"/>\n" + body + "</svg>\n";
}

TEST(SvgRenderer, EveryKindOfNode) {
  // Looks along -z and shows 480 units from the bottom to the top, so that points only move by half the viewport.
  const Camera camera = Orthographic{{0, 0, 0}, {0, 0, -1}, {0, 1, 0}, 240, 0, 10};
  const std::vector<kestil_types::Vec3> corners = {{0, 0, -1}, {8, 0, -1}, {0, 8, -1}};
  // Shared by a flat point and one in space. The flat one at (10, 20) is flipped to 480 - 20 =
  // 460; the other, at (-310, -220), is first moved by (320, 240) to the same place.
  const std::string circle = R"~(<circle cx="10.000" cy="460.000" r="2.5" fill="rgb(0,0,0)"/>)~";
  const struct {
    const char* name;
    NodeKind node;
    // What render returns, which needn't be the number of lines in body: the rectangle is two
    // polygons but counts as one, and the odd mesh counts as one with nothing drawn. An axis
    // counts its line and each tick, so 3 ticks give 4, and 0 ticks give 3 because both ends get
    // one.
    std::uint32_t count;
    // A skipped part must leave no trace here. The odd mesh has a triangle with a NaN corner, one
    // that names the missing vertex 3, and two indices left over. In the rectangle's color,
    // channels are held to their range (1.5 gives 255, -0.2 gives 0), and an alpha of 0.5 appears
    // as 128 / 255, or 0.5019608.
    Lines body;
  } cases[] = {
      {"line",
       Polyline{{{1, 2}, {nan, 3}, {4, infinity}, {-0.5, 480}}, black, 1},
       1,
       {R"~(<polyline fill="none" stroke="rgb(0,0,0)" stroke-width="1" points="1.000,478.000 -0.500,0.000"/>)~"}},
      {"empty line",
       Polyline{{}, black, 1.5f},
       1,
       {R"~(<polyline fill="none" stroke="rgb(0,0,0)" stroke-width="1.5" points=""/>)~"}},
      {"line without width", Polyline{{{1, 2}}, black, NAN}, 0, {}},
      {"points", Points{{{nan, 1}, {10, 20}}, black, 2.5f}, 1, {circle}},
      {"rectangle",
       MeshNode::from_rect({{0, 0}, {2, 1}}, {0.5, 1.5, -0.2f, 0.5}),
       1,
       {R"~(<polygon fill="rgba(128,255,0,0.5019608)" points="0.000,480.000 2.000,480.000 2.000,479.000"/>)~",
        R"~(<polygon fill="rgba(128,255,0,0.5019608)" points="0.000,480.000 2.000,479.000 0.000,479.000"/>)~"}},
      {"odd mesh", MeshNode{{{0, 0}, {1, 0}, {nan, 1}}, {0, 1, 2, 0, 1, 3, 0, 1}, black}, 1, {}},
      {"surface",
       Mesh3{0, corners, {0, 1, 2, 0, 1, 3, 0}, black},
       1,
       {R"~(<polygon fill="rgb(0,0,0)" points="320.000,240.000 328.000,240.000 320.000,232.000"/>)~"}},
      {"surface without a picture", Mesh3{0, {{nan, 0, 0}}, {0, 0, 0}, black}, 0, {}},
      {"points in space", Points3{0, {{-310, -220, -1}, {0, infinity, 0}}, black, 2.5f}, 1, {circle}},
      {"text",
       Text{"a<b & \"c\"", {1, 2}, black, 10},
       1,
       {R"~(<text x="1.000" y="478.000" font-size="10" fill="rgb(0,0,0)" font-family="monospace">a&lt;b &amp; &quot;c&quot;</text>)~"}},
      {"text nowhere", Text{"a", {1, infinity}, black, 10}, 0, {}},
      {"axis",
       Axis{{0, 1}, 10, 20, 100, black, 3, true},
       4,
       {R"~(<line x1="10.000" y1="460.000" x2="110.000" y2="460.000" stroke="rgb(0,0,0)" stroke-width="1"/>)~",
        R"~(<line x1="10.000" y1="460.000" x2="10.000" y2="466.000" stroke="rgb(0,0,0)" stroke-width="1"/>)~",
        R"~(<line x1="60.000" y1="460.000" x2="60.000" y2="466.000" stroke="rgb(0,0,0)" stroke-width="1"/>)~",
        R"~(<line x1="110.000" y1="460.000" x2="110.000" y2="466.000" stroke="rgb(0,0,0)" stroke-width="1"/>)~"}},
      {"upright axis",
       Axis{{0, 1}, 10, 20, 100, {0, 0, 0, 0}, 0, false},
       3,
       {R"~(<line x1="10.000" y1="460.000" x2="10.000" y2="360.000" stroke="rgba(0,0,0,0)" stroke-width="1"/>)~",
        R"~(<line x1="10.000" y1="460.000" x2="4.000" y2="460.000" stroke="rgba(0,0,0,0)" stroke-width="1"/>)~",
        R"~(<line x1="10.000" y1="360.000" x2="4.000" y2="360.000" stroke="rgba(0,0,0,0)" stroke-width="1"/>)~"}},
      {"axis without length", Axis{{0, 1}, 10, 20, nan, black, 2, true}, 0, {}},
  };
  for (const auto& [name, node, count, body] : cases) {
    RenderTarget target;
    EXPECT_EQ(SvgRenderer().render(scene_of({node}, {640, 480}, camera), target), count) << name;
    EXPECT_EQ(std::get<Svg>(target).text, document("640", "480", body)) << name;
  }
}

// The near corner of the second triangle lies behind the camera; nothing of a camera without direction is seen.
TEST(SvgRenderer, DrawsFarTrianglesFirst) {
  const std::vector<kestil_types::Vec3> corners = {{0, 0, -2}, {1, 0, -2}, {0, 1, -2}, {0, 0, 1},
                                                   {0, 0, -4}, {1, 0, -4}, {0, 1, -4}};
  // The near triangle comes first in the mesh, so the expected order can come only from sorting.
  // At 90 degrees and a distance of 2, half the height of 100 spans 2 units, so x = 1 lands at 50
  // + 25 = 75; at a distance of 4 it lands at 62.5.
  const Mesh3 mesh{0, corners, {0, 1, 2, 0, 1, 3, 4, 5, 6}, black};
  const auto text = render_svg(scene_of({mesh}, {100, 100}, Perspective{{0, 0, 0}, {0, 0, -1}, {0, 1, 0}, 90, 1, 11}));
  EXPECT_EQ(text, document("100", "100",
                           {R"~(<polygon fill="rgb(0,0,0)" points="50.000,50.000 62.500,50.000 50.000,37.500"/>)~",
                            R"~(<polygon fill="rgb(0,0,0)" points="50.000,50.000 75.000,50.000 50.000,25.000"/>)~"}));
  EXPECT_EQ(render_svg(scene_of({mesh}, {100, 100}, Perspective{})), document("100", "100"));
}

// Width and height are corrected separately: 480.5 stays beside a NaN that becomes 1. The large
// size must be written out in full, without an exponent.
TEST(SvgRenderer, Sizes) {
  const std::pair<Size, std::string> cases[] = {
      {{0, 0}, document("1", "1")},
      {{480.5, nan}, document("480.5", "1")},
      {{infinity, 1e9}, document("1", "1000000000")},
  };
  for (const auto& [size, text] : cases) EXPECT_EQ(render_svg(scene_of({}, size)), text);
}

TEST(SvgRenderer, RefusesWhatItCantWalk) {
  RenderTarget other = std::monostate();
  EXPECT_EQ(failure_text(SvgRenderer().render(scene_of({}), other)),
            "kestil_unsupported_target SvgRenderer 需要 Svg 目标");
  Scene scene = scene_of({});
  // The arena holds just the empty group, so there is no node 7.
  scene.root = {7};
  EXPECT_EQ(failure_text(render_svg(scene)), "kestil_render_failed 缺失场景节点 7 node=7");
  // A group that lists itself, and one that lists a later one: the walk would never end.
  EXPECT_EQ(failure_text(render_svg(scene_of({Group{{{0}}}}))), "kestil_render_failed 缺失场景节点 0 node=0");
  // Holds text beforehand to show that a failed walk leaves the target as it was.
  RenderTarget target = Svg{"before"};
  EXPECT_EQ(failure_text(SvgRenderer().render(scene_of({Group{{{1}}}, Group{{{0}}}}), target)),
            "kestil_render_failed 缺失场景节点 1 node=1");
  EXPECT_EQ(std::get<Svg>(target).text, "before");
}

}  // namespace
}  // namespace kestil_backend_svg
