// Rings and polynomials for tests, written and read as text: "2/3 x^2 y - z + 1". A variable is one letter, and its
// symbol is the letter's code.
#pragma once

#include <algorithm>
#include <cctype>
#include <string>
#include <string_view>
#include <vector>

#include "base/src/random.hpp"
#include "morvex-engine/src/domains/polynomial/builder.hpp"
#include "morvex-engine/src/domains/polynomial/coefficient_kernel.hpp"
#include "morvex-engine/src/domains/polynomial/operations.hpp"

namespace morvex_engine::polynomial::testing {

// This is 2^31 - 19, so a product of two residues stays below 2^62.
inline constexpr std::string_view word_prime = "2147483629";
// Residues still fit into one 64-bit word, but already the sum of two can pass 2^64.
inline constexpr std::string_view largest_word_prime = "18446744073709551557";  // 2^64 - 59
// The largest residue, 2^64 + 12, needs a second word.
inline constexpr std::string_view long_prime = "18446744073709551629";          // 2^64 + 13

// Joins a ring table with the reader and writer that the tests share. Text passes through raw,
// which takes terms as they stand, and read, which canonicalizes them; show turns polynomials and
// failures back into text, so tests can compare strings.
class Polynomials {
  RingTable own_rings_;

 public:
  // Refers to own_rings_ or to a caller's table, which then has to outlive this object.
  RingTable& rings;

  Polynomials() : rings(own_rings_) {}
  explicit Polynomials(RingTable& table) : rings(table) {}

  // "Z", "Q", "Z/12", or the digits of a prime, which is believed.
  CoefficientDomain domain(std::string_view name) {
    if (name == "Z") return CoefficientDomain::integer();
    if (name == "Q") return CoefficientDomain::rational();
    // Z/13 stays a modular ring although 13 is prime; the plain digits 13 name the field.
    if (name.starts_with("Z/")) return CoefficientDomain::modular(*Modulus::make(*Integer::parse(name.substr(2))));
    const Integer prime = Integer::parse(name).value();
    return CoefficientDomain::finite_field(
        rings.fields().intern({algebra::FieldInternKey::PrimeField{prime.clone()}},
                              {algebra::FieldPresentationKind::PrimeField{prime.clone()}}));
  }
  RingId ring(std::string_view coefficients, std::string_view letters, MonomialOrder order = MonomialOrder::lex()) {
    std::vector<SymbolId> variables;
    // The place of a letter here is the place of its exponent in each term, so "xy" and "yx" make
    // different rings.
    for (char letter : letters) variables.emplace_back(letter);
    return rings.intern(domain(coefficients), std::move(variables), std::move(order)).value();
  }

  // The terms as they are written, unchecked. "2/1" is a fraction.
  CanonicalPolynomial raw(RingId ring, std::string_view text) const {
    const std::vector<SymbolId>& variables = rings.get(ring)->variables;
    // Drops blanks, then takes the wanted character if it comes next. The blanks are gone even
    // when the character is not there, so skip(' ') serves only to drop them and returns false.
    const auto skip = [&](char wanted) {
      while (text.starts_with(' ')) text.remove_prefix(1);
      const bool found = text.starts_with(wanted);
      // The bool counts as 0 or 1 characters.
      text.remove_prefix(found);
      return found;
    };
    // Reads a number at the very front, without dropping blanks first. No digits means 1, which
    // gives x the coefficient 1.
    const auto digits = [&] {
      const std::string_view found = text.substr(0, text.find_first_not_of("0123456789"));
      text.remove_prefix(found.size());
      return found.empty() ? Integer(1) : *Integer::parse(found);
    };
    CanonicalPolynomial polynomial{{}, ring};
    while (!text.empty()) {
      const bool negative = !skip('+') && skip('-');
      // A blank may follow the sign, and digits would take it for a missing number and answer 1.
      skip(' ');
      Integer numerator = Integer::mul(digits(), negative ? -1 : 1);
      MonomialTerm term{{}, std::vector<uint32_t>(variables.size())};
      // The slash alone decides the kind, so 2/1 stays a Rational and does not become the Integer
      // 2. The numerator has to be read before the slash is looked for.
      term.coefficient =
          skip('/') ? NumericValue(Rational::make(std::move(numerator), digits())) : NumericValue(std::move(numerator));
      // Letters and powers belong to the term until something else comes, such as a sign.
      // Exponents of a repeated letter add up, so xx reads as x^2.
      while (skip(' '), !text.empty() && std::isalpha(text.front())) {
        const auto position = std::ranges::find(variables, SymbolId(text.front())) - variables.begin();
        text.remove_prefix(1);
        // A letter that the ring lacks has the position past the end, where at() throws.
        term.exponents.at(position) += skip('^') ? *digits().to_u64() : 1;
      }
      polynomial.terms.push_back(std::move(term));
    }
    return polynomial;
  }
  CanonicalPolynomial read(RingId ring, std::string_view text) const {
    return canonicalize_polynomial(raw(ring, text), rings).value();
  }

  // "-2/3 x^2 y + 3xz - 1"; a fraction with the denominator 1 shows it.
  std::string show(const CanonicalPolynomial& polynomial) const {
    std::string text;
    for (const MonomialTerm& term : polynomial.terms) {
      std::string monomial;
      for (size_t i = 0; i < term.exponents.size(); ++i) {
        if (term.exponents[i] == 0) continue;
        // A blank goes in only after a digit, as in x^2 y; xy stays joined.
        if (!monomial.empty() && std::isdigit(monomial.back())) monomial += ' ';
        monomial += static_cast<char>(rings.get(polynomial.ring)->variables.at(i).value);
        if (term.exponents[i] > 1) monomial.append("^").append(std::to_string(term.exponents[i]));
      }
      const Rational value = as_rational(term.coefficient);
      // The number is written without its sign, which is put in front further down, as a bare
      // minus in the first term and between blanks in later ones.
      std::string number = Integer::abs(value.numerator()).to_decimal_string();
      if (term.coefficient.get_if<Rational>()) {
        number.append("/").append(value.denominator().to_decimal_string()).append(monomial.empty() ? "" : " ");
      }
      text += text.empty() ? (value.is_negative() ? "-" : "") : (value.is_negative() ? " - " : " + ");
      // A 1 is left out before letters but kept as a constant. The comparison is on text, so 1/1 x
      // is still shown in full.
      text += number == "1" && !monomial.empty() ? monomial : number + monomial;
    }
    return text.empty() ? "0" : text;
  }
  // A failure is shown by its operation, or by its code when it names none.
  std::string show(const Result<CanonicalPolynomial>& result) const {
    return result ? show(*result) : word(result.error());
  }
  // Cuts one value out of the diagnostic's text. The key operation= is tried before reason=,
  // wherever they stand, and the value ends at the next comma or brace: "{domain=polynomial,
  // operation=unknown_ring, ring_id=11}" gives unknown_ring. With neither key, what stands before
  // the first blank is left.
  static std::string word(const Diagnostic& failure) {
    const std::string text = failure.to_string();
    for (std::string_view key : {"operation=", "reason="}) {
      const size_t found = text.find(key), start = found + key.size();
      if (found != std::string::npos) return text.substr(start, text.find_first_of(",}", start) - start);
    }
    return text.substr(0, text.find(' '));
  }

  // Up to so many terms. Coefficients are small or of up to two limbs; over a prime field they are reduced.
  CanonicalPolynomial random(RingId ring, Random& random, size_t terms, uint32_t max_exponent) const {
    const RingDescriptor& descriptor = *rings.get(ring);
    const bool fractions =
        rings.coefficient_domain_for_descriptor(descriptor).kind == CoefficientDomain::Kind::Rational;
    PolynomialBuilder builder(ring);
    // The count may be 0, and zero coefficients or repeated exponents may be drawn, so the result
    // can have fewer terms than were pushed.
    for (size_t left = random.below(terms + 1); left > 0; --left) {
      Integer number = random.between(-9, 9);
      if (random.one_in(4)) number = Integer::mul(number, random.corner());
      // Brings negative numbers into range as well: -2 modulo 7 becomes 5. Rings without a
      // characteristic keep the number as drawn.
      if (descriptor.characteristic) number = *Integer::rem_euclid(number, *descriptor.characteristic);
      std::vector<uint32_t> exponents(descriptor.variables.size());
      for (uint32_t& exponent : exponents) exponent = random.below(max_exponent + 1);
      // Outside the rationals the denominator has to be 1, or the value would not be whole.
      const int64_t denominator = fractions ? random.between(1, 6) : 1;
      builder.push_term(NumericValue::from_rational_normalized(Rational::make(std::move(number), denominator)),
                        std::move(exponents));
    }
    return builder.build(rings).value();
  }
};

}  // namespace morvex_engine::polynomial::testing
