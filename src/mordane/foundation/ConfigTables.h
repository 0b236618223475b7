#pragma once
#include "mordane/foundation/ConfigRows.h"
#include "mordane/foundation/RowIDs.h"

// Records for table rows, which the scripts fill by field name. A list that a row leaves out is absent. A new kind of
// row needs its record here, its reader at the end of this file, and its place in ConfigTypes.
namespace Mordane {

// Skills that a fighter has while a condition holds. Only for the scripts.
struct SkillConditionConf : Counted {
  int count = 0;
  SkillIDs skillIds;
};
DESCRIBE(SkillConditionConf, count, skillIds)

// A row with lists of SkillConditionConf. CreateSkillConditionConf makes their elements.
struct RowWithSkills : Counted {
  Ref<SkillConditionConf> CreateSkillConditionConf() const { return New<SkillConditionConf>(); }
};
DESCRIBE_CLASS(RowWithSkills)

inline constexpr char HitReactionTable[] = "table_behit";

// A row of table_battleattribute: the attributes of a fighter by level, see AttrManager::CalcAttrValue. beHitType is a
// row of table_behit, and buffInitial lists the buffs that the fighter has from the start of the battle. moveSpeedEx,
// maxMp and the columns that begin with "is" are only for the scripts: buffs give attributes such as BulletBlock.
struct table_battleattributeData : Counted {
  int id = 0;
  std::string name;
  int maxHp = 0;
  List<float> maxHpRate;
  int atk = 0;
  List<float> atkRate;
  int hit = 0;
  List<float> hitRate;
  int flee = 0;
  List<float> fleeRate;
  int cri = 0;
  List<float> criRate;
  int moveSpeed = 0, moveSpeedEx = 0;
  IDOf<HitReactionTable> beHitType;
  BuffIDs buffInitial;
  int trapDamRes = 0, endure = 0, maxMp = 0, isBulletBlock = 0, isBulletReflect = 0, isBulletRebound = 0,
      isMoveBlock = 0, isBeatBackBlock = 0, isRushBlock = 0, isHeroRushBlock = 0, noRepelled = 0;
};
DESCRIBE(table_battleattributeData, id, name, maxHp, maxHpRate, atk, atkRate, hit, hitRate, flee, fleeRate, cri,
         criRate, moveSpeed, moveSpeedEx, beHitType, buffInitial, trapDamRes, endure, maxMp, isBulletBlock,
         isBulletReflect, isBulletRebound, isMoveBlock, isBeatBackBlock, isRushBlock, isHeroRushBlock, noRepelled)

// A row of table_behit: how a fighter reacts to a hit while it stands, runs, prepares, charges, releases or ends a
// skill. Each state lists whether it stiffens (1), a buff and a timeline.
struct table_behitData : Counted {
  int id = 0;
  std::string name;
  List<int> state1, state2, state3, state4, state5, state6;
};
DESCRIBE(table_behitData, id, name, state1, state2, state3, state4, state5, state6)

// A row of table_character, only for the scripts.
struct table_characterData : RowWithSkills {
  int id = 0;
  std::string name;
  BuffIDs buffInitial;
  List<int> attackSkills;
  List<Ref<SkillConditionConf>> normalSkills;
  int fashionId = 0, type = 0, birthPlay = 0, deathPlay = 0;
  float bloodHeight = 0;
  int attackType = 0, maxHp = 0;
  List<float> maxHpRate;
  int atk = 0;
  List<float> atkRate;
  int def = 0;
  List<float> defRate;
  int hit = 0;
  List<float> hitRate;
  int flee = 0;
  List<float> fleeRate;
  int cri = 0;
  List<float> criRate;
  int moveSpeed = 0, moveSpeedRush = 0, heroType = 0, phyInc = 0, phyRes = 0, magicInc = 0, magicRes = 0,
      heroWeight = 0, occupation = 0, attackViewRange = 0, viewRange = 0;
  Vector3 throwLocation;
  int followPriority = 0, throwPlay = 0, isPendant = 0, moveSpeedEx = 0, fightUnitType = 0, hitPlay = 0,
      hitDeathPlay = 0, enterBattlePlay = 0, towerType = 0;
};
DESCRIBE(table_characterData, id, name, buffInitial, attackSkills, normalSkills, fashionId, type, birthPlay, deathPlay,
         bloodHeight, attackType, maxHp, maxHpRate, atk, atkRate, def, defRate, hit, hitRate, flee, fleeRate, cri,
         criRate, moveSpeed, moveSpeedRush, heroType, phyInc, phyRes, magicInc, magicRes, heroWeight, occupation,
         attackViewRange, viewRange, throwLocation, followPriority, throwPlay, isPendant, moveSpeedEx, fightUnitType,
         hitPlay, hitDeathPlay, enterBattlePlay, towerType)

// A row of table_fashionpart: the model of a part. `type` is the number of the bit in CharacterPartType.
struct table_characterpartData : Counted {
  int id = 0, type = 0;
  std::string mountPoint, path;
};
DESCRIBE(table_characterpartData, id, type, mountPoint, path)

// A row of table_fashion: the model of a body. The library reads path, scale, ragdoll, which is 0 for none, and
// logicCollisionRadius.
struct table_fashionData : Counted {
  int id = 0;
  std::string path;
  float moveCollisionRadius = 0, logicCollisionRadius = 0, height = 0, scale = 0;
  int ragdoll = 0;
};
DESCRIBE(table_fashionData, id, path, moveCollisionRadius, logicCollisionRadius, height, scale, ragdoll)

// The row of table_global, only for the scripts.
struct table_globalData : Counted {
  int reviveHp = 0, reviveUnitNum = 0, xTime = 0, yTime = 0, displayId = 0, mineA = 0, mineB = 0;
  float mineTime = 0;
  int bloodHideTime = 0, initialMineQuilbit = 0, followDistanceMax = 0, followDistanceMin = 0, hudHero = 0, hudArmy = 0,
      hudBuff = 0, invincibilityBuff = 0, enemyEnterBattle = 0;
  float followDistanceInterval = 0, pendantBattleRange = 0, pendantfollowDistance = 0;
  int enterBattleWait = 0;
};
DESCRIBE(table_globalData, reviveHp, reviveUnitNum, xTime, yTime, displayId, mineA, mineB, mineTime, bloodHideTime,
         initialMineQuilbit, followDistanceMax, followDistanceMin, hudHero, hudArmy, hudBuff, invincibilityBuff,
         enemyEnterBattle, followDistanceInterval, pendantBattleRange, pendantfollowDistance, enterBattleWait)

// A row of table_hero. The library only reads moveaudio, the sound of its steps.
struct table_heroData : RowWithSkills {
  int id = 0;
  std::string name;
  float height = 0;
  int hitLight = 0;
  List<Ref<SkillConditionConf>> attackSkills, normalSkills;
  int deathPlay = 0, victoryPlay = 0, fashionId = 0;
  std::string greenBtName, redBtName, neutralBtName;
  int upgradePlay = 0, birthPlay = 0;
  BuffIDs buffInitial;
  std::string moveaudio;
};
DESCRIBE(table_heroData, id, name, height, hitLight, attackSkills, normalSkills, deathPlay, victoryPlay, fashionId,
         greenBtName, redBtName, neutralBtName, upgradePlay, birthPlay, buffInitial, moveaudio)

// A row of table_monster, only for the scripts.
struct table_monsterData : Counted {
  int id = 0;
  std::string name;
  int type = 0, fashion = 0, performance = 0, attribute = 0, ai = 0;
};
DESCRIBE(table_monsterData, id, name, type, fashion, performance, attribute, ai)

// A row of table_move, only for the scripts.
struct table_moveData : Counted {
  int id = 0;
  Vector3 formationOne, formationTwo, formationThree, formationRush;
};
DESCRIBE(table_moveData, id, formationOne, formationTwo, formationThree, formationRush)

// A row of table_performance. The library reads which timeline shows a hit: `hit`, or one from stateHitTimeline if the
// fighter is in one of the states in stateHit. Scripts choose the row with the fighter's CharacterPerformanceConfigID.
struct table_performanceData : Counted {
  int id = 0;
  std::string descriptor;
  int birth = 0, death = 0, summon = 0, hit = 0, locked = 0, unlock = 0, open = 0, done = 0;
  List<int> stateHit, stateHitTimeline;
};
DESCRIBE(table_performanceData, id, descriptor, birth, death, summon, hit, locked, unlock, open, done, stateHit,
         stateHitTimeline)

// A row of table_quilbit. The library only reads groupFormation: 0, and then three numbers for each place, to the right
// of the battle leader, unused, and ahead of it.
struct table_quilbitData : Counted {
  int id = 0, element = 0;
  std::string name;
  float height = 0;
  int hitLight = 0;
  List<int> attackSkills;
  int deathPlay = 0, victoryPlay = 0, fashionId = 0;
  std::string greenBtName, redBtName, neutralBtName;
  BuffIDs buffInitial;
  List<int> groupFormation;
};
DESCRIBE(table_quilbitData, id, element, name, height, hitLight, attackSkills, deathPlay, victoryPlay, fashionId,
         greenBtName, redBtName, neutralBtName, buffInitial, groupFormation)

// A row of table_tower, only for the scripts.
struct table_towerData : Counted {
  int id = 0;
  std::string name;
  int element = 0;
  std::string modelPath, towerIcon, towerIcon2, towerIcon3;
  int heroAttrId = 0;
  std::string materialPath01, materialPath02, materialPath03, des;
  int towerType = 0, camp = 0, isDestroy = 0, isOccupy = 0, isAssist = 0, eventFun = 0;
  float attRange = 0;
  int crashType = 0;
  List<float> crashRange;
  int level = 0;
  float high = 0;
  Vector3 rotation;
  List<int> DropGroupCombination;
  int occupyPlay = 0, diePlay = 0, consume = 0;
  std::string functionDes, specialDes;
};
DESCRIBE(table_towerData, id, name, element, modelPath, towerIcon, towerIcon2, towerIcon3, heroAttrId, materialPath01,
         materialPath02, materialPath03, des, towerType, camp, isDestroy, isOccupy, isAssist, eventFun, attRange,
         crashType, crashRange, level, high, rotation, DropGroupCombination, occupyPlay, diePlay, consume, functionDes,
         specialDes)

// A row of table_towerlevel, only for the scripts.
struct table_towerlevelData : Counted {
  int id = 0, level = 0, limit = 0, monNum = 0, productCount = 0, a = 0, b = 0, time = 0, upConsume = 0, minerLimit = 0,
      mineProduceLimit = 0, upgradePlay = 0, isEnd = 0;
};
DESCRIBE(table_towerlevelData, id, level, limit, monNum, productCount, a, b, time, upConsume, minerLimit,
         mineProduceLimit, upgradePlay, isEnd)

// A row of table_weapon, only for the scripts.
struct table_weaponData : Counted {
  int id = 0;
  std::string name, path, mountPoint;
};
DESCRIBE(table_weaponData, id, name, path, mountPoint)

using table_battleattribute = ConfigRows<table_battleattributeData, "table_battleattribute">;
using table_behit = ConfigRows<table_behitData, "table_behit">;
using table_fashion = ConfigRows<table_fashionData, "table_fashion">;
using table_fashionpart = ConfigRows<table_characterpartData, "table_fashionpart">;
using table_hero = ConfigRows<table_heroData, "table_hero">;
using table_performance = ConfigRows<table_performanceData, "table_performance">;
using table_quilbit = ConfigRows<table_quilbitData, "table_quilbit">;

// The records above, for the scripts.
TypeList ConfigTypes();

}  // namespace Mordane
