#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/FightUtility.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/Blackboard.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillManager.h"

// Buffs that do something at each firing and hold nothing.
namespace Mordane {

struct EffectListColumns {
  List<Ref<FightEffectConf>> effectConfs;        // by the carrier
  List<Ref<FightEffectConf>> casterEffectConfs;  // by the buff's caster
};
DESCRIBE(EffectListColumns, effectConfs, casterEffectConfs)

struct ShieldAddColumns {
  int shieldValue = 0;
  int shieldRatio = 0;  // of the maximum, added to shieldValue
};
DESCRIBE(ShieldAddColumns, shieldValue, shieldRatio)

struct HPAddColumns {
  TimelineID expID;  // timeline after a heal
  int hpValue = 0;
  int hpRatio = 0;                 // of the maximum, added to hpValue
  int hpRatioTopLimit = 0;         // share of HP above which it doesn't heal; below 1 means up to the maximum
  bool isUseHPExtraRatio = false;  // the carrier's attributes HPExtraRatio and HPExtraValue raise the heal
  bool isShowTips = false;
};
DESCRIBE(HPAddColumns, expID, hpValue, hpRatio, hpRatioTopLimit, isUseHPExtraRatio, isShowTips)

struct RemoveSelfColumns {
  bool isFinish = false;  // a normal end, with its effects
};
DESCRIBE(RemoveSelfColumns, isFinish)

namespace {

// Fires its own effects, then those of the buff's caster.
template <class C, auto Own = &EffectListColumns::effectConfs, auto Casters = &EffectListColumns::casterEffectConfs>
struct EffectsAtCarrier final : BuffResultOf<C> {
  using BuffResultOf<C>::BuffResultOf;
  const FightEffectList effects = this->CreateEffects(this->conf.*Own),
                        casterEffects = this->CreateEffects(this->conf.*Casters);
  void OnTrigger(BuffData& buff) override {
    if (!effects.empty()) buff.Fire(effects, RoleSnapshot(buff.carrier), buff.carrier, buff.carrier);
    buff.Fire(casterEffects, buff.casterSnapshot, buff.carrier, buff.carrier);
  }
};

template <class C>
struct AddingShield final : BuffResultOf<C> {
  using BuffResultOf<C>::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    AttrManager::AddShield(buff.carrier, this->conf.shieldValue, this->conf.shieldRatio, true);
  }
};

template <class C>
struct Healing final : BuffResultOf<C> {
  using BuffResultOf<C>::BuffResultOf, BuffResultOf<C>::conf;
  void OnTrigger(BuffData& buff) override {
    if (conf.hpValue < 0 || conf.hpRatio < 0) return;
    const int hp = buff.GetAttr(AttrType::HP), maximum = buff.GetAttr(AttrType::FinalMaxHP);
    const int limit = conf.hpRatioTopLimit < 1 ? maximum : std::min(maximum, PartOf(maximum, conf.hpRatioTopLimit));
    int value = Saturated(int64_t{conf.hpValue} + PartOf(maximum, conf.hpRatio));
    if (conf.isUseHPExtraRatio)
      value = Saturated(int64_t{buff.GetAttr(AttrType::HPExtraValue)} +
                        RaisedBy(value, buff.GetAttr(AttrType::HPExtraRatio)));
    value = std::min(value, limit - hp);
    if (value >= 1 && AttrManager::AddHP(buff.carrier, value, 0, false, conf.isShowTips)) PlayOnce(buff, conf.expID);
  }
};

template <class C>
struct RemovingSelf final : BuffResultOf<C> {
  using BuffResultOf<C>::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    this->conf.isFinish ? BuffManager::FinishBuff(buff) : BuffManager::StopBuff(buff);
  }
};

}  // namespace

// Effects

// Whenever a trigger fires, sets off effects at the carrier: effectConfs as if it had cast them itself,
// casterEffectConfs as if the buff's caster had.
struct BuffResultConfCommon : BuffResultConfOf<1, EffectListColumns> {};
DESCRIBE(BuffResultConfCommon)
using BuffResultCommon = EffectsAtCarrier<BuffResultConfCommon>;

// Whenever a trigger fires, sets off effects at the carrier: effectConfs as if it had cast them itself,
// casterEffectConfs as if the buff's caster had.
struct MDynamicBuffResultConfMultiEffects : MDynamicFiringConfOf<504, EffectListColumns> {};
DESCRIBE(MDynamicBuffResultConfMultiEffects)
using MDynamicBuffResultMultiEffects = EffectsAtCarrier<MDynamicBuffResultConfMultiEffects>;

// Whenever a trigger fires, sets off effects at the carrier: effectConf as if it had cast it itself, casterEffectConf
// as if the buff's caster had.
struct MDynamicBuffResultConfCommonEffect : MDynamicFiringConfOf<1> {
  Ref<FightEffectConf> effectConf;
  Ref<FightEffectConf> casterEffectConf;  // by the buff's caster
};
DESCRIBE(MDynamicBuffResultConfCommonEffect, effectConf, casterEffectConf)
using MDynamicBuffResultCommonEffect =
    EffectsAtCarrier<MDynamicBuffResultConfCommonEffect, &MDynamicBuffResultConfCommonEffect::effectConf,
                     &MDynamicBuffResultConfCommonEffect::casterEffectConf>;

// HP and shield

// Whenever a trigger fires, restores shield, up to the maximum. A fighter has none unless something gives it MaxShield.
struct BuffResultConfShieldChange : BuffResultConfOf<7, ShieldAddColumns> {};
DESCRIBE(BuffResultConfShieldChange)
using BuffResultShieldChange = AddingShield<BuffResultConfShieldChange>;

// Whenever a trigger fires, restores shield, up to the maximum. A fighter has none unless something gives it MaxShield.
struct MDynamicBuffResultConfShieldAdd : MDynamicFiringConfOf<7, ShieldAddColumns> {};
DESCRIBE(MDynamicBuffResultConfShieldAdd)
using MDynamicBuffResultShieldAdd = AddingShield<MDynamicBuffResultConfShieldAdd>;

// Whenever a trigger fires, heals the carrier. Negative values do nothing; BuffResultConfCauseDamage hurts it.
struct BuffResultConfHPAdd : BuffResultConfOf<8, HPAddColumns> {};
DESCRIBE(BuffResultConfHPAdd)
using BuffResultHPAdd = Healing<BuffResultConfHPAdd>;

// Whenever a trigger fires, heals the carrier. Negative values do nothing.
struct MDynamicBuffResultConfHPAdd : MDynamicFiringConfOf<8, HPAddColumns> {};
DESCRIBE(MDynamicBuffResultConfHPAdd)
using MDynamicBuffResultHPAdd = Healing<MDynamicBuffResultConfHPAdd>;

// Heals and adds shield. At full HP both parts go to the shield.
struct MDynamicBuffResultConfHPAndShieldCombineAdd : MDynamicFiringConfOf<527> {
  int hpAddRatio = 0, shieldAddRatio = 0;
};
DESCRIBE(MDynamicBuffResultConfHPAndShieldCombineAdd, hpAddRatio, shieldAddRatio)
struct MDynamicBuffResultHPAndShieldCombineAdd final : BuffResultOf<MDynamicBuffResultConfHPAndShieldCombineAdd> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    int shieldRatio = conf.shieldAddRatio;
    if (buff.carrier.attrComponent->IsHPFull())
      AddColumn(shieldRatio, conf.hpAddRatio);
    else
      AttrManager::AddHP(buff.carrier, 0, conf.hpAddRatio, true, true);
    AttrManager::AddShield(buff.carrier, 0, shieldRatio, true);
  }
};

// Gives the major gains if an enemy is in one of the major states, otherwise the minor gains if one is in a minor
// state. A state of 0 never counts.
struct MDynamicBuffResultConfHPShieldAddBySpecialStateEnemyExists : MDynamicFiringConfOf<530> {
  int64_t majorSpecialState = 0;
  int majorHPAddValue = 0, majorShieldAddValue = 0;
  int64_t minorSpecialState = 0;
  int minorHPAddValue = 0, minorShieldAddValue = 0;
};
DESCRIBE(MDynamicBuffResultConfHPShieldAddBySpecialStateEnemyExists, majorSpecialState, majorHPAddValue,
         majorShieldAddValue, minorSpecialState, minorHPAddValue, minorShieldAddValue)
struct MDynamicBuffResultHPShieldAddBySpecialStateEnemyExists final
    : BuffResultOf<MDynamicBuffResultConfHPShieldAddBySpecialStateEnemyExists> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    if (!Gain(buff.carrier, conf.majorSpecialState, conf.majorHPAddValue, conf.majorShieldAddValue))
      Gain(buff.carrier, conf.minorSpecialState, conf.minorHPAddValue, conf.minorShieldAddValue);
  }
  static bool Gain(Fighter& carrier, int64_t state, int hp, int shield) {
    if (state == 0 || !FightBattleManager::IsSpecialStateEnemyCountGTE(carrier.attrComponent->GetCampType(), state, 1))
      return false;
    AttrManager::AddHP(carrier, hp, 0, true, true);
    AttrManager::AddShield(carrier, shield, 0, true);
    return true;
  }
};

// The buff's caster hurts the carrier.
struct BuffResultConfCauseDamage : BuffResultConfOf<10> {
  TimelineID expID;  // timeline after the hit
  int damageValue = 0;
  int realDamageValue = 0;  // ignores shields
  bool isShowTips = false;  // not read: numbers are always shown
};
DESCRIBE(BuffResultConfCauseDamage, expID, damageValue, realDamageValue, isShowTips)
struct BuffResultCauseDamage final : BuffResultOf<BuffResultConfCauseDamage> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    if (conf.damageValue < 0 || conf.realDamageValue < 0) return;
    if (Hurt(buff, conf.damageValue, conf.realDamageValue)) PlayOnce(buff, conf.expID);
  }
};

// Ends

// When a trigger fires, kills the carrier. Nobody counts as its killer, and without isForce a buff may save it.
struct BuffResultConfKillSelf : BuffResultConfOf<80> {
  bool isForce = false;  // no buff can save the carrier: all are cleared first
};
DESCRIBE(BuffResultConfKillSelf, isForce)
struct BuffResultKillSelf final : BuffResultOf<BuffResultConfKillSelf> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override { AttrManager::KillEntity(buff.carrier, conf.isForce, 0); }
};

// When a trigger fires, ends its own buff; with isFinish as if the buff's time were up.
struct BuffResultConfRemoveSelf : BuffResultConfOf<42, RemoveSelfColumns> {};
DESCRIBE(BuffResultConfRemoveSelf)
using BuffResultRemoveSelf = RemovingSelf<BuffResultConfRemoveSelf>;

// When a trigger fires, ends its own buff; with isFinish as if the buff's time were up.
struct MDynamicBuffResultConfRemoveSelf : MDynamicFiringConfOf<42, RemoveSelfColumns> {};
DESCRIBE(MDynamicBuffResultConfRemoveSelf)
using MDynamicBuffResultRemoveSelf = RemovingSelf<MDynamicBuffResultConfRemoveSelf>;

// Casts

// Casts a hands-off skill where the carrier stands.
struct MDynamicBuffResultConfSkillCast : MDynamicFiringConfOf<502, RollColumns> {
  SkillID skillID;
  int triggerInterval = 0;  // milliseconds from one cast to the next
  const char* FindOwnMistake() const override { return skillID != 0 ? nullptr : "has no skillID, so it does nothing"; }
};
DESCRIBE(MDynamicBuffResultConfSkillCast, skillID, triggerInterval)
struct MDynamicBuffResultSkillCast final : BuffResultOf<MDynamicBuffResultConfSkillCast> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    Cooldown& rest = buff.State<Cooldown>(this);
    if (rest.IsRunning() || !conf.PassesRoll()) return;
    rest.Start(conf.triggerInterval);
    const Vector3 position = buff.carrier.GetPosition();
    SkillManager::CastHandsOffSkill(buff.carrier, conf.skillID, position, buff.carrier.GetForward(), position, 0);
  }
};

// Sends an idle carrier to cast its Blackboard::CurrentSkill: its CharacterSubState becomes Fight. Scripts set the
// skill, and carry out the order.
struct BuffResultConfReleaseSkillImmediately : BuffResultConfOf<79> {
  bool isNeedTarget = false;
};
DESCRIBE(BuffResultConfReleaseSkillImmediately, isNeedTarget)
struct BuffResultReleaseSkillImmediately final : BuffResultOf<BuffResultConfReleaseSkillImmediately> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    Fighter& carrier = buff.carrier;
    if (!carrier.blackboard || !carrier.blackboard->CurrentSkill) return;
    const Fighter* target = carrier.blackboard->GetTarget();
    const bool isIdle = carrier.CharacterSubState == static_cast<int>(CharacterStateType::Idle) ||
                        carrier.CharacterSubState == static_cast<int>(CharacterStateType::Move);
    if ((conf.isNeedTarget && !target) || !isIdle ||
        carrier.CharacterState != static_cast<int>(CharacterStateType::Battle))
      return;
    FightUtility::EnterSkillState(carrier, carrier.blackboard->CurrentSkill->GetID(), carrier.GetPosition(),
                                  target ? target->CharacterID : 0);
  }
};

// After `count` casts, the next one brings an extra cast.
struct BuffResultConfCastSkillPerCastCount : BuffResultConfOf<27, SkillTypeColumn, SkillBlessColumn> {
  int count = 0;  // casts between two extra ones; an extra one counts, too, if skillType and skillBlessType accept it
  SkillIDs skillIDs;  // of several, only the first one is cast
  const char* FindOwnMistake() const override {
    return skillIDs.empty() ? "has no skillIDs, so it does nothing" : nullptr;
  }
};
DESCRIBE(BuffResultConfCastSkillPerCastCount, count, skillIDs)
struct BuffResultCastSkillPerCastCount final : Answer<BuffResultConfCastSkillPerCastCount, FightEventArgsSkillStart> {
  using Answer::Answer;
  struct Casts {
    int count = 0;
    bool isCastingExtra = false;  // an extra cast counts, but brings no other
  };
  void Apply(BuffData& buff) override {
    buff.State<Casts>(this).count = 0;
    Answer::Apply(buff);
  }
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!GetAcceptedSkill(conf, args)) return;
    Casts& casts = buff.State<Casts>(this);
    if (casts.count < conf.count) {
      ++casts.count;
    } else if (!casts.isCastingExtra) {
      casts = {.count = 0, .isCastingExtra = true};
      if (!conf.skillIDs.empty())
        SkillManager::CastHandsOffSkill(buff.carrier, conf.skillIDs[0], args.castPosition, args.castForward,
                                        args.targetPosition, args.targetGID);
      casts.isCastingExtra = false;
    }
  }
};

extern const Rows InstantBuffs = {
    BuffResults::RowOf<BuffResultCommon>(),
    BuffResults::RowOf<BuffResultShieldChange>(),
    BuffResults::RowOf<BuffResultHPAdd>(),
    BuffResults::RowOf<BuffResultCauseDamage>(),
    BuffResults::RowOf<BuffResultCastSkillPerCastCount>(),
    BuffResults::RowOf<BuffResultRemoveSelf>(),
    BuffResults::RowOf<BuffResultReleaseSkillImmediately>(),
    BuffResults::RowOf<BuffResultKillSelf>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultCommonEffect>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultShieldAdd>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHPAdd>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultRemoveSelf>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultSkillCast>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultMultiEffects>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHPAndShieldCombineAdd>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHPShieldAddBySpecialStateEnemyExists>(),
};

}  // namespace Mordane
