#pragma once
#include "mordane/sdk/bridge/EngineBridge.h"

namespace Mordane {

struct ZundMomentConstants {
  static constexpr const char *ScenePage = "zund://moment/scene/", *SceneKey = "scene_id";
  static constexpr const char *UserPage = "zund://moment/user/", *UserKey = "user_id";
};

// The platform's community feed. While it is shown, the screen has the requested orientation. Afterwards the game gets
// its own back.
struct ZundMoment {
  enum Orientation : int { ORIENTATION_DEFAULT = -1, ORIENTATION_LANDSCAPE = 0, ORIENTATION_PORTRAIT = 1 };

  static void Init(const std::string& clientId, bool isCN);
  // The callback gets all events of the feed and the replies to FetchNotification. It replaces an earlier one.
  static void SetCallback(std::function<void(int code, const std::string& message)> callback);
  static void FetchNotification();

  // On a desktop, opens the game's page in the browser.
  static void Open(Orientation orientation);
  static void Publish(Orientation orientation, const std::vector<std::string>& imagePaths, const std::string& content);
  static void DirectlyOpen(Orientation orientation, const std::string& page, const Json& extras);
  static void Close();
  // Asks the player for confirmation first.
  static void Close(const std::string& title, const std::string& content);
};

}  // namespace Mordane
