// What renderers have in common: where they write, and how they name a colour.
#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <variant>

#include "kestil-scene/src/scene.hpp"
#include "kestil-types/src/diagnostic.hpp"

namespace kestil_render {

struct Svg {
  std::string text;
};

// The empty case stands for the targets of other renderers.
using RenderTarget = std::variant<Svg, std::monostate>;

// Draws a scene into its own kind of target and gives the number of elements; on a failure, as for a target of
// another kind, the target stays as it was.
template <class T>
concept Renderer = requires(const T& renderer, const kestil_scene::Scene& scene, RenderTarget& target) {
  { renderer.render(scene, target) } -> std::same_as<kestil_types::Result<std::uint32_t>>;
};

// "rgb(0,0,0)", or "rgba(0,0,0,0.5019608)" for what isn't opaque.
std::string color_to_css(const kestil_types::Color& color);

}  // namespace kestil_render
