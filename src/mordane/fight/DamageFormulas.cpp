#include "mordane/characters/Fighter.h"
#include "mordane/engine/math/Random.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/AttrGetManager.h"
#include "mordane/math/Ratio.h"

namespace Mordane {

namespace {

// What differs between the damage types.
struct Formula {
  int64_t (*base)(const DamageConf& conf, const AttrTable& caster);
  AttrType extraRatio;     // of the caster, added to DamInc
  FightUnitType bossType;  // unit type against which BossDam counts; must match as a whole
  bool isCritByOpenCri;    // the chance is multiplied by OpenCri
  bool hasDamExtra;        // DamExtra is added after all factors, and twice for critical hits
};

int64_t Get(const AttrTable& attrs, AttrType type) { return AttrGetManager::GetAttr(attrs, type); }
// Like PartOf, but in 64 bits, so that only the final damage is kept in the range of fight values.
int64_t Part(int64_t value, int64_t ratio) {
  using Limits = std::numeric_limits<int64_t>;
  int64_t product;
  if (__builtin_mul_overflow(value, ratio, &product))
    product = (value < 0) == (ratio < 0) ? Limits::max() : Limits::min();
  return product / 10000;
}

// The attack with the additions of one kind of cast.
int64_t AttackWith(const AttrTable& caster, AttrType extra, AttrType extraRatio) {
  return Part(Get(caster, AttrType::Atk) + Get(caster, extra),
              10000 + Get(caster, AttrType::AtkRatio) + Get(caster, extraRatio));
}
int64_t Raised(const AttrTable& caster, AttrType value, AttrType ratio) {
  return Part(Get(caster, value), 10000 + Get(caster, ratio));
}

constexpr AttrType None{};
const Formula formulas[] = {
    // DamageType::Physical
    {[](const DamageConf& conf, const AttrTable& caster) { return Part(conf.ratio, Get(caster, AttrType::FinalAtk)); },
     None, FightUnitType::Boss, false, true},
    // DamageType::FixedValue
    {[](const DamageConf& conf, const AttrTable& caster) { return conf.ratio + Get(caster, AttrType::DamExtra); }, None,
     FightUnitType::Hero, true, false},
    // DamageType::CommonAtk
    {[](const DamageConf& conf, const AttrTable& caster) {
       return Part(conf.ratio, AttackWith(caster, AttrType::AttackAtk, AttrType::AttackAtkRatio));
     },
     AttrType::AttackDamRatio, FightUnitType::Boss, false, true},
    // DamageType::Skill
    {[](const DamageConf& conf, const AttrTable& caster) {
       return Part(conf.ratio, AttackWith(caster, AttrType::SkillAtk, AttrType::SkillAtkRatio));
     },
     AttrType::SkillDamRatio, FightUnitType::Boss, false, true},
    // DamageType::thunder
    {[](const DamageConf& conf, const AttrTable& caster) {
       const int64_t attack = Raised(caster, AttrType::Atk, AttrType::AtkRatio) +
                              std::max(Raised(caster, AttrType::SkillAtk, AttrType::SkillAtkRatio),
                                       Raised(caster, AttrType::AttackAtk, AttrType::AttackAtkRatio));
       return Part(conf.ratio, attack);
     },
     None, FightUnitType::Hero, true, false},
};

// Hits use the host's random numbers: the battle's seed does not decide them.
int Roll() { return Random::Host().Range(0, 10000); }

bool IsCrit(const Formula& formula, const DamageConf& conf, const AttrTable& caster, const AttrTable& target) {
  if (conf.isCrit) return true;
  const int roll = Roll();
  int64_t chance = Get(caster, AttrType::Cri) - Get(target, AttrType::CriRes);
  if (formula.isCritByOpenCri) chance *= Get(caster, AttrType::OpenCri);
  return roll < chance;
}
// The factor of a critical hit, except for burns (kits/burn/Buffs.cpp). CriToShieldRatio and CriDamRes count only
// against a target with a shield.
int64_t CritFactor(const AttrTable& caster, const AttrTable& target) {
  const int64_t factor = 15000 + Get(caster, AttrType::CriDam);
  return Get(target, AttrType::Shield) < 1
             ? factor
             : factor + Get(caster, AttrType::CriToShieldRatio) - Get(target, AttrType::CriDamRes);
}

// The factor for hits from behind or in front, plus the factor of traps: they are added, not multiplied.
int64_t PositionFactor(FightUnitType casterType, const AttrTable& caster, const AttrTable& target, bool isBackstab) {
  const int64_t side =
      isBackstab ? 2000 + Get(caster, AttrType::BackstabDamageRatio) -
                       std::min<int64_t>(9000, Get(target, AttrType::BackstabResRatio))
                 : Get(caster, AttrType::FrontDamRatio) - std::min<int64_t>(7500, Get(target, AttrType::FrontResRatio));
  const int64_t trap =
      casterType != FightUnitType::Trap
          ? 10000
          : 10000 + Get(caster, AttrType::TrapDamInc) - std::min<int64_t>(10000, Get(target, AttrType::TrapDamRes));
  return trap + side;
}

}  // namespace

bool CalculateDamageInner(const DamageConf& conf, const RoleSnapshot& casterSnapshot, const Fighter& target,
                          const AttrTable& casterAttrs, const AttrTable& targetAttrs, bool isBackstab,
                          DamageFormulaResult& result) {
  result = {};
  if (conf.damageType < 1 || conf.damageType > static_cast<int>(std::size(formulas))) return false;
  const Formula& formula = formulas[conf.damageType - 1];

  if (Roll() >= Get(casterAttrs, AttrType::FinalHit)) {
    result.type = DamageResultType::Miss;
    return true;
  }
  if (Roll() < Get(targetAttrs, AttrType::FinalFlee)) {
    result.type = DamageResultType::Flee;
    return true;
  }
  const bool isCrit = IsCrit(formula, conf, casterAttrs, targetAttrs);

  const int64_t increase = 10000 + Get(casterAttrs, AttrType::DamInc) +
                           (formula.extraRatio != None ? Get(casterAttrs, formula.extraRatio) : 0) -
                           std::min<int64_t>(7500, Get(targetAttrs, AttrType::DamRes));
  const bool isBoss = target.attrComponent->unitType == formula.bossType;
  int64_t value = Part(formula.base(conf, casterAttrs), increase);
  value = Part(value, 10000 + (isBoss ? Get(casterAttrs, AttrType::BossDam) : 0));
  value = Part(value, PositionFactor(casterSnapshot.unitType, casterAttrs, targetAttrs, isBackstab));
  value = Part(value, 10000 + Get(casterAttrs, AttrType::ElementDamInc));
  value += conf.damageNum;
  value = Part(value, 10000 + Get(casterAttrs, AttrType::DamTimes));
  value = Part(value, 10000 + Get(targetAttrs, AttrType::HeroDamTimes));

  const int64_t extra = formula.hasDamExtra ? Get(casterAttrs, AttrType::DamExtra) : 0;
  value += extra;
  if (isCrit) {
    result.type = DamageResultType::Crit;
    result.commonValue = Saturated(extra + Part(value, CritFactor(casterAttrs, targetAttrs)));
  } else {
    result.commonValue = Saturated(std::max<int64_t>(value, 1));
  }
  return true;
}

}  // namespace Mordane
