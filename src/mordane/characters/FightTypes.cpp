#include "mordane/characters/FightTypes.h"

namespace Mordane {

namespace {

// The scripts know some enumerations by a second name, without the last few values.
template <class T>
const TypeInfo* SecondName(const char* name, size_t without) {
  static TypeInfo type(name, ScriptModule(nullptr), "");
  if (type.enumerators.empty()) {
    const auto& all = TypeOf<T>().enumerators;
    type.enumerators.assign(all.begin(), all.end() - static_cast<ptrdiff_t>(without));
  }
  return &type;
}

}  // namespace

TypeList FightEnums() {
  TypeList enums =
      Types<FightCampType, CharacterType, EntitySpecialState, QuilbitSpecialState, CharacterComponentType,
            CharacterStateType, SoldierTiredState, DamageType, DamageResultType, DamageSourceType, HitBeforeState,
            ShapeType2D, FightTargetType, FightTargetRangeType, FightTargetFilterType, FightPositionType,
            FightForwardType, DistanceSelectType, SkillType, SkillRangeType, SkillCastState, SkillTimelineEventType,
            EquipmentAffixType, BuffReplaceType, BuffGroupRelationType>();
  enums.push_back(SecondName<FightCampType>("CharacterCampType", 0));
  enums.push_back(SecondName<CharacterType>("FightUnitType", 3));  // no Other, no combinations
  return enums;
}

}  // namespace Mordane
