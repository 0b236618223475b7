#include "shared/FightStage.h"

#include "mordane/characters/Character.h"
#include "mordane/characters/CharacterManager.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/math/Random.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/ColliderComponent.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/host/SourceFolder.h"
#include "mordane/start/LuaBinder.h"

using namespace Mordane;

FightStage::FightStage() {
  World::Clear();
  Mordane::Corvane::ResetSingletons();
  Random::Host().Seed(1);
  scripts = std::make_unique<ScriptState>([](std::string_view) { return std::nullopt; });
  LuaBinder::BindFirst(*scripts);
  LuaBinder::BindSecond(*scripts);
  scripts->RunText(ReadFile(SourceFolder() + "/tests/shared/Rows.lua"), "Rows.lua");
}

FightStage::~FightStage() {
  World::Clear();
  Mordane::Corvane::ResetSingletons();
  scripts.reset();
  Counted::EmptyBin();
}

void FightStage::Tick(int ms) {
  Time::delta = static_cast<float>(ms) / 1000.0f;
  Time::time += static_cast<double>(Time::delta);
  battle().Update();
  Counted::EmptyBin();
}

Battle& FightStage::battle() { return Battle::GetInstance(); }

Fighter& FightStage::AddFighter(FightCampType camp, FightUnitType type, const Vector3& position,
                                std::initializer_list<std::pair<AttrType, int>> attrs) {
  Character& character = CharacterManager::CreateCharacter(1, static_cast<int>(camp), static_cast<int64_t>(type));
  AttrComponent& attr = character.AddCharacterComponent<AttrComponent>();
  attr.unitType = type;
  attr.SetCampType(camp);
  attr.attrs.Set(AttrType::MaxHP, 5000);
  attr.attrs.Set(AttrType::Atk, 1000);
  attr.attrs.Set(AttrType::Hit, 10000);
  for (const auto& [name, value] : attrs) attr.attrs.Set(name, value);
  attr.attrs.Set(AttrType::HP, attr.GetAttr(AttrType::FinalMaxHP));
  for (const auto& [name, value] : attrs)
    if (name == AttrType::HP) attr.attrs.Set(name, value);
  character.AddCharacterComponent(static_cast<int>(CharacterComponentType::Buff));
  character.AddCharacterComponent<SkillComponent>();
  character.AddCharacterComponent<ColliderComponent>().SetLogicCollisionRadius(0.5f);
  character.SetPosition(position);
  battle().AddCharacter(character);
  return character;
}

void FightStage::Leave(Fighter& fighter) { battle().RemoveCharacter(fighter); }

HeroBlackboard& FightStage::AddHeroBlackboard(Fighter& hero) {
  return static_cast<HeroBlackboard&>(CharacterOf(hero).AddHeroBlackboard());
}
QuilbitBlackboard& FightStage::AddQuilbitBlackboard(Fighter& follower) {
  return static_cast<QuilbitBlackboard&>(CharacterOf(follower).AddQuilbitBlackboard());
}
void FightStage::AddScript(Fighter& fighter, const char* function) {
  CharacterOf(fighter).AddLuaComponent(static_cast<int>(CharacterComponentType::LuaCharacter),
                                       CallScript<ScriptValue>(function));
}
