#include <array>
#include <memory_resource>
#include <new>
#include <unordered_map>

#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/surface.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-numeric/src/format/long_texts.hpp"

namespace zun_dialect_mathematica {
namespace {

using morvex_engine::Session;
using morvex_engine::TermId;
using morvex_ir::ApplicationHead;
using morvex_ir::Constant;
using morvex_ir::TermKind;

// A result may hold one term in very many places; it is converted once.
class Converter {
 public:
  explicit Converter(const Session& session) : session_(session), terms_(session.terms) {}

  WolframForm convert(TermId term) {
    if (!terms_.contains(term)) return WolframForm::symbol(to_string(term));
    const bool is_leaf = terms_.children(term).empty();
    if (is_leaf && !(terms_.number(term) && is_long(*terms_.number(term)))) return convert_leaf(term);
    if (const auto known = converted_.find(term); known != converted_.end()) return known->second;
    if (StackGuard::low()) throw std::bad_alloc();
    WolframForm form = is_leaf ? convert_leaf(term) : convert_compound(term);
    converted_.emplace(term, form);
    return form;
  }

 private:
  // Kept out of the recursion's frames.
  [[gnu::noinline]] WolframForm convert_leaf(TermId term) const {
    switch (terms_.node(term).kind()) {
      case TermKind::Number:
        return WolframForm::number(terms_.number(term)->clone());
      case TermKind::String:
        return WolframForm::string(*terms_.text(term));
      case TermKind::Symbol:
        return WolframForm::symbol(symbol_name(*terms_.symbol(term)));
      case TermKind::Boolean:
        return WolframForm::symbol(*terms_.boolean(term) ? "True" : "False");
      case TermKind::Null:
        return WolframForm::symbol("Null");
      case TermKind::Constant:
        return WolframForm::symbol(constant_name(terms_.node(term).constant()));
      case TermKind::Collection:
        return WolframForm::list({});
      case TermKind::Application:
        break;
    }
    // A function that is handed over, such as f in Map[f, v].
    return WolframForm::symbol(std::string(head_name(*terms_.head(term))));
  }

  WolframForm convert_compound(TermId term) {
    const morvex_ir::Children children = terms_.children(term);
    std::vector<WolframForm> parts;
    parts.reserve(children.size());
    const auto head = terms_.head(term);
    // f[x][y] is kept as an application of its head.
    const bool applies_first = head && head_name(*head) == "Application";
    for (const TermId child : children.subspan(applies_first)) parts.push_back(convert(child));
    if (!head) return WolframForm::list(std::move(parts));
    if (applies_first) return WolframForm::call(convert(children.front()), std::move(parts));
    // Extract would read the list as one path, not as several positions.
    const bool picks = head->is(morvex_ir::SemanticOperator::Extract) && parts.size() == 2 && parts[1].is_list();
    return WolframForm::call(picks ? "Part" : head_name(*head), std::move(parts));
  }

  std::string symbol_name(morvex_engine::SymbolId symbol) const {
    if (!terms_.symbols.contains(symbol)) return "";
    const std::string& name = terms_.symbols.name(symbol);
    return name == morvex_engine::imaginary_unit_name(session_) ? "I" : name;
  }
  static const char* constant_name(Constant constant) {
    return constant == Constant::Pi ? "Pi" : constant == Constant::E ? "E" : "Infinity";
  }
  std::string_view head_name(ApplicationHead head) const {
    if (const auto semantic = head.semantic()) return semantic_to_surface(*semantic);
    return session_.extensions.name(head).value_or("?");
  }

  const Session& session_;
  const morvex_ir::TermStore& terms_;
  // Small results find room in the converter itself.
  std::array<std::byte, 1024> room_;
  std::pmr::monotonic_buffer_resource memory_{room_.data(), room_.size()};
  std::pmr::unordered_map<TermId, WolframForm> converted_{&memory_};
};

}  // namespace

WolframForm wexpr_from_session(Session& session, TermId term) {
  return Converter(session).convert(session.as_written(term));
}

}  // namespace zun_dialect_mathematica
