#pragma once
#include <variant>
#include <vector>

#include "mordane/characters/FightTypes.h"
#include "mordane/fight/battle/AttrType.h"
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/battle/FightEventTable.h"

namespace Mordane {

class Fighter;
namespace Timeline {
class TimelineData;
}
using Timeline::TimelineData;

// Base of casts, buffs and shots. It holds listeners, timers, tick handlers, timelines, attributes and special states
// for an owner: the result, trigger or flight that asked for them, or a part of it with a fixed address. They are
// released just before the owner's end hook runs, and an ended record accepts nothing new, so no owner has to remember
// ids or clean up. What the end hook itself still needs is held for the record: `cast.HoldAttrs(&cast, ...)`. It lasts
// until that hook has run. An error in a timer or tick handler is logged, and the other handlers still run.
class FightRecord : public Counted {
 public:
  bool isStop = false;  // set once, when the record ends
  explicit FightRecord(BudgetRow* itsRow = nullptr) : row(itsRow) {}
  FightRecord(const FightRecord&) = delete;
  ~FightRecord() override;

  // The state that an owner keeps with this record: one object of each type, made on first use and deleted with the
  // record. A class and its base have states of their own, even of the same type: `State<int>(this)` differs in both.
  template <class T, class Owner>
  T& State(const Owner* owner) {
    for (OwnerState* state = states; state; state = state->next)
      if (state->owner == owner && state->kind == &StateKindOf<T, Owner>) return static_cast<StateOf<T>*>(state)->value;
    auto* const made = new StateOf<T>{{owner, &StateKindOf<T, Owner>, states}, T()};
    states = made;
    return made->value;
  }
  template <class T, class Owner>
  const T& State(const Owner* owner) const {
    return const_cast<FightRecord*>(this)->State<T>(owner);
  }

  // Calls `handler` for an event of a fighter. The type of its argument tells which event:
  // `[=](FightEventArgsDamage& args) {...}`. A second handler of the same owner for the same event and fighter is
  // ignored.
  template <class F>
  void On(const void* owner, Fighter& who, F handler) {
    Listen(owner, &who, FightEventArgsOf<F>::EventType, AnswerOf(handler));
  }
  // The same for an event that is raised on the battle itself.
  template <class F>
  void OnBattle(const void* owner, F handler) {
    Listen(owner, nullptr, FightEventArgsOf<F>::EventType, AnswerOf(handler));
  }
  template <class Args>
  void StopListening(const void* owner) {
    StopListening(owner, Args::EventType);
  }
  // Timers in milliseconds. A new timer replaces the running one of the same owner and slot.
  void After(const void* owner, int ms, Callable<void()> handler, int slot = 0);
  void Every(const void* owner, int first, int period, Callable<void()> handler, int slot = 0);
  bool IsTimerRunning(const void* owner, int slot = 0) const;
  void EachTick(const void* owner, Callable<void()> handler);

  // Adds to attributes of a fighter until the owner releases them. Check isStop afterwards: a change such as NoSkill
  // may end this very record. Accepts the lists of rows: HoldAttrs(this, buff.carrier, conf.attrs), or {conf.attrs, 3}
  // for three times as much.
  void HoldAttrs(const void* owner, Fighter& who, const AttrDeltas& attrs);

  // Puts a fighter into a special state until the owner releases it. A second call for the same state is ignored.
  // `casterGID` is the fighter who caused the state; it is told when the state begins and ends.
  void HoldSpecialState(const void* owner, Fighter& who, EntitySpecialState state, int casterGID);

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
  void ReleaseForEnd();             // everything but what is held for the record itself
  void ReleaseAll();

 private:
  // What an owner can hold. Each is known by its owner, its kind and what `Is` asks for.
  struct Listener {
    int character;  // whose events it hears; 0 for the battle's
    FightEventTable::Listener place;
    bool Is(int itsCharacter, FightEventType type) const { return character == itsCharacter && place.type == type; }
  };
  struct Timer {
    int slot;
    int id;
    Callable<void()> handler;  // only of a timer that runs once
    bool Is(int itsSlot) const { return slot == itsSlot; }
  };
  struct TickHandler {
    int id;
    Callable<void()> handler;
    bool Is() const { return true; }
  };
  struct PlayedTimeline {
    int slot;
    int id;
    bool runsOut;              // when released
    Callable<void()> handler;  // called at its natural end
    bool Is(int itsSlot) const { return slot == itsSlot; }
  };
  struct Attrs {
    int character;  // who has them
    AttrDeltas deltas;
    bool Is(int itsCharacter) const { return character == itsCharacter; }
  };
  struct SpecialState {
    int character;  // who is in it
    EntitySpecialState state;
    int casterGID;
    bool Is(int itsCharacter, EntitySpecialState itsState) const {
      return character == itsCharacter && state == itsState;
    }
  };
  struct Hold {
    const void* owner;
    std::variant<Listener, Timer, TickHandler, PlayedTimeline, Attrs, SpecialState> what;
    template <class What, class... Key>
    bool Is(const void* itsOwner, Key... key) const {
      const What* held = owner == itsOwner ? std::get_if<What>(&what) : nullptr;
      return held && held->Is(key...);
    }
  };

  template <class F>
  FightEventTable::Handler AnswerOf(F handler) const {
    return FightEventTable::HandlerOf([handler, row = row](FightEventArgsOf<F>& args) mutable {
      if (const Reaction reaction(row); reaction) handler(args);
    });
  }
  void Listen(const void* owner, Fighter* who, FightEventType type, FightEventTable::Handler handler);
  void StopListening(const void* owner, FightEventType type);
  void OnTick(const void* owner);
  template <class What, class... Key>
  What* Find(const void* owner, Key... key);
  // Called when a timer that runs once or a timeline has ended by itself. Calls its handler.
  template <class What>
  void OnEnded(const void* owner, int slot);
  template <class Test>
  void ReleaseIf(Test test);
  static void LetGo(const Listener& listener);
  static void LetGo(const Timer& timer);
  static void LetGo(const TickHandler& handler);
  static void LetGo(const PlayedTimeline& played);
  static void LetGo(const Attrs& attrs);
  static void LetGo(const SpecialState& held);

  // A linked list whose links contain the values, so that one memory access finds a state and reads it.
  struct OwnerState;
  struct StateKind {
    void (*destroy)(OwnerState*);
  };
  struct OwnerState {
    const void* owner;
    const StateKind* kind;
    OwnerState* next;
  };
  template <class T>
  struct StateOf : OwnerState {
    T value;
  };
  // Known by its address. It is not constant, since a linker may fold equal constants, as it may fold equal functions.
  template <class T, class Owner>
  static inline StateKind StateKindOf{[](OwnerState* state) { delete static_cast<StateOf<T>*>(state); }};

  BudgetRow* const row;  // null for a record without one
  std::vector<Hold> holds;
  unsigned removalCount = 0;  // number of holds removed so far
  OwnerState* states = nullptr;
};

}  // namespace Mordane
