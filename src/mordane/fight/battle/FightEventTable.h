#pragma once
#include "mordane/engine/Log.h"
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/battle/FightEventArgs.h"
#include "mordane/foundation/MEvent.h"

namespace Mordane {

template <class F>
struct FightEventArgsOfHandler : FightEventArgsOfHandler<decltype(&F::operator())> {};
template <class C, class Args>
struct FightEventArgsOfHandler<void (C::*)(Args&) const> : std::remove_const<Args> {};
template <class C, class Args>
struct FightEventArgsOfHandler<void (C::*)(Args&)> : std::remove_const<Args> {};
// The event record that a handler takes: FightEventArgsDamage for [=](FightEventArgsDamage& args) {...}.
template <class F>
using FightEventArgsOf = typename FightEventArgsOfHandler<F>::type;

// The listeners of one fighter's events, or of the battle's. A handler may do everything that MEvent allows. It may
// also clear the table, which ends the event that is being raised. An error in a handler is logged and does not stop
// the code that raised the event.
class FightEventTable {
 public:
  using Handler = Engine::Callable<void(FightEventArgs&)>;

  // A handle to unregister with. It can be kept for good: once its handler is gone, it does nothing.
  struct Listener {
    FightEventType type{};
    int32_t id = 0;
    uint32_t table = 0;  // number of its table; the fighter may have a new one by now
  };

  FightEventTable() = default;
  FightEventTable(const FightEventTable&) = delete;

  // The argument of `handler` tells which event it is for.
  template <class F>
  Listener Register(F handler) {
    return Register(FightEventArgsOf<F>::EventType, HandlerOf(handler));
  }
  Listener Register(FightEventType type, Handler handler);  // `handler` must come from HandlerOf for this type
  void Unregister(const Listener& listener);

  void Invoke(FightEventArgs& args) {
    Reaction::CountWork(1);
    if (MayBeHeard(args.eventType)) lists.Invoke(ListOf(args.eventType), args);
  }

  bool MayBeHeard(FightEventType type) const { return !lists.IsEmpty(ListOf(type)); }  // false if nobody listens
  void Prefetch() const {
    Engine::Prefetch(lists);
    lists.Prefetch();
  }

  // Drops all handlers.
  void Clear();

  template <class F>
  static Handler HandlerOf(F handler) {
    return [handler](FightEventArgs& args) mutable {
      if (args.eventType != FightEventArgsOf<F>::EventType) return;  // another event that shares the list
      try {
        handler(static_cast<FightEventArgsOf<F>&>(args));
      } catch (const std::exception& error) {
        LogFailure(FightEventName<static_cast<int>(FightEventArgsOf<F>::EventType)>, error);
      }
    };
  }

 private:
  static void LogFailure(const char* event, const std::exception& error);

  // The first events occur in every hit and have a list each. All others are rare and share as many lists again.
  static constexpr int OwnLists = 32;
  static int ListOf(FightEventType type) {
    const int number = static_cast<int>(type);
    return number < OwnLists ? number : OwnLists + number % OwnLists;
  }

  static inline uint32_t made = 0;

  MEvents<2 * OwnLists, FightEventArgs&> lists;
  uint32_t number = ++made;
};

}  // namespace Mordane
