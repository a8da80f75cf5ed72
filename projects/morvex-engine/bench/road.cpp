// What the road of domain questions costs beside the provider's own work, and how it grows with what a session knows.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "base/src/measure.hpp"
#include "base/src/random.hpp"
#include "morvex-engine/src/domains/calculus/identity.hpp"
#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/reasoning/from_domain.hpp"
#include "morvex-engine/src/reasoning/semantic_entry.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace {

using namespace morvex_engine;
using calculus::CalculusRequest;

void determinants(Random& random) {
  Session session;
  const struct {
    uint64_t side;
    const char* what;
    double bar;
  } rows[] = {
      {60, "Det, 60 x 60 integers, planned and checked / one run of the provider", 2.2},
      {2, "Det, 2 x 2 integers, planned and checked / one run of the provider", 4},
  };
  for (const auto& [side, what, bar] : rows) {
    // Side 60 takes 3,600 entries and side 2 takes 4, so the second row shows mostly what the road
    // itself costs.
    std::vector<Integer> entries;
    while (entries.size() < side * side) entries.emplace_back(random.between(-99, 99));
    const MatrixRef matrix =
        session.matrices().intern(linear_algebra::MatrixValue::from_row_major(side, side, std::move(entries)).value());
    const DomainRequest request{std::make_shared<const linear_algebra::LinearAlgebraRequest>(
        linear_algebra::LinearAlgebraRequest{linear_algebra::MatrixOperation::Det, {matrix, {}}})};
    double whole = 1e9, direct = 1e9;  // the best of several rounds in turn, so that a busy machine slows both
    for (int round = 0; round < 5; ++round) {
      whole = std::min(whole, best_time([&] { keep(execute_domain_goal(session, request)); }, 30));
      direct = std::min(direct, best_time([&] { keep(call_domain_provider(session, request)); }, 30));
    }
    print_ratio(what, whole / direct, bar);
  }
}

// Answers every question with its own term.
Providers echo() {
  Providers providers;
  providers[Domain::Calculus] = [](Session& session, const DomainRequest& request) -> DomainResult {
    const auto& question = *std::get<std::shared_ptr<const CalculusRequest>>(request.value);
    const TermId term = question.subject()->first;
    session.domains().calculus_answers.insert_or_assign(calculus_request_identity(question), term);
    using Answer = calculus::CalculusResult<calculus::CalculusValue>;
    return {std::make_shared<const Answer>(calculus::CalculusValue{term})};
  };
  return providers;
}

DomainRequest derivative(TermId term) {
  return {std::make_shared<const CalculusRequest>(
      CalculusRequest{calculus::request::Derivative{term, SymbolId(0), {}}, {}})};
}

// The time of a question whose answer is known, after so many others, each asked again after so many redefinitions.
double known_question(uint32_t questions, uint32_t redefinitions) {
  // The session keeps only a pointer to the providers, so they have to outlive it; being static,
  // they outlast every call.
  static const Providers providers = echo();
  Session session;
  session.domains().providers = &providers;
  const SymbolId name = session.terms.symbols.intern("a");
  // Each round asks the same questions, told apart by their integers 0 to questions - 1, and then
  // writes a binding. Arguments (100'000, 1) give many facts and one redefinition; (1, 100'000)
  // gives one fact, asked again before each of 100,000 redefinitions.
  for (uint32_t i = 0; i < redefinitions; ++i) {
    for (uint32_t j = 0; j < questions; ++j) {
      keep(execute_domain_goal(session, derivative(session.terms.push(morvex_ir::NumericValue::small_int(j)))));
    }
    session.definitions.write_binding(name, TermId(0));
  }
  // One from the middle of those asked: 50,000 of 100,000, and 0 where there is only one.
  const DomainRequest request = derivative(session.terms.push(morvex_ir::NumericValue::small_int(questions / 2)));
  // The loop ends with a redefinition, so the question is asked once more before the clock starts.
  // The timed calls expect to find it known and end the program otherwise.
  keep(execute_domain_goal(session, request));
  return median_time([&] {
    SemanticOutcome outcome = *execute_domain_goal(session, request);
    if (!std::holds_alternative<AlreadyKnown>(outcome)) {
      std::puts("the answer isn't known");
      std::exit(1);
    }
    // Turning the outcome into a computation is part of the time. The outcome is moved from here,
    // so the check above has to come first.
    keep(computation_from_domain(session, *domain_result_from_semantic_outcome(session, std::move(outcome))));
  });
}

// The request sits behind a shared pointer, so a copy shares the vector of terms and its length
// shouldn't matter. Copying the terms themselves would push the ratio in main far above 1. The ids
// are placeholders that nothing here looks up.
double copy_of_request(size_t terms) {
  const DomainRequest request{std::make_shared<const CalculusRequest>(
      CalculusRequest{calculus::request::Jacobian{std::vector<TermId>(terms), {}}, {}})};
  return median_time([&] { keep(DomainRequest(request)); });
}

}  // namespace

int main() {
  Random random(1);
  determinants(random);
  print_ratio("known question, 100,000 facts on file / 100", known_question(100'000, 1) / known_question(100, 1), 3);
  // Both sessions hold a single question, so only the number of redefinitions differs, by a factor
  // of 10,000. A cost that grew with that history would show here.
  print_ratio("known question, 100,000 redefinitions between askings / 10",
              known_question(1, 100'000) / known_question(1, 10), 3);
  print_ratio("copy of a request with 10,000 terms / 1 term", copy_of_request(10'000) / copy_of_request(1), 1.3);
}
