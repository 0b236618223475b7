/*
 * Offers the row records to the scripts, with the method that makes their SkillConditionConf
 * elements.
 */
#include "mordane/foundation/ConfigTables.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

SCRIPT_CLASS(RowWithSkills, OPERATION(CreateSkillConditionConf))

TypeList ConfigTypes() {
  // SkillConditionConf is no table row but an element of lists in hero and character rows.
  return Types<table_heroData, table_moveData, table_quilbitData, table_globalData, table_towerData,
               table_towerlevelData, table_characterData, table_fashionData, table_characterpartData, table_weaponData,
               table_battleattributeData, table_monsterData, table_behitData, table_performanceData,
               SkillConditionConf>();
}

}  // namespace Mordane
