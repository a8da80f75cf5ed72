/*
 * Keeps matrices in a list where a reference is the position of its entry, along with a running
 * estimate of their bytes. Interning hashes shape, element kind and stored entries, then compares
 * the matrix with the entries under that hash before it appends a new one. Assignment changes an
 * entry in place or appends a changed copy, depending on the notes that hold, release and keep
 * have left. No entry is removed, so positions stay valid.
 */
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"

#include <charconv>
#include <string_view>
#include <utility>

#include "base/src/hash.hpp"

namespace morvex_engine::linear_algebra {
namespace {

constexpr uint64_t entry_bytes = 200;  // with its buffer and its place in the index

// FNV-1a of the bytes as they come.
struct Fingerprint {
  uint64_t hash = fnv_offset;

  void byte(uint8_t value) { hash = fnv_mix(hash, value); }
  void little_endian(uint64_t value, int width) {
    for (int i = 0; i < width; ++i) byte(static_cast<uint8_t>(value >> 8 * i));
  }
  void number(const Integer& value) {
    if (const auto small = value.to_i64()) {
      // Just enough for the longest value, -9223372036854775808 with its sign and 19 digits, since
      // to_chars writes no terminator.
      char text[20];
      hash = fnv1a({text, std::to_chars(text, std::end(text), *small).ptr}, hash);
    } else {
      // The digits of a long number would cost more than most operations that made it.
      byte(value.is_negative());
      for (const uint64_t limb : value.limbs()) hash = fnv_mix(hash, limb);
    }
  }
  void number(const Rational& value) {
    number(value.numerator());
    if (value.is_integer()) return;
    byte('/');
    number(value.denominator());
  }

  void entry(double value) { little_endian(std::bit_cast<uint64_t>(value), 8); }
  void entry(const ExactComplex& value) {
    number(value.re);
    byte(0xFE);
    number(value.im);
    byte(0xFF);
  }
  void entry(const auto& value) {
    number(value);
    // Digits come without a length, so without an end mark the entries 1, 23 and 12, 3 would hash
    // alike.
    byte(0xFF);
  }
};

}  // namespace

uint64_t bytes_in(const MatrixValue& value) {
  return value.visit(
      []<class T>(const StridedView<T>& entries) { return sizeof(T) * entries.rows() * entries.cols(); });
}

uint64_t provisional_matrix_fingerprint(const MatrixValue& value) {
  Fingerprint image{fnv1a("MMX0")};
  image.little_endian(value.rows(), 8);
  image.little_endian(value.cols(), 8);
  image.little_endian(0, 8);  // where the first entry stands in the buffer
  const auto kind = static_cast<uint8_t>(value.parent());
  image.byte(kind);
  image.byte(value.transposed_);
  image.byte(kind);  // once for the matrix and once for its buffer
  std::visit(
      [&](const auto& array) {
        image.little_endian(array->size(), 4);
        for (const auto& entry : *array) image.entry(entry);
      },
      value.buffer_);
  return image.hash;
}

MatrixRef MatrixObjectStore::intern(MatrixValue value) {
  const uint64_t fingerprint = provisional_matrix_fingerprint(value);
  const auto [first, last] = interned_.equal_range(fingerprint);
  for (auto candidate = first; candidate != last; ++candidate) {
    // The hash only narrows the search; unequal matrices may share it, so the comparison decides.
    if (MatrixValue::identical(entries_[candidate->second].value, value)) return MatrixRef(candidate->second);
  }
  const MatrixRef ref(size());
  interned_.emplace(fingerprint, ref.value);
  bytes_ += entry_bytes + bytes_in(value);
  entries_.push_back({std::move(value), true});
  return ref;
}

std::optional<MatrixValue> MatrixObjectStore::resolve_owning(MatrixRef ref) const {
  if (!contains(ref)) return std::nullopt;
  return entries_[ref.value].value;
}

std::optional<uint64_t> MatrixObjectStore::revision(MatrixRef ref) const {
  if (!contains(ref)) return std::nullopt;
  return entries_[ref.value].revision;
}

bool MatrixObjectStore::hold(MatrixRef ref, ValueId value) {
  if (!contains(ref)) return false;
  Entry& entry = entries_[ref.value];
  if (entry.fixed || entry.held_by) return false;
  entry.held_by = value;
  return true;
}

void MatrixObjectStore::release(MatrixRef ref, ValueId value) {
  if (contains(ref) && entries_[ref.value].held_by == value) entries_[ref.value].held_by.reset();
}

void MatrixObjectStore::keep(MatrixRef ref) {
  if (contains(ref)) entries_[ref.value].fixed = true;
}

Result<MatrixRef> MatrixObjectStore::assign(MatrixRef ref, ValueId first,
                                            const std::function<Result<void>(MatrixValue&)>& change) {
  assert(contains(ref));
  Entry& entry = entries_[ref.value];
  // With `first` at 40, a note by value 45 is from this run and allows the change in place, while
  // one by value 12 forces a copy.
  if (!entry.fixed && (!entry.held_by || *entry.held_by >= first)) {
    const uint64_t before = bytes_in(entry.value);
    TRY(change(entry.value));
    // The old size is taken before the change, which may alter it. If the matrix shrinks, the
    // unsigned difference wraps around, and the sum still comes out right.
    bytes_ += bytes_in(entry.value) - before;
    ++entry.revision;
    entry.held_by.reset();
    return ref;
  }
  MatrixValue copy = entry.value;
  TRY(change(copy));
  bytes_ += entry_bytes + bytes_in(copy);
  // The copy isn't entered in `interned_`, so intern can't hand out an entry that may still
  // change. Not being fixed, it can take the next assignment in place.
  entries_.push_back({std::move(copy), false});
  return MatrixRef(size() - 1);
}

}  // namespace morvex_engine::linear_algebra
