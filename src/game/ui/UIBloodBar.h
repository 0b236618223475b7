#pragma once
#include "Mordane.h"
#include "engine/ui/Text.h"

namespace Mordane {

// Health and shield of a fighter. A loss shows at once, and a trailing bar drains down to it; while there is a shield,
// it is the shield's loss that trails. Images and texts that are not set are passed over.
class BloodBar : public Component {
 public:
  // These are the maximums, too.
  void SetInitialBloodValue(int blood, std::optional<int> shield = {});
  void SetMaxBloodValue(int blood, int maxBlood);  // shows nothing new while there is a shield
  int GetRealBloodValue() const { return realBloodValue; }
  void SetRealBloodValue(int value);
  int GetShieldBloodValue() const { return shieldBloodValue; }
  void SetShieldBloodValue(int value);

  void Update() override;
  void LateUpdate() override;

  Ref<Image> RealBlood, ShieldBlood, TransitionBlood;
  Ref<Text> RealBloodText;
  float TotalTransitionDuration = 0;  // seconds in which a whole bar drains
  bool AutoHide = false;              // after AutoHideTime seconds without a write, until the next one
  float AutoHideTime = 0;
  Ref<SceneObject> FollowTarget;  // in the world: the bar stands over it

 protected:
  enum class ShieldChange { Initial, Raised, Gone };
  virtual void ShowShield(ShieldChange change) = 0;
  virtual const Ref<Image>& GetShieldTrail() const = 0;
  virtual bool TellsMaximum() const = 0;  // in the text, at the start and after a rise
  virtual bool ReturnsWithoutHealth() const = 0;

  bool isHide = false;

 private:
  bool HasShield() const { return shieldBloodValue > 0; }
  float HealthFill() const { return static_cast<float>(realBloodValue) / realBloodMaxValue; }
  float ShieldFill() const { return static_cast<float>(shieldBloodValue) / shieldBloodMaxValue; }
  void ShowHealth(bool withMaximum) const;
  void RestTrailAt(int value);
  void Reappear();

  int realBloodValue = 0, shieldBloodValue = 0;
  float realBloodMaxValue = 0, shieldBloodMaxValue = 0;
  float transitionValue = 0, transitionSpeed = 0;  // of the trail, in points of health or shield
  bool inTransition = false;
  float showDuration = 0;  // since the last write
};
DESCRIBE_CLASS(BloodBar)

// The shield has a row of its own.
class UIBloodBar : public BloodBar {
 public:
  bool GetIsHide() const { return isHide; }

  Ref<SceneObject> ShieldRoot;  // the row
  Ref<Image> TransitionBlood2;  // its trail

 private:
  void ShowShield(ShieldChange change) override;
  const Ref<Image>& GetShieldTrail() const override { return TransitionBlood2; }
  bool TellsMaximum() const override { return true; }
  bool ReturnsWithoutHealth() const override { return false; }
};
DESCRIBE_CLASS(UIBloodBar)

// The shield covers the health, and both share one trail.
class UIBloodBarSingle : public BloodBar {
 private:
  void ShowShield(ShieldChange change) override;
  const Ref<Image>& GetShieldTrail() const override { return TransitionBlood; }
  bool TellsMaximum() const override { return false; }
  bool ReturnsWithoutHealth() const override { return true; }
};
DESCRIBE(UIBloodBarSingle)

}  // namespace Mordane
