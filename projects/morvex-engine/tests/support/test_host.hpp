// A small evaluation host for tests of compiler and machine: arithmetic and comparisons of 64-bit integers, lists,
// Join, positions, names, scopes and rules. Everything else stays unevaluated.
//
//   Session session;
//   session.make_host = make_test_host;
#pragma once

#include <memory>

#include "morvex-engine/src/runtime/run.hpp"
#include "morvex-vm/src/host.hpp"

namespace morvex_engine {

std::unique_ptr<morvex_vm::VmHost> make_test_host(Session& session, const CompiledRequest& request);

}  // namespace morvex_engine
