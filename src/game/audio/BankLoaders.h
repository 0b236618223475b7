#pragma once
#include "audio/KelvAudioManager.h"
#include "engine/sound/SoundComponents.h"
#include "foundation/Singleton.h"

// Ways to load banks beside the counted one of SoundManager, for scenes and tools.
namespace Mordane {

// One bank by name. With an empty name it holds nothing, not even the callback.
class MorDaneBank : public Counted {
 public:
  explicit MorDaneBank(std::string bankName, std::function<void(bool isLoaded)> onLoadEnd = {});

  void LoadBank();
  void LoadBankAsync();  // calls back
  void UnLoad();

  const std::string name;
  const uint32_t id;
  bool isLoadEnd = false;  // stays set after UnLoad

 private:
  void AsyncCallBack(SoundResult result);

  const std::function<void(bool)> loadEndCB;
  bool isLoadedPlainly = false;
};

// Loads a bank with its object, and tells log and diagnostics how that went.
class KelvAudioBank : public SoundBankLoader {
 public:
  void HandleEvent() override;
  void UnloadBank();
};
DESCRIBE(KelvAudioBank)

// Knows from which bank each sound comes, and once many are playing unloads the banks that none of them needs.
class KelvAudioSourceAutomation : public Corvane::Singleton<KelvAudioSourceAutomation> {
 public:
  static constexpr int EVENT_BOUND_LIMIT = 25;

  SoundResult LoadBank(const std::string& bankName, std::function<void()> onDone = {});
  uint32_t PostEvent(const std::string& eventName, SceneObject* emitter);  // is not counted
  uint32_t PostEventWithSoundbank(const std::string& eventName, const std::string& bankName, SceneObject* emitter);

 private:
  struct KelvEventData {
    std::string BankName;
    uint32_t PlayingId;  // 0 once it has ended
  };
  void OnEnded(uint32_t playingID);
  void CleanUp();

  std::map<std::string, int> Dic_ActiveBank;  // how many records each has
  std::vector<KelvEventData> List_EventData;
  int ActiveEventCount = 0;
};

// Tries out a bank that is loaded from memory: reads the file, loads it and plays "Play_Woodfire".
class DataLoader : public Component {
 public:
  static constexpr const char* BankFile = "Audio/GeneratedSoundBanks/Desktop/spatial_audio.json";  // among the packaged

  void Start() override;

 private:
  std::string soundbankdata;  // holds the image, which need not begin at its first byte
};
DESCRIBE(DataLoader)

}  // namespace Mordane
