/*
 * Connects the community feed to the game's event system: InitZundMoment registers one callback,
 * which passes every code and message of the feed on as an event.
 */
#include "mordane/services/SDKMomentModule.h"

#include <nlohmann/json.hpp>

#include "mordane/characters/EventSystem.h"

namespace Mordane {

static void ZundMomentCallBack(int code, const std::string& message) {
  EventParameter& parameter = EventSystem::GetDefaultParameter();
  parameter.value1 = code;
  parameter.StringValue1 = message;
  EventSystem::SendEvent(EventType::SDKMomentCallBackEvent, parameter);
}

void SDKMomentModule::InitZundMoment(const std::string& clientId, bool isCN) {
  ZundMoment::Init(clientId, isCN);
  ZundMoment::SetCallback(ZundMomentCallBack);
}

// Opens the scene page directly, with the scene's id as its parameter.
void SDKMomentModule::DirectlyOpen(const std::string& sceneID) {
  ZundMoment::DirectlyOpen(ZundMoment::ORIENTATION_DEFAULT, ZundMomentConstants::ScenePage,
                           {{ZundMomentConstants::SceneKey, sceneID}});
}

void SDKMomentModule::CloseMoment(const std::optional<std::string>& title, const std::optional<std::string>& content,
                                  bool isShowHint) {
  // Without the hint, title and content are ignored; with it, a missing one is shown as empty.
  isShowHint ? ZundMoment::Close(title.value_or(""), content.value_or("")) : ZundMoment::Close();
}

}  // namespace Mordane
