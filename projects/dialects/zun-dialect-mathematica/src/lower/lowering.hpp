// One text on its way to the engine. Whatever lowers a part of it gets this handed along, because the meaning of a part
// depends on what stands around it.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "dialects/zun-dialect-mathematica/src/form.hpp"
#include "morvex-engine/src/api/request.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_mathematica {

// The parameter that #2 stands for is $slot2.
inline constexpr std::string_view slot_prefix = "$slot";

// The names that stand for the arguments of the functions around a part of the text.
class Parameters {
 public:
  // Whether the form is such a name. Which function it stands for is only known when its own function is called.
  bool contains(const WolframForm& form) const;
  // The same for the same names in the same order.
  uint32_t number() const { return number_; }

  // The names count until the end of the C++ scope.
  class Inside {
   public:
    Inside(Parameters& parameters, std::span<const std::string> names);
    Inside(const Inside&) = delete;
    Inside& operator=(const Inside&) = delete;
    ~Inside();

   private:
    Parameters& parameters_;
    size_t outer_count_;
    uint32_t outer_number_;
  };

 private:
  std::vector<std::string> names_;
  uint32_t number_ = 0;
  std::map<std::pair<uint32_t, std::string>, uint32_t> numbers_;  // by the number outside and the next name
};

struct Lowering {
  // What a part is lowered for.
  enum class Purpose : uint8_t {
    Evaluation,  // a call that a rule takes stands in the term as a request of its own
    Holding,     // the same, but its text may be shown, so no other term takes its place
    Text,        // the term that shows the call as typed
  };
  struct Mode {
    Purpose purpose = Purpose::Evaluation;
    bool is_used = false;  // the answer of the request at hand goes to a term or to the caller of a function
    bool returns = false;  // it has a Return in it
  };

  morvex_engine::Session& session;
  Parameters parameters = {};
  bool slots_are_parameters = false;  // of the innermost &
  Mode mode = {};
  uint32_t open_requests = 0;                     // inside one another, in terms
  uint64_t renamed_parts = 0;                     // copied so far because a Module or a With replaces names in them
  const WolframForm* nothing_to_clear = nullptr;  // the operand of a Clear that runs before anything is defined

  // Terms of calls that a rule might take. They are asked for again by the calls around them.
  struct Known {
    WolframForm call;  // keeps its place in memory
    morvex_engine::TermId term;
  };
  std::map<std::tuple<const void*, uint32_t, Purpose, bool>, Known> known = {};

  morvex_engine::TermId term(const WolframForm& form);
  morvex_engine::TermId text(const WolframForm& call);  // as typed, whatever rule would take it
  morvex_engine::MorvexRequest request(const WolframForm& form);
  // What the heads that are more than functions make of a call: commands, control plans and questions to domains.
  // Nothing for every other form, and for one whose arguments the head can't use: it is evaluated like any term. But a
  // statement that can't be run is rejected.
  std::optional<morvex_engine::MorvexRequest> request_by_rule(const WolframForm& form);

  // The name of something that can have a value.
  std::optional<morvex_engine::SymbolId> symbol(const WolframForm& form);
  // One of those, or the name of a function that the engine has.
  bool is_built_in(const WolframForm& form);
};

// The heads whose calls a rule takes also inside terms. Arithmetic and matrix functions aren't among them.
std::vector<std::string_view> request_heads();
std::vector<std::string_view> question_heads();  // those of them that ask domains
bool is_statement(std::string_view head);        // one of those that are called for their effect

// The part of the rules that asks domains: calculus, equations, matrices.
std::optional<morvex_engine::MorvexRequest> lower_domain_question(Lowering& in, const WolframForm& call);
bool asks_domain(std::string_view head);

}  // namespace zun_dialect_mathematica
