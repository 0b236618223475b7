#pragma once
#include <functional>

namespace Mordane::Engine {

class Component;
class SceneObject;

// Steps the engine, one frame at a time. Order of a frame: input, fixed steps, path agents, components by update order
// (new ones start first), animators, routines, late updates, camera blend, rendering, end-of-frame routines, destroy
// callbacks, free.
class World {
 public:
  static void Step(float realSeconds);

  // Services of the engine that are not components (path agents, tweens, animators, rendering) add steps to the frame.
  // A step stays for the whole process; steps of one stage run in the order in which they were added. Those of `Clear`
  // belong to no frame: they run when the world is cleared, after its last object has ended.
  enum class Stage { Input, FixedStep, PathAgents, Animators, CameraBlend, Render, Clear };
  static void AddStep(Stage stage, std::function<void()> step);

  // Ends every object, routine and tween, and resets the times. For the end of the host and between tests.
  static void Clear();
  static inline bool isEnding = false;  // while Clear runs: nothing new should be made

 private:
  friend class Component;
  friend class SceneObject;

  // Starts the component before the next updates, or resumes it if it has started already.
  static void Enlist(Component& component);
  // Notes that a listed component no longer runs.
  static void NoteGap();
  // Queues the destroy callbacks of an object, or of a single component, for the end of the frame.
  static void QueueEnd(SceneObject& object);
  static void QueueEnd(Component& component);

  static void RunStarts();
  template <class F>
  static void Walk(int list, F callback);
  static void Tidy();
  static void EndDestroyed();
};

// Update orders of the components that run first in each frame; all others have 0.
namespace UpdateOrders {
constexpr int Characters = -40;
constexpr int StartObject = -30;
constexpr int StateDriver = -20;
constexpr int ScriptClient = -10;
}  // namespace UpdateOrders

}  // namespace Mordane::Engine
