#include "morvex-numeric/src/policy/context.hpp"

#include <array>

namespace morvex_numeric {
namespace {

constexpr std::size_t largest_kept_buffer = 1'000'000;  // limbs

// Buffers of contexts that have ended, for the next ones. Calls nest a few contexts deep.
struct SpareBuffers {
  std::array<std::unique_ptr<KernelBuffers>, 4> sets;
  std::size_t count = 0;
};
thread_local SpareBuffers spare_buffers;

}  // namespace

KernelBuffers& NumericContext::take_buffers() {
  SpareBuffers& spare = spare_buffers;
  buffers_ = spare.count > 0 ? std::move(spare.sets[--spare.count]) : std::make_unique<KernelBuffers>();
  buffers_->output.reset_to_zero();
  buffers_->remainder.reset_to_zero();
  return *buffers_;
}

void NumericContext::give_back() noexcept {
  SpareBuffers& spare = spare_buffers;
  const std::size_t kept = buffers_->output.capacity() + buffers_->remainder.capacity() + buffers_->scratch.capacity();
  if (spare.count < spare.sets.size() && kept <= largest_kept_buffer) spare.sets[spare.count++] = std::move(buffers_);
}

}  // namespace morvex_numeric
