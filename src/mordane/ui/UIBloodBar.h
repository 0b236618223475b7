#pragma once
#include "mordane/engine/ui/Text.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Shows the health and the shield of a fighter. A loss shows at once, and a trail drains down to the new value. While
// there is a shield, the trail shows the loss of shield instead. Any image or text may be null.
class BloodBar : public Component {
 public:
  // Sets the current values and the maximums. A shield of 0 is none.
  void SetInitialBloodValue(int blood, std::optional<int> shield = {});
  void SetMaxBloodValue(int blood, int maxBlood);           // while there is a shield, the bar is not redrawn
  int GetRealBloodValue() const { return realBloodValue; }  // the health
  void SetRealBloodValue(int value);
  int GetShieldBloodValue() const { return shieldBloodValue; }  // the shield
  void SetShieldBloodValue(int value);

  void Update() override;
  void LateUpdate() override;

  Ref<Image> RealBlood;               // the health
  Ref<Image> ShieldBlood;             // the shield
  Ref<Image> TransitionBlood;         // the trail
  Ref<Text> RealBloodText;            // the health as a number
  float TotalTransitionDuration = 0;  // seconds that a full trail takes to drain
  bool AutoHide = false;              // hides the bar after AutoHideTime seconds, until a value is set again
  float AutoHideTime = 0;
  Ref<SceneObject> FollowTarget;  // an object in the world, over which the bar stays

 protected:
  enum class ShieldChange { Initial, Raised, Gone };
  virtual void ShowShield(ShieldChange change) = 0;
  virtual const Ref<Image>& GetShieldTrail() const = 0;
  virtual bool TellsMaximum() const = 0;  // in the text, after SetInitialBloodValue and a rise
  virtual bool ReappearsAtZeroHealth() const = 0;

  bool isHide = false;

 private:
  bool HasShield() const { return shieldBloodValue > 0; }
  float HealthFill() const;
  float ShieldFill() const;
  void ShowHealth(bool withMaximum) const;
  void StopTrailAt(int value);
  void Reappear();

  int realBloodValue = 0, shieldBloodValue = 0;
  float realBloodMaxValue = 0, shieldBloodMaxValue = 0;
  bool beganWithShield = false;  // its size then counts for all later shields; otherwise the largest value of each
  float transitionValue = 0, transitionSpeed = 0;  // of the trail, in points of health or shield
  bool inTransition = false;
  float showDuration = 0;  // seconds since a value was last set
};
DESCRIBE_CLASS(BloodBar)

// A bar whose shield has a row of its own.
class UIBloodBar : public BloodBar {
 public:
  bool GetIsHide() const { return isHide; }  // whether AutoHide has hidden it

  Ref<SceneObject> ShieldRoot;  // the shield's row
  Ref<Image> TransitionBlood2;  // the shield's trail

 private:
  void ShowShield(ShieldChange change) override;
  const Ref<Image>& GetShieldTrail() const override { return TransitionBlood2; }
  bool TellsMaximum() const override { return true; }
  bool ReappearsAtZeroHealth() const override { return false; }
};
DESCRIBE_CLASS(UIBloodBar)

// A bar whose shield covers the health. Both share one trail.
class UIBloodBarSingle : public BloodBar {
 private:
  void ShowShield(ShieldChange change) override;
  const Ref<Image>& GetShieldTrail() const override { return TransitionBlood; }
  bool TellsMaximum() const override { return false; }
  bool ReappearsAtZeroHealth() const override { return true; }
};
DESCRIBE(UIBloodBarSingle)

}  // namespace Mordane
