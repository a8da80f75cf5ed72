// Which blocks lie on every way from the entry to a block.
#pragma once

#include <cstdint>
#include <vector>

namespace morvex_engine::execution::ir {

class Dominators {
 public:
  Dominators() = default;
  // The successors of each block, by their positions.
  Dominators(const std::vector<std::vector<uint32_t>>& successors, uint32_t entry);

  bool reaches(uint32_t block) const { return first_.empty() || first_[block] != unreached; }
  // Also when both are the same block; never where one of them isn't reached.
  bool dominates(uint32_t upper, uint32_t lower) const {
    return first_.empty() ||
           (reaches(upper) && reaches(lower) && first_[upper] <= first_[lower] && first_[lower] < end_[upper]);
  }

 private:
  static constexpr uint32_t unreached = UINT32_MAX;

  // A walk through the dominator tree meets the blocks below a block from its own number up to its end. Both are empty
  // when there is only one block, as in most modules.
  std::vector<uint32_t> first_, end_;
};

}  // namespace morvex_engine::execution::ir
