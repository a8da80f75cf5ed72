/*
 * Translates between three sets of names: those of MATLAB source, the surface names that stand as
 * heads of calls, and the engine's semantic operators. On the way in, map_matlab_head turns sin
 * into Sin, and push_matlab_call makes an application of the operator found for a surface name, or
 * of an interned extension. On the way out, application_surface_name reads the surface name of a
 * term's head, and head_matlab_name gives the name to print. The name lookups share one set of
 * tables, filled from the constant lists at first use. user_function_head marks names that would
 * clash, and head_matlab_name takes the mark off again.
 */
#include "dialects/zun-dialect-matlab/src/surface.hpp"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "base/src/unicode.hpp"

namespace zun_dialect_matlab {
namespace {

using morvex_ir::ElementaryFunction;
using morvex_ir::SemanticOperator;
using enum SemanticOperator::Kind;

struct FunctionName {
  std::string_view name, surface_name;
};
struct OperatorName {
  std::string_view surface_name;
  SemanticOperator semantic;
};

// clang-format off
constexpr FunctionName typed_and_printed[] = {
    {"sin", "Sin"}, {"diff", "D"}, {"cos", "Cos"}, {"sqrt", "Sqrt"}, {"tan", "Tan"}, {"ones", "Ones"}, {"exp", "Exp"},
    {"size", "Size"}, {"log", "Log"}, {"rank", "MatrixRank"}, {"int", "Integrate"}, {"rref", "RowReduce"},
    {"abs", "Abs"}, {"norm", "Norm"}, {"eye", "Eye"}, {"null", "NullSpace"}, {"det", "Det"}, {"diag", "Diag"},
    {"inv", "Inverse"}, {"cond", "ConditionNumber"}, {"tril", "LowerTriangularize"}, {"dot", "Dot"},
    {"triu", "UpperTriangularize"}, {"sum", "Sum"}, {"kron", "KroneckerProduct"}, {"prod", "Product"},
    {"zeros", "Zeros"}, {"numel", "NumElements"}, {"trace", "Tr"}, {"cross", "Cross"}, {"expm", "MatrixExp"},
    {"length", "Length"}, {"isdiag", "IsDiagonalMatrix"}, {"istril", "IsLowerTriangular"},
    {"istriu", "IsUpperTriangular"}, {"cumsum", "Accumulate"}, {"reshape", "Reshape"}, {"simplify", "Simplify"},
    {"linsolve", "LinearSolve"}, {"factorial", "Factorial"}, {"issymmetric", "IsSymmetricMatrix"},
};
// These don't print back under the typed name: mod becomes Mod, and Mod has no row among the
// printed names, so it stays Mod.
constexpr FunctionName only_typed[] = {
    {"eig", "Eig"}, {"mod", "Mod"}, {"real", "Re"}, {"imag", "Im"}, {"conj", "Conjugate"}, {"angle", "Arg"},
};
// Further heads that print under a name whose typed form may lead elsewhere: Rank and MatrixRank
// both print as rank, but a typed rank gives MatrixRank.
constexpr FunctionName only_printed[] = {
    {"rank", "Rank"}, {"rref", "Rref"}, {"null", "Null"}, {"cond", "Cond"}, {"tril", "Tril"}, {"triu", "Triu"},
    {"kron", "Kron"}, {"expm", "Expm"}, {"numel", "Numel"}, {"trace", "Trace"}, {"isdiag", "IsDiag"},
    {"istril", "IsTril"}, {"istriu", "IsTriu"}, {"-", "Minus"}, {"Inf", "Infinity"},
    {"size", "Dimensions"}, {"det", "Determinant"}, {"issymmetric", "IsSymmetric"}, {"diff", "Differences"},
    {"NaN", "Indeterminate"}, {"eye", "IdentityMatrix"}, {"diag", "DiagonalMatrix"}, {"@", "FunctionHandle"},
    {"reshape", "ReshapeColumnMajor"},
};

// Known besides the surface names of typed functions and of operators: statements, and what lowering has a rule for.
constexpr std::string_view other_call_heads[] = {
    "If", "Set", "For", "Try", "Int", "Part", "Spmd", "Span", "Diff", "plot", "Plot", "Hold", "Rank", "Expm", "Rref",
    "Null", "Cond", "Tril", "Triu", "Kron", "While", "Range", "Trace", "error", "Error", "feval", "floor", "Floor",
    "numel", "Numel", "Branch", "Parfor", "IsDiag", "IsTril", "IsTriu", "Reject", "intmin", "intmax", "strcmp",
    "length", "Recover", "num2str", "reshape", "Mldivide", "integral", "HoldForm", "Function", "linspace", "Linspace",
    "logspace", "Logspace", "Transpose", "Application", "Eigenvalues", "IsSymmetric", "Eigenvectors", "DiagonalMatrix",
    "FunctionHandle", "CompoundExpression", "ConjugateTranspose",
};

// Heads of evaluated terms that aren't known as heads of calls.
constexpr std::string_view other_term_heads[] = {"Cell", "DotLeftDivide", "ReshapeColumnMajor"};
// A dollar sign can't occur in a MATLAB identifier, so a name from source text never ends with
// this by itself.
constexpr std::string_view user_function_mark = "$function";

// Operators that are found by their label.
constexpr SemanticOperator labelled[] = {
    Or, And, Not, Mod, Max, Min, Sum, Eye, Abs, Arg, Less, Ones, Size, Sort, Sqrt, Equal, Power, Range, Zeros, Divide,
    Length, Greater, Product, Unequal, Function, Quotient, Simplify, Subtract, Conjugate, Factorial, LessEqual,
    Accumulate, Determinant, Differences, GreaterEqual, ElementwiseOr, ElementwiseAnd, DiagonalMatrix,
    ElementaryFunction::Exp, ElementaryFunction::Log, ElementaryFunction::Sin, ElementaryFunction::Cos,
    ElementaryFunction::Tan,
};
// Operators whose surface name isn't their label, and further names that find one.
constexpr OperatorName renamed[] = {
    {"Plus", Add}, {"Times", Multiply}, {"Minus", Negate}, {"DotTimes", ElementwiseMultiply},
    {"DotDivide", ElementwiseDivide}, {"DotPower", ElementwisePower}, {"Det", Determinant}, {"angle", Arg},
};
// These only lead from a name to an operator. semantic_to_surface doesn't read them, so max finds
// Max, but Max goes back to its label. A name that should also come back belongs in renamed.
constexpr OperatorName synonyms[] = {
    {"Diag", DiagonalMatrix}, {"max", Max}, {"min", Min}, {"sort", Sort}, {"Re", RealPart}, {"real", RealPart},
    {"Im", ImaginaryPart}, {"imag", ImaginaryPart}, {"conj", Conjugate},
};
// clang-format on

struct Tables {
  std::unordered_map<std::string_view, std::string_view> typed, printed;
  std::unordered_map<std::string_view, SemanticOperator> operators;
  std::unordered_set<std::string_view> call_heads{std::begin(other_call_heads), std::end(other_call_heads)};

  Tables() {
    // A later emplace with a key that is already there changes nothing, so in each map the first
    // list wins. The keys are views, so the constants and the operators' labels must last as long
    // as the tables.
    for (const auto& [name, surface_name] : typed_and_printed) {
      typed.emplace(name, surface_name);
      printed.emplace(surface_name, name);
    }
    for (const auto& [name, surface_name] : only_typed) typed.emplace(name, surface_name);
    for (const auto& [name, surface_name] : only_printed) printed.emplace(surface_name, name);
    for (const SemanticOperator semantic : labelled) operators.emplace(semantic.debug_label(), semantic);
    for (const auto& [surface_name, semantic] : renamed) operators.emplace(surface_name, semantic);
    for (const auto& [surface_name, semantic] : synonyms) operators.emplace(surface_name, semantic);
    // Typed functions add their surface names and operators the names that find them. Names from
    // only_printed aren't added, which is why Rank, for one, is also listed in other_call_heads.
    for (const auto& row : typed) call_heads.insert(row.second);
    for (const auto& row : operators) call_heads.insert(row.first);
  }
};

const Tables& tables() {
  static const Tables tables;
  return tables;
}

std::string_view translate(const std::unordered_map<std::string_view, std::string_view>& names, std::string_view name) {
  const auto row = names.find(name);
  // An unknown name comes back unchanged, as a view of the caller's own text, and must not outlive
  // it. A translated one points into the constant lists.
  return row == names.end() ? name : row->second;
}

}  // namespace

std::string_view map_matlab_head(std::string_view name) { return translate(tables().typed, name); }
bool is_known_call_head(std::string_view surface_name) { return tables().call_heads.contains(surface_name); }

std::string_view head_matlab_name(std::string_view surface_name) {
  // A marked head skips the table and only loses its mark: Sin$function prints as Sin, the user's
  // name, while Sin prints as sin.
  if (!surface_name.ends_with(user_function_mark)) return translate(tables().printed, surface_name);
  return surface_name.substr(0, surface_name.size() - user_function_mark.size());
}

// A head that begins with a small letter is only made from that very name.
std::string user_function_head(std::string_view name) {
  // Plot is a known head with a capital and becomes Plot$function, and so does Cell become
  // Cell$function through the second list. The known plot begins with a small letter and stays as
  // it is. An empty name isn't a known head, so its first character is not read.
  const bool is_taken =
      (is_known_call_head(name) && to_lower(name[0]) != name[0]) || std::ranges::count(other_term_heads, name) > 0;
  return std::string(name).append(is_taken ? user_function_mark : "");
}

std::optional<SemanticOperator> surface_to_semantic(std::string_view surface_name) {
  const auto row = tables().operators.find(surface_name);
  return row == tables().operators.end() ? std::nullopt : std::optional(row->second);
}

std::string_view semantic_to_surface(SemanticOperator semantic) {
  // ApplyHead stands in none of the operator lists, so its surface name is given here.
  if (semantic == ApplyHead) return "Application";
  for (const OperatorName& row : renamed)
    if (row.semantic.byte() == semantic.byte()) return row.surface_name;
  return semantic.debug_label();
}

std::optional<std::string_view> application_surface_name(const morvex_ir::TermContext& session,
                                                         morvex_ir::TermId term) {
  const auto head = session.terms.head(term);
  if (!head) return std::nullopt;
  // An operator's name comes from the lists above. Any other head is an extension and gives the
  // name it has there.
  if (const auto semantic = head->semantic()) return semantic_to_surface(*semantic);
  return session.extensions.name(*head);
}

morvex_ir::TermId push_matlab_call(morvex_ir::TermContext& session, std::string_view surface_name,
                                   morvex_ir::Children arguments) {
  // Operators come first: Plus gives an application of Add, and only a name that finds no operator
  // is interned as an extension.
  if (const auto semantic = surface_to_semantic(surface_name))
    return session.terms.push_application(*semantic, arguments);
  return session.terms.push_application(session.extensions.intern(surface_name), arguments);
}

}  // namespace zun_dialect_matlab
