// Monomial orders: as a ring records them, and compiled for a number of variables.
#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine::polynomial {

using Exponents = std::span<const uint32_t>;  // one for each variable of the ring

// Orders nest. The tree is kept as the list of its nodes, each before its children, so nothing recurses over it.
class MonomialOrder {
 public:
  // The numbers go into fingerprints.
  enum class Kind : uint8_t { Lex, GradedLex, GradedReverseLex, Weighted, Block, Elimination };
  struct Node {
    Kind kind = Kind::Lex;
    uint32_t count = 0;  // of weights, of blocks, or of eliminated variables
    std::vector<uint32_t> weights;
    auto operator<=>(const Node&) const = default;
  };

  static MonomialOrder lex() { return MonomialOrder({Kind::Lex, 0, {}}); }
  static MonomialOrder graded_lex() { return MonomialOrder({Kind::GradedLex, 0, {}}); }
  static MonomialOrder graded_reverse_lex() { return MonomialOrder({Kind::GradedReverseLex, 0, {}}); }
  // By weighted degree, then lex.
  static MonomialOrder weighted(std::vector<uint32_t> weights);
  // Blocks of equal width; the first that differs decides.
  static MonomialOrder block(const std::vector<MonomialOrder>& blocks);
  // Lex on the first `count` variables, then `inner` on the others.
  static MonomialOrder elimination(uint32_t count, const MonomialOrder& inner);

  Kind kind() const { return nodes_.front().kind; }
  // Of an order of the kind Elimination.
  uint32_t elimination_count() const { return nodes_.front().count; }
  std::span<const Node> nodes() const { return nodes_; }

  auto operator<=>(const MonomialOrder&) const = default;

 private:
  explicit MonomialOrder(Node root) { nodes_.push_back(std::move(root)); }

  std::vector<Node> nodes_;
};

// A flat list of segments of the variables, each with a plain order.
class CompiledMonomialOrder {
 public:
  // Refuses an order that doesn't fit so many variables.
  static Result<CompiledMonomialOrder> compile(const MonomialOrder& order, size_t variable_count);

  // Both lists have one exponent for each variable.
  std::strong_ordering cmp_exponents(Exponents a, Exponents b) const;

  // Whether the total degree decides first. Who knows two degrees to be equal then only needs `break_tie`.
  bool is_graded() const { return graded_; }
  std::strong_ordering break_tie(Exponents a, Exponents b) const { return break_tie(segments_.front(), a, b); }

 private:
  struct Segment {
    MonomialOrder::Kind kind;  // neither Block nor Elimination
    size_t start, end;
  };

  CompiledMonomialOrder() = default;
  std::strong_ordering compare_degrees(const Segment& segment, Exponents a, Exponents b) const;
  static std::strong_ordering break_tie(const Segment& segment, Exponents a, Exponents b) {
    if (segment.kind == MonomialOrder::Kind::GradedReverseLex) {
      for (size_t i = segment.end; i-- > segment.start;) {
        if (a[i] != b[i]) return b[i] <=> a[i];
      }
    } else {
      for (size_t i = segment.start; i < segment.end; ++i) {
        if (a[i] != b[i]) return a[i] <=> b[i];
      }
    }
    return std::strong_ordering::equal;
  }

  std::vector<Segment> segments_;
  std::vector<uint32_t> weights_;  // by variable; 1 outside of weighted segments
  bool graded_ = false;
};

}  // namespace morvex_engine::polynomial
