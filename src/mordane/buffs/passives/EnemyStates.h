#pragma once
#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/FightEvents.h"

// Rewards for a hero that puts enemies into a state which only this hero causes. An attribute of the enemies counts it.
namespace Mordane {

// Gives single strikes extra attributes. If the column `IsStateNeeded` is true, only strikes at an enemy in the state.
template <class C, AttrType State, bool C::* IsStateNeeded>
struct AttrsAgainstState final : Answer<C, FightEventArgsDamageExtraAttr> {
  using Answer<C, FightEventArgsDamageExtraAttr>::Answer, BuffResultOf<C>::conf;
  void OnEvent(FightEventArgsDamageExtraAttr& args, BuffData&) const override {
    if (GetAcceptedSkill(conf, args) && (!(conf.*IsStateNeeded) || args.target.attrComponent->GetAttr(State) > 0) &&
        PassesRoll(conf))
      AttrManager::ModifyAttrs(args.casterAttrs, conf.extraAttrs, 1);
  }
};

struct StateEffectColumns {
  List<Ref<FightEffectConf>> effectConfs;  // fired at each enemy that enters the state
};
DESCRIBE(StateEffectColumns, effectConfs)

// Fires effects at each enemy that enters the state, in the hero's own direction.
template <class C, class Entered>
struct EffectsOnEnter final : Answer<C, Entered> {
  using Answer<C, Entered>::Answer;
  const FightEffectList effects = this->CreateEffects(this->conf.effectConfs);
  void OnEvent(Entered& args, BuffData& buff) const override {
    if (PassesRoll(this->conf) && !effects.empty()) FireAhead(buff, effects, args.target);
  }
};

}  // namespace Mordane
