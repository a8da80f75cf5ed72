// GaloisRequest: a question about a field extension or a polynomial. Those about polynomials and the one about a fixed
// field are only refused.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <variant>

#include "morvex-engine/src/domains/polynomial/object.hpp"

namespace morvex_engine::galois {

using morvex_types::ExtensionId;

struct GaloisRequest {
  struct IsPolynomialSeparable {
    uint32_t field;
    polynomial::CanonicalPolynomial polynomial;
  };
  struct IsExtensionNormal {
    ExtensionId extension;
  };
  struct IsExtensionSeparable {
    ExtensionId extension;
  };
  struct IsGalois {
    ExtensionId extension;
  };
  struct GaloisGroupOfPolynomial {
    uint32_t field;
    polynomial::CanonicalPolynomial polynomial;
  };
  struct GaloisGroupOfExtension {
    ExtensionId extension;
  };
  struct FixedField {
    ExtensionId extension;
    uint32_t subgroup;
  };

  std::variant<IsPolynomialSeparable, IsExtensionNormal, IsExtensionSeparable, IsGalois, GaloisGroupOfPolynomial,
               GaloisGroupOfExtension, FixedField>
      value;

  std::string_view name() const;  // "is_galois"
  // None for a question about a polynomial.
  std::optional<ExtensionId> extension() const;
};

}  // namespace morvex_engine::galois
