// Interval: nothing, the whole line, or everything between two reals; their order isn't checked here.
#pragma once

#include <string>
#include <variant>

#include "morvex-numeric/src/value/real.hpp"

namespace morvex_numeric {

// decoration_text uses these values as indexes into its list of names, so a new or moved entry has
// to be mirrored there.
enum class IntervalDecoration : uint8_t { Certain, Defined, Trivial, Ill };

class Interval {
 public:
  struct Empty {
    friend bool operator==(Empty, Empty) = default;
  };
  struct Entire {
    IntervalDecoration decoration;
    friend bool operator==(Entire, Entire) = default;
  };
  // Equality covers the decoration as well as the bounds. A double bound never equals a decimal
  // one, because Real is a variant and first compares which alternative it holds.
  struct Bounded {
    Real lower, upper;
    IntervalDecoration decoration;
    friend bool operator==(const Bounded&, const Bounded&) = default;
  };
  using Form = std::variant<Empty, Entire, Bounded>;

  Interval() = default;  // empty
  Interval(Entire form) : form_(form) {}
  Interval(Bounded form) : form_(std::move(form)) {}
  Interval clone() const;
  Result<Interval> try_clone_in(NumericContext& context) const;

  const Form& form() const { return form_; }
  bool is_empty() const { return std::holds_alternative<Empty>(form_); }

  std::string structural_text() const;
  friend bool operator==(const Interval&, const Interval&) = default;

 private:
  // Empty is the first alternative, hence the default.
  Form form_;
};

}  // namespace morvex_numeric
