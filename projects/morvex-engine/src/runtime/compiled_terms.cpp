/*
 * Empties the whole table before an insertion that would pass either limit, so even a program
 * larger than the limit goes in.
 */
#include "morvex-engine/src/runtime/compiled_terms.hpp"

#include <utility>

namespace morvex_engine {

void CompiledTerms::insert(TermId term, std::shared_ptr<const CompiledRequest> program, size_t instructions) {
  if (programs_.size() >= max_programs || instructions_ + instructions > max_instructions) {
    programs_.clear();
    instructions_ = 0;
  }
  programs_.insert_or_assign(term, std::move(program));
  instructions_ += instructions;
}

}  // namespace morvex_engine
