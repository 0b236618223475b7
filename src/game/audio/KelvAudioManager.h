#pragma once
#include "Mordane.h"
#include "engine/sound/SoundEngine.h"

namespace Mordane {

// Which sound has ended.
struct KelvEndOfEventData : Counted {
  uint32_t EventId = 0;
  uint32_t PlayingId = 0;
  uint64_t GameObjectId = 0;  // of what sounded
};
DESCRIBE(KelvEndOfEventData, EventId, PlayingId, GameObjectId)

// What the poster of an event wants to hear of; they may be combined.
struct KelvAudioEventCallbackType {
  enum : uint32_t {
    EndOfEvent = 1,
    Marker = 4,
    Duration = 8,
    Starvation = 32,
    EnableGetSourcePlayPosition = 1 << 20,
    EnableGetMusicPlayPosition = 1 << 21,
  };
};

// The words of an error report.
DESCRIBE_ENUM(ProfilerObjectType, int32_t, Audio, Switch, State, RTPC, Trigger, Soundbank, AuxBus, ButtonSound,
              SliderSound, FXSound)
DESCRIBE_ENUM(AudioAction, int32_t, Post, Stop, Pause, Resume, Seek, Mute, Unmute, Load, Unload, SetValue, GetValue,
              Activate, Deactivate, Register, Unregister, Break, Release)

// A bank, event, switch or state as the caller knows it, for the length of a call: by name or by id.
struct SoundKey {
  SoundKey(uint32_t itsId) : id(itsId) {}
  template <std::convertible_to<std::string_view> Text>
  SoundKey(const Text& itsName) : id(SoundEngine::IdOf(itsName)), name(itsName) {}

  // The name, or the id after these words.
  std::string ToString(std::string_view beforeId = "") const;

  uint32_t id;
  std::optional<std::string_view> name;
};

// The game's one door to the sound engine. It passes calls and answers on unchanged; failed loads, posts, switches,
// states and parameters are logged, and told to the hooks. Nothing throws.
class KelvAudioManager {
 public:
  static constexpr uint32_t INVALID_UNIQUE_PLAYING_ID = 0;
  using EndCallback = std::function<void(const KelvEndOfEventData&)>;

  // Set by the diagnostic components; one that is not set is skipped.
  using TextHook = std::function<void(const std::string&)>;
  static inline TextHook DebugEvent;                                          // loaded banks, posted events
  static inline TextHook DebugError;                                          // failed loads, posts, switches, states
  static inline TextHook DebugGameSync;                                       // changed switches and states
  static inline std::function<void(SceneObject*)> RegisterAttenSphereObject;  // the emitter of each post

  // `onDone` comes in a later frame, also after a failure.
  static SoundResult LoadBank(SoundKey bank, std::function<void()> onDone = {});
  static SoundResult LoadBank(const void* image, uint32_t size, uint32_t& bankID);
  static void LoadBankAsync(std::string_view bankName, SoundEngine::BankCallback onDone);  // counted by the engine
  static void UnLoadBank(std::string_view bankName);                                       // reports nothing
  static SoundResult UnLoadBank(SoundKey bank, const void* image);

  // The playing id, or 0.
  static uint32_t PostEvent(SoundKey event, SceneObject* emitter);
  static uint32_t PostEvent(SoundKey event, SceneObject* emitter, uint32_t flags, SoundEngine::NoticeCallback onNotice);
  static uint32_t PostEvent(std::string_view eventName, SceneObject* emitter, uint32_t flags, EndCallback onEnded);

  static SoundResult SetSwitch(SoundKey group, SoundKey value, SceneObject* emitter);
  static SoundResult SetState(SoundKey group, SoundKey state);
  static SoundResult SetRTPCValue(std::string_view parameter, float value);

  // Both are 0, and reported, when there is none.
  static uint32_t GetEventIDFromPlayingID(uint32_t playingID);
  static uint32_t GetIDFromObjectString(std::string_view name);

  // The rest neither reports nor calls hooks.
  static SoundResult SeekOnEvent(SoundKey event, SceneObject* emitter, float percent) {  // from 0 to 1
    return SoundEngine::Seek(event.id, emitter, percent);
  }
  static SoundResult GetSourcePlayPosition(uint32_t playingID, int& milliseconds);
  static SoundResult ExecuteActionOnEvent(SoundKey event, SoundAction action, SceneObject* emitter, int milliseconds,
                                          FadeCurve curve) {
    return SoundEngine::Execute(event.id, action, emitter, milliseconds, curve);
  }
  static void StopPlayingID(uint32_t playingID) { SoundEngine::Stop(playingID); }
  static void StopAll(SceneObject* emitter = nullptr) { SoundEngine::StopAll(emitter); }
  static bool IsInitialized() { return SoundEngine::IsInitialized(); }
  static void Suspend(bool bRender) { SoundEngine::Suspend(bRender); }
  static void WakeupFromSuspend() { SoundEngine::WakeUp(); }
  static void Term() { SoundEngine::Terminate(); }
  static void SetGameObjectOutputBusVolume(SceneObject* emitter, SceneObject* listener, float value) {
    SoundEngine::SetSendVolume(emitter, listener, value);
  }
  static SoundResult SetObjectPosition(SceneObject* emitter, const SceneObject& place) {
    return SetObjectPosition(emitter, place.GetPosition(), place.GetForward(), place.GetUp());
  }
  static SoundResult SetObjectPosition(SceneObject* emitter, const Vector3& position, const Vector3& forward,
                                       const Vector3& up) {
    return SoundEngine::SetPlace(emitter, position, forward, up);
  }
  static SoundResult SetCurrentLanguage(const std::string& folder) { return SoundEngine::SetLanguage(folder); }
  static void MuteBackgroundMusic(bool isMuted) { SoundEngine::MuteMusic(isMuted); }

  // For the loaders that go to the engine themselves: log and hooks hear of a bank. No failure means success.
  static void NoteBankLoad(uint32_t bankID, SoundResult result);
  static void NoteBankLoad(uint32_t bankID, std::optional<std::string_view> failure);
  static void NoteBankUnload(uint32_t bankID, std::optional<std::string_view> failure);
};

}  // namespace Mordane
