#pragma once
#include "mordane/engine/sound/SoundEngine.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Which sound has ended.
struct KelvEndOfEventData : Counted {
  uint32_t EventId = 0;
  uint32_t PlayingId = 0;
  uint64_t GameObjectId = 0;  // of the emitter
};
DESCRIBE(KelvEndOfEventData, EventId, PlayingId, GameObjectId)

// Flags for the notices that the poster of an event wants. They may be combined.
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

// The object and the action that an error report names.
DESCRIBE_ENUM(ProfilerObjectType, int32_t, Audio, Switch, State, RTPC, Trigger, Soundbank, AuxBus, ButtonSound,
              SliderSound, FXSound)
DESCRIBE_ENUM(AudioAction, int32_t, Post, Stop, Pause, Resume, Seek, Mute, Unmute, Load, Unload, SetValue, GetValue,
              Activate, Deactivate, Register, Unregister, Break, Release)

// Names a bank, event, switch or state by its name or its id. Use it only as an argument, since it does not copy the
// name.
struct SoundKey {
  SoundKey(uint32_t itsId) : id(itsId) {}
  template <std::convertible_to<std::string_view> Text>
  SoundKey(const Text& itsName) : id(SoundEngine::IdOf(itsName)), name(itsName) {}

  // Returns the name. Without a name, returns `beforeId` and the id.
  std::string ToString(std::string_view beforeId = "") const;

  uint32_t id;
  std::optional<std::string_view> name;
};

// The game's access to the sound engine. It passes calls and results on unchanged, logs failed loads, posts, switches,
// states and parameters, and calls the hooks below. Nothing throws.
class KelvAudioManager {
 public:
  static constexpr uint32_t INVALID_UNIQUE_PLAYING_ID = 0;
  using EndCallback = std::function<void(const KelvEndOfEventData&)>;

  // Set by the diagnostic components. May be empty.
  using TextHook = std::function<void(const std::string&)>;
  static inline TextHook DebugEvent;                                          // loaded banks, posted events
  static inline TextHook DebugError;                                          // failed loads, posts, switches, states
  static inline TextHook DebugGameSync;                                       // changed switches and states
  static inline std::function<void(SceneObject*)> RegisterAttenSphereObject;  // the emitter of each post

  // `onDone` is called in a later frame, even if the load fails.
  static SoundResult LoadBank(SoundKey bank, std::function<void()> onDone = {});
  static SoundResult LoadBank(const void* image, uint32_t size, uint32_t& bankID);
  // Takes a hold on the bank for this owner (SoundEngine::HoldBankAsync).
  static void LoadBankAsync(std::string_view bankName, const void* owner, SoundEngine::BankCallback onDone);
  static void UnLoadBank(std::string_view bankName);  // does not log a failure
  static SoundResult UnLoadBank(SoundKey bank, const void* image);

  // Returns the playing id, or 0 if the event can't be played.
  static uint32_t PostEvent(SoundKey event, SceneObject* emitter);
  static uint32_t PostEvent(SoundKey event, SceneObject* emitter, uint32_t flags, SoundEngine::NoticeCallback onNotice);
  static uint32_t PostEvent(std::string_view eventName, SceneObject* emitter, uint32_t flags, EndCallback onEnded);

  static SoundResult SetSwitch(SoundKey group, SoundKey value, SceneObject* emitter);
  static SoundResult SetState(SoundKey group, SoundKey state);
  static SoundResult SetRTPCValue(std::string_view parameter, float value);

  // Both return 0 and log an error if there is no such id.
  static uint32_t GetEventIDFromPlayingID(uint32_t playingID);
  static uint32_t GetIDFromObjectString(std::string_view name);

  // The functions below neither log failures nor call hooks.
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

  // Loaders that call the engine directly report their banks with these. Without a `failure`, the step succeeded.
  static void NoteBankLoad(uint32_t bankID, SoundResult result);
  static void NoteBankLoad(uint32_t bankID, std::optional<std::string_view> failure);
  static void NoteBankUnload(uint32_t bankID, std::optional<std::string_view> failure);
};

}  // namespace Mordane
