// CompiledTerms: the programs of terms that were evaluated. A term never changes, and names are read when a program
// runs, so a program stays right for good. The table is emptied when it has grown large; whoever runs a program holds
// it.
#pragma once

#include <memory>
#include <unordered_map>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

struct CompiledRequest;

class CompiledTerms {
 public:
  std::shared_ptr<const CompiledRequest> find(TermId term) const {
    const auto entry = programs_.find(term);
    return entry == programs_.end() ? nullptr : entry->second;
  }
  void insert(TermId term, std::shared_ptr<const CompiledRequest> program, size_t instructions);

 private:
  static constexpr size_t max_programs = 4096;
  static constexpr size_t max_instructions = 1'000'000;

  std::unordered_map<TermId, std::shared_ptr<const CompiledRequest>> programs_;
  size_t instructions_ = 0;
};

}  // namespace morvex_engine
