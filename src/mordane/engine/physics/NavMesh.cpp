#include "mordane/engine/physics/NavMesh.h"

#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourNavMeshQuery.h>
#include <recastnavigation/Recast.h>

namespace Mordane::Engine {

// The triangles of all sources, in world space.
struct NavGeometry {
  void Add(const NavMeshSource& source);

  std::vector<Vector3> points;
  std::vector<int> triangles;
  std::vector<unsigned char> areas;  // of each triangle, counted from 1: Recast takes 0 for a wall
  Bounds box;
};

// The polygons that Detour searches.
struct NavPolygons {
  struct Spot {
    dtPolyRef polygon = 0;
    Vector3 point;
  };
  void Allow(int areaMask);
  std::optional<Spot> FindNearest(const Vector3& position, float distance) const;

  dtNavMesh mesh;
  dtNavMeshQuery query;
  dtQueryFilter filter;
  std::optional<int> allowedAreas;
};

namespace {

constexpr float AgentRadius = 0.5f, AgentHeight = 2, AgentClimb = 0.4f, SteepestSlope = 45, SmallestPatch = 8;
constexpr float FinestCell = AgentRadius / 3, FinestCellHeight = 0.05f;
constexpr float MostCellsOnASide = 2048;  // a wider mesh gets coarser, not slower
constexpr int CornersOfAPolygon = 6, LongestPath = 512;

void Check(bool hasWorked) {
  if (!hasWorked) throw std::runtime_error("the navigation mesh is too intricate to be built");
}

template <class T>
auto Owned(T* made, void (*free)(T*)) {
  Check(made);
  return std::unique_ptr<T, void (*)(T*)>(made, free);
}

rcConfig MakeConfig(const NavGeometry& geometry) {
  const Bounds all = Bounds::Around(geometry.points);
  const Vector3 low = all.Minimum(), high = all.Maximum(), boxLow = geometry.box.Minimum(),
                boxHigh = geometry.box.Maximum();
  rcConfig config{};
  rcVcopy(config.bmin, &low.x);
  rcVmax(config.bmin, &boxLow.x);
  rcVcopy(config.bmax, &high.x);
  rcVmin(config.bmax, &boxHigh.x);
  Vector3 size;
  rcVsub(&size.x, config.bmax, config.bmin);
  if (!(size.x > 0 && size.y >= 0 && size.z > 0 && std::isfinite(size.x + size.y + size.z))) return {};

  config.cs = std::max(FinestCell, std::max(size.x, size.z) / MostCellsOnASide);
  config.ch = std::max(FinestCellHeight, size.y / MostCellsOnASide);
  config.bmin[1] -= config.ch * 0.999f;  // heights are rounded up to whole cells; this keeps the lowest floor in place
  config.bmax[1] += config.ch;
  rcCalcGridSize(config.bmin, config.bmax, config.cs, &config.width, &config.height);
  const auto cells = [](float length, float cell) { return static_cast<int>(std::ceil(length / cell - 0.01f)); };
  config.walkableHeight = cells(AgentHeight, config.ch);
  config.walkableClimb = cells(AgentClimb, config.ch);
  config.walkableRadius = cells(AgentRadius, config.cs);
  config.minRegionArea = cells(SmallestPatch, config.cs * config.cs);
  config.mergeRegionArea = 400;
  config.maxEdgeLen = cells(24, config.cs);
  config.maxSimplificationError = 1.3f;
  config.detailSampleDist = config.cs * 6;
  config.detailSampleMaxError = config.ch * 2;
  return config;
}

// Fills `floors` with the cells on which a walker can stand.
void FindFloors(rcContext& context, const rcConfig& config, const NavGeometry& geometry,
                const std::vector<NavMeshData::Hole>& holes, rcCompactHeightfield& floors) {
  const auto solid = Owned(rcAllocHeightfield(), rcFreeHeightField);
  Check(rcCreateHeightfield(&context, *solid, config.width, config.height, config.bmin, config.bmax, config.cs,
                            config.ch));
  const float* const points = &geometry.points[0].x;
  const int pointCount = static_cast<int>(geometry.points.size()), count = static_cast<int>(geometry.areas.size());
  std::vector<unsigned char> areas = geometry.areas;
  rcClearUnwalkableTriangles(&context, SteepestSlope, points, pointCount, geometry.triangles.data(), count,
                             areas.data());
  Check(rcRasterizeTriangles(&context, points, pointCount, geometry.triangles.data(), areas.data(), count, *solid,
                             config.walkableClimb));
  rcFilterLowHangingWalkableObstacles(&context, config.walkableClimb, *solid);
  rcFilterLedgeSpans(&context, config.walkableHeight, config.walkableClimb, *solid);
  rcFilterWalkableLowHeightSpans(&context, config.walkableHeight, *solid);
  Check(rcBuildCompactHeightfield(&context, config.walkableHeight, config.walkableClimb, *solid, floors));
  for (const auto& [corners, top] : holes)
    rcMarkConvexPolyArea(&context, &corners[0].x, static_cast<int>(corners.size()), corners[0].y - AgentHeight,
                         top + AgentClimb, RC_NULL_AREA, floors);
  Check(rcErodeWalkableArea(&context, config.walkableRadius, floors));
}

std::unique_ptr<NavPolygons> ForDetour(const rcConfig& config, rcPolyMesh& outline, rcPolyMeshDetail& heights) {
  // Recast lays the surface one cell too high.
  for (int i = 0; i < heights.nverts; ++i) heights.verts[i * 3 + 1] -= config.ch;
  dtNavMeshCreateParams params{};
  params.verts = outline.verts;
  params.vertCount = outline.nverts;
  params.polys = outline.polys;
  params.polyAreas = outline.areas;
  params.polyFlags = outline.flags;
  params.polyCount = outline.npolys;
  params.nvp = outline.nvp;
  params.detailMeshes = heights.meshes;
  params.detailVerts = heights.verts;
  params.detailVertsCount = heights.nverts;
  params.detailTris = heights.tris;
  params.detailTriCount = heights.ntris;
  params.walkableHeight = AgentHeight;
  params.walkableRadius = AgentRadius;
  params.walkableClimb = AgentClimb;
  rcVcopy(params.bmin, outline.bmin);
  rcVcopy(params.bmax, outline.bmax);
  params.cs = config.cs;
  params.ch = config.ch;
  params.buildBvTree = true;
  unsigned char* bytes = nullptr;
  int size = 0;
  Check(dtCreateNavMeshData(&params, &bytes, &size));
  auto polygons = std::make_unique<NavPolygons>();
  Check(dtStatusSucceed(polygons->mesh.init(bytes, size, DT_TILE_FREE_DATA)));
  Check(dtStatusSucceed(polygons->query.init(&polygons->mesh, 4 * LongestPath)));
  return polygons;
}

// Null if nothing is walkable.
std::unique_ptr<NavPolygons> MakePolygons(const NavGeometry& geometry, const std::vector<NavMeshData::Hole>& holes) {
  const rcConfig config = MakeConfig(geometry);
  if (geometry.areas.empty() || config.width < 1 || config.height < 1) return nullptr;
  rcContext context(false);
  const auto floors = Owned(rcAllocCompactHeightfield(), rcFreeCompactHeightfield);
  FindFloors(context, config, geometry, holes, *floors);
  Check(rcBuildDistanceField(&context, *floors));
  Check(rcBuildRegions(&context, *floors, 0, config.minRegionArea, config.mergeRegionArea));
  const auto contours = Owned(rcAllocContourSet(), rcFreeContourSet);
  Check(rcBuildContours(&context, *floors, config.maxSimplificationError, config.maxEdgeLen, *contours));
  if (contours->nconts == 0) return nullptr;
  const auto outline = Owned(rcAllocPolyMesh(), rcFreePolyMesh);
  Check(rcBuildPolyMesh(&context, *contours, CornersOfAPolygon, *outline));
  if (outline->npolys == 0) return nullptr;
  const auto heights = Owned(rcAllocPolyMeshDetail(), rcFreePolyMeshDetail);
  Check(rcBuildPolyMeshDetail(&context, *outline, *floors, config.detailSampleDist, config.detailSampleMaxError,
                              *heights));
  return ForDetour(config, *outline, *heights);
}

Mesh ToMesh(const TerrainData& terrain) {
  constexpr int finest = 2049;
  const int side = terrain.resolution;
  if (side < 2 || side > finest)
    throw std::runtime_error(fmt::format("a terrain has 2 to {} points on a side, not {}", finest, side));
  Mesh mesh;
  const auto share = [&](int index) { return static_cast<float>(index) / static_cast<float>(side - 1); };
  for (int i = 0; i < side * side; ++i) {
    const int x = i % side, z = i / side;
    mesh.vertices.push_back(
        {share(x) * terrain.size.x, ElementAt(terrain.heights, i) * terrain.size.y, share(z) * terrain.size.z});
    if (x < side - 1 && z < side - 1)
      mesh.triangles.insert(mesh.triangles.end(), {i, i + side, i + side + 1, i, i + side + 1, i + 1});
  }
  return mesh;
}

}  // namespace

void NavGeometry::Add(const NavMeshSource& source) {
  if (source.IsEmpty()) return;
  if (source.area < 0 || source.area > 31)
    throw std::runtime_error(fmt::format("there is no navigation area {}", source.area));
  const Mesh mesh = source.terrain ? ToMesh(*source.terrain) : *source.mesh;
  CheckTriangles(mesh);
  const Matrix4& place = source.place;
  const bool isMirrored =
      Dot(Cross(place.MultiplyVector(Right), place.MultiplyVector(Up)), place.MultiplyVector(Forward)) < 0;
  const int first = static_cast<int>(points.size());
  for (const Vector3& point : mesh.vertices) points.push_back(place.MultiplyPoint(point));
  for (const int index : mesh.triangles) triangles.push_back(first + index);
  if (isMirrored) std::reverse(triangles.end() - std::ssize(mesh.triangles), triangles.end());
  areas.resize(triangles.size() / 3, static_cast<unsigned char>(source.area + 1));
}

// Detour has 16 flags for our 32 areas, so the polygons are marked for one mask at a time.
void NavPolygons::Allow(int areaMask) {
  if (std::exchange(allowedAreas, areaMask) == areaMask) return;
  const dtMeshTile& tile = *std::as_const(mesh).getTile(0);
  for (int i = 0; i < tile.header->polyCount; ++i) tile.polys[i].flags = areaMask >> (tile.polys[i].getArea() - 1) & 1;
}

// Searches a small box first and then larger ones: most points are on the mesh or near it, and each polygon in the box
// costs time.
std::optional<NavPolygons::Spot> NavPolygons::FindNearest(const Vector3& position, float distance) const {
  constexpr float farthest = 1e6f;
  if (!(distance >= 0 && Length(position) < farthest)) return {};
  distance = std::min(distance, farthest);
  for (float reach = std::min(1.5f, distance);;) {
    const Vector3 box{reach, reach, reach};
    Spot spot;
    query.findNearestPoly(&position.x, &box.x, &filter, &spot.polygon, &spot.point.x);
    const float away = spot.polygon ? Distance(position, spot.point) : reach * 3 + 1;
    if (away <= reach) return spot;
    if (reach >= distance) return {};
    reach = std::min(away, distance);
  }
}

NavMeshSource NavMeshSource::OfMesh(const SceneObject& object, int area, Component& component) {
  const auto* const renderer = object.GetComponent<MeshRenderer>();
  if (!renderer || !renderer->mesh) return {};
  return {renderer->mesh, nullptr, LocalToWorld(object), area, &component};
}

NavMeshSource NavMeshSource::OfTerrain(const SceneObject& object, int area, Component& component) {
  const auto* const terrain = object.GetComponent<Terrain>();
  if (!terrain || !terrain->terrainData) return {};
  return {nullptr, terrain->terrainData, Matrix4::Place(object.GetPosition()), area, &component};
}

std::vector<NavMeshSource> NavMeshSourceTag::Collect() {
  std::vector<NavMeshSource> sources;
  for (const Ref<SceneObject>& root : SceneObject::Roots())
    for (NavMeshSourceTag* tag : root->GetComponentsInChildren<NavMeshSourceTag>())
      for (const auto make : {NavMeshSource::OfMesh, NavMeshSource::OfTerrain})
        if (NavMeshSource source = make(tag->GetSceneObject(), 0, *tag); tag->IsEnabled() && !source.IsEmpty())
          sources.push_back(std::move(source));
  return sources;
}

NavMeshData::NavMeshData() = default;
NavMeshData::~NavMeshData() = default;
bool NavMeshData::IsEmpty() const { return !polygons; }

void NavMeshData::Build(const std::vector<NavMeshSource>& sources, const Bounds& box) {
  BuildLater(sources, box);
  Refresh(holes);
}

void NavMeshData::BuildLater(const std::vector<NavMeshSource>& sources, const Bounds& box) {
  auto taken = std::make_unique<NavGeometry>();
  taken->box = box;
  for (const NavMeshSource& source : sources) taken->Add(source);
  geometry = std::move(taken);
  isBuildDue = true;
}

void NavMeshData::Refresh(const std::vector<Hole>& newHoles) {
  if (!std::exchange(isBuildDue, false) && holes == newHoles) return;
  holes = newHoles;
  if (geometry) polygons = MakePolygons(*geometry, holes);
}

std::optional<Vector3> NavMeshData::Sample(const Vector3& position, float distance, int areaMask) {
  if (!polygons) return {};
  polygons->Allow(areaMask);
  const auto spot = polygons->FindNearest(position, distance);
  return spot ? std::optional(spot->point) : std::nullopt;
}

std::optional<Vector3> NavMeshData::Slide(const Vector3& from, const Vector3& to, float reach, int areaMask) {
  if (!polygons) return {};
  polygons->Allow(areaMask);
  const auto start = polygons->FindNearest(from, reach);
  if (!start) return {};
  dtPolyRef passed[16];
  int count = 0;
  Vector3 end = start->point;
  const dtNavMeshQuery& query = polygons->query;
  query.moveAlongSurface(start->polygon, &start->point.x, &to.x, &polygons->filter, &end.x, passed, &count, 16);
  if (count > 0) query.closestPointOnPoly(passed[count - 1], &end.x, &end.x, nullptr);  // its height, also on an edge
  return end;
}

std::vector<Vector3> NavMeshData::FindPath(const Vector3& from, const Vector3& to, float reach, int areaMask) {
  if (!polygons) return {};
  polygons->Allow(areaMask);
  const auto start = polygons->FindNearest(from, reach);
  auto end = start ? polygons->FindNearest(to, Distance(from, to) + reach) : std::nullopt;
  if (!end) return {};
  const dtNavMeshQuery& query = polygons->query;
  dtPolyRef path[LongestPath];
  int length = 0, cornerCount = 0;
  query.findPath(start->polygon, end->polygon, &start->point.x, &end->point.x, &polygons->filter, path, &length,
                 LongestPath);
  if (length == 0) return {};
  if (path[length - 1] != end->polygon) query.closestPointOnPoly(path[length - 1], &to.x, &end->point.x, nullptr);
  std::vector<Vector3> corners(static_cast<size_t>(length) + 2);
  query.findStraightPath(&start->point.x, &end->point.x, path, length, &corners[0].x, nullptr, nullptr, &cornerCount,
                         length + 2);
  corners.resize(static_cast<size_t>(cornerCount));
  if (corners.size() > 1) corners.erase(corners.begin());
  return corners;
}

}  // namespace Mordane::Engine
