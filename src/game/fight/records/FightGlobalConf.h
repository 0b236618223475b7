#pragma once
#include "Mordane.h"

namespace Mordane {

// The one row of table_fightglobal.
struct FightGlobalConf : Counted {
  // [group of the new buff - 1][group of a running one - 1]: a BuffGroupRelationType
  List<List<int>> buffGroupRelations;
};
DESCRIBE(FightGlobalConf, buffGroupRelations)

class FightGlobalConfManager {
 public:
  static const FightGlobalConf& GetGlobalConf();  // asked of the scripts once
  // How a new buff of this group stands to running ones, by their groups; none for group 0 or a short matrix.
  static const List<int>* GetBuffGroupRelation(int groupID);
};

}  // namespace Mordane
