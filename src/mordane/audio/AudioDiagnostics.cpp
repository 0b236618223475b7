#include "mordane/audio/AudioDiagnostics.h"

#include <fmt/chrono.h>

#include "mordane/audio/KelvAudioManager.h"
#include "mordane/engine/Clock.h"

namespace Mordane {

void KelvAudioDebugger::Awake() {
  const auto collector = [&](std::vector<std::string>& list, size_t limit) {
    return [self = Ref(this), &list, limit](const std::string& text) {
      if (!self || text.empty()) return;
      list.push_back(fmt::format("{:%Y-%m-%d %H:%M:%S} {}", Clock::LocalTime(), text));
      while (list.size() > limit) list.erase(list.begin());
    };
  };
  KelvAudioManager::DebugEvent = collector(list_debugger_msg, DEBUGGER_EVENT_COUNT_LIMIT);
  KelvAudioManager::DebugGameSync = collector(list_debugger_gamesync, DEBUGGER_GAMESYNC_LIMIT);
  KelvAudioManager::DebugError = collector(list_debugger_error, DEBUGGER_ERROR_LIMIT);
}

void KelvAudioAttenuationSphereTool::Awake() {
  KelvAudioManager::RegisterAttenSphereObject = [self = Ref(this)](SceneObject* emitter) {
    if (self) self->Register(emitter);
  };
}

void KelvAudioAttenuationSphereTool::Register(SceneObject* emitter) {
  ForgetDestroyed();  // outside an editor, nothing calls OnDrawGizmos
  if (!emitter || emitter->IsDestroyed()) return;
  if (std::find(List_Emitter_Target.begin(), List_Emitter_Target.end(), emitter) == List_Emitter_Target.end())
    List_Emitter_Target.push_back(emitter);
}

void KelvAudioAttenuationSphereTool::ForgetDestroyed() {
  std::erase_if(List_Emitter_Target, [](const Ref<SceneObject>& emitter) { return !emitter; });
}

std::vector<KelvAudioAttenuationSphereTool::Sphere> KelvAudioAttenuationSphereTool::OnDrawGizmos() {
  if (!IsActiveAndEnabled()) return {};
  ForgetDestroyed();
  std::vector<Sphere> spheres;
  for (const Ref<SceneObject>& emitter : List_Emitter_Target)
    spheres.push_back({emitter->GetName(), emitter->GetPosition(), SoundEngine::GetRadius(*emitter)});
  return spheres;
}

}  // namespace Mordane
