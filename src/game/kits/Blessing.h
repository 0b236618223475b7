#pragma once
#include "buffs/BuffFrame.h"

// What the buffs of several blessings do to an enemy of whom their hero hears. Both keep the hero's own direction,
// wherever the enemy is.
namespace Mordane {

inline void FireAhead(const Character& hero, const FightEffectList& effects, Character& enemy) {
  FireEffects(effects, RoleSnapshot(hero), hero.GetPosition(), hero.GetForward(), enemy.GetPosition(), &enemy);
}
inline void CastAhead(const Character& hero, const RoleSnapshot& snapshot, int skillID, const Character& enemy) {
  SkillManager::CastHandsOffSkill(Battle::GetInstance(), snapshot, skillID,
                                  {hero.GetPosition(), hero.GetForward(), enemy.GetPosition(), enemy.CharacterID});
}

}  // namespace Mordane
