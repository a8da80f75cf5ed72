/*
 * Implements a number that is one of nine kinds. Integers, fractions and doubles are alternatives
 * of the outer variant; seven further types share an inner variant behind a pointer, so methods
 * usually try the inline types first and then look into the box. The kind is not stored but
 * computed by kind() from the positions in the two variants, and text and fingerprint tags build
 * on it. Reals are split: a double sits inline and a decimal in the box, so code for reals has to
 * cover both places.
 */
#include "morvex-numeric/src/value/number.hpp"

#include "base/src/hash.hpp"
#include "base/src/number_text.hpp"
#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/policy/limits.hpp"
#include "morvex-numeric/src/value/algebraic.hpp"
#include "morvex-numeric/src/value/complex.hpp"
#include "morvex-numeric/src/value/finite_field.hpp"
#include "morvex-numeric/src/value/interval.hpp"
#include "morvex-numeric/src/value/modular.hpp"
#include "morvex-numeric/src/value/p_adic.hpp"

namespace morvex_numeric {

// The order is part of the code: kind() adds the index in this variant to NumericKind::Real.
// Decimal must stay first and the others must follow in the order of the enum.
struct NumericValue::Boxed {
  std::variant<Decimal, Complex, Interval, AlgebraicNumber, ModularValue, FiniteFieldValue, PAdicValue> value;
};

// Boxed is complete only in this source file, so the delete has to be here; the header knows the
// type by name alone.
void NumericValue::DeleteBoxed::operator()(Boxed* boxed) const noexcept { delete boxed; }

// Gives a type its boxing constructor and the boxed_if that get_if falls back on. The pointer is
// null both when the number is inline and when the box holds another type; otherwise it points
// into the box, which still owns the value.
#define BOXED_KIND(Type)                                                                 \
  NumericValue::NumericValue(Type&& value) : value_(Box(new Boxed{std::move(value)})) {} \
  template <>                                                                            \
  const Type* NumericValue::boxed_if<Type>() const {                                     \
    const auto* box = std::get_if<Box>(&value_);                                         \
    return box ? std::get_if<Type>(&(*box)->value) : nullptr;                            \
  }
// These come before the methods that call get_if, because a template specialization must be
// declared before its first use.
BOXED_KIND(Decimal)
BOXED_KIND(Complex)
BOXED_KIND(Interval)
BOXED_KIND(AlgebraicNumber)
BOXED_KIND(ModularValue)
BOXED_KIND(FiniteFieldValue)
BOXED_KIND(PAdicValue)
#undef BOXED_KIND

Result<NumericValue> NumericValue::rational_i64(int64_t n, int64_t d) {
  // For example, 6/4 becomes the fraction 3/2 and 6/3 the integer 2.
  return from_rational_normalized(TRY(Rational::normalize_pair(n, d)));
}

NumericValue NumericValue::from_real(Real&& value) {
  // The decimal is moved into a new box, while a double stays inline; kind() reports Real for
  // both.
  if (auto* decimal = std::get_if<Decimal>(&value)) return std::move(*decimal);
  return std::get<double>(value);
}

Result<NumericValue> NumericValue::decimal_from_f64(double value) {
  // Either step can refuse, and TRY passes the refusal on. 53 is the width of a double's
  // significand, so the precision is enough for every finite double.
  return NumericValue(TRY(Decimal::try_from_dyadic(TRY(Dyadic::from_f64(value)), 53)));
}

NumericKind NumericValue::kind() const {
  switch (value_.index()) {
    case 0:
      return NumericKind::Integer;
    case 1:
      return NumericKind::Rational;
    case 2:
      return NumericKind::Real;
    default:
      // Real is 2, so a Decimal at index 0 stays Real, an Interval at index 2 gives 4 and a
      // PAdicValue at index 6 gives 8.
      return static_cast<NumericKind>(static_cast<size_t>(NumericKind::Real) + std::get<Box>(value_)->value.index());
  }
}

NumericValue NumericValue::clone() const {
  if (const auto* integer = std::get_if<Integer>(&value_)) return integer->clone();
  if (const auto* rational = std::get_if<Rational>(&value_)) return rational->clone();
  if (const auto* machine = std::get_if<double>(&value_)) return *machine;
  // The constructor makes a new box for the copy, so two numbers never share one.
  return std::visit([](const auto& value) { return NumericValue(value.clone()); }, std::get<Box>(value_)->value);
}

// An empty result means that the copy would need a heap, not that something failed. One heap-held
// part of a fraction is enough for that, and so is any boxed kind, however small its value.
std::optional<NumericValue> NumericValue::clone_inline() const {
  if (const auto* integer = std::get_if<Integer>(&value_)) {
    if (integer->pair().in_heap()) return {};
  } else if (const auto* rational = std::get_if<Rational>(&value_)) {
    if (rational->numerator().pair().in_heap() || rational->denominator().pair().in_heap()) return {};
  } else if (!std::holds_alternative<double>(value_)) {
    return {};
  }
  return clone();
}

Result<NumericValue> NumericValue::try_clone_in(NumericContext& context) const {
  // Tested before the kinds are told apart, so a cancelled context refuses even a double, which
  // needs no memory.
  TRY(check_cancelled(context.cancel));
  if (const auto* integer = std::get_if<Integer>(&value_)) return NumericValue(TRY(integer->try_clone_in(context)));
  if (const auto* rational = std::get_if<Rational>(&value_)) return NumericValue(TRY(rational->try_clone_in(context)));
  if (const auto* machine = std::get_if<double>(&value_)) return NumericValue(*machine);
  // The context serves the copy of the value inside; the box itself comes from plain new.
  return std::visit(
      [&context](const auto& value) -> Result<NumericValue> { return NumericValue(TRY(value.try_clone_in(context))); },
      std::get<Box>(value_)->value);
}

bool NumericValue::is_zero() const {
  if (const auto* integer = std::get_if<Integer>(&value_)) return integer->is_zero();
  // By value, so -0.0 counts as zero and NaN doesn't.
  if (const auto* machine = std::get_if<double>(&value_)) return *machine == 0;
  if (const auto* rational = std::get_if<Rational>(&value_)) return rational->is_zero();
  const auto* decimal = get_if<Decimal>();
  return decimal && decimal->is_zero();
}

bool NumericValue::is_one() const {
  if (const auto* integer = std::get_if<Integer>(&value_)) return integer->is_one();
  if (const auto* machine = std::get_if<double>(&value_)) return *machine == 1;
  if (const auto* rational = std::get_if<Rational>(&value_))
    return rational->is_integer() && rational->numerator().is_one();
  const auto* decimal = get_if<Decimal>();
  // Looks at the stored parts, so it relies on a decimal one being kept as significand 1 with
  // exponent 0.
  return decimal && decimal->exponent() == 0 && decimal->significand() == MagnitudePair(1);
}

bool NumericValue::is_neg_one() const {
  if (const auto* integer = std::get_if<Integer>(&value_)) return *integer == -1;
  if (const auto* machine = std::get_if<double>(&value_)) return *machine == -1;
  const auto* rational = std::get_if<Rational>(&value_);
  return rational && rational->is_integer() && rational->numerator() == -1;
}

// A double or decimal gives nothing even when it is integral, such as 2.0.
std::optional<int64_t> NumericValue::as_integer_exp() const {
  if (const auto* integer = std::get_if<Integer>(&value_)) return integer->to_i64();
  const auto* rational = std::get_if<Rational>(&value_);
  return rational && rational->is_integer() ? rational->numerator().to_i64() : std::nullopt;
}

std::string NumericValue::to_render_string() const {
  if (const auto* integer = std::get_if<Integer>(&value_)) return integer->to_decimal_string();
  if (const auto* rational = std::get_if<Rational>(&value_)) return rational->to_wire_string();
  if (const auto* machine = std::get_if<double>(&value_)) return plain_text(*machine);
  if (const auto* decimal = get_if<Decimal>()) {
    // A decimal that some double equals exactly is printed like that double, so the text doesn't
    // tell the two apart. Any other decimal shows its structure instead of a rounded number.
    const auto machine = decimal->to_f64_exact();
    return machine ? plain_text(*machine) : decimal->structural_text();
  }
  return structural_text();
}

std::string NumericValue::structural_text() const {
  // Indexed by kind(), so the order must be that of NumericKind.
  static constexpr const char* names[] = {"Integer",   "Rational", "Real",        "Complex", "Interval",
                                          "Algebraic", "Modular",  "FiniteField", "PAdic"};
  std::string payload;
  if (const auto* integer = std::get_if<Integer>(&value_)) {
    payload = integer->structural_text();
  } else if (const auto* rational = std::get_if<Rational>(&value_)) {
    payload = rational->structural_text();
  } else if (const auto* machine = std::get_if<double>(&value_)) {
    // The leading :: reaches the free function for doubles, which the member of the same name
    // would hide.
    payload = "Machine(" + ::structural_text(*machine) + ")";
  } else {
    payload = std::visit([](const auto& value) { return value.structural_text(); }, std::get<Box>(value_)->value);
    // Decimal shares the kind Real with double, so the inner label separates them:
    // Real(Decimal(...)) against Real(Machine(...)).
    if (kind() == NumericKind::Real) payload = "Decimal(" + payload + ")";
  }
  return std::string(names[static_cast<int>(kind())]) + "(" + payload + ")";
}

// Starts from a number for the kind, with 3 and 4 separating double from decimal, and folds in
// parameters where a kind has them. Changing one of these numbers changes the fingerprints built
// on it. Different tags mean different domains, but equal tags prove nothing, since the arithmetic
// wraps at 64 bits.
uint64_t NumericValue::fingerprint_domain_tag() const {
  // Multiplying before adding makes the order of the folded values count.
  const auto step = [](uint64_t tag, uint64_t value) { return tag * fnv_prime + value; };
  switch (kind()) {
    case NumericKind::Integer:
      return 1;
    case NumericKind::Rational:
      return 2;
    case NumericKind::Real:
      return std::holds_alternative<double>(value_) ? 3 : 4;
    case NumericKind::Complex:
      return 5;
    case NumericKind::Interval:
      return 6;
    case NumericKind::Algebraic:
      return 7;
    case NumericKind::Modular: {
      uint64_t tag = 8;
      if (const auto* modulus = std::get_if<Modulus>(&get_if<ModularValue>()->binding())) {
        // An embedded modulus with the single limb 7 gives 8 * fnv_prime + 7.
        for (uint64_t limb : modulus->limbs()) tag = step(tag, limb);
      }
      return tag;
    }
    case NumericKind::FiniteField:
      return step(9, get_if<FiniteFieldValue>()->field.value);
    case NumericKind::PAdic: {
      const auto& value = *get_if<PAdicValue>();
      uint64_t tag = step(10, value.precision);
      // The prime goes in as the character codes of its decimal digits, after the precision: for
      // prime 7 the last step adds 55.
      for (char digit : value.prime.to_decimal_string()) tag = step(tag, static_cast<unsigned char>(digit));
      return tag;
    }
  }
  // Each kind returns above; a new one without a case would run into undefined behaviour here.
  __builtin_unreachable();
}

bool operator==(const NumericValue& a, const NumericValue& b) {
  // This also separates a double from a decimal, though both are of kind Real.
  if (a.value_.index() != b.value_.index()) return false;
  if (const auto* box = std::get_if<NumericValue::Box>(&a.value_)) {
    // Comparing the outer variants would compare the box pointers, that is addresses. The contents
    // are compared instead: first which type is held, then the values.
    return (*box)->value == std::get<NumericValue::Box>(b.value_)->value;
  }
  return a.value_ == b.value_;
}

}  // namespace morvex_numeric
