#include "mordane/fight/AttrSetManager.h"

#include <array>

#include "mordane/fight/FightUtility.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/math/Ratio.h"

namespace Mordane {

namespace {

// How an attribute is written. Attributes without a setter are simply stored.
struct Setter {
  AttrType type{};
  AttrType maximum{};        // the value is kept between 0 and this attribute
  AttrType limitedByThis{};  // the attribute whose maximum this is: lowered along with it
  AttrType derived{};  // FinalMaxHP or FinalMaxShield if it depends on this one; HP or shield keep their ratio to it
  bool isAlwaysTold = false;                             // callbacks run even if the value stays the same
  enum { NoCall, CallFirst, CallLast } script = NoCall;  // when the script callback runs: before or after the event
  void (*raise)(Fighter&) = nullptr;
  void (*rising)(Fighter&) = nullptr;  // called when the value rises above 0, and when it falls back
  void (*falling)(Fighter&) = nullptr;
};

void StopBySkillType(Fighter& fighter, SkillType type) {
  SkillManager::StopNormalHandsOnSkillByType(fighter, static_cast<int>(type));
}
void SetMoveSpeed(Fighter& fighter) {
  Raise<FightEventArgsMoveSpeedChange>(fighter);
  FightUtility::SetMoveSpeed(fighter, fighter.attrComponent->GetAttr(AttrType::FinalMoveSpeed));
}

const Setter setters[] = {
    {.type = AttrType::MaxHP, .derived = AttrType::FinalMaxHP},
    {.type = AttrType::MaxHPRatio, .derived = AttrType::FinalMaxHP},
    {.type = AttrType::MaxHPMultiRatio, .derived = AttrType::FinalMaxHP},
    {.type = AttrType::MaxHPFixedValue, .derived = AttrType::FinalMaxHP},
    {.type = AttrType::Cri, .raise = Raise<FightEventArgsCritChange>},
    {.type = AttrType::SkillEnergyExtraCostRatio, .raise = SkillManager::CheckSkillEnergyTopLimit},
    {.type = AttrType::SkillMaxEnergyRatio, .raise = SkillManager::CheckSkillEnergyTopLimit},
    {.type = AttrType::MoveSpeed, .raise = SetMoveSpeed},
    {.type = AttrType::MoveSpeedRatio, .raise = SetMoveSpeed},
    {.type = AttrType::Invisible,
     .rising = [](Fighter& fighter) { fighter.SetVisible(false); },
     .falling = [](Fighter& fighter) { fighter.SetVisible(true); }},
    {.type = AttrType::NoDebuff, .rising = BuffManager::RemoveAllDebuffs},
    {.type = AttrType::NoMove,
     .rising = [](Fighter& fighter) { FightUtility::EnableMove(fighter, false); },
     .falling = [](Fighter& fighter) { FightUtility::EnableMove(fighter, true); }},
    {.type = AttrType::NoSkill,
     .script = Setter::CallLast,
     .rising =
         [](Fighter& fighter) {
           SkillManager::StopNormalHandsOnSkill(fighter);
           SkillManager::StopRushHandsOnSkill(fighter);
         }},
    {.type = AttrType::NoCommonAttack,
     .script = Setter::CallLast,
     .rising = [](Fighter& fighter) { StopBySkillType(fighter, SkillType::CommonAttack); }},
    {.type = AttrType::NoSpecialAttack,
     .script = Setter::CallLast,
     .rising = [](Fighter& fighter) { StopBySkillType(fighter, SkillType::SpecialAttack); }},
    {.type = AttrType::NoRushAttack,
     .script = Setter::CallLast,
     .rising = [](Fighter& fighter) { StopBySkillType(fighter, SkillType::RushAttack); }},
    {.type = AttrType::NoRushSkill, .script = Setter::CallLast, .rising = SkillManager::StopRushHandsOnSkill},
    {.type = AttrType::NoDisplacement, .script = Setter::CallLast},
    {.type = AttrType::RushExtraCount, .script = Setter::CallLast},
    {.type = AttrType::NoAI,
     .rising = [](Fighter& fighter) { FightUtility::EnableAI(fighter, false); },
     .falling = [](Fighter& fighter) { FightUtility::EnableAI(fighter, true); }},
    {.type = AttrType::AISpecialState,
     .rising = [](Fighter& fighter) { fighter.CharacterSubState = static_cast<int>(CharacterStateType::Special); },
     .falling = [](Fighter& fighter) { fighter.CharacterSubState = static_cast<int>(CharacterStateType::Idle); }},

    {.type = AttrType::MaxShield, .derived = AttrType::FinalMaxShield},
    {.type = AttrType::MaxShieldRatio, .derived = AttrType::FinalMaxShield},
    {.type = AttrType::ShieldDisabled,
     .derived = AttrType::FinalMaxShield,
     .rising = Raise<FightEventArgsShieldDisable>,
     .falling = Raise<FightEventArgsShieldEnable>},
    {.type = AttrType::ShieldRestoreExtraSpeedRatio, .raise = Raise<FightEventArgsShieldRestoreSpeedChange>},
    {.type = AttrType::ShieldStateRestoring,
     .rising = Raise<FightEventArgsShieldRestoreStateEnter>,
     .falling = Raise<FightEventArgsShieldRestoreStateLeave>},
    {.type = AttrType::ShieldRestoreDisabled,
     .rising = Raise<FightEventArgsShieldRestoreDisable>,
     .falling = Raise<FightEventArgsShieldRestoreEnable>},

    {.type = AttrType::HeroSkillHitComboCount,
     .script = Setter::CallFirst,
     .raise = Raise<FightEventArgsHeroSkillHitComboCount>},
    {.type = AttrType::HeroLeopardArrowCount,
     .maximum = AttrType::HeroLeopardArrowMaxCount,
     .script = Setter::CallLast,
     .raise = Raise<FightEventArgsHeroLeopardArrowCountChange>},
    {.type = AttrType::HeroLeopardArrowMaxCount,
     .limitedByThis = AttrType::HeroLeopardArrowCount,
     .raise = Raise<FightEventArgsHeroLeopardArrowMaxCountChange>},
    {.type = AttrType::HeroDogAxeCount,
     .maximum = AttrType::HeroDogAxeMaxCount,
     .script = Setter::CallLast,
     .raise = Raise<FightEventArgsHeroDogAxeCountChange>},
    {.type = AttrType::HeroDogAxeMaxCount,
     .limitedByThis = AttrType::HeroDogAxeCount,
     .raise = Raise<FightEventArgsHeroDogAxeMaxCountChange>},
    {.type = AttrType::HeroDogRage,
     .maximum = AttrType::HeroDogMaxRage,
     .isAlwaysTold = true,
     .script = Setter::CallLast},
    {.type = AttrType::HeroDogMaxRage,
     .limitedByThis = AttrType::HeroDogRage,
     .isAlwaysTold = true,
     .script = Setter::CallLast},
    {.type = AttrType::HeroRabbitSweetValue,
     .maximum = AttrType::HeroRabbitSweetMaxValue,
     .script = Setter::CallLast,
     .raise = Raise<FightEventArgsHeroRabbitSweetValueChange>},
    {.type = AttrType::HeroRabbitSweetMaxValue,
     .limitedByThis = AttrType::HeroRabbitSweetValue,
     .raise = Raise<FightEventArgsHeroRabbitSweetMaxValueChange>},
    {.type = AttrType::HeroWolfEnergy,
     .maximum = AttrType::HeroWolfMaxEnergy,
     .script = Setter::CallFirst,
     .raise = Raise<FightEventArgsHeroWolfEnergyChange>},
    {.type = AttrType::HeroWolfMaxEnergy,
     .script = Setter::CallFirst,
     .raise = Raise<FightEventArgsHeroWolfMaxEnergyChange>},
    {.type = AttrType::HeroCowToughShellValue,
     .maximum = AttrType::HeroCowToughShellMaxValue,
     .script = Setter::CallLast,
     .raise = Raise<FightEventArgsHeroCowToughShellValueChange>},
    {.type = AttrType::HeroCowBulletFlyShieldCount, .script = Setter::CallLast},
    {.type = AttrType::HeroTigerParalysisStateCount, .script = Setter::CallLast},
    {.type = AttrType::HeroTigerBeInjuredValue, .script = Setter::CallLast},
    {.type = AttrType::HeroTigerBeInjuredMaxValue, .script = Setter::CallLast},
    {.type = AttrType::BlessAngryCritBallCount, .raise = Raise<FightEventArgsBlessAngryCritBallCountChange>},
    {.type = AttrType::BlessWindWindBallCount, .raise = Raise<FightEventArgsBlessWindWindBallChange>},
};

const Setter* SetterOf(AttrType type) {
  static const auto places = [] {
    std::array<uint8_t, AttrTable::NumberCount> table{};
    for (size_t i = 0; i < std::size(setters); ++i)
      table[static_cast<size_t>(setters[i].type)] = static_cast<uint8_t>(i + 1);
    return table;
  }();
  const auto number = static_cast<size_t>(type);
  return number < places.size() && places[number] ? &setters[places[number] - 1] : nullptr;
}

// Called when the maximum of HP or shield may have changed: the present value keeps its ratio to it.
void CheckFinalMaxHPChange(AttrComponent& attr, int oldMaximum) {
  const int maximum = attr.GetAttr(AttrType::FinalMaxHP);
  if (maximum == oldMaximum) return;
  const int hp = attr.attrs[AttrType::HP];
  if (!attr.isDead && (hp > 0 || !attr.isLosingLastHP)) {
    const int scaled = std::clamp(oldMaximum == 0 ? 0 : Saturated(int64_t{hp} * maximum / oldMaximum), 1, maximum);
    if (scaled != hp) {
      attr.attrs.Set(AttrType::HP, scaled);
      attr.OnAttrChanged(AttrType::HP);
    }
  }
  attr.OnAttrChanged(AttrType::FinalMaxHP);
  Raise<FightEventArgsHPRatioChange>(attr.character);
  Raise<FightEventArgsFinalMaxHPChange>(attr.character);
}

void CheckFinalMaxShieldChange(AttrComponent& attr, int oldMaximum) {
  const int maximum = attr.GetAttr(AttrType::FinalMaxShield);
  if (maximum == oldMaximum) return;
  const int shield = attr.attrs[AttrType::Shield];
  const int scaled = oldMaximum <= 0 ? 0 : std::clamp(Saturated(int64_t{shield} * maximum / oldMaximum), 0, maximum);
  if (scaled != shield) {
    attr.attrs.Set(AttrType::Shield, scaled);
    attr.OnAttrChanged(AttrType::Shield);
    Raise<FightEventArgsShieldChange>(attr.character);
  }
  attr.OnAttrChanged(AttrType::FinalMaxShield);
  Raise<FightEventArgsShieldMaxValueChange>(attr.character);
}

}  // namespace

void AttrSetManager::SetAttr(Fighter& fighter, AttrType type, int value) {
  if (!fighter.attrComponent) return;
  AttrComponent& attr = *fighter.attrComponent.Get();
  const Setter* setter = SetterOf(type);
  if (!setter) return attr.attrs.Set(type, value);

  if (setter->maximum != AttrType{}) value = std::max(0, std::min(value, attr.GetAttr(setter->maximum)));
  const int old = attr.GetAttr(type);
  if (value == old && !setter->isAlwaysTold) return;
  const int oldDerived = setter->derived != AttrType{} ? attr.GetAttr(setter->derived) : 0;
  attr.attrs.Set(type, value);

  if (setter->derived == AttrType::FinalMaxHP) CheckFinalMaxHPChange(attr, oldDerived);
  if (setter->derived == AttrType::FinalMaxShield) CheckFinalMaxShieldChange(attr, oldDerived);
  if (setter->limitedByThis != AttrType{} && attr.attrs[setter->limitedByThis] > value)
    SetAttr(fighter, setter->limitedByThis, value);
  if (old <= 0 && value > 0 && setter->rising) setter->rising(fighter);
  if (old > 0 && value <= 0 && setter->falling) setter->falling(fighter);
  if (setter->script == Setter::CallFirst) attr.OnAttrChanged(type);
  if (setter->raise) setter->raise(fighter);
  if (setter->script == Setter::CallLast) attr.OnAttrChanged(type);
}

}  // namespace Mordane
