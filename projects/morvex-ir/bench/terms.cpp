// What storing terms costs: new ones against known ones, and many against few.
#include <chrono>
#include <cstdlib>
#include <memory>
#include <new>
#include <vector>

#include "base/src/measure.hpp"
#include "morvex-ir/src/build/builder.hpp"

namespace {

// Raised by the operator new below, so it counts allocations made through it anywhere in the
// program.
size_t allocations = 0;

using namespace morvex_ir;

// Two-argument applications f[i, j] over a thousand symbols, each another one.
class Applications {
 public:
  explicit Applications(uint32_t count) : count_(count) {
    for (uint32_t name = 0; name < 1000; ++name) {
      symbols_.push_back(store_.push(store_.symbols.intern("x" + std::to_string(name))));
    }
  }
  // Returns seconds. A second call on the same object pushes the same terms, which the store then
  // knows already.
  double push_all() {
    const auto start = std::chrono::steady_clock::now();
    for (uint32_t at = 0; at < count_; ++at) {
      // The digits of at in base 1000 choose the arguments: 234'567 gives x234 and x567. The
      // operator changes after each million, when the pairs start over, so no term repeats within
      // a pass.
      keep(store_.push_application(ExtensionOperatorId(at / 1'000'000),
                                   {symbols_[at / 1000 % 1000], symbols_[at % 1000]}));
    }
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  }

 private:
  uint32_t count_;
  TermStore store_;
  std::vector<TermId> symbols_;
};

// Works on its own copy, since nth_element reorders it. Of 7 times it takes the fourth smallest;
// the list must not be empty.
double median(std::vector<double> times) {
  std::ranges::nth_element(times, times.begin() + times.size() / 2);
  return times[times.size() / 2];
}

}  // namespace

void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

int main() {
  std::vector<double> few, first, again;
  size_t allocated = 0;
  for (int round = 0; round < 7; ++round) {
    few.push_back(Applications(100'000).push_all());
    Applications many(1'000'000);
    first.push_back(many.push_all());
    allocations = 0;
    const double time = many.push_all();
    // Read before again.push_back, which may allocate as well.
    allocated += allocations;
    again.push_back(time);
  }
  print_ratio("1,000,000 applications pushed again / pushed first", median(again) / median(first), 0.5);
  print_ratio("allocations while pushing them again", static_cast<double>(allocated), 0);
  // Ten times the terms, so an equal cost for each push would give about 10.
  print_ratio("1,000,000 new applications / 100,000", median(first) / median(few), 30);
}
