/*
 * Works out what a term tells about its value: whether it is opaque, and whether a name, list,
 * pattern, slot or user call is inside it. A table gives each operator a role, and TraitFinder
 * joins the role with the traits of the operands, parts before wholes, into one word of bits per
 * term. The words live in the session, one vector for each surface mode, and a finder is a
 * short-lived view of them. Words that depend on the user's rules are dropped when a new finder
 * sees another rules revision. The functions at the end ask for bits or look at a term directly.
 */
#include "morvex-engine/src/terms/containers.hpp"

#include <algorithm>
#include <array>
#include <string_view>
#include <vector>

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/patterns.hpp"
#include "morvex-engine/src/terms/positions.hpp"
#include "morvex-ir/src/budget.hpp"

namespace morvex_engine {
namespace {

// What it means when an operator is still there after evaluation.
enum class Role : uint8_t {
  Form,        // it is what it seems to be: Rule, Hold
  Calculus,    // of a number it is a number, but its operands aren't the parts of that: Integrate[f[x], x]
  Arithmetic,  // of exact operands it is the value: 1 + Sqrt[2]
  Numeric,     // it waits for a name to get its value: Floor[x]
  Open,        // its value isn't known
  OpenList,    // nor is it here, but it is a list
};

// By the operator's byte.
constexpr auto roles = [] {
  using enum SemanticOperator::Kind;
  // Zero is Form, so an operator that no line below names counts as what it seems to be. A new
  // operator that can stay behind uncomputed has to be listed, or it won't be taken for opaque.
  std::array<Role, 256> table{};
  const auto give = [&](Role role, std::initializer_list<SemanticOperator> operators) {
    for (SemanticOperator operation : operators) table[operation.byte()] = role;
  };
  // This has to come before the calls of `give`: two of the elementary functions, Abs and Sign,
  // are overwritten with Numeric there.
  std::fill_n(table.begin(), SemanticOperator(Add).byte(), Role::Arithmetic);  // the elementary functions
  give(Role::Arithmetic, {Add, Subtract, Multiply, Divide, Power, Negate, Sqrt, Sinc, PolyGamma});

  give(Role::Calculus, {Differentiate, Integrate, Limit, Series, LaurentSeries, Asymptotic, Residue, Divergence});
  give(Role::Calculus, {LaplaceTransform, FourierTransform, ZTransform});

  give(Role::Numeric, {Abs, ElementaryFunction::Abs, ElementaryFunction::Sign, Floor, Ceiling, Round, Factorial});
  give(Role::Numeric, {Numerator, Denominator, RealPart, ImaginaryPart, Conjugate, Arg, Max, Min, Mod, Quotient});
  give(Role::Numeric, {UnitStep, KroneckerDelta, DiscreteDelta, And, Or, Not, TrueQ});
  give(Role::Numeric, {Equal, Unequal, Identical, Unidentical, Less, Greater, LessEqual, GreaterEqual});

  give(Role::Open, {Length, First, Rest, Most, Reverse, Flatten, Head, Join, Append, Prepend, Take, Drop, Extract});
  give(Role::Open, {Apply, ApplyHead, Map, MapIndexed, MapThread, MapAt, MapAll, ReplaceAll, CollectMatches, Matches});
  give(Role::Open, {Riffle, PadLeft, Partition, MemberQ, FreeQ, Count, Position, Select, Nearest, Sort});
  give(Role::Open, {DeleteDuplicates, Union, Intersection, Accumulate, Differences, ListConvolve});
  give(Role::Open, {Sum, Product, Mean, Determinant, Curl, DSolve, Timing, Trace});
  give(Role::Open, {ElementwiseMultiply, ElementwiseDivide, ElementwisePower, ElementwiseAnd, ElementwiseOr});
  give(Role::Open, {EvenQ, IntegerQ, AtomQ, ListQ, NumericQ, NumberQ, PossibleZeroQ, StringQ, Positive});
  give(Role::Open, {VectorQ, MatrixQ, BooleanQ, MemberOf});
  give(Role::Open, {Cancel, Expand, Factor, Simplify, Collect, Exponent, Coefficient, Discriminant});
  give(Role::Open, {PolynomialGCD, Resultant, PolynomialRemainder});

  give(Role::OpenList, {Range, Array, Size, IntegerDigits, Zeros, Ones, Eye, DiagonalMatrix, ConstantArray, Variables});
  return table;
}();

constexpr std::string_view pattern_heads[] = {
    "Blank",     "BlankSequence", "BlankNullSequence", "Pattern",      "Optional",    "Alternatives", "PatternTest",
    "Condition", "Except",        "Repeated",          "RepeatedNull", "HoldPattern", "Verbatim"};

using Traits = uint16_t;
// Tells a finished answer from the 0 of a term not yet looked into. For 1 + Sqrt[2] it is the only
// bit set.
constexpr Traits known = 1;  // set in all that were found out
// Wherever opaque_term is set, opaque_item is set too, so a list has to take over only opaque_item
// from its items: {Rest[x]} has an unknown item but is no unknown list itself.
constexpr Traits opaque_term = 2, opaque_item = 4, opaque_part = 8;
constexpr Traits name_inside = 16, list_inside = 32, pattern_inside = 64;
constexpr Traits rectangle = 128;
constexpr Traits slot_inside = 1024, complex_inside = 2048;
// What the rules decide is kept apart: it is forgotten with them, and says nothing about a call that is held.
constexpr Traits call_inside = 256, opaque_call_inside = 512;
constexpr Traits by_rules = call_inside | opaque_call_inside;
constexpr Traits opaque = opaque_term | opaque_item | opaque_part;
// What is missing here speaks of the term itself and isn't handed up: `of_compound` decides anew
// about opaque_term, opaque_item and rectangle.
constexpr Traits inherited =
    opaque_part | name_inside | list_inside | pattern_inside | slot_inside | complex_inside | by_rules;

Role role_of(SemanticOperator operation) { return roles[operation.byte()]; }

class TraitFinder {
 public:
  explicit TraitFinder(const Session& session)
      : session_(session),
        terms_(session.terms),
        of_arrays_(session.matrix_surface_mode),
        memory_(session.term_traits),
        found_(memory_.found[of_arrays_]) {
    // In the matrix-surface mode no rule is ever asked, as every extension call is opaque there,
    // so nothing has to be forgotten. With the budget gone the old answers stay too, since finding
    // them again has to be paid for.
    if (of_arrays_ || memory_.rules_revision == session.definitions.rules_revision() || session.meter().gone()) return;
    // Without `known` the term counts as not found, but the word stays nonzero, by which `find`
    // sees that the work is a repetition and charges it.
    for (TermId term : memory_.by_rules) found_[term.value] = call_inside;
    memory_.by_rules.clear();
    memory_.rules_revision = session.definitions.rules_revision();
  }

  // Parts before wholes.
  Traits find(TermId term) {
    if (const Traits traits = at_hand(term)) return traits;
    found_.resize(terms_.size());
    // A stack of its own instead of recursion, so a deep term can't exhaust the call stack. A term
    // stays on it until all its parts have answers. One that was pushed twice has its answer the
    // second time and is just popped.
    std::vector<TermId> pending{term};
    while (!pending.empty()) {
      const TermId next = pending.back();
      const size_t open = pending.size();
      if (!at_hand(next)) {
        const auto visit = [&](TermId part) {
          if (!at_hand(part)) pending.push_back(part);
        };
        std::ranges::for_each(parts_of(next), visit);
        // The written form isn't among the parts, but `of_compound` reads its traits, so they have
        // to be there first.
        if (const EmbeddedRequest* request = session_.embedded_request(next)) visit(request->written);
        if (pending.size() != open) continue;
        if (found_[next.value]) charge_visit(terms_, parts_of(next).size());  // it was known before
        const Traits traits = known | of_compound(next);
        // Calls that no rule matches are noted as well, and so is whatever holds a call, since a
        // new rule may change the answer for all of them.
        if (traits & call_inside) memory_.by_rules.push_back(next);
        found_[next.value] = traits;
      }
      pending.pop_back();
    }
    return found_[term.value];
  }

 private:
  // 0 for a term that has to be looked into first.
  Traits at_hand(TermId term) const {
    // Has to come before the test for symbols, which would count the unit as a name.
    if (has_imaginary_unit_name(session_, term)) return known | complex_inside;
    if (terms_.symbol(term)) return is_imaginary_unit(session_, term) ? known : known | name_inside;
    if (const NumericValue* number = terms_.number(term)) return is_complex(*number) ? known | complex_inside : known;
    if (of_arrays_ && terms_.text(term)) return known | opaque;
    if (!terms_.contains(term) || terms_.node(term).is_atom()) return known;
    // A literal is answered without a look at its items. In the matrix-surface mode it is walked
    // like any other list, because `rectangle` has to be found for it and a text in it is opaque.
    if (!of_arrays_ && terms_.is_literal(term)) return known | list_inside;
    // Terms added since the last resize lie beyond the end of the vector and count as not found.
    return term.value < found_.size() && (found_[term.value] & known) ? found_[term.value] : 0;
  }

  // That an embedded request keeps its places in a list says nothing about its value.
  Terms parts_of(TermId term) const {
    return terms_.children(session_.embedded_request(term) ? terms_.children(term)[0] : term);
  }

  // Needs the answers for all parts, which `find` has seen to. The special cases come first, and
  // what reaches the roles is a built-in operator with operands.
  Traits of_compound(TermId term) const {
    const Terms parts = parts_of(term);
    Traits of_parts = 0;
    for (TermId part : parts) of_parts |= at_hand(part);
    const Traits inside = of_parts & inherited;
    const auto head = terms_.head(term);
    // An opaque item leaves the list itself known, as its length is: it hands up opaque_item,
    // never opaque_term.
    if (!head)
      return inside | list_inside | (of_parts & opaque_item) | (of_arrays_ && are_in_rows(parts) ? rectangle : 0);
    if (const EmbeddedRequest* request = session_.embedded_request(term)) {
      return inside | opaque | (at_hand(request->written) & (list_inside | slot_inside));
    }
    if (const auto name = session_.extensions.name(*head)) {
      const Traits traits = inside | of_head(*name) | (of_arrays_ ? opaque : 0);
      // A head with a capital, or any head in the matrix-surface mode, is settled here. Only a
      // call such as f[x] goes on to the rules.
      if (traits & opaque_term) return traits;
      if (!has_rule_for(*head->extension(), parts, inside)) return traits | call_inside;
      // Instead of opaque_part this sets opaque_call_inside, which a hold around the call can take
      // off again. `has_unknown_part` asks for both.
      return traits | by_rules | opaque_term | opaque_item;
    }
    if (parts.empty()) return inside;  // the operator itself, handed over as a function

    const Role role = role_of(*head->semantic());
    const bool is_function = head->is(SemanticOperator::Function);
    if (of_arrays_ && (role == Role::Form || role == Role::Calculus)) {
      return is_function || (of_parts & (opaque_item | list_inside)) ? inside | opaque : inside;
    }
    if (role == Role::Form) {
      // What is held isn't called, so it doesn't matter whether a rule fits: Hold[f[1]] loses the
      // bits about calls, while Hold[Rest[x]] keeps its opaque_part.
      const bool holds = is_function || is_hold(terms_, term) || head->is(SemanticOperator::RuleDeferred);
      return holds ? inside & ~by_rules : inside;
    }
    if (role == Role::Calculus) {
      // That the bounds stand in a list says nothing about the value.
      const Traits operand = at_hand(parts[0]), traits = (inside & ~list_inside) | (operand & list_inside);
      return is_list(session_, parts[0]) ? traits | opaque : traits | through(operand);
    }
    if (head->is(SemanticOperator::TrueQ)) return inside | through(of_parts);  // of anything known it is known
    if (role == Role::Open) return inside | opaque;
    if (role == Role::OpenList) return inside | opaque | list_inside;
    if (any_list(session_, parts)) return inside | opaque;
    if (of_parts & opaque_term) return inside | through(of_parts);
    const auto exact = [&](TermId part) { return is_exact(part); };
    // Floor[x] passes because of its name, and 1 + Sqrt[2] as arithmetic of exact operands.
    // Floor[Pi] has neither a name nor that role and is opaque, and so is 1.5 + Sqrt[2], since 1.5
    // isn't exact.
    const bool is_value =
        (inside & name_inside) || (head->is(SemanticOperator::Add) && is_complex_number(parts)) ||
        (role == Role::Arithmetic && !may_be_simpler(*head, inside) && std::ranges::all_of(parts, exact));
    return is_value ? inside : inside | opaque;
  }

  // What an operation becomes through an opaque operand, beyond what it inherits.
  static Traits through(Traits operands) { return operands & opaque_term ? opaque_term | opaque_item : 0; }

  // Whether the call stayed although a rule was meant, or may be.
  bool has_rule_for(ExtensionOperatorId function, Terms arguments, Traits inside) const {
    const auto is_meant = [&](const morvex_rewriter::TermPattern& rule) {
      // Each rule tried costs a step. The answer true ends this search at once and keeps the
      // second one from starting.
      if (!session_.meter().spend(1)) {
        memory_.rules_revision = 0;  // the run ends, and this answer is not to be kept
        return true;
      }
      // With something unknown in the arguments a failed match would prove nothing, so a rule for
      // as many arguments is enough: f[Rest[x]] may still turn out to match a rule for f[1].
      if (inside & (opaque_part | opaque_call_inside)) return rule.parts().size() == arguments.size();
      return match_call(session_, function, rule, arguments).has_value();
    };
    const DefinitionLayer& definitions = session_.definitions;
    return std::ranges::any_of(*definitions.extension_request_dispatch_rules(function), is_meant,
                               &RequestRule::pattern) ||
           std::ranges::any_of(*definitions.extension_dispatch_rules(function), is_meant, &TermRule::pattern);
  }

  // Whether the items of a list are entries, or equally long flat lists of them.
  bool are_in_rows(Terms items) const {
    // Without any list among them the items are a single row, also when there are none.
    if (!any_list(session_, items)) return true;
    return std::ranges::all_of(items, [&](TermId row) {
      const Terms entries = terms_.children(row);
      // Only lists have `rectangle`, so {1, {2}} fails at the 1. A rectangular list has no lists
      // as items or nothing else, so its first entry tells whether it is flat. {{1, 2}, {3, 4}}
      // passes, {{1, 2}, {3}} fails by its length.
      return (at_hand(row) & rectangle) && entries.size() == terms_.children(items[0]).size() &&
             (entries.empty() || !is_list(session_, entries[0]));
    });
  }

  // Built-in functions begin with a capital, also those that this engine doesn't have.
  static Traits of_head(std::string_view name) {
    if (name.empty() || name[0] < 'A' || name[0] > 'Z') return name_inside;
    if (name == "Slot" || name == "SlotSequence") return opaque | slot_inside;
    return std::ranges::find(pattern_heads, name) == std::end(pattern_heads) ? opaque : opaque | pattern_inside;
  }

  // Of an operand that isn't opaque.
  bool is_exact(TermId operand) const {
    if (of_arrays_ && terms_.is_application(operand, SemanticOperator::Indeterminate)) return false;
    const NumericValue* number = terms_.number(operand);
    // What is no number, such as Pi or Sqrt[2], counts as exact. A machine real doesn't, and a
    // complex number only if `exact_complex` can read it.
    return !number || number->get_if<morvex_numeric::Integer>() || number->get_if<Rational>() ||
           (is_complex(*number) && exact_complex(*number));
  }

  // Roots and functions of complex numbers aren't computed: Exp[I*Pi] is -1.
  static bool may_be_simpler(ApplicationHead head, Traits inside) {
    using enum SemanticOperator::Kind;
    const bool is_basic = head.is(Add) || head.is(Subtract) || head.is(Multiply) || head.is(Divide) || head.is(Negate);
    return (inside & complex_inside) && !is_basic;
  }

  // Whether summands are the two parts of one, such as 0.5 + 2*I.
  bool is_complex_number(Terms summands) const {
    const auto number = [&](size_t at) { return terms_.number(summands[at]); };
    // Exactly one of the two has to be complex.
    return summands.size() == 2 && number(0) && number(1) && is_complex(*number(0)) != is_complex(*number(1));
  }

  const Session& session_;
  const TermStore& terms_;
  const bool of_arrays_;
  // This and the vector below belong to the session, so answers outlive the finder and can be
  // written although the session is const.
  TermTraits& memory_;
  std::vector<Traits>& found_;
};

// All wanted bits have to be set, which matters where two are asked for at once.
bool has(const Session& session, TermId term, Traits wanted) {
  return (TraitFinder(session).find(term) & wanted) == wanted;
}

}  // namespace

bool is_unknown_list(const Session& session, TermId term) {
  // Only an application or a text can get opaque_term, so for lists and names the finder needn't
  // be asked.
  return (session.terms.head(term) || session.terms.text(term)) && has(session, term, opaque_term);
}
bool has_unknown_item(const Session& session, TermId term) { return has(session, term, opaque_item); }
bool has_unknown_part(const Session& session, TermId term) {
  // Here either bit is enough, so `has` doesn't fit.
  return TraitFinder(session).find(term) & (opaque_part | opaque_call_inside);
}
bool has_pattern(const Session& session, TermId term) { return has(session, term, pattern_inside); }
bool has_slot(const Session& session, TermId term) { return has(session, term, slot_inside); }
bool has_name(const Session& session, TermId term) { return has(session, term, name_inside); }

bool is_rectangular(const Session& session, TermId term) {
  assert(session.matrix_surface_mode);
  return has(session, term, rectangle);
}

bool may_be_list(const Session& session, TermId term) {
  // An application needs both bits: Abs[{1, -2}] is opaque and has a list in it, while Rest[x] is
  // opaque without one and isn't counted.
  return session.terms.head(term) ? has(session, term, opaque_term | list_inside) : is_list(session, term);
}

bool is_list(const Session& session, TermId term) {
  return session.terms.is_kind(term, morvex_ir::TermKind::Collection);
}

bool any_list(const Session& session, Terms terms) {
  return std::ranges::any_of(terms, [&](TermId term) { return is_list(session, term); });
}

bool is_sum_or_product(const TermStore& terms, TermId term) {
  return terms.is_application(term, SemanticOperator::Add) || terms.is_application(term, SemanticOperator::Multiply);
}

bool is_hold(const TermStore& terms, TermId term) {
  return terms.is_application(term, SemanticOperator::Hold) ||
         terms.is_application(term, SemanticOperator::HoldComplete);
}

bool has_third_level(const Session& session, TermId rows) {
  TermPositions seen;  // a short term can hold one long row many times
  uint32_t count = 0;
  return std::ranges::any_of(session.terms.children(rows), [&](TermId row) {
    // Rows that are skipped are counted too, so each row has its own place. A row seen at an
    // earlier place has no list in it, or the search would have ended there.
    const uint32_t place = count++;
    if (!is_list(session, row) || seen.insert(row, place) != place) return false;
    session.meter().spend(1 + session.terms.children(row).size() / 4);
    return any_list(session, session.terms.children(row));
  });
}

std::optional<Terms> container_items(const Session& session, TermId term) {
  const morvex_ir::TermStore& terms = session.terms;
  // An empty list passes all these tests and gives an empty range, which is not the same as
  // nullopt.
  if (!terms.contains(term) || terms.node(term).is_atom() || is_unknown_list(session, term)) return std::nullopt;
  const auto head = terms.head(term);
  if (head && session.matrix_surface_mode) return std::nullopt;
  if (head && head->semantic() && role_of(*head->semantic()) == Role::Calculus) return std::nullopt;
  return terms.children(term);
}

}  // namespace morvex_engine
