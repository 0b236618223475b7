/*
 * Imitates a sound engine: it loads banks of events from JSON, moves the position of each playing
 * sound and reports to callbacks and a recorder, but renders no audio. Banks, sounds and queued
 * callbacks live in one State. Post adds a sound that points into its bank; Step, which joins the
 * frames of the World, ends, advances and erases sounds and then runs the queue. Ended sounds stay
 * in the list until the next Step, so a loop must check `isOver` before it reads `event`, whose
 * bank may be gone by then.
 */
#include "mordane/engine/sound/SoundEngine.h"

#include <filesystem>

#include "mordane/engine/Log.h"
#include "mordane/engine/NameHash.h"
#include "mordane/engine/Strings.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/files/Json.h"
#include "mordane/engine/objects/World.h"

namespace Mordane::Engine {

namespace fs = std::filesystem;
using Id = SoundEngine::Id;
using enum SoundResult;

namespace {

// The events are filled in once, by AddBank. The maps do not move their elements, so a pointer to
// an event holds until its bank is erased.
struct Bank {
  std::unordered_map<Id, SoundEvent> events;
  int holds = 0;
};

// A hold that HoldBankAsync has promised but not yet taken. Removing the entry cancels it; the
// number tells apart requests for the same bank by the same owner.
struct AwaitedHold {
  Id bank;
  const void* owner;
  int number;
};

struct Sound {
  Id id, eventId, bank;
  const SoundEvent* event;  // lives in its bank; the sound ends when that is unloaded
  Ref<SceneObject> emitter;
  uint64_t emitterId;
  uint32_t notices;
  SoundEngine::NoticeCallback onNotice;
  // Reads `event`, so it must be declared after it. It is a copy because Break ends the looping of
  // this one sound only.
  bool loops = event->loops;
  float position = 0;
  bool isPaused = false;
  bool isOver = false;
  std::optional<SoundAction> afterFade = {};  // Stop or Pause
  float fadeLeft = 0;
};

struct Emitter {
  Ref<SceneObject> object;
  uint64_t id;
};

struct State {
  bool isOn = false, isHalted = false;
  std::vector<std::string> basePaths;
  std::string language;
  std::map<Id, Bank> banks;
  std::vector<AwaitedHold> awaitedHolds;  // the oldest first
  int lastAwaitedHold = 0;
  std::vector<Sound> sounds;  // the oldest first, so in order of their ids
  std::unordered_map<const SceneObject*, Emitter> emitters;
  uint64_t lastEmitterId = 0;
  std::unordered_map<Id, float> parameters;
  std::vector<std::function<void()>> due;
};

// Never freed: components may play sounds while they are destroyed, which may be after other statics.
State& Get() {
  static State& state = *new State;
  return state;
}

// Names of the ids that were made while a recorder was set.
std::unordered_map<Id, std::string>& Names() {
  static auto& names = *new std::unordered_map<Id, std::string>;
  return names;
}

std::string Tell(Id id) { return Names().contains(id) ? Names()[id] : std::to_string(id); }
std::string Tell(const SceneObject* emitter) { return emitter ? emitter->GetName() : "all"; }
std::string Tell(const Vector3& v) { return fmt::format("({} {} {})", v.x, v.y, v.z); }
template <class T>
  requires std::is_enum_v<T>
std::string Tell(T value) {
  const auto& all = TypeOf<T>().enumerators;
  const auto found = std::ranges::find(all, static_cast<int64_t>(value), &Enumerator::value);
  return found == all.end() ? "?" : found->name;
}
std::string Tell(const std::string& text) { return text; }
std::string Tell(float number) { return fmt::format("{:.4g}", number); }
std::string Tell(int number) { return std::to_string(number); }

template <class... Pieces>
void Record(const char* format, const Pieces&... pieces) {
  if (SoundEngine::recorder) SoundEngine::recorder(fmt::format(fmt::runtime(format), Tell(pieces)...));
}

// An id is a hash and cannot be turned back into a name, so the stem of each file is hashed and
// compared. Base paths are searched in the order in which they were added, and in each the
// language folder comes before the base itself. A folder that does not exist counts as empty.
std::optional<fs::path> FindBankFile(Id bank) {
  for (const std::string& base : Get().basePaths)
    for (const fs::path& folder : {fs::path(base) / Get().language, fs::path(base)}) {
      std::error_code missing;
      for (const auto& entry : fs::directory_iterator(folder, missing))
        if (entry.path().extension() == ".json" && SoundEngine::IdOf(entry.path().stem().string()) == bank)
          return entry.path();
    }
  return {};
}

void AddBank(Id id, const SoundBank& file) {
  const auto [bank, isNew] = Get().banks.try_emplace(id);
  // A loaded bank stays as it is, since sounds may point to its events.
  if (!isNew) return;
  for (const auto& [name, event] : file.events) bank->second.events[SoundEngine::IdOf(name)] = event;
  // A value that the game or another bank has already set is kept.
  for (const auto& [name, value] : file.parameters) Get().parameters.try_emplace(SoundEngine::IdOf(name), value);
  Record("load {}", id);
}

SoundResult ReadBank(Id bank) {
  if (!Get().isOn) return NotInitialized;
  if (Get().banks.contains(bank)) return Success;
  const auto file = FindBankFile(bank);
  if (!file) return FileNotFound;
  try {
    // Without its folder: a packed game lies in one that its author does not know.
    AddBank(bank, FromJson<SoundBank>(ReadFile(*file), "sound bank " + file->filename().string()));
    return Success;
  } catch (const std::exception& error) {
    LogError(error.what());  // the result does not tell which line is wrong
    return InvalidFile;
  }
}

// The bank that has the event, and the event; 0 and null if there is none.
std::pair<Id, const SoundEvent*> FindEvent(Id event) {
  // Banks are sorted by id, so if two of them have the event, the lower id wins.
  for (const auto& [id, bank] : Get().banks)
    if (const auto found = bank.events.find(event); found != bank.events.end()) return {id, &found->second};
  return {};
}

SoundResult CheckEvent(Id event) {
  return !Get().isOn ? NotInitialized : FindEvent(event).second ? Success : IdNotFound;
}
SoundResult Check(bool areParametersValid) {
  return !Get().isOn ? NotInitialized : areParametersValid ? Success : InvalidParameter;
}

// Only queues the callback, with copies of all it needs: it runs at the end of Step, when no loop
// over the sounds is under way and the sound itself may be erased. Seconds become milliseconds, so
// 2.5 is reported as 2500.
void Notify(const Sound& sound, SoundNotice::Kind kind, float seconds) {
  if (!(sound.notices & kind) || !sound.onNotice) return;
  Get().due.push_back(
      std::bind(sound.onNotice, SoundNotice{kind, sound.eventId, sound.id, sound.emitterId, seconds * 1000}));
}

// Only marks the sound and leaves the erasing to Step, since the callers are in the middle of a
// loop over the list.
void End(Sound& sound) {
  sound.isOver = true;
  Record("end {} on {}", sound.eventId, sound.emitter.Raw());
  Notify(sound, SoundNotice::EndOfEvent, sound.position);
}

template <class Test>
void EndIf(Test test) {
  for (Sound& sound : Get().sounds)
    if (!sound.isOver && test(sound)) End(sound);
}

template <class Use>
void ForEachSound(Id event, const SceneObject* emitter, Use use) {
  for (Sound& sound : Get().sounds)
    if (!sound.isOver && sound.eventId == event && (!emitter || sound.emitter.Raw() == emitter)) use(sound);
}

// Carries out the action at once, or leaves it to Advance if there is a fade, which is in seconds.
// Only Stop and Pause can fade.
void Apply(Sound& sound, SoundAction action, float fade) {
  const bool isStopping = sound.afterFade == SoundAction::Stop;
  if (action == SoundAction::Break) {
    sound.loops = false;
  } else if (action == SoundAction::Resume) {
    sound.isPaused = false;
    // Takes back a pause that is still fading, but a stop under way goes on.
    if (!isStopping) sound.afterFade.reset();
  } else if (action == SoundAction::ReleaseEnvelope) {
    // Sounds have no envelopes here.
  } else if (fade > 0) {
    // A stop under way can be brought forward but not put off: with 0.5 s left, a stop over 2 s or
    // a fading pause is ignored, while a stop over 0.2 s replaces it.
    if (isStopping && (action != SoundAction::Stop || sound.fadeLeft < fade)) return;
    sound.afterFade = action;
    sound.fadeLeft = fade;
  } else if (action == SoundAction::Stop) {
    End(sound);
  } else {
    sound.isPaused = true;
  }
}

void Advance(Sound& sound, float seconds) {
  constexpr float rounding = 1e-5f;  // so that four frames of 0.1 s reach the end of 0.4 s
  // The fade runs on even while the sound is paused. `afterFade` is emptied before Apply, which
  // then stops or pauses at once because the fade is 0.
  if (sound.afterFade && (sound.fadeLeft -= seconds) <= rounding) Apply(sound, *std::exchange(sound.afterFade, {}), 0);
  if (sound.isOver || sound.isPaused) return;
  const float length = sound.event->seconds;
  const float from = std::exchange(sound.position, sound.position + seconds);
  // A frame covers the time from the old position up to but not including the new one, so a marker
  // on the border is reported once, in the next frame. The second test finds markers passed after
  // the loop has started over: with a length of 2 and a step from 1.9 to 2.1, a marker at 0.05
  // counts, as 2.05 < 2.1.
  for (const float marker : sound.event->markers)
    if ((marker >= from && marker < sound.position) || (sound.loops && marker + length < sound.position))
      Notify(sound, SoundNotice::Marker, marker);
  // With a length of 0, fmod would give NaN, which would stay in the position for good.
  if (sound.loops)
    sound.position = length > 0 ? std::fmod(sound.position, length) : 0;
  else if (sound.position + rounding >= length)
    End(sound);
}

void Step() {
  State& state = Get();
  EndIf([](const Sound& sound) { return !sound.emitter; });
  // Halting stops only the sounds; the queue below still runs.
  if (!state.isHalted)
    for (Sound& sound : state.sounds)
      if (!sound.isOver) Advance(sound, Time::unscaledDelta);
  std::erase_if(state.sounds, [](const Sound& sound) { return sound.isOver; });
  std::erase_if(state.emitters, [](const auto& entry) { return !entry.second.object; });
  // The queue is swapped out first, so callbacks that are queued by these callbacks wait for the
  // next Step and do not disturb this loop.
  for (const auto& callback : std::exchange(state.due, {})) Guard("sound", callback);
}

void JoinFrames() { [[maybe_unused]] static const bool joined = (World::AddStep(World::Stage::Input, Step), true); }

// Works before Initialize too: a caller that waits for a bank must learn that it will not come.
void Later(std::function<void()> callback) {
  JoinFrames();
  Get().due.push_back(std::move(callback));
}

}  // namespace

// Uses the value as a position, so the values of SoundResult must count up from 0 without gaps.
const std::string& NameOf(SoundResult result) {
  return TypeOf<SoundResult>().enumerators.at(static_cast<size_t>(result)).name;
}

// 0 stands for no name. Names are put in lower case first, so "Bark" and "bark" share one id.
Id SoundEngine::IdOf(std::string_view name) {
  if (name.empty()) return 0;
  std::string lower = ToLower(name);
  const auto id = static_cast<Id>(NameHash(lower));
  if (recorder) Names().try_emplace(id, std::move(lower));
  return id;
}

void SoundEngine::Initialize() {
  JoinFrames();
  Get().isOn = true;
}

// The sounds end first, so that a recorder hears of it. The reset also forgets base paths,
// language and parameters, so they must be set again after a restart.
void SoundEngine::Terminate() {
  StopAll();
  Get() = {};
}

bool SoundEngine::IsInitialized() { return Get().isOn; }

void SoundEngine::Suspend(bool keepsRendering) {
  Get().isHalted = Get().isOn && !keepsRendering;
  Record("suspend");
}

void SoundEngine::WakeUp() {
  Get().isHalted = false;
  Record("wake up");
}

void SoundEngine::AddBasePath(const std::string& folder) {
  Get().basePaths.push_back(folder);
  Record("path {}", folder);
}

SoundResult SoundEngine::SetLanguage(const std::string& folder) {
  // The name becomes a folder directly below each base path, so an empty name, ".." and "a/b" are
  // refused. Banks that are already loaded stay as they are.
  const SoundResult result = Check(!folder.empty() && folder != ".." && folder.find('/') == folder.npos);
  if (result != Success) return result;
  Get().language = folder;
  Record("language {}", folder);
  return Success;
}

// The bank is read before this returns; only the callback waits for a Step. It takes no hold, so a
// ReleaseBank without an earlier hold answers IdNotFound.
SoundResult SoundEngine::LoadBank(Id bank, BankCallback onDone) {
  const SoundResult result = ReadBank(bank);
  if (onDone) Later(std::bind(std::move(onDone), bank, result));
  return result;
}

SoundResult SoundEngine::LoadBank(std::string_view image, Id& bank) {
  bank = 0;
  if (!Get().isOn) return NotInitialized;
  if (reinterpret_cast<uintptr_t>(image.data()) % 16 != 0) return UnalignedMemory;
  try {
    const auto file = FromJson<SoundBank>(image, "a sound bank in memory");
    if (file.name.empty()) return InvalidFile;
    AddBank(bank = IdOf(file.name), file);
    return Success;
  } catch (const std::exception& error) {
    LogError(error.what());
    return InvalidFile;
  }
}

// Ends the sounds of the bank before erasing it, since they point to its events. Holds do not
// prevent this; ReleaseBank is the one that counts them.
SoundResult SoundEngine::UnloadBank(Id bank) {
  if (!IsLoaded(bank)) return Get().isOn ? IdNotFound : NotInitialized;
  EndIf([&](const Sound& sound) { return sound.bank == bank; });
  Get().banks.erase(bank);
  Record("unload {}", bank);
  return Success;
}

SoundResult SoundEngine::HoldBank(Id bank) {
  const SoundResult result = ReadBank(bank);
  if (result == Success) ++Get().banks[bank].holds;
  return result;
}

// Only puts the load off: a later Step reads the file itself. The queued function looks for its
// entry by number, and if CancelHold has removed that, it loads nothing and answers Cancelled.
void SoundEngine::HoldBankAsync(Id bank, const void* owner, BankCallback onDone) {
  const int number = ++Get().lastAwaitedHold;
  Get().awaitedHolds.push_back({bank, owner, number});
  Later([bank, number, onDone = std::move(onDone)] {
    const bool isWanted =
        std::erase_if(Get().awaitedHolds, [&](const AwaitedHold& hold) { return hold.number == number; }) > 0;
    const SoundResult result = isWanted ? HoldBank(bank) : Cancelled;
    if (onDone) onDone(bank, result);
  });
}

bool SoundEngine::CancelHold(Id bank, const void* owner) {
  auto& awaited = Get().awaitedHolds;
  const auto hold =
      std::ranges::find_if(awaited, [&](const AwaitedHold& one) { return one.bank == bank && one.owner == owner; });
  if (hold == awaited.end()) return false;
  awaited.erase(hold);
  return true;
}

// A hold that this owner still awaits is cancelled first, so its bank need not be read at all.
// Otherwise the count goes down: with two holds, the first release leaves the bank loaded and the
// second unloads it.
SoundResult SoundEngine::ReleaseBank(Id bank, const void* owner) {
  if (CancelHold(bank, owner)) return Success;
  const auto found = Get().banks.find(bank);
  if (found == Get().banks.end() || found->second.holds == 0) return Get().isOn ? IdNotFound : NotInitialized;
  return --found->second.holds == 0 ? UnloadBank(bank) : Success;
}

bool SoundEngine::IsLoaded(Id bank) { return Get().banks.contains(bank); }

// Returns 0 if the event or the emitter is missing. Before Initialize no bank is loaded, so no
// event is found then either.
Id SoundEngine::Post(Id eventId, SceneObject* emitter, uint32_t notices, NoticeCallback onNotice) {
  static Id lastId = 0;  // Terminate keeps it, so that an old id never names another sound
  const auto [bank, event] = FindEvent(eventId);
  if (!event || !emitter) return 0;
  Record("post {} on {}", eventId, emitter);
  // Comes before the new sound is added, so an event that stops itself ends only its older sounds.
  for (const std::string& stopped : event->stops)
    ForEachSound(IdOf(stopped), emitter, [&](Sound& sound) { Apply(sound, SoundAction::Stop, event->fade); });

  State& state = Get();
  Emitter& known = state.emitters[emitter];
  if (known.id == 0) known = {emitter, ++state.lastEmitterId};
  if (++lastId == 0) ++lastId;
  // Added at the end with the newest id, since Find relies on the order for its binary search.
  state.sounds.push_back({lastId, eventId, bank, event, emitter, known.id, notices, std::move(onNotice)});
  // Queued like all notices, so the caller has the returned id before its callback runs.
  Notify(state.sounds.back(), SoundNotice::Duration, event->seconds);
  return lastId;
}

SoundResult SoundEngine::Execute(Id event, SoundAction action, SceneObject* emitter, int milliseconds,
                                 FadeCurve curve) {
  if (const SoundResult result = CheckEvent(event); result != Success) return result;
  Record("{} {} on {} in {} ms {}", action, event, emitter, milliseconds, curve);
  // 250 milliseconds become a fade of 0.25 s. The result is Success even if no such sound is
  // playing.
  ForEachSound(event, emitter, [&](Sound& sound) { Apply(sound, action, static_cast<float>(milliseconds) / 1000); });
  return Success;
}

SoundResult SoundEngine::Seek(Id event, SceneObject* emitter, float share) {
  if (const SoundResult result = CheckEvent(event); result != Success) return result;
  if (std::isnan(share)) return InvalidParameter;
  Record("seek {} on {} to {}", event, emitter, share);
  // A share of 0.25 puts a sound of 4 s at 1 s, and a share outside 0 to 1 goes to the nearer end.
  // Markers that are jumped over are not reported.
  ForEachSound(event, emitter,
               [&](Sound& sound) { sound.position = std::clamp(share, 0.0f, 1.0f) * sound.event->seconds; });
  return Success;
}

void SoundEngine::Stop(Id playing) {
  EndIf([&](const Sound& sound) { return sound.id == playing; });
}

void SoundEngine::StopAll(SceneObject* emitter) {
  EndIf([&](const Sound& sound) { return !emitter || sound.emitter.Raw() == emitter; });
}

SoundResult SoundEngine::PostMidi(Id event, SceneObject* emitter, std::span<const MidiPost> posts) {
  if (const SoundResult result = CheckEvent(event); result != Success) return result;
  for (const MidiPost& post : posts)
    Record("midi {} {} {} to {} on {}", post.status, post.note, post.velocity, event, emitter);
  return Success;
}

SoundResult SoundEngine::StopMidi(Id event, SceneObject* emitter) {
  const SoundResult result = CheckEvent(event);
  if (result == Success) Record("stop midi of {} on {}", event, emitter);
  return result;
}

std::optional<SoundEngine::Playing> SoundEngine::Find(Id playing) {
  const auto sound = std::ranges::lower_bound(Get().sounds, playing, {}, &Sound::id);
  if (sound == Get().sounds.end() || sound->id != playing || sound->isOver) return {};
  return Playing{playing,      sound->eventId,  sound->position,
                 sound->loops, sound->isPaused, sound->afterFade == SoundAction::Stop};
}

SoundResult SoundEngine::SetSwitch(Id group, Id value, SceneObject* emitter) {
  // Switches and states are checked and recorded but not stored, as nothing here plays differently
  // because of them.
  const SoundResult result = Check(group && value && emitter);
  if (result == Success) Record("switch {} to {} on {}", group, value, emitter);
  return result;
}

SoundResult SoundEngine::SetState(Id group, Id state) {
  const SoundResult result = Check(group && state);
  if (result == Success) Record("state {} to {}", group, state);
  return result;
}

SoundResult SoundEngine::SetParameter(Id parameter, float value) {
  if (const SoundResult result = Check(parameter && std::isfinite(value)); result != Success) return result;
  Get().parameters[parameter] = value;
  Record("set {} to {}", parameter, value);
  return Success;
}

float SoundEngine::GetParameter(Id parameter) {
  // A parameter that neither a bank nor the game has set reads as 0. Unloading a bank leaves its
  // parameters in place.
  const auto found = Get().parameters.find(parameter);
  return found == Get().parameters.end() ? 0 : found->second;
}

SoundResult SoundEngine::SetPlace(SceneObject* emitter, const Vector3& position, const Vector3& forward,
                                  const Vector3& up) {
  const SoundResult result = Check(emitter);
  if (result == Success) Record("place {} at {} facing {} up {}", emitter, position, forward, up);
  return result;
}

SoundResult SoundEngine::SetSendVolume(SceneObject* emitter, SceneObject* listener, float volume) {
  const SoundResult result = Check(emitter);
  if (result == Success) Record("send {} to {} at {}", emitter, listener, volume);
  return result;
}

void SoundEngine::MuteMusic(bool isMuted) { Record(isMuted ? "mute music" : "unmute music"); }

// Takes the largest radius among the sounds of the emitter, paused ones included, and 0 if it has
// none.
float SoundEngine::GetRadius(const SceneObject& emitter) {
  float radius = 0;
  for (const Sound& sound : Get().sounds)
    if (!sound.isOver && sound.emitter.Raw() == &emitter) radius = std::max(radius, sound.event->radius);
  return radius;
}

}  // namespace Mordane::Engine
