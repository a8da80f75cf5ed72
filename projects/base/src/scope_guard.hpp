// What is set or opened for the length of a scope and must be undone on every way out, exceptions included.
#pragma once

#include <utility>

// Gives a variable its old value back: Restore keep(depth, depth + 1);
template <class T>
class Restore {
 public:
  explicit Restore(T& variable) : variable_(variable), old_(variable) {}
  template <class U>
  Restore(T& variable, U&& value) : variable_(variable), old_(std::exchange(variable, std::forward<U>(value))) {}
  Restore(const Restore&) = delete;
  Restore& operator=(const Restore&) = delete;
  ~Restore() { variable_ = std::move(old_); }

 private:
  T& variable_;
  T old_;
};

// Calls a function that must not throw: OnExit pop([&] { frames.pop(); });
template <class F>
class OnExit {
 public:
  explicit OnExit(F action) : action_(std::move(action)) {}
  OnExit(const OnExit&) = delete;
  OnExit& operator=(const OnExit&) = delete;
  ~OnExit() { action_(); }

 private:
  F action_;
};
