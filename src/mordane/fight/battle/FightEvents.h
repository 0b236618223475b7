#pragma once
#include "mordane/fight/battle/FightEventArgs.h"

// The events of a fight, one record each. Those of one hero or blessing stand in its kit, but changes of its attributes
// stand here. A mechanic fills in what it knows, raises the record on a fighter and reads the answers when the call
// returns. The record lives on the raiser's stack; nobody keeps it.
//
// What handlers do, by the ending of the name:
//   Correct          Add to the numbers named extra, set flags to true. Ratios: int ten-thousandths, float fractions.
//   CorrectRefresh   Nothing. A modifier came or went, so the mechanic raises its Correct event again.
//   Request, Modify, Add   The owner of a resource changes it.
//   Target, Self     Nothing. Raised on the fighter that caused a state, and on the one that has it.
//   any other        Nothing, unless the comment of the event says more.
// Unless a comment says otherwise, an event is raised on the fighter whose skill, shot, buff or attribute it is about.
//
// To read what an event refers to, include its header, below mordane/: fight/records/Damage.h for a DamageResult (who
// was hit, for how much), fight/battle/RoleSnapshot.h for the attacker's snapshot, characters/Fighter.h for a fighter.
namespace Mordane {

// clang-format off
// Death and leaving the battle. BeforeDead and UndyingCheck are raised at once, the others when the tick ends.
FIGHT_EVENT(0, BattleEntityAfterDead, Fighter& entity;)  // on the battle, before its casts stop and its buffs are told
FIGHT_EVENT(1, BeforeDead, int casterGID = 0;)  // HP fell to 0; handlers may still heal
FIGHT_EVENT(2, UndyingCheck)  // the last chance: handlers that restore HP keep the fighter alive
FIGHT_EVENT(3, AfterDead, int casterGID = 0;)
FIGHT_EVENT(4, AfterDeadOrLeaveBattle)
FIGHT_EVENT(5, AfterDeadOrLeaveBattleFollower, Fighter& follower;)  // on its leader

// Attributes and shield, after the change.
FIGHT_EVENT(6, HPRatioChange, bool isRevert = false;)
FIGHT_EVENT(7, FinalMaxHPChange)
FIGHT_EVENT(8, MoveSpeedChange)
FIGHT_EVENT(9, CritChange)
FIGHT_EVENT(10, ShieldChange, bool isRevert = false;)
FIGHT_EVENT(11, ShieldMaxValueChange)
FIGHT_EVENT(12, ShieldCostNotify, int costValue = 0; bool isBeDamaged = false;)  // after ShieldChange
FIGHT_EVENT(13, ShieldDestroy)  // damage used up the shield
FIGHT_EVENT(14, ShieldRestoreSpeedChange)
FIGHT_EVENT(15, ShieldRestoreStateEnter)
FIGHT_EVENT(16, ShieldRestoreStateLeave)
FIGHT_EVENT(17, ShieldEnable)
FIGHT_EVENT(18, ShieldDisable)
FIGHT_EVENT(19, ShieldRestoreEnable)
FIGHT_EVENT(20, ShieldRestoreDisable)
FIGHT_EVENT(256, HeroLeopardArrowCountChange)
FIGHT_EVENT(257, HeroLeopardArrowMaxCountChange)
FIGHT_EVENT(101, HeroDogAxeCountChange)
FIGHT_EVENT(102, HeroDogAxeMaxCountChange)
FIGHT_EVENT(112, HeroRabbitSweetValueChange)
FIGHT_EVENT(113, HeroRabbitSweetMaxValueChange)
FIGHT_EVENT(123, HeroWolfEnergyChange)
FIGHT_EVENT(124, HeroWolfMaxEnergyChange)
FIGHT_EVENT(135, HeroCowToughShellValueChange)
FIGHT_EVENT(215, BlessAngryCritBallCountChange)
FIGHT_EVENT(222, BlessWindWindBallChange)

// One hit: Damage... and Caster... on the caster, the others on the target. Shields subtract what they absorb from the
// damage values and add it to shieldEndureValue. The attributes are copies for this hit, to which handlers add.
FIGHT_EVENT(21, ShieldCommonCheck, const RoleSnapshot& casterSnapshot;
            int damageValue = 0, damageRealValue = 0, shieldEndureValue = 0;)  // after ShieldImmunityCheck
FIGHT_EVENT(22, ShieldImmunityCheck, const RoleSnapshot& casterSnapshot;
            int damageValue = 0, damageRealValue = 0, shieldEndureValue = 0;)
FIGHT_EVENT(23, DamageBackstabCorrect, Fighter& target; DamageSourceType damageSourceType{};
            int skillID = 0, skillBlessType = 0; bool isBackstab = false;)  // true makes it a hit from behind
FIGHT_EVENT(24, DamageExtraAttr, Fighter& target; bool isBackstab = false; DamageSourceType damageSourceType{};
            int skillID = 0, skillBlessType = 0; AttrTable& casterAttrs;)
FIGHT_EVENT(25, BeDamagedExtraAttr, DamageSourceType damageSourceType{}; int skillID = 0, skillBlessType = 0;
            AttrTable& targetAttrs;)
FIGHT_EVENT(26, DamageResultCorrect, Fighter& damageTarget; bool isBackstab = false;
            DamageSourceType damageSourceType{}; int skillID = 0, skillBlessType = 0;
            DamageResultType damageResultType{};
            int extraDamageRatio = 0, extraRealDamageRatio = 0, extraDamageMultiRatio = 0;)  // sums in ten-thousandths
FIGHT_EVENT(27, CasterBeheadCheck, Fighter& target; bool isBehead = false;)  // true takes all of the target's HP
FIGHT_EVENT(28, Damage, const RoleSnapshot& casterSnapshot; std::span<const DamageResult> damageResults;
            DamageSourceType damageSourceType{};
            int skillID = 0, skillBlessType = 0, buffID = 0;)  // raised once for all targets
FIGHT_EVENT(29, BeDamaged, const RoleSnapshot& casterSnapshot; const DamageResult& damageResult;
            DamageSourceType damageSourceType{}; int skillID = 0, skillBlessType = 0, buffID = 0;)
FIGHT_EVENT(30, BeDamagedFollower, const RoleSnapshot& casterSnapshot; const DamageResult& damageResult;
            DamageSourceType damageSourceType{}; int skillID = 0, skillBlessType = 0;)  // on the target's leader
FIGHT_EVENT(38, ThunderDash)  // a rush went through a hit unharmed

// Phases, on every fighter of the battle.
FIGHT_EVENT(31, FightStateEnter)  // the fight starts; FightStateChange follows
FIGHT_EVENT(32, FightStateLeave)  // the fight ends; FightStateChange follows
FIGHT_EVENT(33, FightStateChange)
FIGHT_EVENT(34, LevelEnter)  // the player enters a level
FIGHT_EVENT(35, LevelLeave)

// Followers, on their hero.
FIGHT_EVENT(36, FollowSoldierAdd, Fighter& soldier;)
FIGHT_EVENT(37, FollowSoldierRemove, Fighter& soldier;)

// Special states, after the change: first the Self events, then the Target events on the caster who caused the state.
FIGHT_EVENT(39, SpecialStateEnterSelf, EntitySpecialState specialState{};)
FIGHT_EVENT(40, SpecialStateLeaveSelf, EntitySpecialState specialState{};)
FIGHT_EVENT(41, SpecialStateEnterTarget, Fighter& target; EntitySpecialState specialState{};)
FIGHT_EVENT(42, SpecialStateLeaveTarget, Fighter& target; EntitySpecialState specialState{};)

// Skills, on the caster. The first two are raised for every cast and correct it.
FIGHT_EVENT(43, SkillBlessTypeCorrect, int skillID = 0, newBlessType = 0;)  // if not 0, replaces the cast's element
// `casterSnapshot` is the cast's own copy.
FIGHT_EVENT(44, SkillSnapshotCorrect, int skillID = 0, skillBlessType = 0; RoleSnapshot& casterSnapshot;)
FIGHT_EVENT(45, SkillStart, int skillID = 0, skillBlessType = 0; Vector3 castPosition, castForward, targetPosition;
            int targetGID = 0; bool isHandsOff = false; int skillGID = 0;)
FIGHT_EVENT(46, SkillEnd, int skillID = 0, skillBlessType = 0; bool isHandsOff = false; int skillGID = 0;)
FIGHT_EVENT(47, SkillEvent, int skillID = 0, skillBlessType = 0, skillEventID = 0;
            Vector3 castPosition, castForward, targetPosition; int targetGID = 0;)  // a key of the skill's timeline
FIGHT_EVENT(48, SkillEnergyCorrect, bool isLeaveBattleNotClearEnergy = false;)  // never raised

// Shots, on the caster while it is in the battle. `bulletID` is the row of table_bullet.
FIGHT_EVENT(49, BulletCollide, int bulletID = 0; Vector3 position, forward; int skillID = 0, skillBlessType = 0;
            Fighter& target;)
FIGHT_EVENT(50, BulletReflect, int bulletID = 0; Vector3 position, forward; int skillID = 0, skillBlessType = 0;)
FIGHT_EVENT(51, BulletBlocked, int bulletID = 0; Vector3 position, forward; int skillID = 0, skillBlessType = 0;)
FIGHT_EVENT(52, BulletFlyFinished, int bulletID = 0; Vector3 position, forward; int skillID = 0, skillBlessType = 0;)
FIGHT_EVENT(53, BulletRebound, Vector3 bulletPosition; Fighter& bulletCaster;)  // on the fighter that sent it back

// Tired soldiers. The last one is raised on the leader while the soldier may recover.
FIGHT_EVENT(54, SoldierTiredState, SoldierTiredState state{}; int casterGID = 0;)
FIGHT_EVENT(55, SoldierTiredStateRemove)  // never raised
FIGHT_EVENT(56, SoldierTiredRecoverHeroCheck, Fighter& soldier; bool isBeRecovered = false;)  // true ends its tiredness

// Any hero.
FIGHT_EVENT_AS(57, HeroSkillHitComboCount, HeroSkillHitComboCountChange)
FIGHT_EVENT(58, HeroSkillArcLightningCorrect, int extraCount = 0;)
FIGHT_EVENT(59, HeroBulletForwardCommonCorrect, int skillID = 0, skillBlessType = 0;
            bool isOpenCross = false, isOpenReflect = false;)
FIGHT_EVENT(60, HeroBulletLightningBallCorret, bool isOpenBurnEffect = false, isOpenFrozenEffect = false;
            int extraBounceCount = 0;)
FIGHT_EVENT(61, HeroRushStateEnter)
FIGHT_EVENT(62, HeroRushStateLeave, int collideCount = 0;)
FIGHT_EVENT(63, HeroRushCollideTargets, std::span<Fighter* const> collideTargets;)
FIGHT_EVENT(64, HeroBubblePrisonClick)
FIGHT_EVENT(65, HeroSkillPursueAndAttackDamageCorrect, Fighter& target; int extraDamageRatio = 0;)
FIGHT_EVENT(66, HeroSkillPursueAndAttackDamage, const DamageResult& damageResult;)

// Blessing of the samurai, which has no kit.
FIGHT_EVENT(237, BlessSamuraiSummonSamurai, Vector3 summonPos, summonForward;)  // never raised
FIGHT_EVENT(238, BlessSamuraiBaseCorrect, int extraSamuraiCount = 0;)
FIGHT_EVENT(239, BlessSamuraiBaseCorrectRefresh)
FIGHT_EVENT(240, BlessSamuraiFollowerBaseCorrect, int extraLifeTime = 0; AttrDeltas extraAttrs;
            std::vector<int> extraBuffIDs;)  // on the leader

// clang-format on

}  // namespace Mordane
