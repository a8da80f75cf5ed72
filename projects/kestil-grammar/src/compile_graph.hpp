#pragma once

#include "kestil-grammar/src/plot.hpp"
#include "kestil-layout/src/result.hpp"
#include "kestil-scene/src/scene.hpp"
#include "kestil-types/src/diagnostic.hpp"

namespace kestil_grammar {

// Nodes and edges of a laid-out graph or tree, bare: no axes and no texts. A node layer draws every node, an edge layer
// every edge; other layers are refused.
kestil_types::Result<kestil_scene::Scene> scene_from_layout(const PlotSpec& plot,
                                                            const kestil_layout::LayoutResult& layout, double width,
                                                            double height);

}  // namespace kestil_grammar
