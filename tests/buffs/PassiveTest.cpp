/*
 * Runs stories against the hero's passive buffs: attributes and ratios lent to one hit or cast,
 * attributes held while a condition lasts, and effects, heals, shields and states that follow a
 * blow. PassiveStory adds verbs to the story language, and Play runs tables in which the story
 * text is also the expected transcript. Asking for a bonus counts as the hit or cast itself, so a
 * question spends uses and moves counters. Single tests near the end cover the hero's Lua script,
 * followers and a retired kind.
 */
#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/FightInputManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/presentation/TimelineManager.h"
#include "shared/FightStory.h"

namespace Mordane {
namespace {

// A correction that only the element of the skill decides on.
struct BuffResultConfMoreOfOneElement : BuffResultConfOf<-92, SkillBlessColumn> {
  CORRECTS(FightEventArgsDamageResultCorrect, extraDamageRatio)
};
DESCRIBE(BuffResultConfMoreOfOneElement, extraDamageRatio)

// The hero's equipment has n + 1 affixes of type n, and its pieces with skeleton n have a total level of n.
struct PassiveStory : FightStory {
  explicit PassiveStory(std::string_view buffs) : FightStory(buffs) {
    // A static, so that the row joins the shared table once per process although each case builds
    // a new PassiveStory. It must be there before a story adds a buff of this kind.
    static const bool isAdded [[maybe_unused]] =
        (AddRows({BuffResults::RowOf<Correction<BuffResultConfMoreOfOneElement>>()}), true);
    RegisterTypes(Types<BuffResultConfMoreOfOneElement>());
    // The buffs of a story are numbered from 1, so 90 stays free for a buff that rows can name in
    // finishBuffIDs or buffIDs.
    Lua(R"(
      function NewBattleBagManager_BoneItem_GetEntryCount(type) return type + 1 end
      function NewBattleBagManager_BoneItem_GetTotalLevel(id) return id end
      buff(90, "AttrChange", {attrs = {A.Atk, 7}}))");
    // The energy verb reads entry 0 of skillEnergyInfos, which needs a learned skill.
    SkillManager::OnLearnSkill(hero, 1);
    verbs["energy"] = [this](const Step&) {  // of skill 1
      Tell(std::to_string(hero.skillComponent->skillEnergyInfos[0]->curEnergy));
    };
    verbs["element"] = [this](const Step& step) {  // of the skill, as the buffs change it
      Tell(std::to_string(Raise(step, FightEventArgsSkillBlessTypeCorrect()).newBlessType));
    };
    verbs["cross"] = [this](const Step& step) {  // whether the shots of the skill fly through their targets
      Tell(Raise(step, FightEventArgsHeroBulletForwardCommonCorrect()).isOpenCross ? "yes" : "no");
    };
    verbs["click"] = [this](const Step&) { FightInputManager::OnBubblePrisonClick(hero); };
    verbs["stopTimelines"] = [](const Step&) {
      // Covers a story as long as its timeline ids stay below 200.
      for (int id = 1; id < 200; ++id) TimelineManager::StopTimeline(id, true);
    };
  }
};

// Each case gets its own fight, so neither buffs nor counters carry over. The last check makes a
// buff fail that leaves something behind, even if its transcript was right.
void Play(std::initializer_list<std::pair<std::string, std::string_view>> cases) {
  for (const auto& [buffs, story] : cases) {
    SCOPED_TRACE(buffs);
    PassiveStory fight(buffs);
    EXPECT_EQ(fight.Play(story), story);
    fight.ExpectNothingLeft();
  }
}

// Limits are inclusive at both ends: 5000 and 2000 of 10000 HP get the bonus, 5001 and 1999 do
// not. A question that the first row refuses spends no use, but in the row for lost HP an answer
// of 0 does: 0, 5 and 6 use up its three.
TEST(PassiveTest, AttributesOfOneHit) {
  // In the first row a trigger refills the uses: two are spent before it and three after it. The
  // Common row gets no refill and ends with its second bonus. In the Prob rows 111 is 1 + 10 +
  // 100; the second crit draw counts only where the first fails, as in 1 + 200. The skeleton
  // levels 5 and 9 sum to 14, which maxLevel cuts to 10.
  Play({
      {"HeroDamageExtraAttr {attrs = atk, useCount = 3}",
       "add, hitBonus: 1, hitBonus buff: 0, hitBonus skill 9: 0, hitBonus: 1, trigger, hitBonus: 1, hitBonus shot: 1, "
       "buffs: 1, hitBonus: 1, buffs: 0"},
      {"HeroDamageExtraAttr {attrs = atk, skillType = 3, skillBlessType = 1, isBackstabDamage = true}",
       "add, hitBonus skill 3 fire back: 1, hitBonus fire back: 0, hitBonus skill 3 back: 0, "
       "hitBonus skill 3 fire: 0"},
      {"HeroDamageExtraAttr {attrs = atk, targetHPRatioGTE = 2000, targetHPRatioLTE = 5000, "
       "targetSpecialStateCountGTE = 1}",
       "add, set a HP 5000, hitBonus: 0, begin Burn a, hitBonus: 1, set a HP 5001, hitBonus: 0, set a HP 2000, "
       "hitBonus: 1, set a HP 1999, hitBonus: 0"},
      {"HeroBeDamagedExtraAttr {extraAttrs = atk, isBulletDamage = true}",
       "add, guardBonus: 0, guardBonus shot: 1, hitBonus shot: 0"},
      {"HeroBeDamagedExtraAttr {extraAttrs = atk, isMovingState = true}", "add, guardBonus: 0"},
      {"HeroDamageExtraAttrByTargetHPRatioLost {extraAttrs = atk, probability = sure, targetHPRatioPerLost = 1000, "
       "stackMaxCount = 6, useCount = 3}",
       "add, hitBonus: 0, set a HP 5000, hitBonus: 5, set a HP 1, hitBonus: 6, buffs: 0"},
      {"HeroDamageExtraAttrByTargetHPRatioLost {extraAttrs = atk, probability = sure}", "add, hitBonus: 1"},
      {"HeroDamageExtraAttrProb {extraAttrs = atk, probability = sure}", "add, hitBonus: 0"},
      {"HeroDamageExtraAttrProb {attrs = atk, extraAttrs = {A.Atk, 10}, probability1 = sure, probability2 = sure, "
       "extraCrit1 = 100, extraCrit2 = 200}",
       "add, hitBonus: 1"},
      {"HeroDamageExtraAttrProb {attrs = atk, extraAttrs = {A.Atk, 10}, probability = sure, probability1 = sure, "
       "probability2 = sure, extraCrit1 = 100, extraCrit2 = 200}",
       "add, hitBonus: 111"},
      {"HeroDamageExtraAttrProb {attrs = atk, probability1 = -1, probability2 = sure, extraCrit1 = 100, "
       "extraCrit2 = 200}",
       "add, hitBonus: 201"},
      {"HeroDamageExtraAttrBullet {extraAttrs = atk, probability = sure}", "add, hitBonus: 0, hitBonus shot: 1"},
      {"HeroDamageExtraAttrCommon {extraAttrs = atk} + ~HeroDamageExtraAttrCommon {extraAttrs = atk}",
       "add, hitBonus: 0"},
      {"~HeroDamageExtraAttrCommon {extraAttrs = atk, probability = sure, skillGroupIDs = {20}, useCount = 2, "
       "isTargetShieldExists = true}",
       "add, hitBonus: 0, set a MaxShield 9, set a Shield 9, hitBonus skill 3: 0, hitBonus: 1, trigger, hitBonus: 1, "
       "buffs: 0"},
      {"HeroDamageExtraAttrByDistance {extraAttrs = atk, probability = sure, distanceGTE = 2, distanceLTE = 5}",
       "add, move a 1.9, hitBonus: 0, move a 2, hitBonus: 1, move a 5, hitBonus: 1, move a 5.1, hitBonus: 0"},
      {"~HeroDamageExtraAttrByDistance {extraAttrs = atk, probability = sure, distanceGTE = 3, skillRangeType = 2}",
       "add, hitBonus skill 3: 0, hitBonus c skill 3: 1, hitBonus c: 0"},
      {"~HeroDamageExtraAttrByEquipmentSkeletonTotalLevel {extraAttrsPerLevel = atk, skeletonIDs = {5, 9}, "
       "maxLevel = 10}",
       "add, hitBonus: 10"},
  });
}

// Three numbers are the extra ratio, the real damage ratio and the multi ratio; a single one is
// the extra ratio alone.
TEST(PassiveTest, RatiosOfOneHit) {
  // The target's lost HP adds in proportion: with 2500 of 10000 left, 1000 * 0.75 = 750 lifts 7501
  // to 8251. Distance counts in whole steps, so 5.9 at a step of 2 gives 2 * 10. With
  // CommonAttackComboProtect set, skill 4 passes as type 2 in the ByDistance row but not in the
  // Common row, and that refusal leaves the only use for the next hit.
  Play({
      {"MoreOfOneElement {extraDamageRatio = 1, skillBlessType = 1}", "add, ratioBonus: 0, ratioBonus fire: 1"},
      {"HeroDamageResultCorrect {probability = sure, damageRatio = 1, hpLoseDamageRatio = 10000, realDamageRatio = 7, "
       "targetHPLostDamageRatio = 1000}",
       "add, ratioBonus: 1/7/0, set HP 5000, ratioBonus: 7501/7/0, set a HP 2500, ratioBonus: 8251/7/0"},
      {"HeroDamageResultCorrect {probability = sure, damageRatio = 1, isCrit = true, isTargetStiff = true}",
       "add, ratioBonus crit: 0, set a Stiff 1, ratioBonus: 0, ratioBonus crit: 1"},
      {"HeroDamageResultCorrectByDistance {probability = sure, damageRatio = 1, distanceGTE = 4, skillTypes = {2}}",
       "add, ratioBonus: 0, ratioBonus b: 1, ratioBonus b skill 4: 0, set CommonAttackComboProtect 1, "
       "ratioBonus b skill 4: 1"},
      {"HeroDamageResultCorrectPerDistance {damageRatio = 10, perDistance = 2}",
       "add, move a 1.9, ratioBonus: 0, move a 5.9, ratioBonus: 20"},
      {"HeroDamageResultCorrectPerDistance {damageRatio = 10}", "add, ratioBonus: 0"},
      {"HeroDamageResultCorrectCommon {extraDamageRatio = 1}", "add, ratioBonus: 0"},
      {"HeroDamageResultCorrectCommon {probability = sure, extraDamageMultiRatio = 3, isCrit = 1, useCount = 1, "
       "skillTypes = {2}}",
       "add, ratioBonus: 0, set CommonAttackComboProtect 1, ratioBonus crit skill 4: 0, ratioBonus crit: 0/0/3, "
       "buffs: 0"},
      {"~HeroDamageResultCorrectCommon {extraDamageRatio = 1, targetHPRatioGTE = 2000, targetHPRatioLTE = 5000}",
       "add, set a HP 5001, ratioBonus: 0, set a HP 2000, ratioBonus: 1, ratioBonus buff: 0, set a HP 1999, "
       "ratioBonus: 0"},
      {"~HeroDamageResultCorrectBullet {probability = sure, extraDamageRatio = 1, extraRealDamageRatio = 2}",
       "add, ratioBonus: 0, ratioBonus shot: 1/2/0"},
  });
}

// The draw is looked up in advance, so the bands are checked without a fixed seed. This works only
// while a hit makes this draw first; another one ahead of it would shift the result.
TEST(PassiveTest, OneDrawPicksTheRatio) {
  struct Bands {
    const char *row, *setUp;
    // Keys are the upper ends of the bands, themselves excluded. The groups 3000 for 5 and 2000
    // for 10 give 5 below 3000, 10 below 5000 and nothing above. The kind with ~ puts the empty
    // band first: nothing below 5000, 5 below 7000, then 10.
    std::map<int, int> ratioBelow;
  };
  for (const auto& [row, setUp, ratioBelow] : std::initializer_list<Bands>{
           {"HeroDamageResultCorrectProbGroup {extraDamageRatioProbGroups = {3000, 5, 2000, 10, 4000}}",
            "add",
            {{3000, 5}, {5000, 10}, {10000, 0}}},
           {"~HeroDamageResultCorrectProbGroup {extraDamageRatioProbGroups = {2000, 5, 3000, 10}}",
            "add",
            {{5000, 0}, {7000, 5}, {10000, 10}}},
           {"HeroDamageResultCorrectByLeftHPRatio {hpRatioLTE = 3000, initProbability = 2000}",
            "add, set HP 2500",
            {{1000, 20000}, {3000, 10000}, {10000, 0}}},
           {"HeroDamageResultCorrectByLeftHPRatio {hpRatioLTE = 3000, initProbability = 4000, hpRatioPerLost = 1000, "
            "probabilityPerAdd = 1000}",
            "add, set HP 500",
            {{1000, 20000}, {3000, 10000}, {10000, 0}}},
           {"HeroDamageResultCorrectByLeftHPRatio {hpRatioLTE = 3000, initProbability = 9000}",
            "add, set HP 4000",
            {{10000, 0}}},
       }) {
    PassiveStory fight(row);
    fight.Play(setUp);
    Random& dice = fight.battle().fightBattleComponent.randomGenerator;
    for (int i = 0; i < 100; ++i) {
      const Random before = dice;
      const int draw = FightBattleManager::RandPourDixMille();
      // Assigning through the reference rewinds the fight's own generator, so the story draws the
      // same number again. The last key of a table has to lie above it, or upper_bound would find
      // no band.
      dice = before;
      ASSERT_EQ(fight.Play("ratioBonus"), fmt::format("ratioBonus: {}", ratioBelow.upper_bound(draw)->second))
          << row << draw;
    }
  }
}

// The ratios turn a blow of 1000 into 1000 * 1.2 * 1.5 + 100 = 1900. While the first buff lasts it
// is half as much again, 2850: the shield takes 1000 of the first one and HP the other 1850. After
// two uses 1900 remain, and damage from a buff stays at 1000.
TEST(PassiveTest, AddOnsGoThroughTheWholeHit) {
  Play(
      {{"HeroDamageExtraAttrCommon {extraAttrs = {6, 5000}, probability = sure, "
        "useCount = 2} + HeroDamageResultCorrectCommon {extraDamageRatio = 2000, extraRealDamageRatio = 1000, "
        "extraDamageMultiRatio = 5000, probability = sure}",
        "add, set a MaxShield 1000, set a Shield 1000, attack, a HP: 8150, a Shield: 0, buffs: 2, attack, a HP: 5300, "
        "buffs: 1, attack, a HP: 3400, attack buff, a HP: 2400"}});
}

// These change the hero's own Atk, and a step reports the change. In the first row a hit on
// several targets makes one stack, and the time runs from the last hit that did damage: the hit 0
// after 950 ms does not extend it, so the stacks are gone 50 ms later.
TEST(PassiveTest, HeldAttributes) {
  // Whole steps make stacks: at 1000 HP each, 3500 gives three and 1999 one. In the first row for
  // enemies in a state, two are needed before they count at all: ending a leaves two stacks,
  // ending b none. Shield lost to hits adds up, 60 + 60 + 90 making two stacks, while lose Shield
  // 99 is left out.
  Play({
      {"HeroAttrChangeByContinousHit {extraAttrs = atk, stackMaxCount = 3, stackInterval = 1000}",
       "add, hit: Atk 1001, wait 200, hit a b: Atk 1002, trigger, hit: Atk 1003, hit, wait 950, hit 0, "
       "wait 50: Atk 1000, hit: Atk 1001"},
      {"HeroAttrChangeByContinousHit {extraAttrs = atk, stackInterval = 1000}", "add, hit"},
      {"HeroAttrChangeByContinousHit {extraAttrs = atk, stackMaxCount = 3, targetSpecialState = 2}",
       "add, begin Burn b, hit, hit a b: Atk 1001"},
      {"HeroAttrChangeByFinalMaxHP {attrs = atk, finalMaxHP = 1000, maxCount = 5}",
       "add: Atk 1005, set MaxHP 3500: Atk 1003, trigger, set MaxHP 1999: Atk 1001"},
      {"HeroAttrChangeByFinalMaxHP {attrs = atk, finalMaxHP = -1000}", "add"},
      {"~HeroAttrChangeByFinalMaxHP {attrsPerStack = atk, stackPerMaxHP = -1000}", "add: Atk 990"},
      {"HeroAttrChangeByHPRatio {extraAttrs = atk, hpRatioLTE = 5000}",
       "add, set HP 5000: Atk 1001, set HP 5001: Atk 1000, set HP 1: Atk 1001"},
      {"HeroAttrChangeByShield {extraAttrs = atk, isShieldNotExists = true}",
       "add: Atk 1001, set MaxShield 9, set Shield 1: Atk 1000"},
      {"HeroAttrChangeByRushState {extraAttrs = atk}",
       "add, halt, rush: Atk 1001, rush, halt: Atk 1000, rush: Atk 1001"},
      {"HeroAttrChangeBySpecialStateTargetCount {extraAttrs = atk, targetSpecialState = 2, targetCountGTE = 2}",
       "add, begin Burn a, begin Burn b: Atk 1002, begin Burn c: Atk 1003, end Burn a: Atk 1002, "
       "end Burn b: Atk 1000"},
      {"~HeroAttrChangeBySpecialStateTargetCount {extraAttrs = atk, targetSpecialState = 2, attrStackMaxCount = 2}",
       "add, begin Burn a b c: Atk 1002"},
      {"~HeroAttrChangeByShieldCost {extraAttrsPerStack = atk, stackPerShieldCost = 100, "
       "isResetWhenFightLeave = true}",
       "add, set MaxShield 900, set Shield 900, a hits 60, lose Shield 99, a hits 60: Atk 1001, a hits 90: Atk 1002, "
       "fight: Atk 1000, a hits 90"},
      {"~HeroAttrChangeBySkillHitComboChange {extraAttrsPerStack = atk, stackPerComboCount = 5}",
       "add, set HeroSkillHitComboCount 12: Atk 1002, fight, set HeroSkillHitComboCount 3: Atk 1000"},
  });
}

// x>a is effect x on a; the caster is named only if it is not the hero.
TEST(PassiveTest, EffectsAfterAStrike) {
  // A Cri of 2000 at extraProbabilityByCritAttr 50000 gives 2000 * 5 = 10000, a sure effect. In
  // the first HeroSkillFirstHitEntity row a trigger clears the interval and refills the uses,
  // hence three effects with useCount = 2. The Incr row starts at -10000 and each miss adds 10000,
  // so the third damaging hit succeeds and sets it back. A trigger sets it back too, or the last
  // hit would succeed.
  Play({
      {"HeroDamageSkill {probability = sure, realDamageTargetCountGTE = 2, realDamageTargetEffectConfs = x, "
       "deadTargetEffectConfs = {tell 'dead'}, realCritTargetEffectConfs = {tell 'crit'}}",
       "add, hit, hit a b buff, hit a b crit: x>a x>b crit>a crit>b, set b HP 1, hit a b c: x>a x>b x>c dead>b"},
      {"HeroDamageSkill {extraProbabilityByCritAttr = 50000, realDamageTargetEffectConfs = x, skillSpecialType = 2}",
       "add, hit, set Cri 2000, hit: x>a, hit skill 3"},
      {"~HeroDamageSkill {damageTargetEffectConf = x[1], triggerInterval = 1000, targetSpecialState = 2}",
       "add, begin Burn b c, hit, wait 950, hit a b c, wait 50, hit a b c: x>b x>c"},
      {"HeroSkillHitEveryEntity {effectConfs = x, probability = sure, isCrit = true, isBackstabDamage = true}",
       "add, hit crit, hit back, hit 0 crit back, hit a b crit back: x>a x>b"},
      {"HeroDamageBullet {effectConfs = x, probability = sure}", "add, hit, hit a b shot: x>a x>b"},
      {"HeroSkillFirstHitEntity {effectConfs = x, triggerInterval = 3000, useCount = 2}",
       "add, hit b a: x>b, wait 2950, hit, trigger, hit: x>a, wait 3000, buffs: 1, hit: x>a, buffs: 0"},
      {"HeroSkillFirstHitEntity {effectConfs = x, isHPFull = true, targetSpecialState = 2}",
       "add, begin Burn b, hit a b c: x>b, set HP 9999, hit b"},
      {"HeroSkillFirstHitEntityProbability {effectConfs = x, probability = sure, shieldRatioGTE = 5000, "
       "isExcludeIndirectSkill = true}",
       "add, hit, set MaxShield 100, set Shield 49, hit, set Shield 50, hit a b: x>a, hit skill 4"},
      {"~HeroSkillFirstHitEntity {effectConf = x[1]}", "add, hit"},
      {"~HeroSkillFirstHitEntity {effectConf = x[1], probability = sure}", "add, hit a b: x>a"},
      {"HeroSkillFirstHitEntityProbabilityIncr {effectConfs = x, probability = -10000, incrProbability = 10000}",
       "add, hit, hit 0, hit, hit: x>a, hit, hit, trigger, hit"},
      {"HeroBeDamagedSkill {casterEffectConfs = x, leaderEffectConfs = {tell 'y'}, probability = sure, isCrit = true, "
       "triggerInterval = 3000}",
       "add, a hits, b hits crit: x>b y>b, wait 2950, a hits crit, wait 50, a hits crit: x>a y>a"},
      {"~HeroBeDamagedSkill {casterEffectConf = x[1]}", "add, a hits 0, a hits buff, a hits: x>a, a hits: x>a"},
  });
}

// Blood suck heals once per hit, however many targets there are, and spends no use at full HP. In
// the ~ row the base is 100 * 1.5 + 50 = 200; the extra ratio of 1000 makes it 220, and a critical
// hit adds 4000 to that ratio, which makes it 300.
TEST(PassiveTest, HealsAndDamageAfterAStrike) {
  // Shared damage reaches each burning enemy, the one that was hit included, so a loses 120 twice
  // and c only its own. The ManyTimes row doubles a pursuit of 100: hits cost 101, then 201 twice,
  // then 101 again, and two triggers still give two uses. Kills count from the start of a fight,
  // so a, killed before it, adds nothing, and a second peace pays nothing more.
  Play({
      {"HeroBloodSuckBySkillHit {hpValue = 100, hpRatio = 100, useCount = 2, bloodSuckExpID = 1}",
       "add, hit, timelines: 0, set HP 9900, hit 0, HP: 9900, hit, HP: 10000, timelines: 1, set HP 1000, hit a b, "
       "HP: 1200, buffs: 0"},
      {"~HeroBloodSuckBySkillHit {hpValue = 100, bloodSuckInterval = 500}",
       "add, hit, set HP 1000, set HPExtraRatio 5000, set HPExtraValue 50, set HeroBloodSuckBySkillHitExtraRatio 1000, "
       "set HeroBloodSuckBySkillCritExtraRatio 4000, hit, HP: 1220, wait 450, hit, HP: 1220, wait 50, hit crit, "
       "HP: 1520"},
      {"HeroEnemyDamageShare {targetSpecialState = 2}",
       "add, set a HP 1000, set b HP 100, set c HP 1000, begin Burn a b, hit c 50, a HP: 1000, hit a c 120, a HP: 760, "
       "b HP: 0, c HP: 830, HP: 10000"},
      {"~HeroRangeDamageAssessedByCritAffix {damageValueByAffix = 2, damageRangeConf = {targetType = 4, "
       "param = {type = 'FightTargetRangeParamCircle', radius = 2, isAnchorTarget = true}}}",
       "add, hit c, b HP: 10000, hit c crit, a HP: 10000, b HP: 7000, c HP: 6998"},
      {"~HeroSkillPursueAndAttack {damageValueByAtk = 5000, "
       "damageValueByAffix = 500000} + ~HeroSkillPursueAndAttackDamageCorrect {extraDamageRatio = 3000, "
       "extraDamageRatioByTargetDebuffs = 1000}",
       "add, hit 0, hit buff, a HP: 9999, hit a b, a HP: 9218, b HP: 9999, debuff b, debuff b, set b HP 10000, hit b, "
       "b HP: 9099"},
      {"~HeroSkillPursueAndAttack {damageValueByAtk = 1000} + ~HeroSkillPursueAndAttackDamageCorrectManyTimes "
       "{extraDamageRatio = 10000, useMaxCount = 2}",
       "add, hit, a HP: 9899, trigger, trigger, hit, hit, a HP: 9497, hit, a HP: 9396"},
      {"~HeroSkillPursueAndAttack {isElementalSkill = true} + ~HeroSkillPursueAndAttackHit {effectConfs = x, "
       "triggerInterval = 1000}",
       "add, hit, hit b 10000 skill 3, hit skill 3: x>a, a HP: 9997, wait 950, hit skill 3, wait 50, "
       "hit skill 3: x>a"},
      {"~HeroHPAddByKillEntityInFight {hpValuePerStack = 50}",
       "add, set HP 1000, hit a 10000, fight, hit b c 10000, peace, HP: 1100, peace, HP: 1100"},
      {"~HeroSkillHitComboCountInborn {}",
       "add, hit, cast, hit a b, cast skill 4, hit skill 4, hit 0, cast skill 5, hit skill 5, "
       "HeroSkillHitComboCount: 2, cast skill 3, hit, hit skill 3, HeroSkillHitComboCount: 1, fight, hit skill 3, "
       "HeroSkillHitComboCount: 0, cast, hit"},
  });
}

TEST(PassiveTest, SharedDamageIsToldInOneEvent) {
  PassiveStory fight("HeroEnemyDamageShare {targetSpecialState = 2}");
  FightEventManager::RegisterEntityEvent(fight.hero, [&fight](FightEventArgsDamage& args) {
    // The hit itself is not buff damage and is passed over. The share comes as one event for both
    // burning enemies, with the full 120 for b although it had 100 left.
    if (args.damageSourceType != DamageSourceType::Buff) return;
    fight.Tell("event");
    for (const DamageResult& hit : args.damageResults)
      fight.Tell(fmt::format("{}{}{}", hit.target == &fight.a ? "a" : "b", hit.hpValue, hit.isDead ? "dead" : ""));
  });
  const std::string_view story = "add, set b HP 100, begin Burn a b, hit 120: event a120 b120dead, hit c 9";
  EXPECT_EQ(fight.Play(story), story);
}

// The row that costs shield and HP works out the bonus before the cast pays, so a cast profits
// from the ones before it. The first takes 300 shield; the 200 left are too few, so each later one
// takes 100 HP, until the lower limit of 200 HP is reached and the bonus stays at 90. With
// stackMaxCount = 1 only the first cast pays.
TEST(PassiveTest, AttributesOfOneCast) {
  // With triggerPerCount = 2 the third cast of the type gets the bonus and the count starts again.
  // Skill 5 does not disturb it, while skill 4 breaks it unless CommonAttackComboProtect makes it
  // count as the type. In the Stack row one add and two more make 3, and the next two are cut to
  // 4. A useMaxCount of 1 allows one cast even after two triggers.
  Play({
      {"HeroSkillCasterSnapshotCorrect {extraAttrs = atk, probability = sure, count = 2, skillSpecialType = 2}",
       "add, castBonus skill 3: 0, castBonus: 1, trigger, castBonus: 1, buffs: 0"},
      {"~HeroSkillCasterSnapshotCorrect {extraAttrs = atk, maxCount = 1}", "add, castBonus: 1, buffs: 0"},
      {"HeroSkillSnapshotCorrectBySkillGroups {extraAttrs = atk, probability = sure, "
       "skillGroupIDs = {30}} + ~HeroSkillSnapshotCorrectBySkillGroups {extraAttrs = atk}",
       "add, castBonus: 0, castBonus skill 3: 1"},
      {"HeroSkillSnapshotCorrectStack {extraAttrs = atk, probability = sure, stackMaxCount = 4}",
       "add, castBonus: 1, add 2, castBonus: 3, add 2, castBonus: 4"},
      {"HeroSkillSnapshotCorrectByShield {extraAttrs = atk, shieldValue = 300, stackMaxCount = 4}",
       "add, set MaxShield 9000, set Shield 299, castBonus: 0, set Shield 950, castBonus: 3, set Shield 9000, "
       "castBonus: 4"},
      {"HeroSkillSnapshotCorrectByEnemyCount {extraAttrs = atk, probability = sure, targetSpecialState = 2, "
       "targetCountGTE = 3}",
       "add, begin Burn a b, castBonus: 1, begin Burn c, castBonus: 0"},
      {"HeroSkillSnapshotCorrectByNeighborEnemy {extraAttrs = atk, searchDistance = 2, isNoEnemy = true}",
       "add, castBonus: 1, move a 1.9, castBonus: 0, hit 10000, castBonus: 1"},
      {"HeroSkillSnapshotCorrectByNeighborEnemy {extraAttrs = atk, searchDistance = 5, enemyCountGTE = 2, "
       "enemyCountLTE = 2, enemyMaxCount = 1, extraAttrsByEnemyCount = {A.Atk, 10}}",
       "add, castBonus: 11, move c 1, castBonus: 0, move a 9, move b 9, castBonus: 0"},
      {"HeroSkillSnapshotCorrectByContinousCastSameSkillType {extraAttrs = atk, skillType = 2, triggerPerCount = 2}",
       "add, castBonus: 0, castBonus: 0, castBonus skill 5: 0, castBonus: 1, castBonus: 0, castBonus: 0, "
       "castBonus skill 4: 0, castBonus: 0, set CommonAttackComboProtect 1, castBonus skill 4: 0, "
       "castBonus skill 4: 1"},
      {"HeroSkillSnapshotCorrectByContinousHitSameSkillType {extraAttrs = atk, skillType = 2, maxCount = 2}",
       "add, hit 0, castBonus: 1, hit skill 5, hit, hit, fight, castBonus: 2, castBonus: 2, castBonus skill 3: 0, "
       "hit skill 3, castBonus: 0"},
      {"~HeroSkillSnapshotCorrectByContinousHitSameSkillType {extraAttrsPerStack = atk, skillType = 2, "
       "stackPerHitCount = 2, isResetWhenFightLeave = true}",
       "add, hit, castBonus: 0, hit, hit, castBonus: 1, fight, castBonus: 0, hit, castBonus: 1"},
      {"~HeroSkillSnapshotCorrectByAffix {extraAttrsByAffix = atk, affixType = 2}", "add, castBonus: 3"},
      {"~HeroSkillSnapshotCorrectByEquipmentSkeletonTotalLevel {extraAttrsPerLevel = atk, skeletonIDs = {4, 9}}",
       "add, castBonus: 13"},
      {"~HeroSkillSnapshotCorrectByRushResult {extraAttrsPerStack = atk, useMaxCount = 2, stackMaxCount = 3, "
       "skillTypes = {2}}",
       "add, castBonus: 0, halt 5, castBonus skill 3: 0, castBonus: 3, castBonus: 3, castBonus: 0"},
      {"~SkillSnapshotCorrectManyTimes {extraAttrs = atk, useMaxCount = 1}",
       "add, castBonus: 0, trigger, trigger, castBonus: 1, castBonus: 0"},
      {"~SkillSnapshotCorrectByLostHPRatio {extraAttrsPerStack = atk, stackPerLostHPRatio = 1000}",
       "add, castBonus: 0, set HP 3000, castBonus: 7"},
      {"~SkillSnapshotCorrectByCostShieldAndHPInFight {extraAttrsPerStack = {A.Atk, 10}, costShieldRatio = 3000, "
       "costHPRatio = 1000, hpRatioLowerLimit = 2000}",
       "add, set MaxHP 1000, set MaxShield 1000, set Shield 500, castBonus: 0, Shield: 200, HP: 1000, castBonus: 10, "
       "HP: 900, castBonus: 20, castBonus: 30, castBonus: 40, castBonus: 50, castBonus: 60, castBonus: 70, "
       "castBonus: 80, HP: 200, castBonus: 90, castBonus: 90, HP: 200, fight, castBonus: 0"},
      {"~SkillSnapshotCorrectByCostShieldAndHPInFight {extraAttrsPerStack = atk, costHPRatio = 1000, "
       "stackMaxCount = 1}",
       "add, castBonus: 0, castBonus: 1, castBonus: 1, HP: 9000"},
  });
}

TEST(PassiveTest, SkillsAndTheirEnergy) {
  // A hit on two targets gives its energy once and a blow received gives 10, hence 11; hits of 0
  // and from buffs give none. The plain HeroSkillEnergyAdd pays when added and again at a trigger,
  // the ~ one only at the trigger: 1 + 1 + 10 = 12.
  Play({
      {"HeroSkillEnergy {damageEnergyValue = 1, beDamagedEnergyValue = 10}",
       "add, trigger, hit a b, hit 0, hit skill 5, hit buff, energy: 1, a hits skill 5, a hits 0, a hits buff, "
       "energy: 11"},
      {"HeroSkillEnergy {damageEnergyValue = 1} + HeroSkillEnergy {damageEnergyValue = 2}", "add, hit, energy: 6"},
      {"HeroSkillEnergyAdd {addEnergyValue = 1} + ~HeroSkillEnergyAdd {addEnergyValue = 10}",
       "add, energy: 1, trigger, energy: 12"},
      {"HeroSkillEvent {effectConfs = x, skillEventID = 7} + ~HeroSkillEvent {effectConfs = {tell 'y'}}",
       "add, key 7: x>b y>b, key 8: y>b, key 7 skill 9"},
      {"HeroSkillBlessTypeCorrect {newBlessType = 1} + ~HeroSkillBlessTypeCorrect {newBlessType = 4, "
       "skillTypes = {3}}",
       "add, element: 1, element skill 3: 4, element skill 9: 0"},
      {"HeroBulletForwardCommonCorrect {isOpenCross = true, skillGroupID = 30}", "add, cross: no, cross skill 3: yes"},
  });
}

TEST(PassiveTest, Shields) {
  const std::string inborn =
      "HeroShieldInborn {maxShieldValue = 100, shieldRestoreDelayTime = 500, shieldRestoreInterval = 1000, "
      "shieldRestoreValue = 10, shieldDestroyExpID = 1}";
  // Restoring starts 500 ms after the last damage and brings 10 points 1000 ms later, so after a
  // blow 1450 ms leave 9 and 1500 ms give 19. A hit of 0 does not interrupt it. A
  // ShieldRestoreExtraSpeedRatio of -5000 halves the interval: 1000 ms bring 20 points. Once
  // ShieldRestoreDisabled is cleared, the whole delay has to pass again. HeroShieldChangeByCostHP
  // leaves 1 HP and turns a tenth of the 9999 lost into shield, rounded to 1000.
  Play({
      {inborn,
       "add, trigger, FinalMaxShield: 100, wait 450, ShieldStateRestoring: 0, wait 50, ShieldStateRestoring: 1, "
       "wait 950, Shield: 0, wait 50, Shield: 10, a hits 0, ShieldStateRestoring: 1, a hits, ShieldStateRestoring: 0, "
       "wait 1450, Shield: 9, wait 50, Shield: 19, set ShieldRestoreExtraSpeedRatio -5000, wait 1000, Shield: 39"},
      {inborn,
       "add, wait 500, set ShieldRestoreDisabled 1, ShieldStateRestoring: 0, a hits, wait 3000, Shield: 0, "
       "set ShieldRestoreDisabled 0, wait 1500, Shield: 10"},
      {"~" + inborn,
       "add, Shield: 100, a hits 100, timelines: 1, set Shield 1, a hits, timelines: 1, remove, timelines: 0"},
      {"HeroShieldChangeByCostHP {changeRatio = 1000}",
       "add, HP: 1, Shield: 1000, trigger, MaxShield: 2000, set HP 100"},
      {"HeroShieldTopLimitChangeStack {shieldMaxValue = 100, stackMaxCount = 5}",
       "add, Shield: 100, trigger, add, MaxShield: 300, add 4, MaxShield: 500, Shield: 500, trigger, MaxShield: 500"},
      {"HeroShieldTopLimitChangeStack {shieldMaxValue = 100}", "add, MaxShield: 0"},
      {"HeroShieldTopLimitChangeStack {shieldMaxValue = 100, stackMaxCount = 5}",
       "set MaxShield 900, add, set Shield 500, remove, Shield: 360"},
  });
}

// The rage starts with the blow that would kill and holds HP at 1 against further hits. Other
// losses are not held back: lose HP 1 kills during it.
TEST(PassiveTest, UndyingRage) {
  // The 3000 ms run from the blow, so 1000 + 1950 are still inside and 50 more end the rage and
  // bring buff 90 with its 7 Atk. In the row with a triggerInterval the 2000 ms run from the
  // rescue as well: a blow after 450 + 50 + 1500 is caught again, one 1950 ms later is not.
  Play({
      {"HeroUndyingRage {totalTime = 3000, finishBuffIDs = {91, 90}}",
       "add, set HP 100, a hits 500, HP: 1, wait 1000, a hits 500, HP: 1, wait 1950, NoDebuff: 1, wait 50: Atk 1007, "
       "NoDebuff: 0, buffs: 1, a hits, HP: 0"},
      {"HeroUndyingRage {totalTime = 3000}", "add, a hits 10000, wait 1000, lose HP 1, HP: 0"},
      {"~HeroUndyingRageByDefyDeathAffix {totalTime = 500, triggerInterval = 2000, extraAttrsByAffix = atk, "
       "expID = 1}",
       "add, a hits 10000: Atk 1004, HP: 1, timelines: 1, wait 450, a hits, HP: 1, wait 50: Atk 1000, timelines: 0, "
       "wait 1500, a hits: Atk 1004, HP: 1, wait 1950: Atk 1000, a hits, HP: 0"},
      {"~HeroUndyingRageByDefyDeathAffix {totalTime = 500, extraAttrsByAffix = atk}",
       "add, a hits 10000: Atk 1004, lose HP 1, HP: 0"},
  });
}

// There are two ways out: the last click frees the hero without a boom, while at the end of the
// time the boom comes, whatever clicks came before. Each click starts a timeline and the last one
// also the finishing one, hence 1 and then 3.
TEST(PassiveTest, BubblePrison) {
  const std::string bubble = "HeroBubblePrison {totalTime = 3000, clickCount = 3, boomEffectConfs = x}";
  Play({
      {bubble,
       "add, trigger, NoMove: 1, a hits 9, HP: 10000, click, click, buffs: 1, click, buffs: 0, NoMove: 0, wait 3000"},
      {bubble, "add, click, click, wait 2950, wait 50: c's x>hero, buffs: 0"},
      {"HeroBubblePrison {totalTime = 100, clickCount = 2, clickExpID = 1, clickFinishExpID = 1, boomExpID = 1}",
       "add, click, timelines: 1, click, timelines: 3, wait 100, timelines: 3"},
      {"HeroBubblePrison {totalTime = 100, clickFinishExpID = 1, boomExpID = 1}",
       "add, wait 50, timelines: 0, wait 50, timelines: 1"},
  });
}

TEST(PassiveTest, PoisonTrails) {
  const std::string poison =
      "castInterval = 200, poisonRadius = 1, triggerInterval = 500, targetType = 4, effectConfs = x, ";
  // In the rush kind the trail is laid only during a rush, the first piece in the next frame and
  // another every 200 ms. The pieces stay behind when the hero moves away, so b is hit on stepping
  // near them. After a trigger the ~ buff lives on until its pieces are gone; triggered before the
  // castDelayTime is over, it has none and ends at once. The pieces depend on their timelines, so
  // stopping those ends the buff too.
  Play({
      {"HeroRushPoisonTrail {" + poison + "poisonExpID = 1}",
       "add, move hero 0.5, rush, rush, wait 50, timelines: 1, wait 200, timelines: 2, halt, move hero 9, wait 250, "
       "wait 50: x>a, move b 0.5, wait 500: x>a x>b, wait 2000, timelines: 0, rush, wait 50, remove, timelines: 0"},
      {"HeroRushPoisonTrail {" + poison + "poisonExpID = 0}", "add, move hero 2, rush, wait 2000"},
      {"~PoisonTrail {" + poison + "poisonExpID = 1, castDelayTime = 100, casterEffectConfs = {tell 'y'}}",
       "add, move hero 3, wait 450, wait 50: x>a x>b c's y>a c's y>b, trigger, wait 900: x>a x>b c's y>a c's y>b, "
       "buffs: 1, wait 250, buffs: 0"},
      {"~PoisonTrail {" + poison + "poisonExpID = 1, castDelayTime = 100}", "add, trigger, buffs: 0"},
      {"~PoisonTrail {" + poison + "poisonExpID = 1}",
       "add, move hero 2, wait 100, trigger, stopTimelines, wait 500, buffs: 0"},
  });
}

TEST(PassiveTest, TheHerosScriptIsTold) {
  struct Calls {
    const char *buffs, *change, *story, *heard;
  };
  for (const auto& [buffs, change, story, heard] : std::initializer_list<Calls>{
           {"HeroBubblePrison {totalTime = 100}", "", "add, wait 200", "enterBubblePrisonState exitBubblePrisonState "},
           {"HeroBubblePrison {totalTime = 100}", "", "add, remove", "enterBubblePrisonState exitBubblePrisonState "},
           {"HeroBubblePrison {totalTime = 100}", "rows.table_buff[1].isDebuff = true", "add, NoMove: 0", ""},
           {"HeroUndyingRage {totalTime = 100}", "", "add, lose HP 10000", "heroUndyingRageTriggerInternal "},
           {"HeroSkillGroupModify {isSetLastCommonAttack = true}", "", "add, trigger", ""},
           {"HeroSkillGroupModify {probability = sure, isSetLastCommonAttack = true, resetCDSkillTypes = {3, 5}}", "",
            "add", "setNextAttackIsLastSkillInternal clearSkillComboCDInternal3 clearSkillComboCDInternal5 "},
       }) {
    PassiveStory fight(buffs);
    // The row has to be changed before the story adds the buff. Marked as a debuff, the prison
    // does not hold the hero, and the script hears nothing.
    fight.Lua(change);
    // Whatever method is looked up on this table is a function that writes down its own name and
    // argument. `heard` has to exist before the component is added, since calls may already come
    // during that, and is emptied afterwards so that only the story's calls count.
    fight.Lua(R"(
      heard = ""
      Mordane.Battle.Instance:GetCharacter(1):AddLuaComponent(6, setmetatable({}, {__index = function(_, name)
        return function(_, value) heard = heard .. name .. (value or "") .. " " end
      end}))
      heard = "")");
    EXPECT_EQ(fight.Play(story), story);
    fight.Lua(fmt::format("assert(heard == '{}', heard)", heard));
  }
}

TEST(PassiveTest, AnAuraReachesTheFollowersOfItsKinds) {
  PassiveStory fight("HeroAura {soldierUnitTypes = 16, buffIDs = {90}}");
  auto& band = static_cast<HeroBlackboard&>(*fight.hero.blackboard);
  const auto join = [&](FightUnitType type) -> Fighter& {
    Fighter& follower = fight.AddFighter(FightCampType::Green, type);
    fight.AddQuilbitBlackboard(follower);
    band.AddQuilbit(follower);
    return follower;
  };
  const auto bonus = [](const Fighter& who) { return who.attrComponent->GetAttr(AttrType::Atk) - 1000; };
  Fighter &early = join(FightUnitType::SoldierIce), &other = join(FightUnitType::SoldierBomb);
  fight.Play("add");
  // One follower of each type joins before the aura and one after it, which checks both ways of
  // being reached. The mask 16 takes in SoldierIce but not SoldierBomb.
  Fighter &late = join(FightUnitType::SoldierIce), &lateOther = join(FightUnitType::SoldierBomb);
  EXPECT_EQ((std::vector{bonus(early), bonus(other), bonus(late), bonus(lateOther)}), (std::vector{7, 0, 7, 0}));
  // Leaving the band does not take the bonus back, and ending the aura clears only those who are
  // still in the band.
  band.RemoveQuilbit(late);
  fight.Play("remove");
  EXPECT_EQ(bonus(early), 0);
  EXPECT_EQ(bonus(late), 7) << "who has left keeps it";
  EXPECT_EQ(bonus(join(FightUnitType::SoldierIce)), 0);
}

TEST(PassiveTest, AFollowerEndsTheBonusForBeingAloneAndStrikesBackWithItsLeader) {
  PassiveStory fight(
      "HeroBeDamagedSkill {casterEffectConfs = x, leaderEffectConfs = {tell 'y'}, "
      "probability = sure} + HeroDamageExtraAttr {attrs = atk, soldierNotFollowUnitTypes = 16}");
  // The two rows are buffs 1 and 2. They are added by number because they go to different
  // carriers, the second to the hero and the first to the follower.
  BuffManager::AddBuff(fight.hero, 2);
  EXPECT_EQ(fight.Play("hitBonus"), "hitBonus: 1");
  Fighter& follower = fight.AddFighter(FightCampType::Green, FightUnitType::SoldierIce);
  fight.AddQuilbitBlackboard(follower);
  static_cast<HeroBlackboard&>(*fight.hero.blackboard).AddQuilbit(follower);
  EXPECT_EQ(fight.Play("hitBonus"), "hitBonus: 0");

  BuffManager::AddBuff(follower, 1);
  // The follower carries the buff and casts x, while y comes from its leader, the hero, whose name
  // the transcript leaves out.
  EXPECT_EQ(fight.Play("a hits follower"), "a hits follower: follower's x>a y>a");
}

TEST(PassiveTest, ARetiredKindCanBeFilledButLeavesItsBuffWithoutResults) {
  PassiveStory fight("AttrChange {attrs = atk}");
  // The retired kind keeps its type number and its columns, so a row with it can still be filled.
  // Its presence also silences the AttrChange in the same row, or the transcript would read "add:
  // Atk 1001". The buff itself is still added, as buffs: 1 shows.
  fight.Lua(R"(
    assert(Mordane.BuffResultConfBlessKnockbackOtherFinished.New().resultType == 53005)
    local thunder = Mordane.BuffResultConfBlessLightningThunderCorrect.New()
    thunder.extraComboCount = 2
    table.insert(rows.table_buff[1].resultConfs, thunder))");
  EXPECT_EQ(fight.Play("add, buffs: 1"), "add, buffs: 1");
}

}  // namespace
}  // namespace Mordane
