#pragma once
#include "mordane/characters/FightTypes.h"
#include "mordane/foundation/RowIDs.h"

namespace Mordane {

class Fighter;

// How a hit of a skill, buff, shot or effect is computed.
struct DamageConf : Counted {
  int damageType = 0;   // a DamageType: which formula
  int ratio = 0;        // share of the attack, in ten-thousandths; for FixedValue the damage itself
  int damageNum = 0;    // more damage, added inside the formula
  bool isCrit = false;  // always critical
};
DESCRIBE(DamageConf, damageType, ratio, damageNum, isCrit)

// How a hit that took HP or shield is shown.
struct DamageExpressionConf : Counted {
  bool isRealDamageShowTips = false;   // shows the damage as numbers: calls HudManager_showHud
  int tipsColor = 0;                   // color of the numbers; 0 follows the element of the damage
  bool isRealDamagePlayHit = false;    // the target shows a full hit reaction, not just a tremble
  TimelineID realDamageExpID;          // timeline of each hit
  TimelineID realCritDamageExpID;      // timeline of critical hits
  TimelineID realBackstabDamageExpID;  // timeline of hits from behind
};
DESCRIBE(DamageExpressionConf, isRealDamageShowTips, tipsColor, isRealDamagePlayHit, realDamageExpID,
         realCritDamageExpID, realBackstabDamageExpID)

// One attack; all its targets share it.
struct DamageParams {
  bool isSupportBackstab = false;
  Vector3 damagePosition{}, damageForward{};                   // where the damage comes from
  DamageSourceType damageSourceType = DamageSourceType::None;  // None is refused
  int skillID = 0;                                             // of the skill that led to it, or 0
  int skillBlessType = 0;                                      // element
  int buffID = 0;                                              // of the buff that led to it, or 0
  int extraDamageRatio = 0;                                    // on the common damage
  int extraRealDamageRatio = 0;                                // part of the common damage added as real damage
};

// What one target took.
struct DamageResult {
  Fighter* target = nullptr;
  DamageResultType type = DamageResultType::Common;
  bool isBackstab = false;
  int originCommonValue = 0;  // damage that the target's shield can absorb, after corrections
  int originRealValue = 0;    // damage that ignores the target's shield
  int hpValue = 0;            // damage to HP; may be more than was left
  int shieldValue = 0;        // damage absorbed by shields
  bool isDead = false;
};

}  // namespace Mordane
