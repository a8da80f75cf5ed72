/*
 * Picks the answer to a request by the type in its header. Replies go back through the socket that
 * brought the request, while states, inputs, results and errors are published on iopub. A cell is
 * answered in a fixed order: busy, its input, its result or error, the reply, then idle, which
 * tells clients that nothing more follows for this request. The counter in the kernel numbers the
 * cells and outlives each request.
 */
#include "bindings/zun-napi/src/jupyter/requests.hpp"

#include "base/src/try.hpp"
#include "bindings/zun-napi/src/jupyter/cell.hpp"

namespace zun_napi::jupyter {
namespace {

using wire::JupyterMessage;
using wire::member;
using wire::text_member;
using wire::Value;
using Sent = std::expected<void, std::string>;

// One request and the ways to answer it.
class Exchange {
 public:
  // Holds nothing but references, so passing it by value is cheap and each copy answers the same
  // request. It must not outlive the kernel, the request or the socket.
  Exchange(Kernel& kernel, const JupyterMessage& request, Socket& reply_to)
      : kernel_(kernel), request_(request), reply_to_(reply_to) {}

  Sent reply(const char* msg_type, Value content) {
    const auto message = JupyterMessage::reply(request_, msg_type, std::move(content));
    return send(reply_to_, message, "send reply: ");
  }
  // The type is also the topic, so a state goes out with "status" as its first frame and listeners
  // can filter by it.
  Sent publish(const char* msg_type, Value content) {
    const auto message = JupyterMessage::iopub(request_, msg_type, msg_type, std::move(content));
    return send(kernel_.iopub, message, "iopub send: ");
  }
  Sent publish_state(const char* state) { return publish("status", {{"execution_state", state}}); }

 private:
  Sent send(Socket& socket, const JupyterMessage& message, const char* label) {
    const Sent sent = socket.send(message.to_zmq(kernel_.key));
    return sent ? sent : std::unexpected(label + sent.error());
  }

  Kernel& kernel_;
  const JupyterMessage& request_;
  Socket& reply_to_;
};

// The JSON library turns a braced list of pairs that start with a string into an object. Empty
// braces would become null, which is why empty lists and objects are spelled out here and in the
// replies below.
Value kernel_info_content() {
  constexpr const char* version = "0.0.10";
  return {
      {"status", "ok"},
      {"protocol_version", wire::protocol_version},
      {"implementation", "ZUN Mathematica"},
      {"implementation_version", version},
      {"language_info",
       {
           {"codemirror_mode", "mathematica"},
           {"file_extension", ".wl"},
           {"mimetype", "text/x-wolfram"},
           {"name", "wolfram"},
           {"pygments_lexer", "mathematica"},
           {"version", version},
       }},
      {"banner", "ZUN Mathematica — local Mathematica Form via ZUN"},
      {"help_links", Value::array()},
  };
}

Sent publish_output(const CellOutput& output, int64_t count, Exchange exchange) {
  const auto content = [](Value data) -> Value { return {{"data", std::move(data)}, {"metadata", Value::object()}}; };
  if (const Svg* plot = std::get_if<Svg>(&output)) {
    // Both forms are sent together, so a client that can't show the picture can fall back on the
    // expression. Unlike a text result, this message carries no execution count.
    return exchange.publish("display_data", content({{"image/svg+xml", plot->svg}, {"text/plain", plot->text}}));
  }
  Value result = content({{"text/plain", std::get<Text>(output).text}});
  result["execution_count"] = count;
  return exchange.publish("execute_result", std::move(result));
}

Sent handle_execute(Kernel& kernel, const Value& content, Exchange exchange) {
  const std::string code = text_member(content, "code");
  // A missing key reads as null, which equals neither true nor false: without these two keys a
  // cell is not silent and does count.
  const bool silent = member(content, "silent") == true;
  // A cell that is silent or not stored reports the number of the last counted one. After cell 3 a
  // normal cell gets 4, and a silent one after it reports 4 again.
  if (!silent && member(content, "store_history") != false) ++kernel.execution_count;
  const int64_t count = kernel.execution_count;

  TRY(exchange.publish_state("busy"));
  if (!silent) TRY(exchange.publish("execute_input", {{"code", code}, {"execution_count", count}}));
  const auto output = evaluate_mathematica(kernel.front, code);
  if (output) {
    if (!silent) TRY(publish_output(*output, count, exchange));
    TRY(exchange.reply("execute_reply", {{"execution_count", count},
                                         {"payload", Value::array()},
                                         {"status", "ok"},
                                         {"user_expressions", Value::object()}}));
  } else {
    // One object serves twice: it is published as it stands, by copy, and then gains the count and
    // the status for the reply.
    Value error = {{"ename", "ZunError"}, {"evalue", output.error()}, {"traceback", Value::array({output.error()})}};
    TRY(exchange.publish("error", error));
    error["execution_count"] = count;
    error["status"] = "error";
    TRY(exchange.reply("execute_reply", std::move(error)));
  }
  return exchange.publish_state("idle");
}

}  // namespace

std::expected<Next, std::string> handle_request(Kernel& kernel, const JupyterMessage& request, Socket& reply_to,
                                                Channel channel) {
  Exchange exchange(kernel, request, reply_to);
  // A type that is missing or no text reads as empty, matches no branch, and is passed over like
  // an unknown one.
  const std::string type = text_member(request.header, "msg_type");
  if (type == "execute_request") {
    // On the control channel this request is skipped without an answer.
    if (channel == Channel::Shell) TRY(handle_execute(kernel, request.content, exchange));
  } else if (type == "kernel_info_request") {
    // A client that has just connected waits for something on iopub.
    TRY(exchange.publish_state("busy"));
    TRY(exchange.reply("kernel_info_reply", kernel_info_content()));
    TRY(exchange.publish_state("idle"));
  } else if (type == "is_complete_request") {
    TRY(exchange.reply("is_complete_reply", {{"status", "unknown"}}));
  } else if (type == "comm_info_request") {
    TRY(exchange.reply("comm_info_reply", {{"comms", Value::object()}, {"status", "ok"}}));
  } else if (type == "interrupt_request") {
    TRY(exchange.reply("interrupt_reply", {{"status", "ok"}}));  // read only when the cell is done
  } else if (type == "shutdown_request") {
    const bool restart = member(request.content, "restart") == true;
    // The flag is just echoed, as the kernel stops either way. The reply has to be sent before
    // stopping, because the sockets close after that.
    TRY(exchange.reply("shutdown_reply", {{"restart", restart}, {"status", "ok"}}));
    return Next::Stop;
  }
  return Next::Serve;
}

}  // namespace zun_napi::jupyter
