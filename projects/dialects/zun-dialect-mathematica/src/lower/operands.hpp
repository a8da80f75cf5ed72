// The notations in which variables, points, orders, positions and patterns are written. A form in another notation
// gives nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "dialects/zun-dialect-mathematica/src/lower/lowering.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-rewriter/src/pattern.hpp"
#include "morvex-types/src/index_spec.hpp"

namespace zun_dialect_mathematica {

using morvex_types::IndexSpec;
using morvex_types::SymbolId;
using morvex_types::TermId;

// {x, n} with n > 0. Once is no order.
struct DerivativeSpec {
  SymbolId variable;
  std::optional<uint32_t> order;
};
std::optional<DerivativeSpec> derivative_spec(Lowering& in, const WolframForm& form);

// x -> point
struct LimitRule {
  SymbolId variable;
  morvex_engine::calculus::LimitPoint point;
};
std::optional<LimitRule> limit_rule(Lowering& in, const WolframForm& form);

// {x, point, order}
struct SeriesSpec {
  SymbolId variable;
  TermId point;
  uint32_t order;
};
std::optional<SeriesSpec> series_spec(Lowering& in, const WolframForm& form);

// {x, point}
struct ResidueSpec {
  SymbolId variable;
  TermId point;
};
std::optional<ResidueSpec> residue_spec(Lowering& in, const WolframForm& form);

// {x, lower, upper}
struct DefiniteIntegralSpec {
  SymbolId variable;
  TermId lower, upper;
};
std::optional<DefiniteIntegralSpec> definite_integral_spec(Lowering& in, const WolframForm& form);

std::optional<std::vector<SymbolId>> symbol_list(Lowering& in, const WolframForm& form);
std::optional<std::vector<TermId>> term_list(Lowering& in, const WolframForm& form);

// 2, Span[a, b], Span[a, b, step], All, end, end + k
std::optional<IndexSpec> index_spec_of(const WolframForm& form);
std::optional<std::vector<IndexSpec>> index_specs_of(std::span<const WolframForm> forms);

// _, _Integer, x_ and x_Integer. Anything else stands for itself, unless there is a pattern in it.
std::optional<morvex_rewriter::TermPattern> wexpr_to_term_pattern(Lowering& in, const WolframForm& form);

}  // namespace zun_dialect_mathematica
