#pragma once
#include <functional>
#include <span>

#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

// What happens when this event is posted.
struct SoundEvent {
  float seconds = 0;
  bool loops = false;              // repeats until it is stopped
  std::vector<float> markers;      // seconds at which a notice is due
  float radius = 0;                // beyond which it is not heard
  std::vector<std::string> stops;  // events that it ends on its emitter
  float fade = 0;                  // seconds in which the stopped events fade out
  bool operator==(const SoundEvent&) const = default;
};
DESCRIBE(SoundEvent, seconds, loops, markers, radius, stops, fade)

// A bank's file, "<name>.json" in one of the base paths.
struct SoundBank {
  std::string name;  // needed only by a bank that is loaded from memory
  std::map<std::string, SoundEvent> events;
  std::map<std::string, float> parameters;  // initial values
};
DESCRIBE(SoundBank, name, events, parameters)

DESCRIBE_ENUM(SoundResult, int32_t, Success, NotInitialized, InvalidParameter, IdNotFound, FileNotFound, InvalidFile,
              UnalignedMemory, Cancelled)
DESCRIBE_ENUM(SoundAction, int32_t, Stop, Pause, Resume, Break, ReleaseEnvelope)
DESCRIBE_ENUM(FadeCurve, int32_t, SteepLogarithmic, Sine, Logarithmic, InvertedS, Linear, S, Exponential, InvertedSine,
              SteepExponential, Constant)
const std::string& NameOf(SoundResult result);

// A notice to the caller that posted an event, if it asked for this kind.
struct SoundNotice {
  enum Kind : uint32_t { EndOfEvent = 1, Marker = 4, Duration = 8 } kind;
  uint32_t eventId, playingId;
  uint64_t emitterId;
  float milliseconds;  // length of the event, or the place in it
};

struct MidiPost {
  uint8_t status = 0, note = 0, velocity = 0;
};

// Plays events without making a sound: each has a length and an end, and everything that happens can be recorded as a
// line of text. Sounds run in real time. Callbacks come at the beginning of a later frame, never inside a call. A sound
// ends when its emitter is destroyed or its bank is unloaded.
class SoundEngine {
 public:
  using Id = uint32_t;
  using NoticeCallback = std::function<void(const SoundNotice&)>;
  using BankCallback = std::function<void(Id bank, SoundResult)>;
  static constexpr const char* PlatformFolder = "Android";

  // Returns the id of a bank, event, switch, state or parameter; the case of letters does not matter. 0 for an empty
  // name.
  static Id IdOf(std::string_view name);
  // Called with a line for everything that happens: "load music", "post bark on Dog". Without it nothing is recorded.
  static inline std::function<void(const std::string& line)> recorder;

  static void Initialize();
  static void Terminate();  // forgets banks, sounds and settings, and drops callbacks that are due
  static bool IsInitialized();
  static void Suspend(bool keepsRendering);
  static void WakeUp();

  // Banks are searched in these folders in order, and in each folder first in the subfolder of the language.
  static void AddBasePath(const std::string& folder);
  static SoundResult SetLanguage(const std::string& folder);
  // The returned result is final; the callback gets it again later. Loading a loaded bank succeeds.
  static SoundResult LoadBank(Id bank, BankCallback onDone = {});
  // Loads a bank from the bytes of its file, which must begin at a multiple of 16.
  static SoundResult LoadBank(std::string_view image, Id& bank);
  static SoundResult UnloadBank(Id bank);  // even if it is held
  // Holds are counted: a bank stays loaded until all of them are released.
  static SoundResult HoldBank(Id bank);
  // `owner` is only compared: it tells whose hold CancelHold and ReleaseBank end.
  static void HoldBankAsync(Id bank, const void* owner, BankCallback onDone);
  // Ends the oldest hold for which this owner still waits: its callback gets Cancelled. Returns false if there is none.
  static bool CancelHold(Id bank, const void* owner);
  // Ends a hold, first one for which the owner still waits.
  static SoundResult ReleaseBank(Id bank, const void* owner);
  static bool IsLoaded(Id bank);

  // Returns the playing id; 0 without an emitter or a loaded bank that has the event. `notices` are bits of
  // SoundNotice::Kind.
  static Id Post(Id event, SceneObject* emitter, uint32_t notices = 0, NoticeCallback onNotice = {});
  // Execute and Seek act on the event's sounds on the emitter, or on all emitters if it is null.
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
  static std::optional<Playing> Find(Id playing);  // nullopt once it has ended

  static SoundResult SetSwitch(Id group, Id value, SceneObject* emitter);
  static SoundResult SetState(Id group, Id state);
  static SoundResult SetParameter(Id parameter, float value);
  static float GetParameter(Id parameter);
  static SoundResult SetPlace(SceneObject* emitter, const Vector3& position, const Vector3& forward, const Vector3& up);
  static SoundResult SetSendVolume(SceneObject* emitter, SceneObject* listener, float volume);
  static void MuteMusic(bool isMuted);
  static float GetRadius(const SceneObject& emitter);  // the largest of all sounds that play on it
};

}  // namespace Mordane::Engine
