#include "mordane/fight/battle/AttrType.h"

namespace Mordane {

namespace {

// The type of each slot. A number outside AttrType is added at the end when it is first set, and then has this slot in
// all tables.
std::vector<AttrType>& TypesBySlot() {
  static std::vector<AttrType> types = [] {
    std::vector<AttrType> known{AttrType()};
    for (const Enumerator& enumerator : TypeOf<AttrType>().enumerators)
      known.push_back(static_cast<AttrType>(enumerator.value));
    return known;
  }();
  return types;
}

}  // namespace

uint8_t AttrTable::FindSpareSlot(AttrType type) {
  const auto& types = TypesBySlot();
  const auto found = std::find(types.begin() + 1, types.end(), type);
  return found == types.end() ? 0 : static_cast<uint8_t>(found - types.begin());
}

uint8_t AttrTable::TakeSpareSlot(AttrType type) {
  auto& types = TypesBySlot();
  if (types.size() == Slots)
    throw std::length_error(fmt::format("no room for attribute {}: too many numbers outside AttrType", int(type)));
  types.push_back(type);
  return static_cast<uint8_t>(types.size() - 1);
}

AttrType AttrTable::TypeOfSlot(uint8_t slot) {
  constexpr std::string_view all = EnumeratorsOf(AttrType());
  static_assert(
      std::ranges::count(all, '=') == std::ranges::count_if(KnownSlots, [](uint8_t known) { return known != 0; }),
      "two attributes have the same number");
  return TypesBySlot()[slot];
}

void AttrDeltas::Add(AttrType type, int delta) {
  const auto found = std::find_if(rbegin(), rend(), [&](const auto& entry) { return entry.first == type; });
  if (found != rend() && std::in_range<int>(int64_t{found->second} + delta))
    found->second += delta;
  else
    emplace_back(type, delta);
}

}  // namespace Mordane

using Mordane::AttrTable;
using Mordane::AttrType;

void Mordane::Engine::ValueOf<AttrTable>::Read(Input& from, AttrTable& table) {
  std::map<AttrType, int> values;
  ValueOf<std::map<AttrType, int>>::Read(from, values);
  table = {};
  for (const auto& [type, value] : values) table.Set(type, value);
}

void Mordane::Engine::ValueOf<AttrTable>::Write(Output& to, const AttrTable& table) {
  std::map<AttrType, int> values;
  table.ForEach([&](AttrType type, int value) { values[type] = value; });
  ValueOf<std::map<AttrType, int>>::Write(to, values);
}
