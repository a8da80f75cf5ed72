// A term read as a sum of multiples of the unknowns and a constant. No sum is multiplied out.
#pragma once

#include <cstddef>
#include <span>
#include <unordered_map>
#include <vector>

#include "morvex-engine/src/domains/solve/reader.hpp"

namespace morvex_engine::solve {

// The coefficient of each unknown, then the constant: numbers of any kind.
using AffineRow = std::vector<NumericValue>;

class AffineReader : Reader {
 public:
  // An unknown that comes twice has its first column.
  AffineReader(const Workspace& work, std::span<const SymbolId> unknowns);

  Result<AffineRow> row_of(TermId term) const;

 private:
  // Each adds so many times its term to the row.
  Result<void> accumulate_affine(TermId term, AffineRow& row, const NumericValue& scale) const;
  Result<void> accumulate_product(Children factors, AffineRow& row, const NumericValue& scale) const;
  Result<void> accumulate_power(TermId base, TermId exponent, AffineRow& row, const NumericValue& scale) const;

  Result<size_t> column_of(SymbolId name) const;
  Result<NumericValue> constant_of(TermId factor) const;

  std::unordered_map<SymbolId, size_t> columns_;
  size_t unknown_count_;
};

}  // namespace morvex_engine::solve
