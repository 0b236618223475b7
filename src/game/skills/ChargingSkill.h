#pragma once
#include "skills/SkillFrame.h"

namespace Mordane {

struct ChargeColumns {
  int chargeExpID = 0;  // shown meanwhile, or 0
  int chargeTotalTime = 0;
};
DESCRIBE(ChargeColumns, chargeExpID, chargeTotalTime)

// A skill that charges while its button is held, and is cast later or not at all. Whatever belongs to the charge is
// held by `charging`, so that it ends with it.
class ChargingSkill : public SkillFrame {
 public:
  template <class Conf>
  ChargingSkill(Skill& owner, const CastPlan& itsPlan, const Conf& conf)
      : SkillFrame(owner, itsPlan, conf), charging(&static_cast<const ChargeColumns&>(conf)) {}

  void OnFinishCharge(Character& entity, SkillData& cast) override;

 protected:
  struct Charge {
    int time = 0;  // milliseconds of the cast; goes on when the charge is full
    int totalTime = 1;
    int speedRatio = 10000;
    bool isOver = false;  // the skill was cast
    float GetProgress() const { return std::min(1.0f, static_cast<float>(time) / static_cast<float>(totalTime)); }
  };

  // Before it begins: asks the caster's buffs, and gives the caster what it has meanwhile.
  virtual void OnChargeStart(SkillData&, Character& /*caster*/, Charge&) {}
  virtual void OnCharge(SkillData&, Character& /*caster*/, Charge&) {}     // in each tick
  virtual void OnRelease(SkillData&, Character& /*caster*/, Charge&) = 0;  // while it charges
  virtual void OnReleaseAgain(SkillData&) {}                               // after the charge

  bool Begin(SkillData& cast) override;
  void CastCharged(SkillData& cast);
  // On the picture of the charge: how full it is, and how far it would reach.
  void ShowProgress(SkillData& cast, float progress, std::optional<float> length = {});

  const ChargeColumns* const charging;
};

}  // namespace Mordane
