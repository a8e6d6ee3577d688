#pragma once

#include <memory>
#include <type_traits>

#include "lobby/requests/Request.h"

// How the tables of requests are written. Only they include this.
namespace karvo {

using D = GameDataManager;
using F = Family;
using enum Gives;

namespace effects {

// A reply changes a service: one of its members takes the message, or keeps it, or is just told. Whoever also needs
// the request's parameters takes all there is.
template <class Service, class Message>
void apply(void (Service::*take)(const std::shared_ptr<Message>&), const op::Reply& reply, const Value::List&) {
  if (const auto message = reply.as<Message>()) (Service::instance().*take)(message);
}
template <class Service, class Message>
void apply(void (Service::*take)(const Message&), const op::Reply& reply, const Value::List&) {
  if (const auto message = reply.as<Message>()) (Service::instance().*take)(*message);
}
template <class Service, class Message>
void apply(std::shared_ptr<Message> Service::*kept, const op::Reply& reply, const Value::List&) {
  Service::instance().*kept = reply.as<Message>();
}
template <class Service>
void apply(void (Service::*tell)(), const op::Reply&, const Value::List&) {
  (Service::instance().*tell)();
}
template <class Service>
void apply(void (Service::*take)(const op::Reply&, const Value::List&), const op::Reply& reply,
           const Value::List& paras) {
  (Service::instance().*take)(reply, paras);
}

}  // namespace effects

// Spells a row out, one thing after the other.
struct Row : RequestRow {
  Row(GameDataManager::Kind k, Family f, Start s) : RequestRow{k, f, s} {}
  template <class Succeed, class Failed = void>
  Row& by() {
    succeeds = &Succeed::record;
    if constexpr (!std::is_void_v<Failed>) fails = &Failed::record;
    return *this;
  }
  template <class Succeed>
  Row& orBy() {
    orSucceeds = &Succeed::record;
    return *this;
  }
  // Before the callbacks of whoever asked, and after them.
  template <auto member>
  Row& does() {
    return does([](const op::Reply& reply, const Value::List& paras) { effects::apply(member, reply, paras); });
  }
  Row& does(Apply function) {
    apply = function;
    return *this;
  }
  template <auto member>
  Row& then() {
    return then([](const op::Reply& reply, const Value::List& paras) { effects::apply(member, reply, paras); });
  }
  Row& then(Apply function) {
    applyAfter = function;
    return *this;
  }
  Row& says(Explain function) {
    explain = function;
    return *this;
  }
  Row& tells(Gives success, Gives failure = Gives::Nothing) {
    gives = success;
    failureGives = failure;
    return *this;
  }
  Row& hushes(int keys) {
    quiet = static_cast<uint8_t>(keys);
    return *this;
  }
  Row& is(RequestFlag flag) {
    flags = flag;
    return *this;
  }
};

// An operation that sends when it is made, one that is told to, and one that has its callbacks before.
#define MAKE(Class, ...) \
  [](const RequestContext& c) -> RequestRow::Operation { return std::make_shared<op::Class>(c.session, __VA_ARGS__); }
#define SEND(Class, ...)                                     \
  [](const RequestContext& c) -> RequestRow::Operation {     \
    auto operation = std::make_shared<op::Class>(c.session); \
    operation->__VA_ARGS__;                                  \
    return operation;                                        \
  }
#define MAKE_AND_SEND(Class, ...)                                                 \
  [](const RequestContext& c) -> RequestRow::Operation {                          \
    auto operation = std::make_shared<op::Class>(c.session, c.succeed, c.failed); \
    operation->__VA_ARGS__;                                                       \
    return operation;                                                             \
  }
#define REPLIES c.succeed, c.failed

}  // namespace karvo
