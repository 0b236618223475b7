#include "mordane/audio/UISounds.h"

#include "mordane/audio/SoundManager.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/ui/Controls.h"
#include "mordane/resources/PathHelper.h"

namespace Mordane {

void UIButtonSound::Start() {
  auto* button = GetSceneObject().GetComponent<Button>();
  if (!button) return;
  button->onClick.Add([self = Ref(this)] {
    if (self) SoundBehaviour::PostEvents(self->ClickEvents, self->GetSceneObject());
  });
}

bool UIButtonSound::Handles(PointerEvent event) const {
  using enum PointerEvent;
  return event == Enter || event == Exit || event == BeginDrag || event == Drag || event == EndDrag;
}

void UIButtonSound::OnPointer(PointerEvent event, PointerEventData&) {
  const auto postDrag = [&](const std::string& moment, const SmartEvent& sound) {
    LogInformation(moment);
    if (sound.IsValid()) LogInformation("Post" + moment);
    sound.Post(GetSceneObject());
  };
  if (event == PointerEvent::Enter) PointerEnterEvent.Post(GetSceneObject());
  if (event == PointerEvent::Exit) PointerExitEvnet.Post(GetSceneObject());
  if (event == PointerEvent::BeginDrag) postDrag("DragBegin", DragBeginEvent);
  if (event == PointerEvent::Drag) LogInformation("PostDrag");
  if (event == PointerEvent::EndDrag) postDrag("DragEnd", DragEndEvent);
}

void UISliderSound::Start() {
  auto* slider = GetSceneObject().GetComponent<Slider>();
  if (!slider || !RTPCGroup.IsValid()) return;
  if (RTPCValueScale != 0) slider->SetValue(SoundEngine::GetParameter(RTPCGroup.GetId()) / RTPCValueScale);
  slider->onValueChanged.Add([self = Ref(this)](float value) {
    if (self) self->RTPCGroup.Verify(SoundEngine::SetParameter(self->RTPCGroup.GetId(), value * self->RTPCValueScale));
  });
}

void MorDaneUISound::Play(const std::string& eventName) {
  // While the world ends the listener has gone already.
  if (SoundManager* sounds = SoundManager::FindStarted(); sounds && !World::isEnding)
    sounds->PlaySFX(eventName, nullptr);
}

Routine MorDaneUISound::Show() {
  co_await EndOfFrame();
  co_await EndOfFrame();
  if (SoundManager* sounds = SoundManager::FindStarted())
    for (const std::string& name : bankName) sounds->LoadBank(PathHelper::FormatResourcePath(name));
  Play(showEventName);
}

const std::string* MorDaneUISound::FindEventName(PointerEvent event) const {
  using enum PointerEvent;
  return event == Click ? &clickEventName : event == Down ? &downEventName : event == Up ? &upEventName : nullptr;
}

void MorDaneUISound::OnPointer(PointerEvent event, PointerEventData&) {
  if (const std::string* eventName = FindEventName(event)) Play(*eventName);
}

}  // namespace Mordane
