#include "mordane/sdk/cloud/DovraQuery.h"

namespace Mordane {

void DovraCompositionalCondition::AddEquality(const std::string& key, DovraValue value) {
  std::erase_if(conditions, [&](const auto& earlier) {
    const DovraMap& comparison = earlier.second.Entries();
    return earlier.first == key && (comparison.empty() || !comparison.front().first.starts_with('$'));
  });
  conditions.emplace_back(key, std::move(value));
}

DovraValue DovraCompositionalCondition::Encode() const {
  if (conditions.empty()) return {};
  if (conditions.size() == 1) return conditions;
  DovraList all;
  for (const auto& condition : conditions) all.push_back(DovraMap{condition});
  return DovraMap{{"$and", std::move(all)}};
}

DovraMap DovraCompositionalCondition::GetParameters() const {
  DovraMap parameters = {{"skip", skip}, {"limit", limit}};
  if (!conditions.empty()) parameters.Set("where", Encode());
  if (!order.empty()) parameters.Set("order", Join(order));
  if (!includes.empty()) parameters.Set("include", Join(includes));
  if (!keys.empty()) parameters.Set("keys", Join(keys));
  if (includeACL) parameters.Set("returnACL", true);
  return parameters;
}

}  // namespace Mordane
