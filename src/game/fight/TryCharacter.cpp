#include "engine/ScriptClass.h"
#include "fight/Character.h"
namespace Mordane {
static std::vector<Ref<Character>> all;
void Character::OnEnable() {}
void Character::OnDisable() {}
void Character::Update() {}
void Character::OnDestroy() {}
Character& CharacterManager::CreateCharacter(int, int, int64_t) {
  auto& c = SceneObject::Create("c").AddComponent<Character>();
  all.push_back(&c);
  c.CharacterID = all.size();
  return c;
}
Character* CharacterManager::GetCharacter(int id) { return id > 0 && id <= (int)all.size() ? all[id - 1].Get() : nullptr; }
static Ref<Character> mainPlayer;
Character* CharacterManager::GetMainPlayer() { return mainPlayer.Get(); }
void CharacterManager::SetMainPlayer(Character* c) { mainPlayer = c; }
SCRIPT_CLASS(Character, FIELD(CharacterID))
SCRIPT_CLASS(CharacterManager, OPERATION(GetMainPlayer))
}
