#include "morvex-graph/src/primitives/union_find.hpp"

#include <cassert>
#include <numeric>
#include <utility>

namespace morvex_graph {

UnionFind::UnionFind(size_t size) : parent_(size), rank_(size) { std::iota(parent_.begin(), parent_.end(), size_t{0}); }

size_t UnionFind::find(size_t element) {
  assert(element < parent_.size());
  size_t root = element;
  while (parent_[root] != root) root = parent_[root];
  while (parent_[element] != root) element = std::exchange(parent_[element], root);
  return root;
}

bool UnionFind::union_(size_t first, size_t second) {
  size_t root = find(first);
  size_t attached = find(second);
  if (root == attached) return false;
  if (rank_[root] < rank_[attached]) std::swap(root, attached);
  parent_[attached] = root;
  // A rank is at most the logarithm of the size, so it never comes near the end of its byte.
  if (rank_[root] == rank_[attached]) ++rank_[root];
  return true;
}

size_t UnionFind::set_count() const {
  size_t roots = 0;
  for (size_t element = 0; element < parent_.size(); ++element) roots += parent_[element] == element;
  return roots;
}

}  // namespace morvex_graph
