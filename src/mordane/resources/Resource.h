#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/foundation/Modules.h"

namespace Mordane::Engine {
class Animator;
class ParticleSystem;
}  // namespace Mordane::Engine

namespace Mordane {

class EffectColorModifier;
class ResourceCache;
class ResourceLodAndPriority;

// A pooled effect or other visual: an empty root, which the user can place at once, and below it an instance of a
// template, which arrives later. Settings made before that are applied on arrival. ResourceManager makes and keeps
// them.
class Resource : public Counted {
 public:
  using LoadedCallback = std::function<void(Resource&)>;

  const std::string& GetAssetPath() const { return assetPath; }
  // The object to place. It may have been destroyed with its parent or scene; changing it then does no harm.
  SceneObject& GetRootObject() const { return *rootObject.Raw(); }
  // The instance of the template; null until it has arrived.
  SceneObject* GetResourceObject() const { return resourceObject.Get(); }

  // Level of detail: 0 and 1 are shown, any other is hidden. -1 means not assigned yet.
  int GetLod() const { return lod; }
  int64_t GetTicket() const { return ticket; }  // counts up with each effect that is taken from any pool
  void SetLod(int value);
  bool GetVisible() const { return visible; }
  void SetVisible(bool value);
  const Vector3& GetScale() const { return scale; }
  void SetScale(const Vector3& value);
  void SetPlaySpeed(float value);         // 1 is the normal speed
  void PlayAnimation(int animationHash);  // does nothing before the instance has arrived
  // Gives the effect a color of the palette, 0 to 8. With `correctIndex` the colors count from 1, and 0 is the first
  // one, too.
  void ChangeColor(int index, bool correctIndex);
  // Moves the texture by a share, 0 to 1, of the range in the template. Does nothing before the instance has arrived.
  void SetUvOffset(float value);
  // Moves the root below a layer of the canvas (0 to 7), or below the layer's child at `childPointPath`, if there is
  // one. The root fills its new parent, unless `effectPositionStays`.
  void AttachToUILayer(int layerIndex, bool effectPositionStays, const std::string& childPointPath);
  void Pause() {}   // does nothing: effects play on
  void Resume() {}  // does nothing

  int timelineID = 0;           // of the timeline that shows it and will return it, or 0
  float DelayDestroyTime = -1;  // seconds that the effect stays after the end of its timeline; negative means none

  Resource(std::string path, ResourceCache& itsCache, LoadedCallback callback, bool isVisible);

 private:
  friend class ResourceCache;
  friend class ResourceManager;
  friend class ResourceUse;

  void OnLoadedResource(SceneObject& instance);
  void CallBackWhenLoaded(LoadedCallback callback);
  void ApplyLod();
  void ApplyColor(int index);
  void StartAnew(bool isVisible);
  void Recycle(SceneObject& poolParent);
  void Destroy();
  void DelayRecycle();

  const std::string assetPath;
  const Ref<ResourceCache> cache;
  bool isInUse = false;
  int64_t ticket = 0;  // of its latest use
  int useNumber = 0;   // changes whenever it is taken or returned
  LoadedCallback loadedCallback;
  Ref<SceneObject> rootObject, resourceObject;
  int lod = -1;
  Vector3 scale{1, 1, 1};
  float speed = 1;
  bool visible;
  int colorIndex = -1;  // -1: the template's own colors

  // Found in the instance when it arrived.
  Ref<Animator> animator;
  Ref<ResourceLodAndPriority> lodCmp;
  std::vector<Ref<ParticleSystem>> particles;
  std::vector<Ref<EffectColorModifier>> colorModifiers;
};
DESCRIBE_CLASS(Resource)

// One use of a pooled resource. It reads as empty once the resource is returned, even if another user has it now. For
// users that may learn too late that their effect is gone.
class ResourceUse {
 public:
  ResourceUse() = default;
  explicit ResourceUse(Resource& used) : resource(&used), number(used.useNumber) {}
  Resource* Get() const { return resource && resource->useNumber == number ? resource.Get() : nullptr; }
  explicit operator bool() const { return Get() != nullptr; }
  Resource* operator->() const { return Get(); }

 private:
  Ref<Resource> resource;
  int number = 0;
};

}  // namespace Mordane
