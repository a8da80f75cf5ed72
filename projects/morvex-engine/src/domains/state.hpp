// What the domains keep in a session. Made with the first domain question.
#pragma once

namespace morvex_engine {

struct DomainState {};

}  // namespace morvex_engine
