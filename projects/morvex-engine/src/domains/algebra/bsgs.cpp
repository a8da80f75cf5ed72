// The Schreier-Sims construction, one generator at a time.
//
// The generators of a level generate the stabiliser of all points before its base point. One that the level's group
// has already is dropped; any other joins the level and extends the orbit. Each pair of an orbit point x and a
// generator g gives the Schreier generator u_g(x)⁻¹∘g∘u_x, which fixes the base point and is offered to the next level
// in the same way. No pair is looked at twice. The deeper levels are always finished before the next pair is taken, so
// sifting through them tells the truth.
//
// Only the inverses of the u_y are kept: sifting needs them, and a product with u_y is made by writing through its
// inverse, since (a∘u)(u⁻¹(i)) = a(i).
#include "morvex-engine/src/domains/algebra/bsgs.hpp"

#include <algorithm>
#include <cassert>

namespace morvex_engine::algebra {
namespace {

constexpr uint32_t outside = UINT32_MAX;  // the position of a point that isn't in the orbit

// a∘b⁻¹
RawPerm divide(const RawPerm& a, const RawPerm& b) {
  RawPerm quotient{std::vector<uint32_t>(a.images.size())};
  for (size_t point = 0; point < a.images.size(); ++point) quotient.images[b.images[point]] = a.images[point];
  return quotient;
}

}  // namespace

class BsgsChain::Builder {
 public:
  Builder(BsgsChain& chain, StepMeter meter) : chain_(chain), levels_(chain.levels_), meter_(meter) {}

  Result<void> add(const RawPerm& generator) {
    if (!TRY(is_new(generator, 0))) return {};
    TRY(join(0, TRY(keep(generator))));
    for (size_t depth = 1; depth > 0;) depth = TRY(feed_next_level(depth - 1)) ? depth + 1 : depth - 1;
    return {};
  }

 private:
  // Takes pairs of that level until one gives the next level a new generator. False: none is left.
  Result<bool> feed_next_level(size_t depth) {
    const Level& level = levels_[depth];
    std::vector<uint32_t>& taken = pairs_taken_[depth];
    for (size_t i = 0; i < taken.size(); ++i) {
      const RawPerm& generator = chain_.generators_[level.generators[i]];
      while (taken[i] < level.orbit.size()) {
        TRY(make_schreier_generator(level, taken[i]++, generator));
        if (!TRY(is_new(schreier_, depth + 1))) continue;
        // A generator that fixes the base point is its own Schreier generator, and is held once.
        uint32_t place = level.generators[i];
        if (schreier_ != generator) place = TRY(keep(schreier_));
        TRY(join(depth + 1, place));
        return true;
      }
    }
    return false;
  }

  Result<void> make_schreier_generator(const Level& level, uint32_t position, const RawPerm& generator) {
    TRY(spend_on_products(meter_, 2, chain_.degree_));
    const Images g = generator.images, from = level.inverses[position].images;
    const Images to = level.inverses[level.position[g[level.orbit[position]]]].images;
    schreier_.images.resize(g.size());
    for (size_t point = 0; point < g.size(); ++point) schreier_.images[from[point]] = to[g[point]];
    return {};
  }

  Result<bool> is_new(const RawPerm& permutation, size_t depth) {
    rest_ = permutation.images;
    return !TRY(chain_.sift(rest_, depth, meter_));
  }

  Result<void> join(size_t depth, uint32_t place) {
    const Images generator = chain_.generators_[place].images;
    uint32_t moved = 0;
    while (generator[moved] == moved) ++moved;
    if (depth == levels_.size() || moved < levels_[depth].point()) TRY(insert_level(depth, moved));
    levels_[depth].generators.push_back(place);
    pairs_taken_[depth].push_back(0);
    return extend_orbit(levels_[depth]);
  }

  // It starts with the generators of the level that it displaces. They fix its point, so their pairs give nothing new.
  Result<void> insert_level(size_t depth, uint32_t point) {
    TRY(hold(2));
    Level level{{point}, std::vector(chain_.degree_, outside), {RawPerm::identity(chain_.degree_)}, {}};
    level.position[point] = 0;
    if (depth < levels_.size()) level.generators = levels_[depth].generators;
    pairs_taken_.emplace(pairs_taken_.begin() + std::ptrdiff_t(depth), level.generators.size(), 1);
    levels_.insert(levels_.begin() + std::ptrdiff_t(depth), std::move(level));
    return {};
  }

  // After a generator has joined. The points are found first, so that a long orbit is refused before it takes memory.
  Result<void> extend_orbit(Level& level) {
    struct Step {
      uint32_t from, generator;
    };
    std::vector<Step> steps;
    const size_t known = level.orbit.size();
    for (uint32_t from = 0; from < level.orbit.size(); ++from) {
      for (uint32_t generator : std::span(level.generators).last(from < known ? 1 : level.generators.size())) {
        const uint32_t image = chain_.generators_[generator].images[level.orbit[from]];
        if (level.position[image] != outside) continue;
        level.position[image] = static_cast<uint32_t>(level.orbit.size());
        level.orbit.push_back(image);
        steps.push_back({from, generator});
      }
    }
    TRY(hold(steps.size()));
    TRY(spend_on_products(meter_, steps.size(), chain_.degree_));
    for (Step step : steps) {
      level.inverses.push_back(divide(level.inverses[step.from], chain_.generators_[step.generator]));
    }
    return {};
  }

  Result<uint32_t> keep(const RawPerm& generator) {
    TRY(hold(1));
    chain_.generators_.push_back(generator);
    return static_cast<uint32_t>(chain_.generators_.size() - 1);
  }

  Result<void> hold(uint64_t permutations) {
    const uint64_t points = permutations * chain_.degree_;
    if (points > max_chain_points - held_) return chain_too_large();
    held_ += points;
    return spend_on_kept_points(meter_, points);
  }

  BsgsChain& chain_;
  std::vector<Level>& levels_;
  StepMeter meter_;
  uint64_t held_ = 0;
  std::vector<std::vector<uint32_t>> pairs_taken_;  // by level and generator: so many points of the orbit are done
  RawPerm schreier_;
  std::vector<uint32_t> rest_;
};

Result<BsgsChain> BsgsChain::from_generators(std::span<const RawPerm> generators, uint32_t degree, StepMeter meter) {
  if (degree > max_held_points) return chain_too_large();  // even its identity
  BsgsChain chain(degree);
  Builder builder(chain, meter);
  for (const RawPerm& generator : generators) {
    assert(generator.images.size() == degree);
    TRY(builder.add(generator));
  }
  for (const Level& level : chain.levels_) chain.order_ = Integer::mul(chain.order_, level.orbit.size());
  return chain;
}

std::vector<uint32_t> BsgsChain::base() const {
  std::vector<uint32_t> points;
  for (const Level& level : levels_) points.push_back(level.point());
  return points;
}

std::vector<const RawPerm*> BsgsChain::strong_generators(size_t level) const {
  std::vector<const RawPerm*> generators;
  if (level >= levels_.size()) return generators;
  for (uint32_t place : levels_[level].generators) generators.push_back(&generators_[place]);
  return generators;
}

Result<bool> BsgsChain::sift(std::span<uint32_t> rest, size_t first, StepMeter meter) const {
  TRY(spend_on_products(meter, 1, degree_));
  for (const Level& level : std::span(levels_).subspan(first)) {
    const uint32_t position = level.position[rest[level.point()]];
    if (position == outside) return false;
    if (position == 0) continue;
    TRY(spend_on_products(meter, 1, degree_));
    compose_into(rest, level.inverses[position].images, rest);
  }
  return is_identity(rest);
}

Result<bool> BsgsChain::contains(const RawPerm& permutation, StepMeter meter) const {
  if (!validate_images(permutation.images, degree_)) return false;
  std::vector<uint32_t> rest = permutation.images;
  return sift(rest, 0, meter);
}

// The group of a level fixes all points before its base point, so the least image of that point is chosen for good.
Result<RawPerm> BsgsChain::least_in_coset(RawPerm x, StepMeter meter) const {
  assert(x.images.size() == degree_);
  TRY(spend_on_products(meter, levels_.size(), degree_));
  for (const Level& level : levels_) {
    const uint32_t least = std::ranges::min(level.orbit, {}, [&](uint32_t point) { return x.images[point]; });
    if (least != level.point()) x = divide(x, level.inverses[level.position[least]]);
  }
  return x;
}

Result<std::vector<RawPerm>> BsgsChain::all_elements(StepMeter meter) const {
  if (Integer::mul(order_, degree_) > Integer(max_held_points)) return chain_too_large();
  TRY(spend_on_products(meter, 2 * *order_.to_u64(), degree_));
  std::vector<RawPerm> elements{RawPerm::identity(degree_)};
  for (const Level& level : levels_) {
    std::vector<RawPerm> longer;
    for (const RawPerm& element : elements) {
      for (const RawPerm& inverse : level.inverses) longer.push_back(divide(element, inverse));
    }
    elements = std::move(longer);
  }
  return elements;
}

}  // namespace morvex_engine::algebra
