#pragma once
#include "audio/KelvAudioManager.h"
#include "engine/sound/SoundComponents.h"
#include "foundation/Singleton.h"

namespace Mordane {

struct EventParameter;

// Plays music and effects for scripts, timelines and windows. It starts the sound engine, counts the users of each
// bank, keeps the listener at the main player, and handles the global events PlayBgm and PlaySFX.
class SoundManager : public Corvane::SingletonComponent<SoundManager> {
 public:
  using EndCallback = KelvAudioManager::EndCallback;
  static constexpr const char* BankFolder = "Audio/GeneratedSoundBanks/";

  // Returns the service, or null if it has not been started. For callers that would rather stay silent than start it.
  static SoundManager* FindStarted() { return started.Get(); }

  // Starts the service, unless it is running. The listener, the bank "music" and the global events follow at the end of
  // the frame.
  void Initialized();

  // A bank is unloaded once UnLoadBank has been called for each load. LoadBank returns true if it loaded the bank, and
  // does not call `onDone` if the bank was there already. LoadBankAsync tells false if the bank can't be loaded, or was
  // unloaded before it arrived.
  bool LoadBank(const std::string& bankName, std::function<void()> onDone = {});
  void LoadBankAsync(const std::string& bankName, std::function<void(bool isLoaded)> onDone = {});
  void UnLoadBank(const std::string& bankName);

  // Returns the playing id for StopEvent, or 0 if the sound can't be played. Without an emitter it plays at the
  // listener.
  uint32_t PlayBgm(const std::string& eventName) { return PlaySFX(eventName, nullptr); }
  uint32_t PlaySFX(const std::string& eventName, SceneObject* emitter, EndCallback onEnded = {});
  void StopEvent(uint32_t playingID);
  void SeekOnEvent(const std::string& eventName, bool isBgm, float percent);  // only for sounds at the listener
  void SetVolume(float volume, bool isBgm);                                   // from 0 to 1

  // Start and stop listening to the global events.
  void AddListener();
  void RemoveListener();
  void OnPlayBgm(const EventParameter& parameter);  // value1: 0 stops nothing, 1 all music, others the battle music
  void OnPlaySE(const EventParameter& parameter);

  Ref<SceneObject> OBJDefalutListener;

  void Update() override;
  void OnDestroy() override;

 private:
  Routine FinishStart();

  static inline Ref<SoundManager> started;
  Ref<SoundEngineInitializer> soundEngineInit;
  std::map<std::string, int> dicBank;  // loaded banks, with the number of their loads
  int bgmHandle = 0, seHandle = 0;
};
DESCRIBE_CLASS(SoundManager)

}  // namespace Mordane
