/*
 * Reads the name and the extension off a request of any kind, the first by the index of the
 * variant's alternative, the second by the members that the alternative has.
 */
#include "morvex-engine/src/domains/galois/request.hpp"

#include <iterator>

namespace morvex_engine::galois {

std::string_view GaloisRequest::name() const {
  static constexpr std::string_view names[] = {"is_polynomial_separable",
                                               "is_extension_normal",
                                               "is_extension_separable",
                                               "is_galois",
                                               "galois_group_of_polynomial",
                                               "galois_group_of_extension",
                                               "fixed_field"};
  // Compares only the number of names. Two that are swapped would still compile, so keep them in
  // the order of the alternatives.
  static_assert(std::size(names) == std::variant_size_v<decltype(value)>);
  return names[value.index()];
}

std::optional<ExtensionId> GaloisRequest::extension() const {
  return std::visit(
      [](const auto& request) -> std::optional<ExtensionId> {
        // Decided at compile time by the member's name, so FixedField gives its extension too.
        if constexpr (requires { request.extension; }) return request.extension;
        return std::nullopt;
      },
      value);
}

}  // namespace morvex_engine::galois
