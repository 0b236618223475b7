/*
 * Answers whether points and lines on the ground meet pits or obstacles. The shapes live in one
 * shared state, in a map for each kind, and get their ids from one counter. The line queries try
 * the shapes one by one, and rectangles are tested edge by edge with LineSegmentsIntersect. Only
 * the borders count for lines, so a line wholly inside a shape meets nothing.
 */
#include "mordane/presentation/scene/SceneTerrain.h"

#include <array>

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

namespace {

// A rectangle as four corners in world space. They must stay in order around the border, since
// neighbors in the array form the edges.
struct Polygon {
  Polygon(const Vector3& point, const Quaternion& rotation, const Vector3& size) {
    const float x = size.x / 2, z = size.z / 2;
    corners = {{{x, 0, z}, {x, 0, -z}, {-x, 0, -z}, {-x, 0, z}}};
    for (Vector3& corner : corners) corner = point + rotation * corner;
  }

  // Starting with the last corner as `before` includes the edge that closes the ring.
  int CountEdges(auto counts) const {
    int count = 0;
    for (size_t i = 0, before = corners.size() - 1; i < corners.size(); before = i++)
      count += counts(corners[i], corners[before]);
    return count;
  }
  // Counts the edges that a ray from the point towards smaller x crosses; an odd count means
  // inside. For corners at -1 and 1, the point (0, 0) crosses one edge and (2, 0) crosses two. The
  // first condition also rules out edges with equal z, which would divide by zero.
  bool Contains(const Vector3& point) const {
    return CountEdges([&](const Vector3& a, const Vector3& b) {
             return (a.z < point.z) != (b.z < point.z) && point.x > a.x + (point.z - a.z) / (b.z - a.z) * (b.x - a.x);
           }) % 2 ==
           1;
  }
  bool Intersect(const Vector3& point1, const Vector3& point2) const {
    return CountEdges([&](const Vector3& a, const Vector3& b) {
             return SceneTerrain::LineSegmentsIntersect(point1, point2, a, b);
           }) > 0;
  }

  std::array<Vector3, 4> corners;
};

struct Circle {
  // Solves t * t + 2 * b * t + c = 0 for the distance t at which the line enters the circle. With
  // radius 1 around the origin, a line from x = -3 to x = 0 has b = -3 and c = 8, so it enters at
  // 2, within its length of 3. A start inside gives a negative entry and so false.
  bool Intersect(const Vector3& point1, const Vector3& point2) const {
    const Vector3 way{point2.x - point1.x, 0, point2.z - point1.z},
        fromCenter{point1.x - center.x, 0, point1.z - center.z};
    const float b = Dot(fromCenter, Normalized(way)), c = SquaredLength(fromCenter) - radius * radius;
    if ((b > 0 && c > 0) || b * b - c < 0) return false;
    const float entry = -b - std::sqrt(b * b - c);
    return entry >= 0 && entry <= Length(way);
  }

  Vector3 center;
  float radius;
};

struct Shapes {
  template <class Shape>
  int Add(std::map<int, Shape>& to, const Shape& shape) {
    // The counter is shared by all three maps, so an id names one shape at most. That lets
    // RemoveObstacle erase it from both obstacle maps without knowing the kind.
    to.emplace(guid, shape);
    return guid++;
  }

  int guid = 0;
  std::map<int, Polygon> recessedPolygons, obstaclePolygons;
  std::map<int, Circle> obstacleCircles;
};
Shapes& All() { return Corvane::KeptState<Shapes>(); }

bool MeetsAny(const auto& shapes, const Vector3& point1, const Vector3& point2) {
  return std::ranges::any_of(shapes, [&](const auto& entry) { return entry.second.Intersect(point1, point2); });
}

}  // namespace

// The counter is kept, so an id from before cannot remove a shape that is added later.
void SceneTerrain::Clear() { All() = {All().guid, {}, {}, {}}; }

int SceneTerrain::AddRecessedRectangle(const Vector3& point, const Quaternion& rotation, const Vector3& size) {
  return All().Add(All().recessedPolygons, {point, rotation, size});
}
void SceneTerrain::RemoveRecessedPolygon(int guid) { All().recessedPolygons.erase(guid); }
bool SceneTerrain::IsOnRecessedArea(const Vector3& point) {
  return std::ranges::any_of(All().recessedPolygons, [&](const auto& entry) { return entry.second.Contains(point); });
}
bool SceneTerrain::IntersectRecessedAreaLine(const Vector3& point1, const Vector3& point2) {
  return MeetsAny(All().recessedPolygons, point1, point2);
}

int SceneTerrain::AddObstacleCircle(const Vector3& center, float radius) {
  return All().Add(All().obstacleCircles, {center, radius});
}
int SceneTerrain::AddObstacleRectangle(const Vector3& point, const Quaternion& rotation, const Vector3& size) {
  return All().Add(All().obstaclePolygons, {point, rotation, size});
}
void SceneTerrain::RemoveObstacle(int guid) {
  All().obstacleCircles.erase(guid);
  All().obstaclePolygons.erase(guid);
}
bool SceneTerrain::IntersectObstacleLine(const Vector3& point1, const Vector3& point2) {
  return MeetsAny(All().obstacleCircles, point1, point2) || MeetsAny(All().obstaclePolygons, point1, point2);
}

// The lines cross if the ends of each lie on different sides of the other. A product of zero means
// that an end lies on the other line, which counts as touching. Lines along the same straight line
// give only zeros, so the overlap test is needed: x from 0 to 1 and from 2 to 3 do not meet.
bool SceneTerrain::LineSegmentsIntersect(const Vector3& point11, const Vector3& point12, const Vector3& point21,
                                         const Vector3& point22) {
  const auto overlap = [&](float Vector3::* axis) {
    return std::max(point11.*axis, point12.*axis) >= std::min(point21.*axis, point22.*axis) &&
           std::max(point21.*axis, point22.*axis) >= std::min(point11.*axis, point12.*axis);
  };
  const auto areOnOneSide = [](const Vector3& a, const Vector3& b, const Vector3& start, const Vector3& end) {
    return Cross(a - end, start - end).y * Cross(b - end, start - end).y > 0;
  };
  return overlap(&Vector3::x) && overlap(&Vector3::z) && !areOnOneSide(point21, point22, point11, point12) &&
         !areOnOneSide(point11, point12, point21, point22);
}

// Takes away the part of the way that runs along the line and measures the rest. For a line from
// the origin to (4, 0, 0), the point (6, 3, 0) is 3 away, although it lies past the end.
float SceneTerrain::DistancePointLine(const Vector3& point, const Vector3& start, const Vector3& end) {
  const Vector3 direction = Normalized(end - start), fromStart = point - start;
  return Length(fromStart - direction * Dot(fromStart, direction));
}

SCRIPT_CLASS(SceneTerrain, OPERATION(Clear), OPERATION(AddRecessedRectangle), OPERATION(RemoveRecessedPolygon),
             OPERATION(IsOnRecessedArea), OPERATION(AddObstacleCircle), OPERATION(AddObstacleRectangle),
             OPERATION(RemoveObstacle), OPERATION(IntersectObstacleLine), OPERATION(IntersectRecessedAreaLine),
             OPERATION(LineSegmentsIntersect), OPERATION(DistancePointLine))

}  // namespace Mordane
