#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/foundation/Modules.h"

// Components that watch the sound engine at work. If there are several of a kind, only the last one that woke is told.
namespace Mordane {

// Keeps the latest lines that KelvAudioManager reports, each with the local time in front.
class KelvAudioDebugger : public Component {
 public:
  static constexpr size_t DEBUGGER_EVENT_COUNT_LIMIT = 25, DEBUGGER_GAMESYNC_LIMIT = 11, DEBUGGER_ERROR_LIMIT = 11;

  std::vector<std::string> list_debugger_msg, list_debugger_error, list_debugger_gamesync;

  void Awake() override;
};
DESCRIBE(KelvAudioDebugger, list_debugger_msg, list_debugger_error, list_debugger_gamesync)

// Shows in an editor how far each emitter can be heard, once it has posted a sound while the tool is enabled.
class KelvAudioAttenuationSphereTool : public Component {
 public:
  static constexpr Color SPHERE_COLOR{0, 1, 0, 1};
  struct Sphere {
    std::string label;
    Vector3 center;
    float radius;
  };
  // Returns the spheres to draw, in the order of the emitters' first posts.
  std::vector<Sphere> OnDrawGizmos();

  void Awake() override;
  void OnEnable() override { List_Emitter_Target.clear(); }
  void OnDisable() override { List_Emitter_Target.clear(); }

 private:
  void Register(SceneObject* emitter);
  void ForgetDestroyed();

  std::vector<Ref<SceneObject>> List_Emitter_Target;
};
DESCRIBE(KelvAudioAttenuationSphereTool)

}  // namespace Mordane
