#include "mordane/presentation/scene/LocalNavMeshBuilder.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/physics/Navigation.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/ui/InputDevices.h"

namespace Mordane {

NavMeshSource LocalNavMeshSourceTag::GetNavMeshBuildSource() {
  if (!IsActiveAndEnabled()) return {};
  const NavMeshSource terrain = NavMeshSource::OfTerrain(GetSceneObject(), Area, *this);
  return terrain.IsEmpty() ? NavMeshSource::OfMesh(GetSceneObject(), Area, *this) : terrain;
}

void LocalNavMeshBuilder::OnEnable() {
  m_NavMesh = New<NavMeshData>();
  Navigation::AddData(*m_NavMesh);
  if (!Tracked) Tracked = &GetSceneObject();
  UpdateNavMesh(false);
}

void LocalNavMeshBuilder::OnDisable() { Navigation::RemoveData(*std::exchange(m_NavMesh, nullptr)); }

void LocalNavMeshBuilder::Update() {
  if (InputDevices::WasKeyPressed(KeyCode::B)) Bake();
}

void LocalNavMeshBuilder::UpdateNavMesh(bool asyncUpdate) {
  if (!m_NavMesh) return;
  m_Sources = NavMeshSourceTag::Collect();
  if (asyncUpdate)
    m_NavMesh->BuildLater(m_Sources, QuantizedBounds());
  else
    m_NavMesh->Build(m_Sources, QuantizedBounds());
}

void LocalNavMeshBuilder::AddNavMeshSourceTag(SceneObject& source) {
  if (auto* tag = source.GetComponentInChildren<LocalNavMeshSourceTag>(true)) DynamicNavMeshSourceTags.push_back(tag);
}

void LocalNavMeshBuilder::Bake() {
  const auto tags = DynamicNavMeshSourceTags;  // a copy: objects that wake may add others
  std::vector<NavMeshSource> sources = m_Sources;
  for (const Ref<LocalNavMeshSourceTag>& tag : tags) {
    if (tag) tag->GetSceneObject().SetActive(true);
    if (!tag || std::ranges::count(sources, Ref<Component>(tag), &NavMeshSource::component) > 0) continue;
    if (NavMeshSource source = tag->GetNavMeshBuildSource(); !source.IsEmpty()) sources.push_back(std::move(source));
  }
  if (m_NavMesh && sources.size() > m_Sources.size())
    Guard([&] { return Label(); },
          [&] {
            m_NavMesh->Build(sources, QuantizedBounds());
            m_Sources = std::move(sources);
          });
  for (const Ref<LocalNavMeshSourceTag>& tag : tags)
    if (tag) tag->GetSceneObject().SetActive(false);
}

Bounds LocalNavMeshBuilder::QuantizedBounds() const {
  return {Quantize((Tracked ? *Tracked : GetSceneObject()).GetPosition(), 0.1f * Size), Size / 2};
}

Vector3 LocalNavMeshBuilder::Quantize(const Vector3& v, const Vector3& quant) {
  const auto down = [](float value, float step) { return step == 0 ? value : step * std::floor(value / step); };
  return {down(v.x, quant.x), down(v.y, quant.y), down(v.z, quant.z)};
}

SCRIPT_CLASS(LocalNavMeshBuilder, FIELD(Tracked), FIELD(Size), FIELD(DynamicNavMeshSourceTags), OPERATION(Bake),
             OPERATION(AddNavMeshSourceTag), OPERATION(UpdateNavMesh))

}  // namespace Mordane
