// One printer serves both: a term first becomes the form that prints as the term should.
//
// Parentheses follow from levels. Each printed text has the binding power of its outermost operator, and each place
// where an operand stands asks for a least one.
#include "dialects/zun-dialect-matlab/src/render.hpp"

#include <algorithm>
#include <new>
#include <unordered_map>

#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-matlab/src/number_literal.hpp"
#include "dialects/zun-dialect-matlab/src/surface.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-numeric/src/format/long_texts.hpp"
#include "vek-matlab/src/language.hpp"
#include "zun-types/src/form_limits.hpp"

namespace zun_dialect_matlab {
namespace {

using morvex_ir::Children;
using morvex_ir::Constant;
using morvex_ir::TermId;
using morvex_ir::TermKind;
using vek_matlab::BindingPower;
using FormSpan = std::span<const MatlabForm>;

// Levels besides those of the operators.
constexpr uint8_t lowest = 0;  // statements, and @(x) body
// The level of a text that stands as one piece, such as a name or a call. One step above it, 256,
// no longer fits in a uint8_t, so the levels that are asked for are passed as unsigned.
constexpr uint8_t whole = UINT8_MAX;

// The layout that write_call gives a call. A new shape needs a case in its switch, and a row in
// style_of_head or a constant in Renderer::style that picks it.
enum class Shape : uint8_t {
  Call,   // name(a, b)
  Infix,  // a + b + c
  Assignment,
  Power,
  Range,
  Negated,  // of its last argument
  Postfix,
  Applied,  // a(b, c)
  Member,
  Function,
  Handle,
  Cell,
  Statements,
  Words,  // hold on
  Spmd,
  Parfor,
};

// How calls of one head are laid out. The defaults describe a plain name(a, b), which is also the
// fallback, with the two arguments of a binary operator, so only rows with another count give one.
struct Style {
  Shape shape = Shape::Call;
  uint8_t level = whole;
  std::string_view text = {};  // the operator or the keyword
  size_t least_arguments = 2, most_arguments = 2;
};

constexpr size_t any = SIZE_MAX;

const Style* style_of_head(std::string_view head) {
  static const std::unordered_map<std::string_view, Style> styles = {
      {"Set", {Shape::Assignment, BindingPower::assignment, " = "}},
      {"Or", {Shape::Infix, BindingPower::or_or, " || "}},
      {"And", {Shape::Infix, BindingPower::and_and, " && "}},
      {"ElementwiseOr", {Shape::Infix, BindingPower::elementwise_or, " | "}},
      {"ElementwiseAnd", {Shape::Infix, BindingPower::elementwise_and, " & "}},
      {"Equal", {Shape::Infix, BindingPower::comparison, " == "}},
      {"Unequal", {Shape::Infix, BindingPower::comparison, " ~= "}},
      {"Less", {Shape::Infix, BindingPower::comparison, " < "}},
      {"Greater", {Shape::Infix, BindingPower::comparison, " > "}},
      {"LessEqual", {Shape::Infix, BindingPower::comparison, " <= "}},
      {"GreaterEqual", {Shape::Infix, BindingPower::comparison, " >= "}},
      {"Range", {Shape::Range, BindingPower::range, ":", 2, 3}},
      {"Span", {Shape::Range, BindingPower::range, ":", 2, 3}},
      {"Plus", {Shape::Infix, BindingPower::sum, " + ", 2, any}},
      {"Subtract", {Shape::Infix, BindingPower::sum, " - "}},
      {"Times", {Shape::Infix, BindingPower::product, "*", 2, any}},
      {"Divide", {Shape::Infix, BindingPower::product, "/"}},
      {"DotTimes", {Shape::Infix, BindingPower::product, ".*"}},
      {"DotDivide", {Shape::Infix, BindingPower::product, "./"}},
      {"Mldivide", {Shape::Infix, BindingPower::product, "\\"}},
      {"LinearSolve", {Shape::Infix, BindingPower::product, "\\"}},
      {"Minus", {Shape::Negated, BindingPower::prefix, "-", 1, 1}},
      {"Power", {Shape::Power, BindingPower::power, "^"}},
      {"DotPower", {Shape::Power, BindingPower::power, ".^"}},
      {"Transpose", {Shape::Postfix, BindingPower::power, ".'", 1, 1}},
      {"ConjugateTranspose", {Shape::Postfix, BindingPower::power, "'", 1, 1}},
      {"Part", {Shape::Applied, whole, "", 1, any}},
      {"Application", {Shape::Applied, whole, "", 1, any}},
      {"Member", {Shape::Member, whole, "."}},
      {"FunctionHandle", {Shape::Handle, whole, "@", 1, 1}},
      {"Cell", {Shape::Cell, whole, "", 0, any}},
      {"Function", {Shape::Function, lowest, "@", 1, any}},
      {"CompoundExpression", {Shape::Statements, lowest, "; ", 1, any}},
      {"Command", {Shape::Words, lowest, "", 0, any}},
      {"Global", {Shape::Words, lowest, "global", 0, any}},
      {"Persistent", {Shape::Words, lowest, "persistent", 0, any}},
      {"Spmd", {Shape::Spmd, lowest, "spmd, ", 1, 1}},
      {"Parfor", {Shape::Parfor, lowest, "parfor ", 3, 3}},
  };
  const auto row = styles.find(head);
  return row == styles.end() ? nullptr : &row->second;
}

bool is_one_of(const std::string* name, std::initializer_list<std::string_view> names) {
  return name && std::ranges::count(names, *name) > 0;
}

// The engine's word for how a system of equations came out.
bool is_solve_disposition(const MatlabForm& form) {
  return is_one_of(form.symbol(), {"Unique", "Infinite", "Singular", "Inconsistent", "ResourceLimited"});
}

bool is_neg_one(const MatlabForm& form) { return form.number() && *form.number() == morvex_numeric::NumericValue(-1); }

// Which operators show in a printed number.
uint8_t number_level(std::string_view text) {
  if (text.ends_with(')')) return whole;  // of a kind that is printed like a call
  // The search begins at the second character, so a leading sign isn't taken for an operator: 3+4i
  // is a sum, -1/2 a product, and -3 only has a prefix. The sum is tested first because the
  // weakest operator in the text decides.
  if (text.find('+', 1) != text.npos || text.find('-', 1) != text.npos) return BindingPower::sum;
  if (text.contains('/')) return BindingPower::product;
  return text.starts_with('-') ? BindingPower::prefix : whole;
}

// A quote behind a text or a keyword would begin a text.
bool can_be_transposed(const MatlabForm& form) {
  // The quote would stand right behind the exponent of a power, so for x^end it is end that
  // decides, not the whole power.
  const MatlabForm& last = form.is_call("Power", 2) || form.is_call("DotPower", 2) ? form.items()[1] : form;
  return !last.text() && !is_one_of(last.symbol(), {"end", ":", "properties", "methods", "events"});
}

bool holds_rows(const MatlabForm& list) { return std::ranges::all_of(list.items(), &MatlabForm::is_list); }

// Whether a form is printed for itself, so that its grouping must show, or was made from a term,
// where nested sums and products may be run together.
enum class Source : uint8_t { Form, Term };

class Renderer {
 public:
  explicit Renderer(Source source) : source_(source) {}

  std::string render(const MatlabForm& form) && {
    if (form.parts() > zun_types::max_form_parts || form.digits() > zun_types::max_form_digits) throw std::bad_alloc();
    write(form);
    return std::move(text_);
  }

 private:
  const Style& style(const MatlabForm& form) const;
  // In a term, unlike a form, it doesn't matter how a sum or a product is grouped.
  bool is_term_of(const MatlabForm& form, std::string_view head) const {
    return source_ == Source::Term && form.is_call(head) && style(form).shape != Shape::Call;
  }

  // In parentheses when its level is too low.
  void write(const MatlabForm& form, unsigned least = lowest);
  void write_atom(const MatlabForm& form, unsigned least);
  void write_list(const MatlabForm& list);
  void write_rows(const MatlabForm& list);
  void write_call(const MatlabForm& call, const Style& style);
  void write_chain(const MatlabForm& call, const Style& style, unsigned least_of_first);
  void write_regrouped(const MatlabForm& operand);
  void write_power_operand(const MatlabForm& form, unsigned least);

  // One above whole is more than any level, so even a name, a number or a bracket gets
  // parentheses.
  void write_enclosed(const MatlabForm& form) { write(form, whole + 1); }
  void write_each(FormSpan forms, std::string_view separator) {
    for (const MatlabForm& form : forms) {
      if (&form != forms.data()) text_ += separator;
      write(form);
    }
  }
  void write_arguments(FormSpan arguments) {
    text_ += '(';
    write_each(arguments, ", ");
    text_ += ')';
  }

  Source source_;
  std::string text_;
  morvex_numeric::LongTexts long_texts_;
};

const Style& Renderer::style(const MatlabForm& form) const {
  static constexpr Style plain, negated{Shape::Negated, BindingPower::prefix, "-"},
      negated_product{Shape::Negated, BindingPower::product, "-"}, loose_handle{Shape::Handle, lowest, "@"};
  // A call that kept its typed name prints under that name. Part is the exception: it is still
  // laid out as a(b, c).
  if (!form.head() || (form.typed() && !form.is_call("Part"))) return plain;
  const FormSpan arguments = form.items();
  const Style* known = style_of_head(*form.head());
  // A count that the operator can't show falls back to a plain call. Subtract with three arguments
  // would otherwise print as a chain of differences.
  if (!known || arguments.size() < known->least_arguments || arguments.size() > known->most_arguments) return plain;
  // Only a real solve prints with a backslash. With a disposition in front, as in
  // LinearSolve(Unique, x), the call is a result and prints as linsolve(Unique, x).
  if (known->text == "\\" && is_solve_disposition(arguments[0])) return plain;
  // What follows a handle could be taken into a target that isn't a plain name.
  if (known->shape == Shape::Handle && !(arguments[0].symbol() && can_be_transposed(arguments[0]))) return loose_handle;
  // A product with -1 in front prints as a negation. For a term, Times(-1, Times(a, b)) gives -a*b
  // at the level of a product, without inner parentheses. An inner product that is itself a
  // negation is left out of this, so Times(-1, Times(-1, x)) gives -(-x), not two signs in a row.
  if (form.is_call("Times", 2) && is_neg_one(arguments[0])) {
    const FormSpan factors = arguments[1].items();
    const bool is_product = source_ == Source::Term && arguments[1].is_call("Times") && factors.size() >= 2 &&
                            !(factors.size() == 2 && is_neg_one(factors[0]));
    return is_product ? negated_product : negated;
  }
  return *known;
}

void Renderer::write(const MatlabForm& form, unsigned least) {
  // Checked at each form, because nesting costs stack and a form inside the limits can still give
  // a very long text. Both end in the same exception as too large a form.
  if (text_.size() > zun_types::longest_text || StackGuard::low()) throw std::bad_alloc();
  if (!form.head() && !form.is_list()) return write_atom(form, least);
  const Style& style = this->style(form);
  // The level compared is that of the outermost operator. In Times(Plus(a, b), c) the sum is asked
  // for the level of a product, so it prints as (a + b)*c. A list has the plain style and so the
  // level whole.
  if (style.level < least) text_ += '(';
  form.is_list() ? write_list(form) : write_call(form, style);
  if (style.level < least) text_ += ')';
}

// Kept out of the recursion's frames.
[[gnu::noinline]] void Renderer::write_atom(const MatlabForm& form, unsigned least) {
  const auto* value = form.number();
  // Stays empty for an atom that isn't a number. number_level gives whole for an empty text, so a
  // name or a string only gets parentheses when write_enclosed asks for them.
  const std::string number = !value ? "" : is_long(*value) ? long_texts_.of(*value) : render_number(*value);
  const bool enclosed = number_level(number) < least;
  if (enclosed) text_ += '(';
  if (form.number()) {
    text_ += number;
  } else if (const std::string* name = form.symbol()) {
    text_ += *name;
  } else if (const std::string* contents = form.text()) {
    text_ += '\'';
    for (const char character : *contents) text_.append(character == '\'' ? 2 : 1, character);
    text_ += '\'';
  } else {
    // What is left is taken for a boolean and dereferenced, so a further kind of atom has to be
    // handled before this.
    text_ += form.is_empty() ? "[]" : *form.boolean() ? "true" : "false";
  }
  if (enclosed) text_ += ')';
}

void Renderer::write_list(const MatlabForm& list) {
  const auto is_empty_row = [](const MatlabForm& row) { return row.is_list() && row.items().empty(); };
  text_ += '[';
  // Without this test a list of two empty rows would print as [; ]. It prints as [].
  if (!std::ranges::all_of(list.items(), is_empty_row)) write_rows(list);
  text_ += ']';
}

void Renderer::write_rows(const MatlabForm& list) {
  // A list of lists is a matrix: the rows (1, 2) and (3, 4) give 1, 2; 3, 4. A mixed list is one
  // row, whose inner lists get brackets of their own from write. The outer brackets or braces come
  // from the caller.
  if (!holds_rows(list)) return write_each(list.items(), ", ");
  for (const MatlabForm& row : list.items()) {
    if (&row != list.items().data()) text_ += "; ";
    write_each(row.items(), ", ");
  }
}

void Renderer::write_call(const MatlabForm& call, const Style& style) {
  const FormSpan arguments = call.items();
  switch (style.shape) {
    case Shape::Call:
      text_ += call.typed() ? *call.typed() : head_matlab_name(*call.head());
      return write_arguments(arguments);
    case Shape::Infix:
      // The first operand may have the operator's own level and later ones must bind tighter, so
      // Subtract(Subtract(a, b), c) gives a - b - c, but Subtract(a, Subtract(b, c)) gives a - (b
      // - c).
      return write_chain(call, style, style.level);
    case Shape::Assignment:
      return write_chain(call, style, style.level + 1);
    case Shape::Power:
      write_power_operand(arguments[0], style.level);
      text_ += style.text;
      return write_power_operand(arguments[1], style.level + 1);
    case Shape::Range:
      // A bare a:b in front would give its end for the step.
      write(arguments[0], style.level + (arguments[0].items().size() == 2));
      // The step is kept last but written in the middle, so the arguments after the first are
      // walked backwards: Range(1, 10, 2) gives 1:2:10.
      for (size_t i = arguments.size() - 1; i > 0; --i) {
        text_ += style.text;
        write(arguments[i], style.level + 1);
      }
      return;
    case Shape::Negated:
      text_ += style.text;
      // The last argument is x both in Minus(x) and in Times(-1, x). At the level of a product it
      // is a product itself, and write_regrouped continues it as -a*b.
      return style.level == BindingPower::product ? write_regrouped(arguments.back())
                                                  : write(arguments.back(), style.level + 1);
    case Shape::Postfix:
      can_be_transposed(arguments[0]) ? write(arguments[0], style.level) : write_enclosed(arguments[0]);
      text_ += style.text;
      return;
    case Shape::Applied:
      write(arguments[0], whole);
      return write_arguments(arguments.subspan(1));
    case Shape::Member:
      // A dot right behind a number would read as its decimal point.
      arguments[0].number() ? write_enclosed(arguments[0]) : write(arguments[0], whole);
      text_ += style.text;
      return write(arguments[1], whole);
    case Shape::Function:
      text_ += style.text;
      // The last argument is the body and those before it are the parameters: Function(x, y,
      // Plus(x, y)) gives @(x, y) x + y.
      write_arguments(arguments.first(arguments.size() - 1));
      text_ += ' ';
      return write(arguments.back());
    case Shape::Handle:
      text_ += style.text;
      return write(arguments[0]);
    case Shape::Cell:
      text_ += '{';
      arguments.size() == 1 && arguments[0].is_list() ? write_rows(arguments[0]) : write_each(arguments, ", ");
      text_ += '}';
      return;
    case Shape::Statements:
      return write_each(arguments, style.text);
    case Shape::Words:
      text_ += style.text;
      if (!style.text.empty() && !arguments.empty()) text_ += ' ';
      return write_each(arguments, " ");
    case Shape::Parfor:
    case Shape::Spmd:
      text_ += style.text;
      if (style.shape == Shape::Parfor) {
        write_each(arguments.first(2), "=");
        text_ += ", ";
      }
      write(arguments.back());
      text_ += ", end";
      return;
  }
}

// Operands of the same kind are run together only where they would otherwise need parentheses, and
// only for a term: Plus(a, Plus(b, c)) gives a + b + c there, while a form keeps a + (b + c). A
// number in a term's sum may have the level of a sum itself, so one printed as 3+4i gets no
// parentheses.
void Renderer::write_chain(const MatlabForm& call, const Style& style, unsigned least_of_first) {
  const bool is_sum = is_term_of(call, "Plus"), is_product = is_term_of(call, "Times");
  for (const MatlabForm& operand : call.items()) {
    const bool is_first = &operand == call.items().data();
    if (!is_first) text_ += style.text;
    const unsigned least = is_first ? least_of_first : style.level + 1u;
    if (least > style.level &&
        ((is_sum && is_term_of(operand, "Plus")) || (is_product && is_term_of(operand, "Times")))) {
      write_regrouped(operand);
    } else {
      write(operand, is_sum && operand.number() ? style.level : least);
    }
  }
}

// A sum or product that goes on where another has begun. Its first operand stands on the right of an operator then:
// a*(b.*c)*d.
void Renderer::write_regrouped(const MatlabForm& operand) {
  // Nested chains recurse through here and write_chain without passing through write, so the stack
  // is tested here too.
  if (StackGuard::low()) throw std::bad_alloc();
  const Style& style = this->style(operand);
  // A negation isn't infix and is written as it is: Times(a, Times(-1, x)) gives a*-x.
  style.shape == Shape::Infix ? write_chain(operand, style, style.level + 1) : write(operand);
}

void Renderer::write_power_operand(const MatlabForm& form, unsigned least) {
  const std::string* name = source_ == Source::Form && form.symbol() ? form.symbol() : form.head();
  // These are enclosed whatever their level, so Power(Power(x, 2), 3) gives (x^2)^3 although the
  // levels alone would allow x^2^3. In a form, a bare symbol with one of these names is enclosed
  // as well.
  const bool always = is_one_of(name, {"Plus", "Times", "Power", "Minus", "Divide", "Subtract", "DotPower"});
  always ? write_enclosed(form) : write(form, least);
}

// A result may hold one term in very many places; it is converted once.
class Converter {
 public:
  explicit Converter(const morvex_engine::Session& session) : session_(session), terms_(session.terms) {}

  MatlabForm convert(TermId term) {
    if (terms_.number(term) && is_long(*terms_.number(term)))
      return once(forms_, term, [&] { return convert_atom(term); });
    if (!terms_.contains(term) || terms_.node(term).is_atom()) return convert_atom(term);
    return once(forms_, term, [&] { return is_collection(term) ? convert_list(term) : convert_application(term); });
  }

 private:
  using Known = std::unordered_map<TermId, MatlabForm>;

  template <class Make>
  static MatlabForm once(Known& known, TermId term, Make make) {
    if (const auto found = known.find(term); found != known.end()) return found->second;
    if (StackGuard::low()) throw std::bad_alloc();
    // The form is made before the entry is placed, as make converts the parts and may add them to
    // the same map. Nothing found in the map before that call may be kept across it.
    return known.emplace(term, make()).first->second;
  }

  bool is_collection(TermId term) const { return terms_.is_kind(term, TermKind::Collection); }
  bool holds_rows(TermId term) const {
    return is_collection(term) &&
           std::ranges::all_of(terms_.children(term), [this](TermId item) { return is_collection(item); });
  }

  std::vector<MatlabForm> convert_all(Children terms) {
    std::vector<MatlabForm> forms;
    forms.reserve(terms.size());
    for (const TermId term : terms) forms.push_back(convert(term));
    return forms;
  }

  // Brackets around these rows.
  MatlabForm convert_rows(Children rows) {
    std::vector<MatlabForm> lists;
    lists.reserve(rows.size());
    for (const TermId row : rows) {
      // Rows have a map of their own. The same collection is a bare list as a row but gets
      // brackets around it as a term, so sharing forms_ would mix the two.
      lists.push_back(once(rows_, row, [&] { return MatlabForm::list(convert_all(terms_.children(row))); }));
    }
    return MatlabForm::brackets(std::move(lists));
  }

  MatlabForm convert_list(TermId list) {
    const Children items = terms_.children(list);
    // A flat {1, 2} becomes one row, and {{1, 2}, {3, 4}} becomes two. Of the single rows, {{x}}
    // is shown as x and {{}} as [], while {{1, 2}} is passed on as a row whose one item is {1, 2}.
    if (!holds_rows(list)) return convert_rows({list});
    if (items.size() != 1) return convert_rows(items);
    const Children row = terms_.children(items[0]);
    if (row.size() == 1) return convert(row[0]);
    return row.empty() ? MatlabForm::empty() : convert_rows({list});
  }

  MatlabForm convert_application(TermId term) {
    const std::string_view head = application_surface_name(session_, term).value_or("?");
    const Children arguments = terms_.children(term);
    if (head == "Indeterminate") return symbol("NaN");
    if (arguments.size() == 1 && is_collection(arguments[0])) {
      // A flat collection is itself the only row, and arguments holds just that: Cell({1, 2}) has
      // one row of two items, Cell({{1}, {2}}) two rows of one.
      const Children rows = holds_rows(arguments[0]) ? terms_.children(arguments[0]) : arguments;
      if (head == "Join" && holds_rows(arguments[0])) return convert_rows(rows);
      if (head == "Cell") return call(head, {convert_rows(rows)});
    }
    if (const auto* name = arguments.size() == 1 ? terms_.text(arguments[0]) : nullptr;
        name && head == "FunctionHandle") {
      return call(head, {symbol(*name)});
    }
    if (head == "Function" && arguments.size() == 2 && is_collection(arguments[0])) {
      // The parameters are laid flat in front of the body, the order that the renderer reads. The
      // form is made directly, since call would see a single argument in Function({}, x) and keep
      // the name. Here it prints as @() x.
      std::vector<MatlabForm> parts = convert_all(terms_.children(arguments[0]));
      parts.push_back(convert(arguments[1]));
      return MatlabForm::call("Function", std::move(parts));
    }
    return call(head, convert_all(arguments));
  }

  // Comparisons keep their names, and so does a function without a place for parameters.
  [[gnu::noinline]] static MatlabForm call(std::string_view head, std::vector<MatlabForm>&& arguments) {
    const Style* style = style_of_head(head);
    // A kept name makes Renderer::style fall back to a plain call, so Less(a, b) of a term prints
    // like that, not as a < b.
    const bool by_name =
        (style && style->level == BindingPower::comparison) || (head == "Function" && arguments.size() == 1);
    return MatlabForm::call(std::string(head), std::move(arguments), std::string(by_name ? head : ""));
  }
  [[gnu::noinline]] static MatlabForm symbol(std::string_view name) { return MatlabForm::symbol(std::string(name)); }

  [[gnu::noinline]] MatlabForm convert_atom(TermId term) const {
    if (!terms_.contains(term)) return symbol(to_string(term));
    if (const auto* number = terms_.number(term)) return MatlabForm::number(number->clone());
    if (const std::string* text = terms_.text(term)) return MatlabForm::string(*text);
    if (const auto truth = terms_.boolean(term)) return MatlabForm::boolean(*truth);
    if (const auto id = terms_.symbol(term)) {
      if (!terms_.symbols.contains(*id)) return symbol("?");
      const std::string& name = terms_.symbols.name(*id);
      if (name == morvex_engine::imaginary_unit_name(session_)) return symbol("i");
      return symbol(name == "Infinity" ? head_matlab_name(name) : name);
    }
    if (terms_.is_kind(term, TermKind::Null)) return MatlabForm::empty();
    const Constant constant = terms_.node(term).constant();
    // Any constant other than Pi and E prints as Inf. The call exp(1) goes in as a symbol, so it
    // counts as one piece when levels are compared.
    return symbol(constant == Constant::Pi ? "pi" : constant == Constant::E ? "exp(1)" : "Inf");
  }

  const morvex_engine::Session& session_;
  const morvex_ir::TermStore& terms_;
  Known forms_, rows_;
};

}  // namespace

std::string render_matlab(morvex_engine::Session& session, TermId term) {
  return Renderer(Source::Term).render(Converter(session).convert(session.as_written(term)));
}

std::string render_matlab_form(const MatlabForm& form) { return Renderer(Source::Form).render(form); }

}  // namespace zun_dialect_matlab
