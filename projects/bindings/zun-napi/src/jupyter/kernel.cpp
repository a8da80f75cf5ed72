/*
 * Runs a kernel from its connection file to its end: it binds five sockets, gives two of them to
 * threads, and loops over requests from the shell and control sockets until one asks to stop or a
 * step fails. The session and the counter are touched by the calling thread alone and so need no
 * lock. Each step's failure leaves the function as text, and the locals then close the sockets
 * before the context.
 */
#include "bindings/zun-napi/src/jupyter/kernel.hpp"

#include <sodium.h>

#include "base/src/try.hpp"
#include "bindings/zun-napi/src/jupyter/connection.hpp"
#include "bindings/zun-napi/src/jupyter/requests.hpp"

namespace zun_napi::jupyter {
namespace {

// Puts the name of a step before its error, so that a failed bind can be told from a failed
// receive; a success passes unchanged.
template <class T>
std::expected<T, std::string> labelled(std::string label, std::expected<T, std::string> outcome) {
  if (!outcome) return std::unexpected(std::move(label) + ": " + outcome.error());
  return outcome;
}

// A failed send gives false, which ends the heartbeat's thread.
bool echo(Socket& socket, const Frames& message) { return socket.send(message).has_value(); }
bool drop(Socket&, const Frames&) { return true; }

}  // namespace

// The calling thread reads requests and evaluates cells, one at a time. The heartbeat is answered meanwhile, by a
// thread that shares nothing with it.
std::expected<void, std::string> run_jupyter_kernel(const std::string& connection_file) {
  constexpr const char* run_time = "notebook run time";
  const auto connection = TRY(connection::ConnectionFile::load(connection_file));
  // This has to come before the first wait, message id or signature, which all use the library. It
  // gives 1 if it was initialised already, so just a negative result is a failure.
  if (sodium_init() < 0) return std::unexpected(std::string(run_time) + ": no source of random numbers");
  // Declared before the sockets so that it is destroyed after them; its end waits until they are
  // closed.
  const auto context = TRY(labelled(run_time, SocketContext::make()));

  const auto bind = [&](const char* channel, int type, uint16_t port) {
    const std::string endpoint = connection.transport + "://" + connection.ip + ":" + std::to_string(port);
    return labelled(std::string("bind ") + channel, context->bind(type, endpoint));
  };
  Socket shell = TRY(bind("shell", ZMQ_ROUTER, connection.shell_port));
  Socket control = TRY(bind("control", ZMQ_ROUTER, connection.control_port));
  Socket iopub = TRY(bind("iopub", ZMQ_PUB, connection.iopub_port));
  Socket input = TRY(bind("stdin", ZMQ_ROUTER, connection.stdin_port));
  Socket heartbeat = TRY(bind("hb", ZMQ_REP, connection.hb_port));
  TRY(labelled(run_time, context->serve(std::move(input), drop)));
  TRY(labelled(run_time, context->serve(std::move(heartbeat), echo)));

  Kernel kernel{.key = connection.key, .iopub = std::move(iopub)};
  Next next = Next::Serve;
  while (next == Next::Serve) {
    Socket* ready = TRY(labelled("shell recv", Socket::wait(shell, control)));
    const Channel channel = ready == &shell ? Channel::Shell : Channel::Control;
    Frames frames = TRY(labelled(channel == Channel::Shell ? "shell recv" : "control recv", ready->receive()));
    const auto request = TRY(wire::JupyterMessage::from_zmq(std::move(frames), kernel.key));
    next = TRY(handle_request(kernel, request, *ready, channel));
  }
  return {};
}

}  // namespace zun_napi::jupyter
