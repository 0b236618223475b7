#pragma once
#include <fmt/format.h>

#include "mordane/engine/TypeInfo.h"

namespace Mordane::Engine {

// Lists everything that can be written to a record, for errors about a misspelled field.
inline std::string ListFields(const TypeInfo& type) {
  std::vector<std::string_view> names;
  for (const TypeInfo* part = &type; part; part = part->base) {
    for (const FieldInfo& field : part->members.fields) names.push_back(field.name);
    for (const PropertyInfo& property : part->members.properties)
      if (property.CanBeSet() && !property.isStatic) names.push_back(property.name);
  }
  return fmt::format("{}", fmt::join(names, ", "));
}

}  // namespace Mordane::Engine
