// How the time of operations on lists grows, and what a sum over a range costs next to storing its integers.
#include <string>
#include <vector>

#include "base/src/measure.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace {

using namespace morvex_engine;

// Times one operation on lists of distinct names. The names and lists are made beforehand, so only
// the operation counts.
double on_names(SemanticOperator operation, size_t operands, int count) {
  Session session;
  std::vector<TermId> names;
  for (int i = 0; i < count; ++i) names.push_back(push_symbol_name(session, "x" + std::to_string(i)));
  // With two operands both lists hold the same names, so a union or an intersection has as many
  // elements as one list, and every name finds its match.
  const std::vector<SlotValue> lists(operands, SlotValue::term(push_list(session, names)));
  // The operation is called on the host directly, so the request can stay empty.
  const CompiledRequest request;
  ExecutionHost host(session, request);
  return median_time([&] { keep(host.apply_semantic(operation.discriminant(), lists).value()); });
}

void growth(const char* what, SemanticOperator operation, size_t operands) {
  // From 10,000 names to 100,000, linear work gives about 10, while comparing all pairs would give
  // about 100.
  print_ratio(what, on_names(operation, operands, 100'000) / on_names(operation, operands, 10'000), 15);
}

}  // namespace

int main() {
  growth("DeleteDuplicates of 100,000 names / of 10,000", SemanticOperator::DeleteDuplicates, 1);
  growth("Union of two lists of 100,000 names / of 10,000", SemanticOperator::Union, 2);
  growth("Intersection of two lists of 100,000 names / of 10,000", SemanticOperator::Intersection, 2);

  constexpr int64_t count = 1'000'000;
  const double total = median_time([] {
    // A session for each run, so that none finds terms that an earlier one stored.
    Session session;
    const TermId range = push_semantic(session, SemanticOperator::Range, {push_int(session, count)});
    keep(session.evaluate(push_semantic(session, SemanticOperator::Sum, {range})).value());
  });
  const double push = median_time([] {
    Session session;
    // These are the integers that the range stands for, so the ratio tells what summing costs
    // against merely storing them.
    for (int64_t value = 1; value <= count; ++value) push_int(session, value);
  });
  print_ratio("Total[Range[1000000]] / storing 1,000,000 new integers", total / push, 3);
}
