// Environment: what the module keeps for one thread of Node.js, above all the list of its living handles.
//
// An object of JavaScript wraps a record, and the record owns what the object stands for. Node.js runs no finalizer
// before the synchronous code has ended, so a loop of evaluations would keep every session it made. Therefore the
// memory of sessions is counted, and when much has been added, records whose objects were collected are emptied at
// once. Their finalizers later free the records.
#pragma once

#include <node_api.h>

#include <cstdint>
#include <list>
#include <memory>
#include <variant>

#include "bindings/zun-napi/src/expression.hpp"
#include "bindings/zun-napi/src/host_session.hpp"
#include "bindings/zun-napi/src/node/value.hpp"

namespace zun_napi::node {

class Environment {
 public:
  static Outcome<Environment*> make(napi_env env);
  static Outcome<Environment*> of(napi_env env);

  // The class whose objects `write` makes. Its constructor must ask `makes_object`: nobody else may make any.
  Outcome<void> set_expression_class(napi_value constructor);
  bool makes_object() const { return makes_object_; }

  // Sessions whose memory the JavaScript engine is told of, so that it collects in time.
  SharedSession new_session();
  void report_growth(const SharedSession& session);

  Outcome<napi_value> write(Expression expression);
  // Lets an object of the class stand for the content, which is an Expression or a HostSession.
  template <class T>
  Outcome<void> wrap(napi_value object, T content);
  // The content of an object of this class and this copy of the module; null for anything else.
  template <class T>
  Outcome<const T*> unwrap(napi_value object) const;

 private:
  struct Record {
    Environment* environment;
    std::variant<std::monostate, std::unique_ptr<const Expression>, std::unique_ptr<const HostSession>> content;
    napi_ref object = nullptr;  // weak
    std::list<Record>::iterator place;
  };
  struct Release {  // frees a session
    Environment* environment;
    int64_t reported = 0;
    void operator()(session::Session* session) const;
  };

  explicit Environment(napi_env env) : env_(env) {}
  void adjust(int64_t change);
  void empty_collected();
  void end_if_unused();
  static void finalize_record(napi_env env, void* record, void*);

  napi_env env_;
  napi_ref expression_class_ = nullptr;
  bool makes_object_ = false;
  bool closed_ = false;  // Node.js has let go of the environment; records may follow
  std::list<Record> records_, emptied_;
  int64_t reported_ = 0;  // bytes of all sessions
  int64_t reported_at_walk_ = 0;
  int64_t added_since_walk_ = 0;
};

}  // namespace zun_napi::node
