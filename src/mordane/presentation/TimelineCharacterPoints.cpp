#include "mordane/characters/CallCharacterScript.h"
#include "mordane/presentation/TimelinePoints.h"

namespace Mordane::Timeline {

// Visibility

struct TimelineCharacterVisiblePoint final : CharacterPoint {
  using CharacterPoint::CharacterPoint;
  void Act(Character& character) override { character.SetVisible(isVisible); }
  const bool isVisible = Flag(1, "visible?");
};

struct TimelineCharacterPartInvisiblePoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override { model.HidePart(partTypes); }
  const int partTypes = Int(1, "mask of part types");
};
struct TimelineCharacterPartVisiblePoint final : EndPoint<ModelPoint, 2> {
  using EndPoint::EndPoint;
  void Act(AssetComponent& model) override { model.ShowPart(partTypes); }
  const int partTypes = Int(1, "mask of part types");
};

struct TimelineCharacterBloodVisiblePoint final : CharacterPoint {
  using CharacterPoint::CharacterPoint;
  void Act(Character& character) override {
    CallCharacterScript(&character, isVisible ? "showBloodBar" : "hideBloodBar");
  }
  const bool isVisible = Flag(1, "visible?");
};

// Animations

class TimelineCharacterAnimationPoint final : public ModelPoint {
 public:
  TimelineCharacterAnimationPoint(Timeline& owner, const TimelinePointConfig& itsConfig)
      : ModelPoint(owner, itsConfig) {
    if (dynamicEnd) timeline.reorderPoints = true;
  }

  void OnPreReorder() override {
    if (!dynamicEnd || !endPoint) return;
    const AssetComponent* model = Find();
    const int count = model ? GetFrameCount(*model) : 0;
    // Without a loaded model, the frame in the config counts: a cast must not end early because of that.
    endPoint->frame = count > 0 ? frame + count : endPoint->config.Frame;
  }
  void OnTimelineDestroy() override {
    RunEndPoint();
    AssetComponent* const model = executed ? Find() : nullptr;
    if (!model) return;
    if (ChangesSpeed()) model->SetAnimationSpeed(1);
    if (endingAnimationHash != 0) model->PlayAnimation(endingAnimationHash, 0);
    if (alwaysAnimate) model->SetAlwaysAnimate(false);
  }

 private:
  void Act(AssetComponent& model) override {
    animationSpeed = timeline.speed;
    if (ChangesSpeed()) model.SetAnimationSpeed(animationSpeed);
    if (alwaysAnimate) {
      if (!MayFollow(model.GetAnimationHash())) return;
      model.SetAlwaysAnimate(true);
    }
    immediately ? model.PlayAnimationImmediately(animationHash) : model.PlayAnimation(animationHash, 0);
  }

  bool ChangesSpeed() const { return std::abs(animationSpeed - 1) > 0.0001f; }
  int GetFrameCount(const AssetComponent& model) const {
    return static_cast<int>(std::ceil(model.GetAnimationDuration(animationHash) * Timeline::FrameCountPerSecond));
  }
  bool MayFollow(int currentHash) const { return followed.empty() || std::ranges::count(followed, currentHash) > 0; }

  const int animationHash = Int(1, AnimationName);
  const bool alwaysAnimate = Flag(2, "even off-screen?");
  const bool immediately = Flag(3, "at once?");
  const bool dynamicEnd = Flag(4, "its end point moves to the animation's end?");
  const int endingAnimationHash = Int(5, "animation at the timeline's end");
  const std::vector<int> followed = IntsFrom(6, "animations that it may follow, if even off-screen (none: any)");
  float animationSpeed = 1;
};

struct TimelineCharacterAnimationWithOffsetPoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override { model.PlayAnimationWithOffset(animationHash, offset); }
  const int animationHash = Int(1, AnimationName);
  const float offset = Float(0, "share that is skipped");
};
struct TimelineCharacterPartAnimationPoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override { model.PlayPartAnimation(partTypes, animationHash); }
  const int animationHash = Int(1, AnimationName), partTypes = Int(2, "mask of part types");
};

struct TimelineCharacterAnimationPausePoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override { model.PauseAnimationByTimeline(); }
  void OnTimelineDestroy() override {
    RunEndPoint();
    AssetComponent* const model = executed && config.IntParams.size() > 1 ? Find() : nullptr;
    if (model) model->PlayAnimation(endingAnimationHash, 0);
  }
  const int endingAnimationHash = Int(1, "animation at the timeline's end");
};
struct TimelineCharacterAnimationResumePoint final : EndPoint<ModelPoint, 1> {
  using EndPoint::EndPoint;
  void Act(AssetComponent& model) override { model.ResumeAnimationByTimeline(); }
};

struct TimelineCharacterRagdollPoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override { model.Ragdoll(); }
};

// Materials

struct TimelineCharacterHighlightPoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override { model.Highlight(color, upDuration, stayDuration, downDuration); }
  const Color color = ColorFrom(0, "color");
  const float upDuration = Float(4, "seconds up"), stayDuration = Float(5, "seconds it stays"),
              downDuration = Float(6, "seconds down");
};

struct TimelineCharacterChangeMaterialPoint final : CharacterPoint {
  using CharacterPoint::CharacterPoint;
  void Act(Character& character) override {
    if (!character.asset)
      throw std::runtime_error(
          fmt::format("表现{}修改无Asset的目标对象的材质，对象名臣为{} (a character without Asset has no material)",
                      timeline.config->ID, character.GetSceneObject().GetName()));
    character.asset->ChangeMaterial(materialType);
  }
  const int materialType = Int(1, "special material");
};
struct TimelineCharacterRevertMaterialPoint final : EndPoint<ModelPoint, 2> {
  using EndPoint::EndPoint;
  void Act(AssetComponent& model) override { model.RevertMaterial(materialType); }
  const int materialType = Int(1, "special material");
};

enum MaterialEffectType { FresnelEffect, DissolveEffect, GhostShadowEffect };
static constexpr const char* MaterialEffectName = "look (0 rim light, 1 dissolving, 2 after-images)";

struct TimelineCharacterMaterialEffectStartPoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override {
    switch (type) {
      case FresnelEffect: return model.OpenFresnelEffect(fresnelColor, rangeType);
      case DissolveEffect:
        model.OpenDissolve();
        return Dissolve(timeline, duration, totalDuration, [this](float amount) {
          if (AssetComponent* present = Find()) present->SetDissolve(amount);
        });
      case GhostShadowEffect:
        return model.OpenGhostShadow(totalDuration, perDuration, timeInterval, distanceIntervalSqr, ghostColor,
                                     colorIntensity, scale);
    }
  }

  const int type = Int(1, MaterialEffectName), rangeType = Int(2, "range of the rim light");
  const Color fresnelColor = ColorFrom(0, "color of the rim light");
  const float totalDuration = Float(0, "seconds of the other looks");
  const float perDuration = Float(1, "seconds of each image"), timeInterval = Float(2, "seconds between images"),
              distanceIntervalSqr = Float(3, "squared distance between images"),
              colorIntensity = Float(4, "their brightness");
  const Color ghostColor = ColorFrom(5, "their color");
  const float scale = Float(9, "their size");
  float duration = 0;
};

// Does nothing for after-images, which end by themselves.
struct TimelineCharacterMaterialEffectEndPoint final : ModelPoint {
  TimelineCharacterMaterialEffectEndPoint(Timeline& owner, const TimelinePointConfig& itsConfig)
      : ModelPoint(owner, itsConfig) {
    if (type == FresnelEffect)
      EndPointOf(Int(3, "start point of the rim light"));
    else if (type == DissolveEffect || type == GhostShadowEffect)
      EndPointOf(Int(2, StartPointName));
  }
  void Act(AssetComponent& model) override {
    if (type == FresnelEffect) model.CloseFresnelEffect(rangeType);
    if (type == DissolveEffect) model.CloseDissolve();
  }

  const int type = Int(1, MaterialEffectName);
  const int rangeType = Int(2, "range of the rim light, or start point of the other looks");
};

extern const std::vector<TimelinePointRow> TimelineCharacterPoints = {
    PointRow<TimelineCharacterAnimationPoint>(TimelinePointType::CharacterAnimation),
    PointRow<TimelineCharacterVisiblePoint>(TimelinePointType::CharacterVisible),
    PointRow<TimelineCharacterHighlightPoint>(TimelinePointType::CharacterHighlight),
    PointRow<TimelineCharacterChangeMaterialPoint>(TimelinePointType::CharacterChangeMaterial),
    PointRow<TimelineCharacterRevertMaterialPoint>(TimelinePointType::CharacterRevertMaterial),
    PointRow<TimelineCharacterPartInvisiblePoint>(TimelinePointType::CharacterPartInvisible),
    PointRow<TimelineCharacterPartVisiblePoint>(TimelinePointType::CharacterPartVisible),
    PointRow<TimelineCharacterAnimationPausePoint>(TimelinePointType::CharacterAnimationPause),
    PointRow<TimelineCharacterAnimationResumePoint>(TimelinePointType::CharacterAnimationResume),
    PointRow<TimelineCharacterPartAnimationPoint>(TimelinePointType::CharacterPartAnimation),
    PointRow<TimelineCharacterRagdollPoint>(TimelinePointType::CharacterRagdoll),
    PointRow<TimelineCharacterMaterialEffectStartPoint>(TimelinePointType::CharacterMaterialEffectStart),
    PointRow<TimelineCharacterMaterialEffectEndPoint>(TimelinePointType::CharacterMaterialEffectEnd),
    PointRow<TimelineCharacterAnimationWithOffsetPoint>(TimelinePointType::CharacterAnimationWithOffset),
    PointRow<TimelineCharacterBloodVisiblePoint>(TimelinePointType::CharacterBloodVisible),
};

}  // namespace Mordane::Timeline
