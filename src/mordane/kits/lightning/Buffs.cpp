#include "mordane/buffs/Blessings.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/kits/lightning/Events.h"

// The blessing of lightning. One buff makes an enemy a conductor; the others sit on the hero, keep its towers and
// change its skills.
namespace Mordane {

// Makes the carrier a conductor. Lightning may add its conductorDeliverBuffID to those that it hurts after one.
struct MDynamicBuffResultConfBlessLightningConductor : MDynamicBuffResultConfOf<50001, StateMarkColumns> {};
DESCRIBE(MDynamicBuffResultConfBlessLightningConductor)
using MDynamicBuffResultBlessLightningConductor =
    StateMark<MDynamicBuffResultConfBlessLightningConductor, EntitySpecialState::Conductor>;

// Towers

// Raises a tower when an effect asks for one, unless enough of them stand already.
struct MDynamicBuffResultConfBlessLightningBase : MDynamicBuffResultConfOf<50000> {
  SkillID lightningTowerSkillID;
  int lightningTowerMaxCount = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessLightningBase, lightningTowerSkillID, lightningTowerMaxCount)
struct MDynamicBuffResultBlessLightningBase final
    : CastKeeper<MDynamicBuffResultConfBlessLightningBase, FightEventArgsBlessLightningLightningTowerSkillCast,
                 FightEventArgsBlessLightningBaseCorrectRefresh> {
  using CastKeeper::CastKeeper;
  void RecorrectResult(BuffData& buff, KeptCasts& towers) const override {
    const auto answer = Ask<FightEventArgsBlessLightningBaseCorrect>(buff.carrier);
    towers.skillID = conf.lightningTowerSkillID;
    towers.maxCount = Saturated(int64_t{conf.lightningTowerMaxCount} + answer.lightningTowerExtraMaxCount);
  }
  void OnRequest(BuffData& buff, KeptCasts& towers, const Request& at) const override {
    towers.Cast(buff, {at.castPosition, at.castForward, at.castPosition});
  }
};

struct MDynamicBuffResultConfBlessLightningBaseCorrect : MDynamicBuffResultConfOf<50002> {
  CORRECTS(FightEventArgsBlessLightningBaseCorrect, lightningTowerExtraMaxCount)
  using Refresh = FightEventArgsBlessLightningBaseCorrectRefresh;
};
DESCRIBE(MDynamicBuffResultConfBlessLightningBaseCorrect, lightningTowerExtraMaxCount)

struct MDynamicBuffResultConfBlessLightningLightningTowerSkillCorrect : MDynamicBuffResultConfOf<50017> {
  CORRECTS(FightEventArgsBlessLightningLightningTowerSkillCorrect, extraComboCount, targetExtraMaxCount)
};
DESCRIBE(MDynamicBuffResultConfBlessLightningLightningTowerSkillCorrect, extraComboCount, targetExtraMaxCount)

// Arcs and balls

// Lets arcs leap on more often and farther, hurt a lone enemy more, and pass on the buff of conductors.
struct MDynamicBuffResultConfBlessLightningArcLightningCorrect : MDynamicBuffResultConfOf<50005> {
  CORRECTS(FightEventArgsBlessLightningArcLightningCorrect, extraBounceCount,
           extraBounceDamageRatioByHitSingle,  // if there is nobody to leap on to: for each leap that is lost
           conductorDeliverCount,              // how many get the conductorDeliverBuffID of the skill
           extraFilterRadiusRatio)
};
DESCRIBE(MDynamicBuffResultConfBlessLightningArcLightningCorrect, extraBounceCount, extraBounceDamageRatioByHitSingle,
         conductorDeliverCount, extraFilterRadiusRatio)

// Lets balls bounce more often and farther, hurt a lone enemy more, and pass on the buff of conductors.
struct MDynamicBuffResultConfBlessLightningBallLightningCorrect : MDynamicBuffResultConfOf<50012> {
  CORRECTS(FightEventArgsBlessLightningBallLightningCorrect, extraBounceCount,
           extraBounceDamageRatioByHitSingle,  // if there is nobody to bounce to: for each bounce that is lost
           conductorDeliverCount,              // how many get the conductorDeliverBuffID of the skill
           extraFilterRadiusRatio)
};
DESCRIBE(MDynamicBuffResultConfBlessLightningBallLightningCorrect, extraBounceCount, extraBounceDamageRatioByHitSingle,
         conductorDeliverCount, extraFilterRadiusRatio)

// Lets a ball hop more often and farther, off its caster, too, or split. Its row needs isSupportCorrect for that.
struct MDynamicBuffResultConfBlessLightningBallLightningCurveCorrect : MDynamicBuffResultConfOf<50013> {
  CORRECTS(FightEventArgsBlessLightningBallLightningCurveCorrect, extraBounceCount, extraFilterRadiusRatio,
           isSupportBounceSelf, isSupportCollideSplit)
};
DESCRIBE(MDynamicBuffResultConfBlessLightningBallLightningCurveCorrect, extraBounceCount, extraFilterRadiusRatio,
         isSupportBounceSelf, isSupportCollideSplit)

struct BounceDamageColumns {
  int extraDamageRatioByBounceIndex = 0;  // for each bounce that the ball has made
  void AddTo(auto& answer) const {
    AddColumn(answer.extraDamageRatio, Saturated(int64_t{answer.bounceIndex} * extraDamageRatioByBounceIndex));
  }
};
DESCRIBE(BounceDamageColumns, extraDamageRatioByBounceIndex)

// A ball hurts more with each bounce.
struct MDynamicBuffResultConfBlessLightningBallLightningDamageCorrect
    : MDynamicBuffResultConfOf<50010, BounceDamageColumns> {
  using Args = FightEventArgsBlessLightningBallLightningDamageCorrect;
};
DESCRIBE(MDynamicBuffResultConfBlessLightningBallLightningDamageCorrect)

// A hopping ball hurts more with each bounce.
struct MDynamicBuffResultConfBlessLightningBallLightningCurveDamageCorrect
    : MDynamicBuffResultConfOf<50014, BounceDamageColumns> {
  using Args = FightEventArgsBlessLightningBallLightningCurveDamageCorrect;
};
DESCRIBE(MDynamicBuffResultConfBlessLightningBallLightningCurveDamageCorrect)

// Thunder and plasma fields

struct MDynamicBuffResultConfBlessLightningThunderCorrect : MDynamicBuffResultConfOf<50006, RollColumns> {
  CORRECTS(FightEventArgsBlessLightningThunderCorrect, extraComboCount, extraRangeRatio)
};
DESCRIBE(MDynamicBuffResultConfBlessLightningThunderCorrect, extraComboCount, extraRangeRatio)

// Repeats and widens the thunder, or lets it strike over an area or in its special way.
struct MDynamicBuffResultConfBlessLightningThunderMixCorrect : MDynamicBuffResultConfOf<50015, RollColumns> {
  CORRECTS(FightEventArgsBlessLightningThunderMixCorrect, extraComboCount, extraRangeRatio, isOpenRangeEffect,
           isOpenSpeicalEffect)
};
DESCRIBE(MDynamicBuffResultConfBlessLightningThunderMixCorrect, extraComboCount, extraRangeRatio, isOpenRangeEffect,
         isOpenSpeicalEffect)

struct CrowdDamageColumns {
  int extraDamageRatioByRangeTargets = 0;  // for each target in the area
  void AddTo(auto& answer) const {
    AddColumn(answer.extraDamageRatio, Saturated(int64_t{answer.damageTargetCount} * extraDamageRatioByRangeTargets));
  }
};
DESCRIBE(CrowdDamageColumns, extraDamageRatioByRangeTargets)

// Each strike of thunder hurts more for every target in its area.
struct MDynamicBuffResultConfBlessLightningThunderDamageCorrect : MDynamicBuffResultConfOf<50011, CrowdDamageColumns> {
  using Args = FightEventArgsBlessLightningThunderDamageCorrect;
};
DESCRIBE(MDynamicBuffResultConfBlessLightningThunderDamageCorrect)

// Each strike of the mixed thunder hurts more for every target in its area.
struct MDynamicBuffResultConfBlessLightningThunderMixDamageCorrect
    : MDynamicBuffResultConfOf<50016, CrowdDamageColumns> {
  using Args = FightEventArgsBlessLightningThunderMixDamageCorrect;
};
DESCRIBE(MDynamicBuffResultConfBlessLightningThunderMixDamageCorrect)

struct MDynamicBuffResultConfBlessLightningPlasmaFieldSkillCorrect : MDynamicBuffResultConfOf<50018> {
  CORRECTS(FightEventArgsBlessLightningPlasmaFieldSkillCorrect, annulusWidthExtraRatio, radiusExtraRatio,
           speedExtraRatio)
};
DESCRIBE(MDynamicBuffResultConfBlessLightningPlasmaFieldSkillCorrect, annulusWidthExtraRatio, radiusExtraRatio,
         speedExtraRatio)

extern const Rows LightningBuffs = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessLightningConductor>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessLightningBase>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningBaseCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningLightningTowerSkillCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningArcLightningCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningBallLightningCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningBallLightningCurveCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningBallLightningDamageCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningBallLightningCurveDamageCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningThunderCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningThunderMixCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningThunderDamageCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningThunderMixDamageCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessLightningPlasmaFieldSkillCorrect>>(),
};

}  // namespace Mordane
