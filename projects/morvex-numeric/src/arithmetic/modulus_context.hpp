// ModulusContext: one modulus with the data that makes reduction by it cheap. ModulusTable: the moduli of one
// request, each with its context, under small identifiers handed out in order.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "morvex-numeric/src/value/modular.hpp"

namespace morvex_numeric {

class ModulusContext {
 public:
  static ModulusContext from_modulus(Modulus modulus);

  // Odd moduli of two or more limbs, with R = 2^(64 · limbs).
  struct Montgomery {
    uint64_t m_prime;                 // -1/m mod 2^64
    std::vector<uint64_t> r_squared;  // R² mod m
  };
  struct Barrett {
    uint32_t shift;  // k, the bit length of m
    Natural mu;      // 2^(2k) / m, rounded down
  };

  const Modulus& modulus() const { return modulus_; }
  const std::optional<Montgomery>& montgomery() const { return montgomery_; }
  const Barrett& barrett() const { return barrett_; }

  // Both give a residue in [0, modulus). A negative exponent gives zero.
  Integer mod_mul(const Integer& a, const Integer& b) const;
  Integer mod_pow(const Integer& base, const Integer& exponent) const;

 private:
  ModulusContext(Modulus modulus, std::optional<Montgomery> montgomery, Barrett barrett)
      : modulus_(std::move(modulus)), montgomery_(std::move(montgomery)), barrett_(std::move(barrett)) {}

  Modulus modulus_;
  std::optional<Montgomery> montgomery_;
  Barrett barrett_;
};

class ModulusTable {
 public:
  morvex_types::ModulusId intern(Modulus modulus);
  // None for an identifier that this table never handed out. The context stays where it is.
  const ModulusContext* get(morvex_types::ModulusId id) const;
  uint32_t next_id() const { return static_cast<uint32_t>(contexts_.size()); }

 private:
  std::unordered_map<Modulus, morvex_types::ModulusId> ids_;
  std::vector<std::unique_ptr<ModulusContext>> contexts_;
};

// The inverses of all inputs with a single inversion; the batch fails as a whole.
Result<std::vector<ModularValue>> batch_mod_inverse(const ModulusTable& table, morvex_types::ModulusId modulus,
                                                    std::span<const Integer> values);

}  // namespace morvex_numeric
