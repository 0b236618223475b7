#include "mordane/fight/battle/HeroStates.h"

#include "mordane/audio/SoundManager.h"
#include "mordane/characters/AssetComponent.h"
#include "mordane/characters/Character.h"
#include "mordane/characters/RoleAnimationTransition.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/Blackboard.h"
#include "mordane/fight/battle/MoveComponent.h"
#include "mordane/foundation/ConfigTables.h"
#include "mordane/math/FightMathUtils.h"

namespace Mordane {

void HeroUnderControlState::Update() {
  if (character && character->move && character->blackboard) CharacterCommonState::Update();
}

void HeroUnderControlState::EnterIdle() {
  GetCharacter().move->SetAvoidancePriority(MoveComponent::Idle);
  idleDuration = 0;
}

void HeroUnderControlState::UpdateIdle() {
  Character& hero = GetCharacter();
  if (++idleDuration != DelayIdleAnimTime || !hero.asset) return;
  const auto plays = [current = hero.asset->GetCurrentAnimationValue(0)](int animation) {
    const int value = RoleAnimationTransition::GetTransitionValue(animation);
    return value != -1 && value == current;
  };
  if (!plays(AnimationType::Idle) && !plays(AnimationType::Reload)) hero.PlayAnimation(AnimationType::Idle, 0);
}

void HeroUnderControlState::ExitIdle() { GetCharacter().move->SetAvoidancePriority(MoveComponent::BetweenStates); }

void HeroUnderControlState::EnterMove() {
  Character& hero = GetCharacter();
  hero.move->StartMove();
  hasSetOut = hero.move->GetIsMoving();
  hero.move->SetAvoidancePriority(MoveComponent::Moving);
  hero.move->MoveToDestination(hero.blackboard->GetTargetPoint());
  hero.SetAnimationSpeed(hero.move->GetAnimationSpeed());

  const auto* row = table_hero::GetData(hero.CharacterConfigID);
  SoundManager* sounds = SoundManager::FindStarted();
  moveSoundID = sounds && row && !row->moveaudio.empty() ? sounds->PlaySFX(row->moveaudio, nullptr) : 0;
}

void HeroUnderControlState::UpdateMove() {
  Character& hero = GetCharacter();
  if (hero.move->GetIsUnmovable()) {
    hasSetOut = false;
    return;
  }
  if (!hasSetOut) {
    hero.move->StartMove();
    hasSetOut = hero.move->GetIsMoving();
  }
  const Vector3& target = hero.blackboard->GetTargetPoint();
  if (FightMathUtils::SqrDistance2D(target, hero.GetPosition()) <= hero.blackboard->GetStopDistanceSqr())
    return hero.SwitchToIdle();
  // A skill may have played another animation meanwhile.
  if (hero.asset &&
      hero.asset->GetCurrentAnimationValue(0) != RoleAnimationTransition::GetTransitionValue(AnimationType::Run))
    hero.PlayAnimation(AnimationType::Run, 0);
  const bool isFixed = hero.attrComponent->GetAttr(AttrType::NoDisplacement) > 0;
  hero.move->MoveToDestination(isFixed ? hero.GetPosition() : target);
}

void HeroUnderControlState::ExitMove() {
  Character& hero = GetCharacter();
  hero.move->SetAvoidancePriority(MoveComponent::BetweenStates);
  hero.move->MoveToDestination(hero.GetPosition());
  hero.move->StopMove();
  if (SoundManager* sounds = SoundManager::FindStarted(); sounds && moveSoundID != 0) sounds->StopEvent(moveSoundID);
  hero.SetAnimationSpeed(1);
}

}  // namespace Mordane
