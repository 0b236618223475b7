#pragma once
#include <array>

#include "Mordane.h"
#include "engine/script/ScriptValue.h"

namespace Mordane {

class Character;

// The numbers of the global events. Scripts use other numbers as well.
struct EventType {
  enum : int32_t {
    SDKLogin = 50,
    SDKChangeAccount = 51,
    SDKLogOut = 52,
    SDKUnregister = 53,
    GetLatestSaveConfig = 54,
    SDKBindChangeCode = 54,
    SDKUnBindChangeCode = 55,
    SDKMomentCallBackEvent = 56,
    SDKInterruptByRealName = 57,
    SDKChatAddMsg = 58,
    SDKAddFriendItem = 59,
    SDKRefreshFriendReq = 61,
    SDKRefreshFriend = 63,
    RemainsTrigger = 300,
    ePlayerBuy = 500,
    SceneEventInteraction = 501,
    PlayBgm = 700,
    PlaySFX = 701,
    PlayerEnterRoom = 1001,
    PlayerExitRoom = 1002,
    StartBattle = 1003,
    EndBattle = 1004,
    NextLevel = 1005,
    EndLevel = 1006,
    MovePlayer = 2001,
    StopPlayer = 2002,
    AttackPlayer = 2003,
    SprintPlayer = 2004,
    ChargePlayer = 2005,
    SpecialSkillPlayer = 2006,
    QuilbitSkillPlayer = 2007,
    EnterQte = 2008,
    ExitQte = 2009,
    QuilbitStateChange = 3001,
    QuilbtAddHpChange = 3002,
    QuilbitAdd = 3003,
    QuilbitRemove = 3004,
    AddCharacter = 4001,
    RefreshWeapon = 5001,
    RefreshMultilanguage = 8001,
  };
};

// The data of an event. Each event fills some fields; the others may still hold values of an earlier event.
struct EventParameter : Counted {
  Ref<Character> Character1, Character2;
  int32_t value1 = 0, value2 = 0, value3 = 0, value4 = 0;
  bool BooleanValue = false;
  float FloatValue = 0;
  Vector3 Position, Position2;
  ScriptValue LuaParam1, LuaParam2;
  std::string StringValue1;

  // Puts each value into the next field of its kind: whole numbers into value1 to value4, characters into Character1
  // and Character2, script tables into LuaParam1 and LuaParam2, a text into StringValue1.
  template <class... T>
  void Fill(T&&... values) {
    int numbers = 0, characters = 0, tables = 0;
    const auto put = [&]<class V>(V& value) {
      if constexpr (std::is_integral_v<V> || std::is_enum_v<V>)
        *std::array{&value1, &value2, &value3, &value4}.at(numbers++) = static_cast<int32_t>(value);
      else if constexpr (std::is_convertible_v<V&, std::string>)
        StringValue1 = value;
      else if constexpr (std::is_convertible_v<V&, ScriptValue>)
        *std::array{&LuaParam1, &LuaParam2}.at(tables++) = value;
      else if constexpr (std::is_convertible_v<V*, Character*>)
        *std::array{&Character1, &Character2}.at(characters++) = &value;
      else
        *std::array{&Character1, &Character2}.at(characters++) = value;
    };
    (put(values), ...);
  }
};
DESCRIBE_CLASS(EventParameter)

// Passes events between the library and the scripts, by number. Sending one calls its listeners at once, in the order
// in which they were added. Listeners that are added meanwhile wait for the next event.
class EventSystem {
 public:
  using Listener = std::function<void(EventParameter*)>;  // null for an event without data

  // Returns a handle, at least 1 and never used again.
  static int32_t AddListener(int32_t eventType, Listener listener);
  // Both take effect in the next frame; until then the listeners are still called. ClearListeners spares listeners that
  // are added after the call.
  static void RemoveListener(int32_t eventType, int32_t handleID);
  static void ClearListeners(int32_t eventType);

  // If a listener throws, the ones after it are not called. EventParameter::Fill tells which value goes to which field.
  static void SendEvent(int32_t eventType) { Send(eventType, nullptr); }
  static void SendEvent(int32_t eventType, EventParameter& parameter) { Send(eventType, &parameter); }
  template <class... T>
  static void SendEvent(int32_t eventType, T&&... values) {
    const Ref<EventParameter> parameter = GetEventParameter(eventType);
    parameter->Fill(values...);
    Send(eventType, parameter.Get());
  }

  // The payload that most events share, to be filled and sent at once.
  static EventParameter& GetDefaultParameter();
  // Takes the shared payload until the next event of this number has been sent. While it is taken, returns a new one.
  static Ref<EventParameter> GetEventParameter(int32_t eventType);

 private:
  static void Send(int32_t eventType, EventParameter* parameter);
};
DESCRIBE_CLASS(EventSystem)

}  // namespace Mordane
