/*
 * Builds monomial orders and compiles them for a number of variables. An order is a tree kept as a
 * flat list of nodes, each parent ahead of its children. compile walks that list once, with a
 * stack of the widths still to be handed out, and turns it into consecutive segments of variables.
 * Comparison then needs no tree: it goes through the segments and stops at the first that differs.
 */
#include "morvex-engine/src/domains/polynomial/order.hpp"

#include <algorithm>
#include <cassert>

#include "morvex-engine/src/domains/polynomial/refusal.hpp"

namespace morvex_engine::polynomial {

using OrderKind = MonomialOrder::Kind;

MonomialOrder MonomialOrder::weighted(std::vector<uint32_t> weights) {
  // Read before the weights are moved away on the next line.
  const auto count = static_cast<uint32_t>(weights.size());
  return MonomialOrder({OrderKind::Weighted, count, std::move(weights)});
}

MonomialOrder MonomialOrder::block(const std::vector<MonomialOrder>& blocks) {
  MonomialOrder order({OrderKind::Block, static_cast<uint32_t>(blocks.size()), {}});
  for (const MonomialOrder& each : blocks)
    order.nodes_.insert(order.nodes_.end(), each.nodes_.begin(), each.nodes_.end());
  return order;
}

MonomialOrder MonomialOrder::elimination(uint32_t count, const MonomialOrder& inner) {
  MonomialOrder order({OrderKind::Elimination, count, {}});
  order.nodes_.insert(order.nodes_.end(), inner.nodes_.begin(), inner.nodes_.end());
  return order;
}

Result<CompiledMonomialOrder> CompiledMonomialOrder::compile(const MonomialOrder& order, size_t variable_count) {
  const auto invalid = [](std::string_view why) { return refusal(DiagnosticCode::PolynomialOrderInvalid, why); };
  CompiledMonomialOrder compiled;
  // With a weight of 1 throughout, a degree is the plain sum of the exponents.
  compiled.weights_.assign(variable_count, 1);
  size_t start = 0;
  const auto add_segment = [&](OrderKind kind, size_t width) {
    // An elimination of all variables leaves width 0 to its inner order, which then adds no
    // segment.
    if (width > 0) compiled.segments_.push_back({kind, start, start + width});
    start += width;
  };

  std::vector<size_t> widths{variable_count};  // of the nodes to come, the next one last
  for (const MonomialOrder::Node& node : order.nodes()) {
    const size_t width = widths.back();
    widths.pop_back();
    if (node.kind == OrderKind::Block) {
      // A count of 0 would also make the remainder below divide by zero.
      if (width == 0 || node.count == 0) return invalid("block_empty");
      if (width % node.count != 0) return invalid("block_width");
      // For 6 variables in 2 blocks this pushes 3 and 3. If the first block eliminates 1 variable,
      // it yields segments [0, 1) and [1, 3), and the second block starts at 3.
      widths.insert(widths.end(), node.count, width / node.count);
    } else if (node.kind == OrderKind::Elimination) {
      if (node.count > width) return invalid("elimination_width");
      add_segment(OrderKind::Lex, node.count);
      widths.push_back(width - node.count);
    } else {
      if (node.kind == OrderKind::Weighted && node.weights.size() != width) return invalid("weighted_length");
      // Must come before add_segment, which moves start past this node. A node without weights
      // leaves the 1s in place.
      std::ranges::copy(node.weights, compiled.weights_.begin() + start);
      add_segment(node.kind, width);
    }
  }
  assert(widths.empty() && start == variable_count);

  // Graded means that the plain total degree decides first, which MonomialTable::compare relies
  // on. That holds for a single graded segment, but not for several, nor for a weighted one.
  // Without variables there is no segment, and the order counts as Lex.
  const OrderKind whole = compiled.segments_.size() == 1 ? compiled.segments_.front().kind : OrderKind::Lex;
  compiled.graded_ = whole == OrderKind::GradedLex || whole == OrderKind::GradedReverseLex;
  return compiled;
}

std::strong_ordering CompiledMonomialOrder::cmp_exponents(Exponents a, Exponents b) const {
  assert(a.size() == weights_.size() && b.size() == weights_.size());
  for (const Segment& segment : segments_) {
    if (segment.kind != OrderKind::Lex) {
      if (const auto by_degree = compare_degrees(segment, a, b); by_degree != 0) return by_degree;
    }
    if (const auto by_position = break_tie(segment, a, b); by_position != 0) return by_position;
  }
  return std::strong_ordering::equal;
}

// In 128 bits: a degree that wrapped would put a monomial below its divisor.
std::strong_ordering CompiledMonomialOrder::compare_degrees(const Segment& segment, Exponents a, Exponents b) const {
  unsigned __int128 degree_a = 0, degree_b = 0;
  for (size_t i = segment.start; i < segment.end; ++i) {
    // The cast keeps the product of two 32-bit numbers whole: 65536 * 65536 would be 0 in 32 bits.
    degree_a += uint64_t{a[i]} * weights_[i];
    degree_b += uint64_t{b[i]} * weights_[i];
  }
  return degree_a <=> degree_b;
}

}  // namespace morvex_engine::polynomial
