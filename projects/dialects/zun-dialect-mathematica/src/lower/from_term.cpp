/*
 * Turns a term of the session back into a form in the surface language. wexpr_from_session first
 * asks the session for the term as written, then a Converter walks it from the top, building the
 * children before the form that holds them. Leaves are translated directly, while compound terms
 * and long numbers are remembered by their id for the length of one conversion. On the way out, a
 * few operators are respelled so that the form reads as the user would type it.
 */
#include <array>
#include <memory_resource>
#include <new>
#include <unordered_map>

#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/literal.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/lowering.hpp"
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

// A table whose bounds have to be computed is run as Map[Function[k, body], Range[start, end, step]].
std::optional<WolframForm> table_of(const WolframForm& function, const WolframForm& range) {
  if (!function.is_call("Function", 2) || !(range.is_call("Range", 2) || range.is_call("Range", 3)))
    return std::nullopt;
  const WolframForm& names = function.items()[0];
  const WolframForm& name = names.is_list() && names.items().size() == 1 ? names.items()[0] : names;
  // The variable of a table needs a real name, so a function with a slot name stays a Map.
  if (!name.symbol() || name.symbol()->starts_with(slot_prefix)) return std::nullopt;
  const auto bounds = range.items();
  // A start of 1 is dropped only when there is no step: Range[1, 5] gives {k, 5}, Range[2, 5]
  // gives {k, 2, 5} and Range[1, 9, 2] keeps all three bounds. A start that isn't a literal
  // integer compares unequal to 1 and is kept.
  const bool needs_start = bounds.size() == 3 || literal_integer(bounds[0]) != 1;
  std::vector<WolframForm> iterator{name};
  iterator.insert(iterator.end(), bounds.begin() + !needs_start, bounds.end());
  return WolframForm::call("Table", {function.items()[1], WolframForm::list(std::move(iterator))});
}

// A result may hold one term in very many places; it is converted once.
class Converter {
 public:
  explicit Converter(const Session& session) : session_(session), terms_(session.terms) {}

  WolframForm convert(TermId term) {
    // An id that the store doesn't hold is shown as its own text; the lookups below need a term
    // that exists.
    if (!terms_.contains(term)) return WolframForm::symbol(to_string(term));
    const bool is_leaf = terms_.children(term).empty();
    // Short leaves skip the map, as making them again is cheap. A long number is worth
    // remembering, so it goes on to the lookup.
    if (is_leaf && !(terms_.number(term) && is_long(*terms_.number(term)))) return convert_leaf(term);
    if (const auto known = converted_.find(term); known != converted_.end()) return known->second;
    // The recursion is as deep as the term is nested. Running low on stack is reported as an
    // exception that callers can catch, where an overflow would end the process.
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
    // The flag counts as 0 or 1, so an application's first child is skipped here and converted
    // below as the head: with children f[x] and y, parts holds just y.
    for (const TermId child : children.subspan(applies_first)) parts.push_back(convert(child));
    if (!head) return WolframForm::list(std::move(parts));
    if (applies_first) return WolframForm::call(convert(children.front()), std::move(parts));
    return as_typed(*head, std::move(parts));
  }

  // Some operators stand for more than the function of their name.
  [[gnu::noinline]] WolframForm as_typed(ApplicationHead head, std::vector<WolframForm> parts) const {
    using enum morvex_ir::SemanticOperator::Kind;
    if (head.is(Map) && parts.size() == 2) {
      if (auto table = table_of(parts[0], parts[1])) return *std::move(table);
    }
    // With a single operand there is no iterator, so the sum runs over the elements of a list,
    // which is spelled Total.
    if (head.is(Sum) && parts.size() == 1) return WolframForm::call("Total", std::move(parts));
    // Extract would read a list as one path, not as several positions.
    const bool picks = head.is(Extract) && parts.size() == 2 &&
                       (parts[1].is_list() || parts[1].is_call("Range") || parts[1].is_call("Span"));
    return WolframForm::call(picks ? "Part" : head_name(head), std::move(parts));
  }

  // The session has its own name for the imaginary unit, which is written as I. A symbol that the
  // store doesn't know gives an empty name.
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
  // Members are built in the order they are declared, so the buffer must come before this resource
  // and the resource before the map that allocates from it. Memory is given back only when the
  // converter goes; past 1024 bytes it comes from the default resource.
  std::pmr::monotonic_buffer_resource memory_{room_.data(), room_.size()};
  std::pmr::unordered_map<TermId, WolframForm> converted_{&memory_};
};

}  // namespace

// Each call has its own converter, so no remembered form outlives a change to the session's terms.
WolframForm wexpr_from_session(Session& session, TermId term) {
  return Converter(session).convert(session.as_written(term));
}

}  // namespace zun_dialect_mathematica
