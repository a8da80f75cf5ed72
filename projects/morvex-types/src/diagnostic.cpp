/*
 * Holds the contents of a diagnostic in a record on the heap and renders it as text. The chained
 * setters write into the record and pass it on by move, so one record serves a whole building
 * expression. Rendering joins the text of the code with the two maps.
 */
#include "morvex-types/src/diagnostic.hpp"

#include <ostream>

namespace morvex_types {

namespace {

// Made from the same list as the enum, so the number of a code is the index of its text.
constexpr std::string_view code_texts[] = {
#define X(name, text) text,
    MORVEX_DIAGNOSTIC_CODES(X)
#undef X
};
// Adding or removing a code stops the build here; two codes that change places in the middle go
// unnoticed.
static_assert(std::size(code_texts) == 74 && static_cast<int>(DiagnosticCode::SamplingCancelled) == 73);

void append_map(std::string& text, std::string_view name, const DiagnosticMap& map) {
  if (map.empty()) return;
  text.append(" ").append(name).append("={");
  std::string_view separator;
  // The map is sorted, so entries come in order of their keys and not as they were added.
  for (const auto& [key, value] : map) {
    text.append(separator).append(key).append("=").append(value.to_string());
    separator = ", ";
  }
  text += '}';
}

}  // namespace

std::string_view as_str(DiagnosticCode code) { return code_texts[static_cast<std::size_t>(code)]; }

std::string DiagnosticValue::to_string() const {
  return std::visit(
      [](const auto& value) -> std::string {
        using T = std::remove_cvref_t<decltype(value)>;
        // Flags need a branch of their own, as std::to_string would turn true into 1.
        if constexpr (std::is_same_v<T, std::string>)
          return value;
        else if constexpr (std::is_same_v<T, bool>)
          return value ? "true" : "false";
        else
          return std::to_string(value);
      },
      value_);
}

struct Diagnostic::Record {
  DiagnosticCode code;
  Severity severity;
  DiagnosticMap args = {}, details = {};
  std::optional<SourceSpan> span = {};
  std::optional<DiagnosticPath> path = {};

  // Severity, span and path count here, though the text leaves them out.
  bool operator==(const Record&) const = default;
};

Diagnostic::Diagnostic(DiagnosticCode code, Severity severity) : record_(new Record{code, severity}) {}
// Copies the record itself, so the two diagnostics change independently; a moved-from source gives
// another empty one.
Diagnostic::Diagnostic(const Diagnostic& other) : record_(other.record_ ? new Record(*other.record_) : nullptr) {}
// Defined here because deleting needs the complete Record.
void Diagnostic::destroy() { delete record_; }

Diagnostic Diagnostic::arg(std::string_view key, DiagnosticValue value) && {
  record_->args.insert_or_assign(std::string(key), std::move(value));
  // Hands over the pointer, not the maps; the object it was called on is left empty.
  return std::move(*this);
}
Diagnostic Diagnostic::detail(std::string_view key, DiagnosticValue value) && {
  record_->details.insert_or_assign(std::string(key), std::move(value));
  return std::move(*this);
}
Diagnostic Diagnostic::at(SourceSpan span) && {
  record_->span = span;
  return std::move(*this);
}
Diagnostic Diagnostic::along(DiagnosticPath path) && {
  record_->path = std::move(path);
  return std::move(*this);
}

DiagnosticCode Diagnostic::code() const { return record_->code; }
Severity Diagnostic::severity() const { return record_->severity; }
const DiagnosticMap& Diagnostic::args() const { return record_->args; }
const DiagnosticMap& Diagnostic::details() const { return record_->details; }
const std::optional<SourceSpan>& Diagnostic::span() const { return record_->span; }
const std::optional<DiagnosticPath>& Diagnostic::path() const { return record_->path; }

std::string Diagnostic::to_string() const {
  std::string text(as_str(code()));
  append_map(text, "args", args());
  append_map(text, "details", details());
  return text;
}

// Reads both records, so neither side may be moved from.
bool operator==(const Diagnostic& left, const Diagnostic& right) { return *left.record_ == *right.record_; }

std::ostream& operator<<(std::ostream& out, const Diagnostic& diagnostic) { return out << diagnostic.to_string(); }

}  // namespace morvex_types
