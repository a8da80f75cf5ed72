// The vocabulary of built-in heads, shared by dialects, compiler, evaluation and renderers.
//
// An operator is one byte. 0 to 15 are the elementary functions, 16 and up everything else, and 138 stays
// free. Its code is what fingerprints and dispatch go by. Labels are not unique: "Sqrt" and "Abs" each name an
// elementary function and an operator of their own, so never look an operator up by its label.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string_view>

#include "morvex-types/src/ids.hpp"

namespace morvex_ir {

using morvex_types::ExtensionOperatorId;

// X(label, byte, code)
// clang-format off
#define MORVEX_ELEMENTARY_FUNCTIONS(X) \
  X(Exp, 0, 101) X(Log, 1, 102) X(Sin, 2, 103) X(Cos, 3, 104) X(Tan, 4, 105) X(Sinh, 5, 106) X(Cosh, 6, 107) \
  X(Tanh, 7, 108) X(ArcSin, 8, 109) X(ArcCos, 9, 110) X(ArcTan, 10, 111) X(Sqrt, 11, 112) X(Abs, 12, 113) \
  X(Sign, 13, 114) X(Gamma, 14, 115) X(Erf, 15, 116)

// Each row needs a byte and a code of its own. The tables in semantic.cpp are sized for bytes up
// to 161 and codes up to 295, and an assertion there counts 161 operators. A new row at byte 162
// with code 296 therefore also needs operator_bytes 163, code_limit 297 and a count of 162.
#define MORVEX_OPERATORS(X) \
  X(Add, 16, 1) X(Subtract, 17, 2) X(Multiply, 18, 3) X(Divide, 19, 4) X(Power, 20, 5) X(Negate, 21, 6) \
  X(ElementwiseMultiply, 22, 7) X(ElementwiseDivide, 23, 8) X(ElementwisePower, 24, 9) X(ElementwiseAnd, 25, 47) \
  X(ElementwiseOr, 26, 48) X(Equal, 27, 10) X(Unequal, 28, 11) X(Identical, 29, 12) X(Unidentical, 30, 274) \
  X(Less, 31, 13) X(Greater, 32, 14) X(LessEqual, 33, 15) X(GreaterEqual, 34, 16) X(Max, 35, 253) X(Min, 36, 254) \
  X(Mod, 37, 255) X(Quotient, 38, 256) X(And, 39, 17) X(Or, 40, 18) X(Not, 41, 19) X(TrueQ, 42, 20) \
  X(EvenQ, 43, 259) X(IntegerQ, 44, 263) X(AtomQ, 45, 264) X(ListQ, 46, 265) X(NumericQ, 47, 266) \
  X(NumberQ, 48, 267) X(PossibleZeroQ, 49, 268) X(StringQ, 50, 269) X(Positive, 51, 270) X(VectorQ, 52, 271) \
  X(MatrixQ, 53, 272) X(BooleanQ, 54, 273) X(Abs, 55, 21) X(Floor, 56, 276) X(Ceiling, 57, 277) X(Round, 58, 278) \
  X(Numerator, 59, 279) X(Denominator, 60, 280) X(Sinc, 61, 281) X(Variables, 62, 282) X(Coefficient, 63, 283) \
  X(Exponent, 64, 284) X(Expand, 65, 285) X(Factor, 66, 286) X(Collect, 67, 287) X(PolynomialGCD, 68, 288) \
  X(Discriminant, 69, 289) X(Resultant, 70, 290) X(PolynomialRemainder, 71, 291) X(IntegerDigits, 72, 257) \
  X(Length, 73, 22) X(First, 74, 23) X(Rest, 75, 24) X(Most, 76, 230) X(Reverse, 77, 231) X(Take, 78, 232) \
  X(Drop, 79, 233) X(Flatten, 80, 234) X(Append, 81, 235) X(Prepend, 82, 236) X(MemberQ, 83, 237) X(Sort, 84, 238) \
  X(DeleteDuplicates, 85, 239) X(Count, 86, 240) X(Partition, 87, 241) X(ConstantArray, 88, 242) X(Union, 89, 243) \
  X(Intersection, 90, 244) X(Accumulate, 91, 245) X(Differences, 92, 246) X(FreeQ, 93, 247) X(Extract, 94, 248) \
  X(PadLeft, 95, 249) X(Riffle, 96, 250) X(Position, 97, 251) X(Nearest, 98, 275) X(Array, 99, 252) \
  X(Select, 100, 260) X(ListConvolve, 101, 261) X(Factorial, 102, 25) X(Sqrt, 103, 26) X(Join, 104, 27) \
  X(Range, 105, 28) X(Apply, 106, 29) X(ApplyHead, 107, 30) X(Size, 108, 31) X(Sum, 109, 32) X(Mean, 110, 292) \
  X(Product, 111, 33) X(Determinant, 112, 34) X(Map, 113, 35) X(MapIndexed, 114, 228) X(MapThread, 115, 229) \
  X(MapAt, 116, 258) X(MapAll, 117, 262) X(Zeros, 118, 36) X(Ones, 119, 37) X(Eye, 120, 38) \
  X(DiagonalMatrix, 121, 49) X(Rule, 122, 39) X(RuleDeferred, 123, 40) X(ReplaceAll, 124, 41) \
  X(CollectMatches, 125, 42) X(Matches, 126, 43) X(Simplify, 127, 44) X(Hold, 128, 45) X(HoldComplete, 129, 220) \
  X(Unevaluated, 130, 221) X(Timing, 131, 222) X(Trace, 132, 223) X(ParallelEvaluate, 133, 224) \
  X(InputForm, 134, 225) X(Cancel, 135, 226) X(Head, 136, 227) X(Function, 137, 46) X(PolyGamma, 139, 200) \
  X(Differentiate, 140, 201) X(Integrate, 141, 202) X(Limit, 142, 203) X(Series, 143, 204) \
  X(LaurentSeries, 144, 205) X(Asymptotic, 145, 206) X(Residue, 146, 207) X(DSolve, 147, 208) \
  X(LaplaceTransform, 148, 209) X(FourierTransform, 149, 210) X(ZTransform, 150, 211) X(Divergence, 151, 212) \
  X(Curl, 152, 213) X(UnitStep, 153, 214) X(MemberOf, 154, 215) X(KroneckerDelta, 155, 216) \
  X(DiscreteDelta, 156, 217) X(Indeterminate, 157, 218) X(RealPart, 158, 219) X(ImaginaryPart, 159, 293) \
  X(Conjugate, 160, 294) X(Arg, 161, 295)
// clang-format on

enum class ElementaryFunction : uint8_t {
// The enumerator's value is the byte, not the code: Sin is 2, though its code is 103.
#define X(label, byte, code) label = byte,
  MORVEX_ELEMENTARY_FUNCTIONS(X)
#undef X
};

// Works like an enumeration: SemanticOperator::Add, and `switch` over a value of it. An elementary function
// converts: SemanticOperator(ElementaryFunction::Sin).
class SemanticOperator {
 public:
  // Sqrt and Abs can occur here as well as in ElementaryFunction because each enumeration has its
  // own scope: Sqrt is 103 here and 11 there. The fixed underlying type lets a Kind also hold the
  // bytes 0 to 15, for which it has no enumerator.
  enum class Kind : uint8_t {
#define X(label, byte, code) label = byte,
    MORVEX_OPERATORS(X)
#undef X
  };
  using enum Kind;

  constexpr SemanticOperator(Kind kind) : byte_(static_cast<uint8_t>(kind)) {}
  constexpr SemanticOperator(ElementaryFunction function) : byte_(static_cast<uint8_t>(function)) {}
  // The byte isn't checked. It must belong to a row of the lists, since discriminant() and
  // debug_label() use it directly as an index into a table of 162 rows.
  static constexpr SemanticOperator from_byte(uint8_t byte) { return SemanticOperator(static_cast<Kind>(byte)); }

  // For an elementary function this is none of the enumerators.
  constexpr operator Kind() const { return static_cast<Kind>(byte_); }
  constexpr uint8_t byte() const { return byte_; }
  // Bytes below 16 are those of the elementary list, so the cast gives a real enumerator: byte 2
  // gives Sin, while Add, byte 16, gives nothing.
  constexpr std::optional<ElementaryFunction> elementary() const {
    if (byte_ >= 16) return std::nullopt;
    return static_cast<ElementaryFunction>(byte_);
  }

  uint32_t discriminant() const;
  // Nothing for a code that no row has, such as 0, 50 or 296. Code 26 gives the operator Sqrt with
  // byte 103, code 112 the elementary one with byte 11.
  static std::optional<SemanticOperator> from_discriminant(uint32_t code);
  std::string_view debug_label() const;

 private:
  uint8_t byte_;
};

// Head of an application: a built-in operator, or a name in the session's ExtensionRegistry.
class ApplicationHead {
 public:
  constexpr ApplicationHead(SemanticOperator semantic) : byte_(semantic.byte()) {}
  // C++ applies at most one user-defined conversion implicitly, so without this constructor and
  // the next a bare SemanticOperator::Add or ElementaryFunction::Sin could not be passed where a
  // head is expected.
  constexpr ApplicationHead(SemanticOperator::Kind kind) : ApplicationHead(SemanticOperator(kind)) {}
  constexpr ApplicationHead(ElementaryFunction function) : ApplicationHead(SemanticOperator(function)) {}
  constexpr ApplicationHead(ExtensionOperatorId extension) : extension_(extension), is_extension_(true) {}

  constexpr std::optional<SemanticOperator> semantic() const {
    if (is_extension_) return std::nullopt;
    return SemanticOperator::from_byte(byte_);
  }
  constexpr std::optional<ExtensionOperatorId> extension() const {
    if (!is_extension_) return std::nullopt;
    return extension_;
  }
  // The flag has to be tested first: an extension head leaves byte_ at 0, which is also the byte
  // of Exp.
  constexpr bool is(SemanticOperator semantic) const { return !is_extension_ && byte_ == semantic.byte(); }
  // Compares all three fields, which works because each constructor leaves the ones it doesn't use
  // at their defaults. Whoever sets an unused field makes equal heads differ.
  friend constexpr bool operator==(const ApplicationHead&, const ApplicationHead&) = default;

 private:
  // Holds a meaning only while is_extension_ is set; otherwise byte_ is the one that counts.
  ExtensionOperatorId extension_;
  uint8_t byte_ = 0;
  bool is_extension_ = false;
};

}  // namespace morvex_ir
