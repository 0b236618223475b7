#pragma once
#include "mordane/skills/SkillFrame.h"

namespace Mordane {

struct ChargeColumns {
  TimelineID chargeExpID;   // timeline shown during the charge; 0 for none
  int chargeTotalTime = 0;  // milliseconds of a full charge
};
DESCRIBE(ChargeColumns, chargeExpID, chargeTotalTime)

// A skill that charges while its button is held, and is cast after the charge or not at all. Everything that belongs to
// the charge is held by `charging`, so it ends with the charge.
class ChargingSkill : public SkillFrame {
 public:
  template <class Conf>
  ChargingSkill(Skill& owner, const CastPlan& itsPlan, const Conf& conf)
      : SkillFrame(owner, itsPlan, conf), charging(&static_cast<const ChargeColumns&>(conf)) {}

  void OnFinishCharge(Fighter& fighter, SkillData& cast) override;

 protected:
  struct Charge {
    int time = 0;  // milliseconds in the time of the cast; runs on when the charge is full
    int totalTime = 1;
    int speedRatio = 10000;
    bool isReleased = false;  // before the charge had begun, by a buff that heard of it
    bool isOver = false;      // the skill was cast
    float GetProgress() const { return std::min(1.0f, static_cast<float>(time) / static_cast<float>(totalTime)); }
  };

  // Called before the charge begins. Lets the caster's buffs correct it and gives the caster what it has during the
  // charge.
  virtual void OnChargeStart(SkillData&, Fighter& /*caster*/, Charge&) {}
  virtual void OnCharge(SkillData&, Fighter& /*caster*/, Charge&) {}     // called in each tick of the charge
  virtual void OnRelease(SkillData&, Fighter& /*caster*/, Charge&) = 0;  // the button is released during the charge
  virtual void OnReleaseAgain(SkillData&) {}  // the button is released after the skill was cast

  bool Begin(SkillData& cast) override;
  void CastCharged(SkillData& cast);
  // Shows on the timeline of the charge how full it is and, if given, how far the skill would reach.
  void ShowProgress(SkillData& cast, float progress, std::optional<float> length = {});

  const ChargeColumns* const charging;
};

}  // namespace Mordane
