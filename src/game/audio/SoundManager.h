#pragma once
#include "Mordane.h"
#include "engine/SceneObject.h"

namespace Mordane {

// Which sound has ended.
struct KelvEndOfEventData : Counted {
  uint32_t EventId = 0;
  uint32_t PlayingId = 0;
  uint64_t GameObjectId = 0;  // of what sounded
};
DESCRIBE(KelvEndOfEventData, EventId, PlayingId, GameObjectId)

// Music and effects. Those who want to be heard ask for the live manager, and stay silent when there is none.
class SoundManager : public Component {
 public:
  using EndCallback = std::function<void(const KelvEndOfEventData&)>;

  static SoundManager* GetInstance() { return instance.Get(); }

  // A bank stays as long as somebody who loaded it has not unloaded it. True when this call brought it.
  virtual bool LoadBank(const std::string& bankName) = 0;
  virtual void UnLoadBank(const std::string& bankName) = 0;
  // The number by which the sound can be stopped; 0 when it cannot play. Without emitter it is heard everywhere.
  virtual uint32_t PlaySFX(const std::string& eventName, SceneObject* emitter, EndCallback onEnded = {}) = 0;
  virtual void StopEvent(uint32_t playingID) = 0;

  void Awake() override { instance = this; }

 private:
  static inline Ref<SoundManager> instance;
};
DESCRIBE(SoundManager)

}  // namespace Mordane
