// What the kernel needs of ZeroMQ: sockets that take and give whole messages, and threads that serve some of them.
//
// Failures are the library's texts. A signal interrupts nothing.
#pragma once

#include <zmq.h>

#include <expected>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "bindings/zun-napi/src/jupyter/wire.hpp"

namespace zun_napi::jupyter {

// Used by one thread at a time. When it closes, messages on their way have a second left.
class Socket {
 public:
  std::expected<Frames, std::string> receive();
  std::expected<void, std::string> send(const Frames& frames);
  // Waits until one of the two has a message. When both have, chance decides.
  static std::expected<Socket*, std::string> wait(Socket& first, Socket& second);

 private:
  friend class SocketContext;
  struct Close {
    void operator()(void* socket) const { zmq_close(socket); }
  };

  explicit Socket(void* socket) : socket_(socket) {}

  std::unique_ptr<void, Close> socket_;
};

// Outlives its sockets. At its end the threads stop, and every port is free.
class SocketContext {
 public:
  static std::expected<std::unique_ptr<SocketContext>, std::string> make();
  SocketContext(const SocketContext&) = delete;
  ~SocketContext();

  // A socket of this type, ZMQ_ROUTER for one, that listens there.
  std::expected<Socket, std::string> bind(int type, const std::string& endpoint);
  // Calls the function with each message until it gives false or the context ends, in a thread of its own.
  std::expected<void, std::string> serve(Socket socket, bool (*handle)(Socket& socket, const Frames& message));

 private:
  explicit SocketContext(void* context) : context_(context) {}

  void* context_;
  std::vector<std::jthread> threads_;
};

}  // namespace zun_napi::jupyter
