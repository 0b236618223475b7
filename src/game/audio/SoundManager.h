#pragma once
#include "audio/KelvAudioManager.h"
#include "engine/sound/SoundComponents.h"
#include "foundation/Singleton.h"

namespace Mordane {

struct EventParameter;

// Music and effects for scripts, timelines and windows. It starts the sound engine, counts who needs which bank, keeps
// the listener at the main player, and answers the global events PlayBgm and PlaySFX.
class SoundManager : public Corvane::SingletonComponent<SoundManager> {
 public:
  using EndCallback = KelvAudioManager::EndCallback;
  static constexpr const char* BankFolder = "Audio/GeneratedSoundBanks/";

  // The service once it has been started, or none: for those who rather stay silent than start one.
  static SoundManager* FindStarted() { return started.Get(); }

  // Starts the service, once. The listener, the bank "music" and the global events follow at the end of the frame.
  void Initialized();

  // A bank stays as long as somebody who loaded it has not unloaded it. True when this call brought it; only a call
  // that reaches the engine calls back.
  bool LoadBank(const std::string& bankName, std::function<void()> onDone = {});
  void LoadBankAsync(const std::string& bankName, std::function<void(bool isLoaded)> onDone = {});
  void UnLoadBank(const std::string& bankName);

  // The number by which the sound can be stopped; 0 when it cannot play. Without emitter it sounds at the listener.
  uint32_t PlayBgm(const std::string& eventName) { return PlaySFX(eventName, nullptr); }
  uint32_t PlaySFX(const std::string& eventName, SceneObject* emitter, EndCallback onEnded = {});
  void StopEvent(uint32_t playingID);
  void SeekOnEvent(const std::string& eventName, bool isBgm, float percent);  // of what sounds at the listener
  void SetVolume(float volume, bool isBgm);                                   // from 0 to 1

  // Begins and ends to hear the global events.
  void AddListener();
  void RemoveListener();
  void OnPlayBgm(const EventParameter& parameter);  // value1: 0 stops nothing, 1 all music, else that of the battle
  void OnPlaySE(const EventParameter& parameter);

  Ref<SceneObject> OBJDefalutListener;

  void Update() override;
  void OnDestroy() override;

 private:
  Routine FinishStart();

  static inline Ref<SoundManager> started;
  Ref<SoundEngineInitializer> soundEngineInit;
  std::map<std::string, int> dicBank;
  int bgmHandle = 0, seHandle = 0;
};
DESCRIBE_CLASS(SoundManager)

}  // namespace Mordane
