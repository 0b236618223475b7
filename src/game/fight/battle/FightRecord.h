#pragma once
#include <vector>

#include "fight/battle/Battle.h"

namespace Mordane {

// Base of casts, buffs and shots. It holds listeners, timers, tick handlers, timelines, attributes and special states
// for an owner: the result, trigger or flight that asked for them, or a part of it with a fixed address. They are
// released just before the owner's end hook runs, and an ended record accepts nothing new, so no owner has to remember
// ids or clean up. An error in a timer or tick handler is logged, and the other handlers still run.
class FightRecord : public Counted {
 public:
  bool isStop = false;  // set once, when the record ends
  FightRecord() = default;
  FightRecord(const FightRecord&) = delete;
  ~FightRecord() override;

  // The state that an owner keeps with this record: one object of each type, made on first use and deleted with the
  // record. A base class of a family uses types of its own here, so that derived classes can use any other type.
  template <class T>
  T& State(const void* owner) {
    for (OwnerState* state = states; state; state = state->next)
      if (state->owner == owner && state->destroy == Destroy<T>) return static_cast<StateOf<T>*>(state)->value;
    auto* const made = new StateOf<T>{{owner, Destroy<T>, states}, T()};
    states = made;
    return made->value;
  }
  template <class T>
  const T& State(const void* owner) const {
    return const_cast<FightRecord*>(this)->State<T>(owner);
  }

  // Calls `handler` for an event of a fighter. The type of its argument tells which event:
  // `[=](FightEventArgsDamage& args) {...}`. A second handler of the same owner for the same event and fighter is
  // ignored.
  template <class F>
  void On(const void* owner, Character& who, F handler) {
    Listen(owner, &who, FightEventArgsOf<F>::EventType, FightEventTable::HandlerOf(handler));
  }
  // The same for an event that is raised on the battle itself.
  template <class F>
  void OnBattle(const void* owner, F handler) {
    Listen(owner, nullptr, FightEventArgsOf<F>::EventType, FightEventTable::HandlerOf(handler));
  }
  template <class Args>
  void StopListening(const void* owner) {
    StopListening(owner, Args::EventType);
  }
  // Timers in milliseconds. A new timer replaces the running one of the same owner and slot.
  void After(const void* owner, int ms, MTimer::Handler handler, int slot = 0);
  void Every(const void* owner, int first, int period, MTimer::Handler handler, int slot = 0);
  bool IsWaiting(const void* owner, int slot = 0) const;  // true while the timer runs
  void EachTick(const void* owner, MEvent<>::Handler handler);

  // Adds to attributes of a fighter until the owner releases them. Check isStop afterwards: a change such as NoSkill
  // may end this very record. Accepts the lists of rows: HoldAttrs(this, buff.carrier, conf.attrs), or {conf.attrs, 3}
  // for three times as much.
  void HoldAttrs(const void* owner, Character& who, const AttrDeltas& attrs);

  // Puts a fighter into a special state until the owner releases it. A second call for the same state is ignored.
  // `casterGID` is the fighter who caused the state; it is told when the state begins and ends.
  void HoldSpecialState(const void* owner, Character& who, EntitySpecialState state, int casterGID);

  // How a timeline ends when its owner releases it: at once, or by leaving its loop and playing to its end. Its
  // callback is not called in either case.
  enum class End { Stop, RunOut };
  struct PlayOptions {
    End end = End::Stop;
    float speed = 1;
    int slot = 0;
    bool isPersistent = false;  // survives an unforced clear of all timelines
  };
  // Plays a timeline for the owner and calls `onFinished` once at its natural end. Returns 0 if nothing plays; then
  // `onFinished` is never called.
  int Play(const void* owner, int configID, TimelineData& data, Callable<void()> onFinished,
           const PlayOptions& options);
  int Play(const void* owner, int configID, TimelineData& data, Callable<void()> onFinished = {}) {
    return Play(owner, configID, data, onFinished, PlayOptions());
  }
  int GetTimeline(const void* owner, int slot = 0) const;  // id of the timeline that plays, or 0
  void StopTimeline(const void* owner, int slot = 0, End end = End::Stop);

  void StopTimer(const void* owner, int slot = 0);
  void StopEachTick(const void* owner);

  void Release(const void* owner);  // everything that the owner holds
  void ReleaseAll();

 private:
  enum class Kind : uint8_t { Listener, Timer, Tick, Timeline, Attrs, SpecialState };
  struct Hold {
    const void* owner;
    Kind kind;
    bool runsOut = false;  // for a timeline: plays to its end when released
    int slot = 0;          // of a timer or timeline; for attributes and states the fighter who has them
    int id = 0;            // of a timer, tick handler or timeline; for a state the fighter who caused it
    int character = 0;     // whose events the listener hears; 0 for the battle's
    FightEventTable::Listener listener{};
    Callable<void()> handler{};  // of a tick, a timeline, or a timer that runs once
    AttrDeltas attrs{};
    EntitySpecialState state{};
  };

  void Listen(const void* owner, Character* who, FightEventType type, FightEventTable::Handler handler);
  void StopListening(const void* owner, FightEventType type);
  void OnDue(const void* owner, Kind kind, int slot);  // called when a one-shot timer or a timeline ends
  void OnTick(const void* owner);
  Hold* Find(const void* owner, Kind kind, int slot);
  const Hold* Find(const void* owner, Kind kind, int slot) const {
    return const_cast<FightRecord*>(this)->Find(owner, kind, slot);
  }
  void TakeOut(const Hold& hold);
  void LetGo(const Hold& hold);
  template <class Test>
  void ReleaseIf(Test test);

  // A linked list whose links contain the values, so that one memory access finds a state and reads it.
  struct OwnerState {
    const void* owner;
    void (*destroy)(OwnerState*);
    OwnerState* next;
  };
  template <class T>
  struct StateOf : OwnerState {
    T value;
  };
  template <class T>
  static void Destroy(OwnerState* state) {
    delete static_cast<StateOf<T>*>(state);
  }

  std::vector<Hold> holds;
  unsigned removalCount = 0;  // number of holds removed so far
  OwnerState* states = nullptr;
};

}  // namespace Mordane
