#include "fight/RoleSnapshot.h"

#include "engine/script/ScriptClass.h"
#include "fight/AttrManager.h"

namespace Mordane {

RoleSnapshot::RoleSnapshot(const Character& entity) : gid(entity.CharacterID) {
  if (!entity.attrComponent) return;
  unitType = entity.attrComponent->unitType;
  campType = entity.attrComponent->campType;
  attrs = entity.attrComponent->attrs;
}
int RoleSnapshot::GetAttr(AttrType type) const { return AttrGetManager::GetAttr(attrs, type); }
void RoleSnapshot::ModifyAttr(AttrType type, int value) { attrs.Add(type, value); }
void RoleSnapshot::ModifyAttrs(const List<int>& pairs, int count) { AttrManager::ModifyAttrs(attrs, pairs, count); }

SCRIPT_CLASS(RoleSnapshot, FUNCTION("New", [] { return New<RoleSnapshot>(); }),
             FUNCTION("New", [](const Character& entity) { return New<RoleSnapshot>(entity); }),
             FUNCTION("CreateFromSnapshot", [](const RoleSnapshot& snapshot) { return New<RoleSnapshot>(snapshot); }),
             FUNCTION("GetGID", [](RoleSnapshot& self) { return self.gid; }),
             FUNCTION("GetUnitType", [](RoleSnapshot& self) { return self.unitType; }),
             FUNCTION("GetCampType", [](RoleSnapshot& self) { return self.campType; }),
             FUNCTION("GetAttrs", [](RoleSnapshot& self) { return self.attrs; }), OPERATION(TestUnitTypes),
             OPERATION(GetAttr), OPERATION(SetAttr), OPERATION(ModifyAttr), OPERATION(ModifyAttrs),
             FUNCTION("SetAttrs", [](RoleSnapshot& self, const std::optional<AttrTable>& attrs) {
               self.attrs = attrs.value_or(AttrTable());
             }))

}  // namespace Mordane
