#include "mordane/characters/GhostShadow.h"

#include "mordane/engine/Time.h"

namespace Mordane {

void GhostShadow::Start() {
  for (MeshRenderer* renderer : GetSceneObject().GetComponentsInChildren<MeshRenderer>())
    renderers.emplace_back(renderer);
}

void GhostShadow::Update() {
  TotalDuration -= Time::unscaledDelta;
  const Vector3 position = GetSceneObject().GetPosition();
  if (TotalDuration > 0 && static_cast<float>(Time::unscaledTime - lastUnscaledTime) >= TimeInterval &&
      SquaredLength(position - lastPosition) >= DistanceIntervalSqr) {
    lastUnscaledTime = Time::unscaledTime;
    lastPosition = position;
    Spawn();
  }
  Fade();
  if (TotalDuration <= 0 && items.empty()) Destroy();
}

void GhostShadow::Spawn() {
  for (const Ref<MeshRenderer>& source : renderers) {
    if (!source) continue;
    const SceneObject& model = source->GetSceneObject();
    SceneObject& image = SceneObject::Create("GhostShadow");
    image.SetPosition(model.GetPosition());
    image.SetRotation(model.GetRotation());
    image.localScale = model.localScale * GhostShadowScale;
    const Ref<Material> material = New<Material>();
    material->shader = GhostShadowShader;
    material->colors["_Color"] = GhostShadowColor;
    material->floats["_Intensity"] = GhostShadowIntensity;
    auto& renderer = image.AddComponent<MeshRenderer>();
    renderer.mesh = source->TakeMesh();
    renderer.SetMaterials({material});
    items.push_back({&image, material, PerDuration});
  }
}

void GhostShadow::Fade() {
  std::erase_if(items, [&](Item& item) {
    item.leftDuration -= Time::unscaledDelta;
    Color color = GhostShadowColor;
    color.a = item.leftDuration / PerDuration;
    item.material->colors["_Color"] = color;
    if (item.leftDuration <= 0 && item.object) item.object->Destroy();
    return item.leftDuration <= 0;
  });
}

void GhostShadow::OnDisable() {
  for (const Item& item : std::exchange(items, {}))
    if (item.object) item.object->Destroy();
}

}  // namespace Mordane
