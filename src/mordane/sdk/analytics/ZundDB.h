#pragma once
#include "mordane/sdk/bridge/EngineBridge.h"

namespace Mordane {

// The analytics service. It sends no replies. `properties` are JSON texts, which are passed on unread.
struct ZundDB {
  static void Init(const std::string& clientId, const std::string& channel, const std::string& gameVersion, bool isCN);
  static void SetUser(const std::string& userId, const std::string& loginType);
  static void SetName(const std::string& name);
  static void SetServer(const std::optional<std::string>& server);
  // Reports an event to the analytics. `properties` is a JSON text.
  static void TrackEvent(const std::string& eventName, const std::optional<std::string>& properties);

  // Sends these properties, a JSON text, with every event from now on.
  static void RegisterStaticProperties(const std::string& properties) { Pass("registerStaticProperties", properties); }
  // No longer sends the property of this name with every event.
  static void UnregisterStaticProperty(const std::string& name) { Pass("unregisterStaticProperty", name); }
  static void ClearStaticProperties() { Service().Tell("clearStaticProperties"); }
  // Calls `provider` for more properties of each event.
  static void RegisterDynamicProperties(std::function<Json()> provider);

  // Each passes properties of the device or of the player on to the analytics.

  static void DeviceInitialize(const std::string& properties);
  static void DeviceUpdate(const std::string& properties) { Pass("deviceUpdate", properties); }
  static void DeviceAdd(const std::string& properties) { Pass("deviceAdd", properties); }
  static void UserInitialize(const std::string& properties) { Pass("userInitialize", properties); }
  static void UserUpdate(const std::string& properties) { Pass("userUpdate", properties); }
  static void UserAdd(const std::string& properties) { Pass("userAdd", properties); }

  static const NativeService& Service();

 private:
  static void Pass(const char* method, const std::string& value);  // sends `value` under the name of the method
};

}  // namespace Mordane
