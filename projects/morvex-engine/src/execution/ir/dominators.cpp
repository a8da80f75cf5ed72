// The semi-dominator method: a depth-first walk numbers the blocks; going backwards through the numbers, each block's
// semi-dominator is the smallest number from which a path of larger numbers leads to it. The immediate dominator is
// then the nearest ancestor whose number isn't larger. Paths are compressed, so the cost hardly grows faster than the
// graph, long chains of branches with a common end included.
#include "morvex-engine/src/execution/ir/dominators.hpp"

#include <algorithm>
#include <numeric>

namespace morvex_engine::execution::ir {

Dominators::Dominators(const std::vector<std::vector<uint32_t>>& successors, uint32_t entry) {
  if (successors.size() == 1) return;
  first_.assign(successors.size(), unreached);
  end_.assign(successors.size(), 0);
  // From here on blocks go by their number in the walk; `first_` holds it until the end.
  std::vector<uint32_t> order, parent;
  std::vector<std::pair<uint32_t, uint32_t>> pending{{entry, 0}};
  while (!pending.empty()) {
    const auto [block, from] = pending.back();
    pending.pop_back();
    if (first_[block] != unreached) continue;
    first_[block] = static_cast<uint32_t>(order.size());
    order.push_back(block);
    parent.push_back(from);
    for (auto next = successors[block].rbegin(); next != successors[block].rend(); ++next) {
      if (first_[*next] == unreached) pending.emplace_back(*next, first_[block]);
    }
  }
  const auto count = static_cast<uint32_t>(order.size());

  std::vector<std::vector<uint32_t>> predecessors(count);
  for (uint32_t at = 0; at < count; ++at) {
    for (uint32_t next : successors[order[at]]) predecessors[first_[next]].push_back(at);
  }

  // label[v]: the block with the smallest semi-dominator on the compressed path above v.
  std::vector<uint32_t> semi(count), label(count), ancestor = parent, path;
  std::iota(semi.begin(), semi.end(), 0);
  std::iota(label.begin(), label.end(), 0);
  for (uint32_t at = count; at-- > 1;) {
    uint32_t best = parent[at];
    for (uint32_t from : predecessors[at]) {
      if (from > at) {
        path.clear();
        for (uint32_t v = from; ancestor[v] > at; v = ancestor[v]) path.push_back(v);
        for (; !path.empty(); path.pop_back()) {
          const uint32_t v = path.back(), above = ancestor[v];
          if (semi[label[above]] < semi[label[v]]) label[v] = label[above];
          ancestor[v] = ancestor[above];
        }
      }
      best = std::min(best, semi[label[from]]);
    }
    semi[at] = best;
  }
  std::vector<uint32_t> dominator = parent;
  for (uint32_t at = 1; at < count; ++at) {
    while (dominator[at] > semi[at]) dominator[at] = dominator[dominator[at]];
  }

  // A dominator has a smaller number than what it dominates: sizes add up backwards, places are given out forwards.
  std::vector<uint32_t> size(count, 1), next(count);
  for (uint32_t at = count; at-- > 1;) size[dominator[at]] += size[at];
  for (uint32_t at = 0; at < count; ++at) {
    const uint32_t place = at == 0 ? 0 : next[dominator[at]];
    if (at != 0) next[dominator[at]] += size[at];
    next[at] = place + 1;
    first_[order[at]] = place;
    end_[order[at]] = place + size[at];
  }
}

}  // namespace morvex_engine::execution::ir
