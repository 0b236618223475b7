#include "mordane/characters/EventSystem.h"

#include "mordane/characters/Fighter.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/tasks/Routine.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

namespace {

struct Bus {
  static Bus& GetInstance() { return Corvane::KeptState<Bus>(); }
  using Key = std::pair<int32_t, int32_t>;  // event number, handle
  std::map<Key, EventSystem::Listener> listeners;

  Ref<EventParameter> defaultParameter = New<EventParameter>();
  bool isUsingDefaultParameter = false;
  bool isSendingDefaultParameter = false;  // true during the send that will free it
  int32_t eventTypeOfUsingDefaultParameter = 0;
};

// Not a member of Bus, so that an old handle never matches a newer listener after a reset.
int32_t eventHandleID = 0;

Routine RemoveInNextFrame(int32_t eventType, int32_t firstHandle, int32_t lastHandle) {
  co_await NextFrame();
  auto& listeners = Bus::GetInstance().listeners;
  listeners.erase(listeners.lower_bound({eventType, firstHandle}), listeners.upper_bound({eventType, lastHandle}));
}

}  // namespace

int32_t EventSystem::AddListener(int32_t eventType, Listener listener) {
  if (!listener) throw std::invalid_argument("an event needs a listener");
  Bus::GetInstance().listeners[{eventType, ++eventHandleID}] = std::move(listener);
  return eventHandleID;
}

void EventSystem::RemoveListener(int32_t eventType, int32_t handleID) {
  StartRoutine(RemoveInNextFrame(eventType, handleID, handleID));
}

void EventSystem::ClearListeners(int32_t eventType) { StartRoutine(RemoveInNextFrame(eventType, 1, eventHandleID)); }

EventParameter& EventSystem::GetDefaultParameter() { return *Bus::GetInstance().defaultParameter; }

Ref<EventParameter> EventSystem::GetEventParameter(int32_t eventType) {
  Bus& bus = Bus::GetInstance();
  if (std::exchange(bus.isUsingDefaultParameter, true)) return New<EventParameter>();
  bus.eventTypeOfUsingDefaultParameter = eventType;
  return bus.defaultParameter;
}

void EventSystem::Send(int32_t eventType, EventParameter* parameter) {
  Bus& bus = Bus::GetInstance();
  // The shared payload stays taken until the send that took it has ended. Sends of its listeners don't free it.
  struct Owner {
    Bus& bus;
    const bool isOwner;
    ~Owner() {
      if (isOwner) bus.isSendingDefaultParameter = false;
    }
  } const owner{bus, bus.isUsingDefaultParameter && !bus.isSendingDefaultParameter &&
                         bus.eventTypeOfUsingDefaultParameter == eventType};
  if (owner.isOwner) bus.isSendingDefaultParameter = true;

  const Bus::Key newest{eventType, eventHandleID};
  for (auto listener = bus.listeners.lower_bound({eventType, 0});
       listener != bus.listeners.end() && listener->first <= newest; ++listener)
    listener->second(parameter);
  if (owner.isOwner) bus.isUsingDefaultParameter = false;
}

namespace {

// How scripts send an event, or make a payload, with values of these kinds.
template <class... T>
OperationInfo SendWith() {
  const auto send = [](int32_t eventType, T... values) { EventSystem::SendEvent(eventType, values...); };
  return Operation("SendEvent", +send);
}
template <class... T>
OperationInfo NewWith() {
  const auto make = [](T... values) {
    const auto parameter = New<EventParameter>();
    parameter->Fill(values...);
    return parameter;
  };
  return Operation("New", +make);
}

FieldInfo Alias(const char* name, FieldInfo field) {
  field.name = name;
  return field;
}

}  // namespace

SCRIPT_CLASS(EventParameter, FIELD(Character1), FIELD(Character2), FIELD(value1), FIELD(value2), FIELD(value3),
             FIELD(value4), FIELD(BooleanValue), FIELD(FloatValue), FIELD(Position), FIELD(Position2), FIELD(LuaParam1),
             FIELD(LuaParam2), PROPERTY_AS(StringValue1, GetText, SetTextOrNone),
             Alias("Value", FIELD(value1)),            // the same as value1
             Alias("Value1", FIELD(value1)),           // the same as value1
             Alias("Value2", FIELD(value2)),           // the same as value2
             Alias("Value3", FIELD(value3)),           // the same as value3
             Alias("Value4", FIELD(value4)),           // the same as value4
             Alias("ID", FIELD(value1)),               // the same as value1
             Alias("Count", FIELD(value1)),            // the same as value1
             Alias("GreenLeader", FIELD(Character1)),  // the same as Character1
             Alias("RedLeader", FIELD(Character2)),    // the same as Character2
             NewWith<>(), NewWith<int32_t>(), NewWith<Fighter*>(), NewWith<Fighter*, Fighter*>(),
             NewWith<Fighter*, int32_t>(), NewWith<Fighter*, int32_t, int32_t>())

SCRIPT_CLASS(EventSystem, READ_ONLY(DefaultParameter), OPERATION(AddListener), OPERATION(RemoveListener),
             OPERATION(ClearListeners), SendWith<>(), SendWith<EventParameter&>(), SendWith<int32_t>(),
             SendWith<int32_t, int32_t>(), SendWith<int32_t, int32_t, int32_t>(),
             SendWith<int32_t, int32_t, int32_t, int32_t>(), SendWith<Fighter*>(), SendWith<Fighter*, int32_t>(),
             SendWith<Fighter*, Fighter*>(), SendWith<ScriptValue>(), SendWith<ScriptValue, ScriptValue>(),
             SendWith<ScriptValue, ScriptValue, int32_t>(), SendWith<std::string, int32_t>())

}  // namespace Mordane
