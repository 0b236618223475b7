/*
 * Sends the feed's commands to its native service and turns the screen while the feed covers the
 * game. One kept Feed holds the service, the game's callback and the saved rotation. On Android,
 * Show saves the rotation and then sends the command; the screen turns later, when an event
 * reports that the feed has appeared. Events arrive through the request that SetCallback makes, so
 * without it the screen is neither turned nor restored here.
 */
#include "mordane/sdk/analytics/ZundMoment.h"

#include <nlohmann/json.hpp>

#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/ServiceSettings.h"
#include "mordane/sdk/bridge/SafeDictionary.h"
#include "mordane/sdk/common/ZundCommon.h"

namespace Mordane {

namespace {

// The orientation of the screen, and the orientations to which it may rotate.
struct Rotation {
  // Both initializers read the live state, so a new Rotation, such as the {} in NoteOrientation,
  // is a snapshot of that moment.
  ScreenOrientation orientation = Screen::orientation;
  ApplicationSwitches switches = Application::switches;

  void Restore() const {
    Screen::orientation = orientation;
    for (const auto flag : {&ApplicationSwitches::rotatesAutomatically, &ApplicationSwitches::landscapeLeft,
                            &ApplicationSwitches::landscapeRight, &ApplicationSwitches::portrait,
                            &ApplicationSwitches::portraitUpsideDown})
      Application::switches.*flag = switches.*flag;
  }
};

class Feed {
 public:
  static Feed& Get() { return Corvane::KeptState<Feed>(); }
  // If the kept state goes away while the feed covers the game, no later event can restore the
  // rotation.
  ~Feed() {
    if (isShown) gameRotation.Restore();
  }
  const NativeService service{"ZundMomentService", "com.zundsdk.moment.wrapper.ZundMomentService",
                              "com.zundsdk.moment.wrapper.ZundMomentServiceImpl"};
  std::function<void(int, const std::string&)> callback;

  // The rotation must be noted before the command goes out, as the feed may change it. Publish in
  // portrait, for example, sends {"config": 1, "imagePaths": [...], "content": "..."}.
  void Show(const char* method, ZundMoment::Orientation orientation, const Json& more) {
    if (Application::platform == Platform::Android) NoteOrientation(orientation);
    Json arguments = {{"config", orientation}};
    arguments.update(more);
    service.Tell(method, arguments);
  }

  // Rotates the screen for an event of the feed. Returns false if the game is not told about the event.
  bool RotateFor(int code) {
    enum { Paused = 500, Resumed = 600, Appeared = 30000, Disappeared = 30100 };
    if (code == Appeared) {
      LogInformation("Moment appear");
      TurnAsRequested();
      isShown = true;
    } else if (code == Disappeared) {
      LogInformation("Moment disappear");
      gameRotation.Restore();
      isShown = false;
    } else if (code == Resumed) {
      LogInformation("Moment resume");
      // isShown stays true over a pause, so a resume can ask the native side for the feed's
      // orientation again.
      if (isShown) service.Tell("setRequestOrientation", {{"orientation", nativeCode}});
    } else if (code == Paused && isShown) {
      LogInformation(fmt::format("Moment {}", code));
      gameRotation.Restore();
    }
    return code != Paused && code != Resumed;
  }

 private:
  void NoteOrientation(ZundMoment::Orientation orientation) {
    // While the feed is shown, the screen has the feed's orientation, and the game's must not be lost.
    if (!isShown) gameRotation = {};
    const ApplicationSwitches& may = gameRotation.switches;
    LogInformation(fmt::format("Moment keeps orientation {}, rotation {} {} {} {}",
                               static_cast<int>(gameRotation.orientation), may.landscapeLeft, may.landscapeRight,
                               may.portrait, may.portraitUpsideDown));
    nativeCode = orientation;
    // A value outside -1 to 1 still reaches the native side through nativeCode, but leaves the
    // orientation used for turning as it was.
    if (orientation >= ZundMoment::ORIENTATION_DEFAULT && orientation <= ZundMoment::ORIENTATION_PORTRAIT)
      requested = orientation;
  }

  // The default lets the screen rotate in all four directions. A fixed orientation switches
  // rotation off and sets the screen itself, to Portrait or LandscapeLeft.
  void TurnAsRequested() const {
    ApplicationSwitches& may = Application::switches;
    may.rotatesAutomatically = requested == ZundMoment::ORIENTATION_DEFAULT;
    if (may.rotatesAutomatically)
      may.landscapeLeft = may.landscapeRight = may.portrait = may.portraitUpsideDown = true;
    else
      Screen::orientation = requested == ZundMoment::ORIENTATION_PORTRAIT ? ScreenOrientation::Portrait
                                                                          : ScreenOrientation::LandscapeLeft;
  }

  Rotation gameRotation;
  ZundMoment::Orientation requested = ZundMoment::ORIENTATION_DEFAULT;
  int nativeCode = ZundMoment::ORIENTATION_DEFAULT;
  bool isShown = false;
};

}  // namespace

void ZundMoment::Init(const std::string& clientId, bool isCN) {
  Feed::Get().service.Tell("initWithRegion", {{"clientId", clientId}, {"regionType", isCN}});
}

void ZundMoment::SetCallback(std::function<void(int, const std::string&)> callback) {
  if (std::exchange(Feed::Get().callback, std::move(callback))) return;  // the native side already reports events
  // The handler looks up the callback at each event, so a replacement set later takes effect
  // without a second request.
  Feed::Get().service.Ask("setCallback", [](const Result& result) {
    if (!checkResultSuccess(result)) return;
    const Json event = ParseJson(result.content);
    const int code = SafeDictionary::GetValue<int>(event, "code");
    // A copy is called, since the callback may itself call SetCallback and so replace the stored
    // function while it runs.
    if (Application::platform != Platform::Android || Feed::Get().RotateFor(code))
      std::function(Feed::Get().callback)(code, SafeDictionary::GetValue<std::string>(event, "message"));
  });
}

void ZundMoment::FetchNotification() { Feed::Get().service.Tell("fetchNotification"); }

void ZundMoment::Open(Orientation orientation) {
  if (Application::platform != Platform::Desktop) return Feed::Get().Show("open", orientation, Json::object());
  const ZundConfig& config = ZundCommon::GetConfig();
  const PageSettings& pages = ServiceSettings::Get().pages;
  // With the AppID "77" the mainland page ends in "77/topic" and the international one in "77".
  // Nothing is put between the setting and the ID.
  const std::string page =
      config.IsCN() ? pages.feedMainland + config.AppID + "/topic" : pages.feedInternational + config.AppID;
  Application::OpenUrl(page + "?utm_medium=link&utm_source=pc_sdk");
}

void ZundMoment::Publish(Orientation orientation, const std::vector<std::string>& imagePaths,
                         const std::string& content) {
  Feed::Get().Show("publish", orientation, {{"imagePaths", imagePaths}, {"content", content}});
}

void ZundMoment::DirectlyOpen(Orientation orientation, const std::string& page, const Json& extras) {
  Feed::Get().Show("directlyOpen", orientation, {{"page", page}, {"extras", extras}});
}

// Only sends the request. The rotation comes back when the event for the disappeared feed arrives.
void ZundMoment::Close() { Feed::Get().service.Tell("close"); }

void ZundMoment::Close(const std::string& title, const std::string& content) {
  Feed::Get().service.Tell("closeWithConfirmWindow", {{"title", title}, {"content", content}});
}

}  // namespace Mordane
