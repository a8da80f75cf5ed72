// For preconditions whose breach would give a wrong number: the program stops with a text, in every build.
#pragma once

#include <cstdio>
#include <cstdlib>

namespace morvex_numeric {

inline void require(bool met, const char* text) {
  if (met) [[likely]]
    return;
  std::fprintf(stderr, "%s\n", text);
  std::abort();
}

}  // namespace morvex_numeric
