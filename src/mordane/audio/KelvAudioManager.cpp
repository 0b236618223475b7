#include "mordane/audio/KelvAudioManager.h"

#include "mordane/engine/Log.h"

namespace Mordane {

namespace {

using Audio = KelvAudioManager;
using Object = ProfilerObjectType;
constexpr SoundResult Success = SoundResult::Success;

void Report(Object object, AudioAction action, std::string_view name, std::string_view where,
            std::string_view message) {
  LogError(fmt::format("KelvAudioManager:Error_{}_{}\tName: {}\tGameObject: {}\tMessage: {}",
                       TypeOf<Object>().enumerators[static_cast<size_t>(object)].name,
                       TypeOf<AudioAction>().enumerators[static_cast<size_t>(action)].name, name, where, message));
}

void ReportBank(AudioAction action, std::string_view name, std::string_view message) {
  Report(Object::Soundbank, action, name, "Soundbank", message);
}

template <class... Pieces>
void Hook(const Audio::TextHook& hook, fmt::format_string<Pieces...> format, Pieces&&... pieces) {
  if (hook) hook(fmt::format(format, std::forward<Pieces>(pieces)...));
}

std::string_view NameOf(const SceneObject* emitter) { return emitter ? std::string_view(emitter->GetName()) : ""; }
uintptr_t AddressOf(const void* image) { return reinterpret_cast<uintptr_t>(image); }

SoundResult NoteNamelessLoad(SoundResult result, uint32_t bankID, std::string_view reportedAs) {
  if (result == Success) {
    Audio::NoteBankLoad(bankID, result);
  } else {
    ReportBank(AudioAction::Load, reportedAs, NameOf(result));
    Hook(Audio::DebugError, "Failed to Load Bank: Result: {}", NameOf(result));
  }
  return result;
}

// `overload` is the number by which the error log names the overload of PostEvent.
uint32_t Post(int overload, const SoundKey& event, SceneObject* emitter, uint32_t flags,
              SoundEngine::NoticeCallback onNotice) {
  const uint32_t playingID = SoundEngine::Post(event.id, emitter, flags, std::move(onNotice));
  if (playingID == Audio::INVALID_UNIQUE_PLAYING_ID) {
    Report(Object::Audio, AudioAction::Post, event.ToString("ID:"), NameOf(emitter),
           fmt::format("From Post Interface {:02}：Event not found", overload));
    Hook(Audio::DebugError, "Not found {}: {} : {}", event.name ? "event" : "eventId", event.ToString(),
         NameOf(emitter));
    return playingID;
  }
  if (Audio::RegisterAttenSphereObject) Audio::RegisterAttenSphereObject(emitter);
  if (Audio::DebugEvent) Hook(Audio::DebugEvent, "{} : {}", event.ToString(), NameOf(emitter));
  return playingID;
}

}  // namespace

std::string SoundKey::ToString(std::string_view beforeId) const {
  return name ? std::string(*name) : fmt::format("{}{}", beforeId, id);
}

SoundResult Audio::LoadBank(SoundKey bank, std::function<void()> onDone) {
  SoundEngine::BankCallback handler;
  if (onDone) handler = [onDone = std::move(onDone)](uint32_t, SoundResult) { onDone(); };
  const SoundResult result = SoundEngine::LoadBank(bank.id, std::move(handler));
  if (!bank.name) return NoteNamelessLoad(result, bank.id, bank.ToString("Bank ID:"));
  if (result == Success) {
    Hook(DebugEvent, "Success to Load Bank: {} , Bank Id: {}", *bank.name, bank.id);
  } else {
    ReportBank(AudioAction::Load, *bank.name, NameOf(result));
    Hook(DebugError, "Failed to Load Bank: {} , Result: {}", *bank.name, NameOf(result));
  }
  return result;
}

SoundResult Audio::LoadBank(const void* image, uint32_t size, uint32_t& bankID) {
  const SoundResult result = SoundEngine::LoadBank({static_cast<const char*>(image), size}, bankID);
  return NoteNamelessLoad(result, bankID, fmt::format("Bank Ptr:{}", AddressOf(image)));
}

void Audio::LoadBankAsync(std::string_view bankName, const void* owner, SoundEngine::BankCallback onDone) {
  SoundEngine::HoldBankAsync(SoundEngine::IdOf(bankName), owner, std::move(onDone));
}

void Audio::UnLoadBank(std::string_view bankName) { SoundEngine::UnloadBank(SoundEngine::IdOf(bankName)); }

SoundResult Audio::UnLoadBank(SoundKey bank, const void* image) {
  const SoundResult result = SoundEngine::UnloadBank(bank.id);
  if (result != Success)
    ReportBank(AudioAction::Unload, bank.ToString("Bank ID:"),
               fmt::format("{} Bank Ptr:{}", NameOf(result), AddressOf(image)));
  return result;
}

uint32_t Audio::PostEvent(SoundKey event, SceneObject* emitter) {
  return Post(event.name ? 1 : 4, event, emitter, 0, {});
}

uint32_t Audio::PostEvent(SoundKey event, SceneObject* emitter, uint32_t flags, SoundEngine::NoticeCallback onNotice) {
  return Post(event.name ? 2 : 5, event, emitter, flags, std::move(onNotice));
}

uint32_t Audio::PostEvent(std::string_view eventName, SceneObject* emitter, uint32_t flags, EndCallback onEnded) {
  return Post(3, eventName, emitter, flags, [onEnded = std::move(onEnded)](const SoundNotice& notice) {
    if (notice.kind != SoundNotice::EndOfEvent || !onEnded) return;
    const auto ended = New<KelvEndOfEventData>();
    ended->EventId = notice.eventId;
    ended->PlayingId = notice.playingId;
    ended->GameObjectId = notice.emitterId;
    onEnded(*ended);
  });
}

SoundResult Audio::SetSwitch(SoundKey group, SoundKey value, SceneObject* emitter) {
  const SoundResult result = SoundEngine::SetSwitch(group.id, value.id, emitter);
  if (result == Success) {
    Hook(DebugGameSync, "{} Set Switcher{}: {} to: {}", NameOf(emitter), group.name ? "" : " Id", group.ToString(),
         value.ToString());
  } else {
    Report(Object::Switch, AudioAction::SetValue, group.ToString("ID:"), NameOf(emitter), NameOf(result));
    Hook(DebugError, "Failed to Set Switcher: {} , Result: {}", group.ToString(), NameOf(result));
  }
  return result;
}

SoundResult Audio::SetState(SoundKey group, SoundKey state) {
  const SoundResult result = SoundEngine::SetState(group.id, state.id);
  if (result == Success) {
    Hook(DebugGameSync, "Set State: {} to: {}", group.ToString(), state.ToString());
  } else {
    Report(Object::State, AudioAction::SetValue, group.ToString("ID:"), "Global", NameOf(result));
    Hook(DebugError, "Failed to Set State{}: {} , Result: {}", group.name ? "" : " Id", group.ToString(),
         NameOf(result));
  }
  return result;
}

SoundResult Audio::SetRTPCValue(std::string_view parameter, float value) {
  const SoundResult result = SoundEngine::SetParameter(SoundEngine::IdOf(parameter), value);
  if (result != Success) Report(Object::State, AudioAction::SetValue, parameter, "Global", NameOf(result));
  return result;
}

uint32_t Audio::GetEventIDFromPlayingID(uint32_t playingID) {
  if (const auto playing = SoundEngine::Find(playingID)) return playing->event;
  Report(Object::Audio, AudioAction::GetValue, "EventID:0", "PlayingID",
         fmt::format("Failed: from playingID:{}", playingID));
  return 0;
}

uint32_t Audio::GetIDFromObjectString(std::string_view name) {
  const uint32_t id = SoundEngine::IdOf(name);
  if (id == 0)
    Report(Object::Audio, AudioAction::GetValue, "PlayingID:0", fmt::format("Failed: from name:{}", name), "");
  return id;
}

SoundResult Audio::GetSourcePlayPosition(uint32_t playingID, int& milliseconds) {
  const auto playing = SoundEngine::Find(playingID);
  milliseconds = playing ? static_cast<int>(std::lround(playing->position * 1000)) : 0;
  return playing ? Success : SoundResult::IdNotFound;
}

void Audio::NoteBankLoad(uint32_t bankID, SoundResult result) {
  NoteBankLoad(bankID, result == Success ? std::nullopt : std::optional<std::string_view>(NameOf(result)));
}

void Audio::NoteBankLoad(uint32_t bankID, std::optional<std::string_view> failure) {
  if (!failure) return Hook(DebugEvent, "Success to Load Bank: Bank Id: {}", bankID);
  ReportBank(AudioAction::Load, fmt::format("Bank ID: {}", bankID), *failure);
  Hook(DebugError, "Failed to Load Bank: Bank Id: {} , Result: {}", bankID, *failure);
}

void Audio::NoteBankUnload(uint32_t bankID, std::optional<std::string_view> failure) {
  if (!failure) return Hook(DebugEvent, "Success to Unload Bank: Bank Id: {}", bankID);
  ReportBank(AudioAction::Unload, fmt::format("Bank Id: {}", bankID), *failure);
  Hook(DebugError, "Failed to Unload Bank: Bank Id: {} , Result: {}", bankID, *failure);
}

}  // namespace Mordane
