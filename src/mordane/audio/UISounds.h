#pragma once
#include "mordane/audio/SoundBehaviours.h"
#include "mordane/engine/ui/Widget.h"

// The sounds of buttons, sliders and windows.
namespace Mordane {

// Plays sounds on its object when its button is clicked, and when a pointer enters, leaves or drags it.
class UIButtonSound : public Widget {
 public:
  std::vector<SmartEvent> ClickEvents;
  SmartEvent PointerEnterEvent, PointerExitEvnet, DragBeginEvent, DragEndEvent;

  void Start() override;
  bool Handles(PointerEvent event) const override;
  void OnPointer(PointerEvent event, PointerEventData& data) override;
};
DESCRIBE(UIButtonSound, ClickEvents, PointerEnterEvent, PointerExitEvnet, DragBeginEvent, DragEndEvent)

// Lets the slider on its object show and set a parameter of the sound engine, such as a volume.
class UISliderSound : public SoundBehaviour {
 public:
  SoundReference RTPCGroup;
  float RTPCValueScale = 1;  // the parameter is the slider's value times this

  void Start() override;
};
DESCRIBE(UISliderSound, RTPCGroup, RTPCValueScale)

// Plays events, by name, at the listener. Silent until the SoundManager has been started.
class MorDaneUISound : public Widget {
 public:
  std::string showEventName;  // played two frames after Start, once the banks are loaded
  std::string destroyEventName, clickEventName, upEventName, downEventName, enableEventName, disableEventName;
  std::vector<std::string> bankName;  // loaded at the start, never unloaded

  void Start() override { StartRoutine(Show()); }
  void OnEnable() override { Play(enableEventName); }
  void OnDisable() override { Play(disableEventName); }
  void OnDestroy() override { Play(destroyEventName); }
  bool Handles(PointerEvent event) const override { return FindEventName(event) != nullptr; }
  void OnPointer(PointerEvent event, PointerEventData& data) override;

 private:
  static void Play(const std::string& eventName);
  const std::string* FindEventName(PointerEvent event) const;
  Routine Show();
};
DESCRIBE(MorDaneUISound, showEventName, destroyEventName, clickEventName, upEventName, downEventName, enableEventName,
         disableEventName, bankName)

}  // namespace Mordane
