// What is known about a mathematical property, and which check found it out.
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <variant>

namespace morvex_engine::algebra {

struct PropertyWitness {
  std::string text;  // names the check
  static PropertyWitness placeholder(std::string text) { return {std::move(text)}; }
  bool operator==(const PropertyWitness&) const = default;
};

// T is the property's value; std::monostate where proven says it all.
template <class T>
struct PropertyState {
  struct Proven {
    PropertyWitness witness;
    T value;
    bool operator==(const Proven&) const = default;
  };
  struct WitnessOnly {
    PropertyWitness witness;
    bool operator==(const WitnessOnly&) const = default;
  };
  struct WeightedValue {  // never equal when the weight is NaN
    PropertyWitness witness;
    double weight;
    T value;
    bool operator==(const WeightedValue&) const = default;
  };
  struct NoValue {
    bool operator==(const NoValue&) const = default;
  };
  struct OptionalValue {
    std::optional<T> value;
    bool operator==(const OptionalValue&) const = default;
  };

  std::variant<Proven, WitnessOnly, WeightedValue, NoValue, OptionalValue> value = NoValue{};
  bool operator==(const PropertyState&) const = default;
};

}  // namespace morvex_engine::algebra
