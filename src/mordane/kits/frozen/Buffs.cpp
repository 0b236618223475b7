#include "mordane/buffs/BuffFrame.h"
#include "mordane/buffs/States.h"
#include "mordane/fight/FightOutputManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Buff.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/kits/frozen/Events.h"

// The blessing of frost. Cold piles up on an enemy until it freezes. The freeze tells the leader of its caster of each
// step. This leader is the hero, whose other buffs react. Times are milliseconds.
namespace Mordane {

// On the enemy

// Freezes the enemy when it is added again with full stacks, or when an effect says so, but never at its start.
struct MDynamicBuffResultConfBlessFrozenColdEffect : MDynamicBuffResultConfOf<50501> {
  int stackMaxCount = 0;  // at least 1
  AttrPairs extraAttrs;   // once, not for each stack
  BuffID freezeBuffID;
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenColdEffect, stackMaxCount, extraAttrs, freezeBuffID)
struct MDynamicBuffResultBlessFrozenColdEffect final : BuffResultOf<MDynamicBuffResultConfBlessFrozenColdEffect> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    buff.On(this, buff.carrier,
            [this, &buff](FightEventArgsBlessFrozenColdToFreeze&) { GiveWay(buff, this, conf.freezeBuffID); });
    buff.State<StackCounter>(this).Start(buff, std::max(1, conf.stackMaxCount));
    buff.behaviour.RefreshDisplayInfo(buff);
    buff.HoldAttrs(this, buff.carrier, conf.extraAttrs);
    buff.HoldSpecialState(this, buff.carrier, EntitySpecialState::Cold, buff.GetCasterGID());
  }
  void OnStack(BuffData& buff, int stackCount, const BuffParams&) override {
    buff.State<StackCounter>(this).Add(buff, stackCount);
    if (buff.stackCount >= conf.stackMaxCount) GiveWay(buff, this, conf.freezeBuffID);
  }
};

// An enemy with the attribute Endure can't be frozen, unless buffs of the hero give a cooldown for that and it is over.
struct MDynamicBuffResultConfBlessFrozenFreezeEffect : MDynamicBuffResultConfOf<50502> {
  int beDamagedMaxCount = 0;  // strikes of heroes that break the ice; below 1: the first
  TimelineID freezeExpID;
  AttrPairs freezeAttrs;
  int freezeTotalTime = 0;
  int endureFreezeTotalTime = 0;  // for an enemy with the attribute Endure
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenFreezeEffect, beDamagedMaxCount, freezeExpID, freezeAttrs, freezeTotalTime,
         endureFreezeTotalTime)
struct MDynamicBuffResultBlessFrozenFreezeEffect final : BuffResultOf<MDynamicBuffResultConfBlessFrozenFreezeEffect> {
  using BuffResultOf::BuffResultOf;
  enum Timer { Thaw, Break };
  struct Ice {
    int64_t strikesLeft = 0;
    bool isShown = false;  // the scripts show it
  };

  bool OnStart(BuffData& buff) override {
    const auto answer = AskCasterLeader<FightEventArgsBlessFrozenFreezeEffectCorrect>(buff);
    if (buff.isStop) return false;
    int totalTime = conf.freezeTotalTime;
    if (buff.GetAttr(AttrType::Endure) > 0) {
      int64_t& lastFreezeTime = buff.carrier.attrComponent.Get()->lastFreezeTime;
      if (answer.endureFreezeCDTime <= 0 || lastFreezeTime + answer.endureFreezeCDTime >= FightBattleManager::GetTime())
        return false;
      lastFreezeTime = FightBattleManager::GetTime();
      totalTime = Saturated(int64_t{conf.endureFreezeTotalTime} + answer.endureFreezeExtraTime);
    }
    buff.State<Ice>(this).strikesLeft = int64_t{conf.beDamagedMaxCount} + answer.extraBeDamagedMaxCount;
    StartFreeze(buff, totalTime);
    return true;
  }
  void OnClear(BuffData& buff) override {
    if (buff.State<Ice>(this).isShown) FightOutputManager::OnBlessFrozenFreezeStop(buff.carrier);
    if (buff.isFinish) TellLeader<FightEventArgsBlessFrozenFreezeOtherFinished>(buff);
  }

  void StartFreeze(BuffData& buff, int totalTime) const {
    Fighter& enemy = buff.carrier;
    buff.On(this, enemy, [this, &buff](FightEventArgsBeDamaged& args) { OnBeDamaged(buff, args); });
    buff.On(this, enemy,
            [&buff](FightEventArgsHPRatioChange&) { TellLeader<FightEventArgsBlessFrozenFreezeOtherHPChange>(buff); });
    buff.On(this, enemy,
            [&buff](FightEventArgsAfterDead&) { TellLeader<FightEventArgsBlessFrozenFreezeOtherDead>(buff); });
    buff.On(this, enemy, [&buff](FightEventArgsBlessFrozenFreezeFinish&) { BuffManager::FinishBuff(buff); });
    FinishAfter(buff, totalTime, Thaw);

    buff.HoldSpecialState(this, enemy, EntitySpecialState::Freeze, buff.GetCasterGID());
    buff.HoldAttrs(this, enemy, conf.freezeAttrs);
    buff.Play(this, conf.freezeExpID, CreateTimelineData(buff));
    if (buff.isStop) return;  // the scripts would never hear of the end
    buff.State<Ice>(this).isShown = true;
    FightOutputManager::OnBlessFrozenFreezeStart(enemy, totalTime);
    if (!buff.isStop) AskCasterLeader<FightEventArgsBlessFrozenFreezeOtherStart>(buff);
    if (!buff.isStop) TellLeader<FightEventArgsBlessFrozenFreezeOtherHPChange>(buff);
  }
  // The ice breaks in the next tick, so that all hits of the last strike meet a frozen enemy.
  void OnBeDamaged(BuffData& buff, const FightEventArgsBeDamaged& args) const {
    if (args.casterSnapshot.unitType != FightUnitType::Hero || !GetUsedSkill(args)) return;
    if (--buff.State<Ice>(this).strikesLeft <= 0 && !buff.IsTimerRunning(this, Break)) FinishAfter(buff, 0, Break);
  }
  void FinishAfter(BuffData& buff, int ms, Timer timer) const {
    buff.After(this, ms, [&buff] { BuffManager::FinishBuff(buff); }, timer);
  }
  template <class Notice>
  static void TellLeader(const BuffData& buff) {
    AskCasterLeader(buff, Notice{.entity = buff.carrier});
  }
};

// On the hero: what follows a freeze or a death

// Fires effects from the place of an enemy that thaws, or dies frozen. All enemies share one cooldown.
struct MDynamicBuffResultConfBlessFrozenOtherFinishedOrDead : MDynamicBuffResultConfOf<50518> {
  int triggerInterval = 0;
  int probability = 0;  // 0: always
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenOtherFinishedOrDead, triggerInterval, probability, effectConfs)
struct MDynamicBuffResultBlessFrozenOtherFinishedOrDead final
    : BuffResultOf<MDynamicBuffResultConfBlessFrozenOtherFinishedOrDead> {
  using BuffResultOf::BuffResultOf;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  void Apply(BuffData& buff) override {
    buff.On(this, buff.carrier,
            [this, &buff](FightEventArgsBlessFrozenFreezeOtherFinished& args) { TriggerEffects(buff, args.entity); });
    buff.On(this, buff.carrier,
            [this, &buff](FightEventArgsBlessFrozenFreezeOtherDead& args) { TriggerEffects(buff, args.entity); });
  }
  void TriggerEffects(BuffData& buff, Fighter& enemy) const {
    Cooldown& rest = buff.State<Cooldown>(this);
    if (rest.IsRunning() || !Roll(conf.probability, true)) return;
    rest.Start(conf.triggerInterval);
    buff.Fire(effects, RoleSnapshot(buff.carrier), enemy, enemy);
  }
};

// Fires effects at everybody who dies, frozen or not, of any camp.
struct MDynamicBuffResultConfBlessFrozenEnemyDeadEffect : MDynamicBuffResultConfOf<50527> {
  int probability = 0;         // the hero's BlessFrozenEnemyDeadEffectExtraProb is added; 0: never
  int64_t enemyUnitTypes = 0;  // 0: any
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenEnemyDeadEffect, probability, enemyUnitTypes, effectConfs)
struct MDynamicBuffResultBlessFrozenEnemyDeadEffect final
    : BuffResultOf<MDynamicBuffResultConfBlessFrozenEnemyDeadEffect> {
  using BuffResultOf::BuffResultOf;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  void Apply(BuffData& buff) override {
    buff.OnBattle(this, [this, &buff](FightEventArgsBattleEntityAfterDead& args) {
      const int64_t extra = buff.GetAttr(AttrType::BlessFrozenEnemyDeadEffectExtraProb);
      if (AcceptsTarget(TargetUnitColumn{conf.enemyUnitTypes}, args.entity) &&
          Roll(Saturated(conf.probability + extra)))
        FireAhead(buff, effects, args.entity);
    });
  }
};

// On the hero: corrections

struct MDynamicBuffResultConfBlessFrozenEnemyDeadEffectCorrect : MDynamicBuffResultConfOf<50528> {
  int extraProbability = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenEnemyDeadEffectCorrect, extraProbability)
struct MDynamicBuffResultBlessFrozenEnemyDeadEffectCorrect final
    : BuffResultOf<MDynamicBuffResultConfBlessFrozenEnemyDeadEffectCorrect> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    buff.HoldAttrs(this, buff.carrier, {{AttrType::BlessFrozenEnemyDeadEffectExtraProb, conf.extraProbability}});
  }
};

// Enemies with the attribute Endure freeze, too, once endureFreezeCDTime has passed since their last freeze and since
// the battle began. The latter matters only in the first fight of a game, since the battle's clock runs on.
struct MDynamicBuffResultConfBlessFrozenFreezeEffectCorrect : MDynamicBuffResultConfOf<50521> {
  int endureFreezeCDTime = 0;  // the shortest of all buffs counts; below 1 gives none
  int endureFreezeExtraTime = 0;

  using Args = FightEventArgsBlessFrozenFreezeEffectCorrect;
  void AddTo(Args& answer) const {
    if (endureFreezeCDTime > 0) answer.endureFreezeCDTime = Limited(endureFreezeCDTime, answer.endureFreezeCDTime);
    AddColumn(answer.endureFreezeExtraTime, endureFreezeExtraTime);
  }
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenFreezeEffectCorrect, endureFreezeCDTime, endureFreezeExtraTime)

// Adds shots to the fan, or shares it out among all enemies in its area, not only the nearest.
struct MDynamicBuffResultConfBlessFrozenSkillIceBladeMultiCorrect : MDynamicBuffResultConfOf<50522> {
  CORRECTS(FightEventArgsBlessFrozenSkillIceBladeMultiCorrect, bulletExtraCount, isOpenMultiTargets)
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenSkillIceBladeMultiCorrect, bulletExtraCount, isOpenMultiTargets)

struct MDynamicBuffResultConfBlessFrozenSkillIcePickMultiCorrect : MDynamicBuffResultConfOf<50529> {
  CORRECTS(FightEventArgsBlessFrozenSkillIcePickMultiCorrect, bulletExtraCount)
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenSkillIcePickMultiCorrect, bulletExtraCount)

// Lets ice picks fly on through those they hit, or bounce off those with the attribute BulletReflectEntityCollide.
struct MDynamicBuffResultConfBlessFrozenBulletIcePickCorrect : MDynamicBuffResultConfOf<50523> {
  CORRECTS(FightEventArgsBlessFrozenBulletIcePickCorrect, isOpenCross, isOpenReflect)
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenBulletIcePickCorrect, isOpenCross, isOpenReflect)

struct MDynamicBuffResultConfBlessFrozenSkillIceBallForwardCorrect : MDynamicBuffResultConfOf<50524> {
  CORRECTS(FightEventArgsBlessFrozenSkillIceBallForwardCorrect, bulletExtraCount)
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenSkillIceBallForwardCorrect, bulletExtraCount)

struct MDynamicBuffResultConfBlessFrozenBulletIceBallForwardCorrect : MDynamicBuffResultConfOf<50525> {
  CORRECTS(FightEventArgsBlessFrozenBulletIceBallForwardCorrect, radiusExtraRatio, bounceExtraCount)
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenBulletIceBallForwardCorrect, radiusExtraRatio, bounceExtraCount)

// Repeats the burst, or lets it cast the finishSkillID of its row when it is over.
struct MDynamicBuffResultConfBlessFrozenSkillFreezeBoomCorrect : MDynamicBuffResultConfOf<50526> {
  CORRECTS(FightEventArgsBlessFrozenSkillFreezeBoomCorrect, extraComboCount,
           finishEffectProbability)  // that the skill casts its finishSkillID at the end
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenSkillFreezeBoomCorrect, extraComboCount, finishEffectProbability)

extern const Rows FrozenBuffs = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessFrozenColdEffect>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessFrozenFreezeEffect>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessFrozenOtherFinishedOrDead>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessFrozenEnemyDeadEffect>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessFrozenEnemyDeadEffectCorrect>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessFrozenFreezeEffectCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessFrozenSkillIceBladeMultiCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessFrozenSkillIcePickMultiCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessFrozenBulletIcePickCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessFrozenSkillIceBallForwardCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessFrozenBulletIceBallForwardCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessFrozenSkillFreezeBoomCorrect>>(),
};

}  // namespace Mordane
