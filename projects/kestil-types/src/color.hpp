#pragma once

namespace kestil_types {

// Channels from 0 to 1; what lies outside is drawn as the nearest of the two.
struct Color {
  float r, g, b, a;
  bool operator==(const Color&) const = default;
};

}  // namespace kestil_types
