// Modules written down for tests, one statement after the other, split by ";":
//
//   b0; v0 = true; v1 = symbol #4; branch v0 b1 v1 / b2; b1 v2; return v2; b2; reject
//
// "region" opens a further region, "effect 1 < 0" declares token 1 after token 0, "@0>1" gives an operation its tokens,
// "#n" are its numbers. The first block of a region is its entry unless "entry b3" names another.
#pragma once

#include <map>
#include <sstream>
#include <string>

#include "morvex-engine/src/execution/ir/fingerprint.hpp"
#include "morvex-engine/src/execution/ir/module.hpp"

namespace morvex_engine::execution::ir {

// Builds a module in one pass, with each statement acting on the region and block opened last.
// Nothing is verified, so broken modules can be written on purpose, but a statement must have the
// shape its branch below expects: an operation or terminator needs a block before it, and branch,
// switch and suspend need their "/".
class ModuleText {
 public:
  static ExecutionModule read(const std::string& text) {
    ModuleText reader;
    // The first region is there from the start, so a text needs "region" only from its second one
    // on.
    reader.module_.regions.push_back({});
    std::istringstream statements(text);
    for (std::string statement; std::getline(statements, statement, ';');) reader.statement(statement);
    // Taken last, when the module is complete. A test that changes the module afterwards is left
    // with a fingerprint that no longer fits.
    reader.module_.fingerprint = ModuleFingerprint::of_module(reader.module_);
    return std::move(reader.module_);
  }

 private:
  // Drops the one-character prefix, whatever it is: "v12" gives 12, "#4" gives 4, ">1" gives 1.
  // Without digits after it std::stoul throws.
  static uint32_t number(const std::string& word) { return static_cast<uint32_t>(std::stoul(word.substr(1))); }

  // Appends the words from "from" up to but not including "to" to the operand pool that the whole
  // module shares, and returns where they lie. With three operands in the pool, "v4 v5" gives the
  // range {3, 2}.
  OperandRange operands(const std::vector<std::string>& words, size_t from, size_t to) {
    const auto first = static_cast<uint32_t>(module_.operands.size());
    for (size_t at = from; at < to; ++at) module_.operands.push_back({number(words[at])});
    return {first, static_cast<uint32_t>(to - from)};
  }

  void statement(const std::string& text) {
    std::istringstream stream(text);
    std::vector<std::string> words;
    for (std::string word; stream >> word;) words.push_back(word);
    // A ";" at the end of a text or two in a row leave an empty statement, and words[0] below
    // needs a word.
    if (words.empty()) return;
    // Not to be used after the push_back for "region" below, which may move the regions elsewhere.
    Region& region = module_.regions.back();
    const std::string& first = words[0];
    // Equals words.size() when there is no "/".
    const auto slash = static_cast<size_t>(std::find(words.begin(), words.end(), "/") - words.begin());
    // The word at "from" names the target block, those after it up to "to" are the arguments
    // handed to its parameters.
    const auto edge = [&](size_t from, size_t to) {
      return Edge{{number(words[from])}, operands(words, from + 1, to)};
    };

    if (first == "region") {
      // Without a number of its own a region gets the count of regions so far, so the second one
      // has id 1. "region r0" can repeat an id on purpose.
      const auto id = static_cast<uint32_t>(words.size() > 1 ? number(words[1]) : module_.regions.size());
      module_.regions.push_back({.id = {id}, .entry = {}, .result_kinds = {}, .blocks = {}});
    } else if (first == "entry") {
      // Has to follow the first block of its region, because that block sets the entry again.
      region.entry = {number(words[1])};
    } else if (first == "effect") {
      // Tokens stand here without a prefix, hence no number(). In "effect 1 < 0" word 1 is the
      // token and word 3 its predecessor.
      EffectEdge made{.token = {static_cast<uint32_t>(std::stoul(words[1]))}, .predecessor = {}};
      if (words.size() > 3) made.predecessor = EffectToken{static_cast<uint32_t>(std::stoul(words[3]))};
      module_.effect_edges.push_back(made);
    } else if (first == "exit") {
      module_.exits.push_back({.id = {number(words[1])}, .kind = 0, .value = {}, .name = {}});
    } else if (first[0] == 'b' && first != "branch") {
      // "branch" begins with a b too, which is why the condition above has to exclude it.
      if (region.blocks.empty()) region.entry = {number(first)};
      // A block ends in Reject until a terminator statement replaces it, so one that is left open
      // rejects.
      region.blocks.push_back({.id = {number(first)}, .params = {}, .ops = {}, .terminator = Reject{}});
      for (size_t at = 1; at < words.size(); ++at) region.blocks.back().params.push_back({{number(words[at])}});
    } else if (first == "branch") {
      // In "branch v0 b1 v1 / b2" the slash is word 4: words 2 and 3 make the edge to b1 with v1,
      // word 5 the edge to b2 with no arguments.
      region.blocks.back().terminator = Branch{{number(words[1])}, edge(2, slash), edge(slash + 1, words.size())};
    } else if (first == "switch") {
      // A switch has a single case here, with the fixed number 7; the edge after the slash belongs
      // to no case.
      region.blocks.back().terminator =
          Switch{{number(words[1])}, {{7, edge(2, slash)}}, edge(slash + 1, words.size())};
    } else if (first == "return") {
      region.blocks.back().terminator = Return{operands(words, 1, words.size())};
    } else if (first == "suspend") {
      region.blocks.back().terminator = Suspend{operands(words, 1, slash), edge(slash + 1, words.size())};
    } else if (first == "reject") {
      region.blocks.back().terminator = Reject{};
    } else {
      region.blocks.back().ops.push_back(operation(words));
    }
  }

  // Takes the words by value, since it cuts off a leading "v0 =" to have the operation's name at
  // the front.
  Operation operation(std::vector<std::string> words) {
    using enum OperationKind;
    static const std::map<std::string, OperationKind> kinds = {{"payload", OpaquePayload},
                                                               {"root", LoadTermRoot},
                                                               {"constant", LoadConstant},
                                                               {"apply", ApplySemantic},
                                                               {"extension", ApplyExtension},
                                                               {"collection", ConstructCollection},
                                                               {"index", Index},
                                                               {"store", StoreIndex},
                                                               {"read", ReadBinding},
                                                               {"write", WriteBinding},
                                                               {"dispatch", RegisterRuleDispatch},
                                                               {"rule", RegisterCompiledRule},
                                                               {"enter", EnterScope},
                                                               {"leave", ExitScope},
                                                               {"provider", CallProvider},
                                                               {"guard", Guard},
                                                               {"unary", OpaqueUnary},
                                                               {"move", Move}};
    Operation made;
    if (words.size() > 1 && words[1] == "=") {
      made.result = SsaValueId{number(words[0])};
      words.erase(words.begin(), words.begin() + 2);
    }
    std::vector<std::string> values;
    std::vector<uint32_t> numbers;
    // Sorts the words by their first character, so values, numbers and tokens may be mixed freely.
    // A word that begins otherwise is passed over in silence.
    for (size_t at = 1; at < words.size(); ++at) {
      const std::string& word = words[at];
      if (word[0] == 'v') values.push_back(word);
      if (word[0] == '#') numbers.push_back(number(word));
      if (word[0] == '@') {
        // In "@0>1" the arrow is at 2, so "@0" and ">1" go to number(). "@>1" leaves the incoming
        // token out and "@0>" the outgoing one. The arrow itself is required.
        const size_t arrow = word.find('>');
        if (arrow != 1) made.effect_in = EffectToken{number(word.substr(0, arrow))};
        if (arrow + 1 != word.size()) made.effect_out = EffectToken{number(word.substr(arrow))};
      }
    }
    // Numbers not given count as 0, and those after the second are dropped.
    numbers.resize(2);
    made.operands = operands(values, 0, values.size());
    made.index = numbers[0];
    made.extra = numbers[1];

    // Replaces the index set above by the position of the new constant. Equal literals aren't
    // shared: two times "true" makes two constants.
    const auto load = [&](ConstantValue constant) {
      made.kind = LoadConstant;
      made.index = static_cast<uint32_t>(module_.constants.size());
      module_.constants.push_back(constant);
    };
    if (words[0] == "true" || words[0] == "false") {
      load(ConstantValue::boolean(words[0] == "true"));
    } else if (words[0] == "symbol") {
      load(ConstantValue::symbol(morvex_types::SymbolId(numbers[0])));
    } else if (words[0] == "term") {
      load(ConstantValue::term(morvex_types::TermId(numbers[0])));
    } else {
      // An unknown word makes at() throw, so a misspelt operation can't slip through as another
      // one.
      made.kind = kinds.at(words[0]);
      // For a guard the second number is its mode as well: "guard v0 #1 #0" has exit 1 and mode 0.
      if (made.kind == Guard) made.mode = static_cast<uint8_t>(numbers[1]);
    }
    return made;
  }

  ExecutionModule module_;
};

}  // namespace morvex_engine::execution::ir
