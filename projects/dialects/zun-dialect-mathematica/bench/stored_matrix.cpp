// Reading the length or an entry of a stored matrix doesn't write the matrix out as a list.
#include <string>

#include "base/src/measure.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "morvex-engine/src/api/engine.hpp"
#include "morvex-engine/src/runtime/session.hpp"

using namespace zun_dialect_mathematica;
using namespace morvex_engine;

namespace {

double reading_time(int side) {
  Session session;
  const auto lowered = [&](const std::string& source) { return lower_request(session, *parse_mathematica(source)); };
  keep(*MorvexEngine::execute_request(session, lowered("m = DiagonalMatrix[Range[" + std::to_string(side) + "]]; 0")));
  const MorvexRequest request = lowered("Length[m] + m[[2, 2]] + m[[-1, -1]]");
  return best_time([&] { keep(*MorvexEngine::execute_request(session, request)); });
}

}  // namespace

int main() {
  print_ratio("Length[m] + m[[2, 2]] + m[[-1, -1]], stored 500 x 500 / 5 x 5", reading_time(500) / reading_time(5), 2);
}
