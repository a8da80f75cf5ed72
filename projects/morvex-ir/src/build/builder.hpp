// Typed constructors of terms with a source span. Made on the spot around a store.
#pragma once

#include "morvex-ir/src/store.hpp"

namespace morvex_ir {

// Each constructor hands its value and span to a push of the store and returns the id that comes
// back. The builder holds nothing but a reference, so the store must outlive it, and several
// builders can work on one store.
class TermBuilder {
 public:
  explicit TermBuilder(TermStore& store) : store_(store) {}

  TermId int_(int64_t value, SourceSpan span = {}) { return store_.push(NumericValue::small_int(value), span); }
  TermId real(double value, SourceSpan span = {}) { return store_.push(NumericValue(value), span); }
  // Takes the number by value and moves it on, so a caller that no longer needs it can move it in.
  TermId number(NumericValue value, SourceSpan span = {}) { return store_.push(std::move(value), span); }
  TermId string(std::string_view text, SourceSpan span = {}) { return store_.push(text, span); }
  TermId boolean(bool value, SourceSpan span = {}) { return store_.push(value, span); }
  TermId null(SourceSpan span = {}) { return store_.push(Null{}, span); }
  TermId constant(Constant constant, SourceSpan span = {}) { return store_.push(constant, span); }
  TermId symbol_id(SymbolId symbol, SourceSpan span = {}) { return store_.push(symbol, span); }
  // A list is a collection of list_kind and goes the same way as the others.
  TermId list(Children items, SourceSpan span = {}) { return store_.push_collection(list_kind, items, span); }
  TermId collection(CollectionKind kind, Children items, SourceSpan span = {}) {
    return store_.push_collection(kind, items, span);
  }
  TermId application(ApplicationHead head, Children arguments, SourceSpan span = {}) {
    return store_.push_application(head, arguments, span);
  }

 private:
  TermStore& store_;
};

}  // namespace morvex_ir
