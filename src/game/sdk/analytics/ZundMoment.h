#pragma once
#include "sdk/bridge/EngineBridge.h"

namespace Mordane {

struct ZundMomentConstants {
  static constexpr const char *ScenePage = "zund://moment/scene/", *SceneKey = "scene_id";
  static constexpr const char *UserPage = "zund://moment/user/", *UserKey = "user_id";
};

// The platform's community feed. While it shows, the screen turns as it was asked to; afterwards as the game had it.
struct ZundMoment {
  enum Orientation : int { ORIENTATION_DEFAULT = -1, ORIENTATION_LANDSCAPE = 0, ORIENTATION_PORTRAIT = 1 };

  static void Init(const std::string& clientId, bool isCN);
  // Hears all events of the feed, and the answers to FetchNotification, in the place of an earlier one.
  static void SetCallback(std::function<void(int code, const std::string& message)> callback);
  static void FetchNotification();

  // On a desktop it opens the game's page in the browser.
  static void Open(Orientation orientation);
  static void Publish(Orientation orientation, const std::vector<std::string>& imagePaths, const std::string& content);
  static void DirectlyOpen(Orientation orientation, const std::string& page, const Json& extras);
  static void Close();
  // The player confirms first.
  static void Close(const std::string& title, const std::string& content);
};

}  // namespace Mordane
