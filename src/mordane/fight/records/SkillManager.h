#pragma once
#include "mordane/foundation/Singleton.h"

// All that a file needs in order to cast skills. Their parameters stand in SkillData.h, what a skill is in Skill.h.
namespace Mordane {

class Fighter;
class RoleSnapshot;
class Skill;
struct SkillConf;
struct SkillData;
struct SkillParams;

// Casts skills and ends them. A hands-on cast belongs to its fighter, who has one normal skill and one rush at a time.
// A hands-off cast goes on by itself, even if its caster dies. Casting checks neither cooldown nor energy: callers do
// that. A skill that is finished ends normally; one that is stopped or cleared is cancelled.
class SkillManager : public Corvane::Singleton<SkillManager> {
 public:
  static SkillConf* GetSkillConf(int id);  // null for 0 and for a missing row
  static Skill* GetSkill(int id);
  static float GetReleaseRange(const Fighter& fighter, int skillID);  // SkillConf::releaseRange; 0 without a row
  // The SkillType that buffs see: a rush attack may count as a common attack.
  static int GetSkillType(const Fighter& fighter, const SkillConf& conf);

  // Casts any skill but a rush, at a place or a fighter. `targetGID` is the CharacterID of the target; 0 for none.
  // False if refused, for example while another skill runs.
  static bool CastNormalHandsOnSkill(Fighter& fighter, int skillID, const SkillParams& params);
  static bool CastNormalHandsOnSkill(Fighter& fighter, int skillID, const Vector3& targetPosition, int targetGID = 0);
  // Casts any skill but a rush, at the fighter with this CharacterID. False if refused.
  static bool CastNormalHandsOnSkill(Fighter& fighter, int skillID, int targetGID);
  static bool CastRushHandsOnSkill(Fighter& fighter, int skillID, const SkillParams& params);
  // Casts a skill of the type Rush. `castForward` must have length 1: a longer one makes a longer rush. False if
  // refused.
  static bool CastRushHandsOnSkill(Fighter& fighter, int skillID, const Vector3& castForward);

  static void FinishCharge(Fighter& fighter);  // the player has released the button: a charged skill goes on
  static void StopNormalHandsOnSkill(Fighter& fighter);
  static void StopNormalHandsOnSkillByType(Fighter& fighter, int skillType);
  static void FinishNormalHandsOnSkill(Fighter& fighter);
  static void StopRushHandsOnSkill(Fighter& fighter);
  static void FinishRushHandsOnSkill(Fighter& fighter);

  // Casts from a snapshot of the caster, who may die or leave. Returns the id of the cast, or 0 if refused.
  static int CastHandsOffSkill(const RoleSnapshot& casterSnapshot, int id, const SkillParams& params);
  static int CastHandsOffSkill(Fighter& fighter, int id, const Vector3& castPosition, const Vector3& castForward,
                               const Vector3& targetPosition, int targetGID);
  static int CastHandsOffSkill(Fighter& fighter, int id, const Vector3& castPosition, const Vector3& targetPosition,
                               int targetGID);
  static void StopHandsOffSkill(SkillData& cast);
  static void FinishHandsOffSkill(SkillData& cast);
  static void FinishHandsOffSkillByGID(int gid);
  static void ClearAllHandsOffSkill();

  static void OnLearnSkill(Fighter& fighter, int skillID);   // begins to gather energy for it, if it needs any
  static void OnForgetSkill(Fighter& fighter, int skillID);  // forgets the energy that was gathered for it
  // Lowers energy that is above the maximum. A change of the attribute SkillMaxEnergyRatio does so by itself.
  static void CheckSkillEnergyTopLimit(Fighter& fighter);
  static void ModifySkillEnergy(Fighter& fighter, int energy);    // adds to the energy for each skill
  static void ClearSkillEnergy(Fighter& fighter);                 // of all skills
  static bool TryCostSkillEnergy(Fighter& fighter, int skillID);  // pays for a cast; false without enough energy
};
DESCRIBE_CLASS(SkillManager)

}  // namespace Mordane
