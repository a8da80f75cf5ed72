/*
 * Compares the whole printed text of errors: a source id absent and present, a single quote
 * escaped in a character, and quotes, a backslash, a newline and a control byte escaped in a
 * string, where π stays as it is.
 */
#include "vek-core/src/error.hpp"

#include <gtest/gtest.h>

namespace vek_core {
namespace {

TEST(VekError, Printed) {
  const std::pair<VekError, std::string_view> rows[] = {
      {{VekErrorKind::SyntaxError, {"Call missing head", uint64_t{7}, std::optional<uint32_t>()}},
       R"(SyntaxError { message: "Call missing head", offset: 7, source_id: None })"},
      {{VekErrorKind::UnexpectedCharacter, {VekError::Character{"'"}, uint64_t{0}, std::optional<uint32_t>(3)}},
       R"(UnexpectedCharacter { character: '\'', offset: 0, source_id: Some(3) })"},
      {{VekErrorKind::CustomError, {"a \"b\"\\\n\x1b π"}}, R"(CustomError { message: "a \"b\"\\\n\u{1b} π" })"},
  };
  for (const auto& [error, text] : rows) EXPECT_EQ(error.to_string(), text);
}

}  // namespace
}  // namespace vek_core
