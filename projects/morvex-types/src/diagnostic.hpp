// The engine's record of a failure or a warning: a fixed code and two ordered maps of named values.
// There is no free text; what people read is made from the parts:
//
//   MORVEX_INVALID_INDEX args={index=-1, length=3} details={component=TermStore, reason=term_out_of_range}
//
// By convention `args` are the operands of what failed, `details` say where and why ("component" or
// "domain", "operation" or "reason", then more). Built in one expression where the failure is seen:
//
//   return Diagnostic(DiagnosticCode::InvalidIndex).arg("index", index).detail("component", "TermStore");
#pragma once

#include <cstdint>
#include <functional>
#include <iosfwd>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "morvex-types/src/ids.hpp"

namespace morvex_types {

// Numbered from 0 in this order; 0 to 73 are in fingerprints and stored results.
#define MORVEX_DIAGNOSTIC_CODES(X)                                         \
  X(InvalidNumber, "MORVEX_INVALID_NUMBER")                                \
  X(DomainError, "MORVEX_DOMAIN_ERROR")                                    \
  X(DivideByZero, "MORVEX_DIVIDE_BY_ZERO")                                 \
  X(TypeMismatch, "MORVEX_TYPE_MISMATCH")                                  \
  X(ShapeMismatch, "MORVEX_SHAPE_MISMATCH")                                \
  X(UnboundSymbol, "MORVEX_UNBOUND_SYMBOL")                                \
  X(UnknownOperator, "MORVEX_UNKNOWN_OPERATOR")                            \
  X(UnsupportedOperation, "MORVEX_UNSUPPORTED_OPERATION")                  \
  X(InvalidIndex, "MORVEX_INVALID_INDEX")                                  \
  X(NonBooleanCondition, "MORVEX_NON_BOOLEAN_CONDITION")                   \
  X(PrecisionLoss, "MORVEX_PRECISION_LOSS")                                \
  X(AssignmentError, "MORVEX_ASSIGNMENT_ERROR")                            \
  X(NonConvergent, "MORVEX_NON_CONVERGENT")                                \
  X(PromotionFailed, "MORVEX_PROMOTION_FAILED")                            \
  X(ExponentOutOfRange, "MORVEX_EXPONENT_OUT_OF_RANGE")                    \
  X(CalculusUndefined, "MORVEX_CALCULUS_UNDEFINED")                        \
  X(DerivativeNotExist, "MORVEX_DERIVATIVE_NOT_EXIST")                     \
  X(LimitDoesNotExist, "MORVEX_LIMIT_DOES_NOT_EXIST")                      \
  X(LimitOscillatory, "MORVEX_LIMIT_OSCILLATORY")                          \
  X(IntegralDivergent, "MORVEX_INTEGRAL_DIVERGENT")                        \
  X(IntegralNotElementary, "MORVEX_INTEGRAL_NOT_ELEMENTARY")               \
  X(IntegrationDomainInvalid, "MORVEX_INTEGRATION_DOMAIN_INVALID")         \
  X(BranchAmbiguous, "MORVEX_BRANCH_AMBIGUOUS")                            \
  X(AssumptionUnresolved, "MORVEX_ASSUMPTION_UNRESOLVED")                  \
  X(SeriesOrderLimit, "MORVEX_SERIES_ORDER_LIMIT")                         \
  X(SeriesRemainderUnknown, "MORVEX_SERIES_REMAINDER_UNKNOWN")             \
  X(OdeUnsupported, "MORVEX_ODE_UNSUPPORTED")                              \
  X(OdeSolutionUnverified, "MORVEX_ODE_SOLUTION_UNVERIFIED")               \
  X(TransformRocUnknown, "MORVEX_TRANSFORM_ROC_UNKNOWN")                   \
  X(NumericNotCertified, "MORVEX_NUMERIC_NOT_CERTIFIED")                   \
  X(CalculusResourceLimit, "MORVEX_CALCULUS_RESOURCE_LIMIT")               \
  X(DomainMismatch, "MORVEX_DOMAIN_MISMATCH")                              \
  X(FactorIncomplete, "MORVEX_FACTOR_INCOMPLETE")                          \
  X(PrimeTestInconclusive, "MORVEX_PRIME_TEST_INCONCLUSIVE")               \
  X(ModulusInvalid, "MORVEX_MODULUS_INVALID")                              \
  X(ModularInverseMissing, "MORVEX_MODULAR_INVERSE_MISSING")               \
  X(CongruenceInconsistent, "MORVEX_CONGRUENCE_INCONSISTENT")              \
  X(PolynomialNonFieldDivision, "MORVEX_POLYNOMIAL_NON_FIELD_DIVISION")    \
  X(PolynomialDivisionByZero, "MORVEX_POLYNOMIAL_DIVISION_BY_ZERO")        \
  X(PolynomialVariableMismatch, "MORVEX_POLYNOMIAL_VARIABLE_MISMATCH")     \
  X(PolynomialOrderInvalid, "MORVEX_POLYNOMIAL_ORDER_INVALID")             \
  X(PolynomialTooLarge, "MORVEX_POLYNOMIAL_TOO_LARGE")                     \
  X(PolynomialDegreeOverflow, "MORVEX_POLYNOMIAL_DEGREE_OVERFLOW")         \
  X(GroebnerResourceLimit, "MORVEX_GROEBNER_RESOURCE_LIMIT")               \
  X(GroebnerIncomplete, "MORVEX_GROEBNER_INCOMPLETE")                      \
  X(GroebnerVerificationFailed, "MORVEX_GROEBNER_VERIFICATION_FAILED")     \
  X(GroupMismatch, "MORVEX_GROUP_MISMATCH")                                \
  X(GroupElementInvalid, "MORVEX_GROUP_ELEMENT_INVALID")                   \
  X(GroupNotFinite, "MORVEX_GROUP_NOT_FINITE")                             \
  X(GroupNotNormal, "MORVEX_GROUP_NOT_NORMAL")                             \
  X(GroupOrderUnknown, "MORVEX_GROUP_ORDER_UNKNOWN")                       \
  X(GroupIsomorphismInconclusive, "MORVEX_GROUP_ISOMORPHISM_INCONCLUSIVE") \
  X(PermutationInvalid, "MORVEX_PERMUTATION_INVALID")                      \
  X(FieldMismatch, "MORVEX_FIELD_MISMATCH")                                \
  X(FieldElementInvalid, "MORVEX_FIELD_ELEMENT_INVALID")                   \
  X(FieldModulusReducible, "MORVEX_FIELD_MODULUS_REDUCIBLE")               \
  X(FieldExtensionInvalid, "MORVEX_FIELD_EXTENSION_INVALID")               \
  X(ExtensionNotSeparable, "MORVEX_EXTENSION_NOT_SEPARABLE")               \
  X(ExtensionNotNormal, "MORVEX_EXTENSION_NOT_NORMAL")                     \
  X(GaloisGroupIncomplete, "MORVEX_GALOIS_GROUP_INCOMPLETE")               \
  X(GaloisResourceLimit, "MORVEX_GALOIS_RESOURCE_LIMIT")                   \
  X(AutomorphismInvalid, "MORVEX_AUTOMORPHISM_INVALID")                    \
  X(FixedFieldUnavailable, "MORVEX_FIXED_FIELD_UNAVAILABLE")               \
  X(NumericDomainMismatch, "MORVEX_NUMERIC_DOMAIN_MISMATCH")               \
  X(NumericPromotionFailed, "MORVEX_NUMERIC_PROMOTION_FAILED")             \
  X(NumericPrecisionLoss, "MORVEX_NUMERIC_PRECISION_LOSS")                 \
  X(NumericBackendUnavailable, "MORVEX_NUMERIC_BACKEND_UNAVAILABLE")       \
  X(NumericConversionForbidden, "MORVEX_NUMERIC_CONVERSION_FORBIDDEN")     \
  X(NumericResourceLimit, "MORVEX_NUMERIC_RESOURCE_LIMIT")                 \
  X(NumericCancelled, "MORVEX_NUMERIC_CANCELLED")                          \
  X(NumericDivisionByZero, "MORVEX_NUMERIC_DIVISION_BY_ZERO")              \
  X(SamplingDomainInvalid, "MORVEX_SAMPLING_DOMAIN_INVALID")               \
  X(SamplingResourceLimit, "MORVEX_SAMPLING_RESOURCE_LIMIT")               \
  X(SamplingCancelled, "MORVEX_SAMPLING_CANCELLED")

// One byte holds up to 256 codes. The numbers follow from the list alone: InvalidNumber is 0,
// DomainError 1. A code inserted between these two would push DomainError to 2 and shift all
// behind it, so stored numbers would change their meaning; at the end of the list it shifts none.
enum class DiagnosticCode : std::uint8_t {
// This use of the list keeps the names and drops the texts; diagnostic.cpp does the reverse. X is
// undefined again after each use so that the next one can give it another meaning.
#define X(name, text) name,
  MORVEX_DIAGNOSTIC_CODES(X)
#undef X
};

// The number serves as an index without a check, so the code must be one of the enumerators.
std::string_view as_str(DiagnosticCode code);

// Part of equality but not of the text: a warning reads the same as an error with the same code
// and maps.
enum class Severity : std::uint8_t { Error, Warning };

// A flag, a signed number, an unsigned number or a text; 1 and 1u are different values.
class DiagnosticValue {
 public:
  // These constructors are implicit, so that `arg` and `detail` take plain texts, flags and
  // numbers.
  DiagnosticValue(std::string text) : value_(std::move(text)) {}
  DiagnosticValue(std::string_view text) : value_(std::string(text)) {}
  // A literal needs this one: by way of std::string it would take two user-defined conversions in
  // a row, which C++ doesn't do for an argument. The pointer must not be null.
  DiagnosticValue(const char* text) : value_(std::string(text)) {}
  // Takes exactly bool. An ordinary bool parameter would also accept pointers by standard
  // conversion and turn them into flags.
  template <class T>
  requires std::is_same_v<T, bool> DiagnosticValue(T flag) : value_(flag) {}
  // Widens by signedness: an int of -1 becomes a std::int64_t, a std::size_t of 3 a std::uint64_t.
  // The same number from a short and from a long is thus the same value. A char is refused, as it
  // could be meant as a number or as a text.
  template <class T>
  requires(std::is_integral_v<T> && !std::is_same_v<T, bool> && !std::is_same_v<T, char>) DiagnosticValue(T number)
      : value_(static_cast<std::conditional_t<std::is_signed_v<T>, std::int64_t, std::uint64_t>>(number)) {}

  // Whoever reads a number must ask for the widened type; an int put in isn't found as int.
  const std::variant<bool, std::int64_t, std::uint64_t, std::string>& value() const { return value_; }
  // Different values can give the same text: 1 and 1u both read 1, and the flag true reads like
  // the text "true".
  std::string to_string() const;
  // Compares the held type first and then the content.
  bool operator==(const DiagnosticValue&) const = default;

 private:
  std::variant<bool, std::int64_t, std::uint64_t, std::string> value_;
};

using DiagnosticMap = std::map<std::string, DiagnosticValue, std::less<>>;

// Segments are compared in order. In a diagnostic an empty path still differs from no path at all.
struct DiagnosticPath {
  std::vector<std::string> segments;
  bool operator==(const DiagnosticPath&) const = default;
};

// One pointer wide, so that a result stays small; copied by content. What was moved from can only be
// assigned or destroyed.
class [[nodiscard]] Diagnostic {
 public:
  // Allocates the record; maps, span and path start empty and are filled by the chained calls.
  // Explicit, so that a bare code doesn't turn into a diagnostic unasked.
  explicit Diagnostic(DiagnosticCode code, Severity severity = Severity::Error);
  Diagnostic(const Diagnostic& other);
  // Leaves null behind, which the destructor skips. Being noexcept, it lets a std::vector move its
  // elements when it grows instead of copying each record.
  Diagnostic(Diagnostic&& other) noexcept : record_(std::exchange(other.record_, nullptr)) {}
  // Serves for copy and move assignment alike, since the argument is made by the matching
  // constructor. A copy that throws does so before the swap and leaves the target as it was. The
  // old record goes away with `other`, and assigning a diagnostic to itself keeps its content.
  Diagnostic& operator=(Diagnostic other) noexcept {
    std::swap(record_, other.record_);
    return *this;
  }
  ~Diagnostic() {
    // The test is inline, so destroying a moved-from diagnostic costs no call.
    if (record_) destroy();
  }

  // A key that is there already takes the new value.
  Diagnostic arg(std::string_view key, DiagnosticValue value) &&;
  // The setters work on temporaries; a named diagnostic has to be moved and assigned back, as in d
  // = std::move(d).detail(key, value). The same key may stand in both maps without conflict.
  Diagnostic detail(std::string_view key, DiagnosticValue value) &&;
  // A second call replaces the span given before; `along` does the same with the path.
  Diagnostic at(SourceSpan span) &&;
  Diagnostic along(DiagnosticPath path) &&;

  // The accessors read the record without a check, so they must not be called on a moved-from
  // diagnostic.
  DiagnosticCode code() const;
  Severity severity() const;
  // The references lead into the record. They survive a move of the diagnostic, because the record
  // stays where it is, but not its destruction or the assignment of another.
  const DiagnosticMap& args() const;
  const DiagnosticMap& details() const;
  // Both count in equality and are never rendered.
  const std::optional<SourceSpan>& span() const;
  const std::optional<DiagnosticPath>& path() const;

  // A map without entries is left out together with its name, so a diagnostic without values reads
  // as its code alone.
  std::string to_string() const;
  // Compares what the records hold and not their addresses, so a copy equals its original.
  friend bool operator==(const Diagnostic& left, const Diagnostic& right);

 private:
  // Only declared here, so its fields can change without touching the users of this header.
  struct Record;
  void destroy();

  // Owned by this object alone. Null after a move, or in a copy of something moved from.
  Record* record_;
};

// Writes the same text as `to_string`, without a line end.
std::ostream& operator<<(std::ostream& out, const Diagnostic& diagnostic);

}  // namespace morvex_types
