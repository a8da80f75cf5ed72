// Laplace, Fourier and Z transforms by tables of patterns, each with the region in which it holds.
//
// A term is transformed as a whole or not at all; TransformRocUnknown only means that no pattern fits. Assumptions
// aren't read.
#pragma once

#include <optional>
#include <span>
#include <unordered_map>

#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/calculus/workspace.hpp"
#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine::calculus {

struct Transformed {
  TermId term;
  RegionOfConvergence region;
};

Result<CalculusResult<value::Transform>> transform_checked(Workspace& work, const request::Transform& asked);
// LaplaceTransform[f, t, s] and its like.
TermId echo_transform(const Workspace& work, const request::Transform& asked);

// Nothing when no pattern fits. The integral of f Exp[-s t] from 0 on, that of f Exp[-I w t] over the real line,
// without a factor, and the sum of f z^-n from 0 on.
Maybe<Transformed> laplace_one(Workspace& work, TermId term, SymbolId t, SymbolId s);
Maybe<Transformed> fourier_one(Workspace& work, TermId term, SymbolId t, SymbolId w);
Maybe<Transformed> z_one(Workspace& work, TermId term, SymbolId n, SymbolId z);

// What the three tables share: sums, numeric factors, and ways to read a term.
class TransformRules {
 public:
  TransformRules(Workspace& work, SymbolId from, SymbolId to) : work_(work), from_(from), to_(to) {}

  Maybe<Transformed> of(TermId term);

 protected:
  ~TransformRules() = default;

  // For whatever is neither a sum nor a multiple.
  virtual Maybe<Transformed> of_pattern(TermId term) = 0;
  virtual RegionOfConvergence region_of_sum(std::span<const RegionOfConvergence> regions) const = 0;

  // The a of a*t, if it is finite and holds neither variable.
  Maybe<TermId> match_term_coeff_times_var(TermId term) const;
  // The same, if it is a number.
  Maybe<TermId> match_coeff_times_var(TermId term) const;
  // The other factor of a product of two with UnitStep[t].
  std::optional<TermId> split_unit_step(TermId term) const;
  // The largest among 0 and the bounds of the regions, with Max where they can't be compared. Nothing when no region
  // has a bound.
  std::optional<TermId> largest_bound(std::span<const RegionOfConvergence> regions) const;

  Workspace& work_;
  const SymbolId from_, to_;

 private:
  Maybe<Transformed> by_shape(TermId term);
  Maybe<Transformed> of_sum(Children summands);

  std::unordered_map<TermId, Transformed> known_;
};

}  // namespace morvex_engine::calculus
