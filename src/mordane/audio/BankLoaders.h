#pragma once
#include <set>

#include "mordane/audio/KelvAudioManager.h"
#include "mordane/engine/sound/SoundComponents.h"
#include "mordane/foundation/Singleton.h"

// Ways for scenes and tools to load banks. Everything else goes through SoundManager, which counts the users of a bank.
namespace Mordane {

// One bank, by name. With an empty name it loads nothing and never calls `onLoadEnd`.
class MorDaneBank : public Counted {
 public:
  explicit MorDaneBank(std::string bankName, std::function<void(bool isLoaded)> onLoadEnd = {});

  void LoadBank();
  void LoadBankAsync();  // calls `onLoadEnd`
  void UnLoad();

  const std::string name;
  const uint32_t id;
  bool isLoadEnd = false;  // stays set after UnLoad

 private:
  void AsyncCallBack(SoundResult result);

  const std::function<void(bool)> loadEndCB;
  bool holdsPlainLoad = false;
};

// Loads a bank together with its object, and reports the result to the log and the diagnostics.
class KelvAudioBank : public SoundBankLoader {
 public:
  void HandleEvent() override;
  void UnloadBank();
};
DESCRIBE(KelvAudioBank)

// Remembers from which bank each sound comes. Once EVENT_BOUND_LIMIT sounds are playing, it unloads the banks that none
// of them needs.
class KelvAudioSourceAutomation : public Corvane::Singleton<KelvAudioSourceAutomation> {
 public:
  static constexpr int EVENT_BOUND_LIMIT = 25;

  SoundResult LoadBank(const std::string& bankName, std::function<void()> onDone = {});
  uint32_t PostEvent(const std::string& eventName, SceneObject* emitter);  // does not keep a bank loaded
  uint32_t PostEventWithSoundbank(const std::string& eventName, const std::string& bankName, SceneObject* emitter);

 private:
  void OnEnded(uint32_t playingID);
  void UnloadIdleBanks();

  std::set<std::string> banks;                    // those that it has loaded
  std::map<uint32_t, std::string> bankOfPlaying;  // by playing id
};

// Tries out a bank that is loaded from memory: reads the file, loads it and plays "Play_Woodfire".
class DataLoader : public Component {
 public:
  // Below the folder of the packaged assets.
  static constexpr const char* BankFile = "Audio/GeneratedSoundBanks/Desktop/spatial_audio.json";

  void Start() override;

 private:
  std::string soundbankdata;  // contains the bank's image, which begins at a multiple of 16
};
DESCRIBE(DataLoader)

}  // namespace Mordane
