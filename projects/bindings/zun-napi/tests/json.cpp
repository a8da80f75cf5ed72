/*
 * Checks the way from JSON text to engine terms and back: read makes a value from text,
 * json_to_term puts it into a session, term_to_json takes it out again and write prints it. Most
 * tests go through this chain and compare the final text, with errors marked by "! ". The others
 * look at what the chain must refuse: terms that have no JSON form, texts that are broken or too
 * deep, and results that would be too large.
 */
#include "bindings/zun-napi/src/json.hpp"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <variant>

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace zun_napi::json {
namespace {

using namespace morvex_engine;

// A list within a list, so nested(3) is "[[[]]]".
std::string nested(size_t levels) { return std::string(levels, '[') + std::string(levels, ']'); }

std::string written(const Session& session, TermId term) {
  const auto value = term_to_json(session.terms, term);
  return value ? write(*value).value() : "! " + value.error();
}

TEST(Json, NumbersBecomeIntegersOrMachineNumbers) {
  // The type of the expected value picks the check. A whole number that fits into 64 bits becomes
  // an exact integer however it is written, so 1e3 gives 1000 and -0.0 gives 0. One past the
  // largest, 9223372036854775808, becomes the double 2^63, and 18446744073709551615 is rounded to
  // 2^64.
  const std::pair<const char*, std::variant<int64_t, double>> rows[] = {
      {"9223372036854775807", INT64_MAX},
      {"-9223372036854775808", INT64_MIN},
      {"-9.223372036854775808e18", INT64_MIN},
      {"1e3", 1000},
      {"-0.0", 0},
      {"9223372036854775808", 0x1p63},
      {"18446744073709551615", 0x1p64},
      {"-9223372036854777856", -0x1.0000000000001p63},
      {"1.5", 1.5},
      {"0.1", 0x1.999999999999ap-4},
  };
  for (const auto& [text, expected] : rows) {
    Session session;
    const NumericValue& number = *session.terms.number(json_to_term(session, read(text).value()).value());
    if (const auto* integer = std::get_if<int64_t>(&expected)) {
      EXPECT_EQ(number.kind(), morvex_numeric::NumericKind::Integer) << text;
      EXPECT_EQ(number.as_exact_integer(), *integer) << text;
    } else {
      // Has to stop the test on failure, as the next line reads through this pointer.
      ASSERT_TRUE(number.get_if<double>()) << text;
      EXPECT_EQ(*number.get_if<double>(), std::get<double>(expected)) << text;
    }
  }
}

TEST(Json, ValuesComeBack) {
  const char* rows[] = {"null", "[]", R"([true,[false,[],[[-7]]],"\u0000\"é\n",0.1,1e+300,5e-324])"};
  for (const char* text : rows) {
    Session session;
    const TermId term = json_to_term(session, read(text).value()).value();
    // The rows are in the writer's own form, without spaces and with its escapes, so the text must
    // return byte for byte.
    EXPECT_EQ(written(session, term), text);
    // Reading the same value twice into one session gives the same term id, not a second copy.
    EXPECT_EQ(json_to_term(session, read(text).value()), term);
  }
}

TEST(Json, TermsWithoutJsonAreRefused) {
  Session session;
  const TermId x = push_symbol_name(session, "x");
  const TermId sum = push_semantic(session, SemanticOperator::Add, {x, push_int(session, 1)});
  // Evaluated rather than only built, so that the term is a number and not an unevaluated power.
  const auto power = [&](int exponent) {
    return session
        .evaluate(push_semantic(session, SemanticOperator::Power, {push_int(session, 10), push_int(session, exponent)}))
        .value();
  };
  // The exact 10^30 can be written as a double, while 10^400 is beyond the largest double, about
  // 1.8e308, and is refused. An infinity becomes null. The id 1000 lies past the few terms made
  // here.
  const std::pair<TermId, std::string> rows[] = {
      {push_list(session, {push_int(session, 1), x}), "! term_not_json_surface:symbol_atom"},
      {push_constant(session, Constant::Pi), "! term_not_json_surface:atom_not_json"},
      {sum, "! term_not_json_surface:unevaluated_application head=" +
                std::string(SemanticOperator(SemanticOperator::Add).debug_label()) + " argc=2"},
      {push_extension(session, "f", {}), "! term_not_json_surface:unevaluated_application head=extension argc=0"},
      {TermId(1000), "! term_out_of_range"},
      {power(30), "1e+30"},
      {power(400), "! number_not_json_representable"},
      {push_number(session, NumericValue::rational_i64(1, 4).value()), "0.25"},
      {push_number(session, __builtin_inf()), "null"},
  };
  for (const auto& [term, expected] : rows) EXPECT_EQ(written(session, term), expected);
  EXPECT_EQ(json_to_term(session, read(R"([1, [{"a": 2}]])").value()).error(),
            "json_object_not_supported_in_harness_contract");

  // A gigabyte from a few terms that share their parts.
  TermId shared = push_string(session, std::string(1 << 20, 'a'));
  // Ten rounds give 2^10 uses of a text of 2^20 bytes, so the size must be noticed from the
  // written length and not from the number of terms.
  for (int i = 0; i < 10; ++i) shared = push_list(session, {shared, shared});
  EXPECT_EQ(written(session, shared), "! term_not_json_surface:too_large");
}

TEST(Json, TextIsReadWholeOrRefused) {
  // The depth limit is exact: 128 levels are read, 129 are refused below.
  EXPECT_TRUE(read(" \n" + nested(128) + "\t"));
  // Brackets inside texts, also after an escaped quote, are not structure.
  EXPECT_TRUE(read(R"(["\"[[", "\\", {"[": "]"}])"));
  // The length is given for "1\0" because the zero byte would otherwise end the text and leave a
  // valid "1".
  for (const std::string& text :
       {nested(129), std::string(1 << 20, '['), std::string("1\0", 2), std::string("1 2"), std::string("[1,]"),
        std::string("1e999"), std::string("\"\xff\""), std::string("\"\\ud800\""), std::string()}) {
    EXPECT_FALSE(read(text)) << text.substr(0, 20);
  }
  // What was read may be secret.
  for (const char* text : {R"({"key": "secret)", R"({"key": "secret" "secret"})", R"({"key": secret})", "[1e999]"}) {
    const std::string error = read(text).error();
    EXPECT_TRUE(error.starts_with("parse error") && !error.contains("secret") && !error.contains("999")) << error;
  }
  // Keys come out sorted, and a byte that is not UTF-8 is replaced by U+FFFD instead of making the
  // write fail.
  EXPECT_EQ(write(Value{{"b", "\xff"}, {"a", {1, 2.5}}}), "{\"a\":[1,2.5],\"b\":\"\xef\xbf\xbd\"}");
}

// Deeper than what is read.
TEST(Json, DeepTermsAreWritten) {
  constexpr int levels = 2000;
  Session session;
  TermId term = push_list(session, {});
  for (int i = 1; i < levels; ++i) term = push_list(session, {term});
  // EXPECT_TRUE keeps a failure from printing two texts of 4,000 characters.
  EXPECT_TRUE(written(session, term) == nested(levels));
}

}  // namespace
}  // namespace zun_napi::json
