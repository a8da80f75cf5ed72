// Short programs for tests: each is one request, run by the real evaluation host, and the answer is that of its last
// statement. Names and rules stay in the session.
//
//   Script script;
//   script.run("x = {1, 2}; Length[x]")   gives "2"
//
// Statements, separated by semicolons (terms are written as in term_text.hpp):
//
//   Add[x, 1]                 evaluates a term
//   x = 1   x := Add[y, 1]    defines a name; `local x = 1` in the innermost scope, `clear x` forgets it
//   f[x_, 0, n_Integer] := x  defines a function
//   (a; b)                    a sequence in a scope of its own
//   do k 10 (a; b)            a loop over 1 to 10, or over the items of a list
//   x@1,-1   x@3 = 5          reads or changes a part
//   ?Det m                    a question about matrices: names, or lists of numbers
//   ?D Power[x, 2] x          a question for a derivative
//
// A refusal is answered as "! " and its text without the parts that all of them have.
#pragma once

#include <string>
#include <string_view>

#include "morvex-engine/src/api/request.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

class Script {
 public:
  Session session;

  std::string run(std::string_view text);
  std::string run(const MorvexRequest& request);
  MorvexRequest read(std::string_view text);
};

}  // namespace morvex_engine
