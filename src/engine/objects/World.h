#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/Ref.h"

namespace engine {

class Component;
class SceneObject;

// Steps the engine, one frame at a time. Order of a frame: input, fixed steps, path agents, components by update order
// (new ones start first), animators, routines, late updates, camera blend, rendering, end-of-frame routines, destroy
// callbacks, free.
class World {
 public:
  static void Step(float realSeconds);

  // Steps of services below the game that are no components (path agents, tweens, animators, rendering).
  // They stay for the whole process, in the order of their registration. Those of `Clear` belong to no frame: they run
  // when the world is cleared, after its last object has ended.
  enum class Stage { Input, FixedStep, PathAgents, Animators, CameraBlend, Render, Clear };
  static void AddStep(Stage stage, std::function<void()> step);

  // Ends every object, routine and tween, and sets the times back: for the host's end and between tests.
  static void Clear();
  static inline bool isEnding = false;  // while Clear runs: nothing new should be made

 private:
  friend class Component;
  friend class SceneObject;

  // The component starts before the next updates, or goes on if it did already.
  static void Enlist(Component& component);
  // A listed component no longer runs.
  static void NoteGap();
  // The destroy callbacks of an object, or of one component alone, run at the end of the frame.
  static void QueueEnd(SceneObject& object);
  static void QueueEnd(Component& component);

  static void RunStarts();
  template <class F>
  static void Walk(int list, F callback);
  static void Tidy();
  static void EndDestroyed();
};

// Update orders of the components that lead each frame; all others have 0.
namespace UpdateOrders {
constexpr int Characters = -40;
constexpr int StartObject = -30;
constexpr int StateDriver = -20;
constexpr int ScriptClient = -10;
}  // namespace UpdateOrders

}  // namespace engine
