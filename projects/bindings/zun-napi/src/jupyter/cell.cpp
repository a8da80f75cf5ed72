/*
 * Turns the text of one cell into an answer: it parses the text, tries to draw it as a plot, and
 * otherwise evaluates the parsed form and renders the simplified result. The drawing is tried on
 * the lowered expression before evaluation, so a plot ends the work there. Errors travel up as
 * expected values until the public function reduces them, and exceptions as well, to plain text.
 */
#include "bindings/zun-napi/src/jupyter/cell.hpp"

#include "base/src/try.hpp"
#include "base/src/unicode.hpp"
#include "bindings/zun-napi/src/caught.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-mathematica/src/plot.hpp"
#include "dialects/zun-dialect-mathematica/src/render.hpp"

namespace zun_napi::jupyter {
namespace {

using namespace zun_dialect_mathematica;
using session::TermId;

// A notebook shows no coverage, and some solutions look like all. Any other value can be partial for many reasons.
std::string remark_on(const morvex_engine::ResultRecord& value) {
  // A result may have no provider, so its presence is tested before its kind.
  const auto& provider = value.details().provider;
  const bool is_solved = provider && provider->kind == morvex_engine::ProviderKind::Solve;
  return is_solved && value.coverage == morvex_engine::ResultCoverage::Partial ? " (* there may be more solutions *)"
                                                                               : "";
}

session::Outcome<CellOutput> evaluate(session::Session& front, std::string_view code) {
  code = trim(code);
  // An empty cell ends here as a success, before the parser sees it.
  if (code.empty()) return Text{};
  const WolframForm form = TRY(parse_mathematica(code));

  // Plots are drawn as they were typed.
  const TermId typed = lower_wexpr(front.engine(), form);
  if (auto picture = TRY(try_plot_svg(front.engine(), typed))) {
    return Svg{*std::move(picture), render(wexpr_from_session(front.engine(), typed))};
  }

  const auto value = TRY(front.evaluate_wolfram_form(form));
  const auto simplified = TRY(front.simplify_outcome(TRY(front.try_project_symbolic(value.result))));
  // The remark is looked up under the evaluated value, not the simplified one, because its
  // provider and coverage are what the remark depends on.
  return Text{front.render_as_wolfram(TRY(front.try_project_symbolic(simplified.result))) +
              remark_on(*front.engine().results.get(value.result))};
}

}  // namespace

std::expected<CellOutput, std::string> evaluate_mathematica(session::Session& front, std::string_view code) {
  try {
    auto output = evaluate(front, code);
    if (!output) return std::unexpected(std::move(output).error().message);
    return *std::move(output);
  } catch (...) {
    return std::unexpected(caught_text());
  }
}

}  // namespace zun_napi::jupyter
