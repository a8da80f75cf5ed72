// Lists of polynomials for tests and benchmarks: as text, the usual test systems, and random ones.
#pragma once

#include <cstdlib>
#include <optional>
#include <string>
#include <vector>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"
#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial::testing {

using List = std::vector<CanonicalPolynomial>;
inline constexpr uint32_t no_limit = UINT32_MAX;

inline List clone(const List& list) {
  List copy;
  for (const CanonicalPolynomial& each : list) copy.push_back(each.clone());
  return copy;
}

// A meter with so many steps, good until the end of the expression that makes it.
struct Budget {
  std::optional<uint64_t> left;
  operator StepMeter() { return StepMeter(left); }
};
// Errors are compared by their text, so a failure for another reason gives false, as success does.
template <class T>
bool ran_out(const Result<T>& result) {
  return !result && result.error().to_string() == budget_exceeded().to_string();
}

class Ideals : public Polynomials {
 public:
  using Polynomials::Polynomials;

  // "x + y, y^2"
  List list(RingId ring, std::string_view text) const {
    List polynomials;
    // Each step skips the comma and the one space after it: in "x + y, y^2" the comma is at 5 and
    // the next polynomial starts at 7. Without a further comma, end is the size and the loop
    // stops. Empty text gives an empty list.
    for (size_t start = 0, end; start < text.size(); start = end + 2) {
      end = std::min(text.find(',', start), text.size());
      polynomials.push_back(read(ring, text.substr(start, end - start)));
    }
    return polynomials;
  }

  using Polynomials::show;
  std::string show(const List& list) const {
    std::string text;
    for (const CanonicalPolynomial& each : list) text.append(text.empty() ? "" : ", ").append(show(each));
    return text;
  }
  // "x, y (2)" with the step count. A stopped one goes on: "; steps" or "; full", then its insertion, pairs and sugars.
  std::string show(const Result<GroebnerComputation>& result) const {
    if (!result) return word(result.error());
    std::string text = show(result->basis) + " (" + std::to_string(result->certificate.step_count) + ")";
    // A complete result ends here, so a comparison of two complete runs covers just the basis and
    // the step count, not pairs or sugars.
    if (result->status == GroebnerStatus::Complete) return text;
    text += result->status == GroebnerStatus::StepLimited ? "; steps" : "; full";
    if (result->insertion) text.append("; insert ").append(show(*result->insertion));
    if (result->insertion_sugar) text.append(" at ").append(std::to_string(*result->insertion_sugar));
    text += "; pairs";
    for (const auto& [i, j] : result->pending_pairs) {
      text.append(" ").append(std::to_string(i)).append("-").append(std::to_string(j));
    }
    if (!result->sugars) return text;
    text += "; sugars";
    for (uint32_t sugar : *result->sugars) text.append(" ").append(std::to_string(sugar));
    return text;
  }
  // The count includes the pair that failed, so "failed at 1" means the very first one.
  static std::string show(const Result<GroebnerVerification>& report) {
    if (!report) return word(report.error());
    return (report->passed ? "passed " : "failed at ") + std::to_string(report->pairs_checked);
  }

  // Builds n + 1 equations in n + 1 variables: a linear one, then for each m below n the sum of
  // products whose indices l and m - l add up to m, with signs dropped from the indices. For n = 1
  // the text is "a + 2b - 1, -a + bb + aa + bb".
  List katsura(std::string_view coefficients, int n) {
    std::string text = "a";
    for (int i = 1; i <= n; ++i) text.append(" + 2") += letters[i];
    text += " - 1";
    for (int m = 0; m < n; ++m) {
      text.append(", -") += letters[m];
      // Starting l at m - n keeps the index |m - l| within n; a start at -n would run past the
      // variables when m is positive.
      for (int l = m - n; l <= n; ++l) text.append(" + ").append({letters[std::abs(l)], letters[std::abs(m - l)]});
    }
    return list(ring(coefficients, letters.substr(0, n + 1), MonomialOrder::graded_reverse_lex()), text);
  }
  // For each degree below n, sums the products of that many neighbouring letters from every start,
  // wrapping round the end, and closes with the product of all letters less one. For n = 3 this is
  // "a + b + c, ab + bc + ca, abc - 1".
  List cyclic(std::string_view coefficients, int n) {
    std::string text;
    for (int degree = 1; degree < n; ++degree) {
      for (int start = 0; start < n; ++start) {
        for (int i = 0; i < degree; ++i) text += letters[(start + i) % n];
        text += start + 1 < n ? " + " : ", ";
      }
    }
    text.append(letters.substr(0, n)).append(" - 1");
    return list(ring(coefficients, letters.substr(0, n), MonomialOrder::graded_reverse_lex()), text);
  }

  // Four variables, in each kind of order over each kind of field.
  std::vector<RingId> all_kinds_of_rings() {
    using Order = MonomialOrder;
    std::vector<RingId> all;
    // Five fields and six orders make 30 rings, so each round that a test adds per ring costs 30
    // rounds in all.
    for (std::string_view field : {std::string_view("Q"), {"2"}, word_prime, largest_word_prime, long_prime}) {
      for (const Order& order :
           {Order::lex(), Order::graded_lex(), Order::graded_reverse_lex(), Order::weighted({2, 0, 1, 3}),
            Order::block({Order::graded_reverse_lex(), Order::graded_lex()}),
            Order::elimination(1, Order::graded_reverse_lex())}) {
        all.push_back(ring(field, "wxyz", order));
      }
    }
    return all;
  }
  // Two to four polynomials that aren't zero, few of them single terms.
  List random_generators(RingId ring, Random& source) const {
    List generators;
    const uint32_t max_exponent = source.between(1, 2);
    // The count is drawn once. A rejected polynomial is popped and another drawn, so the list
    // always reaches that length.
    for (const size_t count = source.between(2, 4); generators.size() < count;) {
      generators.push_back(random(ring, source, 4, max_exponent));
      drop_vanishing_terms(generators.back(), *rings.get(ring));
      // Both bounds are at least one term, which keeps zero out, as Plain requires.
      if (generators.back().terms.size() < (source.one_in(8) ? 1u : 2u)) generators.pop_back();
    }
    return generators;
  }

 private:
  // Ten letters limit katsura to n = 9, as it uses n + 1 of them, and cyclic to n = 10.
  static constexpr std::string_view letters = "abcdefghij";
};

}  // namespace morvex_engine::polynomial::testing
