// Whether a plot can be compiled: data, coordinate space and layers fit together, and every layer finds its columns.
#pragma once

#include "kestil-grammar/src/plot.hpp"
#include "kestil-types/src/diagnostic.hpp"

namespace kestil_grammar {

// The first thing that is wrong.
[[nodiscard]] kestil_types::Result<void> validate_plot(const PlotSpec& plot);

}  // namespace kestil_grammar
