// One text on its way to the engine. Whatever lowers a part of it gets this handed along, because the meaning of a part
// depends on what stands around it.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "dialects/zun-dialect-mathematica/src/form.hpp"
#include "morvex-engine/src/api/request.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_mathematica {

struct Lowering {
  morvex_engine::Session& session;
  // What stands for the arguments of the functions around the form: the slots of the innermost &, and names.
  bool slots_are_parameters = false;
  std::vector<std::string_view> parameters = {};
  // Whether the form is such a name. Which function it stands for is only known when its own function is called.
  bool is_parameter(const WolframForm& form) const;

  morvex_engine::TermId term(const WolframForm& form);
  morvex_engine::MorvexRequest request(const WolframForm& form);
  // What the heads that are more than functions make of a call: commands, control plans and questions to domains.
  // Nothing for every other form, and for one whose arguments the head can't use: it is evaluated like any term.
  std::optional<morvex_engine::MorvexRequest> request_by_rule(const WolframForm& form);

  // The name of something that can have a value. I, E, Pi, Infinity, True, False and Null always mean themselves.
  std::optional<morvex_engine::SymbolId> symbol(const WolframForm& form);
};

// The part of the rules that asks domains: calculus, equations, matrices.
std::optional<morvex_engine::MorvexRequest> lower_domain_question(Lowering& in, const WolframForm& call);

}  // namespace zun_dialect_mathematica
