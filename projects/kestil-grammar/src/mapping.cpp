/*
 * Combines a layer's choice of columns with the plot's, channel by channel.
 */
#include "kestil-grammar/src/mapping.hpp"

namespace kestil_grammar {

Mapping Mapping::merge(const Mapping& plot, const Mapping& layer) {
  // Plot x `t`, y `h` under layer y `w` give x `t`, y `w`. A layer can replace a channel, not
  // clear it.
  const auto pick = [](const Channel& above, const Channel& below) { return above ? above : below; };
  Mapping merged{.x = pick(layer.x, plot.x),
                 .y = pick(layer.y, plot.y),
                 .z = pick(layer.z, plot.z),
                 .others = {},
                 .label = pick(layer.label, plot.label)};
  for (std::size_t i = 0; i < merged.others.size(); ++i) merged.others[i] = pick(layer.others[i], plot.others[i]);
  return merged;
}

}  // namespace kestil_grammar
