// For tables of tests: a failure in one line, "kestil_unknown_column 未知列 `q` column=q", or "none".
#pragma once

#include <string>

#include "kestil-types/src/diagnostic.hpp"

template <class T>
std::string failure_text(const kestil_types::Result<T>& result) {
  if (result) return "none";
  const kestil_types::Diagnostic& failure = result.error();
  std::string text = std::string(as_str(failure.code)) + " " + failure.message;
  for (const auto& [key, value] : failure.params) text += " " + key + "=" + value;
  return text;
}
