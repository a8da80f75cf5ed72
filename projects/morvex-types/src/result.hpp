// Result<T>: a value or the Diagnostic that says why there is none. It is a std::expected that can't be
// dropped unnoticed, and a Diagnostic can be returned as it stands.
#pragma once

#include <concepts>
#include <expected>
#include <type_traits>
#include <utility>

#include "base/src/try.hpp"
#include "morvex-types/src/diagnostic.hpp"

namespace morvex_types {

template <class T>
class [[nodiscard]] Result : public std::expected<T, Diagnostic> {
  using Base = std::expected<T, Diagnostic>;

 public:
  using value_type = T;

  Result() = default;
  Result(Diagnostic failure) : Base(std::unexpect, std::move(failure)) {}
  Result(std::unexpected<Diagnostic> failure) : Base(std::move(failure)) {}
  Result(Base outcome) : Base(std::move(outcome)) {}
  template <class U = T>
  requires(std::is_constructible_v<T, U>&& std::is_convertible_v<U, T> &&
           !std::derived_from<std::remove_cvref_t<U>, Base> && !std::is_same_v<std::remove_cvref_t<U>, Diagnostic>)
      Result(U&& value)
      : Base(std::in_place, std::forward<U>(value)) {}

  template <std::same_as<Result> R>
  friend bool operator==(const R& left, const R& right) {
    return static_cast<const Base&>(left) == static_cast<const Base&>(right);
  }
};

template <>
class [[nodiscard]] Result<void> : public std::expected<void, Diagnostic> {
  using Base = std::expected<void, Diagnostic>;

 public:
  Result() = default;
  Result(Diagnostic failure) : Base(std::unexpect, std::move(failure)) {}
  Result(std::unexpected<Diagnostic> failure) : Base(std::move(failure)) {}
  Result(Base outcome) : Base(std::move(outcome)) {}

  template <std::same_as<Result> R>
  friend bool operator==(const R& left, const R& right) {
    return static_cast<const Base&>(left) == static_cast<const Base&>(right);
  }
};

}  // namespace morvex_types
