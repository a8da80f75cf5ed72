// Ten times the points may cost no more than twenty times the time.
#include "kestil-backend-svg/src/renderer.hpp"

#include <cmath>

#include "base/src/measure.hpp"

namespace {

double time_of_line(int points) {
  kestil_scene::Polyline line{{}, {0, 0, 0, 1}, 1};
  line.points.reserve(points);
  for (int i = 0; i < points; ++i) line.points.push_back({576.0 * i / points, 240 + 200 * std::sin(0.001 * i)});
  kestil_scene::Scene scene{.size = {640, 480}};
  scene.root = scene.arena.insert_group({std::move(line)});
  return best_time([&] { keep(kestil_backend_svg::render_svg(scene)); }, 40);
}

}  // namespace

int main() {
  print_ratio("writing a line of 100,000 points / of 10,000", time_of_line(100'000) / time_of_line(10'000), 20);
}
