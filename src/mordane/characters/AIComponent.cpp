#include "mordane/characters/AIComponent.h"

#include "mordane/characters/Character.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

// Counts the components, so that those created one after another update in different frames.
static int CountComponent() {
  struct Created {
    int count = 0;
  };
  return ++Corvane::KeptState<Created>().count;
}

AIComponent::AIComponent(Fighter& owner) : CharacterComponent(ComponentType, owner), updateFrame(CountComponent()) {}

void AIComponent::AddState(CharacterCommonState& state) {
  state.SetCharacter(character);
  stateMachine.AddState(state);
}

// Whether characters do nothing on their own in this state, so that an AI may lack the state.
static bool IsPassive(int state) {
  using enum CharacterStateType;
  constexpr CharacterStateType passive[] = {None, Birth, Death, UnderControl, Special, WaitRescue};
  return std::ranges::count(passive, static_cast<CharacterStateType>(state)) > 0;
}

void AIComponent::SwitchState(int id) {
  if (stateMachine.SwitchState(id) || isEnding || IsPassive(id) || !missingStates.insert(id).second) return;
  LogWarning(fmt::format("{} does nothing: its AI has no state {}", character.GetSceneObject().GetName(), id));
}

void AIComponent::Update() {
  if (IsStopAI) return;
  const bool isHero = character.CharacterType == static_cast<int64_t>(FightUnitType::Hero);
  if (!isHero && ++updateFrame % 3 != 0) return;
  Guard([&] { return "AI of " + character.GetSceneObject().GetName(); }, [&] { stateMachine.Update(); });
}

Character& CharacterCommonState::GetCharacter() const { return CharacterOf(*character.Raw()); }

void CharacterCommonState::Update() {
  if (isPause || !character) return;
  if (character->CharacterSubState != currentSubState) SwitchSubState(character->CharacterSubState);
  Call(Moment::Update);
}

void CharacterCommonState::SwitchSubState(int subState) {
  Call(Moment::Exit);
  currentSubState = subState;
  Call(Moment::Enter);
}

void CharacterCommonState::Call(Moment moment) {
  using State = CharacterCommonState;
  static constexpr void (State::* callbacks[][3])() = {
      {&State::EnterIdle, &State::UpdateIdle, &State::ExitIdle},
      {&State::EnterMove, &State::UpdateMove, &State::ExitMove},
      {&State::EnterFight, &State::UpdateFight, &State::ExitFight},
      {&State::EnterCharge, &State::UpdateCharge, &State::ExitCharge},
  };
  const int place = currentSubState - static_cast<int>(CharacterStateType::Idle);
  if (place >= 0 && place < std::ssize(callbacks)) (this->*callbacks[place][static_cast<int>(moment)])();
}

BehaviorState::BehaviorState(Fighter& owner, int id, int agentType, const std::string& btName)
    : CharacterCommonState(id), tree(BehaviorTree::Find(btName)) {
  if (agentType != 1) throw std::runtime_error("未识别的Agent类型 (the agent type must be 1)");
  if (!tree) throw std::runtime_error("行为树" + btName + "加载失败 (there is no such behavior tree)");
  SetCharacter(owner);
}

void BehaviorState::Update() {
  if (isPause || !character) return;
  const BehaviorTree::Tick tick = *tree;  // a copy: the tree may replace itself during the call
  tick(*character);
}

SCRIPT_CLASS(AIComponent, FIELD(AIType), FIELD(IsStopAI), OPERATION(AddState), OPERATION(AddLuaState),
             OVERLOAD(RemoveState, void(int)), OVERLOAD(RemoveState, void(Corvane::State&)), OPERATION(RemoveAllStates),
             OPERATION(SwitchState), OPERATION(SwitchGlobalState))

SCRIPT_CLASS(CharacterCommonState, FUNCTION("New", [](int id) { return New<CharacterCommonState>(id); }))

SCRIPT_CLASS(BehaviorState,
             // `agentType` must be 1, and `btName` the name of a tree; otherwise it throws.
             FUNCTION("New", [](Fighter& owner, int id, int agentType, const std::string& btName) {
               return New<BehaviorState>(owner, id, agentType, btName);
             }))

}  // namespace Mordane
