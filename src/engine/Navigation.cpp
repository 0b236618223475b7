/*
 * Moves path agents over flat ground made of rectangles. Agents enter a shared list when enabled
 * and leave it when disabled; a world step walks those that are active, once per PathAgents stage.
 * Walk aims one step towards the destination and lets Navigation::Sample pull that point back onto
 * the permitted areas. Heights are left out of the reckoning, and each object keeps its own.
 */
#include "engine/Navigation.h"

#include "engine/ScriptClass.h"
#include "engine/Time.h"
#include "engine/World.h"

namespace engine {

static std::vector<Navigation::Rectangle> mesh;

void Navigation::SetMesh(std::vector<Rectangle> rectangles) { mesh = std::move(rectangles); }

// Clamps the position into each permitted rectangle and keeps the closest result. `distance`
// shrinks with each hit: for x from 0 to 10, a position at x = 12 and a distance of 3, the point
// at x = 10 is taken and later ones must lie within 2. Height counts in the distance, so callers
// on the ground pass y = 0.
std::optional<Vector3> Navigation::Sample(const Vector3& position, float distance, int areaMask) {
  std::optional<Vector3> nearest;
  const auto offer = [&](const Vector3& point) {
    const float away = Distance(position, point);
    if (away > distance) return;
    distance = away;
    nearest = point;
  };
  if (mesh.empty()) offer({position.x, 0, position.z});
  for (const Rectangle& part : mesh)
    if (areaMask & (1 << part.area))
      offer({std::clamp(position.x, part.minimum.x, part.maximum.x), 0,
             std::clamp(position.z, part.minimum.z, part.maximum.z)});
  return nearest;
}

// The first call also adds the walking step to the world, so a program without agents never has
// it.
std::vector<PathAgent*>& PathAgent::Enabled() {
  static auto& agents = []() -> auto& {
    World::AddStep(World::Stage::PathAgents, [] {
      for (PathAgent* agent : Enabled())
        if (agent->IsActiveAndEnabled()) agent->Walk();
    });
    return *new std::vector<PathAgent*>;  // never freed: agents may end after the other statics
  }();
  return agents;
}

void PathAgent::OnEnable() { Enabled().push_back(this); }
void PathAgent::OnDisable() {
  std::erase(Enabled(), this);
  ResetPath();
}

bool PathAgent::IsOnMesh() const {
  const Vector3 position = GetSceneObject().GetPosition();
  return Navigation::Sample({position.x, 0, position.z}, 0.1f).has_value();
}

void PathAgent::Warp(const Vector3& position) {
  GetSceneObject().SetPosition(position);
  ResetPath();
}

void PathAgent::Walk() {
  const float step = speed * Time::delta;
  // Halting keeps the destination, so Go resumes the same walk. A frame of no length moves and
  // turns nothing.
  if (!destination || halted || step <= 0) return;
  SceneObject& object = GetSceneObject();
  const Vector3 position = object.GetPosition(), from{position.x, 0, position.z}, to{destination->x, 0, destination->z};
  // The search reaches one step around the aimed point, which lets an agent slide along a rim. If
  // nothing permitted is that near, it stays in place but still turns.
  if (const auto next = Navigation::Sample(MoveTowards(from, to, step), step, areaMask))
    object.SetPosition({next->x, position.y, next->z});
  // Measured from where the frame began: at speed 3.5 and a delta of 0.1 the step is 0.35, so a
  // target 0.3 away is forgotten now. `to` is a copy, so the turn below can still use it.
  if (Distance(from, to) <= step) ResetPath();

  const Vector3 direction = Normalized(to - from);
  // Standing on the target gives no direction to look in.
  if (direction == Vector3{}) return;
  const float angle = Angle(object.GetForward(), direction), turn = angularSpeed * Time::delta;
  const Quaternion towards = Quaternion::LookRotation(direction);
  // With 120 degrees per second and a delta of 0.1 the turn is 12; for an angle of 48 that is a
  // quarter of the way. An angle of 0 takes the first branch, so nothing is divided by it.
  object.SetRotation(turn >= angle ? towards : Slerp(object.GetRotation(), towards, turn / angle));
}

SCRIPT_CLASS(PathAgent, FIELD(speed), FIELD(angularSpeed), FIELD(areaMask), FIELD(acceleration), FIELD(radius),
             FIELD(avoidancePriority), FIELD(brakes), OPERATION(IsOnMesh), OPERATION(SetDestination),
             OPERATION(ResetPath), OPERATION(Halt), OPERATION(Go), OPERATION(Warp))

SCRIPT_CLASS(PathObstacle, FIELD(isBox), FIELD(size), FIELD(radius), FIELD(carves))

}  // namespace engine
