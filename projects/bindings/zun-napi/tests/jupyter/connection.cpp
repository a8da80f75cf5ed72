/*
 * Writes connection files with good and bad content and checks what ConnectionFile::load makes of
 * them. The texts are put together from ports() and rest, so that a row shows only what is special
 * about it. Each text lives in a temporary File just long enough for one load, and the errors are
 * also searched for the key, which must not appear in them.
 */
#include "bindings/zun-napi/src/jupyter/connection.hpp"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace zun_napi::jupyter::connection {
namespace {

// A new file with this content, gone at the end.
class File {
 public:
  // The stream is a temporary, so it is closed and the content written before the constructor ends
  // and load can open the path.
  explicit File(const std::string& content) { std::ofstream(path_, std::ios::binary) << content; }
  ~File() { std::filesystem::remove(path_); }
  const std::string& path() const { return path_; }

 private:
  // The process id keeps test programs that run side by side apart. Within one process the name is
  // the same each time, so two File objects must not live at once.
  std::string path_ = std::filesystem::temp_directory_path() / ("connection-" + std::to_string(::getpid()) + ".json");
};

// The shell port is pasted in as raw text, which lets a row try "-1", "1.0" or "65536". The result
// ends in a comma, so another member has to follow.
std::string ports(const std::string& shell = "1") {
  return R"("shell_port":)" + shell + R"(,"iopub_port":2,"stdin_port":3,"control_port":4,"hb_port":65535,)";
}
const std::string rest = R"("ip":"127.0.0.1","key":"secret")";

TEST(ConnectionFile, IsReadWithItsDefaults) {
  // A member that load does not use may be repeated, the order is free, and an array gives the
  // values by position. The first and third rows leave out the transport and the scheme and get
  // tcp and hmac-sha256.
  const std::string rows[] = {
      "{" + ports() + rest + R"(,"kernel_name":"zun","kernel_name":"again"})",
      "{" + rest + "," + ports() + R"("transport":"tcp","signature_scheme":"hmac-sha256"})",
      R"([1,2,3,4,65535,"127.0.0.1","secret"])",
  };
  for (const std::string& text : rows) {
    const auto file = ConnectionFile::load(File(text).path());
    ASSERT_TRUE(file) << file.error();
    EXPECT_EQ((std::vector{file->shell_port, file->iopub_port, file->stdin_port, file->control_port, file->hb_port}),
              (std::vector<uint16_t>{1, 2, 3, 4, 65535}));
    EXPECT_EQ((std::vector{file->ip, file->key, file->transport, file->signature_scheme}),
              (std::vector<std::string>{"127.0.0.1", "secret", "tcp", "hmac-sha256"}));
  }
  // An empty scheme and the longer spelling are accepted as well.
  for (const char* scheme : {"", "hmac-sha256.digest"}) {
    EXPECT_TRUE(ConnectionFile::load(File("{" + ports() + rest + R"(,"signature_scheme":")" + scheme + "\"}").path()));
  }
}

TEST(ConnectionFile, SaysWhatIsWrongAndKeepsTheKey) {
  const std::string invalid = "invalid connection file JSON: ";
  // Where two things are wrong, the order of the checks shows: with both ipc and md5 the transport
  // is reported. The last row is a byte that is not UTF-8, which counts as a failed read and not
  // as invalid JSON.
  const std::pair<std::string, std::string> rows[] = {
      {"{" + ports() + R"("key":"secret"})", invalid + "missing key ip"},
      {"{" + ports() + rest + R"(,"key":"secret"})", invalid + "repeated key key"},
      {"{" + ports("65536") + rest + "}", invalid + "shell_port is not a port number"},
      {"{" + ports("-1") + rest + "}", invalid + "shell_port is not a port number"},
      {"{" + ports("1.0") + rest + "}", invalid + "shell_port is not a port number"},
      {"{" + ports() + rest + R"(,"transport":null})", invalid + "transport is not a text"},
      {R"([1,2,3,4,5,"127.0.0.1"])", invalid + "missing key key"},
      {R"([1,2,3,4,5,"127.0.0.1","secret","tcp","",0])", invalid + "too many values"},
      {"\"secret\"", invalid + "neither an object nor an array"},
      {"{" + ports() + rest, invalid + "parse error at line 1, column "},
      {"{" + ports() + rest + R"(,"signature_scheme":"md5","transport":"ipc"})", "unsupported transport: ipc"},
      {"{" + ports() + rest + R"(,"signature_scheme":"md5"})", "unsupported signature_scheme: md5"},
      {"{" + ports() + rest + ",\"\xff\":1}", "failed to read connection file "},
  };
  for (const auto& [text, expected] : rows) {
    const auto file = ConnectionFile::load(File(text).path());
    ASSERT_FALSE(file) << text;
    EXPECT_TRUE(file.error().starts_with(expected)) << file.error();
    // Checked for every row, also where the key is repeated or is the whole document.
    EXPECT_FALSE(file.error().contains("secret")) << file.error();
  }
  EXPECT_EQ(ConnectionFile::load("/no such/file").error(),
            "failed to read connection file /no such/file: No such file or directory");
  // A directory, a device that never ends, so load has to stop by itself, and a path of 10 bytes
  // with a zero at its end, which must not be shortened to /dev/null.
  for (const std::string& path : {std::string("/tmp"), std::string("/dev/zero"), std::string("/dev/null\0", 10)}) {
    EXPECT_TRUE(ConnectionFile::load(path).error().starts_with("failed to read connection file " + path + ": "));
  }
}

}  // namespace
}  // namespace zun_napi::jupyter::connection
