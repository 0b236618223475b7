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

HitBeforeState HitManager::GetHitBeforeState(const Fighter& character) {
  if (character.blackboard && character.blackboard->IsCharge) return HitBeforeState::SkillCharge;
  if (character.skillComponent) switch (character.skillComponent->GetNormalSkillCastState()) {
      case SkillCastState::Animation: return HitBeforeState::SkillReady;
      case SkillCastState::Point: return HitBeforeState::SkillRelease;
      case SkillCastState::BackswingStart: return HitBeforeState::SkillEnd;
      default: break;
    }
  return character.IsMoving() ? HitBeforeState::Run : HitBeforeState::Idle;
}

// How a fighter reacts to a hit in one state, from table_behit: stiff, buff, timeline.
struct HitReaction {
  bool isStiff = false;
  int buffID = 0, timelineID = 0;
};
static HitReaction GetReaction(const Fighter& character, HitBeforeState before) {
  const auto* attributes = table_battleattribute::GetData(character.attrComponent->id);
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

static void PlayOn(Fighter& character, int configID) {
  if (configID > 0) TimelineManager::PlayTimeline(configID, TimelineData::Create(character));
}

void HitManager::PlayHit(Fighter& hitCharacter, Fighter* casterCharacter, bool isEnterHit) {
  const HitBeforeState before = GetHitBeforeState(hitCharacter);
  const AttrComponent& attr = *hitCharacter.attrComponent;
  if (attr.id == 0) return;

  const bool isShieldedHero =
      attr.IsShieldExists() && hitCharacter.CharacterType == static_cast<int64_t>(FightUnitType::Hero);
  HitReaction reaction;
  if (isEnterHit && !isShieldedHero) {
    reaction = GetReaction(hitCharacter, before);
    reaction.isStiff = reaction.isStiff && attr.GetAttr(AttrType::NoStiff) <= 0;
    if (reaction.isStiff && reaction.buffID > 0) BuffManager::AddBuff(hitCharacter, reaction.buffID);
  }
  if (reaction.isStiff)
    PlayOn(hitCharacter, reaction.timelineID);
  else if (hitCharacter.asset)
    hitCharacter.asset->PlayAnimation(AnimationType::Tremble, 1);

  if (!casterCharacter || !Has(FightUnitType::AllSoldier, casterCharacter->CharacterType))
    PlayOn(hitCharacter, GetHitExpId(hitCharacter));
}

int HitManager::GetHitExpId(const Fighter& character) {
  const auto* row = table_performance::GetData(character.CharacterPerformanceConfigID);
  if (!row) return 0;
  const AttrComponent& attr = *character.attrComponent;
  constexpr int shielded = 64;  // in stateHit; also the bit of Knockback
  for (size_t i = 0; i < row->stateHit.size(); ++i) {
    const int state = row->stateHit[i];
    if ((state == shielded && attr.IsShieldExists()) || attr.TestSpecialState(state))
      return 2 * i < row->stateHitTimeline.size() ? row->stateHitTimeline[2 * i] : row->hit;
  }
  return row->hit;
}

}  // namespace Mordane
