#pragma once
#include <vector>

#include "fight/Battle.h"

namespace Mordane {

// Base of casts, buffs and shots. Listeners, timers, tick handlers and timelines are held here by their owner (the
// result, trigger or flight that asked, or a part of it with a fixed address) and let go just before that owner's end
// hook runs. An ended record takes nothing new, so no member has to remember an id or to clean up.
class FightRecord : public Counted {
 public:
  bool isStop = false;  // set once, when the record ends
  ~FightRecord() override;

  // What one owner remembers of this record: made at its first use, gone with the record.
  template <class T>
  T& State(const void* owner) {
    for (const OwnerState& state : states)
      if (state.owner == owner && state.destroy == Destroy<T>) return *static_cast<T*>(state.value);
    T* value = new T();
    states.push_back({owner, value, Destroy<T>});
    return *value;
  }

  // Answers an event of a fighter; the handler's argument tells which: `[=](FightEventArgsDamage& args) {...}`. A
  // second one of the same owner for the same event and fighter does nothing.
  template <class F>
  void On(const void* owner, Character& who, F handler) {
    using Args = ArgumentOf<F>;
    if (CanHold(owner, Kind::Event, static_cast<int>(Args::EventType), who.CharacterID))
      HoldEvent(owner, who, Args::EventType, FightEventTable::HandlerOf<Args>(handler));
  }
  // One on the battle itself.
  template <class F>
  void OnBattle(const void* owner, Battle& battle, F handler) {
    using Args = ArgumentOf<F>;
    if (CanHold(owner, Kind::Event, static_cast<int>(Args::EventType), 0))
      HoldBattleEvent(owner, battle, Args::EventType, FightEventTable::HandlerOf<Args>(handler));
  }
  // Timers in milliseconds. Another one of the same owner and slot takes the place of the first.
  void After(const void* owner, int ms, MTimer::Handler handler, int slot = 0);
  void Every(const void* owner, int first, int period, MTimer::Handler handler, int slot = 0);
  bool IsWaiting(const void* owner, int slot = 0) const;  // for its timer
  void EachTick(const void* owner, MEvent<>::Handler handler);

  // How a timeline ends when its owner lets go: at once, or by playing out. Either way its callback is not called.
  enum class End { Stop, RunOut };
  // Plays a timeline and keeps it; `onFinished` runs once at its natural end. 0 when nothing plays, and then never
  // calls back.
  int Play(const void* owner, int configID, TimelineData* data, Callable<void()> onFinished = {}, End end = End::Stop,
           float speed = 1, int slot = 0);
  int GetTimeline(const void* owner, int slot = 0) const;  // the one that plays, or 0
  void StopTimeline(const void* owner, int slot = 0);

  void StopTimer(const void* owner, int slot = 0);
  void StopEachTick(const void* owner);
  template <class Args>
  void StopListening(const void* owner) {
    ReleaseEvent(owner, Args::EventType);
  }

  void Release(const void* owner);  // all that one owner holds
  void ReleaseAll(bool runsTimelinesOut = false);

 private:
  enum class Kind : uint8_t { Event, BattleEvent, Timer, Tick, Timeline };
  struct Hold {
    const void* owner;
    Kind kind;
    bool runsOut;
    int slot;        // event type, or the slot of a timer or timeline
    int character;   // on whose table the listener stands
    int id;          // of the listener, timer or timeline
    uint32_t epoch;  // of the table, see FightEventTable
    Callable<void()> handler;
  };
  template <class F>
  struct Argument;
  template <class C, class A>
  struct Argument<void (C::*)(A&) const> {
    using Type = A;
  };
  template <class C, class A>
  struct Argument<void (C::*)(A&)> {
    using Type = A;
  };
  template <class F>
  using ArgumentOf = typename Argument<decltype(&F::operator())>::Type;

  bool CanHold(const void* owner, Kind kind, int slot, int character) const;
  void HoldEvent(const void* owner, Character& who, FightEventType type, FightEventTable::Handler handler);
  void HoldBattleEvent(const void* owner, Battle& battle, FightEventType type, FightEventTable::Handler handler);
  void ReleaseEvent(const void* owner, FightEventType type);
  Hold* Find(const void* owner, Kind kind, int slot);
  void LetGo(const Hold& hold);

  struct OwnerState {
    const void* owner;
    void* value;
    void (*destroy)(void*);
  };
  template <class T>
  static void Destroy(void* value) {
    delete static_cast<T*>(value);
  }

  std::vector<Hold> holds;
  std::vector<OwnerState> states;
};

}  // namespace Mordane
