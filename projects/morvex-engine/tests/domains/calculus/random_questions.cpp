// Random questions of every kind, judged with machine numbers. A refusal passes, and so does an answer that rounding
// leaves in doubt; but each kind must get answers that are confirmed.
#include <gtest/gtest.h>

#include "approximation.hpp"
#include "base/src/random.hpp"
#include "morvex-engine/src/domains/calculus/materialize.hpp"
#include "morvex-engine/src/reasoning/from_domain.hpp"
#include "morvex-engine/src/terms/search.hpp"
#include "morvex-engine/tests/support/calculus_text.hpp"

namespace morvex_engine::calculus {
namespace {

using std::string;

// Texts of terms, with # for the variable.
class Texts {
 public:
  // A choice listed more than once is drawn more often: point() lists 0 three times among twelve,
  // so a quarter of its points are 0. The list must not be empty, as there would be nothing to
  // index.
  template <class T>
  T pick(std::initializer_list<T> choices) {
    return choices.begin()[random.below(choices.size())];
  }
  static string call(const string& head, const string& a) { return head + "[" + a + "]"; }
  static string call(const string& head, const string& a, const string& b) { return call(head, a + ", " + b); }
  // Replaces each # letter by letter. No brackets are needed around the point, because operands
  // are already set apart by commas: "Power[#, 2]" at "Pi" becomes "Power[Pi, 2]".
  static string at(const string& text, const string& point) {
    string written;
    for (char letter : text) written += letter == '#' ? point : string(1, letter);
    return written;
  }

  string point() { return pick({"0", "0", "0", "1", "1", "-1", "2", "1/2", "Divide[Pi, 2]", "Pi", "Sqrt[2]", "a"}); }
  string number() { return pick({"1", "2", "3", "-1", "-2", "1/2", "-1/2", "0"}); }

  // A random term at most levels calls deep. It ends early one time in six, and at the end it is
  // mostly the variable itself, so that few terms are constant. Five of the eight draws fall to
  // default, which joins two parts.
  string any(int levels) {
    if (levels == 0 || random.one_in(6)) return random.one_in(3) ? random.one_in(2) ? number() : point() : "#";
    const string first = any(levels - 1);
    switch (random.below(8)) {
      case 0:
        return call(pick({"Sin", "Cos", "Exp", "Sin", "Cos", "Tan", "Log", "Sinh", "Tanh", "ArcTan", "ArcSin"}), first);
      case 1:  // 112 and 113 are the elementary Sqrt and Abs
        return call(
            pick({"Sign", "Abs", "Floor", "Log", "Sqrt", "Tan", "g", "112", "113", "Ceiling", "UnitStep", "Negate"}),
            first);
      case 2:
        return call("Power", first, pick({"2", "2", "3", "-1", "-1", "-2", "0", "1/2", "-1/2", "3/2", "#", "a"}));
      default:
        return binary(first, any(levels - 1));
    }
  }

  // With a factor, a divisor or an operand that is 0 at the point, whether or not the engine can see that.
  string troubled_at(const string& point) {
    const string zero = vanishing(point);
    switch (random.below(8)) {
      case 0:
        return any(3);
      case 1:
        // Both parts are 0 at the point, so the value hangs on how fast each goes there.
        return quotient(vanishing(point), zero);
      case 2:
        return quotient(any(2), zero);
      case 3:
        // A pole up to the third power of the zero, mixed with a term that may cancel it or hide
        // it.
        return binary(any(1), quotient(any(1), call("Power", zero, pick({"1", "2", "3"}))));
      case 4:
        return call("Multiply", zero, any(2));
      case 5:
        return quotient(binary(zero, any(1)), binary(vanishing(point), any(1)));
      default:
        return binary(call(pick({"Sign", "Abs", "Floor", "Log", "Sqrt", "g", "112", "113", "Exp", "Cos"}), zero),
                      random.one_in(2) ? vanishing(point) : any(1));
    }
  }

  // Sums and multiples of what the maker gives.
  string combination(const std::function<string()>& make, int levels = 2) {
    // Stops at level 0 or one time in three, so there are at most two rounds of adding or scaling
    // by default. The factor may be 0, and one in eight is the decimal 0.5 instead of an exact
    // number.
    if (levels == 0 || random.one_in(3)) return make();
    const string first = combination(make, levels - 1);
    if (random.one_in(2)) return call("Add", first, combination(make, levels - 1));
    return random.one_in(8) ? binary(first, make()) : product(random.one_in(8) ? "0.5" : number(), first);
  }

  string monomial() { return random.one_in(4) ? number() : call("Power", "#", std::to_string(random.between(-4, 3))); }

  string integrand() {
    return combination([&]() -> string {
      if (random.one_in(10)) return any(2);
      if (random.one_in(5)) return product(pick({"#", "Power[#, 1]", "Power[#, 2]"}), pick({"Sin[#]", "Cos[#]"}));
      return random.one_in(2) ? monomial() : pick({"#", "a", "Exp[#]", "Sin[#]", "Cos[#]", "Divide[2, #]"});
    });
  }

  string signal(TransformKind kind) {
    return combination([&]() -> string {
      if (random.one_in(12)) return any(2);
      // Some rates are meant to be awkward: Cos[#] isn't constant, and Divide[1, 0] has no value,
      // which ask turns into no answer.
      const string rate = random.one_in(4) ? pick({"a", "y", "Pi", "Cos[#]", "Divide[1, 0]"}) : number();
      const string linear = random.one_in(6) ? pick({"#", "Negate[#]"}) : product(rate, "#");
      // One decay in four is the plain rate, which may be positive or 0, so some of these signals
      // grow or stay level instead of dying away.
      const string decay = random.one_in(4) ? rate : pick({"-1", "-2", "-1/2", "-3"});
      switch (kind) {
        case TransformKind::Laplace:
          return random.one_in(3) ? monomial() : call(pick({"Exp", "Exp", "Sin", "Cos"}), linear);
        case TransformKind::Fourier:
          if (random.one_in(3)) return product("UnitStep[#]", call("Exp", linear));
          return call("Exp", product(decay, pick({"Abs[#]", "Abs[#]", "Power[#, 2]", "Power[#, 2]", "#"})));
        default:
          if (random.one_in(3)) return pick({"#", "2", "UnitStep[#]", "KroneckerDelta[#]"});
          return random.one_in(2) ? call("Power", rate, "#")
                                  : product(pick({"#", "UnitStep[#]"}), call("Power", rate, "#"));
      }
    });
  }

  // The right side of an equation for y'.
  string slope() {
    // The choices are y' equal to a function of x, to k*y, k*y^2, k*y + c and k*y + m*y^2, to a
    // function of x times y^2, and to a small random term joined with y. All seven are built
    // before one is picked, so each call uses up the draws for all.
    const string linear = product(number(), "y"), square = product(number(), "Power[y, 2]");
    return pick({integrand(), linear, square, call("Add", linear, number()), call("Add", linear, square),
                 product(integrand(), "Power[y, 2]"), binary(any(1), "y")});
  }

  // Public because the tests draw from it too. All draws of a test come from this one sequence, so
  // an extra draw changes the questions after it.
  Random random;

 private:
  string binary(const string& a, const string& b) {
    return call(pick({"Add", "Subtract", "Multiply", "Divide"}), a, b);
  }
  string product(const string& a, const string& b) {
    return random.one_in(3) ? call("Multiply", b, a) : call("Multiply", a, b);
  }
  string quotient(const string& a, const string& b) {
    return random.one_in(3) ? product(a, call("Power", b, "-1")) : call("Divide", a, b);
  }
  // A term minus its own value at the point is 0 there, provided it has a value: # at 2 gives
  // Subtract[#, 2]. For Sqrt[2] and Divide[Pi, 2] there are also zeros that don't mention the
  // point, #^2 - 2 and Cos[#]. Sin and Tan around the result keep it 0.
  string vanishing(const string& point) {
    const string inner = random.one_in(2) ? "#" : any(2);
    string zero = point == "0" && inner == "#" ? inner : call("Subtract", inner, at(inner, point));
    if (point == "Sqrt[2]" && random.one_in(2)) zero = "Subtract[Power[#, 2], 2]";
    if (point == "Divide[Pi, 2]" && random.one_in(2)) zero = "Cos[#]";
    return random.one_in(5) ? call(pick({"Sin", "Tan"}), zero) : zero;
  }
};

// The order matters, because std::min is used to pick the worse of two verdicts.
enum class Verdict { Wrong, Doubtful, Right };  // the worst first

// An infinite expected value refutes whatever was answered, so it is tested before a merely
// undefined one is let off as doubtful. A difference that isn't defined counts against the answer.
Verdict agree(Ball answer, Ball expected) {
  if (std::isinf(expected.size())) return Verdict::Wrong;
  if (!expected.is_defined()) return Verdict::Doubtful;
  const Ball miss = answer - expected;
  // The tolerance grows with the error bound: with an error of 1e-8 a miss of up to 1.1e-6 passes.
  if (!miss.is_defined() || miss.size() > 1e-6 + 10 * miss.error) return Verdict::Wrong;
  // Agreement confirms only when the error is small beside the value: for an expected 9 it must be
  // below 0.01. Otherwise a wide error bound would confirm nearly everything.
  return miss.error < 1e-3 * (1 + expected.size()) ? Verdict::Right : Verdict::Doubtful;
}

// Whether the miss goes to 0 with the step. It is wrong when it has stopped shrinking before rounding takes over.
Verdict vanishes(const Function& miss_at) {
  // Comparing with NAN is false, so the first step that is judged can't count as a shrink. It
  // counts as a stall if its error is small, and the first real shrink clears that again.
  long double last = NAN;
  int shrinks = 0, stalls = 0;
  // Fifteen steps, from 0.0123 down to about 1.23e-16.
  for (long double step = 0.0123; step > 1e-16; step /= 10) {
    const Ball miss = miss_at(step);
    const long double at_most = miss.size() + miss.error;
    if (at_most < 1e-7) return Verdict::Right;
    // The factor is this close to 1 so that slow limits pass. A miss like 1/ln(1/step) shrinks by
    // only 34.3/36.6 = 0.94 at the last step and still counts, while a constant miss never does.
    if (at_most < 0.95 * last) {
      ++shrinks;
      stalls = 0;
    } else if (miss.error < 0.01 * miss.size() && miss.is_defined()) {
      ++stalls;
    } else {
      // Rounding has drowned this step or it has no value, so it neither counts nor replaces the
      // last miss to compare with.
      continue;
    }
    last = at_most;
  }
  // Shrinking clears the stalls, so only those since the last shrink are left here. Three of them
  // show a miss that has settled away from 0; one or two leave the matter open, however often it
  // shrank before.
  return stalls >= 3 ? Verdict::Wrong : shrinks >= 3 && stalls == 0 ? Verdict::Right : Verdict::Doubtful;
}

// The worse of the two sides, unless one can't be judged at all.
Verdict on_sides(LimitDirection direction, const Function& miss_at) {
  // From below the step is negated, so miss_at gets negative steps and has to add them with their
  // sign.
  const auto below = [&] { return vanishes([&](Ball step) { return miss_at(0 - step); }); };
  if (direction != LimitDirection::TwoSided)
    return direction == LimitDirection::FromBelow ? below() : vanishes(miss_at);
  return std::min(below(), vanishes(miss_at));
}

// Each round builds a subject, asks about it with ask and hands the answer to one of the checks,
// which compare machine values. They share names_, the values of a, x and y: run sets a before
// each round, ask sets y, and every function made by function() overwrites its variable when
// called and leaves it set.
class CalculusAtRandom : public testing::Test {
 protected:
  // Each round asks one question.
  void run(int rounds, const std::function<Verdict()>& round) {
    int confirmed = 0;
    for (int done = 0; done < rounds; ++done) {
      names_.insert_or_assign(a_, texts_.pick({1.37L, -0.61L, 2.83L}));
      const Verdict verdict = round();
      EXPECT_TRUE(verdict != Verdict::Wrong) << asked_ << ", a = " << names_.at(a_).value.real();
      confirmed += verdict == Verdict::Right;
    }
    // The division is whole, so 80 rounds need at least 5 confirmed answers and 500 need 26.
    // Without this an engine that refuses everything would pass.
    EXPECT_GT(confirmed, rounds / 20) << asked_;
  }

  TermId term(const string& text) { return asker_.term(Texts::at(text, "x")); }
  Ball value(TermId term) const { return approximate(asker_.session, term, names_); }
  // The term and the variable are copied into the function, but the other names are looked up at
  // the time of the call. The argument stays in names_ afterwards.
  Function function(TermId term, SymbolId variable) {
    return [=, this](Ball at) {
      names_.insert_or_assign(variable, at);
      return value(term);
    };
  }
  Function function(TermId term) { return function(term, x_); }
  // No integer, fraction or root is likely to stand there.
  Ball general_point() { return texts_.random.between(-3'000'000, 3'000'000) / 1'000'003.14159L; }

  // Nothing for a refusal, for what is partly open, and when the subject has no value anyway.
  std::optional<TermId> ask(TermId subject, const Asker::Question& question, const string& remark = "") {
    Workspace work(asker_.session);
    asked_ = asker_.text(question_term(work, {question, {}})) + remark;
    // Every subject also checks that the workspace folds it just as the context does.
    EXPECT_EQ(work.fold(subject), work.context().fold_term(subject)) << asked_;
    asker_.limit_steps(100'000);  // now and then a derivative multiplies out without end
    found_ = asker_.answer(question);
    // Lifted again at once, since the folding below and the later rounds use the same session.
    asker_.limit_steps(UINT32_MAX);
    if (found_.failure) return std::nullopt;
    const auto* solution = std::get_if<DifferentialSolution>(&found_.value.value);
    const TermId answer = solution ? solution->solution : calculus_bridge_term(asker_.session, found_.value).value();
    asked_ += " gives " + asker_.text(answer);
    // The subject or the answer may contain y, which needs some value before either is evaluated.
    names_.insert_or_assign(y_, general_point());
    if (has_open_calculus(work.terms(), answer) || !function(subject)(general_point()).is_defined())
      return std::nullopt;
    const auto holds_no_value = [&](TermId whole) {
      return any_part(work.terms(), whole, [&](TermId part) { return is_no_value(part); });
    };
    // The subject is judged as folded, so that a divisor that only turns out to be 0 is seen. If
    // it is free of such parts, the answer has to be free of them too.
    if (holds_no_value(work.fold(subject).value())) return std::nullopt;
    EXPECT_FALSE(holds_no_value(answer)) << asked_;
    return answer;
  }

  // Goes by the form alone: Divide[1, 0] and Power[0, -1] count, but so does Power[0, 2], since
  // the exponent isn't looked at.
  bool is_no_value(TermId term) const {
    const TermStore& terms = asker_.session.terms;
    const auto is_zero = [&](size_t at) { return asker_.text(terms.children(term)[at]) == "0"; };
    return terms.is_application(term, SemanticOperator::Indeterminate) ||
           (terms.is_application(term, SemanticOperator::Divide) && is_zero(1)) ||
           (terms.is_application(term, SemanticOperator::Power) && is_zero(0));
  }

  // The difference quotient minus the claimed slope has to vanish from both sides. For x^2 at 1
  // with the claim 2 it is exactly the step, which shrinks tenfold each time.
  Verdict has_slope(const Function& f, const Function& slope) {
    const Ball at = general_point(), here = f(at), claimed = slope(at);
    return on_sides(LimitDirection::TwoSided, [&](Ball step) { return (f(at + step) - here) / step - claimed; });
  }

  // An answer without a value is wrong wherever the function has one. But the rules may take a root of the parameter.
  Verdict approaches(LimitDirection direction, const Function& f, Ball claimed) {
    if (!claimed.is_defined() && names_.at(a_).value.real() < 0) return Verdict::Doubtful;
    // For a claim without a value the miss is 1 wherever f has a finite value. It never shrinks,
    // so vanishes finds it wrong.
    return on_sides(direction, [&](Ball step) { return claimed.is_defined() ? f(step) - claimed : 1 + 0 * f(step); });
  }

  Verdict has_limit(LimitDirection direction, const Function& f, TermId answer) {
    const string text = asker_.text(answer);
    const int side = text == "Infinity" ? 1 : text == "Multiply[-1, Infinity]" ? -1 : 0;
    if (side == 0) return approaches(direction, f, value(answer));
    // For an infinite limit 1/f has to go to 0. A value of the wrong sign gives a miss of 1
    // instead, so Infinity claimed for 1/x from below stalls at 1 and is wrong.
    return on_sides(direction, [&](Ball step) { return side * f(step).value.real() <= 0 ? 1 : 1 / f(step); });
  }

  Asker asker_;
  Texts texts_;
  // These are taken from asker_, so asker_ has to be declared before them.
  const SymbolId x_ = asker_.x, y_ = asker_.y, a_ = asker_.session.terms.symbols.intern("a");
  NamedValues names_;
  // The whole result of the last ask, kept because the transform test also needs its region.
  CalculusResult<CalculusValue> found_;
  string asked_;
};

TEST_F(CalculusAtRandom, a_derivative_is_the_slope_of_the_one_before) {
  run(500, [&] {
    const TermId f = term(texts_.any(3));
    const uint32_t order = texts_.pick({1, 1, 2, 3});
    // Order 3 is judged against the engine's own answer for order 2, and a refusal there ends the
    // round. The higher order is asked last, so that asked_ names it when the check fails.
    const auto before = order == 1 ? f : ask(f, request::Derivative{f, x_, order - 1});
    const auto answer = before ? ask(f, request::Derivative{f, x_, order}) : std::nullopt;
    return answer ? has_slope(function(*before), function(*answer)) : Verdict::Doubtful;
  });
}

TEST_F(CalculusAtRandom, an_antiderivative_has_the_integrand_as_its_slope) {
  run(200, [&] {
    const TermId f = term(texts_.integrand());
    const auto answer = ask(f, request::Integral{f, x_});
    return answer ? has_slope(function(*answer), function(f)) : Verdict::Doubtful;
  });
}

TEST_F(CalculusAtRandom, a_definite_integral_is_the_area) {
  const string up = "Infinity", down = "Multiply[-1, Infinity]";
  // The bounds are drawn independently, so the lower one may be equal to the upper or above it.
  const auto bound = [&] { return texts_.random.one_in(3) ? texts_.pick<string>({up, down, "-2"}) : texts_.point(); };
  const auto place = [&](const string& text) {
    return text == up ? INFINITY : text == down ? -INFINITY : value(term(text)).value.real();
  };
  run(300, [&] {
    const TermId f = term(texts_.pick<string>({texts_.integrand(), texts_.integrand(), "Exp[Multiply[-1, Power[#, 2]]]",
                                               texts_.combination([&] { return texts_.monomial(); })}));
    const string lower = bound(), upper = bound();
    const auto answer = ask(f, request::DefiniteIntegral{f, x_, term(lower), term(upper)});
    return answer ? agree(value(*answer), quadrature(function(f), place(lower), place(upper), 0x1p30))
                  : Verdict::Doubtful;
  });
}

TEST_F(CalculusAtRandom, a_limit_is_what_the_values_approach) {
  using enum LimitDirection;
  run(1200, [&] {
    const string point = texts_.point();
    const TermId f = term(texts_.troubled_at(point));
    const LimitDirection direction = texts_.pick({TwoSided, FromBelow, FromAbove});
    const auto answer = ask(f, request::Limit{f, x_, FinitePoint{term(point)}, direction});
    // The point is evaluated once, when this function is made. The step carries its sign, so
    // adding it is right for both sides.
    const auto beside = [&, at = value(term(point))](Ball step) { return function(f)(at + step); };
    return answer ? has_limit(direction, beside, *answer) : Verdict::Doubtful;
  });
  run(200, [&] {
    const TermId f =
        term(texts_.random.one_in(3) ? texts_.any(2) : texts_.combination([&] { return texts_.monomial(); }));
    const bool is_up = texts_.random.one_in(2);
    const auto answer = ask(f, request::Limit{f, x_, is_up ? LimitPoint(PositiveInfinity{}) : NegativeInfinity{}});
    // The steps turn into far points: 0.0123 gives about 81 and 1.23e-16 about 8e15. Positive
    // steps lead to Infinity and negative ones to its opposite, hence the directions below.
    const auto far = [&](Ball step) { return function(f)(1 / step); };
    return answer ? has_limit(is_up ? FromAbove : FromBelow, far, *answer) : Verdict::Doubtful;
  });
}

TEST_F(CalculusAtRandom, a_series_misses_by_less_than_its_last_power) {
  for (const CalculusKind kind : {CalculusKind::Taylor, CalculusKind::Laurent, CalculusKind::Asymptotic}) {
    run(300, [&] {
      const bool is_far = kind == CalculusKind::Asymptotic;
      const string point = is_far ? "0" : texts_.point(), near = texts_.troubled_at(point);
      // A term with trouble at 0 has it at infinity once 1/x stands in for x. Half the far
      // questions are made so.
      const TermId f = term(is_far ? Texts::at(near, texts_.pick({"#", "Divide[1, #]"})) : near), at = term(point);
      const uint32_t order = texts_.random.below(4);
      const auto answer = is_far                         ? ask(f, request::Asymptotic{f, x_, order})
                          : kind == CalculusKind::Taylor ? ask(f, request::Taylor{f, x_, at, order})
                                                         : ask(f, request::Laurent{f, x_, at, order});
      if (!answer) return Verdict::Doubtful;
      return on_sides(is_far ? LimitDirection::FromAbove : LimitDirection::TwoSided, [&](Ball step) {
        const Ball x = is_far ? 1 / step : value(at) + step;
        // The miss has to go to 0 even after division by the last power. For Exp at 0 with order 1
        // the series is 1 + x, the miss about x^2/2, and the quotient about x/2. Far out, dividing
        // by the step's power multiplies by that power of x.
        return (function(f)(x) - function(*answer)(x)) / power(step, order);
      });
    });
  }
}

TEST_F(CalculusAtRandom, a_residue_is_the_mean_around_a_small_circle) {
  run(400, [&] {
    const string point = texts_.point();
    const TermId f = term(texts_.troubled_at(point));
    const auto answer = ask(f, request::Residue{f, x_, term(point)});
    // The radius shrinks step by step, so that other singular points nearby end up outside the
    // circle.
    const auto mean = [&, at = value(term(point))](Ball radius) { return mean_around(function(f), at, radius); };
    return answer ? approaches(LimitDirection::FromAbove, mean, value(*answer)) : Verdict::Doubtful;
  });
}

TEST_F(CalculusAtRandom, a_solution_has_the_slope_of_its_equation_and_meets_its_condition) {
  run(300, [&] {
    const string slope = texts_.slope();
    const TermId f = term(slope);
    request::DSolve asked{term(Texts::call("Equal", "Differentiate[y, x]", slope)), y_, x_, {}};
    if (texts_.random.one_in(2)) asked.initial = {term(texts_.point()), term(texts_.number())};
    const auto answer = ask(f, asked, asked.initial ? " from " + asker_.text(asked.initial->first) : "");
    if (!answer) return Verdict::Doubtful;
    const Function y = function(*answer);
    // Without a condition the start counts as right, so that the slope alone decides in std::min.
    const Verdict start =
        asked.initial ? agree(y(value(asked.initial->first)), value(asked.initial->second)) : Verdict::Right;
    // Calling y(x) first leaves x in names_, and then f is evaluated with that result as y, so f
    // sees both at the same point of the solution.
    return std::min(start, has_slope(y, [&](Ball x) { return function(f, y_)(y(x)); }));
  });
}

// At a point a little inside the region, so that a region that is too large shows as well.
TEST_F(CalculusAtRandom, a_transform_is_its_integral_or_sum) {
  for (const TransformKind kind : {TransformKind::Laplace, TransformKind::Fourier, TransformKind::Z}) {
    run(80, [&] {
      const TermId f = term(texts_.signal(kind));
      const auto answer = ask(f, request::Transform{kind, f, x_, y_});
      if (!answer) return Verdict::Doubtful;
      const TermId region = *std::get<value::Transform>(found_.value.value).region.condition;
      const TermStore& terms = asker_.session.terms;
      // Only a region of the form Greater has a bound, its second operand. For others, such as
      // MemberOf, 0 serves.
      const Ball bound = terms.is_application(region, SemanticOperator::Greater) ? value(terms.children(region)[1]) : 0;
      const Ball::Number turned(0.8, 0.6), i(0, 1);
      // With the bound 3 Laplace is tried at 3.8 + 0.6i. As turned has size 1, Z with the bound
      // 1/2 is tried at size 0.75.
      const Ball at = kind == TransformKind::Laplace ? bound + turned
                      : kind == TransformKind::Z     ? (1.3 * bound + 0.1) * turned
                                                     : general_point();
      // This also leaves the point in names_ as y. A signal with y in its rate reads it below, so
      // this has to come before the sum and the integral.
      const Ball claimed = function(*answer, y_)(at);
      const Function signal = function(f);
      if (kind == TransformKind::Z) {
        Ball sum = 0;
        // For a geometric signal with this bound each term is less than 1/1.3 = 0.77 of the one
        // before. After 120 terms that leaves about 2e-14, far below what agree tolerates.
        for (int n = 0; n < 120; ++n) sum = sum + signal(n) * power(at, -n);
        return agree(claimed, sum);
      }
      const bool is_laplace = kind == TransformKind::Laplace;
      const auto damped = [&](Ball t) { return signal(t) * exp(0 - (is_laplace ? at : at * i) * t); };
      return agree(claimed, quadrature(damped, is_laplace ? 0 : -INFINITY, INFINITY, 40));
    });
  }
}

}  // namespace
}  // namespace morvex_engine::calculus
