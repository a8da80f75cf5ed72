/*
 * Divides two polynomials, or finds their greatest common divisor, on dense lists indexed by the
 * power of the one variable that occurs. Both entry points first settle that variable and refuse a
 * modular domain. They then open a Work meter and let the ring's coefficient kernel choose the
 * arithmetic: fractions or primitive integers for a fraction-free kernel, residues for the others.
 * The results go back through from_dense into canonical terms. Refusals travel up through TRY, so
 * the order of the checks decides which one a caller sees.
 */
#include "morvex-engine/src/domains/polynomial/univariate.hpp"

#include <algorithm>
#include <optional>
#include <type_traits>

#include "morvex-engine/src/domains/polynomial/content.hpp"
#include "morvex-engine/src/domains/polynomial/dense.hpp"
#include "morvex-engine/src/domains/polynomial/operations.hpp"

namespace morvex_engine::polynomial {
namespace {

using Kind = CoefficientDomain::Kind;
using Given = Dense<const NumericValue*>;

Diagnostic unsupported_domain() {
  return refusal(DiagnosticCode::UnsupportedOperation, "univariate_unsupported_domain");
}
Diagnostic no_field(std::string_view operation) {
  return refusal(DiagnosticCode::PolynomialNonFieldDivision, operation);
}

// The variable that occurs, or the one that is `fixed` already. A second one is refused.
Result<std::optional<size_t>> only_variable(const CanonicalPolynomial& polynomial, const RingDescriptor& ring,
                                            std::optional<size_t> fixed) {
  // A term whose exponents are all zero names no variable, so a polynomial of constants gives back
  // `fixed` as it came, which may be empty.
  for (const MonomialTerm& term : polynomial.terms) {
    TRY(check_exponent_length(term, ring));
    for (size_t i = 0; i < term.exponents.size(); ++i) {
      if (term.exponents[i] == 0) continue;
      // With nothing fixed yet, value_or(i) equals i and the first variable passes. With 0 fixed,
      // the exponents (0, 2) are refused at i = 1.
      if (fixed.value_or(i) != i) return refusal(DiagnosticCode::PolynomialVariableMismatch, "univariate_multivariate");
      fixed = i;
    }
  }
  return fixed;
}

// The checks that both operations begin with. Only the first operand says which variable is meant.
Result<Variable> common_variable(const CanonicalPolynomial& a, const CanonicalPolynomial& b, const RingTable& rings) {
  TRY(check_same_ring(a, b));
  const RingDescriptor& ring = *TRY(rings.require(a.ring));
  if (ring.variables.empty()) return refusal(DiagnosticCode::PolynomialVariableMismatch, "univariate_no_variables");

  std::optional<size_t> index;
  // With one variable there is no choice, and a zero first operand takes the first variable. The
  // second operand must then fit: for a = 0, a b in the second variable is refused.
  if (ring.variables.size() == 1 || a.terms.empty()) index = 0;
  index = TRY(only_variable(a, ring, index));
  // Reached without an index when the first operand has only constant terms in a ring of several
  // variables. It is refused even if b would name a variable.
  if (!index) return refusal(DiagnosticCode::DomainError, "zero_polynomial");
  // Called for its refusals alone: b can't change the index.
  TRY(only_variable(b, ring, index));

  // A ring over a modulus has no kernel, so it has to be turned away before either operation asks
  // for one.
  if (rings.coefficient_domain_for_descriptor(ring).kind == Kind::Modular) return unsupported_domain();
  return Variable{ring, *index};
}

template <class Test>
bool all_coefficients(const CanonicalPolynomial& a, const CanonicalPolynomial& b, Test test) {
  return std::ranges::all_of(a.terms, test, &MonomialTerm::coefficient) &&
         std::ranges::all_of(b.terms, test, &MonomialTerm::coefficient);
}

bool is_integer(const NumericValue& number) { return number.get_if<Integer>(); }
// Counts a fraction whose denominator is one as integral, which is_integer does not. The gcd over
// the integers needs both tests to choose its refusal.
bool is_integral(const NumericValue& number) {
  const auto* fraction = number.get_if<Rational>();
  return fraction ? fraction->is_integer() : is_integer(number);
}

// The store takes any terms, so the operands may hold numbers that are neither integers nor fractions.
Result<void> check_exact(const CanonicalPolynomial& a, const CanonicalPolynomial& b, const CoefficientDomain& domain) {
  for (const CanonicalPolynomial* operand : {&a, &b}) {
    for (const MonomialTerm& term : operand->terms) {
      // Fractions pass without asking the domain, even in an integer ring. That is why
      // div_univariate tests its results for integrality at the end.
      if (!term.coefficient.get_if<Rational>()) TRY(domain.admit(term.coefficient));
    }
  }
  return {};
}

Result<Rational> element_of(const Fractions&, const NumericValue& number, Work& work) {
  TRY(work.pay(length(number)));
  return as_rational(number);
}

// A multiple of the prime stays a term: see divide_in_place.
template <class Field>
Result<typename Field::Element> element_of(const Field& field, const NumericValue& number, Work& work) {
  TRY(work.pay_product(number, field.prime()));
  auto residue = TRY(field.reduce_number(number));
  // For the prime 7, a coefficient 14 reduces to 0 and is stored as 7, so the entry differs from
  // that of an absent power.
  return field.is_zero(residue) ? field.copy(field.prime()) : std::move(residue);
}

template <class Field>
Result<Dense<typename Field::Element>> elements_of(const Field& field, const Given& given, Work& work) {
  Dense<typename Field::Element> list(given.size());
  Footprint footprint;
  for (size_t i = 0; i < given.size(); ++i) {
    // A null pointer marks a power without a term; its entry stays as the list was built.
    if (given[i]) TRY(footprint.replace(list[i], TRY(element_of(field, *given[i], work))));
  }
  return list;
}

NumericValue number_of(Rational&& element) { return NumericValue::from_rational_normalized(std::move(element)); }
NumericValue number_of(Integer&& element) { return std::move(element); }
NumericValue number_of(uint64_t element) { return element; }

// By squaring, and for any exponent that the memory allows.
Result<Rational> power_of(const Rational& base, uint64_t exponent, Work& work) {
  // A lower bound in bytes, checked before any product is made: a number of n bits is at least
  // 2^(n-1), so each bit of the exponent's value adds at least n-1 bits. For 5 to the 16th this is
  // 16/8 * (3 + 1 - 2) = 4 bytes, and the power has 38 bits. The base must not be zero, or the
  // subtraction would go below zero.
  TRY(check_size(exponent / 8, base.numerator().bits() + base.denominator().bits() - 2));
  Rational power = Rational::one();
  // Reads the exponent from its highest bit, squaring at each one and multiplying by the base
  // where the bit is set. For 5, which is 101 in binary, the power goes through base, base^2,
  // base^4 and base^5. For 0 the loop doesn't run and the result is one.
  for (int bit = std::bit_width(exponent); bit-- > 0;) {
    TRY(work.pay_product(power, power));
    power = Rational::mul(power, power);
    if ((exponent >> bit & 1) == 0) continue;
    TRY(work.pay_product(power, base));
    power = Rational::mul(power, base);
  }
  return power;
}

// Multiplies by so high a power of the divisor's leading coefficient that every step of the division comes out even.
Result<void> prepare_pseudo_division(Dense<Rational>& list, const Dense<Rational>& divisor, Work& work) {
  // The list must be at least as long as the divisor, which divide checks first. For x^2 by 2x + 1
  // the sizes are 3 and 2, so the factor is 2^2 = 4, and 4x^2 = (2x + 1)(2x - 1) + 1 has integers
  // throughout.
  const Rational factor = TRY(power_of(divisor.back(), list.size() - divisor.size() + 1, work));
  Footprint footprint;
  for (Rational& entry : list) {
    if (entry.is_zero()) continue;
    // A product is at most as long as its two operands together, so their lengths are charged
    // before it is made.
    TRY(footprint.add(length(entry) + length(factor), sizeof(uint64_t)));
    TRY(work.pay_product(entry, factor));
    entry = Rational::mul(entry, factor);
  }
  return {};
}

enum class Division { Plain, Pseudo };

// Works in one list, which starts as the dividend and ends with the remainder in its low entries
// and the quotient above them. The dense form of the dividend holds pointers to the coefficients
// of `a`, so that untouched ones can be returned unchanged.
template <class Field>
Result<UnivariateDivisionValue> divide(const Field& field, const CanonicalPolynomial& a, const CanonicalPolynomial& b,
                                       Division division, Variable variable, Work& work) {
  using Element = Field::Element;
  const Given dividend = TRY(to_dense(a, variable, sizeof(Element), work));
  const Dense<Element> divisor = TRY(elements_of(field, TRY(to_dense(b, variable, sizeof(Element), work)), work));
  // An empty divisor has no leading coefficient, and divisor.size() - 1 below would wrap around.
  if (divisor.empty()) return refusal(DiagnosticCode::PolynomialDivisionByZero);
  Dense<Element> list = TRY(elements_of(field, dividend, work));

  // What no step touches comes back as it was given.
  size_t untouched = list.size();
  // A shorter dividend skips all steps: it becomes the remainder whole, and the quotient has no
  // entries.
  if (list.size() >= divisor.size()) {
    if constexpr (std::is_same_v<Field, Fractions>) {
      if (division == Division::Pseudo) {
        TRY(prepare_pseudo_division(list, divisor, work));
        // The factor has changed the entries, so none may be taken from the dividend any more.
        untouched = 0;
      }
    }
    untouched = std::min(untouched, TRY(divide_in_place(field, list, divisor, work)));
  }

  const auto entry = [&](size_t i) -> Result<NumericValue> {
    // Modulo 7, the constant 9 divided by x comes back as 9 and not as 2, since no step touched
    // it. Other entries are moved out of the list, so each may be asked for only once.
    if (i < untouched && dividend[i]) return dividend[i]->clone();
    return number_of(std::move(list[i]));
  };
  // For lists of 3 and 2 entries the split is 1: entry 0 is the remainder, and entries 1 and 2 are
  // the quotient's powers 0 and 1.
  const size_t split = std::min(list.size(), divisor.size() - 1);
  CanonicalPolynomial quotient =
      TRY(from_dense(list.size() - split, variable, work, [&](size_t power) { return entry(split + power); }));
  CanonicalPolynomial remainder = TRY(from_dense(split, variable, work, entry));
  return UnivariateDivisionValue{std::move(quotient), std::move(remainder)};
}

template <class Field>
Result<CanonicalPolynomial> gcd_over_prime_field(const Field& field, const CanonicalPolynomial& left,
                                                 const CanonicalPolynomial& right, Variable variable, Work& work) {
  using Element = Field::Element;
  Dense<Element> a = TRY(elements_of(field, TRY(to_dense(left, variable, sizeof(Element), work)), work));
  Dense<Element> b = TRY(elements_of(field, TRY(to_dense(right, variable, sizeof(Element), work)), work));
  Dense<Element> gcd = TRY(monic_gcd(field, std::move(a), std::move(b), work));
  // The entries are moved out, so the list is spent once the polynomial is built.
  return from_dense(gcd.size(), variable, work,
                    [&](size_t power) -> Result<NumericValue> { return number_of(std::move(gcd[power])); });
}

// Splits each operand into a scale and a primitive integer polynomial, takes the gcd of the
// primitive parts, and puts a suitable scale back on.
Result<CanonicalPolynomial> gcd_without_fractions(const CanonicalPolynomial& left, const CanonicalPolynomial& right,
                                                  const CoefficientDomain& domain, Variable variable, Work& work) {
  const auto mismatch = [](std::string_view word) { return refusal(DiagnosticCode::NumericDomainMismatch, word); };
  if (domain.kind == Kind::Integer) {
    // The order decides the refusal in an integer ring: 1/2 fails here, while 3 held as a fraction
    // passes this test and fails the next.
    if (!all_coefficients(left, right, is_integral)) return mismatch("integer_content");
    if (!all_coefficients(left, right, is_integer)) return mismatch("primitive_part");
  }
  TRY(check_exact(left, right, domain));
  const PrimitivePart a = TRY(primitive_part(TRY(to_dense(left, variable, sizeof(Integer), work)), work));
  const PrimitivePart b = TRY(primitive_part(TRY(to_dense(right, variable, sizeof(Integer), work)), work));
  const Dense<Integer> gcd = TRY(primitive_gcd(a.integers, b.integers, work));
  // Nothing below works without a leading coefficient, so an empty gcd returns as the zero
  // polynomial.
  if (gcd.empty()) return CanonicalPolynomial{{}, variable.ring.id};

  // Makes the result monic over a field: a primitive gcd 2x + 1 becomes x + 1/2.
  Rational scale = Rational::make(1, gcd.back().clone());
  if (domain.kind == Kind::Integer) {
    if (!gcd.back().is_one()) return mismatch("integer");
    TRY(work.pay_product(a.scale, b.scale));
    // Over the integers the scales are the contents. For 4x + 4 and 6x + 6 they are 4 and 6, their
    // gcd is 2, and the result is 2x + 2.
    scale = Integer::gcd(a.scale.numerator(), b.scale.numerator());
  }
  return from_dense(gcd.size(), variable, work, [&](size_t power) { return scaled(gcd[power], scale, work); });
}

}  // namespace

Result<UnivariateDivisionValue> div_univariate(const CanonicalPolynomial& a, const CanonicalPolynomial& b, uint8_t mode,
                                               const RingTable& rings, StepMeter meter) {
  const Variable variable = TRY(common_variable(a, b, rings));
  // Natural is the highest mode, so one comparison catches every number that isn't a mode.
  if (mode > division_mode::natural) return unsupported_domain();
  if (b.terms.empty()) return refusal(DiagnosticCode::PolynomialDivisionByZero);
  const CoefficientDomain& domain = rings.coefficient_domain_for_descriptor(variable.ring);
  const bool over_integers = domain.kind == Kind::Integer;
  if (over_integers && mode == division_mode::field) return no_field("field_division_in_integer_ring");
  // Over a field, pseudo division is an ordinary one, because each leading coefficient has an
  // inverse there.
  const Division division = over_integers && mode == division_mode::pseudo ? Division::Pseudo : Division::Plain;

  Work work(meter);
  const auto divide_in = [&]<class Field>(const Field& field) -> Result<UnivariateDivisionValue> {
    if constexpr (Field::fraction_free) {
      TRY(check_exact(a, b, domain));
      // The fraction-free kernel keeps integers, which a division step may leave, so Fractions
      // takes its place.
      return divide(Fractions(), a, b, division, variable, work);
    } else {
      return divide(field, a, b, division, variable, work);
    }
  };
  // The inner TRY is for the lookup of the kernel, the outer one for the division itself.
  UnivariateDivisionValue value = TRY(TRY(rings.coefficient_kernel(a.ring))->visit_field(divide_in));

  const bool must_be_exact = mode == division_mode::exact || (over_integers && mode == division_mode::natural);
  if (must_be_exact && !value.remainder.terms.empty()) return no_field("exact_division_failed");
  // A zero remainder isn't enough: x^2 by 2x leaves none, but its quotient x/2 is refused here. In
  // pseudo mode the factor 4 makes that quotient 2x.
  if (over_integers && !all_coefficients(value.quotient, value.remainder, is_integral)) {
    return no_field("non_integer_coefficient");
  }
  return value;
}

// A zero operand isn't refused here as a zero divisor is in div_univariate. The kernel's kind
// alone chooses between the two algorithms, and rings over the integers and over the rationals
// part only inside gcd_without_fractions.
Result<CanonicalPolynomial> gcd_univariate(const CanonicalPolynomial& a, const CanonicalPolynomial& b,
                                           const RingTable& rings, StepMeter meter) {
  const Variable variable = TRY(common_variable(a, b, rings));
  Work work(meter);
  return TRY(rings.coefficient_kernel(a.ring))->visit_field([&]<class Field>(const Field& field) {
    if constexpr (Field::fraction_free) {
      return gcd_without_fractions(a, b, rings.coefficient_domain_for_descriptor(variable.ring), variable, work);
    } else {
      return gcd_over_prime_field(field, a, b, variable, work);
    }
  });
}

}  // namespace morvex_engine::polynomial
