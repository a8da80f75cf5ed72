// About how much memory a session keeps: for the budget, and for a host whose collector should know.
#pragma once

#include <cstdint>

namespace morvex_engine {

class ResultRecord;
class Session;

uint64_t bytes_in(const ResultRecord& record);

// Follows one session. Its tables only grow, so each look counts what has come since the last.
class Footprint {
 public:
  uint64_t bytes(Session& session);

 private:
  uint64_t of_domains(Session& session);

  uint64_t counted_ = 0;
  uint32_t terms_ = 0, records_ = 0;
  uint64_t matrices_ = 0, series_ = 0, polynomials_ = 0;
  bool has_domains_ = false;  // asking the session would make them
};

}  // namespace morvex_engine
