// Numbers as they are written: what a form says before anything is evaluated.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "dialects/zun-dialect-mathematica/src/form.hpp"
#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace zun_dialect_mathematica {

// A number, also with a minus sign before it: 3, Times[-1, 3], Minus[3].
std::optional<morvex_numeric::NumericValue> literal_number(const WolframForm& form);
// The same, when it is a whole number of 64 bits. 2.0 is none.
std::optional<int64_t> literal_integer(const WolframForm& form);

struct ExactScalar {
  morvex_engine::linear_algebra::ExactComplex value;
  bool is_rational = true;  // written without I: I - I is zero, but not rational
};

// An integer, a fraction, I, or what Plus, Minus, Subtract and Times of two make of them. Quotients aren't read.
std::optional<ExactScalar> form_scalar_complex(const WolframForm& form);
std::optional<morvex_numeric::Rational> form_scalar_rational(const WolframForm& form);

// Whether the call is one of these, so that the values of its arguments give its own.
bool is_scalar_call(const WolframForm& call);
ExactScalar scalar_of_call(const WolframForm& call, std::vector<ExactScalar> arguments);

}  // namespace zun_dialect_mathematica
