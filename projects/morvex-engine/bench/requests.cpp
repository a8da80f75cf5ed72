// What a request costs: compiled or not, as a call of a rule, and in steps of the machine. The yardstick is a push of a
// term that is in the store already. The term evaluated is f[x, y] + g[x, y], for many pairs of names.
//
// The host is the small one of the tests, so that compiler, machine and stores are measured and not what a sum costs.
#include <array>

#include "../tests/support/test_host.cpp"
#include "base/src/measure.hpp"
#include "morvex-engine/src/execution/vm.hpp"
#include "morvex-engine/src/execution/vm_codegen/lower.hpp"
#include "morvex-engine/src/runtime/run.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-ir/src/build/builder.hpp"

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {

using namespace morvex_engine;
using morvex_ir::SemanticOperator;
using morvex_ir::TermBuilder;

class Bench {
 public:
  Bench() { session_.make_host = make_test_host; }

  void run() {
    const TermId x = symbol("x"), y = symbol("y");
    const auto f = session_.extensions.intern("f");
    const double push = median_time([&] { keep(terms().application(f, {x, y})); });

    const TermId known = sum(x, y);
    const double again = median_time([&] { evaluate(known); });
    std::vector<TermId> fresh;
    for (int name = 0; name < 10'000; ++name) fresh.push_back(sum(symbol("x" + std::to_string(name)), y));
    size_t next = 0;
    const double first = median_time([&] { evaluate(fresh.at(next++)); });
    print_ratio("second evaluation of a term / first", again / first, 1.0 / 3);
    print_ratio("first evaluation / push", first / push, 500);
    print_ratio("making and dropping an empty session / first evaluation", median_time([] { Session session; }) / first,
                5);

    const TermId x_plus_1 = terms().application(SemanticOperator::Add, {x, terms().int_(1)});
    const auto g = session_.extensions.intern("g");
    RequestRule rule{
        morvex_rewriter::TermPattern::application(g, {morvex_rewriter::TermPattern::named(*session_.terms.symbol(x))}),
        std::make_shared<const MorvexRequest>(EvaluateTerm{x_plus_1}), nullptr};
    int64_t argument = 1'000'000;
    const double call = median_time([&] {
      keep(execute_rule(session_, rule, {{*session_.terms.symbol(x), terms().int_(++argument)}}).value());
    });
    session_.definitions.write_binding(*session_.terms.symbol(x), terms().int_(5));
    print_ratio("call of f[x_] := x + 1 / evaluation of x + 1", call / median_time([&] { evaluate(x_plus_1); }), 5);

    print_ratio("step of the machine / push", steps() / push, 0.5);
#ifdef __GLIBC__
    const auto allocated = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
    const size_t before = allocated();
    for (int round = 0; round < 1'000'000; ++round) evaluate(known);
    print_ratio("bytes kept per evaluation", static_cast<double>(allocated() - before) / 1e6, 100);
#endif
  }

 private:
  TermBuilder terms() { return TermBuilder(session_.terms); }
  TermId symbol(const std::string& name) { return terms().symbol_id(session_.terms.symbols.intern(name)); }
  TermId sum(TermId x, TermId y) {
    const TermId f = terms().application(session_.extensions.intern("f"), {x, y});
    return terms().application(SemanticOperator::Add,
                               {f, terms().application(session_.extensions.intern("g"), {x, y})});
  }
  void evaluate(TermId term) { keep(execute_ir_request(session_, EvaluateTerm{term}).value()); }

  // Seconds of one step in a loop of moves and jumps.
  double steps() {
    using morvex_vm::Instruction;
    CompiledRequest loop;
    loop.program = morvex_vm::VmModule::from_parts(
        {Instruction::load_const(0, 0), Instruction::move(1, 0), Instruction::branch(1, 1, 1)}, {},
        {morvex_vm::SlotValue::boolean(true)}, 2);
    loop.store = session_.terms.id();
    constexpr uint64_t count = 1'000'000;
    return median_time([&] {
             const RunScope scope(session_, RunScope::Budget::Unlimited);
             *session_.control->budget = count;
             keep(execute_verified_cfg_on_vm(session_, loop, loop.program.constants));
           }) /
           count;
  }

  Session session_;
};

}  // namespace

int main() { Bench().run(); }
