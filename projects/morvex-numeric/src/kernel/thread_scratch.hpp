// Working memory for code that has no context: the thread's own, kept from call to call, or fresh memory while an
// outer call on the same thread has it. Memory of very large operations goes back to the system at once.
#pragma once

#include "morvex-numeric/src/kernel/buffers.hpp"

namespace morvex_numeric {

class ThreadScratch {
 public:
  ThreadScratch();
  ~ThreadScratch();
  ThreadScratch(const ThreadScratch&) = delete;
  ThreadScratch& operator=(const ThreadScratch&) = delete;

  Limb* take(std::size_t n) { return workspace_->take(n); }
  operator ScratchWorkspace&() { return *workspace_; }

 private:
  ScratchWorkspace* workspace_;
  ScratchWorkspace fresh_;
};

}  // namespace morvex_numeric
