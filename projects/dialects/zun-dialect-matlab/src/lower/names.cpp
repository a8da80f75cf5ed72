/*
 * Tells variables, functions of the user and built-in names apart while lowering walks through an
 * input. Names keeps the assigned names and the parameters itself, and asks the session for
 * bindings, at Place::Input only, and for function rules. Each assign changes later answers, so
 * statements have to be lowered in the order in which they run.
 */
#include "dialects/zun-dialect-matlab/src/lower/names.hpp"

#include <algorithm>

#include "dialects/zun-dialect-matlab/src/surface.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace zun_dialect_matlab {

// The bool counts as 0 or 1: a Part form holds what is subscripted as its first item, which is
// skipped.
Forms typed_arguments(const MatlabForm& call) { return call.items().subspan(call.is_call("Part")); }

Forms rows_of(const MatlabForm& list) {
  // A flat list such as [1, 2] is its own single row. The result then points at the list itself,
  // which must outlive it.
  return list.items().empty() || list.items()[0].is_list() ? list.items() : Forms(&list, 1);
}

bool is_name(const MatlabForm& form) {
  const std::string* name = form.symbol();
  // For 3i the first such character is at 0, so it is no name; for x1 it is at 1, and without one
  // find_first_of gives npos, which passes too.
  return name && *name != "end" && name->find_first_of("0123456789.:") != 0;
}

bool Names::is_variable(std::string_view name) const {
  if (is_parameter(name) || assigned_.contains(name)) return true;
  // find, unlike intern, adds no symbol to the session just because somebody asked.
  const auto symbol = place_ == Place::Input ? session_.terms.symbols.find(name) : std::nullopt;
  return symbol && session_.find_binding(*symbol);
}

bool Names::has_variables() const {
  return !assigned_.empty() || (place_ == Place::Input && session_.definitions.holds_values());
}

bool Names::is_function(std::string_view name) const {
  if (functions_.contains(name)) return true;
  const auto head = session_.extensions.find(user_function_head(name));
  return head && !session_.definitions.extension_request_dispatch_rules(*head)->empty();
}

bool Names::calls_alone(std::string_view name) const {
  // As symbols, rand - rand would be 0, and a program would go on behind exit.
  constexpr std::string_view built_in[] = {"rand", "randn", "toc", "cputime", "exit", "quit"};
  return (std::ranges::count(built_in, name) > 0 || is_function(name)) && !is_variable(name);
}

bool Names::is_builtin(const MatlabForm& form) const {
  return !form.typed() || !(is_variable(*form.typed()) || is_function(*form.typed()));
}

void Names::assign_all_in(const MatlabForm& statements) {
  // A stack of its own instead of recursion, so deeply nested statements don't use up the call
  // stack. The order of the visits doesn't matter, as assign only adds to a set.
  std::vector<const MatlabForm*> pending{&statements};
  while (!pending.empty()) {
    const MatlabForm& form = *pending.back();
    pending.pop_back();
    if (form.is_call("Set", 2) || form.is_call("For", 3) || form.is_call("CountedLoop", 3)) {
      const MatlabForm& target = form.items()[0];
      // In x(2) = 5 the target is no name but was typed as x, and this assigns x too.
      if (const std::string* name = is_name(target) ? target.symbol() : target.typed()) assign(*name);
    }
    if (form.is_call("FunctionDef")) continue;
    for (const MatlabForm& item : form.items()) {
      if (item.head()) pending.push_back(&item);
    }
  }
}

Names::Inside::Inside(Names& names, Forms parameters) : names_(names) {
  for (const MatlabForm& parameter : parameters) {
    // Only newly inserted names are noted. If an outer Inside already holds x, the end of an inner
    // one leaves x a parameter. The views in added_ point into the forms, which must outlive this
    // object.
    if (is_name(parameter) && names.parameters_.insert(*parameter.symbol()).second) {
      added_.push_back(*parameter.symbol());
    }
  }
}

Names::Inside::~Inside() {
  for (const std::string_view name : added_) names_.parameters_.erase(names_.parameters_.find(name));
}

}  // namespace zun_dialect_matlab
