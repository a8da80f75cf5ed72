// Forms written out with every head, so that a table can say what a text means.
#pragma once

#include <string>

#include "dialects/zun-dialect-mathematica/src/form.hpp"

namespace zun_dialect_mathematica {

inline std::string full_form(const WolframForm& form) {
  if (form.symbol()) return *form.symbol();
  if (form.text()) return "'" + *form.text() + "'";
  if (form.number()) return form.number()->to_render_string() + (form.number()->get_if<double>() ? "." : "");
  std::string text = form.head() ? full_form(*form.head()) + "[" : "{";
  for (const WolframForm& item : form.items()) text += full_form(item) + ", ";
  if (!form.items().empty()) text.resize(text.size() - 2);
  return text + (form.head() ? "]" : "}");
}

}  // namespace zun_dialect_mathematica
