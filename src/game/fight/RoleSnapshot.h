#pragma once
#include "fight/AttrType.h"
#include "fight/FightTypes.h"

namespace Mordane {

class Character;

// A fighter as a caster, frozen at the moment of its cast: hits land with the attributes it had then. It is held by
// value; whoever outlives the moment keeps a copy of its own.
class RoleSnapshot : public Counted {
 public:
  RoleSnapshot() = default;
  explicit RoleSnapshot(const Character& entity);

  int gid = 0;  // the caster's character id
  FightUnitType unitType{};
  FightCampType campType{};
  AttrTable attrs;

  int GetAttr(AttrType type) const;  // derived and limited
  bool TestUnitTypes(int64_t mask) const { return Has(unitType, mask); }
  void SetAttr(AttrType type, int value) { attrs.Set(type, value); }
  void ModifyAttr(AttrType type, int value);
  void ModifyAttrs(const List<int>& pairs, int count);  // type, value, type, value, ...; `count` times each
};
DESCRIBE_CLASS(RoleSnapshot)

}  // namespace Mordane
