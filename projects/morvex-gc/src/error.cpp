/*
 * Turns a refusal of the heap into text, either a sentence or a structural form, with one table
 * behind both. The kind's value is the index into the table, so rows must stand in the order of
 * the enum. The table tells whether numbers are shown and under which names, the error brings the
 * numbers.
 */
#include "morvex-gc/src/error.hpp"

#include <iterator>
#include <string_view>

namespace morvex_gc {

namespace {

struct Wording {
  std::string_view name;
  std::string_view message;  // each {} is the next number
  std::string_view first = {}, second = {};
};

constexpr Wording wordings[] = {
    {"ArenaBytesLimit", "arena bytes limit: requested_total={} limit={}", "requested_total", "limit"},
    {"SegmentCountLimit", "segment count limit: count={} limit={}", "count", "limit"},
    {"LimbLimit", "limb limit: requested={} limit={}", "requested", "limit"},
    {"ScratchBytesLimit", "scratch bytes limit: requested_total={} limit={}", "requested_total", "limit"},
    {"ScratchUnderrun", "scratch underrun: need={} remaining={}", "need", "remaining"},
    {"InvalidCapacity", "invalid capacity"},
    {"StaleObject", "stale object: index={} generation={}", "index", "expected_generation"},
    {"UnknownAllocation", "unknown allocation"},
    {"HeapBusy", "heap busy"},
    {"RegistryUnavailable", "gc registry unavailable"},
    {"LifecycleMismatch", "numeric reclaim authority mismatch"},
    {"WrongHeap", "graph domain block belongs to a different heap"},
};
// Compares the count only, and only while WrongHeap is the last kind; the order of the rows is up
// to whoever edits them.
static_assert(std::size(wordings) == static_cast<std::size_t>(GcError::Kind::WrongHeap) + 1);

const Wording& wording(GcError::Kind kind) { return wordings[static_cast<std::size_t>(kind)]; }

}  // namespace

std::string GcError::message() const {
  std::string text(wording(kind).message);
  // Each number takes the leftmost {} still there: 9 and 8 give `requested=9 limit={}`, then
  // `requested=9 limit=8`. Messages without {} stay as they are.
  for (const std::uint64_t number : {first, second}) {
    if (const std::size_t at = text.find("{}"); at != text.npos) text.replace(at, 2, std::to_string(number));
  }
  return text;
}

std::string GcError::structural_text() const {
  const Wording& words = wording(kind);
  std::string text(words.name);
  // An empty first name marks a kind without numbers. Rows that name the first number name the
  // second too.
  if (words.first.empty()) return text;
  text.append(" { ").append(words.first).append(": ").append(std::to_string(first));
  text.append(", ").append(words.second).append(": ").append(std::to_string(second));
  return text.append(" }");
}

}  // namespace morvex_gc
