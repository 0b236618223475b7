#pragma once
#include "mordane/engine/objects/Animator.h"
#include "mordane/engine/render/Renderer.h"
#include "mordane/foundation/Modules.h"

namespace Mordane::Corvane {
class LoadComponent;
}

namespace Mordane {

// The types of parts. Each is one bit, so that a mask can name several.
DESCRIBE_ENUM(CharacterPartType, int32_t, MainBody = 1, RightHandPoint = 2, LeftHandPoint = 4, BodyPoint = 8,
              HeadPoint = 16, RightFootPoint = 32, LeftFootPoint = 64)

// One model of a character: a weapon, a prop. The model arrives some frames after LoadPart. Changes to its animation
// and materials before that are lost.
class AssetCommonPart : public Counted {
 public:
  using LoadedCallback = std::function<void(AssetCommonPart&)>;

  explicit AssetCommonPart(int configId) : ConfigID(configId) {}

  // Requests the model, and calls `loadedCallback` when it has arrived. If the row or the model is missing, this is
  // logged and the part never arrives.
  virtual void LoadPart(Corvane::LoadComponent& loader, LoadedCallback loadedCallback);
  bool IsLoaded() const { return rootObject != nullptr; }  // false again once the model was destroyed
  SceneObject* GetRootObject() const { return rootObject.Get(); }
  // Returns the object of this name in the model where other things can hang. Null if there is none.
  SceneObject* FindMountPoint(const std::string& name) const;

  bool GetVisible() const { return visible; }
  void SetVisible(bool isVisible);

  // Plays an animation from `offset` on, which is a share of its length. Does nothing if the model lacks the animation.
  virtual void PlayAnimation(int nameHash, int layer, float offset);
  void SetAnimationSpeed(float speed);
  void SetAlwaysAnimate(bool alwaysAnimate);
  float GetAnimationDuration(int animationHash) const;  // seconds; 0 if the model lacks it
  void DisableAnimator();
  // The "action" value of what plays on this layer, see RoleAnimationTransition. Only bodies have one; others return 0.
  virtual int GetCurrentAnimationValue(int) const { return 0; }

  // These change the model's own materials, never those that it shares with others.

  // Shows one of GameConfig::CharacterSpecialMaterials instead of its own materials.
  void ChangeMaterial(int materialType);
  void RevertMaterial();
  void Highlight(const Color& color, float intensity);
  void Highlight(float intensity);
  void OpenFresnelEffect(const Color& fresnelColor, int rangeType);  // there are two ranges: 0, and any other number
  void CloseFresnelEffect(int rangeType);
  void OpenDissolve();
  void CloseDissolve();
  void SetDissolve(float amount);

  const int ConfigID;  // its row of table_fashionpart, or table_fashion for a body
  int Type = 0;        // a CharacterPartType, known once loading has begun
  int LoadedAssetId = -1;
  bool FollowBodyAnimation = false;  // also plays the animations of the body
  std::string mountPoint;            // name of the point where it hangs
  Ref<SceneObject> place;            // where AssetComponent has hung it last

 protected:
  void Load(Corvane::LoadComponent& loader, const std::string& path, LoadedCallback loadedCallback);
  virtual void OnLoaded(SceneObject& model);
  bool CanPlay(int nameHash) const;

  Ref<Animator> animator;                         // on the root of its model
  std::vector<int> availableAnimationHashValues;  // the names of its clips
  std::vector<Ref<SceneObject>> mountPoints;      // of points with one name, the last one is used

 private:
  void ForEachMaterial(FunctionRef<void(Material&)> change);

  bool visible = true;
  Ref<SceneObject> rootObject;
  std::vector<std::pair<Ref<Renderer>, std::vector<Ref<Material>>>> originalMaterials;  // the model's own
};
DESCRIBE_CLASS(AssetCommonPart)

// The body. If its animation controller has a transition from the present animation to the next, the body uses it.
class AssetBodyPart final : public AssetCommonPart {
 public:
  explicit AssetBodyPart(int fashionId);
  void LoadPart(Corvane::LoadComponent& loader, LoadedCallback loadedCallback) override;
  void PlayAnimation(int nameHash, int layer, float offset) override;
  int GetCurrentAnimationValue(int layer) const override;

 private:
  void OnLoaded(SceneObject& model) override;

  float scale = 1;
};

}  // namespace Mordane
