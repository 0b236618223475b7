#pragma once
#include "characters/AnimationType.h"
#include "characters/AssetCommonPart.h"
#include "characters/CharacterComponent.h"
#include "engine/tasks/Routine.h"
#include "resources/Resource.h"

namespace engine {
class RigidBody;
}

namespace Mordane {

// What a character looks like: a body, parts that hang on its mount points, and the effects attached to it. Models
// arrive some frames after they were requested. An animation that is played earlier waits for the body.
class AssetComponent final : public CharacterComponent {
 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Asset);
  using LoadedCallback = AssetCommonPart::LoadedCallback;
  explicit AssetComponent(Character& owner);

  // Models

  void LoadBody(int fashionId, LoadedCallback loadedCallback = {});  // a row of table_fashion
  void LoadPart(int partId, LoadedCallback loadedCallback = {});     // a row of table_fashionpart
  // Loads a part that replaces the one of the same type. The old part is destroyed, or hidden until
  // RevertReplacedParts.
  void ReplacePart(int partId, bool isDestroy);
  void ReplaceParts(const std::vector<int>& partIds);  // the old ones are hidden
  void RevertReplacedParts();
  void DestroyPart(AssetCommonPart& part);

  AssetCommonPart* GetBody() const { return body.Get(); }
  AssetCommonPart* GetPart(int partType) const;
  void ShowPart(int partId, bool isShow);
  void ShowPart(int partTypes);  // a mask of CharacterPartType
  void HidePart(int partTypes);
  void SetActiveWeapon(bool isActive);  // the weapon that is part of the body's model
  void SetBodyScale(float scale);       // of all parts; replaces the scale of the fashion
  bool GetVisible() const { return visible; }
  void SetVisible(bool isVisible);

  // Returns the character's own object if there is no such point.
  SceneObject& GetMountPoint(const std::string& pointName) const;

  // Animations, given by the hashes of their names

  // Plays on layer 0 at the next update, or when the body arrives. Plays on higher layers at once.
  void PlayAnimation(int nameHash, int layer);
  void PlayAnimationImmediately(int nameHash);
  void PlayAnimationWithOffset(int nameHash, float offset);  // does nothing if it plays already
  void PlayPartAnimation(int partTypes, int nameHash);
  int GetAnimationHash() const { return animationHash; }  // the last one played on layer 0
  float GetAnimationDuration(int nameHash) const;
  int GetCurrentAnimationValue(int layer) const;  // see RoleAnimationTransition
  void SetAnimationSpeed(float speed);
  void SetAlwaysAnimate(bool alwaysAnimate);
  // Each pause needs a resume. The animation stands still until the last pause has ended. A resume too many does
  // nothing.
  void PauseAnimationByTimeline();
  void ResumeAnimationByTimeline();

  float MoveAnimSpeedRate = 1;  // of the run animation

  // Effects. When one is detached, the component returns it to its pool, unless a timeline will do that.

  void AttachEffect(Resource& effect, const std::string& pointName);  // "Root" is the character's own object
  void AttachNonrotatingEffect(Resource& effect);                     // moves with the character, but never turns
  void DetachEffect(Resource& effect);
  void DetachAllEffects();

  // Materials

  // Shows a special material until it is reverted as often as it was set. Of several, the last one set shows.
  void ChangeMaterial(int materialType);
  void RevertMaterial(int materialType);
  // The body lights up, stays bright and fades. Does nothing while that is still running.
  void Highlight(const Color& color, float upDuration, float stayDuration, float downDuration);
  void OpenFresnelEffect(const Color& fresnelColor, int rangeType);
  void CloseFresnelEffect(int rangeType);
  void OpenDissolve();
  void CloseDissolve();
  void SetDissolve(float amount);  // 0 to 1
  // Leaves fading images behind while the character moves. Does nothing while that is still running.
  void OpenGhostShadow(float totalDuration, float perDuration, float timeInterval, float distanceIntervalSqr,
                       const Color& color, float colorIntensity, float scale);
  // Flings the dead body backwards. The character can't be animated afterwards.
  void Ragdoll();

  void FaceSkillTarget(const Vector3& direction);
  Vector3 GetFaceForward() const;

  void OnDisable() override { StopHighlight(); }
  void Update() override;
  void Pause() override;
  void Resume() override;
  void Destroy() override;

 private:
  static constexpr int NoMaterial = -1;
  struct ReplacedMaterial {
    int type = NoMaterial;
    int count = 0;
  };

  void ForEachPart(FunctionRef<void(AssetCommonPart&)> use, int partTypes = -1) const;
  Corvane::LoadComponent& GetLoader();
  void AddPart(AssetCommonPart& part, LoadedCallback loadedCallback);
  void OnLoadedBody(AssetCommonPart& part);
  void OnLoadedPart(AssetCommonPart& part);
  static void ForEachPoint(SceneObject& model, FunctionRef<void(SceneObject&)> use);
  SceneObject& FindPoint(const std::string& pointName, const SceneObject* newChild) const;
  void HangUp(AssetCommonPart& part);
  void PlayOnFollowers(int nameHash, float offset);
  float GetPresentSpeed() const;
  void ApplySpeed();
  bool Take(Resource& effect);
  void ShowMaterial(int materialType);
  void StopHighlight();

  Ref<Corvane::LoadComponent> loader;
  int fashionID = 0;
  Ref<AssetCommonPart> body;
  std::vector<Ref<AssetCommonPart>> parts;                                           // includes the body
  std::vector<std::pair<Ref<AssetCommonPart>, Ref<AssetCommonPart>>> replacedParts;  // the new one and the hidden one
  std::map<std::string, std::vector<Ref<SceneObject>>> mountPoints;  // by name; the last one that still exists is used
  bool visible = true;

  int animationHash = AnimationType::Idle;
  int tempAnimationHash = AnimationType::Idle;  // for the next update; 0 for none
  float animationSpeed = 1;
  int animationPauseCountByTimeline = 0;

  std::map<int64_t, ResourceUse> effects;  // by ticket
  size_t sweepThreshold = 0;               // at this number, effects that others have returned are dropped
  Ref<SceneObject> nonRotatingPoint;

  std::vector<ReplacedMaterial> replacedMaterials;  // the materials set at present, and free places
  std::vector<size_t> freePlaces;
  int currentReplacedMaterialType = NoMaterial;
  RoutineHandle highlightRoutine;
  Ref<RigidBody> thrownBody;      // the body that Ragdoll has flung
  Ref<Shader> ghostShadowShader;  // loaded for the first image
};
DESCRIBE_CLASS(AssetComponent)

}  // namespace Mordane
