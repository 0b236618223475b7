#include "buffs/BuffFrame.h"
#include "fight/AttrManager.h"
#include "fight/Blackboard.h"
#include "fight/FightUtility.h"

// Buffs that do something at each firing and hold nothing.
namespace Mordane {

struct BuffResultConfCommon : BuffResultConfOf<1> {
  List<Ref<FightEffectConf>> effectConfs;        // by the carrier
  List<Ref<FightEffectConf>> casterEffectConfs;  // by the buff's caster
};
DESCRIBE(BuffResultConfCommon, effectConfs, casterEffectConfs)
struct BuffResultCommon final : BuffResultOf<BuffResultConfCommon> {
  explicit BuffResultCommon(Conf& itsConf)
      : BuffResultOf(itsConf),
        effects(FightEffectManager::CreateEffects(conf.effectConfs)),
        casterEffects(FightEffectManager::CreateEffects(conf.casterEffectConfs)) {}
  const FightEffectList effects, casterEffects;
  void OnTrigger(BuffData& buff) override {
    if (!effects.empty()) FireEffects(effects, RoleSnapshot(buff.carrier), buff.carrier, buff.carrier);
    FireEffects(casterEffects, buff.casterSnapshot, buff.carrier, buff.carrier);
  }
};

struct BuffResultConfShieldChange : BuffResultConfOf<7> {
  int shieldValue = 0;
  int shieldRatio = 0;
};
DESCRIBE(BuffResultConfShieldChange, shieldValue, shieldRatio)
struct BuffResultShieldChange final : BuffResultOf<BuffResultConfShieldChange> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    AttrManager::AddShield(buff.carrier, conf.shieldValue, conf.shieldRatio, true);
  }
};

struct BuffResultConfHPAdd : BuffResultConfOf<8> {
  int expID = 0;  // timeline after a heal
  int hpValue = 0;
  int hpRatio = 0;
  int hpRatioTopLimit = 0;  // it heals no further; below 1: up to the maximum
  bool isUseHPExtraRatio = false;
  bool isShowTips = false;
};
DESCRIBE(BuffResultConfHPAdd, expID, hpValue, hpRatio, hpRatioTopLimit, isUseHPExtraRatio, isShowTips)
struct BuffResultHPAdd final : BuffResultOf<BuffResultConfHPAdd> {
  using BuffResultOf::BuffResultOf;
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

// The buff's caster hurts the carrier.
struct BuffResultConfCauseDamage : BuffResultConfOf<10> {
  int expID = 0;  // timeline after damage was done
  int damageValue = 0;
  int realDamageValue = 0;
  bool isShowTips = false;  // not read: numbers are always shown
};
DESCRIBE(BuffResultConfCauseDamage, expID, damageValue, realDamageValue, isShowTips)
struct BuffResultCauseDamage final : BuffResultOf<BuffResultConfCauseDamage> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    if (conf.damageValue < 0 || conf.realDamageValue < 0) return;
    if (Hurt(buff, conf.damageValue, conf.realDamageValue)) PlayOnce(buff, conf.expID);
  }
};

struct BuffResultConfKillSelf : BuffResultConfOf<80> {
  bool isForce = false;  // no buff can save the carrier: all are cleared first
};
DESCRIBE(BuffResultConfKillSelf, isForce)
struct BuffResultKillSelf final : BuffResultOf<BuffResultConfKillSelf> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override { AttrManager::KillEntity(buff.carrier, conf.isForce, 0); }
};

struct BuffResultConfRemoveSelf : BuffResultConfOf<42> {
  bool isFinish = false;  // a normal end, with its effects
};
DESCRIBE(BuffResultConfRemoveSelf, isFinish)
struct BuffResultRemoveSelf final : BuffResultOf<BuffResultConfRemoveSelf> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    conf.isFinish ? BuffManager::FinishBuff(buff) : BuffManager::StopBuff(buff);
  }
};

// An idle carrier casts its current skill at once.
struct BuffResultConfReleaseSkillImmediately : BuffResultConfOf<79> {
  bool isNeedTarget = false;
};
DESCRIBE(BuffResultConfReleaseSkillImmediately, isNeedTarget)
struct BuffResultReleaseSkillImmediately final : BuffResultOf<BuffResultConfReleaseSkillImmediately> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    Character& carrier = buff.carrier;
    if (!carrier.blackboard || !carrier.blackboard->CurrentSkill) return;
    const Character* target = carrier.blackboard->GetTarget();
    const bool isIdle = carrier.CharacterSubState == static_cast<int>(CharacterStateType::Idle) ||
                        carrier.CharacterSubState == static_cast<int>(CharacterStateType::Move);
    if ((conf.isNeedTarget && !target) || !isIdle ||
        carrier.CharacterState != static_cast<int>(CharacterStateType::Battle))
      return;
    FightUtility::EnterSkillState(carrier, carrier.blackboard->CurrentSkill->GetID(), carrier.GetPosition(),
                                  target ? target->CharacterID : 0);
  }
};

// Every so many casts bring another one.
struct BuffResultConfCastSkillPerCastCount : BuffResultConfOf<27> {
  int skillType = 0;
  int skillBlessType = 0;
  int count = 0;  // casts between two extra ones
  List<int> skillIDs;
};
DESCRIBE(BuffResultConfCastSkillPerCastCount, skillType, skillBlessType, count, skillIDs)
struct BuffResultCastSkillPerCastCount final : Answer<BuffResultConfCastSkillPerCastCount, FightEventArgsSkillStart> {
  using Answer::Answer;
  struct Casts {
    int count = 0;
    bool isCastingExtra = false;  // an extra cast counts, but brings no other
  };
  void OnTrigger(BuffData& buff) override {
    buff.State<Casts>(this).count = 0;
    Begin(buff);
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
};

}  // namespace Mordane
