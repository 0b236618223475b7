#include "mordane/fight/battle/RoleSnapshot.h"

#include "mordane/characters/Fighter.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/battle/AttrGetManager.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/math/Ratio.h"

namespace Mordane {

RoleSnapshot::RoleSnapshot(const Fighter& fighter) : gid(fighter.CharacterID) {
  AttrComponent* attr = fighter.attrComponent.Get();
  if (!attr) return;
  Prefetch(&fighter.GetSceneObject(), CacheLine);  // a cast reads its position next
  Prefetch(attr->attrs);
  unitType = attr->unitType;
  campType = attr->GetCampType();
  if (!attr->lastFrozen || attr->lastFrozen->table != attr->attrs) attr->lastFrozen = New<FrozenAttrs>(attr->attrs);
  attrs = attr->lastFrozen;
}

const AttrTable& RoleSnapshot::GetAttrs() const {
  static constexpr AttrTable none;
  return attrs.Raw() ? attrs.Raw()->table : none;
}
AttrTable& RoleSnapshot::GetOwnAttrs() {
  if (!attrs || attrs->IsShared()) SetAttrs(GetAttrs());
  return attrs->table;
}

int RoleSnapshot::GetAttr(AttrType type) const { return AttrGetManager::GetAttr(GetAttrs(), type); }
int RoleSnapshot::GetTimeScaleRatio() const {
  return std::max(1, Saturated(int64_t{10000} + GetAttr(AttrType::TimeScaleRatio)));
}
void RoleSnapshot::ModifyAttr(AttrType type, int value) { GetOwnAttrs().Add(type, value); }
void RoleSnapshot::ModifyAttrs(const List<int>& pairs, int count) {
  if (!pairs.empty()) AttrManager::ModifyAttrs(GetOwnAttrs(), pairs, count);
}

SCRIPT_CLASS(RoleSnapshot, FUNCTION("New", [] { return New<RoleSnapshot>(); }),
             FUNCTION("New", [](const Fighter& fighter) { return New<RoleSnapshot>(fighter); }),
             FUNCTION("CreateFromSnapshot", [](const RoleSnapshot& snapshot) { return New<RoleSnapshot>(snapshot); }),
             // The CharacterID of the caster.
             FUNCTION("GetGID", [](RoleSnapshot& self) { return self.gid; }),
             FUNCTION("GetUnitType", [](RoleSnapshot& self) { return self.unitType; }),
             FUNCTION("GetCampType", [](RoleSnapshot& self) { return self.campType; }),
             FUNCTION("GetAttrs", [](RoleSnapshot& self) { return self.GetAttrs(); }), OPERATION(TestUnitTypes),
             OPERATION(GetAttr), OPERATION(SetAttr), OPERATION(ModifyAttr), OPERATION(ModifyAttrs),
             FUNCTION("SetAttrs", [](RoleSnapshot& self, const std::optional<AttrTable>& attrs) {
               self.SetAttrs(attrs.value_or(AttrTable()));
             }))

}  // namespace Mordane
