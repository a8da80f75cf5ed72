// StepMeter: a view of the step budget of the running request, through which long work is paid for before it is done.
//
// A step stands for about 50 ns, or for some bytes that are kept. The meter is one pointer wide and is passed by value;
// it must not outlive the request. The default one has no limit.
#pragma once

#include <cstdint>
#include <optional>

namespace morvex_numeric {
class NumericValue;
}

namespace morvex_engine {

class StepMeter {
  using NumericValue = morvex_numeric::NumericValue;

 public:
  StepMeter() = default;
  explicit StepMeter(std::optional<uint64_t>& steps_left) : steps_left_(&steps_left) {}  // nothing: no limit

  // False: the budget is gone, so don't begin. What was left of it is gone too.
  bool spend(uint64_t steps) const {
    if (!steps_left_ || !*steps_left_) return true;
    uint64_t& left = **steps_left_;
    const bool enough = steps <= left;
    left = enough ? left - steps : 0;
    return enough;
  }
  bool gone() const { return steps_left_ && *steps_left_ == uint64_t{0}; }

  // Arithmetic on long numbers, by the time that it takes. Short ones are free. A sum costs no more than a product.
  bool spend_on_product(const NumericValue& left, const NumericValue& right) const;
  bool spend_on_quotient(const NumericValue& left, const NumericValue& right) const;
  bool spend_on_power(const NumericValue& base, const NumericValue& exponent) const;

 private:
  std::optional<uint64_t>* steps_left_ = nullptr;
};

}  // namespace morvex_engine
