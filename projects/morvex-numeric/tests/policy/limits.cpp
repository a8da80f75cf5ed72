/*
 * Checks the diagnostics that report a reached limit or a cancellation. Each one is turned into
 * text and compared whole, which pins the code, the keys and their order together. Size limits
 * that come from the heap take the same form as those from resource_limit, while a busy heap or a
 * stale object has no got and max and becomes kind gc with a reason.
 */
#include "morvex-numeric/src/policy/limits.hpp"

#include <gtest/gtest.h>

namespace morvex_numeric {
namespace {

using morvex_gc::GcError;

TEST(Limits, RefusalsSayWhatWasAskedAndAllowed) {
  // Scratch bytes are reported under arena_bytes as well, so the kind alone does not tell a
  // scratch limit from an arena limit.
  const std::pair<morvex_types::Diagnostic, std::string_view> cases[] = {
      {resource_limit("limbs", 4, 3),
       "MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=numeric, got=4, kind=limbs, max=3}"},
      {gc_alloc_error(GcError::limb_limit(9, 8)),
       "MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=numeric, got=9, kind=limbs, max=8}"},
      {gc_alloc_error(GcError::arena_bytes_limit(9, 8)),
       "MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=numeric, got=9, kind=arena_bytes, max=8}"},
      {gc_alloc_error(GcError::scratch_bytes_limit(9, 8)),
       "MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=numeric, got=9, kind=arena_bytes, max=8}"},
      {gc_alloc_error(GcError::segment_count_limit(9, 8)),
       "MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=numeric, got=9, kind=segments, max=8}"},
      {gc_alloc_error(GcError::heap_busy()),
       "MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=numeric, kind=gc, reason=heap busy}"},
      {gc_alloc_error(GcError::stale_object(3, 5)),
       "MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=numeric, kind=gc, reason=stale object: index=3 generation=5}"},
      {check_cancelled(true).error(), "MORVEX_NUMERIC_CANCELLED details={domain=numeric, kind=cancelled}"},
  };
  for (const auto& [diagnostic, text] : cases) EXPECT_EQ(diagnostic.to_string(), text);
  EXPECT_EQ(resource_limit("limbs", 4, 3).details().at("got"), morvex_types::DiagnosticValue("4"));  // a text
  EXPECT_TRUE(check_cancelled(false));
}

}  // namespace
}  // namespace morvex_numeric
