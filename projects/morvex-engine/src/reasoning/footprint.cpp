/*
 * Estimates the bytes a session holds from flat guesses per item and from sizes that can be read.
 * Footprint keeps a cursor into each of its larger tables and adds what is new to counted_, so an
 * entry is measured once. Other tables are priced from their present size at each call. Records
 * are scanned before the domains, because a provider's record is what lets the domains be asked at
 * all.
 */
#include "morvex-engine/src/reasoning/footprint.hpp"

#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/price.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

// With what the allocator and the indexes add.
constexpr uint64_t empty_session = 16 << 10, each_term = 64, each_symbol = 128, each_detail = 128, each_claim = 600,
                   each_monomial = 64, each_request = 1000, each_group = 1000;

// Long numbers lie in the heap of the thread, which all its sessions share, so that heap can't tell whose they are.
constexpr uint64_t each_limb = sizeof(uint64_t);

}  // namespace

uint64_t bytes_in(const ResultRecord& record) {
  const ResultDetails& details = record.details();
  uint64_t bytes = each_detail * (details.conditions.size() + details.evidence.size());
  for (const Diagnostic& failure : details.diagnostics) {
    // A failure with two arguments and one detail costs 4 * 128 = 512 bytes.
    bytes += each_detail * (1 + failure.args().size() + failure.details().size());
  }
  for (const ResultEvidence& evidence : details.evidence) {
    if (const auto* kernel = std::get_if<TrustedKernelSummary>(&evidence)) bytes += kernel->summary.capacity();
  }
  // The details are charged for only if they hold something or name a provider, so a plain record
  // costs its own size alone.
  return sizeof(record) + bytes + (bytes != 0 || details.provider ? sizeof(details) : 0);
}

uint64_t Footprint::bytes(Session& session) {
  for (; terms_ < session.terms.size(); ++terms_) {
    const std::string* text = session.terms.text(TermId(terms_));
    counted_ += each_term + session.terms.children(TermId(terms_)).size_bytes() + (text ? text->size() : 0);
    // The limbs come on top of the flat price of the term: a number of one limb adds 8 bytes.
    if (const NumericValue* number = session.terms.number(TermId(terms_))) counted_ += each_limb * limbs_in(*number);
  }
  for (; matrices_ < session.matrices().size(); ++matrices_) {
    const linear_algebra::MatrixValue matrix = *session.matrices().resolve_owning(MatrixRef(matrices_));
    if (!matrix.is_machine()) counted_ += each_limb * limbs_in(matrix);
  }
  for (; records_ < session.results.size(); ++records_) {
    const ResultRecord& record = *session.results.get(ResultId(records_));
    counted_ += bytes_in(record);
    // Once set, the flag stays set, since the cursor never returns to the record that set it.
    has_domains_ |= record.label == ResultLabel::CallProvider;
  }
  // This has to run before the sum below is formed, because of_domains also adds to counted_.
  const uint64_t domains = has_domains_ ? of_domains(session) : 0;
  // Apart from counted_ these are present totals. Adding them to counted_ would charge for them
  // again at each call.
  return empty_session + counted_ + domains + session.heap->accounting().arena_bytes + session.matrices().bytes() +
         each_symbol * session.terms.symbols.size() + sizeof(StoredValue) * session.values.size() +
         each_request * (session.questions.size() + session.compiled_rules.size() + session.embedded.entries.size());
}

// Series and polynomials go into counted_ through their cursors. Only what is priced anew each
// time is returned, so the caller must not store the result in counted_.
uint64_t Footprint::of_domains(Session& session) {
  const DomainState& domains = session.domains();
  for (; series_ < domains.series.size(); ++series_) {
    counted_ += each_detail + std::span(domains.series.get({series_})->terms).size_bytes();
  }
  for (; polynomials_ < domains.polynomials.size(); ++polynomials_) {
    counted_ += each_detail + each_monomial * domains.polynomials.entry({polynomials_})->polynomial.terms.size();
  }
  return sizeof(domains) +
         each_claim * (domains.claims.relations.records().size() + domains.claims.polynomials.size()) +
         each_term * domains.calculus_answers.size() + 2 * each_detail * domains.calculus_questions.size() +
         each_group * domains.groups.group_count();
}

}  // namespace morvex_engine
