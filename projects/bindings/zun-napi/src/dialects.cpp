/*
 * Turns dialect names into the enum and back, and sends source text to the parser or evaluator of
 * the chosen dialect. SimpleMath passes the lookup by name, but parsing and evaluating in it end
 * in a refusal. Refusals travel as values in the Outcome, and TRY hands those of the parsers on to
 * the caller.
 */
#include "bindings/zun-napi/src/dialects.hpp"

#include <utility>

#include "base/src/try.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-matlab/src/lower/names.hpp"
#include "dialects/zun-dialect-matlab/src/parse.hpp"

namespace zun_napi {
std::string_view display_name(Dialect dialect) {
  static constexpr std::string_view names[] = {"simple-math", "mathematica", "matlab"};
  // The enumerator's value is the index, so the names must stay in the order of the enum: Matlab
  // is 2 and gives "matlab".
  return names[std::to_underlying(dialect)];
}

session::Outcome<Dialect> dialect_from_str(const std::optional<std::string>& name) {
  if (!name) return zun_types::refusal("dialect is required (mathematica | matlab | simple-math)");
  // A short form for input only; display_name() gives such a dialect back as "simple-math".
  if (*name == "sm") return Dialect::SimpleMath;
  for (const Dialect dialect : {Dialect::SimpleMath, Dialect::Mathematica, Dialect::Matlab}) {
    if (*name == display_name(dialect)) return dialect;
  }
  if (*name == "auto") return zun_types::refusal("dialect auto is removed. pass an explicit dialect");
  return zun_types::refusal("unknown dialect: " + *name);
}

session::Outcome<HeldForm> parse_held(std::string_view source, Dialect dialect) {
  switch (dialect) {
    case Dialect::Mathematica:
      return TRY(zun_dialect_mathematica::parse_mathematica(source));
    case Dialect::Matlab:
      return TRY(zun_dialect_matlab::parse_matlab_form(source));
    case Dialect::SimpleMath:
      break;
  }
  return zun_types::refusal("simple-math dialect is off the current delivery route");
}

bool is_name(std::string_view text, Dialect dialect) {
  if (dialect == Dialect::SimpleMath) return true;
  // Parsing alone isn't enough: "x + 1" parses but is no name. The symbol must also equal the
  // whole text, so that a name the parser reads out of a different spelling is refused. Text that
  // doesn't parse is no name either.
  const auto is_that_name = [&](const auto& form) { return is_name(form) && form.is_symbol(text); };
  const auto form = parse_held(text, dialect);
  return form && std::visit(is_that_name, *form);
}

session::Outcome<zun_types::EvalOutcome> evaluate_source(session::Session& session, std::string_view source,
                                                         Dialect dialect) {
  switch (dialect) {
    case Dialect::Mathematica:
      return session.evaluate_mathematica(source);
    case Dialect::Matlab:
      return session.evaluate_matlab(source);
    case Dialect::SimpleMath:
      break;
  }
  return zun_types::refusal("simple-math dialect is off the current delivery route (lowercase Form, not Mathematica)");
}

}  // namespace zun_napi
