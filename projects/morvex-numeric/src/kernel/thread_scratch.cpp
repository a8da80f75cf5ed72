/*
 * Lends out one workspace per thread, guarded by a busy flag that the constructor sets and the
 * destructor clears.
 */
#include "morvex-numeric/src/kernel/thread_scratch.hpp"

namespace morvex_numeric {

namespace {

constexpr std::size_t largest_kept_scratch = 1'000'000;

struct ThreadWorkspace {
  ScratchWorkspace workspace;
  bool busy = false;
};
thread_local ThreadWorkspace thread_workspace;

}  // namespace

ThreadScratch::ThreadScratch() {
  ThreadWorkspace& own = thread_workspace;
  workspace_ = own.busy ? &fresh_ : &own.workspace;
  own.busy = true;
}

ThreadScratch::~ThreadScratch() {
  // The flag belongs to the object that holds the thread's workspace, so others leave it set.
  if (workspace_ == &fresh_) return;
  if (workspace_->capacity() > largest_kept_scratch) workspace_->free();
  thread_workspace.busy = false;
}

}  // namespace morvex_numeric
