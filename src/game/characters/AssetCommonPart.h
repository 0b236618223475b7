#pragma once
#include "Mordane.h"
#include "engine/objects/Animator.h"
#include "engine/render/Renderer.h"

namespace Corvane {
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

  // If the row or the model is missing, this is logged and the part never arrives.
  virtual void LoadPart(Corvane::LoadComponent& loader, LoadedCallback loadedCallback);
  bool IsLoaded() const { return rootObject != nullptr; }  // false again once its model was destroyed
  SceneObject* GetRootObject() const { return rootObject.Get(); }

  bool GetVisible() const { return visible; }
  void SetVisible(bool isVisible);

  // Does nothing if the model lacks the animation. `offset` is a share of its length.
  virtual void PlayAnimation(int nameHash, int layer, float offset);
  void SetAnimationSpeed(float speed);
  void SetAlwaysAnimate(bool alwaysAnimate);
  float GetAnimationDuration(int animationHash) const;  // seconds; 0 if the model lacks it
  void DisableAnimator();
  virtual int GetCurrentAnimationValue(int) const { return 0; }  // only for bodies; see RoleAnimationTransition

  // These change the model's own materials, never those that it shares with others.
  void ChangeMaterial(int materialType);  // replaces them by this special material of GameConfig
  void RevertMaterial();
  void Highlight(const Color& color, float intensity);
  void Highlight(float intensity);
  void OpenFresnelEffect(const Color& fresnelColor, int rangeType);  // there are two ranges: 0, and any other number
  void CloseFresnelEffect(int rangeType);
  void OpenDissolve();
  void CloseDissolve();
  void SetDissolve(float amount);

  const int ConfigID;
  int Type = 0;  // its bit of CharacterPartType, known once loading has begun
  int LoadedAssetId = -1;
  bool FollowBodyAnimation = false;  // also plays the animations of the body
  std::string mountPoint;            // point of the body to which it is attached

 protected:
  void Load(Corvane::LoadComponent& loader, const std::string& path, LoadedCallback loadedCallback);
  virtual void OnLoaded(SceneObject& model);
  bool CanPlay(int nameHash) const;

  Ref<Animator> animator;                         // on the root of its model
  std::vector<int> availableAnimationHashValues;  // the names of its clips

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
