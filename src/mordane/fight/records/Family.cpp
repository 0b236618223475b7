#include "mordane/fight/records/Family.h"

namespace Mordane {

void AddRows(const Rows& rows) {
  for (const Row row : rows) row();
}

bool IsOfKind(const Counted& conf, const TypeInfo& wanted) {
  const TypeInfo* type = conf.GetType();
  if (type && type->IsA(wanted)) return true;
  LogError("expected " + wanted.name + ", not " + (type ? type->name : ""));
  return false;
}

}  // namespace Mordane
