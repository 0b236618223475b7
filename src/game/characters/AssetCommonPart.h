#pragma once
#include "Mordane.h"
#include "engine/objects/Animator.h"
#include "engine/render/Renderer.h"

namespace Corvane {
class LoadComponent;
}

namespace Mordane {

// The types of parts are bits, so that a mask tells several.
DESCRIBE_ENUM(CharacterPartType, int32_t, MainBody = 1, RightHandPoint = 2, LeftHandPoint = 4, BodyPoint = 8,
              HeadPoint = 16, RightFootPoint = 32, LeftFootPoint = 64)

// One model of a character: a weapon, a prop. Its model arrives some frames after LoadPart; until then what is done to
// its animation and its materials is lost.
class AssetCommonPart : public Counted {
 public:
  using LoadedCallback = std::function<void(AssetCommonPart&)>;

  explicit AssetCommonPart(int configId) : ConfigID(configId) {}

  // A part without a row, or whose model is missing, is logged and never arrives.
  virtual void LoadPart(Corvane::LoadComponent& loader, LoadedCallback loadedCallback);
  bool IsLoaded() const { return rootObject != nullptr; }  // false again once its model was destroyed
  SceneObject* GetRootObject() const { return rootObject.Get(); }

  bool GetVisible() const { return visible; }
  void SetVisible(bool isVisible);

  // Nothing when the model lacks the animation. `offset` is a share of its length.
  virtual void PlayAnimation(int nameHash, int layer, float offset);
  void SetAnimationSpeed(float speed);
  void SetAlwaysAnimate(bool alwaysAnimate);
  float GetAnimationDuration(int animationHash) const;  // seconds; 0 when the model lacks it
  void DisableAnimator();
  virtual int GetCurrentAnimationValue(int) const { return 0; }  // see RoleAnimationTransition; of bodies alone

  // What changes here are the model's own materials, never those that it shares with others.
  void ChangeMaterial(int materialType);  // all become this special material of the game's configuration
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
  bool FollowBodyAnimation = false;  // it plays what the body plays
  std::string mountPoint;            // of the body, on which it hangs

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

// The body. It follows transitions: where its controller leads from one animation to the next, that decides how.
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
