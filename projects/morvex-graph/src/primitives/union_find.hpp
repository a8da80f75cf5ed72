// Disjoint sets of the numbers 0 to n-1, with union by rank and path compression. Numbers past the end are the
// caller's mistake.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace morvex_graph {

class UnionFind {
 public:
  explicit UnionFind(size_t size);

  // The root of the element's set. On equal ranks the root of the first set stays the root of both.
  size_t find(size_t element);
  // Whether the two were in different sets.
  bool union_(size_t first, size_t second);
  size_t set_count() const;

 private:
  std::vector<size_t> parent_;
  std::vector<uint8_t> rank_;
};

}  // namespace morvex_graph
