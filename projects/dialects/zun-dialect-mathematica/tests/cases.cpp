// The case tables, from text to text without the Node.js module: until that evaluates, this is what reads them.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-mathematica/src/render.hpp"
#include "morvex-engine/src/api/engine.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace zun_dialect_mathematica {
namespace {

// One entry of a table. waits marks an answer that isn't expected to be right yet.
struct Case {
  std::string source, answer;
  bool waits = false;
};

// A case is a run of lines up to an empty one: those with ">" are its source, the others its
// answer. Outside of a case, a line with "@ " names the dialect of what follows, and other text is
// ignored.
std::vector<Case> read_table(const std::filesystem::path& path) {
  std::vector<Case> cases;
  std::ifstream file(path);
  bool inside = false, is_other_dialect = false;
  for (std::string line; std::getline(file, line);) {
    const auto append = [&line](std::string& text, size_t from) {
      // The newline goes between lines, so a bare ">" after the first source line still adds an
      // empty line to the source.
      if (!text.empty()) text += '\n';
      if (from < line.size()) text += line.substr(from);
    };
    if (line.empty()) {
      inside = false;
    } else if (!inside && line.starts_with("@ ")) {
      is_other_dialect = line != "@ mathematica";
    } else if (is_other_dialect) {
      // No case is made here, but inside is still kept, so that an answer line with "@ " isn't
      // taken for a new dialect.
      inside |= line[0] == '>';
    } else if (line[0] == '>') {
      if (!std::exchange(inside, true)) cases.emplace_back();
      const bool waits = line.starts_with(">?");
      cases.back().waits |= waits;
      // Cuts off "> " or ">? ", so the character after the mark is dropped whatever it is.
      append(cases.back().source, waits ? 3 : 2);
    } else if (inside) {
      append(cases.back().answer, 0);
    }
  }
  return cases;
}

// The answer's text, or "! " and why there is none.
std::string evaluate(const std::string& source) {
  // A session for each case, so definitions can't leak from one to the next.
  morvex_engine::Session session;
  const auto form = parse_mathematica(source);
  if (!form) return "! " + form.error().message;
  try {
    const auto result = morvex_engine::MorvexEngine::execute_request(session, lower_request(session, *form));
    if (!result) return "! " + result.error().to_string();
    const auto term = session.results.require_symbolic_term(*result);
    return term ? render(wexpr_from_session(session, *term)) : "! " + term.error().to_string();
  } catch (const std::exception& error) {
    return std::string("! ") + error.what();
  }
}

TEST(Cases, Answers) {
  // The path is relative, and directory_iterator throws if the tests are run from a directory
  // without it.
  for (const auto& table : std::filesystem::directory_iterator("tests/cases")) {
    const auto name = table.path().stem();
    // Pictures have no such text, and solutions are followed by how sure they are.
    if (table.path().extension() != ".txt" || name == "plots" || name == "solving") continue;
    for (const Case& entry : read_table(table.path())) {
      const std::string actual = evaluate(entry.source);
      const bool refused = entry.answer.starts_with("! ") && actual.starts_with("! ");
      // An expected refusal needs only to be part of the actual message, but an answer has to
      // match in full.
      const bool right = refused ? actual.find(entry.answer.substr(2)) != actual.npos : actual == entry.answer;
      // A waiting case that comes out right fails too, so the marks can't go stale.
      EXPECT_FALSE(right && entry.waits) << entry.source << "\nanswers now: take its question mark off";
      EXPECT_TRUE(right || entry.waits) << entry.source << "\nexpected: " << entry.answer << "\nactual: " << actual;
    }
  }
}

}  // namespace
}  // namespace zun_dialect_mathematica
