/*
 * Reads term and variable out of a request if its kind is a derivative, an integral or a series.
 */
#include "morvex-engine/src/domains/calculus/request.hpp"

namespace morvex_engine::calculus {

std::optional<std::pair<TermId, SymbolId>> CalculusRequest::subject() const {
  using enum CalculusKind;
  const bool has_one = kind() == Derivative || kind() == Integral || kind() == DefiniteIntegral || is_series(kind());
  return std::visit(
      [&](const auto& question) -> std::optional<std::pair<TermId, SymbolId>> {
        // Drops the kinds that lack these members at compile time. Limit and Residue have both, so
        // `has_one` must turn them away at run time.
        if constexpr (requires { question.term, question.variable; }) {
          if (has_one) return std::pair(question.term, question.variable);
        }
        return std::nullopt;
      },
      value);
}

}  // namespace morvex_engine::calculus
