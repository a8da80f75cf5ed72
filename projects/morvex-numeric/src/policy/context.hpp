// NumericContext: what a computation with long numbers needs besides its operands: the heap for its results, a limb
// budget, a cancellation flag, limb buffers, the kernels, and which algorithms may be chosen.
//
// Made per operation, which costs a few instructions: `portable_default` allocates nothing. The buffers come from the
// thread's spare set at the first kernel call and go back when the context ends; two live contexts never share any.
// A context belongs to the thread that made it.
#pragma once

#include <cstdint>
#include <exception>
#include <memory>
#include <optional>
#include <string_view>
#include <utility>

#include "morvex-gc/src/heap/state.hpp"
#include "morvex-numeric/src/kernel/kernels.hpp"
#include "morvex-types/src/result.hpp"

namespace morvex_numeric {

struct NumericPolicy {
  bool reuse_output_buffers = true;  // kernels write into the context's buffers; otherwise into fresh ones
  bool allow_karatsuba = true;
  bool allow_toom3 = true;
  bool allow_burnikel_ziegler = true;
  bool allow_half_gcd = true;
  bool x86_64_adx = false;  // either of these two installs the x86-64 kernels
  bool x86_64_bmi2 = false;
};

struct KernelBuffers {
  LimbBuffer output;
  LimbBuffer remainder;
  ScratchWorkspace scratch;
};

class NumericContext {
 public:
  static NumericContext assemble(const NumericPolicy& policy, LimbBudget max_limbs, morvex_gc::HeapHandle heap) {
    return {policy, max_limbs, std::move(heap)};
  }
  // Default policy, no budget, the thread's default heap.
  static NumericContext portable_default() { return {{}, {}, morvex_gc::GcHeap::shared_default()}; }

  NumericContext(NumericContext&& other) noexcept = default;
  ~NumericContext() {
    if (buffers_) give_back();
  }

  NumericPolicy policy;
  LimbBudget max_limbs;  // none: unbounded
  bool cancel = false;   // set: every operation that is given this context refuses
  const LimbKernels* kernels;
  morvex_gc::HeapHandle heap;  // receives every long result

  std::string_view kernel_name() const { return kernels->name; }
  LimbBuffer& output_buffer() { return buffers().output; }
  LimbBuffer& remainder_buffer() { return buffers().remainder; }
  ScratchWorkspace& scratch() { return buffers().scratch; }

 private:
  NumericContext(const NumericPolicy& policy, LimbBudget max_limbs, morvex_gc::HeapHandle heap)
      : policy(policy),
        max_limbs(max_limbs),
        kernels(policy.x86_64_adx || policy.x86_64_bmi2 ? &x86_64_adx_kernels : &portable_kernels),
        heap(std::move(heap)) {}

  KernelBuffers& buffers() { return buffers_ ? *buffers_ : take_buffers(); }
  KernelBuffers& take_buffers();
  void give_back() noexcept;

  std::unique_ptr<KernelBuffers> buffers_;
};

// Thrown where a number can't be made because its heap is full and the function has no other way to say so. Caught
// where a request enters the engine from outside, never in between.
class HeapExhausted : public std::exception {
 public:
  explicit HeapExhausted(morvex_types::Diagnostic diagnostic) : diagnostic(std::move(diagnostic)) {}
  const char* what() const noexcept override { return "heap exhausted"; }

  morvex_types::Diagnostic diagnostic;
};

// The value of an outcome that only a full heap can spoil; throws HeapExhausted then.
template <class T>
T value_or_exhausted(morvex_types::Result<T> outcome) {
  if (!outcome) throw HeapExhausted(std::move(outcome).error());
  if constexpr (!std::is_void_v<T>) return *std::move(outcome);
}

}  // namespace morvex_numeric
