#pragma once
#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEvents.h"

namespace Mordane {

// Fires effects at a key of a skill's timeline, from the place of the cast.
struct SkillKeyColumns : TypesAndBlessColumns {
  int skillEventID = 0;                    // which event of the timeline's points `SkillState`; 0 for all
  List<Ref<FightEffectConf>> effectConfs;  // fired at that key, from the place of the cast
};
DESCRIBE(SkillKeyColumns, skillEventID, effectConfs)
template <class C>
struct SkillKeyEffects final : Answer<C, FightEventArgsSkillEvent> {
  using Answer<C, FightEventArgsSkillEvent>::Answer;
  const FightEffectList effects = this->CreateEffects(this->conf.effectConfs);
  void OnEvent(FightEventArgsSkillEvent& args, BuffData& buff) const override {
    const C& row = this->conf;
    if (GetAcceptedSkill(row, args) && Accepts(row.skillEventID, args.skillEventID) && PassesRoll(row))
      buff.Fire(effects, RoleSnapshot(buff.carrier), args.castPosition, args.castForward, args.targetPosition,
                Battle::GetInstance().GetCharacter(args.targetGID));
  }
};

}  // namespace Mordane
