#pragma once
#include <functional>
#include <span>

#include "engine/objects/SceneObject.h"

namespace engine {

// What a post of this event does.
struct SoundEvent {
  float seconds = 0;
  bool loops = false;              // begins again until it is stopped
  std::vector<float> markers;      // seconds at which a notice is due
  float radius = 0;                // beyond which it is not heard
  std::vector<std::string> stops;  // events that it ends on its emitter
  float fade = 0;                  // seconds that those take to end
};
DESCRIBE(SoundEvent, seconds, loops, markers, radius, stops, fade)

// A bank's file, "<name>.json" in one of the base paths.
struct SoundBank {
  std::string name;  // needed only by a bank that is loaded from memory
  std::map<std::string, SoundEvent> events;
  std::map<std::string, float> parameters;  // their values until the game sets them
};
DESCRIBE(SoundBank, name, events, parameters)

DESCRIBE_ENUM(SoundResult, int32_t, Success, NotInitialized, InvalidParameter, IdNotFound, FileNotFound, InvalidFile,
              UnalignedMemory, Cancelled)
DESCRIBE_ENUM(SoundAction, int32_t, Stop, Pause, Resume, Break, ReleaseEnvelope)
DESCRIBE_ENUM(FadeCurve, int32_t, SteepLogarithmic, Sine, Logarithmic, InvertedS, Linear, S, Exponential, InvertedSine,
              SteepExponential, Constant)
const std::string& NameOf(SoundResult result);

// What the poster of an event hears of it, if it asked for this kind.
struct SoundNotice {
  enum Kind : uint32_t { EndOfEvent = 1, Marker = 4, Duration = 8 } kind;
  uint32_t eventId, playingId;
  uint64_t emitterId;
  float milliseconds;  // the length of the event, or the place of the marker
};

struct MidiPost {
  uint8_t status = 0, note = 0, velocity = 0;
};

// Plays events without making a sound: each has a length and an end, and all that happens can be heard as a line of
// text. Sounds go by real time. Callbacks come at the beginning of a later frame, never inside a call. A sound ends
// with its emitter and with its bank.
class SoundEngine {
 public:
  using Id = uint32_t;
  using NoticeCallback = std::function<void(const SoundNotice&)>;
  using BankCallback = std::function<void(Id bank, SoundResult)>;
  static constexpr const char* PlatformFolder = "Android";

  // Of a bank, event, switch, state or parameter, whatever the case of its letters; 0 for an empty name.
  static Id IdOf(std::string_view name);
  // Hears "load music", "post bark on Dog", "end bark on Dog" and all the rest. Nothing is recorded without it.
  static inline std::function<void(const std::string& line)> recorder;

  static void Initialize();
  static void Terminate();  // forgets banks, sounds and settings; callbacks that were due don't come
  static bool IsInitialized();
  static void Suspend(bool keepsRendering);
  static void WakeUp();

  // Banks are sought in the order of these folders, in each first below the folder of the language.
  static void AddBasePath(const std::string& folder);
  static SoundResult SetLanguage(const std::string& folder);
  // The result is final; the callback hears it again later. Loading what is loaded succeeds.
  static SoundResult LoadBank(Id bank, BankCallback onDone = {});
  // The image of a bank's file, which must begin at a multiple of 16.
  static SoundResult LoadBank(std::string_view image, Id& bank);
  static SoundResult UnloadBank(Id bank);  // whoever holds it
  // The counted way to the same banks: one stays until each hold is released.
  static SoundResult HoldBank(Id bank);
  static void HoldBankAsync(Id bank, BankCallback onDone);
  static SoundResult ReleaseBank(Id bank);
  static bool IsLoaded(Id bank);

  // The playing id, or 0 without an emitter or a loaded bank that has the event. `notices` are SoundNotice::Kind.
  static Id Post(Id event, SceneObject* emitter, uint32_t notices = 0, NoticeCallback onNotice = {});
  // These two act on the event's sounds on the emitter, or on all emitters when there is none.
  static SoundResult Execute(Id event, SoundAction action, SceneObject* emitter, int milliseconds, FadeCurve curve);
  static SoundResult Seek(Id event, SceneObject* emitter, float share);
  static void Stop(Id playing);
  static void StopAll(SceneObject* emitter = nullptr);
  static SoundResult PostMidi(Id event, SceneObject* emitter, std::span<const MidiPost> posts);
  static SoundResult StopMidi(Id event, SceneObject* emitter);

  struct Playing {
    Id id, event;
    float position;  // in seconds
    bool loops, isPaused, isStopping;
  };
  static std::optional<Playing> Find(Id playing);  // nothing once it has ended

  static SoundResult SetSwitch(Id group, Id value, SceneObject* emitter);
  static SoundResult SetState(Id group, Id state);
  static SoundResult SetParameter(Id parameter, float value);
  static float GetParameter(Id parameter);
  static SoundResult SetPlace(SceneObject* emitter, const Vector3& position, const Vector3& forward, const Vector3& up);
  static SoundResult SetSendVolume(SceneObject* emitter, SceneObject* listener, float volume);
  static void MuteMusic(bool isMuted);
  static float GetRadius(const SceneObject& emitter);  // the largest of what plays on it
};

}  // namespace engine
