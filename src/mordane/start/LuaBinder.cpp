#include "mordane/start/LuaBinder.h"

#include <chrono>

#include "mordane/audio/AudioTypes.h"
#include "mordane/audio/SoundManager.h"
#include "mordane/buffs/passives/RetiredKinds.h"
#include "mordane/characters/AssetComponent.h"
#include "mordane/characters/EventSystem.h"
#include "mordane/characters/RoleAnimationTransition.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/objects/Animator.h"
#include "mordane/engine/objects/BehaviorTree.h"
#include "mordane/engine/physics/Navigation.h"
#include "mordane/engine/physics/Physics.h"
#include "mordane/engine/render/Camera.h"
#include "mordane/engine/render/Picture.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/fight/FightClasses.h"
#include "mordane/fight/FightInputManager.h"
#include "mordane/fight/Vector3Extension.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/AttrType.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/foundation/ConfigTables.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/foundation/GameStateManager.h"
#include "mordane/foundation/LuaBehaviour.h"
#include "mordane/foundation/StateMachine.h"
#include "mordane/kits/leopard/Arrows.h"
#include "mordane/presentation/ModelUtility.h"
#include "mordane/presentation/TimelineManager.h"
#include "mordane/presentation/UiWindowParameter.h"
#include "mordane/presentation/scene/SceneEnvironment.h"
#include "mordane/presentation/scene/SceneManager.h"
#include "mordane/presentation/scene/SceneTypes.h"
#include "mordane/resources/FileSystemUtility.h"
#include "mordane/resources/GameUtility.h"
#include "mordane/resources/ResourceManager.h"
#include "mordane/sdk/crash/ZundOrrin.h"
#include "mordane/services/SDKChatModule.h"
#include "mordane/services/SDKManager.h"
#include "mordane/services/WebRequest.h"
#include "mordane/services/network/NetworkManager.h"
#include "mordane/start/Members.h"
#include "mordane/start/MordaneLuaClient.h"
#include "mordane/ui/UITypes.h"

namespace Mordane {

namespace {

// Records that tables name, but that scripts can't create themselves.
constexpr std::string_view Hidden[] = {"BuffResultConfBlessFrozenDamageResultCorrectBySpecialStateEnemyCount",
                                       "BuffResultConfHeroSkillSnapshotCorrectByContinousCastSameSkillType",
                                       "BuffResultConfHeroSkillSnapshotCorrectByContinousHitSameSkillType",
                                       "BuffResultConfHeroLeopardBulletSpecialAttackCrossDamageCorrect",
                                       "BuffResultConfHeroSkillGhostSoldier",
                                       "MDynamicBuffResultConfBlessBurnCastSkillWhenTargetHasNeighbor",
                                       "MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByTargetSpecialState",
                                       "MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByLostHP",
                                       "MDynamicBuffResultConfBlessLightningBallLightningDamageCorrect",
                                       "MDynamicBuffResultConfBlessLightningBallLightningCurveCorrect",
                                       "MDynamicBuffResultConfBlessLightningBallLightningCurveDamageCorrect",
                                       "MDynamicBuffResultConfBlessLightningLightningTowerSkillCorrect",
                                       "MDynamicBuffResultConfBlessWindSkillStrongWindArrowDropFinish",
                                       "MDynamicBuffResultConfBlessWindSkillTornadoTriggerIntervalCorrectByASPD",
                                       "MDynamicBuffResultConfSkillSnapshotCorrectByCostShieldAndHPInFight",
                                       "MDynamicBuffResultConfHeroAttrChangeBySpecialStateTargetCount",
                                       "MDynamicBuffResultConfHeroSkillSnapshotCorrectByContinousHitSameSkillType",
                                       "MDynamicBuffResultConfHeroSkillPursueAndAttackDamageCorrectManyTimes",
                                       "MDynamicBuffResultConfHeroDamageExtraAttrByEquipmentSkeletonTotalLevel",
                                       "MDynamicBuffResultConfHeroSkillSnapshotCorrectByEquipmentSkeletonTotalLevel",
                                       "MDynamicBuffResultConfHeroLeopardSkillCommonAttackChargeCorrect",
                                       "MDynamicBuffResultConfHeroLeopardArrowKebabCrossDamageCorrect",
                                       "MDynamicBuffResultConfHeroLeopardChargeArrowChargeStateCorrect",
                                       "MDynamicBuffResultConfHeroLeopardSkillCommonAttackChargeCastStateCorrect"};

// Class tables that scripts also know by the name of their generic base.
struct Alias {
  const char* name;
  const TypeInfo& type;
};

struct Batch {
  std::vector<TypeList> types;
  std::vector<Alias> aliases;
  std::vector<const char*> delegates;  // factories of callbacks, in module "System"
};

// A new class is added here, or to the list of its part of the library.
Batch First() {
  return {{Types<Application, Preferences, Time, SceneObject, Component, Template, TextAsset>(),
           Types<Corvane::State, Corvane::CustomLuaState>(), Types<SoundManager>(),
           Types<AttrType, EventSystem, EventParameter, GameMain, GameStateManager, FileSystemUtility, GameUtility,
                 TextAssetUtility>(),
           Types<Corvane::LoadComponent, Corvane::LoadComponent::Params, ResourceManager, Texture, Sprite>(),
           FirstUITypes(), FirstSceneTypes(),
           Types<SDKManager, SDKConst, AddressInfo, KelvSDKLoginParam, NetworkManager, NetworkConnection,
                 Corvane::NetworkState, WebRequest>(),
           // Components of effects.
           Types<Animator, ParticleSystem, Renderer, TrailRenderer, ResourceLodAndPriority, UvOffsetModifier,
                 EffectColorModifier, DelayRecycleEffect, Rotate, LineRenderer, LightningChain>(),
           // Components of models, and settings for all of them.
           Types<Material, Mesh, Shader, MeshRenderer, SkinnedRenderer, Camera, SphereCollider, BoxCollider,
                 CapsuleCollider, RigidBody, CharacterJoint, GameConfig>()},
          {{"Corvane.SingletonComponent_Mordane_GameConfig", TypeOf<GameConfig>()},
           {"Corvane.SingletonComponent_Mordane_SDKManager", TypeOf<SDKManager>()},
           {"Corvane.SingletonComponent_Mordane_SoundManager", TypeOf<SoundManager>()},
           {"Corvane.SingletonComponent_Mordane_SceneManager", TypeOf<SceneManager>()},
           {"Corvane.SingletonComponent_Mordane_GameStateManager", TypeOf<GameStateManager>()}},
          {"Action",
           "Predicate_int",
           "Action_int",
           "Action_int_string",
           "Action_int_Engine_SceneObject",
           "Comparison_int",
           "Func_int_int",
           "Action_ushort_string",
           "Action_Engine_SceneObject_Engine_PointerEventData",
           "Action_Engine_Texture",
           "Action_Mordane_Character",
           "Action_Mordane_Character_bool",
           "Action_Mordane_RankInfo",
           "Action_List_Mordane_RankInfo",
           "Action_int_int_string",
           "Action_string",
           "Action_Mordane_BuffDisplayInfo",
           "Action_bool",
           "Func_bool",
           "Func_Engine_LayoutElement_float",
           "Action_Engine_Object_Corvane_LoadComponent_Params",
           "Action_Mordane_EventParameter",
           "Action_Engine_Font",
           "Action_Mordane_Resource",
           "Action_Engine_Texture2D",
           "Action_object",
           "Action_Engine_Sprite"}};
}

Batch Second() {
  AddMembers();
  return {{ConfigTypes(), FightClasses(), Types<Resource, TimelineData, TimelineManager, Timeline::UiWindowParameter>(),
           RetiredBuffConfs(), RetiredArrowConfs(), SecondUITypes(),
           Types<SDKChatModule, DovraQuilbitMessage, SDKFriendModule, FriendInfo, FriendshipCheck, RankInfo>(),
           Types<AssetComponent, AssetCommonPart, AnimationType, ModelUtility, RoleAnimationTransition>(),
           SecondSceneTypes(),
           Types<LuaBehaviour, ConfigMgr, TweenUtility, BehaviorTree, PathAgent, PathObstacle, Vector3Extension,
                 ColorExtension, SceneEnvironment>()},
          {{"Corvane.Singleton_Mordane_ConfigMgr", TypeOf<ConfigMgr>()},
           {"Corvane.Singleton_Mordane_FightInputManager", TypeOf<FightInputManager>()},
           {"Corvane.Singleton_Mordane_AttrManager", TypeOf<AttrManager>()},
           {"Corvane.Singleton_Mordane_SkillManager", TypeOf<SkillManager>()},
           {"Corvane.Singleton_Mordane_BuffManager", TypeOf<BuffManager>()},
           {"Corvane.Singleton_Mordane_BulletManager", TypeOf<BulletManager>()}},
          {"Action_Engine_AsyncOperation", "Action_Mordane_AssetCommonPart", "Predicate_Mordane_SkillConditionConf",
           "Action_Mordane_SkillConditionConf", "Comparison_Mordane_SkillConditionConf", "Predicate_string",
           "Comparison_string", "Predicate_Mordane_RankInfo", "Comparison_Mordane_RankInfo",
           "Predicate_Mordane_FriendInfo", "Action_Mordane_FriendInfo", "Comparison_Mordane_FriendInfo"}};
}

// Components that templates and scenes may contain, but that scripts don't know.
std::vector<TypeList> Unbound() {
  return {
      UnboundUITypes(), UnboundSceneTypes(), Types<MordaneLuaClient>(), UnboundAudioTypes(), Types<ORRINInit>(),
  };
}

bool IsVisible(const TypeInfo* type) { return std::ranges::count(Hidden, type->name) == 0; }

void Bind(ScriptState& state, const Batch& batch) {
  using Clock = std::chrono::steady_clock;
  const auto start = Clock::now();
  for (TypeList types : batch.types) {
    RegisterTypes(types);
    std::erase_if(types, std::not_fn(IsVisible));
    state.Register(types);
  }
  for (const auto& [name, type] : batch.aliases) state.RegisterAlias(name, type);
  // Callbacks are plain functions here, or a table and a function, so the factories return their arguments.
  std::string factories = "System = System or {}\nlocal function Same(...) return ... end\n";
  for (const char* name : batch.delegates) factories += fmt::format("System.{} = Same\n", name);
  state.RunText(factories, "delegates");
  const std::chrono::duration<double> seconds = Clock::now() - start;
  LogInformation(fmt::format("Register lua type cost time: {}", seconds.count()));
}

}  // namespace

void LuaBinder::RegisterAllTypes() {
  for (const auto& lists : {First().types, Second().types, Unbound()})
    for (const TypeList& types : lists) RegisterTypes(types);
}

TypeList LuaBinder::VisibleTypes() {
  TypeList visible;
  for (const auto& lists : {First().types, Second().types})
    for (const TypeList& types : lists) std::ranges::copy_if(types, std::back_inserter(visible), IsVisible);
  return visible;
}

void LuaBinder::BindFirst(ScriptState& state) { Bind(state, First()); }
void LuaBinder::BindSecond(ScriptState& state) { Bind(state, Second()); }

}  // namespace Mordane
