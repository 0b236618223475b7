#include "mordane/fight/battle/AttrComponent.h"

#include <bit>

#include "mordane/characters/Character.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/battle/AttrGetManager.h"
#include "mordane/fight/battle/Battle.h"

namespace Mordane {

const AttrComponent& AttrComponent::None() {
  static const AttrComponent& none = *new AttrComponent(*new Character);  // never freed
  return none;
}

int AttrComponent::GetAttr(AttrType type) const { return AttrGetManager::GetAttr(attrs, type); }
bool AttrComponent::IsHPFull() const { return attrs[AttrType::HP] == GetAttr(AttrType::FinalMaxHP); }
bool AttrComponent::IsShieldFull() const { return attrs[AttrType::Shield] == GetAttr(AttrType::FinalMaxShield); }
bool AttrComponent::IsShieldExists() const { return attrs[AttrType::Shield] > 0; }
int AttrComponent::GetShieldRatio() const {
  const int maximum = GetAttr(AttrType::FinalMaxShield);
  return maximum <= 0 ? 0 : static_cast<int>(int64_t{attrs[AttrType::Shield]} * 10000 / maximum);
}

void AttrComponent::SetCampType(FightCampType type) {
  campType = type;
  if (character.IsInBattle()) Battle::GetInstance().UpdateEntry(character);
}

int AttrComponent::GetSpecialStateCount() const {
  return specialState <= 0 ? 0 : std::popcount(static_cast<uint64_t>(specialState));
}
void AttrComponent::EnableSpecialState(int64_t state, bool isEnable) {
  specialState = isEnable ? specialState | state : specialState & ~state;
}

int AttrComponent::Sum(AttrType type, int64_t delta) {
  int64_t sum = attrs[type];
  if (const auto beyond = excess.extract(type); beyond && Saturated(sum + beyond.mapped()) == sum)
    sum += beyond.mapped();
  sum += delta;
  if (sum != Saturated(sum)) excess[type] = sum - Saturated(sum);
  return Saturated(sum);
}

std::vector<int>& AttrComponent::BindSoldiers(int summonGID) {
  Battle::GetInstance().fightBattleComponent.summonBinders[summonGID].insert(character.CharacterID);
  return summonBindSoldiers[summonGID];
}

void AttrComponent::AddAttrChangedFunction(int attrType, std::function<void()> function) {
  attrChangedFunctions[static_cast<AttrType>(attrType)] = std::move(function);
}
void AttrComponent::OnAttrChanged(AttrType type) {
  if (attrChangedFunctions.empty()) return;
  const auto found = attrChangedFunctions.find(type);
  if (found == attrChangedFunctions.end()) return;
  const auto function = found->second;  // a copy: the function may replace itself
  Guard("The script's callback for an attribute", function);
}

// What the scripts see

SCRIPT_CLASS(AttrComponent, FIELD(id), FIELD(lastFreezeTime),
             FUNCTION("SetID", [](AttrComponent& self, int id) { self.id = id; }),
             FUNCTION("GetID", [](AttrComponent& self) { return self.id; }),
             // What it is to the rules of the fight.
             FUNCTION("SetUnitType", [](AttrComponent& self, FightUnitType type) { self.unitType = type; }),
             FUNCTION("GetUnitType", [](AttrComponent& self) { return self.unitType; }), OPERATION(TestUnitType),
             OPERATION(TestUnitTypes),
             // A camp tells friends from enemies. Without one, a fighter attacks everybody, whatever its CharacterCamp.
             OPERATION(SetCampType), OPERATION(GetCampType), OPERATION(GetAttr),
             FUNCTION("GetAttrs", [](AttrComponent& self) { return self.attrs; }), OPERATION(SetAttrs),
             OPERATION(GetHPRatio), OPERATION(GetHPLostRatio), OPERATION(IsHPFull), OPERATION(IsShieldFull),
             OPERATION(IsShieldExists), OPERATION(GetShieldRatio),
             // True from its death until a resurrection.
             FUNCTION("IsDead", [](AttrComponent& self) { return self.isDead; }),
             // True once its death is finished, at the end of the tick.
             FUNCTION("IsAfterDead", [](AttrComponent& self) { return self.isAfterDead; }),
             // The CharacterID of who killed it last, or 0.
             FUNCTION("GetLastKillerGID", [](AttrComponent& self) { return self.lastKillerGID; }),
             // Only sets what IsDead returns. See AttrManager::KillEntity.
             FUNCTION("SetDead", [](AttrComponent& self, bool isDead) { self.isDead = isDead; }),
             FUNCTION("SetAfterDead", [](AttrComponent& self, bool isAfterDead) { self.isAfterDead = isAfterDead; }),
             FUNCTION("SetLastKillerGID", [](AttrComponent& self, int gid) { self.lastKillerGID = gid; }),
             FUNCTION("GetLastFreezeTime", [](AttrComponent& self) { return self.lastFreezeTime; }),
             FUNCTION("SetLastFreezeTime", [](AttrComponent& self, int64_t time) { self.lastFreezeTime = time; }),
             FUNCTION("IsSpecialState",
                      [](AttrComponent& self, int64_t state) { return self.TestSpecialState(state); }),
             OPERATION(TestSpecialState),
             FUNCTION("IsNoSpecialState", [](AttrComponent& self) { return self.specialState == 0; }),
             OPERATION(GetSpecialStateCount), OPERATION(EnableSpecialState),
             // The followers that were combined into its summons: lists of CharacterIDs, by that of the summon.
             FUNCTION("GetAllSummonBindSoldiers", [](AttrComponent& self) { return self.summonBindSoldiers; }),
             // The followers inside one summon, or null.
             FUNCTION("GetSummonBindSoldiers",
                      [](AttrComponent& self, int summonGID) -> std::optional<std::vector<int>> {
                        const auto found = self.summonBindSoldiers.find(summonGID);
                        if (found == self.summonBindSoldiers.end()) return std::nullopt;
                        return found->second;
                      }),
             FUNCTION("SetSummonBindSoldiers",
                      [](AttrComponent& self, int summonGID, const std::vector<int>& soldiers) {
                        self.BindSoldiers(summonGID) = soldiers;
                      }),
             FUNCTION("ClearSummonBindSoldiers",
                      [](AttrComponent& self, int summonGID) { self.summonBindSoldiers.erase(summonGID); }),
             OPERATION(AddAttrChangedFunction), OPERATION(OnAttrChanged), OPERATION(Destroy))

}  // namespace Mordane
