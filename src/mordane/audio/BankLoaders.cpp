#include "mordane/audio/BankLoaders.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/files/File.h"
#include "mordane/resources/PathHelper.h"

namespace Mordane {

MorDaneBank::MorDaneBank(std::string bankName, std::function<void(bool)> onLoadEnd)
    : name(std::move(bankName)),
      id(SoundEngine::IdOf(name)),
      loadEndCB(name.empty() ? nullptr : std::move(onLoadEnd)) {}

void MorDaneBank::LoadBank() {
  if (KelvAudioManager::LoadBank(name) != SoundResult::Success) return;
  isLoadEnd = true;
  // A plain load takes no hold on the bank, but UnLoad releases one.
  if (!std::exchange(holdsPlainLoad, true)) SoundEngine::HoldBank(id);
}

void MorDaneBank::LoadBankAsync() {
  SoundEngine::HoldBankAsync(id, this,
                             [self = Ref(this)](uint32_t, SoundResult result) { self->AsyncCallBack(result); });
}

void MorDaneBank::AsyncCallBack(SoundResult result) {
  if (!name.empty() && result != SoundResult::Cancelled) KelvAudioManager::NoteBankLoad(id, result);
  if (result == SoundResult::Success) isLoadEnd = true;
  if (loadEndCB) loadEndCB(isLoadEnd);
}

void MorDaneBank::UnLoad() {
  holdsPlainLoad = false;
  SoundEngine::ReleaseBank(id, this);
}

// Returns the error message of the step, or nothing if it succeeds.
static std::optional<std::string> Try(FunctionRef<void()> step) {
  try {
    step();
    return {};
  } catch (const std::exception& error) {
    return error.what();
  }
}

void KelvAudioBank::HandleEvent() {
  if (!bank.IsValid()) return;
  if (loadsAsynchronously)
    LoadAsync([](uint32_t id, SoundResult result) { KelvAudioManager::NoteBankLoad(id, result); });
  else
    KelvAudioManager::NoteBankLoad(bank.GetId(), Try([&] { Load(); }));
}

void KelvAudioBank::UnloadBank() {
  if (bank.IsValid()) KelvAudioManager::NoteBankUnload(bank.GetId(), Try([&] { Unload(); }));
}

SoundResult KelvAudioSourceAutomation::LoadBank(const std::string& bankName, std::function<void()> onDone) {
  const SoundResult result = KelvAudioManager::LoadBank(bankName, std::move(onDone));
  if (result == SoundResult::Success) banks.insert(bankName);
  return result;
}

uint32_t KelvAudioSourceAutomation::PostEvent(const std::string& eventName, SceneObject* emitter) {
  const uint32_t playingID = KelvAudioManager::PostEvent(eventName, emitter);
  if (playingID != 0) LogInformation("KelvAudioStudio : Post event without binding soundbank info!");
  return playingID;
}

uint32_t KelvAudioSourceAutomation::PostEventWithSoundbank(const std::string& eventName, const std::string& bankName,
                                                           SceneObject* emitter) {
  const uint32_t playingID =
      KelvAudioManager::PostEvent(eventName, emitter, KelvAudioEventCallbackType::EndOfEvent,
                                  [self = Ref(this)](const SoundNotice& end) { self->OnEnded(end.playingId); });
  if (playingID == 0) return 0;
  if (banks.contains(bankName)) {
    bankOfPlaying[playingID] = bankName;
    UnloadIdleBanks();
  } else {
    LogWarning("KelvAudioStudio: Not load bank " + bankName + " yet!");
  }
  return playingID;
}

void KelvAudioSourceAutomation::OnEnded(uint32_t playingID) {
  if (bankOfPlaying.erase(playingID) > 0) UnloadIdleBanks();
}

void KelvAudioSourceAutomation::UnloadIdleBanks() {
  if (std::ssize(bankOfPlaying) < EVENT_BOUND_LIMIT) return;
  std::erase_if(banks, [&](const std::string& bank) {
    const bool isIdle = std::ranges::none_of(bankOfPlaying, [&](const auto& sound) { return sound.second == bank; });
    if (isIdle) KelvAudioManager::UnLoadBank(bank);
    return isIdle;
  });
}

void DataLoader::Start() {
  const std::string bytes = ReadFile(PathHelper::GetAssetsUrl() + BankFile);
  std::string first;
  for (const char byte : bytes.substr(0, 3)) first += std::to_string(static_cast<uint8_t>(byte));
  LogInformation(fmt::format("SpatialAudioBnk dataByte is {} : {}", bytes.size(), first));

  constexpr size_t alignment = 16;
  soundbankdata.resize(bytes.size() + alignment);
  char* const image = soundbankdata.data() + -reinterpret_cast<uintptr_t>(soundbankdata.data()) % alignment;
  std::ranges::copy(bytes, image);

  uint32_t bankID = 0;
  const SoundResult result = KelvAudioManager::LoadBank(image, static_cast<uint32_t>(bytes.size()), bankID);
  if (result != SoundResult::Success) return LogInformation("Failed to Load bank " + NameOf(result));
  LogInformation(fmt::format("Success to Load bankID: {} MemoryBankPtr: {} MemoryBankSize: {}", bankID,
                             reinterpret_cast<uintptr_t>(image), bytes.size()));
  KelvAudioManager::PostEvent("Play_Woodfire", &GetSceneObject());
}

}  // namespace Mordane
