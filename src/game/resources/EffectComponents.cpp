#include "resources/EffectComponents.h"

#include "engine/Random.h"
#include "engine/Time.h"

namespace Mordane {

static void SetAllActive(const std::vector<Ref<SceneObject>>& objects, bool isActive) {
  for (const Ref<SceneObject>& object : objects)
    if (object) object->SetActive(isActive);
}

void ResourceLodAndPriority::SetLod(int lod) {
  if (!EnableLod) return;
  SetAllActive(Lod0, lod == 0);
  SetAllActive(Lod1, lod == 1);
}

void UvOffsetModifier::SetUvOffset(float value) {
  static constexpr const char* textures[] = {"_MainTex", "_MaskTex", "_MeltTex"};
  auto* const renderer = GetSceneObject().GetComponent<Renderer>();
  if (!renderer || renderer->GetMaterials().empty()) return;
  Material& material = *renderer->GetMaterials().front();
  const float t = std::clamp(value, 0.0f, 1.0f);
  if (TextureType >= 0 && TextureType < std::ssize(textures))
    material.textureOffsets[textures[TextureType]] = {AllowModifyX ? Lerp(OffsetXMin, OffsetXMax, t) : 0,
                                                      AllowModifyY ? Lerp(OffsetYMin, OffsetYMax, t) : 0};
  if (AllowModifyColor) material.colors["_MainColor"] = Lerp(FromColor, ToColor, t);
}

void EffectColorModifier::ModifyColor(const Color& color) {
  if (Particle) {
    Particle->startColor = color;
    if (ParticleClear) Particle->Clear();
  }
  if (Trail) {
    Trail->startColor = {color.r, color.g, color.b, Trail->startColor.a};
    Trail->endColor = {color.r, color.g, color.b, Trail->endColor.a};
  }
  if (CommonEffect)
    for (const Ref<Material>& material : CommonEffect->GetMaterials()) material->colors["_FresnelColor"] = color;
}

void LightningChain::Initialize(SceneObject& start, SceneObject& end) {
  StartPoint = &start;
  EndPoint = &end;
  line = GetSceneObject().GetComponent<LineRenderer>();
  Refresh();
}

void LightningChain::Update() {
  if (duration < NoiseSpeed) {
    duration += Time::delta;
    return;
  }
  duration = 0;
  Refresh();
}

void LightningChain::Refresh() {
  if (StartPoint) startPosition = StartPoint->GetPosition();
  if (EndPoint) endPosition = EndPoint->GetPosition();
  if (!line || (EnableNoise && NoiseSegmentLength <= 0)) return;
  line->positions = {startPosition};
  if (EnableNoise) {
    constexpr size_t maximum = 21;  // bends
    Random& random = Random::Host();
    const float length = NoiseSegmentLength * random.Range(0.5f, 1.5f);
    const auto shift = [&] { return random.Range(-length / 2, length / 2); };
    for (Vector3 bend = startPosition; Distance(bend, endPosition) >= length && line->positions.size() <= maximum;) {
      bend += Normalized(endPosition - bend) * length;
      bend += {shift(), shift(), shift()};
      line->positions.push_back(bend);
    }
  }
  line->positions.push_back(endPosition);
}

void DelayRecycleEffect::OnDelayRecycle() { SetAllActive(HideObjects, false); }
void DelayRecycleEffect::OnDisable() { SetAllActive(HideObjects, true); }

}  // namespace Mordane
