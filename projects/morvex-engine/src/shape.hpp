// What kind of term an id leads to, with its parts: a term taken apart in one step, to switch over.
#pragma once

#include <optional>
#include <string_view>
#include <variant>

#include "morvex-ir/src/store.hpp"

namespace morvex_engine {

namespace shape {
struct Number {};
struct String {
  std::string_view text;
};
struct Symbol {
  morvex_types::SymbolId symbol;
};
struct Boolean {
  bool value;
};
struct Null {};
struct Constant {
  morvex_ir::Constant constant;
};
struct Collection {
  morvex_ir::Children items;
};
struct Application {
  morvex_ir::ApplicationHead head;
  morvex_ir::Children arguments;
};
}  // namespace shape

// Texts and children point into the store and stay good.
using Shape = std::variant<shape::Number, shape::String, shape::Symbol, shape::Boolean, shape::Null, shape::Constant,
                           shape::Collection, shape::Application>;

// None for an id past the end.
std::optional<Shape> term_shape(const morvex_ir::TermStore& terms, morvex_types::TermId term);

}  // namespace morvex_engine
