#pragma once
#include <span>

#include "characters/FightTypes.h"
#include "fight/battle/AttrType.h"

// The bases of the events of a fight, and the macros that define one.
namespace Mordane {

class Fighter;
class RoleSnapshot;
struct DamageResult;

enum class FightEventType : int32_t;  // numbers of events; a new one goes to the end of FightEventType.h

struct FightEventArgs {
  const FightEventType eventType;

 protected:
  explicit FightEventArgs(FightEventType type) : eventType(type) {}
};

// Bases of the records. Class and number always match, so the argument of a handler says what it listens to.
template <FightEventType Type>
struct FightEvent : FightEventArgs {
  static constexpr FightEventType EventType = Type;
  FightEvent() : FightEventArgs(Type) {}
};
template <const FightEventType& Type>
struct KitEvent : FightEventArgs {
  static constexpr const FightEventType& EventType = Type;
  KitEvent() : FightEventArgs(Type) {}
};

// clang-format off
// FIGHT_EVENT(BeforeDead, ...) defines FightEventArgsBeforeDead. Code that raises it names the fields,
// `{.casterGID = gid}`: references must be given, all others start at 0.
#define FIGHT_EVENT(name, ...) FIGHT_EVENT_AS(name, name, __VA_ARGS__)
#define FIGHT_EVENT_AS(record, name, ...) \
  struct FightEventArgs##record : FightEvent<static_cast<FightEventType>(CommonEventType::name)> { __VA_ARGS__ };
// The same for an event of one hero or blessing. The linker fills in its number, so that a new one compiles little.
#define KIT_EVENT(name, ...) KIT_EVENT_AS(name, name, __VA_ARGS__)
#define KIT_EVENT_AS(record, name, ...) \
  extern const FightEventType FightEventTypeOf##name; \
  struct FightEventArgs##record : KitEvent<FightEventTypeOf##name> { __VA_ARGS__ };
// clang-format on

}  // namespace Mordane
