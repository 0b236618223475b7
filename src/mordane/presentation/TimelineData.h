#pragma once
#include <vector>

#include "mordane/engine/Callable.h"
#include "mordane/foundation/Modules.h"

namespace Mordane::Engine {
class SceneObject;
}

namespace Mordane {
class Character;
class Fighter;
}  // namespace Mordane

namespace Mordane::Timeline {

// The characters, objects and places of one play of a timeline. Make one with Create, pass it to
// TimelineManager::PlayTimeline, and do not use it afterwards: it is used again for other plays. In plays that the
// fight starts, the first character and place are the caster's, and the second the target's.
class TimelineData : public Counted {
 public:
  enum class EventType { ComboStart, ComboEnd, Hud, SkillTimelineEvent, SkillEvent, Count };
  using EventHandler = Callable<void(int)>;
  using FinishedCallback = Callable<void()>;

  // In plays that the fight starts, 0 is the caster and 1 the target, also for positions.
  std::vector<int> characterIDs;
  std::vector<Ref<SceneObject>> sceneObjects;
  std::vector<Vector3> positions;
  Vector3 direction;
  Vector3 EffectScale{1, 1, 1};       // size of the effects whose point in the timeline asks for it
  int IntParam = 0;                   // passed on to points of the timeline that ask for it
  float FloatParam = 0;               // passed on to points of the timeline that ask for it
  std::string StringParam;            // passed on to points of the timeline that ask for it
  FinishedCallback finishedCallback;  // runs once, when the timeline ends
  EventHandler eventHandlers[static_cast<size_t>(EventType::Count)];

  // Sets the group of effects that the play shows. The fight passes the element of the skill: 0 and 1 both select the
  // first.
  void SetEffectGroupIndex(int group);
  int GetEffectGroupIndex() const { return effectGroupIndex; }  // the group of effects that the play shows, from 0
  // Returns the group to play: the first one unless the caller of this play chose another.
  int GetPlayedEffectGroup() const { return choosesEffectGroup ? effectGroupIndex : 0; }

  void AddCharacter(const Fighter& fighter);
  Character* GetCharacter(int index) const;  // null past the end, and if it no longer exists
  void AddSceneObject(SceneObject& object);
  SceneObject* GetSceneObject(int index) const;
  void AddPosition(const Vector3& position) { positions.push_back(position); }
  Vector3 GetPosition(int index) const { return ElementAt(positions, index); }  // from 0; (0, 0, 0) past the end
  // Calls the handler at points of the timeline. `type` is 0 at the start of a combo, 1 at its end, 2 at a hit frame, 3
  // at a SkillTimelineEventType and 4 at a key; for the last two, the handler gets their number. Throws if the type has
  // a handler already.
  void AddEventHandler(EventType type, EventHandler handler);
  void RaiseEvent(EventType type, int argument);
  std::map<int, bool> GetEventHandlers() const;  // true for each type that has a handler

  static TimelineData& Create();
  static TimelineData& Create(const Fighter& fighter, FinishedCallback onFinished = {});
  static TimelineData& Create(const Fighter& character1, const Fighter& character2, FinishedCallback onFinished = {});
  static TimelineData& Create(const std::vector<Fighter*>& characters, FinishedCallback onFinished);
  static TimelineData& Create(const Vector3& position, const Vector3& forward);
  static TimelineData& Create(int casterGID, const Vector3& castPosition, const Vector3& castForward);
  static TimelineData& Create(int casterGID, const Vector3& castPosition, const Vector3& castForward,
                              const Vector3& targetPosition, int targetGID, const Vector3& scale = {1, 1, 1});
  static void Destroy(TimelineData& data);  // back to the pool, which keeps 30

  // Turns a function of the scripts into a Callable. The record keeps the function alive.
  template <class... Args>
  Callable<void(Args...)> Keep(std::function<void(Args...)> function);

  static constexpr int PoolSize = 30;

 private:
  friend class TimelineManager;
  void ForgetPlay();

  int effectGroupIndex = 0;
  bool choosesEffectGroup = false;
  bool isOwned = false;  // owned by a timeline or by the pool
  std::vector<Ref<Counted>> scriptCallbacks;
};
DESCRIBE_CLASS(TimelineData)

}  // namespace Mordane::Timeline

namespace Mordane {
using Timeline::TimelineData;
}
