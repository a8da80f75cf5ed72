// Numbers as they are written: what is added, subtracted and multiplied from exact and imaginary literals. Nothing is
// evaluated; any other form gives nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "dialects/zun-dialect-matlab/src/lower/names.hpp"
#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace zun_dialect_matlab {

struct ExactScalar {
  enum class Kind : uint8_t {
    Rational,   // without an imaginary literal
    Component,  // such a literal, behind any number of minus signs
    Compound,   // one sum or product of those two kinds, which goes into no further one
  };
  morvex_engine::linear_algebra::ExactComplex value;
  Kind kind = Kind::Rational;
};

// The two steps of form_scalar_complex, for whoever walks a form from the bottom up anyway.
std::optional<ExactScalar> scalar_of_atom(const Names& names, const MatlabForm& atom);
std::optional<ExactScalar> scalar_of_call(const MatlabForm& call, std::span<ExactScalar> arguments);

std::optional<ExactScalar> form_scalar_complex(const Names& names, const MatlabForm& form);
std::optional<morvex_numeric::Rational> form_scalar_rational(const Names& names, const MatlabForm& form);
// Whether the form is one complex number. The unit alone isn't, and a sum with it: there it stays a name.
bool is_complex_literal(const MatlabForm& form, const ExactScalar& scalar);

// Of a number without a sign.
std::optional<int64_t> exact_integer(const MatlabForm& form);
std::optional<double> machine_value(const MatlabForm& form);
// The same with a minus sign or without.
std::optional<int64_t> signed_integer(const MatlabForm& form);
std::optional<double> signed_machine_value(const MatlabForm& form);

// The whole numbers start, start + step, and so on.
struct Progression {
  int64_t start, step;
  uint64_t count;

  int64_t operator[](uint64_t position) const {
    return static_cast<int64_t>(start + static_cast<__int128>(position) * step);
  }
};
// Nothing for the step 0, and when the number behind the last has no room in 64 bits.
std::optional<Progression> expand_span(int64_t start, int64_t step, int64_t end);
// Of start and end, or of start, end and step.
bool is_range(const Names& names, const MatlabForm& form);
// The values of a range whose bounds and step this function reads.
std::optional<Progression> range_from_form(const Names& names, const MatlabForm& form,
                                           std::optional<int64_t> (*read)(const MatlabForm&));

}  // namespace zun_dialect_matlab
