/*
 * Walks the scene's roots in the Render stage and notes which enabled renderers each enabled
 * camera's mask lets through. SwitchOn hooks Record into that stage; Record rebuilds
 * FrameLog::cameras every time it runs, and Of and Find search the result. What these two return
 * lasts only until the next Record clears the list.
 */
#include "engine/FrameLog.h"

#include "engine/World.h"

namespace engine {

const CameraRecord::Draw* CameraRecord::Find(const SceneObject& object) const {
  const auto found = std::ranges::find_if(
      draws, [&](const Draw& draw) { return draw.renderer && &draw.renderer->GetSceneObject() == &object; });
  return found == draws.end() ? nullptr : &*found;
}

const CameraRecord& FrameLog::Of(std::string_view camera) {
  const auto found = std::ranges::find(cameras, camera, &CameraRecord::camera);
  if (found == cameras.end()) throw std::out_of_range("no camera '" + std::string(camera) + "' has drawn");
  return *found;
}

template <class T>
static std::vector<T*> FindEnabled() {
  std::vector<T*> all;
  for (const Ref<SceneObject>& root : SceneObject::Roots())
    for (T* one : root->GetComponentsInChildren<T>())
      if (one->IsEnabled()) all.push_back(one);
  return all;
}

static bool isSwitchedOn = false;

static void Record() {
  FrameLog::cameras.clear();
  if (!isSwitchedOn) return;
  const std::vector<Renderer*> renderers = FindEnabled<Renderer>();
  for (const Camera* camera : FindEnabled<Camera>()) {
    CameraRecord& record = FrameLog::cameras.emplace_back(CameraRecord{camera->GetSceneObject().GetName(), {}});
    for (Renderer* renderer : renderers) {
      // A mask of 5 has bits 0 and 2 set, so it takes layers 0 and 2 alone. The & 31 keeps the
      // shift within the mask's bits.
      if (!(camera->cullingMask & 1 << (renderer->GetSceneObject().GetLayer() & 31))) continue;
      auto& draw = record.draws.emplace_back(CameraRecord::Draw{renderer, {}});
      // GetMaterials makes the renderer's own copies on first use, so recording can be what
      // creates them.
      for (const Ref<Material>& material : renderer->GetMaterials()) draw.materials.push_back(*material);
    }
  }
}

void FrameLog::SwitchOn(bool isOn) {
  // The static's initializer adds the step on the first call alone. The step then stays for good:
  // when switched off, Record just empties the list.
  static const bool isRegistered = (World::AddStep(World::Stage::Render, Record), true);
  isSwitchedOn = isRegistered && isOn;
}

}  // namespace engine
