#pragma once
#include <vector>

#include "fight/battle/Battle.h"

namespace Mordane {

// Base of casts, buffs and shots. Listeners, timers, tick handlers, timelines, attributes and states are held here by
// their owner (the result, trigger or flight that asked, or a part of it with a fixed address) and let go just before
// that owner's end hook runs. An ended record takes nothing new, so no member has to remember an id or to clean up. An
// error in a timer or tick is logged, and those of the others go on.
class FightRecord : public Counted {
 public:
  bool isStop = false;  // set once, when the record ends
  FightRecord() = default;
  FightRecord(const FightRecord&) = delete;
  ~FightRecord() override;

  // What one owner remembers of this record: one of each type, made at its first use, gone with the record. A frame
  // that members derive from uses types of its own, so that theirs stay free.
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

  // Answers an event of a fighter; the handler's argument tells which: `[=](FightEventArgsDamage& args) {...}`. A
  // second one of the same owner for the same event and fighter does nothing.
  template <class F>
  void On(const void* owner, Character& who, F handler) {
    Listen(owner, &who, FightEventArgsOf<F>::EventType, FightEventTable::HandlerOf(handler));
  }
  // One that is raised on the battle itself.
  template <class F>
  void OnBattle(const void* owner, F handler) {
    Listen(owner, nullptr, FightEventArgsOf<F>::EventType, FightEventTable::HandlerOf(handler));
  }
  template <class Args>
  void StopListening(const void* owner) {
    StopListening(owner, Args::EventType);
  }
  // Timers in milliseconds. Another one of the same owner and slot takes the place of the first.
  void After(const void* owner, int ms, MTimer::Handler handler, int slot = 0);
  void Every(const void* owner, int first, int period, MTimer::Handler handler, int slot = 0);
  bool IsWaiting(const void* owner, int slot = 0) const;  // for its timer
  void EachTick(const void* owner, MEvent<>::Handler handler);

  // Adds to attributes of a fighter until its owner lets go. Look at isStop afterwards: a ban may end the very record.
  // Takes the lists of rows: HoldAttrs(this, buff.carrier, conf.attrs), or {conf.attrs, 3} for three times as much.
  void HoldAttrs(const void* owner, Character& who, const AttrDeltas& attrs);

  // Puts a fighter into a special state until its owner lets go; again does nothing. `casterGID` is who did it, and
  // hears of the state's begin and end.
  void HoldSpecialState(const void* owner, Character& who, EntitySpecialState state, int casterGID);

  // How a timeline ends when its owner lets go: at once, or by playing out (it leaves its loop). Either way its
  // callback is not called.
  enum class End { Stop, RunOut };
  struct PlayOptions {
    End end = End::Stop;
    float speed = 1;
    int slot = 0;
    bool isPersistent = false;  // an unforced clear of all timelines leaves it
  };
  // Plays a timeline and keeps it; `onFinished` runs once at its natural end. 0 when nothing plays, and then it never
  // runs.
  int Play(const void* owner, int configID, TimelineData& data, Callable<void()> onFinished,
           const PlayOptions& options);
  int Play(const void* owner, int configID, TimelineData& data, Callable<void()> onFinished = {}) {
    return Play(owner, configID, data, onFinished, PlayOptions());
  }
  int GetTimeline(const void* owner, int slot = 0) const;  // the one that plays, or 0
  void StopTimeline(const void* owner, int slot = 0, End end = End::Stop);

  void StopTimer(const void* owner, int slot = 0);
  void StopEachTick(const void* owner);

  void Release(const void* owner);  // all that one owner holds
  void ReleaseAll();

 private:
  enum class Kind : uint8_t { Listener, Timer, Tick, Timeline, Attrs, SpecialState };
  struct Hold {
    const void* owner;
    Kind kind;
    bool runsOut = false;  // a timeline that plays on when it is let go
    int slot = 0;          // of a timer or timeline; for attributes and states the fighter who has them
    int id = 0;            // of a timer, tick handler or timeline; for a state who caused it
    int character = 0;     // on whose table the listener stands; 0: on the battle's
    FightEventTable::Listener listener{};
    Callable<void()> handler{};  // of a tick, a timeline, or a timer that runs once
    AttrDeltas attrs{};
    EntitySpecialState state{};
  };

  void Listen(const void* owner, Character* who, FightEventType type, FightEventTable::Handler handler);
  void StopListening(const void* owner, FightEventType type);
  void OnDue(const void* owner, Kind kind, int slot);  // a single timer or a timeline has come to its end
  void OnTick(const void* owner);
  Hold* Find(const void* owner, Kind kind, int slot);
  const Hold* Find(const void* owner, Kind kind, int slot) const {
    return const_cast<FightRecord*>(this)->Find(owner, kind, slot);
  }
  void TakeOut(const Hold& hold);
  void LetGo(const Hold& hold);
  template <class Test>
  void ReleaseIf(Test test);

  // A list whose links hold their values: one trip to memory finds a state and reads it.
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
  unsigned takenOut = 0;  // counts them
  OwnerState* states = nullptr;
};

}  // namespace Mordane
