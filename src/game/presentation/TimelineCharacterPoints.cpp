#include "fight/CallCharacterScript.h"
#include "presentation/TimelinePoints.h"

namespace Mordane::Timeline {

// Whether it shows

struct TimelineCharacterVisiblePoint final : CharacterPoint {
  using CharacterPoint::CharacterPoint;
  void Act(Character& character) override { character.SetVisible(Flag(1)); }
};

struct TimelineCharacterPartInvisiblePoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override { model.HidePart(Int(1)); }
};
struct TimelineCharacterPartVisiblePoint final : EndPoint<ModelPoint, 2> {
  using EndPoint::EndPoint;
  void Act(AssetComponent& model) override { model.ShowPart(Int(1)); }
};

struct TimelineCharacterBloodVisiblePoint final : CharacterPoint {
  using CharacterPoint::CharacterPoint;
  void Act(Character& character) override {
    CallCharacterScript(&character, Flag(1) ? "showBloodBar" : "hideBloodBar");
  }
};

// Animations

class TimelineCharacterAnimationPoint final : public ModelPoint {
 public:
  TimelineCharacterAnimationPoint(Timeline& owner, const TimelinePointConfig& itsConfig)
      : ModelPoint(owner, itsConfig) {
    if (dynamicEnd) timeline.reorderPoints = true;
  }

  void OnPreReorder() override {
    if (!dynamicEnd || !relatedPoint) return;
    const AssetComponent* model = Find();
    const int count = model ? GetFrameCount(*model) : 0;
    // A fight must not depend on whether the model is there yet.
    relatedPoint->frame = count > 0 ? frame + count : relatedPoint->config.Frame;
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
  // The parameters from here on are the animations after which this one may play; none: after any.
  bool MayFollow(int currentHash) const {
    constexpr ptrdiff_t first = 6;
    const auto& all = config.IntParams;
    return std::ssize(all) <= first || std::find(all.begin() + first, all.end(), currentHash) != all.end();
  }

  const int animationHash = Int(1);
  const bool alwaysAnimate = Flag(2);
  const bool immediately = Flag(3);
  const bool dynamicEnd = Flag(4);  // the related point moves to the frame in which the animation ends
  const int endingAnimationHash = Int(5);
  float animationSpeed = 1;
};

struct TimelineCharacterAnimationWithOffsetPoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override { model.PlayAnimationWithOffset(Int(1), Float(0)); }
};
struct TimelineCharacterPartAnimationPoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override { model.PlayPartAnimation(Int(2), Int(1)); }
};

struct TimelineCharacterAnimationPausePoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override { model.PauseAnimationByTimeline(); }
  void OnTimelineDestroy() override {
    RunEndPoint();
    AssetComponent* const model = executed && config.IntParams.size() > 1 ? Find() : nullptr;
    if (model) model->PlayAnimation(Int(1), 0);
  }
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
  void Act(AssetComponent& model) override { model.Highlight(ColorFrom(0), Float(4), Float(5), Float(6)); }
};

struct TimelineCharacterChangeMaterialPoint final : CharacterPoint {
  using CharacterPoint::CharacterPoint;
  void Act(Character& character) override {
    if (!character.asset)
      throw std::runtime_error(fmt::format("表现{}修改无Asset的目标对象的材质，对象名臣为{}", timeline.config->ID,
                                           character.GetSceneObject().GetName()));
    character.asset->ChangeMaterial(Int(1));
  }
};
struct TimelineCharacterRevertMaterialPoint final : EndPoint<ModelPoint, 2> {
  using EndPoint::EndPoint;
  void Act(AssetComponent& model) override { model.RevertMaterial(Int(1)); }
};

enum MaterialEffectType { FresnelEffect, DissolveEffect, GhostShadowEffect };

struct TimelineCharacterMaterialEffectStartPoint final : ModelPoint {
  using ModelPoint::ModelPoint;
  void Act(AssetComponent& model) override {
    switch (Int(1)) {
      case FresnelEffect: return model.OpenFresnelEffect(ColorFrom(0), Int(2));
      case DissolveEffect:
        model.OpenDissolve();
        return Dissolve(timeline, duration, Float(0), [this](float amount) {
          if (AssetComponent* present = Find()) present->SetDissolve(amount);
        });
      case GhostShadowEffect:
        return model.OpenGhostShadow(Float(0), Float(1), Float(2), Float(3), ColorFrom(5), Float(4), Float(9));
    }
  }

  float duration = 0;
};

// An after-image ends by itself.
struct TimelineCharacterMaterialEffectEndPoint final : ModelPoint {
  TimelineCharacterMaterialEffectEndPoint(Timeline& owner, const TimelinePointConfig& itsConfig)
      : ModelPoint(owner, itsConfig) {
    if (type == FresnelEffect)
      EndPointOf(Int(3));
    else if (type == DissolveEffect || type == GhostShadowEffect)
      EndPointOf(Int(2));
  }
  void Act(AssetComponent& model) override {
    if (type == FresnelEffect) model.CloseFresnelEffect(Int(2));
    if (type == DissolveEffect) model.CloseDissolve();
  }

  const int type = Int(1);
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
