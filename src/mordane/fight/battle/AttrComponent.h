#pragma once
#include <map>
#include <vector>

#include "mordane/characters/CharacterComponent.h"
#include "mordane/engine/BlockAllocated.h"
#include "mordane/fight/battle/AttrType.h"
#include "mordane/fight/battle/FightEventTable.h"

namespace Mordane {

struct FrozenAttrs;

// The attributes of a fighter, and who it is in the fight. It only stores and reads; changes that should have
// consequences, such as death, go through AttrManager.
class AttrComponent final : public CharacterComponent, public BlockAllocated<AttrComponent> {
  // What every hit reads stands together, in front of the large tables.
  std::map<AttrType, std::function<void()>> attrChangedFunctions;
  FightCampType campType{};

 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Attr);
  explicit AttrComponent(Fighter& owner) : CharacterComponent(ComponentType, owner) {}
  static const AttrComponent& None();  // what a fighter without attributes has: all are 0

  int id = 0;                   // row of table_battleattribute; 0 means no hit reactions
  FightUnitType unitType{};     // exactly one bit
  bool isDead = false;          // from the death check until a resurrection
  bool isAfterDead = false;     // the after-death work of this death has run
  bool isLosingLastHP = false;  // HP has just fallen to 0 and the death check is still to come
  Ref<FrozenAttrs> lastFrozen;  // reused by the next snapshot if the attributes are still the same
  AttrTable attrs;
  FightEventTable events;
  int64_t specialState = 0;    // EntitySpecialState bits
  int64_t lastFreezeTime = 0;  // Battle::GetTime when it was last frozen in spite of Endure
  int lastKillerGID = 0;
  std::map<int, std::vector<int>> summonBindSoldiers;  // by summon: the followers that were combined into it

  std::vector<int>& BindSoldiers(int summonGID);  // that list, to add to; its followers come out when the summon ends
  int GetAttr(AttrType type) const;               // as the rules read it: with derived values and limits
  int GetHPRatio() const { return GetAttr(AttrType::HPRatio); }             // 10000 means full HP
  int GetHPLostRatio() const { return std::max(0, 10000 - GetHPRatio()); }  // 10000 means no HP
  bool IsHPFull() const;
  bool IsShieldFull() const;
  bool IsShieldExists() const;
  int GetShieldRatio() const;                                                     // 10000 means full; may be more
  void SetAttrs(const AttrTable& newAttrs) { attrs = newAttrs, excess.clear(); }  // replaces all, without events
  // Returns the value to store after a change. The sum saturates, and the excess is remembered: once all changes are
  // taken back, the value is what it was before.
  int Sum(AttrType type, int64_t delta);

  // Call it for a fighter who is about to be hit.
  void Prefetch() const {
    attrs.Prefetch();
    events.Prefetch();
  }

  FightCampType GetCampType() const { return campType; }
  void SetCampType(FightCampType type);
  bool TestUnitType(FightUnitType type) const { return unitType == type; }
  bool TestUnitTypes(int64_t mask) const { return Has(unitType, mask); }            // whether its type is in the mask
  bool TestSpecialState(int64_t mask) const { return (specialState & mask) != 0; }  // any state of the mask
  int GetSpecialStateCount() const;                                                 // number of states that it is in
  void EnableSpecialState(int64_t state, bool isEnable);  // without events; see AttrManager::EnableSpecialState

  // Sets the function that is called when this attribute has changed; each attribute has only one. It reads the new
  // value itself, with GetAttr.
  void AddAttrChangedFunction(int attrType, std::function<void()> function);
  void OnAttrChanged(AttrType type);  // calls that function

  void Destroy() override { attrChangedFunctions.clear(); }

 private:
  std::map<AttrType, int64_t> excess;
};
DESCRIBE_CLASS(AttrComponent)

}  // namespace Mordane
