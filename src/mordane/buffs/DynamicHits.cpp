#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillManager.h"

// Dynamic buffs that change or answer the hits that their carrier deals and takes. Ratios are ten-thousandths.
namespace Mordane {
namespace {

// Hurts an attacker that is still alive by at least one point.
void StrikeBack(const BuffData& buff, const RoleSnapshot& attack, int damage) {
  Fighter* attacker = Battle::GetInstance().GetCharacter(attack.gid);
  if (attacker && !AttrManager::IsDead(*attacker))
    HurtOther(buff, RoleSnapshot(buff.carrier), *attacker, std::max(1, damage));
}

}  // namespace

// Before a hit of the carrier

// Each hit counts as a backstab.
struct MDynamicBuffResultConfDamageBackstabCorrect : MDynamicBuffResultConfOf<528, TargetStateColumn> {};
DESCRIBE(MDynamicBuffResultConfDamageBackstabCorrect)
struct MDynamicBuffResultDamageBackstabCorrect final
    : Answer<MDynamicBuffResultConfDamageBackstabCorrect, FightEventArgsDamageBackstabCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData&) const override {
    if (AcceptsTarget(conf, args.target)) args.isBackstab = true;
  }
};

// Gives a hit extra attributes for each debuff of the target.
struct MDynamicBuffResultConfDamageExtraAttrByTargetDebuffs
    : MDynamicBuffResultConfOf<510, DynamicSkillColumns, OptionalRollColumns, ExtraStackColumns> {};
DESCRIBE(MDynamicBuffResultConfDamageExtraAttrByTargetDebuffs)
struct MDynamicBuffResultDamageExtraAttrByTargetDebuffs final
    : Answer<MDynamicBuffResultConfDamageExtraAttrByTargetDebuffs, FightEventArgsDamageExtraAttr> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData&) const override {
    if (GetAcceptedSkill(conf, args) && conf.PassesRoll())
      AttrManager::ModifyAttrs(args.casterAttrs, conf.extraAttrsPerStack,
                               Limited(BuffManager::GetDebuffCount(args.target), conf.stackMaxCount));
  }
};

// Raises the damage of each hit, critical or not, by a part of the carrier's CriDam. Accepts damage of any
// source that names a skill.
struct MDynamicBuffResultConfDamageResultCorrectByCritDamage : MDynamicBuffResultConfOf<531, DynamicSkillColumns> {
  int extraDamageRatioByCritDamage = 0;
};
DESCRIBE(MDynamicBuffResultConfDamageResultCorrectByCritDamage, extraDamageRatioByCritDamage)
struct MDynamicBuffResultDamageResultCorrectByCritDamage final
    : Answer<MDynamicBuffResultConfDamageResultCorrectByCritDamage, FightEventArgsDamageResultCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    const struct {
      int skillID, skillBlessType;
    } ofAnySource{args.skillID, args.skillBlessType};
    if (GetAcceptedSkill(conf, ofAnySource))
      AddColumn(args.extraDamageRatio, PartOf(buff.GetAttr(AttrType::CriDam), conf.extraDamageRatioByCritDamage));
  }
};

// With isHPRatioLT, raises the damage of a hit by the succ ratios if the carrier's share of HP is below the target's,
// and by the fail ratios otherwise.
struct MDynamicBuffResultConfDamageResultCorrectByHPCompare : MDynamicBuffResultConfOf<513> {
  bool isHPRatioLT = false;  // succeeds when the carrier's share of HP is below the target's; false: always
  int succExtraDamageRatio = 0, succExtraRealDamageRatio = 0, succExtraDamageMultiRatio = 0;
  int failExtraDamageRatio = 0, failExtraRealDamageRatio = 0, failExtraDamageMultiRatio = 0;
};
DESCRIBE(MDynamicBuffResultConfDamageResultCorrectByHPCompare, isHPRatioLT, succExtraDamageRatio,
         succExtraRealDamageRatio, succExtraDamageMultiRatio, failExtraDamageRatio, failExtraRealDamageRatio,
         failExtraDamageMultiRatio)
struct MDynamicBuffResultDamageResultCorrectByHPCompare final
    : Answer<MDynamicBuffResultConfDamageResultCorrectByHPCompare, FightEventArgsDamageResultCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!SkillManager::GetSkillConf(args.skillID)) return;
    const bool isSuccess =
        !conf.isHPRatioLT || buff.GetAttr(AttrType::HPRatio) < args.damageTarget.attrComponent->GetHPRatio();
    AddColumn(args.extraDamageRatio, isSuccess ? conf.succExtraDamageRatio : conf.failExtraDamageRatio);
    AddColumn(args.extraRealDamageRatio, isSuccess ? conf.succExtraRealDamageRatio : conf.failExtraRealDamageRatio);
    AddColumn(args.extraDamageMultiRatio, isSuccess ? conf.succExtraDamageMultiRatio : conf.failExtraDamageMultiRatio);
  }
};

// After each firing, the next useMaxCount hits do more damage. A strike uses up one for each target.
struct MDynamicBuffResultConfDamageResultCorrectManyTimes : MDynamicFiringConfOf<506, DamageRatioColumns> {
  int useMaxCount = 0;  // hits that it raises after each firing; below 1: none
};
DESCRIBE(MDynamicBuffResultConfDamageResultCorrectManyTimes, useMaxCount)
struct MDynamicBuffResultDamageResultCorrectManyTimes final
    : Charged<MDynamicBuffResultConfDamageResultCorrectManyTimes, FightEventArgsDamageResultCorrect> {
  using Charged::Charged;
  bool Applies(const Args& args) const override { return SkillManager::GetSkillConf(args.skillID); }
  void Use(Args& args, BuffData&) const override { conf.AddTo(args); }
};

// After a hit of the carrier

// Fires effects at everybody that a strike has hurt.
struct MDynamicBuffResultConfDamageSkillManyTimes : MDynamicBuffResultConfOf<526, SkillTypesColumn, SkillGroupsColumn> {
  List<Ref<FightEffectConf>> damageTargetEffectConfs;
  int useMaxCount = 0;  // strikes that do so, counted anew after each firing; below 1 means no limit
};
DESCRIBE(MDynamicBuffResultConfDamageSkillManyTimes, damageTargetEffectConfs, useMaxCount)
struct MDynamicBuffResultDamageSkillManyTimes final
    : Answer<MDynamicBuffResultConfDamageSkillManyTimes, FightEventArgsDamage> {
  using Answer::Answer;
  const FightEffectList damageTargetEffects = CreateEffects(conf.damageTargetEffectConfs);
  void OnTrigger(BuffData& buff) override { buff.State<int>(this) = 0; }
  void OnEvent(Args& args, BuffData& buff) const override {
    int& uses = buff.State<int>(this);
    if ((conf.useMaxCount > 0 && uses >= conf.useMaxCount) || !GetAcceptedSkill(conf, args) ||
        !DamageManager::IsCauseActualDamage(args.damageResults))
      return;
    const RoleSnapshot caster(buff.carrier);
    ForEachAcceptedHit(conf, buff, args.damageResults,
                       [&](Fighter& target) { buff.Fire(damageTargetEffects, caster, buff.carrier, target); });
    ++uses;
  }
};

// Fires an effect at each fighter that the carrier puts into a special state.
struct MDynamicBuffResultConfSpecialStateEnterTarget : MDynamicBuffResultConfOf<503, SpecialStateColumns> {
  Ref<FightEffectConf> effectConf;
};
DESCRIBE(MDynamicBuffResultConfSpecialStateEnterTarget, effectConf)
struct MDynamicBuffResultSpecialStateEnterTarget final
    : Answer<MDynamicBuffResultConfSpecialStateEnterTarget, FightEventArgsSpecialStateEnterTarget> {
  using Answer::Answer;
  const FightEffectList effect = CreateEffects(conf.effectConf);
  void OnEvent(Args& args, BuffData& buff) const override {
    if (AcceptsMask(conf.specialState, static_cast<int64_t>(args.specialState))) FireAhead(buff, effect, args.target);
  }
};

// A hit moves shield to the carrier from the first target that survives it, or HP if that target has no shield.
struct MDynamicBuffResultConfBloodAndShieldSuckInFight : MDynamicBuffResultConfOf<524, SkillTypesColumn> {
  int probability = 0;  // 0: always
  int shieldSuckValue = 0;
  int shieldSuckTopLimit = 0;  // in one fight; the last hit may exceed it; below 1 means no limit
  int hpSuckValue = 0;
  int hpSuckTopLimit = 0;  // in one fight; below 1 means no limit
};
DESCRIBE(MDynamicBuffResultConfBloodAndShieldSuckInFight, probability, shieldSuckValue, shieldSuckTopLimit, hpSuckValue,
         hpSuckTopLimit)
struct MDynamicBuffResultBloodAndShieldSuckInFight final
    : Answer<MDynamicBuffResultConfBloodAndShieldSuckInFight, FightEventArgsDamage> {
  using Answer::Answer;
  struct Totals {
    int shield = 0, hp = 0;
  };
  void Apply(BuffData& buff) override {
    Answer::Apply(buff);
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsFightStateChange&) { buff.State<Totals>(this) = {}; });
  }
  void OnEvent(Args& args, BuffData& buff) const override {
    const SkillConf* skill = SkillManager::GetSkillConf(args.skillID);  // of whatever source the damage is
    if (!skill || !Accepts(conf.skillTypes, skill->skillType) || !Roll(conf.probability, true)) return;
    for (const DamageResult& result : args.damageResults)
      if (DamageManager::IsCauseActualDamage(result) && !AttrManager::IsDead(*result.target))
        return Suck(buff.carrier, *result.target, buff.State<Totals>(this));
  }
  void Suck(Fighter& carrier, Fighter& target, Totals& totals) const {
    if (const int shield = std::min(conf.shieldSuckValue, target.attrComponent->GetAttr(AttrType::Shield));
        shield > 0) {
      if (!Take(totals.shield, shield, conf.shieldSuckTopLimit)) return;
      AttrManager::CostShield(target, shield, 0, true);
      AttrManager::AddShield(carrier, shield, 0, false);
    } else if (const int hp = std::min(conf.hpSuckValue, target.attrComponent->GetAttr(AttrType::HP)); hp > 0) {
      if (!Take(totals.hp, hp, conf.hpSuckTopLimit)) return;
      AttrManager::CostHP(target, hp, 0, carrier.CharacterID, true);
      AttrManager::AddHP(carrier, hp, 0, false, true);
    }
  }
  static bool Take(int& total, int value, int limit) {
    if (limit > 0 && total >= limit) return false;
    AddColumn(total, value);
    return true;
  }
};

// Hits that the carrier takes. What an immunity absorbs is shown as damage to the shield, but costs none.

// Absorbs common damage. Real damage passes.
struct MDynamicBuffResultConfShieldImmunityCommon : MDynamicBuffResultConfOf<516> {
  int hpRatioLTE = 0;   // only up to this share of HP; below 1: at any
  int probability = 0;  // 0: always
};
DESCRIBE(MDynamicBuffResultConfShieldImmunityCommon, hpRatioLTE, probability)
struct MDynamicBuffResultShieldImmunityCommon final
    : Answer<MDynamicBuffResultConfShieldImmunityCommon, FightEventArgsShieldImmunityCheck> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!IsWithin(buff.GetAttr(AttrType::HPRatio), 0, conf.hpRatioLTE)) return;
    if (args.damageValue > 0 && Roll(conf.probability, true))
      AddColumn(args.shieldEndureValue, std::exchange(args.damageValue, 0));
  }
};

// Absorbs whole hits and sends a part back.
struct MDynamicBuffResultConfShieldImmunityAndFeedbackManyTimes : MDynamicFiringConfOf<522> {
  int useMaxCount = 0;  // after each firing; below 1: none
  int damageFeedBackRatio = 0;
};
DESCRIBE(MDynamicBuffResultConfShieldImmunityAndFeedbackManyTimes, useMaxCount, damageFeedBackRatio)
struct MDynamicBuffResultShieldImmunityAndFeedbackManyTimes final
    : Charged<MDynamicBuffResultConfShieldImmunityAndFeedbackManyTimes, FightEventArgsShieldImmunityCheck> {
  using Charged::Charged;
  bool Applies(const Args& args) const override { return args.damageValue > 0 || args.damageRealValue > 0; }
  void Use(Args& args, BuffData& buff) const override {
    const int absorbed =
        Saturated(int64_t{std::exchange(args.damageValue, 0)} + std::exchange(args.damageRealValue, 0));
    AddColumn(args.shieldEndureValue, absorbed);
    StrikeBack(buff, args.casterSnapshot, PartOf(absorbed, conf.damageFeedBackRatio));
  }
};

// Losses of a fight

// Answers each strike with damage: a part of all the shield that the carrier has lost in this fight.
struct MDynamicBuffResultConfDamageFeedbackByShieldLostInFight : MDynamicBuffResultConfOf<520> {
  int feedbackRatioByShieldLost = 0;
};
DESCRIBE(MDynamicBuffResultConfDamageFeedbackByShieldLostInFight, feedbackRatioByShieldLost)
struct MDynamicBuffResultDamageFeedbackByShieldLostInFight final
    : BuffResultOf<MDynamicBuffResultConfDamageFeedbackByShieldLostInFight> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    Losses& shield = buff.State<Losses>(this) = {buff.GetAttr(AttrType::Shield)};
    buff.On(this, buff.carrier, [&buff, &shield](FightEventArgsShieldChange&) {
      if (FightBattleManager::IsFightingState(buff.carrier))
        shield.See(buff.GetAttr(AttrType::Shield));
      else
        shield.last = buff.GetAttr(AttrType::Shield);
    });
    buff.On(this, buff.carrier,
            [&buff, &shield](FightEventArgsFightStateChange&) { shield = {buff.GetAttr(AttrType::Shield)}; });
    buff.On(this, buff.carrier, [this, &buff, &shield](FightEventArgsBeDamaged& args) {
      if (IsStrike(args.damageSourceType))
        StrikeBack(buff, args.casterSnapshot, PartOf(shield.total, conf.feedbackRatioByShieldLost));
    });
  }
};

// At the end of a fight, gives back a part of the HP lost in it.
struct MDynamicBuffResultConfHPAddByLostHPInFight : MDynamicBuffResultConfOf<515> {
  int hpAddRatio = 0;
};
DESCRIBE(MDynamicBuffResultConfHPAddByLostHPInFight, hpAddRatio)
struct MDynamicBuffResultHPAddByLostHPInFight final : BuffResultOf<MDynamicBuffResultConfHPAddByLostHPInFight> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    Losses& hp = buff.State<Losses>(this);
    buff.On(this, buff.carrier, [&buff, &hp](FightEventArgsHPRatioChange&) {
      if (FightBattleManager::IsFightingState(buff.carrier)) hp.See(buff.GetAttr(AttrType::HP));
    });
    buff.On(this, buff.carrier, [&buff, &hp](FightEventArgsFightStateEnter&) { hp = {buff.GetAttr(AttrType::HP)}; });
    buff.On(this, buff.carrier, [this, &buff, &hp](FightEventArgsFightStateLeave&) {
      const int heal = PartOf(hp.total, conf.hpAddRatio);
      if (heal > 0) AttrManager::AddHP(buff.carrier, heal, 0, false, true);
    });
  }
};

extern const Rows DynamicHitBuffs = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultSpecialStateEnterTarget>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultDamageResultCorrectManyTimes>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultDamageExtraAttrByTargetDebuffs>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultDamageResultCorrectByHPCompare>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHPAddByLostHPInFight>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultShieldImmunityCommon>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultDamageFeedbackByShieldLostInFight>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultShieldImmunityAndFeedbackManyTimes>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBloodAndShieldSuckInFight>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultDamageSkillManyTimes>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultDamageBackstabCorrect>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultDamageResultCorrectByCritDamage>(),
};

}  // namespace Mordane
