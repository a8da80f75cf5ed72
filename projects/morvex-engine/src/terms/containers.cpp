#include "morvex-engine/src/terms/containers.hpp"

#include <array>

#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

// By the operator's byte. Unevaluated, these stand for a list that isn't known, so their arguments are no items.
constexpr auto list_answers = [] {
  using enum SemanticOperator::Kind;
  std::array<bool, 256> table{};
  for (SemanticOperator operation : {Length,
                                     First,
                                     Rest,
                                     Most,
                                     Reverse,
                                     Flatten,
                                     IntegerDigits,
                                     Apply,
                                     ApplyHead,
                                     Map,
                                     MapIndexed,
                                     MapThread,
                                     MapAt,
                                     MapAll,
                                     ReplaceAll,
                                     CollectMatches,
                                     Matches,
                                     Range,
                                     Array,
                                     Join,
                                     Append,
                                     Prepend,
                                     Take,
                                     Drop,
                                     Extract,
                                     Size,
                                     Riffle,
                                     PadLeft,
                                     Partition,
                                     MemberQ,
                                     FreeQ,
                                     Count,
                                     Position,
                                     Select,
                                     Nearest,
                                     Sort,
                                     DeleteDuplicates,
                                     Union,
                                     Intersection,
                                     Accumulate,
                                     Differences,
                                     ListConvolve,
                                     Sum,
                                     Product,
                                     Mean,
                                     Determinant,
                                     Zeros,
                                     Ones,
                                     Eye,
                                     DiagonalMatrix,
                                     ConstantArray,
                                     ElementwiseMultiply,
                                     ElementwiseDivide,
                                     ElementwisePower,
                                     ElementwiseAnd,
                                     ElementwiseOr}) {
    table[operation.byte()] = true;
  }
  return table;
}();

}  // namespace

bool is_unknown_list(const Session& session, TermId term) {
  if (session.embedded_request(term)) return true;
  const auto head = session.terms.head(term);
  const auto operation = head ? head->semantic() : std::nullopt;
  return operation && list_answers[operation->byte()] && !session.terms.children(term).empty();
}

std::optional<Terms> container_items(const Session& session, TermId term) {
  const morvex_ir::TermStore& terms = session.terms;
  if (!terms.contains(term) || terms.node(term).is_atom() || is_unknown_list(session, term)) return std::nullopt;
  return terms.children(term);
}

}  // namespace morvex_engine
