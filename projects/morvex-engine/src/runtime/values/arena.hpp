// Short ways to make and read a session's terms. A Session is a TermContext; what is made here has no source span.
#pragma once

#include <optional>
#include <string_view>

#include "morvex-ir/src/build/builder.hpp"
#include "morvex-ir/src/context.hpp"

namespace morvex_engine {

using morvex_ir::ApplicationHead;
using morvex_ir::Children;
using morvex_ir::Constant;
using morvex_ir::ElementaryFunction;
using morvex_ir::NumericValue;
using morvex_ir::SemanticOperator;
using morvex_ir::TermBuilder;
using morvex_ir::TermContext;
using morvex_ir::TermStore;
using morvex_types::ExtensionOperatorId;
using morvex_types::TermId;

inline TermId push_int(TermContext& context, int64_t value) { return TermBuilder(context.terms).int_(value); }
inline TermId push_number(TermContext& context, NumericValue value) { return context.terms.push(std::move(value)); }
inline TermId push_bool(TermContext& context, bool value) { return context.terms.push(value); }
inline TermId push_null(TermContext& context) { return context.terms.push(morvex_ir::Null{}); }
inline TermId push_constant(TermContext& context, Constant constant) { return context.terms.push(constant); }
inline TermId push_string(TermContext& context, std::string_view text) { return context.terms.push(text); }
inline TermId push_symbol_name(TermContext& context, std::string_view name) {
  return context.terms.push(context.terms.symbols.intern(name));
}
inline TermId push_list(TermContext& context, Children items) {
  return context.terms.push_collection(morvex_ir::list_kind, items);
}
inline TermId push_semantic(TermContext& context, SemanticOperator head, Children arguments) {
  return context.terms.push_application(head, arguments);
}
inline TermId push_extension(TermContext& context, ExtensionOperatorId head, Children arguments) {
  return context.terms.push_application(head, arguments);
}
inline TermId push_extension(TermContext& context, std::string_view head, Children arguments) {
  return push_extension(context, context.extensions.intern(head), arguments);
}

// None for a term of another kind, for an id past the end and for a name that doesn't exist. What they point at
// stays good as long as the session.
std::optional<std::string_view> symbol_name(const TermContext& context, TermId term);
std::optional<Children> application_arguments(const TermContext& context, TermId term);
// The label of a built-in operator, or the name of an extension head.
std::optional<std::string_view> application_display_name(const TermContext& context, TermId term);

}  // namespace morvex_engine
