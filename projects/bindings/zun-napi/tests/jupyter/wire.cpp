/*
 * Checks how messages are taken from frames and turned into frames again. A message is a run of
 * identities, a delimiter, a signature and four JSON parts; from_zmq checks and reads it, reply
 * and iopub build answers from a parent, and to_zmq signs and writes them. The tests sign their
 * own input with sign, which is itself held against a fixed value first.
 */
#include "bindings/zun-napi/src/jupyter/wire.hpp"

#include <gtest/gtest.h>

namespace zun_napi::jupyter::wire {
namespace {

constexpr const char* key = "c0ffee";

// The frames of a message as a client sends them, signed over exactly these bytes.
Frames client_message(const std::array<std::string_view, 4>& parts, Frames identities = {}) {
  // The signature is made over the parts as given, before they are parsed, so spacing and key
  // order count.
  identities.insert(identities.end(), {"<IDS|MSG>", sign(key, parts)});
  identities.insert(identities.end(), parts.begin(), parts.end());
  return identities;
}

TEST(Wire, Signature) {
  // Longer than the 64-byte block of SHA-256, so HMAC has to hash the key first.
  const std::string long_key(80, 'k');
  const std::string expected = "d3e5729e450608758f66adf133620868cee2750d912b03730bc0d81b213a986f";
  EXPECT_EQ(sign(long_key, {R"({"msg_type":"kernel_info_request"})", "{}", "{}", "{}"}), expected);
  // The same bytes cut at other places give the same signature: the parts are joined without
  // anything between them.
  EXPECT_EQ(sign(long_key, {"", R"({"msg_type":"kernel_info_request"}{)", "}{}", "{}"}), expected);
}

TEST(Wire, WhatIsWrongWithAMessage) {
  // The header has odd spacing and unsorted keys, and the content ends in a newline, so a
  // signature over rewritten JSON would not match. By index, 0 is the identity, 1 the delimiter, 2
  // the signature and 3 to 6 the parts.
  const Frames good = client_message({R"({"b":1, "a":2})", "{}", "{}", "{}\n"}, {"peer"});
  const auto outcome = [](const Frames& frames, std::string_view used_key = key) {
    const auto message = JupyterMessage::from_zmq(frames, used_key);
    return message ? "" : message.error();
  };
  const auto with = [&](size_t index, const std::string& frame) {
    Frames changed = good;
    changed[index] = frame;
    return changed;
  };
  // The signature must match in lower case; the same digits in capitals are refused.
  std::string capitals = good[2];
  for (char& c : capitals) c = static_cast<char>(std::toupper(c));
  // Frames after the content are allowed and do not enter the signature.
  Frames longer = good;
  longer.push_back("a buffer");

  const std::pair<Frames, std::string> rows[] = {
      {good, ""},
      {longer, ""},
      {with(1, "<IDS|MSG> "), "missing <IDS|MSG> delimiter"},
      {Frames(good.begin(), good.end() - 1), "incomplete Jupyter wire message"},
      {with(2, "\xff"), "signature is not utf-8"},
      {with(2, capitals), "HMAC signature mismatch"},
      {with(2, ""), "HMAC signature mismatch"},
      {with(3, R"({"a":2,"b":1})"), "HMAC signature mismatch"},
      {with(6, "not json"), "HMAC signature mismatch"},
  };
  for (const auto& [frames, expected] : rows) EXPECT_EQ(outcome(frames), expected);
  // With an empty key the signature is not compared, though it must still be UTF-8.
  EXPECT_EQ(outcome(with(2, "anything"), ""), "");
  EXPECT_EQ(outcome(with(2, "\xff"), ""), "signature is not utf-8");

  const char* names[] = {"header", "parent_header", "metadata", "content"};
  for (size_t i = 0; i < 4; ++i) {
    // The empty key lets the changed part get past the signature, so that its JSON error is
    // reached and names the part.
    const std::string error = outcome(with(3 + i, "{}x"), "");
    EXPECT_TRUE(error.starts_with(std::string("invalid ") + names[i] + " JSON: ")) << error;
  }
}

TEST(Wire, AnswersCarryWhatTheRequestSaid) {
  const auto request = [](std::string_view header) {
    return JupyterMessage::from_zmq(client_message({header, "{}", "{}", "{}"}, {"peer", "\x01\xff"}), key).value();
  };
  // A session that is not a text becomes empty. An empty username is kept, but a missing or null
  // one, or a header that is no object, gives "zun".
  const struct {
    const char *header, *session, *username;
  } rows[] = {
      {R"({"session":"s","username":"ada"})", "s", "ada"},
      {R"({"session":7,"username":""})", "", ""},
      {R"({"username":null})", "", "zun"},
      {"[]", "", "zun"},
  };
  for (const auto& row : rows) {
    const JupyterMessage parent = request(row.header);
    const JupyterMessage reply = JupyterMessage::reply(parent, "some_reply", 7);
    EXPECT_EQ(reply.identities, (Frames{"peer", "\x01\xff"}));
    EXPECT_EQ(reply.header["session"], row.session) << row.header;
    EXPECT_EQ(reply.header["username"], row.username) << row.header;
    EXPECT_EQ(reply.parent_header, parent.header);
    // A published message goes out under its topic, not to the identities of the one who asked.
    EXPECT_EQ(JupyterMessage::iopub(parent, "topic", "status", 7).identities, Frames{"topic"});

    // A client with the same key reads it.
    const auto read = JupyterMessage::from_zmq(reply.to_zmq(key), key).value();
    EXPECT_EQ(read.header, reply.header);
    EXPECT_EQ(read.content, 7);
    // Two identities and the delimiter come first, so index 3 is the signature, left empty without
    // a key.
    EXPECT_EQ(reply.to_zmq("")[3], "");
  }
}

}  // namespace
}  // namespace zun_napi::jupyter::wire
