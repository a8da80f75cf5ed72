/*
 * Feeds the kind of a request, then the fields of its question, then its assumptions into one
 * SipHash state and returns the result. Each question type has its own overload of add, picked
 * through std::visit, and these build on the overloads for ids, lists and optional numbers. The
 * order of the calls is part of the number: changing it, or what an overload adds, changes the
 * numbers of the same requests.
 */
#include "morvex-engine/src/domains/calculus/identity.hpp"

#include "base/src/hash.hpp"

namespace morvex_engine::calculus {
namespace {

class Hasher {
 public:
  // The kind goes in because some questions add the same fields: Taylor and Laurent both add a
  // point and an order, so nothing else sets them apart.
  explicit Hasher(CalculusKind kind) { hash_.u64(0x43414C4352455101).u64(static_cast<uint64_t>(kind)); }

  void add(TermId term) { hash_.u32(term.value); }
  void add(SymbolId symbol) { hash_.u32(symbol.value); }
  template <class T>
  void add(const std::vector<T>& ids) {
    for (T id : ids) add(id);
  }
  void add(const std::optional<uint32_t>& number) {
    // The flag keeps a missing number apart from 0: the first enters as 0 alone, the second as 1
    // and then 0.
    hash_.u64(number.has_value());
    if (number) hash_.u32(*number);
  }

  void add(const request::Derivative& question) { add(question.order); }
  void add(const request::Limit& question) {
    // The index tells the two infinities apart, which have no term to add.
    hash_.u64(question.point.index());
    if (const auto* finite = std::get_if<FinitePoint>(&question.point)) add(finite->term);
    hash_.u64(static_cast<uint64_t>(question.direction));
  }
  void add(const request::Integral&) {}
  void add(const request::DefiniteIntegral& question) { add(question.lower), add(question.upper); }
  void add(const request::Taylor& question) { add(question.point), hash_.u32(question.order); }
  void add(const request::Laurent& question) { add(question.point), hash_.u32(question.order); }
  void add(const request::Asymptotic& question) { hash_.u32(question.order); }
  void add(const request::Residue& question) { add(question.point); }
  void add(const request::Gradient& question) { add(question.variables); }
  void add(const request::Jacobian& question) { add(question.terms), add(question.variables); }
  void add(const request::Hessian& question) { add(question.variables); }
  void add(const request::Divergence& question) { add(question.components), add(question.variables); }
  void add(const request::Curl& question) { add(question.components), add(question.variables); }
  void add(const request::DSolve& question) {
    add(question.function), add(question.variable);
    hash_.u64(question.initial.has_value());
    if (question.initial) add(question.initial->first), add(question.initial->second);
  }
  void add(const request::Transform& question) {
    hash_.u64(static_cast<uint64_t>(question.kind));
    add(question.from), add(question.to);
  }

  void add(const CalculusAssumptions& assumptions) {
    add(assumptions.tag);
    for (const morvex_types::Condition& condition : assumptions.conditions) {
      hash_.u64(static_cast<uint64_t>(condition.kind)).u32(condition.lhs);
      // The right side counts only in a relation, so whatever rhs holds in another kind doesn't
      // change the number.
      if (is_relation(condition.kind)) hash_.u32(condition.rhs);
    }
  }

  uint64_t finish() const { return hash_.finish(); }

 private:
  SipHash13 hash_;
};

}  // namespace

uint64_t calculus_request_identity(const CalculusRequest& request) {
  Hasher hasher(request.kind());
  std::visit([&](const auto& question) { hasher.add(question); }, request.value);
  hasher.add(request.assumptions);
  return hasher.finish();
}

}  // namespace morvex_engine::calculus
