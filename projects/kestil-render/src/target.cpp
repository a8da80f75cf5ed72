/*
 * Writes a colour as CSS text, with channels clamped to 0 to 1 and then scaled to whole bytes.
 */
#include "kestil-render/src/target.hpp"

#include <cmath>

#include "base/src/number_text.hpp"

namespace kestil_render {

std::string color_to_css(const kestil_types::Color& color) {
  const auto byte = [](float channel) {  // NaN counts as 0
    return static_cast<int>(std::round(std::fmin(std::fmax(channel, 0.0f), 1.0f) * 255));
  };
  const std::string channels =
      std::to_string(byte(color.r)) + "," + std::to_string(byte(color.g)) + "," + std::to_string(byte(color.b));
  const int alpha = byte(color.a);
  // Opacity is decided after rounding: an alpha of 0.999 becomes 255 and is written without alpha.
  if (alpha == 255) return "rgb(" + channels + ")";
  return "rgba(" + channels + "," + plain_text(static_cast<float>(alpha) / 255) + ")";
}

}  // namespace kestil_render
