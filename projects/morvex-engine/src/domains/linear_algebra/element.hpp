// What algorithms need to know about each kind of entry. `T()` is the zero of every kind.
#pragma once

#include <type_traits>
#include <utility>

#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"
#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace morvex_engine::linear_algebra {

// Calls `function` with std::type_identity of the entries of such a matrix.
template <class F>
decltype(auto) with_element(ElementParentKind parent, F&& function) {
  switch (parent) {
    case ElementParentKind::Integers:
      return function(std::type_identity<Integer>());
    case ElementParentKind::Rationals:
      return function(std::type_identity<Rational>());
    case ElementParentKind::MachineReal:
      return function(std::type_identity<double>());
    case ElementParentKind::ComplexExact:
      return function(std::type_identity<ExactComplex>());
  }
  std::unreachable();
}

// Whether every `From` is a `To`. Exact kinds widen; machine numbers stand apart.
template <class From, class To>
concept WidensTo = std::same_as<From, To> ||(!std::same_as<From, double> && !std::same_as<To, double> &&
                                             !std::same_as<To, Integer> && !std::same_as<From, ExactComplex>);

// A copy as an entry of a wider kind.
template <MatrixElement To, MatrixElement From>
requires WidensTo<From, To> To widened(const From& entry) {
  if constexpr (std::same_as<From, double>) {
    return entry;
  } else if constexpr (std::same_as<To, ExactComplex> && !std::same_as<From, ExactComplex>) {
    return {entry.clone(), Rational()};
  } else {
    return entry.clone();
  }
}
template <MatrixElement T>
T copy(const T& entry) {
  return widened<T>(entry);
}

inline bool is_zero(double entry) { return entry == 0; }
inline bool is_zero(const Integer& entry) { return entry.is_zero(); }
inline bool is_zero(const Rational& entry) { return entry.is_zero(); }
inline bool is_zero(const ExactComplex& entry) { return entry.re.is_zero() && entry.im.is_zero(); }

template <class Outcome>
struct EntryOf : std::type_identity<Outcome> {};
template <class T>
struct EntryOf<Result<T>> : std::type_identity<T> {};

// The matrix whose entries a function of row and column gives, row by row. The first failure of `entry` ends it.
template <class F>
Result<MatrixValue> generate(MatrixShape shape, F&& entry) {
  using Outcome = std::invoke_result_t<F, uint64_t, uint64_t>;
  std::vector<typename EntryOf<Outcome>::type> values;
  values.reserve(TRY(element_count(shape.rows, shape.cols)));
  for (uint64_t row = 0; row < shape.rows; ++row) {
    for (uint64_t col = 0; col < shape.cols; ++col) {
      if constexpr (MatrixElement<Outcome>) {
        values.push_back(entry(row, col));
      } else {
        values.push_back(TRY(entry(row, col)));
      }
    }
  }
  return MatrixValue::from_row_major(shape.rows, shape.cols, std::move(values));
}

// `operation` on the entries in the same places of two matrices, which must have the same kind and shape.
template <class F>
Result<MatrixValue> entry_by_entry(const MatrixValue& lhs, const MatrixValue& rhs, F&& operation) {
  TRY(require_same_element_parent(lhs, rhs));
  const MatrixShape shape = TRY(MatrixShape::hadamard(lhs.shape(), rhs.shape()));
  return lhs.visit([&]<class T>(const StridedView<T>& left) {
    const StridedView<T> right = rhs.view<T>();
    return generate(shape, [&](uint64_t row, uint64_t col) { return operation(left(row, col), right(row, col)); });
  });
}

// The failure whose only detail is its reason.
inline Diagnostic refusal(DiagnosticCode code, std::string_view reason) {
  return Diagnostic(code).detail("reason", reason);
}

}  // namespace morvex_engine::linear_algebra
