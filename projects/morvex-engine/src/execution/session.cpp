// The members of Session that need the compiler, the road of domain questions or the term routines.
#include "morvex-engine/src/runtime/session.hpp"

#include <algorithm>
#include <new>

#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/compiler/free_names.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

DomainState& Session::domains() {
  if (!domains_) domains_ = std::make_shared<DomainState>();
  return *domains_;
}

Result<TermId> Session::term_from_matrix_literal(linear_algebra::MatrixValue matrix) {
  return symbolic_term_from_value_id(*this, values.insert(matrices().intern(std::move(matrix))));
}

TermId Session::embed(TermId written, uint8_t dialect, MorvexRequest request) {
  if (const auto known = find_embedded(written, dialect)) return *known;
  auto free = execution::compiler::free_names(*this, request);
  if (!free) throw std::bad_alloc();  // nested too deeply
  std::vector<TermId> names;
  for (const FreeName& name : free->names) names.push_back(terms.push(name.symbol));

  const auto number = static_cast<uint32_t>(embedded.entries.size());
  const auto& entry =
      embedded.entries.push_back({written, std::move(request), std::move(free->names), dialect, free->defines});
  embedded.any_assigns |= entry.assigns();
  // The list of names takes two levels of those that the text needs.
  terms.set_private_levels(number, std::max(terms.depth(written), 2u) - 2);
  const TermId term = push_extension(*this, morvex_ir::private_head(number), {push_list(*this, names)});
  embedded.terms.emplace(EmbeddedRequests::key(written, dialect), term);
  return term;
}

}  // namespace morvex_engine
