/*
 * Checks that a form printed by render can be parsed again and still means the same. One test pins
 * exact texts, while the others take forms from tables of operators and atoms or from random text,
 * print them, parse the result and compare. The comparison goes through Value, a number computed
 * from the tree modulo a prime, because the parser may hand back a different tree with the same
 * meaning. The last test covers forms that share nodes so heavily that their text would be far too
 * long.
 */
#include "dialects/zun-dialect-mathematica/src/render.hpp"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <functional>
#include <new>

#include "base/src/random.hpp"
#include "base/src/unicode.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-mathematica/tests/full_form.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace zun_dialect_mathematica {
namespace {

using morvex_numeric::Complex;
using morvex_numeric::NumericValue;

// -1 is read as a product, while results have a number there.
WolframForm with_negative_numbers(const WolframForm& form) {
  if (form.is_call("Times", 2) && form.items()[1].number()) {
    const auto factor = form.items()[0].number()->as_exact_integer();
    const auto number = form.items()[1].number()->as_exact_integer();
    // Times[-1, 5] turns into the number -5 here, while a second factor without an exact integer
    // value leaves the product alone.
    if (factor == -1 && number) return WolframForm::number(-*number);
  }
  return form.map(with_negative_numbers);
}

// Pins the exact text, including where brackets and spaces go, which the tests that read back
// cannot see: they would accept superfluous brackets. Sources are written with explicit heads, so
// each row fixes the tree that is printed.
TEST(Render, Texts) {
  constexpr std::pair<std::string_view, std::string_view> rows[] = {
      {"Plus[a, b, c]", "a + b + c"},
      {"Plus[a]", "Plus[a]"},
      {"Plus[a, Times[-1, b]]", "a - b"},
      {"Plus[a, Times[-1, Power[b, -1]]]", "a - 1/b"},
      {"Plus[Times[a, Power[d, -1]], Times[b, Power[d, -1]]]", "(a + b)/d"},
      {"Plus[a, Rule[b, c]]", "a + (b -> c)"},
      {"Subtract[a, Plus[b, c]]", "a - (b + c)"},
      {"Times[a, Plus[b, c]]", "a*(b + c)"},
      {"Times[-1, Plus[a, b]]", "-(a + b)"},
      {"Times[-1, Times[a, b]]", "-a*b"},
      {"Times[-1, Power[x, -1]]", "-1/x"},
      {"Times[-1, Power[x, 2]]", "-(x^2)"},
      {"Times[-1, Times[-1, x]]", "-(-x)"},
      {"Times[-1, Divide[Times[Times[-1, x], y], z]]", "-(-x*y/z)"},
      {"{Power[Composition[f, g], 2], Composition[f, Power[g, 2]]}", "{f@*g^2, f@*(g^2)}"},
      {"Times[-1, x, y]", "-1*x*y"},
      {"Times[Plus, x]", "(Plus)*x"},
      {"Power[Plus[x, 1], -1]", "(x + 1)^(-1)"},
      {"Power[2, -1]", "2^(-1)"},
      {"Power[Power[x, 2], 3]", "(x^2)^3"},
      {"Power[2, Power[q, -1]]", "2^(1/q)"},
      {"Divide[a, Times[b, c]]", "a/(b*c)"},
      {"Function[Plus[Slot[1], 1]]", "# + 1 &"},
      {"Function[Plus[Slot[1], 1]][3]", "# + 1 &[3]"},
      {"Function[Rule[a, b]]", "a -> b &"},
      {"{Slot[2], SlotSequence[1], Slot[0], Slot[-1]}", "{#2, ##, #0, Slot[-1]}"},
      {"ReplaceAll[x, Rule[x, 1]]", "x /. x -> 1"},
      {"Part[Plus[a, b], 1]", "(a + b)[[1]]"},
      {"Part[m, 1, 2]", "Part[m, 1, 2]"},
      {"Derivative[1][f][x]", "f'[x]"},
      {"Derivative[1][Plus[f, g]]", "(f + g)'"},
      {"Derivative[2][f]", "Derivative[2][f]"},
      {"Plus[f, g][x]", "(f + g)[x]"},
      {"f[x][y, {}]", "f[x][y, {}]"},
      {R"("a \"b\" \\ c")", R"("a \"b\" \\ c")"},
  };
  for (const auto& [source, text] : rows) EXPECT_EQ(render(with_negative_numbers(*parse_mathematica(source))), text);
  // A backslash without a partner gets one.
  EXPECT_EQ(render(WolframForm::string(R"(a\"b\)")), R"("a\\\"b\\")");
}

// What a form is worth modulo a prime, with a number for each name. Sums, products and powers are computed; any other
// head mixes the values of its arguments, so two forms are worth the same only when they mean the same.
class Value {
 public:
  // Works from the leaves up. The small constants given to mix and mixed, 1 to 8, keep kinds
  // apart, so the name s and the string "s" get different values although their characters hash
  // alike. A new kind of value needs a constant of its own.
  static uint64_t of(const WolframForm& form) {
    if (form.number()) return of_number(*form.number());
    if (form.symbol()) return *form.symbol() == "I" ? imaginary : mix(std::hash<std::string>()(*form.symbol()), 1);
    if (form.text()) return mix(std::hash<std::string>()(*form.text()), 2);
    std::vector<uint64_t> values;
    for (const WolframForm& item : form.items()) values.push_back(of(item));
    if (form.is_list()) return mixed(3, values);
    if (form.is_call("Plus")) return fold(values, [](uint64_t a, uint64_t b) { return (a + b) % prime; });
    if (form.is_call("Times")) return fold(values, times);
    // Adding the prime first keeps the unsigned difference from wrapping: 2 - 5 becomes 998244350.
    if (form.is_call("Subtract", 2)) return (values[0] + prime - values[1]) % prime;
    // Dividing is multiplying by the inverse, which is the power prime - 2 by Fermat's little
    // theorem. The inverse of 2 comes out as 499122177. A divisor worth 0 makes the quotient 0.
    if (form.is_call("Divide", 2)) return times(values[0], power(values[1], prime - 2));
    if (form.is_call("Power", 2)) return power_by_value(values[0], values[1]);
    // a@*b@*c reads as two compositions.
    if (form.is_call("Composition")) return fold(values, [](uint64_t a, uint64_t b) { return mix(mix(a, 4), b); });
    if (form.is_call("RightComposition")) return fold(values, [](uint64_t a, uint64_t b) { return mix(mix(a, 5), b); });
    // The head is a form too, so in Derivative[1][f] the value of Derivative[1] takes part. Mixing
    // in 6 keeps f[] apart from the bare name f.
    return mixed(mix(of(*form.head()), 6), values);
  }

 private:
  // Being below 2^30, it lets the product of two reduced values fit in 64 bits. It is also one
  // more than a multiple of 4, which a square root of -1 requires.
  static constexpr uint64_t prime = 998244353;

  static uint64_t times(uint64_t a, uint64_t b) { return a * b % prime; }
  // Squares the base once per bit of the exponent. For 5, binary 101, the result takes in base and
  // then base^4. An exponent of 0 gives 1.
  static uint64_t power(uint64_t base, uint64_t exponent) {
    uint64_t result = 1;
    for (; exponent > 0; exponent >>= 1, base = times(base, base))
      if (exponent & 1) result = times(result, base);
    return result;
  }
  // Only small whole exponents are powers here.
  static uint64_t power_by_value(uint64_t base, uint64_t exponent) {
    // The exponent arrives already reduced, so a small negative one lies just under the prime: -2
    // is 998244351, and the next line takes the inverse of base^2. Others, such as 1/2, are mixed
    // in without being computed.
    if (exponent < 100) return power(base, exponent);
    if (prime - exponent < 100) return power(power(base, prime - exponent), prime - 2);
    return mix(mix(base, 7), exponent);
  }
  static uint64_t mix(uint64_t a, uint64_t b) {
    // The two arguments are treated differently, so swapping them changes the result. The last
    // remainder brings it below the prime, as times and the subtraction in of expect.
    uint64_t state = a * 0x9e3779b97f4a7c15 + b + 1;
    state = (state ^ state >> 30) * 0xbf58476d1ce4e5b9;
    state = (state ^ state >> 27) * 0x94d049bb133111eb;
    return (state ^ state >> 31) % prime;
  }
  static uint64_t mixed(uint64_t seed, const std::vector<uint64_t>& values) {
    // Each step depends on the seed so far, so the order of the values counts: {a, b} and {b, a}
    // differ.
    for (const uint64_t value : values) seed = mix(seed, value);
    return seed;
  }
  template <class Operation>
  static uint64_t fold(const std::vector<uint64_t>& values, Operation operation) {
    // A call without arguments, such as Plus[], makes at throw std::out_of_range. A single
    // argument is returned unchanged, so Plus[a] is worth as much as a.
    uint64_t result = values.at(0);
    for (size_t i = 1; i < values.size(); ++i) result = operation(result, values[i]);
    return result;
  }
  static uint64_t whole(int64_t number) {
    // The remainder of a negative number is negative or zero in C++, hence the added prime: -1
    // becomes 998244352, while 5 stays 5.
    return static_cast<uint64_t>(number % int64_t{prime} + int64_t{prime}) % prime;
  }
  static uint64_t of_number(const NumericValue& number) {
    if (const auto* fraction = number.get_if<morvex_numeric::Rational>()) {
      // 3/2 becomes 3 * 499122177 modulo the prime, which is 499122178. Numerator and denominator
      // must both fit in 64 bits.
      return times(whole(*fraction->numerator().to_i64()), power(whole(*fraction->denominator().to_i64()), prime - 2));
    }
    if (const auto* complex = number.get_if<Complex>()) {
      // Both parts must be held as doubles, and the casts cut off fractions, so complex numbers in
      // these tests should have whole parts.
      return (whole(static_cast<int64_t>(std::get<double>(complex->re()))) +
              times(whole(static_cast<int64_t>(std::get<double>(complex->im()))), imaginary)) %
             prime;
    }
    // 2.0 prints as 2.
    if (const double* machine = number.get_if<double>()) {
      if (*machine == std::trunc(*machine)) return whole(static_cast<int64_t>(*machine));
      // Other doubles are told apart by their bits, so the double 0.5 and the fraction 1/2 have
      // different values.
      return mix(std::bit_cast<uint64_t>(*machine), 8);
    }
    return whole(*number.as_exact_integer());
  }

  static const uint64_t imaginary;  // its square is -1
};
const uint64_t Value::imaginary = Value::power(3, (Value::prime - 1) / 4);

using Forms = std::vector<WolframForm>;

WolframForm name(const char* text) { return WolframForm::symbol(text); }
WolframForm complex(double re, double im) { return WolframForm::number(*Complex::try_new(re, im)); }

// Every way in which something is printed with an operator, and some without, around one or two operands.
const std::vector<std::function<WolframForm(WolframForm, WolframForm)>>& printed_operators() {
  using Form = WolframForm;
  // The returned lambda keeps only the pointer to the head, so heads must be string literals or
  // live as long.
  static const auto call = [](const char* head) {
    return [head](Form a, Form b) { return Form::call(head, {std::move(a), std::move(b)}); };
  };
  // Takes a second operand and ignores it, so that every entry of the table can be called alike.
  static const auto call_one = [](const char* head) {
    return [head](Form a, Form) { return Form::call(head, {std::move(a)}); };
  };
  // Static, like the helpers around it, because the lambdas in the table capture nothing and can
  // still use static variables.
  static const auto negated = [](Form a) { return Form::call("Times", {Form::number(-1), std::move(a)}); };
  static const auto inverse = [](Form a) { return Form::call("Power", {std::move(a), Form::number(-1)}); };
  static const std::vector<std::function<Form(Form, Form)>> operators = {
      call("Plus"),
      call("Subtract"),
      call("Times"),
      call("Divide"),
      call("Power"),
      call("Rule"),
      call("RuleDelayed"),
      call("MessageName"),
      call("Part"),
      call("Composition"),
      call("RightComposition"),
      call("f"),
      call_one("Function"),
      call_one("Plus"),
      [](Form a, Form b) {
        return Form::call("Plus", {a, name("m"), b});
      },
      [](Form a, Form b) {
        return Form::call("Times", {a, name("m"), b});
      },
      [](Form a, Form b) {
        return Form::call("Composition", {a, name("m"), b});
      },
      [](Form a, Form b) {
        return Form::call("Plus", {a, negated(b)});
      },
      [](Form a, Form b) {
        return Form::call("Plus", {a, negated(inverse(b))});
      },
      [](Form a, Form b) {
        // Both summands share the factor 1/d, once behind and once in front, which tests how a
        // common denominator is gathered. The entry after it uses an operand as that denominator.
        return Form::call("Plus",
                          {Form::call("Times", {a, inverse(name("d"))}), Form::call("Times", {inverse(name("d")), b})});
      },
      [](Form a, Form b) {
        return Form::call("Plus", {Form::call("Times", {a, inverse(b)}), Form::call("Times", {name("n"), inverse(b)})});
      },
      [](Form a, Form) { return negated(a); },
      [](Form a, Form) { return inverse(a); },
      [](Form a, Form) { return negated(inverse(a)); },
      [](Form a, Form) {
        return Form::call("Power", {a, Form::number(*NumericValue::rational_i64(-1, 2))});
      },
      [](Form a, Form) { return Form::call(Form::call("Derivative", {Form::number(1)}), {a}); },
      [](Form a, Form b) { return Form::call(std::move(a), {std::move(b)}); },
      [](Form a, Form b) {
        return Form::list({std::move(a), std::move(b)});
      },
  };
  return operators;
}

// Operands without operands of their own. Negative numbers, fractions and complex numbers are
// among them because their text can hold signs or operators, and Plus and Function because a bare
// operator name may need brackets.
const Forms& printed_atoms() {
  static const Forms atoms = {
      name("a"),
      name("b"),
      name("Plus"),
      name("Function"),
      WolframForm::string("s"),
      WolframForm::number(2),
      WolframForm::number(-1),
      WolframForm::number(-3),
      WolframForm::number(*NumericValue::rational_i64(3, 2)),
      WolframForm::number(*NumericValue::rational_i64(-3, 2)),
      complex(0, 1),
      complex(0, -1),
      complex(0, 2),
      complex(1, -2),
      WolframForm::call("Slot", {WolframForm::number(1)}),
      WolframForm::call("Slot", {WolframForm::number(-1)}),
      WolframForm::call("SlotSequence", {WolframForm::number(2)}),
  };
  return atoms;
}

// Compares values and not trees, since -3 may come back as a product. The assertion leaves only
// this function, so callers that loop have to ask HasFailure themselves.
void expect_reads_back(const WolframForm& form) {
  const std::string text = render(form);
  const auto read = parse_mathematica(text);
  ASSERT_TRUE(read) << text << " from " << full_form(form) << ": " << read.error().message;
  EXPECT_EQ(Value::of(*read), Value::of(form)) << text << " from " << full_form(form) << " reads " << full_form(*read);
}

// All pairs of printed operators, one inside the other, on the left and on the right.
TEST(Render, ReadsBack) {
  const WolframForm a = name("a"), b = name("b"), c = name("c");
  for (const auto& outer : printed_operators()) {
    for (const auto& inner : printed_operators()) {
      expect_reads_back(outer(inner(a, b), c));
      expect_reads_back(outer(c, inner(a, b)));
    }
    // A lone atom can need brackets as well, depending on the operator around it and the side it
    // is on.
    for (const WolframForm& atom : printed_atoms()) {
      expect_reads_back(outer(atom, c));
      expect_reads_back(outer(c, atom));
    }
  }
}

// Each level joins two smaller forms, so 4 levels draw at most 16 atoms. At level 0 an atom is
// forced, which ends the recursion.
WolframForm random_form(Random& random, int levels) {
  if (levels == 0 || random.one_in(4)) return printed_atoms()[random.below(printed_atoms().size())];
  // Drawn in two declarators, which are evaluated in order. As arguments of one call, their order
  // would be up to the compiler, and so would the forms drawn.
  WolframForm left = random_form(random, levels - 1), right = random_form(random, levels - 1);
  return printed_operators()[random.below(printed_operators().size())](std::move(left), std::move(right));
}

TEST(Render, ReadsBackWhenNestedAtRandom) {
  Random random;
  // Stops at the first failure, so one mistake does not fill the output with thousands of reports.
  for (int i = 0; i < 20000 && !HasFailure(); ++i) expect_reads_back(random_form(random, 4));
}

// Any text is parsed or refused, and what it means is printed as a text that means the same.
TEST(Render, ReadsBackWhateverIsTyped) {
  constexpr std::string_view pieces[] = {
      "a",   "List", "b",  "f",  "Rule", "SetDelayed", "2",  "0.5", "\"s\"", "#",  "##2", "_",   "__",
      "(",   ")",    "[",  "]",  "{",    "}",          "[[", "]]",  ",",     ";",  ":",   ".",   "+",
      "-",   "*",    "/",  "^",  "=",    "<",          ">",  "!",   "&",     "'",  "@",   "@@@", "//",
      "/@",  "//@",  "@*", "/*", ":=",   ":>",         "->", "::",  "?",     "??", "==",  "!!",  "===",
      "=!=", "!=",   "&&", "||", "(*",   "*)",         " ",  " ",   "\n",    "%",  "π",   "\"",  "\\"};
  Random random;
  int understood = 0;
  for (int i = 0; i < 50000 && !HasFailure(); ++i) {
    std::string text;
    for (uint64_t length = 1 + random.below(9); length > 0; --length) {
      // Half of the draws take one of the first seven pieces, which are names and a number.
      // Otherwise operators would prevail and few texts would parse, so those seven have to stay
      // in front.
      text += pieces[random.below(random.one_in(2) ? 7 : std::size(pieces))];
    }
    const auto form = parse_mathematica(text);
    // A string that ends with the text can end with half a pair.
    if (!form || trim(text).ends_with('\\')) continue;
    ++understood;
    const std::string printed = render(*form);
    const auto read = parse_mathematica(printed);
    ASSERT_TRUE(read) << text << " prints " << printed;
    EXPECT_EQ(Value::of(*read), Value::of(*form)) << text << " prints " << printed;
  }
  // Refused texts are skipped, so without this bound the test would also pass if the parser
  // refused everything.
  EXPECT_GT(understood, 1000);
}

// What is shared takes no room in a form, but it would in its text.
TEST(Render, RefusesTextsWithoutEnd) {
  WolframForm form = name("x");
  // Each round doubles the text but adds a single node: after 60 rounds the form stands for 2^60
  // copies of x.
  for (int i = 0; i < 60; ++i) form = WolframForm::call("f", {form, form});
  EXPECT_THROW(render(form), std::bad_alloc);
  WolframForm other = WolframForm::call("f", {form, name("y")});
  // Comparing a form with itself must work at this size, while comparing two different large forms
  // must throw instead of walking through them.
  EXPECT_EQ(form, form);
  EXPECT_THROW((void)(form == other), std::bad_alloc);
}

}  // namespace
}  // namespace zun_dialect_mathematica
