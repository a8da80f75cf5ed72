/*
 * A plain aggregate of three doubles, equal when all three components are.
 */
#pragma once

namespace kestil_types {

struct Vec3 {
  double x, y, z;
  bool operator==(const Vec3&) const = default;
};

}  // namespace kestil_types
