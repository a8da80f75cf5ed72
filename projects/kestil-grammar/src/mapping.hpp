// Which column of the table feeds which channel of a mark.
#pragma once

#include <array>
#include <optional>
#include <string>

namespace kestil_grammar {

struct Mapping {
  using Channel = std::optional<std::string>;  // the name of a column

  Channel x = {}, y = {}, z = {};
  std::array<Channel, 6> others = {};  // carried, not drawn
  Channel label = {};

  // A layer's channels over those of the plot.
  static Mapping merge(const Mapping& plot, const Mapping& layer);
  bool operator==(const Mapping&) const = default;
};

}  // namespace kestil_grammar
