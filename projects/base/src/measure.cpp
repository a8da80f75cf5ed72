/*
 * Prints one line per ratio, marked when over its bar, and flushes at once.
 */
#include "base/src/measure.hpp"

#include <cstdio>

void print_ratio(std::string_view what, double ratio, double bar) {
  std::printf("  %-80.*s %9.2f  at most %g%s\n", static_cast<int>(what.size()), what.data(), ratio, bar,
              ratio <= bar ? "" : "  (over)");
  std::fflush(stdout);
}
