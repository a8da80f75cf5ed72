// From a plot to the scene that a renderer draws.
#pragma once

#include <optional>

#include "kestil-grammar/src/plot.hpp"
#include "kestil-scene/src/scene.hpp"
#include "kestil-types/src/diagnostic.hpp"

namespace kestil_grammar {

struct Viewport {
  std::optional<kestil_layout::Margins> margins = {};  // over the theme's
  double width, height;
};

// Checks the plot first. A plot in the plane gets a panel with its axes, or one for each value of the facet; one in
// space is what its camera sees; graphs and trees are laid out.
kestil_types::Result<kestil_scene::Scene> compile_plot(const PlotSpec& plot, const Viewport& viewport);

}  // namespace kestil_grammar
