#include "mordane/fight/records/BuffData.h"

#include "mordane/characters/Fighter.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/records/Buff.h"
#include "mordane/math/FightMathUtils.h"

namespace Mordane {

BuffData::BuffData(Fighter& itsCarrier, int itsGid, BuffBehaviour& itsBuff, const RoleSnapshot& caster,
                   BuffParams params, int64_t now)
    : FightRecord(&itsBuff.budget),
      carrier(itsCarrier),
      gid(itsGid),
      behaviour(itsBuff),
      casterSnapshot(caster),
      buffParams(std::move(params)),
      startTime(now) {}
const BuffConf& BuffData::GetBuffConf() const { return *behaviour.buffConf; }
int BuffData::GetBuffID() const { return GetBuffConf().id; }
Fighter* BuffData::GetCaster() const { return Battle::GetInstance().GetCharacter(casterSnapshot.gid); }
int BuffData::GetAttr(AttrType type) const { return carrier.attrComponent->GetAttr(type); }

void BuffData::Fire(const FightEffectList& effects, const RoleSnapshot& caster, const Vector3& position,
                    const Vector3& forward, const Vector3& targetPosition, std::optional<Fighter*> target,
                    const Vector3& extraRangeRatio) const {
  FightEffectManager::TriggerEffects(effects, {.casterSnapshot = caster,
                                               .castPosition = position,
                                               .castForward = forward,
                                               .targetPosition = targetPosition,
                                               .target = target.value_or(nullptr),
                                               .isAtPlace = !target,
                                               .damageSourceType = DamageSourceType::Buff,
                                               .buffID = GetBuffID(),
                                               .extraRangeRatio = extraRangeRatio});
}
void BuffData::Fire(const FightEffectList& effects, const RoleSnapshot& caster, const Fighter& from,
                    Fighter& target) const {
  const Vector3 forward = FightMathUtils::Normalized2D(target.GetPosition() - from.GetPosition(), from.GetForward());
  Fire(effects, caster, from.GetPosition(), forward, target.GetPosition(), &target);
}

SCRIPT_CLASS(BuffData, COMPUTED("GID", [](BuffData& self) { return self.gid; }),
             COMPUTED("IsStop", [](BuffData& self) { return self.isStop; }))

}  // namespace Mordane
