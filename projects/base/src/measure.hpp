// For benchmarks: a median time after a warm-up, and one printed line with a ratio and its bar.
//
//   print_ratio("sum of 10 limbs / GMP", median_time([&] { keep(a + b); }) / median_time(reference), 2.5);
#pragma once

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <string_view>
#include <vector>

// Makes the compiler compute a value that nobody uses.
template <class T>
inline void keep(T&& value) {
  asm volatile("" : : "g"(&value) : "memory");
}

// Seconds of one call in each round, the shortest first. Short calls are repeated within a round until the clock can
// tell.
template <class F>
std::vector<double> sorted_times(F&& call, std::size_t rounds) {
  using Clock = std::chrono::steady_clock;
  const auto time = [&](std::size_t calls) {
    const auto start = Clock::now();
    for (std::size_t i = 0; i < calls; ++i) call();
    return std::chrono::duration<double>(Clock::now() - start).count();
  };
  std::size_t calls = 1;
  while (time(calls) < 1e-3) calls *= 2;  // the warm-up
  std::vector<double> times(rounds);
  for (double& each : times) each = time(calls) / static_cast<double>(calls);
  std::ranges::sort(times);
  return times;
}

template <class F>
double median_time(F&& call, std::size_t rounds = 7) {
  return sorted_times(call, rounds)[rounds / 2];
}
template <class F>
double best_time(F&& call, std::size_t rounds = 5) {
  return sorted_times(call, rounds).front();
}

// The bar is the largest ratio that is good enough.
void print_ratio(std::string_view what, double ratio, double bar);
