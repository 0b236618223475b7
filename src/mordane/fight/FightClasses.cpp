#include "mordane/fight/FightClasses.h"

#include "mordane/characters/AIComponent.h"
#include "mordane/characters/Character.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/FightInputManager.h"
#include "mordane/fight/FilterManager.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/Blackboard.h"
#include "mordane/fight/battle/ColliderComponent.h"
#include "mordane/fight/battle/HeroStates.h"
#include "mordane/fight/battle/LuaComponent.h"
#include "mordane/fight/battle/MoveComponent.h"
#include "mordane/fight/records/Buff.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffData.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/Bullet.h"
#include "mordane/fight/records/BulletData.h"
#include "mordane/fight/records/BulletFly.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/fight/records/FightGlobalConf.h"
#include "mordane/fight/records/MDynamicBuff.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/fight/records/SkillResult.h"
#include "mordane/resources/CurveManager.h"

namespace Mordane {

TypeList FightClasses() {
  TypeList types = FightEnums();
  const auto add = [&types](const TypeList& more) { types.insert(types.end(), more.begin(), more.end()); };
  add(Types<Battle, Character, CharacterManager, CharacterComponent, AttrComponent, AttrManager, RoleSnapshot>());
  add(Types<AIComponent, CharacterCommonState, HeroUnderControlState, HeroSpecialState, BehaviorState, Blackboard,
            HeroBlackboard, QuilbitBlackboard, FollowConfig, ColliderComponent, LuaComponent, MoveComponent>());
  add(Types<FilterManager, SkillConf, Skill, SkillData, SkillComponent, SkillManager, FightSkillEnergyInfo,
            SkillResultConf>());
  add(Types<BuffConf, BuffParams, BuffData, BuffDisplayInfo, BuffComponent, BuffManager, BuffResultConf,
            BuffTriggerConf, MDynamicBuffConf, MDynamicBuffResultConf, MDynamicBuffTriggerConf>());
  add(Types<BulletConf, BulletData, BulletManager, BulletFlyConf, FightEffectConf, FightSkillConf, FightBuffConf,
            FightBulletConf>());
  add(Types<DamageConf, DamageExpressionConf, FightCurveInfo, FightGlobalConf, FightInputManager,
            FightTransformCorrectConf>());
  add(Types<FightTargetRangeConf, FightTargetRangeParam, FightTargetRangeParamSingle, FightTargetRangeParamCircle,
            FightTargetRangeParamSector, FightTargetRangeParamRectangle, FightTargetRangeParamAnnulus,
            FightTargetRangeParamGlobal, FightTargetFilterConf, FightTargetFilterParam,
            FightTargetFilterParamDistanceShortest>());
  for (const TypeList& family :
       {SkillResults::Confs(), BuffResults::Confs(), BuffTriggers::Confs(), MDynamicBuffResults::Confs(),
        MDynamicBuffTriggers::Confs(), BulletFlies::Confs(), FightEffects::Confs()})
    add(family);
  return types;
}

// These stand here and not in Blackboard.cpp, since CurrentSkill is of fight/records/, which fight/battle/ may not use.
SCRIPT_CLASS(Blackboard, FIELD(Duration), PROPERTY(Target), PROPERTY(TargetPoint), PROPERTY(StopDistance),
             READ_ONLY(StopDistanceSqr), FIELD(OriginalMoveSpeed), FIELD(IsTriggerBattle), FIELD(SearchRange),
             FIELD(MaxComboCount), FIELD(AIWarningID), FIELD(CurrentSkill), FIELD(IsSetSkillTargetPoint),
             FIELD(SkillTargetPoint), FIELD(RushForward), FIELD(IsCharge), FIELD(LastFillingBulletTime),
             FIELD(IsSummoner), PROPERTY(SummonLeader), PROPERTY(SummonMembers), OPERATION(AddSummonMember),
             OPERATION(SetTargetChangedFunction), OPERATION(SetSkillTargetPosition))

}  // namespace Mordane
