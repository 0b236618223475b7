#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// The row 0 of table_fightglobal, its only one.
struct FightGlobalConf : Counted {
  // What a new buff does to a running one, as a BuffGroupRelationType: buffGroupRelations[group of the new buff][group
  // of the running one].
  List<List<int>> buffGroupRelations;
};
DESCRIBE(FightGlobalConf, buffGroupRelations)

class FightGlobalConfManager {
 public:
  static const FightGlobalConf& GetGlobalConf();  // read from the scripts once
  // What a new buff of this group does to running ones, by their groups. Null for group 0 and for groups that the
  // matrix lacks.
  static const List<int>* GetBuffGroupRelation(int groupID);
};

}  // namespace Mordane
