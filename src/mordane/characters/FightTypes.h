#pragma once
#include "mordane/foundation/Modules.h"

// The enumerations and fixed numbers of the fight. Configurations and scripts know them by these names and values.
namespace Mordane {

// Who fights whom. Each camp is one bit, so a set of camps is a mask. CharacterCampType is another name for it.
DESCRIBE_ENUM(FightCampType, int32_t, Green = 1, Red = 2, Neutral = 4)
using CharacterCampType = FightCampType;

// What a character is: exactly one bit; a set of them is a mask. FightUnitType is another name for it.
DESCRIBE_ENUM(CharacterType, int64_t, Hero = 1, SoldierOther = 2, SoldierThrow = 4, SoldierCombine = 8, SoldierIce = 16,
              SoldierBomb = 32, SoldierShield = 64, SoliderGold = 128, SoldierCollect = 256, SoldierAdsorb = 512,
              SoldierLighting = 1024, SoldierBarbette = 2048, SoldierGhost = 4096, Boss = 1LL << 31, Elite = 1LL << 32,
              Monster = 1LL << 33, MonsterSummon = 1LL << 34, MonsterSummonFake = 1LL << 35, Trap = 1LL << 36,
              Destructable = 1LL << 37, SoldierCage = 1LL << 38, Wall = 1LL << 39, LowWall = 1LL << 40,
              Other = 1LL << 60, HeroAndSolider = 8191, AllSoldier = 8190)
// Use this name inside Fighter, whose field CharacterType hides the enumeration.
using FightUnitType = CharacterType;

// Special states of a fighter: bits.
DESCRIBE_ENUM(EntitySpecialState, int64_t, None = 0, Freeze = 1, Burn = 2, Stun = 4, Cold = 8, Conductor = 16,
              Headwind = 32, Knockback = 64)
// Special states of a follower: bits.
DESCRIBE_ENUM(QuilbitSpecialState, int32_t, Tired = 1, Invisible = 2)

template <class T>
concept Flags = std::is_same_v<T, FightCampType> || std::is_same_v<T, FightUnitType> ||
                std::is_same_v<T, EntitySpecialState> || std::is_same_v<T, QuilbitSpecialState>;
template <Flags T>
constexpr T operator|(T a, T b) {
  return T(std::underlying_type_t<T>(a) | std::underlying_type_t<T>(b));
}
template <Flags T>
constexpr T operator&(T a, T b) {
  return T(std::underlying_type_t<T>(a) & std::underlying_type_t<T>(b));
}
template <Flags T>
constexpr T operator~(T a) {
  return T(~std::underlying_type_t<T>(a));
}
template <Flags T>
constexpr T& operator|=(T& a, T b) {
  return a = a | b;
}
template <Flags T>
constexpr T& operator&=(T& a, T b) {
  return a = a & b;
}
// True when the two share a bit. Either may be a plain number, as masks in configurations are.
template <class A, class B>
  requires(Flags<A> || Flags<B>)
constexpr bool Has(A mask, B flags) {
  return (static_cast<int64_t>(mask) & static_cast<int64_t>(flags)) != 0;
}

// What a CharacterComponent is.
DESCRIBE_ENUM(CharacterComponentType, int32_t, AI = 0, Asset = 1, Blackboard = 2, Collider = 4, Move = 5,
              LuaCharacter = 6, Attr = 7, Skill = 8, Buff = 9)
// States of a character. The numbers from 101 on are sub-states.
DESCRIBE_ENUM(CharacterStateType, int32_t, None = 0, Birth = 1, Death = 2, UnderControl = 3, Special = 4, Battle = 5,
              Defence = 6, Follow = 7, WaitRescue = 8, Collect = 9, AddHp = 10, DropItem = 11, Warning = 12,
              BattleMove = 13, Idle = 101, Move = 102, Fight = 103, Charge = 104)
// Whether a follower has just become tired, or has just recovered.
DESCRIBE_ENUM(SoldierTiredState, int32_t, None = 0, TiredEnter = 1, TiredLeave = 2)

// The formula of a hit.
DESCRIBE_ENUM(DamageType, int32_t,
              Physical = 1,    // a share of the attack: Atk, raised by AtkRatio
              FixedValue = 2,  // the ratio of the row is the damage; critical only with OpenCri
              CommonAtk = 3,   // as Physical, with AttackAtk, AttackAtkRatio and AttackDamRatio
              Skill = 4,       // as Physical, with SkillAtk, SkillAtkRatio and SkillDamRatio
              thunder = 5)     // as Physical, with the better of AttackAtk and SkillAtk; critical only with OpenCri
// How a hit ended.
DESCRIBE_ENUM(DamageResultType, int32_t, Common = 1, Miss = 2, Flee = 3, Crit = 4)
// What has hit. Rebound is a shot that was sent back.
DESCRIBE_ENUM(DamageSourceType, int32_t, None = 0, Skill = 1, Bullet = 2, Buff = 3, Rebound = 4)
// What a fighter was doing when a hit reached it.
DESCRIBE_ENUM(HitBeforeState, int32_t, Idle = 0, Run = 1, SkillReady = 2, SkillCharge = 3, SkillRelease = 5,
              SkillEnd = 6)

// Shapes on the ground.
DESCRIBE_ENUM(ShapeType2D, int32_t, None = 0, Ray = 1, Segment = 2, Triangle = 3, Circle = 4, Sector = 5, Capsule = 6,
              AABB = 7, OBB = 8)
// Whom something may reach, as seen by its caster; 0 is nobody. A DeadFriend is found until the scripts remove it from
// the battle.
DESCRIBE_ENUM(FightTargetType, int32_t, Self = 1, Friend = 2, SelfAndFriend = 3, Enemy = 4, All = 5, Others = 6,
              DeadFriend = 7)
// The shape of an area in which targets are searched.
DESCRIBE_ENUM(FightTargetRangeType, int32_t, Single = 1, Circle = 2, Sector = 3, Rectangle = 4, Annulus = 5, Global = 6)
// How a skill chooses among several targets.
DESCRIBE_ENUM(FightTargetFilterType, int32_t, DistanceShortest = 1)
// A place that a row refers to. CastPosition and TargetPosition were noted at the cast; Caster and Target stand where
// these fighters are now. DefaultPosition keeps the place that an effect has anyway.
DESCRIBE_ENUM(FightPositionType, int32_t, DefaultPosition = 0, CastPosition = 1, TargetPosition = 2, Caster = 3,
              Target = 4)
// A direction that a row refers to. CastForward was noted at the cast; DefaultForward is the same.
DESCRIBE_ENUM(FightForwardType, int32_t, DefaultForward = 0, CastForward = 1, CastPositionToTarget = 2,
              TargetPositonToTarget = 3, CasterToTarget = 4, CasterForward = 5, TargetForward = 6, LeaderToTarget = 7)
// Which of several targets to take.
DESCRIBE_ENUM(DistanceSelectType, int32_t, Shortest = 0, Longest = 1)

// What a skill is to its hero. Buffs choose skills by it.
DESCRIBE_ENUM(SkillType, int32_t, None = 0, Common = 1, CommonAttack = 2, SpecialAttack = 3, RushAttack = 4, Rush = 5,
              Link = 6)
// How far a skill reaches. Buffs choose skills by it.
DESCRIBE_ENUM(SkillRangeType, int32_t, None = 0, Melee = 1, Ranged = 2)
// How far a cast has come. From Point on it has done its work; from BackswingPrepare on the fighter may do something
// else.
DESCRIBE_ENUM(SkillCastState, int32_t, None = 0, Charge = 1, Animation = 2, Point = 3, BackswingPrepare = 4,
              BackswingStart = 5)
// A mark in the timeline of a skill, see SkillCastState. Buffs hear of a SkillEvent, and RushInterrupt stops the
// caster's rush.
DESCRIBE_ENUM(SkillTimelineEventType, int32_t, CastPoint = 0, CastBackswingStart = 1, SkillEvent = 2, RushInterrupt = 3,
              CastBackswingPrepare = 4)
// A property of the hero's equipment. The scripts count them for the fight.
DESCRIBE_ENUM(EquipmentAffixType, int32_t, PursueAttack = 1, Crit = 2, DefyDeath = 3)

// What happens if a buff is added to a fighter who has it already. No adds a second one beside it, Replace cancels the
// old one, Stack adds to the stacks of the old one, and BanAdd refuses the new one. Most results have no stacks: with
// Stack, they go on as if nothing had been added.
DESCRIBE_ENUM(BuffReplaceType, int32_t, No = 0, Replace = 2, Stack = 4, BanAdd = 5)
// What a new buff of one group does to a running one of another.
DESCRIBE_ENUM(BuffGroupRelationType, int32_t, No = 0, BanAdd = 1, Replace = 2)

// Fixed numbers of the fight. Times are milliseconds, distances meters.
struct FightDefs {
  static constexpr float DeltaTimeEpsilon = 10.0f;  // the battle ticks once this much frame time has gathered
  static constexpr int TimerUpdateInterval = 50;    // one tick of the timing wheel
  static constexpr int BulletUpdateInterval = 50;   // one step of the bullets
  static constexpr int CollideInterval = 150;       // time before a mover can hit the same target again
  static constexpr FightUnitType CollideObstacle =
      FightUnitType::Destructable | FightUnitType::Wall | FightUnitType::LowWall;
  static constexpr float CollideObstacleRadius = 0.3f;  // radius of any mover against obstacles
  static constexpr int APSDRatioDefault = 10000;        // attack speed, in ten-thousandths
  static constexpr float CommonEpsilon = 0.0001f;
  static constexpr float RotateEpsilon = 0.0001f;
  static constexpr float CollideStopEpsilon = 0.001f;
  static constexpr float MoveEpsilon = 0.1f;
  static constexpr float HeroRushNoMoveEntityCheckDistance = 0.0f;
  static constexpr float SceneRadius = 30.0f;
};

// Every enumeration of the fight, for the scripts.
TypeList FightEnums();

}  // namespace Mordane
