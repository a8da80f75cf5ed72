// Modulus: an integer of at least 2. ModularValue: a residue together with its modulus, or with the identifier
// under which a ModulusTable holds it.
#pragma once

#include <string>
#include <variant>

#include "morvex-numeric/src/value/integer.hpp"
#include "morvex-types/src/numeric_kind.hpp"

namespace morvex_numeric {

class Modulus {
 public:
  static Result<Modulus> make(Integer value);
  Modulus clone() const { return Modulus(value_.clone()); }
  Result<Modulus> try_clone_in(NumericContext& context) const;

  const Integer& value() const { return value_; }
  Limbs limbs() const { return value_.limbs(); }
  // The remainder in [0, modulus), for negative numbers too.
  Integer reduce(const Integer& x) const;

  std::string structural_text() const;
  friend bool operator==(const Modulus&, const Modulus&) = default;

 private:
  explicit Modulus(Integer value) : value_(std::move(value)) {}

  Integer value_;
};

using ModulusBinding = std::variant<Modulus, morvex_types::ModulusId>;  // embedded or interned

class ModularValue {
 public:
  // The residue is taken as it is, less its sign: callers pass reduced ones.
  static ModularValue new_interned(Integer residue, morvex_types::ModulusId modulus);
  static ModularValue new_embedded(Integer residue, Modulus modulus);
  ModularValue clone() const;
  Result<ModularValue> try_clone_in(NumericContext& context) const;

  const Integer& residue() const { return residue_; }
  const ModulusBinding& binding() const { return binding_; }

  std::string structural_text() const;
  friend bool operator==(const ModularValue&, const ModularValue&) = default;

 private:
  ModularValue(Integer residue, ModulusBinding binding) : residue_(std::move(residue)), binding_(std::move(binding)) {}

  Integer residue_;
  ModulusBinding binding_;
};

}  // namespace morvex_numeric

template <>
struct std::hash<morvex_numeric::Modulus> {
  size_t operator()(const morvex_numeric::Modulus& modulus) const { return modulus.value().pair().hash(); }
};
