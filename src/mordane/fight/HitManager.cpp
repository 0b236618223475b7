#include "mordane/fight/HitManager.h"

#include "mordane/characters/AnimationType.h"
#include "mordane/characters/AssetComponent.h"
#include "mordane/characters/Fighter.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/Blackboard.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/foundation/ConfigTables.h"
#include "mordane/presentation/TimelineManager.h"

namespace Mordane {

HitBeforeState HitManager::GetHitBeforeState(const Fighter& fighter) {
  if (fighter.blackboard && fighter.blackboard->IsCharge) return HitBeforeState::SkillCharge;
  if (fighter.skillComponent) switch (fighter.skillComponent->GetNormalSkillCastState()) {
      case SkillCastState::Animation: return HitBeforeState::SkillReady;
      case SkillCastState::Point: return HitBeforeState::SkillRelease;
      case SkillCastState::BackswingStart: return HitBeforeState::SkillEnd;
      default: break;
    }
  return fighter.IsMoving() ? HitBeforeState::Run : HitBeforeState::Idle;
}

// How a fighter reacts to a hit in one state, from table_behit: stiff, buff, timeline.
struct HitReaction {
  bool isStiff = false;
  int buffID = 0, timelineID = 0;
};
static HitReaction GetReaction(const Fighter& fighter, HitBeforeState before) {
  const auto* attributes = table_battleattribute::GetData(fighter.attrComponent->id);
  const auto* row = attributes ? table_behit::GetData(attributes->beHitType) : nullptr;
  if (!row) return {};
  static const List<int> none;
  const List<int>& values = [&]() -> const List<int>& {
    switch (before) {
      case HitBeforeState::Idle: return row->state1;
      case HitBeforeState::Run: return row->state2;
      case HitBeforeState::SkillReady: return row->state3;
      case HitBeforeState::SkillCharge: return row->state4;
      case HitBeforeState::SkillRelease: return row->state5;
      case HitBeforeState::SkillEnd: return row->state6;
    }
    return none;
  }();
  const auto value = [&](size_t place) { return place < values.size() ? values[place] : 0; };
  return {value(0) > 0, value(1), value(2)};
}

static void PlayOn(Fighter& fighter, int configID) {
  if (configID > 0) TimelineManager::PlayTimeline(configID, TimelineData::Create(fighter));
}

void HitManager::PlayHit(Fighter& fighter, Fighter* caster, bool isEnterHit) {
  const HitBeforeState before = GetHitBeforeState(fighter);
  const AttrComponent& attr = *fighter.attrComponent;
  if (attr.id == 0) return;

  const bool isShieldedHero =
      attr.IsShieldExists() && fighter.CharacterType == static_cast<int64_t>(FightUnitType::Hero);
  HitReaction reaction;
  if (isEnterHit && !isShieldedHero) {
    reaction = GetReaction(fighter, before);
    reaction.isStiff = reaction.isStiff && attr.GetAttr(AttrType::NoStiff) <= 0;
    if (reaction.isStiff && reaction.buffID > 0) BuffManager::AddBuff(fighter, reaction.buffID);
  }
  if (reaction.isStiff)
    PlayOn(fighter, reaction.timelineID);
  else if (fighter.asset)
    fighter.asset->PlayAnimation(AnimationType::Tremble, 1);

  if (!caster || !Has(FightUnitType::AllSoldier, caster->CharacterType)) PlayOn(fighter, GetHitExpId(fighter));
}

int HitManager::GetHitExpId(const Fighter& fighter) {
  const auto* row = table_performance::GetData(fighter.CharacterPerformanceConfigID);
  if (!row) return 0;
  const AttrComponent& attr = *fighter.attrComponent;
  constexpr int shielded = 64;  // in stateHit; also the bit of Knockback
  for (size_t i = 0; i < row->stateHit.size(); ++i) {
    const int state = row->stateHit[i];
    if ((state == shielded && attr.IsShieldExists()) || attr.TestSpecialState(state))
      return 2 * i < row->stateHitTimeline.size() ? row->stateHitTimeline[2 * i] : row->hit;
  }
  return row->hit;
}

}  // namespace Mordane
