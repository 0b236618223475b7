#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/FightUtility.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/math/FightMathUtils.h"

// Passives that strengthen single casts: they add attributes to the cast's own snapshot of its caster.
namespace Mordane {

namespace {

using CastArgs = FightEventArgsSkillSnapshotCorrect;

// Adds to each cast that the row accepts, if it passes the test of its kind and then the row's roll.
template <class C>
struct CastAddOn : Answer<C, CastArgs> {
  using Answer<C, CastArgs>::Answer;
  virtual bool Passes(BuffData&) const { return true; }
  virtual void AddTo(RoleSnapshot& caster, BuffData& buff) const = 0;
  void OnEvent(CastArgs& args, BuffData& buff) const final {
    if (GetAcceptedSkill(this->conf, args) && Passes(buff) && PassesRoll(this->conf)) AddTo(args.casterSnapshot, buff);
  }
};

// The column `MaxUses` holds the number of casts after which the buff finishes.
template <class C, auto MaxUses = nullptr>
struct AddsOnce : CastAddOn<C> {
  using CastAddOn<C>::CastAddOn;
  void AddTo(RoleSnapshot& caster, BuffData& buff) const override {
    caster.ModifyAttrs(this->conf.extraAttrs, 1);
    if constexpr (MaxUses != nullptr) CountUseOrFinish(buff, this, this->conf.*MaxUses);
  }
};

}  // namespace

// Depending on the skill

// Gives attributes to each cast of the carrier by chance, for all its hits and shots.
struct BuffResultConfHeroSkillCasterSnapshotCorrect
    : BuffResultConfOf<7033, TypesAndBlessColumns, SkillSpecialColumn, RollColumns, ExtraAttrColumns> {
  int count = 0;  // casts after which the buff finishes; below 1 means no limit
};
DESCRIBE(BuffResultConfHeroSkillCasterSnapshotCorrect, count)
// Gives attributes to each cast of the carrier, for all its hits and shots.
struct MDynamicBuffResultConfHeroSkillCasterSnapshotCorrect
    : MDynamicBuffResultConfOf<7033, TypesAndBlessColumns, OptionalRollColumns, ExtraAttrColumns> {
  int maxCount = 0;  // casts after which the buff finishes; below 1 means no limit
};
DESCRIBE(MDynamicBuffResultConfHeroSkillCasterSnapshotCorrect, maxCount)

// Gives attributes by chance to casts of skills with one of these groupIDs.
struct BuffResultConfHeroSkillSnapshotCorrectBySkillGroups
    : BuffResultConfOf<7068, SkillGroupsColumn, RollColumns, ExtraAttrColumns> {};
DESCRIBE(BuffResultConfHeroSkillSnapshotCorrectBySkillGroups)
// Gives attributes by chance to casts of skills with one of these groupIDs.
struct MDynamicBuffResultConfHeroSkillSnapshotCorrectBySkillGroups
    : MDynamicBuffResultConfOf<7068, SkillGroupsColumn, RollColumns, ExtraAttrColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroSkillSnapshotCorrectBySkillGroups)

// Adds the attributes once for each stack of the buff.
struct BuffResultConfHeroSkillSnapshotCorrectStack
    : BuffResultConfOf<7066, TypesAndBlessColumns, RollColumns, ExtraAttrColumns> {
  int stackMaxCount = 0;
};
DESCRIBE(BuffResultConfHeroSkillSnapshotCorrectStack, stackMaxCount)
struct BuffResultHeroSkillSnapshotCorrectStack final : CastAddOn<BuffResultConfHeroSkillSnapshotCorrectStack> {
  using CastAddOn::CastAddOn;
  void Apply(BuffData& buff) override {
    BuffManager::InitSetStackCountBuff(buff, 1, conf.stackMaxCount);
    CastAddOn::Apply(buff);
  }
  void OnStack(BuffData& buff, int stackCount, const BuffParams&) override {
    BuffManager::ChangeStackCountBuff(buff, LimitedOrNone(int64_t{buff.stackCount} + stackCount, conf.stackMaxCount),
                                      conf.stackMaxCount, true);
  }
  void AddTo(RoleSnapshot& caster, BuffData& buff) const override {
    caster.ModifyAttrs(conf.extraAttrs, buff.stackCount);
  }
};

// Depending on what the hero has

// Gives attributes to each cast, once for every shieldValue points of shield that the carrier has then.
struct BuffResultConfHeroSkillSnapshotCorrectByShield : BuffResultConfOf<7055, TypesAndBlessColumns, ExtraAttrColumns> {
  int shieldValue = 0;    // for each stack
  int stackMaxCount = 0;  // below 1: no limit
};
DESCRIBE(BuffResultConfHeroSkillSnapshotCorrectByShield, shieldValue, stackMaxCount)
struct BuffResultHeroSkillSnapshotCorrectByShield final : CastAddOn<BuffResultConfHeroSkillSnapshotCorrectByShield> {
  using CastAddOn::CastAddOn;
  void AddTo(RoleSnapshot& caster, BuffData& buff) const override {
    const int count = GetStackCount(buff.GetAttr(AttrType::Shield), conf.shieldValue, conf.stackMaxCount);
    caster.ModifyAttrs(conf.extraAttrs, std::max(0, count));
  }
};

// Gives attributes to each cast, once for each affix of this type in the hero's equipment. A function of your scripts
// counts them: NewBattleBagManager_BoneItem_GetEntryCount.
struct MDynamicBuffResultConfHeroSkillSnapshotCorrectByAffix : MDynamicBuffResultConfOf<8026, DynamicSkillColumns> {
  EquipmentAffixType affixType{};
  AttrPairs extraAttrsByAffix;
};
DESCRIBE(MDynamicBuffResultConfHeroSkillSnapshotCorrectByAffix, affixType, extraAttrsByAffix)
struct MDynamicBuffResultHeroSkillSnapshotCorrectByAffix final
    : CastAddOn<MDynamicBuffResultConfHeroSkillSnapshotCorrectByAffix> {
  using CastAddOn::CastAddOn;
  void AddTo(RoleSnapshot& caster, BuffData&) const override {
    caster.ModifyAttrs(conf.extraAttrsByAffix, GetAffixCount(conf.affixType));
  }
};

// Gives attributes to each cast, once for each level that these skeletons of the hero's equipment have together. A
// function of your scripts tells it: NewBattleBagManager_BoneItem_GetTotalLevel.
struct MDynamicBuffResultConfHeroSkillSnapshotCorrectByEquipmentSkeletonTotalLevel
    : MDynamicBuffResultConfOf<8025, DynamicSkillColumns, SkeletonColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroSkillSnapshotCorrectByEquipmentSkeletonTotalLevel)
struct MDynamicBuffResultHeroSkillSnapshotCorrectByEquipmentSkeletonTotalLevel final
    : CastAddOn<MDynamicBuffResultConfHeroSkillSnapshotCorrectByEquipmentSkeletonTotalLevel> {
  using CastAddOn::CastAddOn;
  void AddTo(RoleSnapshot& caster, BuffData&) const override {
    caster.ModifyAttrs(conf.extraAttrsPerLevel, conf.GetLevel());
  }
};

// Gives attributes to each cast, once for every stackPerLostHPRatio of its HP that the carrier lacks then.
struct MDynamicBuffResultConfSkillSnapshotCorrectByLostHPRatio
    : MDynamicBuffResultConfOf<525, SkillTypesColumn, ExtraStackColumns> {
  int stackPerLostHPRatio = 0;
};
DESCRIBE(MDynamicBuffResultConfSkillSnapshotCorrectByLostHPRatio, stackPerLostHPRatio)
struct MDynamicBuffResultSkillSnapshotCorrectByLostHPRatio final
    : CastAddOn<MDynamicBuffResultConfSkillSnapshotCorrectByLostHPRatio> {
  using CastAddOn::CastAddOn;
  void AddTo(RoleSnapshot& caster, BuffData& buff) const override {
    const int lost = buff.carrier.attrComponent->GetHPLostRatio();
    caster.ModifyAttrs(conf.extraAttrsPerStack, GetStackCount(lost, conf.stackPerLostHPRatio, conf.stackMaxCount));
  }
};

// Each cast pays for a stack, with shield or else with HP. Stacks strengthen the later casts of the same fight.
struct MDynamicBuffResultConfSkillSnapshotCorrectByCostShieldAndHPInFight
    : MDynamicBuffResultConfOf<523, SkillTypesColumn, ExtraStackColumns> {
  int costShieldRatio = 0, costHPRatio = 0;  // price as a share of the maximum; below 1 means not payable that way
  int hpRatioLowerLimit = 0;
};
DESCRIBE(MDynamicBuffResultConfSkillSnapshotCorrectByCostShieldAndHPInFight, costShieldRatio, costHPRatio,
         hpRatioLowerLimit)
struct MDynamicBuffResultSkillSnapshotCorrectByCostShieldAndHPInFight final
    : CastAddOn<MDynamicBuffResultConfSkillSnapshotCorrectByCostShieldAndHPInFight> {
  using CastAddOn::CastAddOn;
  void Apply(BuffData& buff) override {
    CastAddOn::Apply(buff);
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsFightStateChange&) { buff.State<int>(this) = 0; });
  }
  void AddTo(RoleSnapshot& caster, BuffData& buff) const override {
    int& count = buff.State<int>(this);
    caster.ModifyAttrs(conf.extraAttrsPerStack, count);
    if (IsWithin(count + 1, 0, conf.stackMaxCount) && Pay(buff.carrier)) ++count;
  }
  bool Pay(Fighter& payer) const {
    if (conf.costShieldRatio <= 0 || payer.attrComponent->GetShieldRatio() < conf.costShieldRatio)
      return conf.costHPRatio > 0 && PayHP(payer, conf.costHPRatio, conf.hpRatioLowerLimit, true);
    AttrManager::CostShield(payer, 0, conf.costShieldRatio, false);
    return true;
  }
};

// Depending on the enemies

// Gives attributes to casts by chance, as long as fewer than targetCountGTE enemies are in one of these states.
struct BuffResultConfHeroSkillSnapshotCorrectByEnemyCount
    : BuffResultConfOf<7065, TypesAndBlessColumns, RollColumns, ExtraAttrColumns> {
  int64_t targetSpecialState = 0;
  int targetCountGTE = 0;  // with at least so many enemies in that state there is NO bonus; below 1 there always is
};
DESCRIBE(BuffResultConfHeroSkillSnapshotCorrectByEnemyCount, targetSpecialState, targetCountGTE)
struct BuffResultHeroSkillSnapshotCorrectByEnemyCount final
    : AddsOnce<BuffResultConfHeroSkillSnapshotCorrectByEnemyCount> {
  using AddsOnce::AddsOnce;
  bool Passes(BuffData& buff) const override {
    return conf.targetCountGTE <= 0 ||
           !FightBattleManager::IsSpecialStateEnemyCountGTE(buff.carrier.attrComponent->GetCampType(),
                                                            conf.targetSpecialState, conf.targetCountGTE);
  }
};

// Gives attributes to casts that start with enough, few or no enemies within searchDistance of the carrier.
struct BuffResultConfHeroSkillSnapshotCorrectByNeighborEnemy : BuffResultConfOf<7113, SkillColumns, ExtraAttrColumns> {
  float searchDistance = 0;
  int64_t enemyUnitTypes = 0;
  bool isNoEnemy = false;            // only if there is no enemy near
  int enemyCountGTE = 0;             // only with at least so many enemies near; below 1: no limit
  int enemyCountLTE = 0;             // only with at most so many enemies near; below 1: no limit
  int enemyMaxCount = 0;             // most enemies that count for extraAttrsByEnemyCount
  AttrPairs extraAttrsByEnemyCount;  // added once for each enemy near
};
DESCRIBE(BuffResultConfHeroSkillSnapshotCorrectByNeighborEnemy, searchDistance, enemyUnitTypes, isNoEnemy,
         enemyCountGTE, enemyCountLTE, enemyMaxCount, extraAttrsByEnemyCount)
struct BuffResultHeroSkillSnapshotCorrectByNeighborEnemy final
    : CastAddOn<BuffResultConfHeroSkillSnapshotCorrectByNeighborEnemy> {
  using CastAddOn::CastAddOn;
  void AddTo(RoleSnapshot& caster, BuffData& buff) const override {
    int count = 0;
    for (const Fighter* enemy : GetLiveEnemies(buff, conf.enemyUnitTypes))
      count += FightMathUtils::SqrDistance2D(buff.carrier.GetPosition(), enemy->GetPosition()) <
               FightMathUtils::Sqr(conf.searchDistance);
    if ((conf.isNoEnemy && count > 0) || !IsWithin(count, conf.enemyCountGTE, conf.enemyCountLTE)) return;
    caster.ModifyAttrs(conf.extraAttrs, 1);
    caster.ModifyAttrs(conf.extraAttrsByEnemyCount, Limited(count, conf.enemyMaxCount));
  }
};

// Depending on what the hero has just done

// Strengthens the next attack after triggerPerCount attacks of the same kind in a row. Other skills don't break the
// series.
struct BuffResultConfHeroSkillSnapshotCorrectByContinousCastSameSkillType
    : BuffResultConfOf<7034, SkillTypeColumn, SkillBlessColumn, ExtraAttrColumns> {
  int triggerPerCount = 0;
};
DESCRIBE(BuffResultConfHeroSkillSnapshotCorrectByContinousCastSameSkillType, triggerPerCount)
struct BuffResultHeroSkillSnapshotCorrectByContinousCastSameSkillType final
    : Answer<BuffResultConfHeroSkillSnapshotCorrectByContinousCastSameSkillType, CastArgs> {
  using Answer::Answer;
  void Apply(BuffData& buff) override {
    buff.State<int>(this) = 0;
    Answer::Apply(buff);
  }
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!GetUsedAttack(args)) return;
    int& casts = buff.State<int>(this);
    if (!GetAcceptedSkill(conf, args, &buff.carrier))
      casts = 0;
    else if (ReachesCount(casts, Saturated(int64_t{conf.triggerPerCount} + 1)))
      args.casterSnapshot.ModifyAttrs(conf.extraAttrs, 1);
  }
};

// Stacks for strikes in a row. Casts don't use them up.
struct HitChain {
  int hitsPerStack, maxStacks;
  const List<int>& attrsPerStack;
  bool endsWithFight;
};
struct ChainedAttackColumn {
  int skillType = 0;  // the kind of attack: SkillType.CommonAttack, SpecialAttack or RushAttack
  const char* FindMistake() const {
    return FightUtility::IsSkillContinuousCountType(skillType) ? nullptr
                                                               : "has no skillType of an attack, so no strike counts";
  }
};
DESCRIBE(ChainedAttackColumn, skillType)
// Strikes in a row with this type of attack give attributes to all its later casts. A strike with another type of
// attack ends that.
struct BuffResultConfHeroSkillSnapshotCorrectByContinousHitSameSkillType
    : BuffResultConfOf<7035, ChainedAttackColumn, ExtraAttrColumns> {
  int maxCount = 0;  // strikes that count; below 1: no limit
  HitChain GetChain() const { return {1, maxCount, extraAttrs, false}; }
};
DESCRIBE(BuffResultConfHeroSkillSnapshotCorrectByContinousHitSameSkillType, maxCount)
// Strikes in a row with this type of attack give attributes to all its later casts. A strike with another type of
// attack ends that.
struct MDynamicBuffResultConfHeroSkillSnapshotCorrectByContinousHitSameSkillType
    : MDynamicBuffResultConfOf<7035, ChainedAttackColumn, FightStackColumns> {
  int stackPerHitCount = 0;  // strikes for each stack
  HitChain GetChain() const { return {stackPerHitCount, stackMaxCount, extraAttrsPerStack, isResetWhenFightLeave}; }
};
DESCRIBE(MDynamicBuffResultConfHeroSkillSnapshotCorrectByContinousHitSameSkillType, stackPerHitCount)
template <class C>
struct HeroSkillSnapshotCorrectByContinousHitSameSkillType final : BuffResultOf<C> {
  using BuffResultOf<C>::BuffResultOf;
  struct Tally {
    int hits = 0, stacks = 0;
  };
  void Apply(BuffData& buff) override {
    const C& row = this->conf;
    Tally& tally = buff.State<Tally>(this) = {};
    buff.On(this, buff.carrier, [&row, &tally](FightEventArgsDamage& args) {
      const SkillConf* attack = GetUsedAttack(args);
      if (!attack) return;
      if (attack->skillType != row.skillType)
        tally = {};
      else if (ReachesCount(tally.hits, row.GetChain().hitsPerStack))
        tally.stacks = Limited(int64_t{tally.stacks} + 1, row.GetChain().maxStacks);
    });
    buff.On(this, buff.carrier, [&row, &tally](CastArgs& args) {
      const SkillConf* skill = GetUsedSkill(args);
      if (skill && skill->skillType == row.skillType)
        args.casterSnapshot.ModifyAttrs(row.GetChain().attrsPerStack, tally.stacks);
    });
    if (row.GetChain().endsWithFight)
      buff.On(this, buff.carrier, [&tally](FightEventArgsFightStateChange&) { tally.stacks = 0; });
  }
};

// Strengthens useMaxCount casts after each firing.
struct MDynamicBuffResultConfSkillSnapshotCorrectManyTimes
    : MDynamicFiringConfOf<507, TypesAndBlessColumns, ExtraAttrColumns> {
  int useMaxCount = 0;  // below 1: none
};
DESCRIBE(MDynamicBuffResultConfSkillSnapshotCorrectManyTimes, useMaxCount)
struct MDynamicBuffResultSkillSnapshotCorrectManyTimes final
    : Charged<MDynamicBuffResultConfSkillSnapshotCorrectManyTimes, CastArgs> {
  using Charged::Charged;
  bool Applies(const Args& args) const override { return GetAcceptedSkill(conf, args); }
  void Use(Args& args, BuffData&) const override { args.casterSnapshot.ModifyAttrs(conf.extraAttrs, 1); }
};

// Strengthens the next casts for each fighter that the last rush hit.
struct MDynamicBuffResultConfHeroSkillSnapshotCorrectByRushResult
    : MDynamicBuffResultConfOf<8017, TypesAndBlessColumns, ExtraStackColumns> {
  int useMaxCount = 0;  // casts after each rush; below 1: none
};
DESCRIBE(MDynamicBuffResultConfHeroSkillSnapshotCorrectByRushResult, useMaxCount)
struct MDynamicBuffResultHeroSkillSnapshotCorrectByRushResult final
    : CastAddOn<MDynamicBuffResultConfHeroSkillSnapshotCorrectByRushResult> {
  using CastAddOn::CastAddOn;
  struct Rush {
    int uses = 0, targets = 0;
  };
  void Apply(BuffData& buff) override {
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsHeroRushStateLeave& args) {
      buff.State<Rush>(this) = {conf.useMaxCount, args.collideCount};
    });
    CastAddOn::Apply(buff);
  }
  bool Passes(BuffData& buff) const override { return buff.State<Rush>(this).uses > 0; }
  void AddTo(RoleSnapshot& caster, BuffData& buff) const override {
    Rush& rush = buff.State<Rush>(this);
    --rush.uses;
    caster.ModifyAttrs(conf.extraAttrsPerStack, Limited(rush.targets, conf.stackMaxCount));
  }
};

extern const Rows CastPassives = {
    BuffResults::RowOf<
        AddsOnce<BuffResultConfHeroSkillCasterSnapshotCorrect, &BuffResultConfHeroSkillCasterSnapshotCorrect::count>>(),
    BuffResults::RowOf<AddsOnce<BuffResultConfHeroSkillSnapshotCorrectBySkillGroups>>(),
    BuffResults::RowOf<BuffResultHeroSkillSnapshotCorrectStack>(),
    BuffResults::RowOf<BuffResultHeroSkillSnapshotCorrectByShield>(),
    BuffResults::RowOf<BuffResultHeroSkillSnapshotCorrectByEnemyCount>(),
    BuffResults::RowOf<BuffResultHeroSkillSnapshotCorrectByNeighborEnemy>(),
    BuffResults::RowOf<BuffResultHeroSkillSnapshotCorrectByContinousCastSameSkillType>(),
    BuffResults::RowOf<HeroSkillSnapshotCorrectByContinousHitSameSkillType<
        BuffResultConfHeroSkillSnapshotCorrectByContinousHitSameSkillType>>(),
    MDynamicBuffResults::RowOf<AddsOnce<MDynamicBuffResultConfHeroSkillCasterSnapshotCorrect,
                                        &MDynamicBuffResultConfHeroSkillCasterSnapshotCorrect::maxCount>>(),
    MDynamicBuffResults::RowOf<AddsOnce<MDynamicBuffResultConfHeroSkillSnapshotCorrectBySkillGroups>>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroSkillSnapshotCorrectByAffix>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroSkillSnapshotCorrectByEquipmentSkeletonTotalLevel>(),
    MDynamicBuffResults::RowOf<HeroSkillSnapshotCorrectByContinousHitSameSkillType<
        MDynamicBuffResultConfHeroSkillSnapshotCorrectByContinousHitSameSkillType>>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroSkillSnapshotCorrectByRushResult>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultSkillSnapshotCorrectManyTimes>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultSkillSnapshotCorrectByLostHPRatio>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultSkillSnapshotCorrectByCostShieldAndHPInFight>(),
};

}  // namespace Mordane
