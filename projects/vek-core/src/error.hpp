// Failures of parsers, in the one vocabulary that all grammars share. Users see them printed:
//
//   SyntaxError { message: "Call missing head", offset: 0, source_id: None }
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

namespace vek_core {

// X(kind, names of its fields in the order in which they are printed)
#define VEK_ERROR_KINDS(X)                                   \
  X(IoError, "error", "source_id")                           \
  X(SyntaxError, "message", "offset", "source_id")           \
  X(UnexpectedCharacter, "character", "offset", "source_id") \
  X(UnexpectedToken, "token", "offset", "source_id")         \
  X(UnexpectedEof, "offset", "source_id")                    \
  X(CustomError, "message")                                  \
  X(InvalidTheme, "message")                                 \
  X(UnsupportedFormat, "format")                             \
  X(ColorParseError, "color")                                \
  X(FormatError, "message")                                  \
  X(SemanticError, "message")                                \
  X(ProtocolError, "message")                                \
  X(ExpectedToken, "expected", "offset", "source_id")        \
  X(ExpectedName, "name_kind", "offset", "source_id")        \
  X(TrailingCommaNotAllowed, "offset", "source_id")          \
  X(TestFailure, "path", "expected", "actual")               \
  X(TestRegenerated, "path")                                 \
  X(SerializationError, "message")                           \
  X(DeserializeError, "message")                             \
  X(XmlError, "message")                                     \
  X(ZipError, "message")                                     \
  X(ParseError, "message")                                   \
  X(InternalError, "message")

enum class VekErrorKind : uint8_t {
#define X(kind, ...) kind,
  VEK_ERROR_KINDS(X)
#undef X
};

// Small, since the results of recursive parsers carry it.
class VekError {
 public:
  struct Character {
    std::string utf8;
  };
  // Texts and paths; a character; an offset; the id of a source, which may be absent.
  using Field = std::variant<std::string, Character, uint64_t, std::optional<uint32_t>>;

  // As many fields as the kind has, in its order.
  VekError(VekErrorKind kind, std::initializer_list<Field> fields);

  VekErrorKind kind() const;
  std::string to_string() const;

 private:
  struct Record;
  std::shared_ptr<const Record> record_;
};

}  // namespace vek_core
