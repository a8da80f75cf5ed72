// What the solver's routines give, as text.
#pragma once

#include <string>

#include "morvex-engine/src/domains/solve/solution.hpp"

namespace morvex_engine::solve {

// "CODE details={a=b, c=d}" as "b d": the values in the order of their keys.
inline std::string words_of(const Diagnostic& failure) {
  const std::string text = failure.to_string();
  std::string words;
  for (size_t at = text.find('=', text.find('{')); at != std::string::npos; at = text.find('=', at + 1)) {
    words += (words.empty() ? "" : " ") + text.substr(at + 1, text.find_first_of(",}", at) - at - 1);
  }
  return words;
}

// "Complete {1 1/2} {2 3}"; a member of an infinite family is followed by dots.
inline std::string text_of(const SolutionSet& set) {
  std::string text(as_str(set.coverage));
  for (const SolutionBranch& branch : set.branches) {
    for (const auto& value : branch.values)
      text += (&value == branch.values.data() ? " {" : " ") + value.to_render_string();
    text += branch.form == SolutionBranch::Form::Particular ? "}..." : "}";
  }
  return text;
}

}  // namespace morvex_engine::solve
