#pragma once
#include "mordane/sdk/analytics/ZundMoment.h"

namespace Mordane {

// The community feed as the game uses it: in landscape, and with each of its events sent as SDKMomentCallBackEvent, the
// code in value1 and the message in StringValue1.
struct SDKMomentModule {
  static void InitZundMoment(const std::string& clientId, bool isCN);
  // Asks whether there is news in the feed. The event SDKMomentCallBackEvent brings the answer.
  static void FetchNotification() { ZundMoment::FetchNotification(); }
  // Opens the feed.
  static void OpenMoment() { ZundMoment::Open(ZundMoment::ORIENTATION_LANDSCAPE); }
  static void DirectlyOpen(const std::string& sceneID);
  // Closes the feed. With `isShowHint`, the player must first confirm, in a window with this title and content.
  static void CloseMoment(const std::optional<std::string>& title, const std::optional<std::string>& content,
                          bool isShowHint);
  // Lets the player publish a text with pictures, given as file paths.
  static void PublishMoment(const std::vector<std::string>& images, const std::string& content) {
    ZundMoment::Publish(ZundMoment::ORIENTATION_LANDSCAPE, images, content);
  }
};

}  // namespace Mordane
