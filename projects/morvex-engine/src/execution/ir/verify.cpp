// Each rule is tested in a fixed order, so a module with several faults always names the same one. Definitions are
// recorded with their place, which answers "defined earlier in this block" by comparing positions; "in a block that
// dominates this one" is answered by numbering the dominator tree (dominators.hpp).
#include "morvex-engine/src/execution/ir/verify.hpp"

#include "morvex-engine/src/execution/ir/dominators.hpp"
#include "morvex-engine/src/execution/ir/fingerprint.hpp"
#include "morvex-engine/src/execution/ir/id_table.hpp"

namespace morvex_engine::execution::ir {
namespace {

using morvex_types::Diagnostic;
using morvex_types::DiagnosticCode;
using morvex_types::Result;

Diagnostic broken(std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("component", "ExecutionIR.verifier")
      .detail("reason", reason);
}

// Where a value is defined: 0 in the block's parameters, k + 1 by its operation k.
struct Place {
  uint32_t region, block, position;
};

// Greater than the place of an operation or parameter, so a terminator may use what its own block
// defines, up to the last operation.
constexpr uint32_t end_of_block = UINT32_MAX;

// Checks one module in a single run. The tables fill up as the run goes on: effect tokens and
// exits first, then for each region its blocks, dominators and definitions, and only then the uses
// in its blocks, which look all of these up. `region_` and `block_` hold the place being checked,
// so `use` needs only a value and a position.
class Verifier {
 public:
  explicit Verifier(const ExecutionModule& module) : module_(module) {}

  Result<void> run() {
    if (module_.regions.empty()) return broken("empty_regions");
    TRY(effect_edges());
    for (const GuardExit& exit : module_.exits) exits_.insert(exit.id.value, true);
    for (region_ = 0; region_ < module_.regions.size(); ++region_) TRY(region());
    return {};
  }

 private:
  Result<void> effect_edges() {
    const std::vector<EffectEdge>& edges = module_.effect_edges;
    for (uint32_t at = 0; at < edges.size(); ++at) {
      if (!tokens_.insert(edges[at].token.value, at)) return broken("duplicate_effect_token");
      if (edges[at].predecessor == edges[at].token) return broken("effect_self_predecessor");
    }
    // A second pass, because a predecessor may stand later in the list than the edge that names
    // it.
    for (const EffectEdge& edge : edges) {
      if (edge.predecessor && !tokens_.contains(edge.predecessor->value)) return broken("effect_predecessor_unknown");
    }
    // Each chain of predecessors is followed until it ends, meets an earlier chain, or meets itself.
    std::vector<uint32_t> chain_of(edges.size(), 0);
    for (uint32_t start = 0; start < edges.size(); ++start) {
      for (uint32_t at = start; chain_of[at] == 0;) {
        // The mark is start + 1, so that 0 can mean not yet visited. With edges 0 -> 1 -> 2 -> 0,
        // the walk from 0 marks all three with 1 and comes back to a 1 of its own: a cycle. A walk
        // from 3 that runs into one of an earlier walk's marks just ends, since that chain was
        // already followed.
        chain_of[at] = start + 1;
        if (!edges[at].predecessor) break;
        // Never null here: the pass above found every predecessor among the tokens.
        at = *tokens_.find(edges[at].predecessor->value);
        if (chain_of[at] == start + 1) return broken("effect_cycle");
      }
    }
    return {};
  }

  Result<void> region() {
    const Region& region = module_.regions[region_];
    blocks_.emplace_back();
    for (uint32_t at = 0; at < region.blocks.size(); ++at) {
      const uint32_t id = region.blocks[at].id.value;
      // Two regions may carry the same id, and then their blocks must not share ids either.
      // Between regions with different ids a block id may repeat.
      for (uint32_t earlier = 0; earlier < region_; ++earlier) {
        if (module_.regions[earlier].id == region.id && blocks_[earlier].contains(id))
          return broken("duplicate_block_id");
      }
      if (!blocks_.back().insert(id, at)) return broken("duplicate_block_id");
    }
    const uint32_t* entry = blocks_.back().find(region.entry.value);
    if (entry == nullptr) return broken("missing_entry_block");

    std::vector<std::vector<uint32_t>> successors(region.blocks.size());
    for (uint32_t at = 0; at < region.blocks.size(); ++at) {
      // The visitor can't return from this function, so it leaves a flag that is read after all
      // edges were seen.
      bool known = true;
      for_each_edge(region.blocks[at].terminator, [&](const Edge& edge) {
        const uint32_t* target = blocks_.back().find(edge.target.value);
        if (target == nullptr) return void(known = false);
        successors[at].push_back(*target);
      });
      if (!known) return broken("terminator_unknown_target");
    }
    // Successors and entry are positions in `region.blocks`, not block ids. `reaches` and
    // `dominates` are asked with positions too.
    dominators_ = Dominators(successors, *entry);

    // All definitions of the region are recorded before a use is checked, because blocks stand in
    // the order of their creation and a dominating block may come later in the list. The table is
    // kept from region to region, so a value id may be defined only once in the whole module.
    for (uint32_t at = 0; at < region.blocks.size(); ++at) {
      const BasicBlock& block = region.blocks[at];
      for (const BlockParam& param : block.params) TRY(define(param.value, {region_, at, 0}));
      for (uint32_t k = 0; k < block.ops.size(); ++k) {
        if (block.ops[k].result) TRY(define(*block.ops[k].result, {region_, at, k + 1}));
      }
    }
    for (block_ = 0; block_ < region.blocks.size(); ++block_) TRY(block(region.blocks[block_]));
    return {};
  }

  Result<void> define(SsaValueId value, Place place) {
    if (!definitions_.insert(value.value, place)) return broken("duplicate_ssa_definition");
    return {};
  }

  Result<void> block(const BasicBlock& block) {
    for (uint32_t k = 0; k < block.ops.size(); ++k) {
      const Operation& operation = block.ops[k];
      // An operation can't use its own result: operation 2 defines at position 3 and also uses at
      // position 3, and 3 < 3 fails. Operation 3 uses at position 4 and may.
      for (SsaValueId operand : operands_of(module_, operation)) TRY(use(operand, k + 1));
      if (operation.effect_in.has_value() != operation.effect_out.has_value())
        return broken("effect_token_pair_mismatch");
      if (operation.effect_in &&
          !(tokens_.contains(operation.effect_in->value) && tokens_.contains(operation.effect_out->value))) {
        return broken("effect_token_unknown");
      }
      // A guard of mode 1 rejects instead of leaving through an exit, so its `index` isn't looked
      // up.
      if (operation.kind == OperationKind::Guard && operation.mode != 1 && !exits_.contains(operation.index)) {
        return broken("guard_exit_unknown");
      }
    }
    return terminator(block.terminator);
  }

  // A use by the operation k (position k + 1) or by the terminator. In a block that nothing reaches, any other block
  // may define the value.
  Result<void> use(SsaValueId value, uint32_t position) {
    const Place* place = definitions_.find(value.value);
    if (place == nullptr) return broken("use_before_def");
    if (place->region == region_ && place->block == block_) {
      return place->position < position ? Result<void>() : broken("use_before_def");
    }
    if (!dominators_.reaches(block_)) return {};
    // The reason depends on the ids: a value from an earlier region with another id is a
    // cross-region use, one from a region with the same id counts as not dominating. Values of
    // later regions aren't recorded yet and were refused above as undefined.
    if (place->region != region_ && module_.regions[place->region].id != module_.regions[region_].id) {
      return broken("cross_region_ssa_use");
    }
    // The region is compared first, since block positions of another region mean nothing in this
    // region's dominator tree.
    if (place->region != region_ || !dominators_.dominates(place->block, block_)) {
      return broken("ssa_def_does_not_dominate_use");
    }
    return {};
  }

  // In a block that nothing reaches, only the targets count.
  Result<void> terminator(const Terminator& terminator) {
    const bool reached = dominators_.reaches(block_);
    if (reached) {
      if (const Branch* branch = std::get_if<Branch>(&terminator)) TRY(use(branch->condition, end_of_block));
      if (const Switch* choice = std::get_if<Switch>(&terminator)) TRY(use(choice->scrutinee, end_of_block));
      if (const Return* end = std::get_if<Return>(&terminator)) TRY(uses(end->values));
      if (const Suspend* end = std::get_if<Suspend>(&terminator)) TRY(uses(end->values));
    }
    // Starts as success. The visitor can't stop the walk over the edges, so once one has failed
    // the others are skipped and the first reason is kept.
    Result<void> outcome;
    for_each_edge(terminator, [&](const Edge& edge) {
      if (!outcome) return;
      // The lookup can't fail: `region` refused unknown targets before it checked a block.
      const BasicBlock& target = module_.regions[region_].blocks[*blocks_.back().find(edge.target.value)];
      if (target.params.size() != edge.arguments.count) {
        outcome = broken("terminator_arity_mismatch");
      } else if (reached) {
        outcome = uses(edge.arguments);
      }
    });
    return outcome;
  }

  // Returned values and edge arguments are read when control leaves the block, so they count as
  // uses at its end.
  Result<void> uses(OperandRange values) {
    for (SsaValueId value : module_.operands_at(values)) TRY(use(value, end_of_block));
    return {};
  }

  const ExecutionModule& module_;
  IdTable<uint32_t> tokens_;  // to their edges
  IdTable<bool> exits_;
  std::vector<IdTable<uint32_t>> blocks_;  // of each region so far, to their positions in it
  IdTable<Place> definitions_;
  Dominators dominators_;  // of the region at hand
  uint32_t region_ = 0, block_ = 0;
};

}  // namespace

Result<void> verify_module(const ExecutionModule& module) {
  // The structure comes before the fingerprint, so a module with both faults names the broken rule
  // and not the mismatch.
  TRY(Verifier(module).run());
  if (ModuleFingerprint::of_module(module) != module.fingerprint) return broken("fingerprint_mismatch");
  return {};
}

Result<VerifiedModule> VerifiedModule::verify(ExecutionModule module) {
  TRY(verify_module(module));
  return VerifiedModule(std::move(module));
}

// Whatever fingerprint the module brought is overwritten and not compared, so a mismatch can't
// occur here.
Result<VerifiedModule> VerifiedModule::seal(ExecutionModule module) {
  TRY(Verifier(module).run());
  module.fingerprint = ModuleFingerprint::of_module(module);
  return VerifiedModule(std::move(module));
}

}  // namespace morvex_engine::execution::ir
