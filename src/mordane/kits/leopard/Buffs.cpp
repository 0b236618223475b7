#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/kits/leopard/Events.h"
#include "mordane/math/FightMathUtils.h"
#include "mordane/presentation/TimelineManager.h"

// Buffs that react to the Leopard's arrows, and buffs that change its shots and skills.
namespace Mordane {

namespace {

int CountStuckArrows(const Fighter& target) {
  return target.attrComponent->GetAttr(AttrType::HeroLeopardArrowDependCount);
}

}  // namespace

// Stuck arrows

// Fires effects at each enemy that an arrow sticks in.
struct MDynamicBuffResultConfHeroLeopardArrowDependEffect : MDynamicBuffResultConfOf<10044> {
  bool isDropDepend = false;  // only for arrows that jump from the ground
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardArrowDependEffect, isDropDepend, effectConfs)
struct MDynamicBuffResultHeroLeopardArrowDependEffect final
    : Answer<MDynamicBuffResultConfHeroLeopardArrowDependEffect, FightEventArgsHeroLeopardArrowDependTarget> {
  using Answer::Answer;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    if (args.isDropDepend || !conf.isDropDepend) FireAt(buff, effects, args.target);
  }
};

// Fires effects for every triggerPerDependCount arrows that stick in one enemy.
struct MDynamicBuffResultConfHeroLeopardArrowDependCountChange : MDynamicBuffResultConfOf<10035> {
  int triggerPerDependCount = 0;  // below 1: never
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardArrowDependCountChange, triggerPerDependCount, effectConfs)
struct MDynamicBuffResultHeroLeopardArrowDependCountChange final
    : Answer<MDynamicBuffResultConfHeroLeopardArrowDependCountChange,
             FightEventArgsHeroLeopardArrowDependCountChangeTarget> {
  using Answer::Answer;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    const int step = conf.triggerPerDependCount;
    if (step < 1) return;
    for (int i = LimitedCount(args.newCount / step - args.oldCount / step); i > 0; --i)
      FireAt(buff, effects, args.target);
  }
};

// Hurts an enemy once when its arrows leave it.
struct MDynamicBuffResultConfHeroLeopardArrowTargetDependBeRecycled : MDynamicBuffResultConfOf<10046> {
  Ref<DamageConf> damageConf;
  Ref<DamageExpressionConf> damageExpressionConf;
  int recycleDamageRatio = 0;  // more for each arrow after the first
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardArrowTargetDependBeRecycled, damageConf, damageExpressionConf,
         recycleDamageRatio)
struct MDynamicBuffResultHeroLeopardArrowTargetDependBeRecycled final
    : Answer<MDynamicBuffResultConfHeroLeopardArrowTargetDependBeRecycled,
             FightEventArgsHeroLeopardArrowDependBeRecycledTarget> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!conf.damageConf) return;
    const RoleSnapshot snapshot(buff.carrier);
    DamageParams params = GetDamageFrom(buff);
    params.extraDamageRatio = Saturated(int64_t{conf.recycleDamageRatio} * (args.dependCount - 1));
    DamageResult result;
    if (DamageManager::TakeSingleDamage(snapshot, args.target, *conf.damageConf, conf.damageExpressionConf.Get(),
                                        params, result))
      DamageManager::TriggerDamageEvent(snapshot, {&result, 1}, params);
  }
};

// Strikes hurt more for each arrow in their target.
struct MDynamicBuffResultConfHeroLeopardDamageResultCorrect : MDynamicBuffResultConfOf<10036> {
  int dependMaxcount = 0;  // arrows that count; below 1 means all
  int damageRatioPerDependCount = 0;
  TimelineID targetExpID;
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardDamageResultCorrect, dependMaxcount, damageRatioPerDependCount, targetExpID)
struct MDynamicBuffResultHeroLeopardDamageResultCorrect final
    : Answer<MDynamicBuffResultConfHeroLeopardDamageResultCorrect, FightEventArgsDamageResultCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData&) const override {
    const Fighter& target = args.damageTarget;
    const int count = Limited(CountStuckArrows(target), conf.dependMaxcount);
    if (count <= 0 || !GetUsedSkill(args)) return;
    AddColumn(args.extraDamageRatio, Saturated(int64_t{count} * conf.damageRatioPerDependCount));
    if (conf.targetExpID != 0)
      TimelineManager::PlayTimeline(
          conf.targetExpID, TimelineData::Create(target.CharacterID, target.GetPosition(), target.GetForward()));
  }
};

// Fires effects at each target that a strike hurts and that enough arrows stick in.
struct MDynamicBuffResultConfHeroLeopardSkillDamage : MDynamicBuffResultConfOf<10034, TypesAndBlessColumns> {
  int targetArrowDependCountGTE = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardSkillDamage, targetArrowDependCountGTE, effectConfs)
struct MDynamicBuffResultHeroLeopardSkillDamage final
    : Answer<MDynamicBuffResultConfHeroLeopardSkillDamage, FightEventArgsDamage> {
  using Answer::Answer;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!GetAcceptedSkill(conf, args)) return;
    for (const DamageResult& hit : args.damageResults)
      if (DamageManager::IsCauseActualDamage(hit) &&
          IsWithin(CountStuckArrows(*hit.target), conf.targetArrowDependCountGTE, 0))
        FireAt(buff, effects, *hit.target);
  }
};

// Arrows in flight

// Marks an enemy. Special arrows seek it until one of them hurts it.
struct MDynamicBuffResultHeroLeopardArrowMark final
    : Answer<Named<MDynamicBuffResultConfOf<10015>, "MDynamicBuffResultConfHeroLeopardArrowMark">,
             FightEventArgsHeroLeopardArrowMarkRemove> {
  using Answer::Answer;
  void Apply(BuffData& buff) override {
    Answer::Apply(buff);
    buff.HoldAttrs(this, buff.carrier, {{AttrType::HeroLeopardArrowMark, 1}});
  }
  void OnEvent(Args&, BuffData& buff) const override { BuffManager::StopBuff(buff); }
};

// Fires effects at the Leopard some time after a reload, if the arrows that came back by then hit enough enemies on
// their way.
struct MDynamicBuffResultConfHeroLeopardArrowRecycleCalculate : MDynamicBuffResultConfOf<10042> {
  int totalTime = 0;
  int targetCountGTE = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardArrowRecycleCalculate, totalTime, targetCountGTE, effectConfs)
struct MDynamicBuffResultHeroLeopardArrowRecycleCalculate final
    : Answer<MDynamicBuffResultConfHeroLeopardArrowRecycleCalculate, FightEventArgsHeroLeopardArrowRecycleFinish> {
  using Answer::Answer;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  using Return = FightEventArgsHeroLeopardArrowRecycleCollide;
  void OnEvent(Args&, BuffData& buff) const override {
    if (buff.IsTimerRunning(this)) return;
    int& hitCount = buff.State<int>(this) = 0;
    buff.On(this, buff.carrier, [&hitCount](Return& args) { hitCount += args.collideCount; });
    buff.After(this, conf.totalTime, [this, &buff, &hitCount] {
      buff.StopListening<Return>(this);
      if (hitCount >= conf.targetCountGTE) FireAt(buff, effects, buff.carrier);
    });
  }
};

// Fires effects where a skewering arrow drops, if it met enough enemies.
struct MDynamicBuffResultConfHeroLeopardArrowKebabFlyEnd : MDynamicBuffResultConfOf<10041> {
  int targetCountGTE = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardArrowKebabFlyEnd, targetCountGTE, effectConfs)
struct MDynamicBuffResultHeroLeopardArrowKebabFlyEnd final
    : Answer<MDynamicBuffResultConfHeroLeopardArrowKebabFlyEnd, FightEventArgsHeroLeopardArrowKebabFlyEnd> {
  using Answer::Answer;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    if (args.collideCount < conf.targetCountGTE) return;
    const Fighter& hero = buff.carrier;
    const Vector3 forward = FightMathUtils::Normalized2D(args.bulletPosition - hero.GetPosition(), hero.GetForward());
    buff.Fire(effects, RoleSnapshot(hero), hero.GetPosition(), forward, args.bulletPosition);
  }
};

// Corrections of arrows

// Lets special arrows fly on through those they hit, bounce, or seek marked enemies.
struct MDynamicBuffResultConfHeroLeopardArrowSpecialCorrect : MDynamicBuffResultConfOf<10010> {
  CORRECTS(FightEventArgsHeroLeopardArrowSpecialCorrect, isOpenCross, isOpenReflect, isOpenSearchTarget,
           isOpenBulletMarkKeep)  // takes the mark from nobody
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardArrowSpecialCorrect, isOpenCross, isOpenReflect, isOpenSearchTarget,
         isOpenBulletMarkKeep)
// Lets skewering arrows bounce off enemies with the attribute BulletReflectEntityCollide.
struct MDynamicBuffResultConfHeroLeopardArrowKebabCorrect : MDynamicBuffResultConfOf<10012> {
  CORRECTS(FightEventArgsHeroLeopardArrowKebabCorrect, isOpenReflect)
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardArrowKebabCorrect, isOpenReflect)

// A skewering arrow hurts more with each enemy that it meets, even the first.
struct MDynamicBuffResultConfHeroLeopardArrowKebabCrossDamageCorrect : MDynamicBuffResultConfOf<10047> {
  using Args = FightEventArgsHeroLeopardArrowKebabCrossDamageCorrect;
  int extraCrossDamageRatio = 0;
  int crossDamageMaxStackCount = 0;  // below 1 means no extra damage
  void AddTo(Args& answer) const {
    const int64_t count = LimitedOrNone(int64_t{answer.crossIndex} + 1, crossDamageMaxStackCount);
    AddColumn(answer.extraCrossDamageRatio, Saturated(count * extraCrossDamageRatio));
  }
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardArrowKebabCrossDamageCorrect, extraCrossDamageRatio, crossDamageMaxStackCount)

// Corrections of skills

// Lets a common attack shoot further arrows, as long as there are any in the quiver.
struct MDynamicBuffResultConfHeroLeopardSkillCommonAttackCorrect : MDynamicBuffResultConfOf<10062> {
  CORRECTS(FightEventArgsHeroLeopardSkillCommonAttackCorrect, extraComboCount)
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardSkillCommonAttackCorrect, extraComboCount)
// Adds arrows to the fan, if its timeline has a hit frame for each, or repeats the whole fan.
struct MDynamicBuffResultConfHeroLeopardSkillSpecialAttackCorrect : MDynamicBuffResultConfOf<10013> {
  CORRECTS(FightEventArgsHeroLeopardSkillSpecialAttackCorrect, extraBulletCount, extraComboCount)
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardSkillSpecialAttackCorrect, extraBulletCount, extraComboCount)
// Positive ratios make the charge longer, and the time at its end in which the arrow skewers.
struct MDynamicBuffResultConfHeroLeopardSkillCommonAttackChargeCorrect : MDynamicBuffResultConfOf<10040> {
  CORRECTS(FightEventArgsHeroLeopardSkillCommonAttackChargeCorrect, chargeRatio, chargePerfectRatio)
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardSkillCommonAttackChargeCorrect, chargeRatio, chargePerfectRatio)
// Lets the charge begin with more arrows, or with all. A positive extraChargeSpeedRatio makes it slower.
struct MDynamicBuffResultConfHeroLeopardChargeArrowChargeStateCorrect : MDynamicBuffResultConfOf<10049, MaxUsesColumn> {
  CORRECTS(FightEventArgsHeroLeopardChargeArrowChargeStateCorrect, extraInitArrowCount, extraChargeSpeedRatio,
           isInitFullArrow)
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardChargeArrowChargeStateCorrect, extraInitArrowCount, extraChargeSpeedRatio,
         isInitFullArrow)

// The charged arrow gains attributes for the time that the bow was drawn.
struct MDynamicBuffResultConfHeroLeopardSkillCommonAttackChargeCastStateCorrect : MDynamicBuffResultConfOf<10061> {
  using Args = FightEventArgsHeroLeopardSkillCommonAttackChargeCastStateCorrect;
  int stackPerChargeTime = 0;  // milliseconds for each stack
  int stackMaxCount = 0;       // below 1: no limit
  AttrPairs attrsPerStack;
  void AddTo(Args& shot) const {
    const int count = std::max(0, GetStackCount(shot.chargeTime, stackPerChargeTime, stackMaxCount));
    shot.casterSnapshot.ModifyAttrs(attrsPerStack, count);
  }
};
DESCRIBE(MDynamicBuffResultConfHeroLeopardSkillCommonAttackChargeCastStateCorrect, stackPerChargeTime, stackMaxCount,
         attrsPerStack)

extern const Rows LeopardBuffs = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroLeopardArrowDependEffect>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroLeopardArrowDependCountChange>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroLeopardArrowTargetDependBeRecycled>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroLeopardDamageResultCorrect>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroLeopardSkillDamage>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroLeopardArrowMark>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroLeopardArrowRecycleCalculate>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroLeopardArrowKebabFlyEnd>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroLeopardArrowSpecialCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroLeopardArrowKebabCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroLeopardArrowKebabCrossDamageCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroLeopardSkillCommonAttackCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroLeopardSkillSpecialAttackCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroLeopardSkillCommonAttackChargeCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroLeopardChargeArrowChargeStateCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroLeopardSkillCommonAttackChargeCastStateCorrect>>(),
};

}  // namespace Mordane
