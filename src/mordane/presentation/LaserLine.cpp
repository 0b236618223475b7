/*
 * Aims the laser of a timeline's first effect; each draw looks the effect up again by the
 * timeline's id, so no pointer to it is held between ticks.
 */
#include "mordane/presentation/LaserLine.h"

#include "mordane/presentation/TimelineManager.h"
#include "mordane/resources/EffectComponents.h"
#include "mordane/resources/Resource.h"

namespace Mordane {

bool LaserLine::Draw(const Vector3& start, const Vector3& end) {
  const Resource* effect = TimelineManager::GetTimelineEffect(timelineID, 0);
  const SceneObject* object = effect ? effect->GetResourceObject() : nullptr;
  LaserEffect* laser = object ? object->GetComponentInChildren<LaserEffect>() : nullptr;
  if (!laser) return false;
  // The flag is set only once a laser is found, so failed draws before that do not use up
  // Initialize.
  if (!std::exchange(isInitialized, true)) laser->Initialize(start, end);
  laser->StartPoint = start;
  laser->EndPoint = end;
  return true;
}

}  // namespace Mordane
