#include "morvex-engine/src/runtime/compiled_terms.hpp"

#include <utility>

namespace morvex_engine {

void CompiledTerms::insert(TermId term, std::shared_ptr<const CompiledRequest> program, size_t instructions) {
  if (programs_.size() >= max_programs || instructions_ + instructions > max_instructions) {
    programs_.clear();
    instructions_ = 0;
  }
  if (programs_.try_emplace(term, std::move(program)).second) instructions_ += instructions;
}

}  // namespace morvex_engine
