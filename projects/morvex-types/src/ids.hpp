// Identifiers into the stores and tables of a session. Each is a number of its own type; none knows its
// store, so only the store that gave it out can resolve it.
#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <iosfwd>
#include <string>

namespace morvex_types {

template <class Name>
struct Id {
  std::uint32_t value = 0;

  constexpr Id() = default;
  constexpr explicit Id(std::uint32_t number) : value(number) {}
  friend constexpr auto operator<=>(Id, Id) = default;
};

// "TermId(7)"
template <class Name>
std::string to_string(Id<Name> id) {
  return std::string(Name::text) + "(" + std::to_string(id.value) + ")";
}

template <class Name, class Traits>
std::basic_ostream<char, Traits>& operator<<(std::basic_ostream<char, Traits>& out, Id<Name> id) {
  return out << to_string(id);
}

#define MORVEX_ID(Type)                        \
  struct Type##Name {                          \
    static constexpr const char* text = #Type; \
  };                                           \
  using Type = Id<Type##Name>

MORVEX_ID(TermId);
MORVEX_ID(SymbolId);
MORVEX_ID(ValueId);
MORVEX_ID(ResultId);
MORVEX_ID(ExtensionOperatorId);

MORVEX_ID(FieldId);
MORVEX_ID(FieldPresentationId);
MORVEX_ID(ExtensionId);
MORVEX_ID(AutomorphismId);
MORVEX_ID(GroupId);
MORVEX_ID(GroupPresentationId);
MORVEX_ID(SubgroupId);
MORVEX_ID(AlgebraMapId);
MORVEX_ID(RingId);
MORVEX_ID(CoefficientRingId);

// A matrix in the session's matrix store.
struct MatrixRef {
  std::uint64_t value = 0;

  constexpr MatrixRef() = default;
  constexpr explicit MatrixRef(std::uint64_t index) : value(index) {}
  friend constexpr auto operator<=>(MatrixRef, MatrixRef) = default;
};

// A term together with the store and the generation that it belongs to; the store checks both.
struct TermRef {
  std::uint64_t store = 0;
  TermId term;
  std::uint32_t generation = 0;

  friend constexpr bool operator==(const TermRef&, const TermRef&) = default;
};

// Two positions in the source text.
struct SourceSpan {
  std::uint32_t start = 0, end = 0;

  friend constexpr bool operator==(SourceSpan, SourceSpan) = default;
};

}  // namespace morvex_types

template <class Name>
struct std::hash<morvex_types::Id<Name>> {
  std::size_t operator()(morvex_types::Id<Name> id) const { return id.value; }
};

template <>
struct std::hash<morvex_types::MatrixRef> {
  std::size_t operator()(morvex_types::MatrixRef matrix) const { return matrix.value; }
};
