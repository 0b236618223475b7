#pragma once
#include "mordane/fight/battle/AttrType.h"

namespace Mordane {

// Reads attributes: computes the Final ones from their parts and applies limits.
class AttrGetManager {
 public:
  static int GetAttr(const AttrTable& attrs, AttrType type);
  static bool IsLimited(AttrType type);  // whether reads are limited; the stored value is not
};

}  // namespace Mordane
