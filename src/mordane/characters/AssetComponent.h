#pragma once
#include "mordane/characters/AnimationType.h"
#include "mordane/characters/AssetCommonPart.h"
#include "mordane/characters/CharacterComponent.h"
#include "mordane/engine/tasks/Routine.h"
#include "mordane/resources/Resource.h"

namespace Mordane::Engine {
class RigidBody;
}

namespace Mordane {

// What a character looks like: a body, parts that hang on its mount points, and the effects attached to it. Models
// arrive some frames after they were requested. An animation that is played earlier waits for the body.
class AssetComponent final : public CharacterComponent {
 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Asset);
  using LoadedCallback = AssetCommonPart::LoadedCallback;
  explicit AssetComponent(Fighter& owner);

  // Models

  void LoadBody(int fashionId, LoadedCallback loadedCallback = {});  // by its row of table_fashion
  void LoadPart(int partId, LoadedCallback loadedCallback = {});     // by its row of table_fashionpart
  // Loads a part that replaces the one of the same type. The old part is destroyed, or hidden until
  // RevertReplacedParts.
  void ReplacePart(int partId, bool isDestroy);
  void ReplaceParts(const std::vector<int>& partIds);  // the old parts are hidden
  void RevertReplacedParts();                          // shows the hidden parts again
  void DestroyPart(AssetCommonPart& part);

  AssetCommonPart* GetBody() const { return body.Get(); }
  AssetCommonPart* GetPart(int partType) const;  // by its CharacterPartType
  void ShowPart(int partId, bool isShow);        // shows or hides a part by its row
  void ShowPart(int partTypes);                  // shows the parts in a mask of CharacterPartType, if not replaced
  void HidePart(int partTypes);                  // hides the parts in a mask of CharacterPartType
  void SetActiveWeapon(bool isActive);           // shows or hides the weapon that is part of the body's model
  void SetBodyScale(float scale);                // of all parts; replaces the scale in table_fashion
  bool GetVisible() const { return visible; }
  void SetVisible(bool isVisible);

  // Returns a point of the model, to attach something there: "head". Returns the character's own object if there is no
  // such point.
  SceneObject& GetMountPoint(const std::string& pointName) const;

  // Animations, given by the hashes of their names

  // Plays an animation by the hash of its name, see AnimationType: on layer 0 at the next update, or when the body
  // arrives; on higher layers at once.
  void PlayAnimation(int nameHash, int layer);
  void PlayAnimationImmediately(int nameHash);  // on layer 0, inside the call
  // Plays an animation from `offset` on, which is a share of its length. Ignored if it is the one that was played last,
  // even if that is over.
  void PlayAnimationWithOffset(int nameHash, float offset);
  void PlayPartAnimation(int partTypes, int nameHash);    // only on parts in a mask of CharacterPartType
  int GetAnimationHash() const { return animationHash; }  // the animation that was played last on layer 0
  float GetAnimationDuration(int nameHash) const;         // seconds
  int GetCurrentAnimationValue(int layer) const;          // its "action" value, see RoleAnimationTransition
  void SetAnimationSpeed(float speed);                    // 1 is the normal speed
  void SetAlwaysAnimate(bool alwaysAnimate);              // also while no camera sees the character
  // Stops the animation until ResumeAnimationByTimeline was called as often.
  void PauseAnimationByTimeline();
  void ResumeAnimationByTimeline();

  float MoveAnimSpeedRate = 1;  // speed of the run animation; 1 is the normal speed

  // Effects. When one is detached, the component returns it to its pool, unless a timeline will do that.

  void AttachEffect(Resource& effect, const std::string& pointName);  // "Root" is the character's own object
  void AttachNonrotatingEffect(Resource& effect);                     // moves with the character, but never turns
  void DetachEffect(Resource& effect);                                // and gives it back to its pool
  void DetachAllEffects();

  // Materials

  // Shows one of GameConfig::CharacterSpecialMaterials, until RevertMaterial was called as often for it. Of several,
  // the last one that was set shows.
  void ChangeMaterial(int materialType);
  void RevertMaterial(int materialType);
  // The body lights up, stays bright and fades, in these seconds. Does nothing while that is still running.
  void Highlight(const Color& color, float upDuration, float stayDuration, float downDuration);
  // Lets the edges of the model glow. There are two ranges: 0, and any other number.
  void OpenFresnelEffect(const Color& fresnelColor, int rangeType);
  void CloseFresnelEffect(int rangeType);
  void OpenDissolve();  // lets SetDissolve work
  void CloseDissolve();
  void SetDissolve(float amount);  // 0 shows the whole model, 1 nothing
  // Leaves fading images behind for `totalDuration` seconds while the character moves, each for `perDuration` seconds.
  // Does nothing while that is still running.
  void OpenGhostShadow(float totalDuration, float perDuration, float timeInterval, float distanceIntervalSqr,
                       const Color& color, float colorIntensity, float scale);
  // Flings the dead body backwards. The character can't be animated afterwards.
  void Ragdoll();

  void FaceSkillTarget(const Vector3& direction);  // turns the character
  Vector3 GetFaceForward() const;

  void OnDisable() override { highlightRoutine.Stop(); }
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
  bool IsReplaced(const AssetCommonPart& part) const;
  SceneObject& FindPoint(const std::string& pointName, const AssetCommonPart* newChild) const;
  void HangUpParts();  // those that are new, or that lose their place
  void PlayOnFollowers(int nameHash, float offset);
  float GetPresentSpeed() const;
  void ApplySpeed();
  bool Take(Resource& effect);
  void ShowMaterial(int materialType);

  Ref<Corvane::LoadComponent> loader;
  int fashionID = 0;
  Ref<AssetCommonPart> body;
  std::vector<Ref<AssetCommonPart>> parts;                                           // includes the body
  std::vector<std::pair<Ref<AssetCommonPart>, Ref<AssetCommonPart>>> replacedParts;  // the new one and the hidden one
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
