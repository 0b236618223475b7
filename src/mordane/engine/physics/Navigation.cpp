#include "mordane/engine/physics/Navigation.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/physics/NavMesh.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

constexpr float MeshReach = 2;  // from this distance an agent still gets back onto a built mesh

struct NavigationWorld {
  static NavigationWorld& Get() {
    static NavigationWorld& world = []() -> NavigationWorld& {
      World::AddStep(World::Stage::PathAgents, [] { Get().Step(); });
      return *new NavigationWorld;  // never freed: agents may outlive other statics
    }();
    return world;
  }

  bool HasBuiltMesh() const {
    return std::ranges::any_of(meshes, [](const auto& mesh) { return !mesh->IsEmpty(); });
  }
  Vector3 OnGround(const Vector3& position) const { return ground ? ground(position) : position; }
  // The result has height 0.
  std::optional<Vector3> NearestOfOpenGround(const Vector3& position, float distance, int areaMask) const;
  void Step();
  static NavMeshData::Hole HoleOf(const PathObstacle& obstacle);

  std::vector<Navigation::Rectangle> rectangles;
  Vector3 (*ground)(const Vector3&) = nullptr;
  std::vector<Ref<NavMeshData>> meshes;
  std::vector<PathAgent*> agents;
  std::vector<PathObstacle*> obstacles;
};

static Vector3 Flat(const Vector3& position) { return {position.x, 0, position.z}; }

std::optional<Vector3> NavigationWorld::NearestOfOpenGround(const Vector3& position, float distance,
                                                            int areaMask) const {
  if (rectangles.empty()) return Flat(position);
  std::optional<Vector3> nearest;
  for (const Navigation::Rectangle& part : rectangles) {
    const Vector3 point{std::clamp(position.x, part.minimum.x, part.maximum.x), 0,
                        std::clamp(position.z, part.minimum.z, part.maximum.z)};
    const float away = Distance(Flat(position), point);
    if (!(areaMask & 1 << part.area) || away > distance) continue;
    distance = away;
    nearest = point;
  }
  return nearest;
}

NavMeshData::Hole NavigationWorld::HoleOf(const PathObstacle& obstacle) {
  const Vector3 scale = obstacle.GetSceneObject().GetWorldScale(), center = *obstacle.restPosition;
  const float halfHeight = std::abs(scale.y * (obstacle.isBox ? obstacle.size.y / 2 : 1));
  NavMeshData::Hole hole{{}, center.y + halfHeight};
  const auto add = [&](float x, float z) {
    hole.corners.push_back(center + Flat(obstacle.restRotation * Vector3{x * scale.x, 0, z * scale.z}) -
                           Up * halfHeight);
  };
  if (obstacle.isBox) {
    for (const Vector2 side : {Vector2{1, 1}, {1, -1}, {-1, -1}, {-1, 1}})
      add(side.x * obstacle.size.x / 2, side.y * obstacle.size.z / 2);
  } else {
    constexpr float corners = 12;
    for (float i = 0; i < corners; ++i)
      add(std::cos(2 * Pi * i / corners) * obstacle.radius, std::sin(2 * Pi * i / corners) * obstacle.radius);
  }
  return hole;
}

void NavigationWorld::Step() {
  if (!meshes.empty()) {
    std::vector<NavMeshData::Hole> holes;
    for (PathObstacle* obstacle : obstacles)
      if (obstacle->IsActiveAndEnabled() && obstacle->Rests() && obstacle->carves) holes.push_back(HoleOf(*obstacle));
    for (const Ref<NavMeshData>& mesh : meshes) Guard("navigation", [&] { mesh->Refresh(holes); });
  }
  for (PathAgent* agent : agents)
    if (agent->IsActiveAndEnabled()) agent->Walk();
}

void Navigation::LimitOpenGround(std::vector<Rectangle> rectangles) {
  NavigationWorld::Get().rectangles = std::move(rectangles);
}
void Navigation::SetGround(Vector3 (*onGround)(const Vector3&)) { NavigationWorld::Get().ground = onGround; }
void Navigation::AddData(NavMeshData& data) { NavigationWorld::Get().meshes.push_back(&data); }
void Navigation::RemoveData(NavMeshData& data) { std::erase(NavigationWorld::Get().meshes, &data); }

std::optional<Vector3> Navigation::Sample(const Vector3& position, float distance, int areaMask) {
  const NavigationWorld& world = NavigationWorld::Get();
  std::optional<Vector3> nearest;
  if (!world.HasBuiltMesh()) {
    nearest = world.NearestOfOpenGround(position, distance, areaMask);
    if (nearest) nearest = world.OnGround(*nearest);
    return nearest && Distance(position, *nearest) <= distance ? nearest : std::nullopt;
  }
  for (const Ref<NavMeshData>& mesh : world.meshes)
    if (const auto point = mesh->Sample(position, distance, areaMask)) {
      distance = Distance(position, *point);
      nearest = point;
    }
  return nearest;
}

std::vector<Vector3> Navigation::FindPath(const Vector3& from, const Vector3& to, int areaMask) {
  const NavigationWorld& world = NavigationWorld::Get();
  if (!world.HasBuiltMesh()) return {world.OnGround(Flat(to))};
  for (const Ref<NavMeshData>& mesh : world.meshes)
    if (std::vector<Vector3> corners = mesh->FindPath(from, to, MeshReach, areaMask); !corners.empty()) return corners;
  return {};
}

void PathAgent::OnEnable() { NavigationWorld::Get().agents.push_back(this); }
void PathAgent::OnDisable() {
  std::erase(NavigationWorld::Get().agents, this);
  ResetPath();
}

bool PathAgent::IsOnMesh() const {
  const NavigationWorld& world = NavigationWorld::Get();
  const Vector3 position = GetSceneObject().GetPosition();
  return (world.HasBuiltMesh() ? Navigation::Sample(position, MeshReach)
                               : world.NearestOfOpenGround(position, 0.1f, Navigation::AllAreas))
      .has_value();
}

void PathAgent::Warp(const Vector3& position) {
  GetSceneObject().SetPosition(position);
  ResetPath();
}

void PathAgent::Walk() {
  const float step = speed * Time::delta;
  if (!destination || halted || step <= 0) return;
  const Vector3 direction = NavigationWorld::Get().HasBuiltMesh() ? WalkOverMesh(step) : WalkOverGround(step);
  if (direction == Vector3{}) return;
  SceneObject& object = GetSceneObject();
  const float angle = Angle(object.GetForward(), direction), turn = angularSpeed * Time::delta;
  const Quaternion towards = Quaternion::LookRotation(direction);
  object.SetRotation(turn >= angle ? towards : Slerp(object.GetRotation(), towards, turn / angle));
}

Vector3 PathAgent::WalkOverGround(float step) {
  const NavigationWorld& world = NavigationWorld::Get();
  const Vector3 position = GetSceneObject().GetPosition(), from = Flat(position), to = Flat(*destination);
  if (const auto next = world.NearestOfOpenGround(MoveTowards(from, to, step), step, areaMask))
    GetSceneObject().SetPosition(world.OnGround({next->x, position.y, next->z}));
  if (Distance(from, to) <= step) ResetPath();
  return Normalized(to - from);
}

// Searches the path again in each frame, since the object may have been pushed and the mesh rebuilt.
Vector3 PathAgent::WalkOverMesh(float step) {
  Vector3 position = GetSceneObject().GetPosition(), from = position, direction;
  const std::vector<Vector3> corners = Navigation::FindPath(position, *destination, areaMask);
  if (corners.empty()) return {};
  for (const Vector3& corner : corners) {
    const Vector3 way = Flat(corner - position);
    const float length = Length(way);
    if (Normalized(way) != Vector3{}) direction = Normalized(way);
    from = position;
    position = length > step ? Lerp(position, corner, step / length) : corner;
    if ((step -= length) < 0) break;
  }
  if (step >= 0) ResetPath();
  // From the last corner over the surface, as feet would go: the nearest point of a dent's edge may lie behind the
  // walker.
  for (const Ref<NavMeshData>& mesh : NavigationWorld::Get().meshes)
    if (const auto moved = mesh->Slide(from, position, MeshReach, areaMask)) {
      GetSceneObject().SetPosition(*moved);
      break;
    }
  return direction;
}

void PathObstacle::OnEnable() { NavigationWorld::Get().obstacles.push_back(this); }
void PathObstacle::OnDisable() {
  std::erase(NavigationWorld::Get().obstacles, this);
  restPosition.reset();
}

bool PathObstacle::Rests() {
  const SceneObject& object = GetSceneObject();
  const bool hasTurned = isBox && Angle(object.GetForward(), restRotation * Forward) > 5;
  if (!restPosition || hasTurned || Distance(*restPosition, object.GetPosition()) > 0.1f) {
    wait = restPosition ? 0.5f : 0;
    restPosition = object.GetPosition();
    restRotation = object.GetRotation();
  } else {
    wait -= Time::delta;
  }
  return wait <= 0;
}

SCRIPT_CLASS(Navigation, COMPUTED("AllAreas", [] { return Navigation::AllAreas; }),
             FUNCTION("Sample",
                      [](Vector3 position, float distance, std::optional<int> areaMask) {
                        return Navigation::Sample(position, distance, areaMask.value_or(Navigation::AllAreas));
                      }),
             FUNCTION("FindPath", [](Vector3 from, Vector3 to, std::optional<int> areaMask) {
               return Navigation::FindPath(from, to, areaMask.value_or(Navigation::AllAreas));
             }))

SCRIPT_CLASS(PathAgent, FIELD(speed), FIELD(angularSpeed), FIELD(areaMask), FIELD(acceleration), FIELD(radius),
             FIELD(avoidancePriority), FIELD(obstacleAvoidanceType), FIELD(brakes), OPERATION(IsOnMesh),
             OPERATION(SetDestination), OPERATION(ResetPath), OPERATION(Halt), OPERATION(Go), OPERATION(Warp))

SCRIPT_CLASS(PathObstacle, FIELD(isBox), FIELD(size), FIELD(radius), FIELD(carves))

}  // namespace Mordane::Engine
