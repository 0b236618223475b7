#include "fight/AttrComponent.h"

#include <bit>

#include "engine/Log.h"
#include "engine/ScriptClass.h"
#include "fight/AttrManager.h"
#include "fight/Ratio.h"
#include "fight/RoleSnapshot.h"

namespace Mordane {

int AttrComponent::GetAttr(AttrType type) const { return AttrGetManager::GetAttr(attrs, type); }
bool AttrComponent::IsHPFull() const { return attrs[AttrType::HP] == GetAttr(AttrType::FinalMaxHP); }
bool AttrComponent::IsShieldFull() const { return attrs[AttrType::Shield] == GetAttr(AttrType::FinalMaxShield); }
bool AttrComponent::IsShieldExists() const { return attrs[AttrType::Shield] > 0; }
int AttrComponent::GetShieldRatio() const {
  const int maximum = GetAttr(AttrType::FinalMaxShield);
  return maximum <= 0 ? 0 : static_cast<int>(int64_t{attrs[AttrType::Shield]} * 10000 / maximum);
}

int AttrComponent::GetSpecialStateCount() const {
  return specialState <= 0 ? 0 : std::popcount(static_cast<uint64_t>(specialState));
}
void AttrComponent::EnableSpecialState(int64_t state, bool isEnable) {
  specialState = isEnable ? specialState | state : specialState & ~state;
}

void AttrComponent::AddAttrChangedFunction(int attrType, std::function<void()> function) {
  attrChangedFunctions[static_cast<AttrType>(attrType)] = std::move(function);
}
void AttrComponent::OnAttrChanged(AttrType type) {
  if (attrChangedFunctions.empty()) return;
  const auto found = attrChangedFunctions.find(type);
  if (found == attrChangedFunctions.end()) return;
  const auto function = found->second;  // a copy: it may set another one
  Guard("A script told of an attribute", function);
}

RoleSnapshot::RoleSnapshot(const Character& entity) : gid(entity.CharacterID) {
  if (!entity.attrComponent) return;
  unitType = entity.attrComponent->unitType;
  campType = entity.attrComponent->campType;
  attrs = entity.attrComponent->attrs;
}
int RoleSnapshot::GetAttr(AttrType type) const { return AttrGetManager::GetAttr(attrs, type); }
void RoleSnapshot::ModifyAttr(AttrType type, int value) { attrs.Add(type, value); }
void RoleSnapshot::ModifyAttrs(const List<int>& pairs, int count) { AttrManager::ModifyAttrs(attrs, pairs, count); }

// What the scripts see

static int Attribute(const AttrComponent& self, AttrType type) { return self.GetAttr(type); }

SCRIPT_CLASS(AttrComponent, FIELD(id), FIELD(lastFreezeTime),
             FUNCTION("SetID", [](AttrComponent& self, int id) { self.id = id; }),
             FUNCTION("GetID", [](AttrComponent& self) { return self.id; }),
             FUNCTION("SetUnitType", [](AttrComponent& self, FightUnitType type) { self.unitType = type; }),
             FUNCTION("GetUnitType", [](AttrComponent& self) { return self.unitType; }), OPERATION(TestUnitType),
             OPERATION(TestUnitTypes),
             FUNCTION("SetCampType", [](AttrComponent& self, FightCampType type) { self.campType = type; }),
             FUNCTION("GetCampType", [](AttrComponent& self) { return self.campType; }),
             FUNCTION("GetAttr", [](AttrComponent& self, AttrType type) { return Attribute(self, type); }),
             FUNCTION("GetAttrs", [](AttrComponent& self) { return self.attrs; }), OPERATION(SetAttrs),
             OPERATION(GetHPRatio), OPERATION(GetHPLostRatio), OPERATION(IsHPFull), OPERATION(IsShieldFull),
             OPERATION(IsShieldExists), OPERATION(GetShieldRatio),
             FUNCTION("IsDead", [](AttrComponent& self) { return self.isDead; }),
             FUNCTION("IsAfterDead", [](AttrComponent& self) { return self.isAfterDead; }),
             FUNCTION("GetLastKillerGID", [](AttrComponent& self) { return self.lastKillerGID; }),
             FUNCTION("IsSpecialState",
                      [](AttrComponent& self, int64_t state) { return self.TestSpecialState(state); }),
             OPERATION(TestSpecialState),
             FUNCTION("IsNoSpecialState", [](AttrComponent& self) { return self.specialState == 0; }),
             OPERATION(GetSpecialStateCount), OPERATION(EnableSpecialState),
             FUNCTION("GetSummonBindSoldiers",
                      [](AttrComponent& self, int summonGID) -> std::optional<std::vector<int>> {
                        const auto found = self.summonBindSoldiers.find(summonGID);
                        if (found == self.summonBindSoldiers.end()) return std::nullopt;
                        return found->second;
                      }),
             FUNCTION("SetSummonBindSoldiers",
                      [](AttrComponent& self, int summonGID, const std::vector<int>& soldiers) {
                        self.summonBindSoldiers[summonGID] = soldiers;
                      }),
             FUNCTION("ClearSummonBindSoldiers",
                      [](AttrComponent& self, int summonGID) { self.summonBindSoldiers.erase(summonGID); }),
             OPERATION(AddAttrChangedFunction))

SCRIPT_CLASS(RoleSnapshot, FUNCTION("New", [] { return New<RoleSnapshot>(); }),
             FUNCTION("New", [](const Character& entity) { return New<RoleSnapshot>(entity); }),
             FUNCTION("CreateFromSnapshot", [](const RoleSnapshot& snapshot) { return New<RoleSnapshot>(snapshot); }),
             FUNCTION("GetGID", [](RoleSnapshot& self) { return self.gid; }),
             FUNCTION("GetUnitType", [](RoleSnapshot& self) { return self.unitType; }),
             FUNCTION("GetCampType", [](RoleSnapshot& self) { return self.campType; }),
             FUNCTION("GetAttrs", [](RoleSnapshot& self) { return self.attrs; }), OPERATION(TestUnitTypes),
             OPERATION(GetAttr), OPERATION(SetAttr), OPERATION(ModifyAttr), OPERATION(ModifyAttrs),
             FUNCTION("SetAttrs", [](RoleSnapshot& self, const AttrTable& attrs) { self.attrs = attrs; }))

// Scripts may name a character without attributes; the fight never does.
template <auto F, class Signature = decltype(F)>
struct OnFighter;
template <auto F, class R, class... P>
struct OnFighter<F, R (*)(Character&, P...)> {
  static R Call(Character& entity, P... parameters) {
    if (!entity.attrComponent) throw ValueError(fmt::format("character {} has no attributes", entity.CharacterID));
    return F(entity, std::forward<P>(parameters)...);
  }
};
#define ON_FIGHTER(name) OnInstance(Operation<&OnFighter<&Self::name>::Call>::Info(#name))

// Takes a list of types and values, or a table from type to value. Only a list has a second place: nothing stores
// HPRatio.
static void ModifyAttrs(Character& entity, const std::map<int, int>& attrs, int count) {
  if (!attrs.contains(static_cast<int>(AttrType::HPRatio))) {
    for (const auto& [type, value] : attrs)
      AttrManager::ModifyAttr(entity, static_cast<AttrType>(type), Saturated(int64_t{value} * count));
    return;
  }
  List<int> pairs;
  for (const auto& [place, value] : attrs) pairs.push_back(value);
  AttrManager::ModifyAttrs(entity, pairs, count);
}

SCRIPT_CLASS(AttrManager, READ_ONLY(Instance), SHARED_FORM(GetAttr, int(const AttrTable&, AttrType)),
             ON_FIGHTER(SetAttr), ON_FIGHTER(ModifyAttr),
             OnInstance(Operation<&OnFighter<&ModifyAttrs>::Call>::Info("ModifyAttrs")), ON_FIGHTER(SetHP),
             ON_FIGHTER(AddHP), ON_FIGHTER(CostHP), ON_FIGHTER(CheckDead), ON_FIGHTER(CheckAfterDead),
             ON_FIGHTER(SetShield), ON_FIGHTER(AddShield), ON_FIGHTER(CostShield), ON_FIGHTER(KillEntity),
             ON_FIGHTER(ResurrectEntity), ON_FIGHTER(RevertEntity), SHARED(IsDead), SHARED(Clear),
             SHARED(CheckRevertSoldiers), ON_FIGHTER(EnableSpecialState), SHARED(GetCharacterAttrs),
             SHARED(GetCharacterDiffAttr), SHARED(GetInitMoveSpeed), SHARED(IsMovingState), OPERATION(CalcAttrValue),
             OPERATION(TestSpecialState))

}  // namespace Mordane
