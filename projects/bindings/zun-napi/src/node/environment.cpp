/*
 * Ties C++ objects to JavaScript objects and frees their memory in time. `wrap` puts the content
 * into a record and hands its address to Node.js; `unwrap` goes from the object back to the
 * content after checking the tag. `report_growth` updates the byte counts and may start
 * `empty_collected`, which drops the content of collected objects and moves their records to
 * `emptied_`. `finalize_record` later erases the record, and the environment deletes itself once
 * it is closed and both lists are empty.
 */
#include "bindings/zun-napi/src/node/environment.hpp"

#include <algorithm>
#include <memory>

#include "base/src/scope_guard.hpp"
#include "base/src/try.hpp"

namespace zun_napi::node {
namespace {

// The second half is an address in this copy of the module: two copies in one process refuse each other's objects.
template <class T>
napi_type_tag tag_of() {
  // Each T has its own `place`, so Expression and HostSession get different tags.
  static const char place = 0;
  return {0x7a756e2d6e617069, reinterpret_cast<uintptr_t>(&place)};
}

}  // namespace

Outcome<Environment*> Environment::make(napi_env env) {
  std::unique_ptr<Environment> made(new Environment(env));
  const auto close = [](napi_env, void* data, void*) {
    auto* environment = static_cast<Environment*>(data);
    environment->closed_ = true;
    environment->end_if_unused();
  };
  TRY(check(napi_set_instance_data(env, made.get(), close, nullptr), "Failed to keep the module's data"));
  return made.release();
}

Outcome<Environment*> Environment::of(napi_env env) {
  void* data = nullptr;
  TRY(check(napi_get_instance_data(env, &data), "Failed to get the module's data"));
  return static_cast<Environment*>(data);
}

// May delete the object, so it has to be the last thing a caller does with it.
void Environment::end_if_unused() {
  if (closed_ && records_.empty() && emptied_.empty()) delete this;
}

Outcome<void> Environment::set_expression_class(napi_value constructor) {
  return check(napi_create_reference(env_, constructor, 1, &expression_class_),
               "Failed to keep the class `Expression`");
}

SharedSession Environment::new_session() { return SharedSession(new session::Session, Release{this}); }

// Takes back exactly what was reported: a session last reported at 3 MiB lowers the count by 3
// MiB, one never reported by 0.
void Environment::Release::operator()(session::Session* session) const {
  delete session;
  environment->adjust(-reported);
}

void Environment::report_growth(const SharedSession& session) {
  // The copies of a SharedSession share one deleter, so `reported` exists once per session. Growth
  // from 5 to 8 MiB adds only 3.
  Release& release = *std::get_deleter<Release>(session);
  const auto size = static_cast<int64_t>(session->bytes());
  adjust(size - release.reported);
  release.reported = size;
  empty_collected();  // also after a call that failed, perhaps for want of this very room
}

void Environment::adjust(int64_t change) {
  int64_t total = 0;
  napi_adjust_external_memory(env_, change, &total);  // only advice, so a failure does no harm
  reported_ += change;
  added_since_walk_ += std::max<int64_t>(change, 0);
}

void Environment::empty_collected() {
  constexpr int64_t least = 16 << 20;
  // If 100 MiB were reported at the end of the last walk, the next one waits for 50 MiB more; with
  // 10 MiB it waits for 16, the least. So a long list isn't walked after every call.
  if (added_since_walk_ < std::max(least, reported_at_walk_ / 2)) return;
  for (auto place = records_.begin(); place != records_.end();) {
    Record& record = *place++;
    napi_handle_scope scope = nullptr;  // without one the look would keep the object alive
    if (napi_open_handle_scope(env_, &scope) != napi_ok) return;
    napi_value object = nullptr;
    const bool collected = napi_get_reference_value(env_, record.object, &object) == napi_ok && !object;
    napi_close_handle_scope(env_, scope);
    if (!collected) continue;
    // Gives up this handle's share of the session. The record itself stays, as the finalizer still
    // holds its address.
    record.content = std::monostate();
    emptied_.splice(emptied_.end(), records_, record.place);
  }
  added_since_walk_ = 0;
  reported_at_walk_ = reported_;
}

Outcome<napi_value> Environment::write(Expression expression) {
  napi_value constructor = nullptr, object = nullptr;
  TRY(check(napi_get_reference_value(env_, expression_class_, &constructor), "Failed to get the class `Expression`"));
  {
    const Restore mark(makes_object_, true);
    TRY(check(napi_new_instance(env_, constructor, 0, nullptr, &object), "Failed to make an `Expression`"));
  }
  TRY(wrap(object, std::move(expression)));
  return object;
}

template <class T>
Outcome<void> Environment::wrap(napi_value object, T content) {
  // List nodes don't move, not even in a splice, so the address given to Node.js and `place` stay
  // valid.
  Record& record = records_.emplace_back(this, std::make_unique<const T>(std::move(content)));
  record.place = std::prev(records_.end());
  const napi_status wrapped = napi_wrap(env_, object, &record, finalize_record, nullptr, &record.object);
  if (wrapped != napi_ok) records_.pop_back();
  TRY(check(wrapped, "Failed to wrap a native object"));
  // If marking fails, the object is already wrapped, and its finalizer frees the record.
  const napi_type_tag tag = tag_of<T>();
  return check(napi_type_tag_object(env_, object, &tag), "Failed to mark an object");
}

template <class T>
Outcome<const T*> Environment::unwrap(napi_value object) const {
  napi_valuetype type = napi_undefined;
  TRY(check(napi_typeof(env_, object, &type), "Failed to get the type of a value"));
  if (type != napi_object) return nullptr;  // the next question would leave an exception behind
  bool marked = false;
  const napi_type_tag tag = tag_of<T>();
  TRY(check(napi_check_object_type_tag(env_, object, &tag, &marked), "Failed to look for an object's mark"));
  if (!marked) return nullptr;
  void* record = nullptr;
  TRY(check(napi_unwrap(env_, object, &record), "Failed to unwrap a native object"));
  // The tag tells which alternative is held, and only records of collected objects are emptied, so
  // `get` finds the pointer.
  return std::get<std::unique_ptr<const T>>(static_cast<const Record*>(record)->content).get();
}

// `environment` and `emptied` are copied out first because `erase` destroys the record. The
// erasing must name the list that holds it, and it can free a session, which still needs the
// environment; only then may that end.
void Environment::finalize_record(napi_env env, void* data, void*) {
  auto* record = static_cast<Record*>(data);
  Environment* environment = record->environment;
  napi_delete_reference(env, record->object);
  const bool emptied = std::holds_alternative<std::monostate>(record->content);
  (emptied ? environment->emptied_ : environment->records_).erase(record->place);
  environment->end_if_unused();
}

template Outcome<void> Environment::wrap(napi_value, Expression);
template Outcome<void> Environment::wrap(napi_value, HostSession);
template Outcome<const Expression*> Environment::unwrap(napi_value) const;
template Outcome<const HostSession*> Environment::unwrap(napi_value) const;

}  // namespace zun_napi::node
