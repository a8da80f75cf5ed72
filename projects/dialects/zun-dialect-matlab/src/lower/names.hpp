// What a name means at the place that lowering has reached. The text alone can't tell whether x(2) is a subscript or a
// call, or whether i is the imaginary unit.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "base/src/hash.hpp"
#include "dialects/zun-dialect-matlab/src/form.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_matlab {

using Forms = std::span<const MatlabForm>;
using NameSet = std::unordered_set<std::string, TextHash, std::equal_to<>>;

// What stands between the parentheses of a call, also when its form is a "Part".
Forms typed_arguments(const MatlabForm& call);
// Of a bracket literal; each is a list.
Forms rows_of(const MatlabForm& list);
// Whether a variable could be called so. 3i, end and : are symbols too.
bool is_name(const MatlabForm& form);

class Names {
 public:
  enum class Place : uint8_t { Input, Function };  // a function doesn't see the session's variables

  // `functions` are those of the input, which the session may not have yet.
  Names(const morvex_engine::Session& session, const NameSet& functions, Place place)
      : session_(session), functions_(functions), place_(place) {}

  Place place() const { return place_; }
  bool is_variable(std::string_view name) const;
  bool has_variables() const;
  bool is_parameter(std::string_view name) const { return parameters_.contains(name); }
  bool is_function(std::string_view name) const;  // of the user
  // Whether the name by itself is a call without arguments.
  bool calls_alone(std::string_view name) const;
  // Whether the form means what its head says: it wasn't typed with the name of a variable or of a user's function.
  bool is_builtin(const MatlabForm& form) const;

  void assign(std::string_view name) { assigned_.emplace(name); }
  void assign_all_in(const MatlabForm& statements);

  // The names are parameters until the end of the C++ scope.
  class Inside {
   public:
    Inside(Names& names, Forms parameters);
    Inside(const Inside&) = delete;
    Inside& operator=(const Inside&) = delete;
    ~Inside();

   private:
    Names& names_;
    std::vector<std::string_view> added_;
  };

 private:
  const morvex_engine::Session& session_;
  const NameSet& functions_;
  Place place_;
  NameSet assigned_, parameters_;
};

}  // namespace zun_dialect_matlab
