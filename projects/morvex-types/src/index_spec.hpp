// One index of a part, index or store-index operation. Positions count from 1.
//
//   IndexSpec{IndexSpec::Span{1, 9, 2}}
//
// The position in the variant is the form's tag in fingerprints.
#pragma once

#include <cstdint>
#include <variant>
#include <vector>

namespace morvex_types {

struct IndexSpec {
  // One position along an axis.
  struct Position {
    std::int64_t position;
    bool operator==(const Position&) const = default;
  };
  // The only subscript of a matrix: a position over all elements, column after column.
  struct Linear {
    std::int64_t position;
    bool operator==(const Linear&) const = default;
  };
  // The only subscript of a matrix: every element, column after column.
  struct Colon {
    bool operator==(const Colon&) const = default;
  };
  // start, start + step, ... up to end.
  struct Span {
    std::int64_t start, end, step = 1;
    bool operator==(const Span&) const = default;
  };
  // Every element along the axis.
  struct All {
    bool operator==(const All&) const = default;
  };
  // The position length + offset; 0 is the last element.
  struct FromEnd {
    std::int64_t offset;
    bool operator==(const FromEnd&) const = default;
  };
  // Applied one after the other, each to the result of the one before.
  struct Nested {
    std::vector<IndexSpec> indices;
    bool operator==(const Nested&) const = default;
  };
  // The value of a symbol when the index is used. The request that holds the index declares the symbol.
  struct Reference {
    std::uint32_t identifier;
    bool operator==(const Reference&) const = default;
  };

  std::variant<Position, Linear, Colon, Span, All, FromEnd, Nested, Reference> form;

  friend bool operator==(const IndexSpec&, const IndexSpec&) = default;
};

}  // namespace morvex_types
