/*
 * Wraps ZeroMQ so that a message is a list of frames and an error is a text. A context creates and
 * binds sockets; a socket is then used by its owner or moved into a thread that receives and calls
 * a handler in a loop. Shutdown runs in three steps: calls are made to fail, the threads are
 * joined, and the context is terminated, which blocks while a socket is still open.
 */
#include "bindings/zun-napi/src/jupyter/socket.hpp"

#include <sodium.h>

#include <cerrno>
#include <new>
#include <system_error>

#include "base/src/scope_guard.hpp"
#include "base/src/try.hpp"

namespace zun_napi::jupyter {
namespace {

// Reads the calling thread's last error, so it must come right after the failed call, before
// another one can change it.
std::unexpected<std::string> failure() { return std::unexpected(std::string(zmq_strerror(zmq_errno()))); }

// Calls again what a signal interrupted.
template <class Call>
int repeat(Call call) {
  int result;
  do {
    result = call();
  } while (result < 0 && zmq_errno() == EINTR);
  return result;
}

}  // namespace

std::expected<Frames, std::string> Socket::receive() {
  Frames frames;
  bool more = true;
  while (more) {
    zmq_msg_t frame;
    zmq_msg_init(&frame);
    // Runs at the end of each pass and on the early return, where the error text has been built by
    // then. The frame is valid to close even if nothing was received, since it was initialised.
    const OnExit close([&] { zmq_msg_close(&frame); });
    if (repeat([&] { return zmq_msg_recv(&frame, socket_.get(), 0); }) < 0) return failure();
    // Copies the bytes, which belong to the frame and go away with it.
    frames.emplace_back(static_cast<const char*>(zmq_msg_data(&frame)), zmq_msg_size(&frame));
    more = zmq_msg_more(&frame);
  }
  return frames;
}

std::expected<void, std::string> Socket::send(const Frames& frames) {
  for (const std::string& frame : frames) {
    // Compares addresses, not contents, since an earlier frame may equal the last. Of three frames
    // the first two carry the flag. An empty list sends nothing and succeeds.
    const int flags = &frame == &frames.back() ? 0 : ZMQ_SNDMORE;
    if (repeat([&] { return zmq_send(socket_.get(), frame.data(), frame.size(), flags); }) < 0) return failure();
  }
  return {};
}

std::expected<Socket*, std::string> Socket::wait(Socket& first, Socket& second) {
  zmq_pollitem_t items[] = {{first.socket_.get(), 0, ZMQ_POLLIN, 0}, {second.socket_.get(), 0, ZMQ_POLLIN, 0}};
  if (repeat([&] { return zmq_poll(items, 2, -1); }) < 0) return failure();
  const bool both = items[0].revents && items[1].revents;
  // The wait has no time limit, so at least one is ready here. Drawing lots keeps a busy socket
  // from holding up the other for good.
  const bool take_first = both ? randombytes_uniform(2) == 0 : items[0].revents != 0;
  return take_first ? &first : &second;
}

std::expected<std::unique_ptr<SocketContext>, std::string> SocketContext::make() {
  void* context = zmq_ctx_new();
  if (!context) return failure();
  return std::unique_ptr<SocketContext>(new SocketContext(context));
}

SocketContext::~SocketContext() {
  zmq_ctx_shutdown(context_);  // the threads' calls fail from here on
  // Destroying a jthread joins it. This would hang before the shutdown above, as a thread may be
  // blocked in a receive.
  threads_.clear();
  repeat([&] { return zmq_ctx_term(context_); });
}

std::expected<Socket, std::string> SocketContext::bind(int type, const std::string& endpoint) {
  Socket socket(zmq_socket(context_, type));
  if (!socket.socket_) return failure();
  // By default the end would wait for ever for a peer that no longer reads.
  const int milliseconds = 1000;
  zmq_setsockopt(socket.socket_.get(), ZMQ_LINGER, &milliseconds, sizeof milliseconds);
  if (repeat([&] { return zmq_bind(socket.socket_.get(), endpoint.c_str()); }) < 0) return failure();
  return socket;
}

std::expected<void, std::string> SocketContext::serve(Socket socket, bool (*handle)(Socket&, const Frames&)) {
  try {
    // The thread owns the socket from here on. An exception that left its function would end the
    // whole process, hence the handler inside.
    threads_.emplace_back([socket = std::move(socket), handle]() mutable {
      try {
        for (;;) {
          const auto message = socket.receive();
          if (!message || !handle(socket, *message)) return;
        }
      } catch (const std::bad_alloc&) {
        // Only this channel falls silent.
      }
    });
  } catch (const std::system_error& error) {
    return std::unexpected(error.code().message());
  }
  return {};
}

}  // namespace zun_napi::jupyter
