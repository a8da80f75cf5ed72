// Draws a scene as an SVG document.
//
// The document never holds a number that isn't finite: an element that would is left out and not counted, and a line
// goes on without such a point. What the camera can't show is left out as well.
#pragma once

#include <cstdint>
#include <string>

#include "kestil-render/src/target.hpp"

namespace kestil_backend_svg {

struct SvgRenderer {
  kestil_types::Result<std::uint32_t> render(const kestil_scene::Scene& scene,
                                             kestil_render::RenderTarget& target) const;
};
static_assert(kestil_render::Renderer<SvgRenderer>);

// The text of the document.
kestil_types::Result<std::string> render_svg(const kestil_scene::Scene& scene);

}  // namespace kestil_backend_svg
