#include "shared/RandomRecords.h"

#include "mordane/fight/records/BulletFly.h"
#include "mordane/fight/records/MDynamicBuff.h"
#include "mordane/fight/records/SkillResult.h"
#include "mordane/resources/CurveManager.h"

namespace Mordane {

// The columns that tell the kind of a record. Its class sets them, so they get no random values.
constexpr const char* KindColumns[] = {"resultType", "triggerType", "effectType", "flyType", "rangeType", "filterType"};

TypeList AllKinds() {
  TypeList all;
  for (const TypeList& family :
       {SkillResults::Confs(), BuffResults::Confs(), BuffTriggers::Confs(), MDynamicBuffResults::Confs(),
        MDynamicBuffTriggers::Confs(), BulletFlies::Confs(), FightEffects::Confs()})
    all.insert(all.end(), family.begin(), family.end());
  // The kinds that tests have added have negative numbers.
  std::erase_if(all, [](const TypeInfo* type) {
    const Ref<Counted> record = MakeObject(*type);
    return std::ranges::any_of(KindColumns, [&](const char* column) {
      const FieldInfo* field = type->FindField(column);
      return field && *reinterpret_cast<const int*>(reinterpret_cast<const char*>(record.Get()) + field->offset) < 0;
    });
  });
  std::ranges::sort(all, {}, &TypeInfo::name);
  return all;
}

static bool Has(const std::string& name, std::initializer_list<const char*> words) {
  return std::ranges::any_of(words, [&](const char* word) { return name.find(word) != name.npos; });
}

RandomRecords::RandomRecords(int seed, int itsFirstID, std::string itsWord)
    : random(seed), firstID(itsFirstID), word(std::move(itsWord)) {}

Ref<Counted> RandomRecords::Make(const TypeInfo& type) {
  const Ref<Counted> record = MakeObject(type);
  ++depth;
  for (const TypeInfo* part = &type; part; part = part->base)
    for (const FieldInfo& field : part->members.fields)
      if (std::ranges::count(KindColumns, std::string_view(field.name)) == 0)
        Fill(field, reinterpret_cast<char*>(record.Get()) + field.offset);
  --depth;
  return record;
}

Ref<Counted> RandomRecords::MakeAny(const TypeInfo& base) {
  static const TypeList known = [] {
    TypeList types = AllKinds();
    for (const TypeInfo* shape :
         Types<FightTargetRangeParamSingle, FightTargetRangeParamCircle, FightTargetRangeParamSector,
               FightTargetRangeParamRectangle, FightTargetRangeParamAnnulus, FightTargetRangeParamGlobal,
               FightTargetFilterParamDistanceShortest>())
      types.push_back(shape);
    return types;
  }();
  TypeList all, preferred;
  for (const TypeInfo* type : known) {
    if (!type->IsA(base)) continue;
    all.push_back(type);
    const bool isCommon = type->name.ends_with("TriggerConfAdd") || type->name.ends_with("TriggerConfTime") ||
                          type->name.ends_with("DamageCommon");
    if (isCommon || Has(type->name, {word.c_str()})) preferred.push_back(type);
  }
  return Make(all.empty() ? base : *OneOf(!preferred.empty() && Chance(70) ? preferred : all));
}

// What the numbers of a column refer to; null for other columns.
template <class T>
constexpr const char* TableOf = nullptr;
template <const char* Table>
constexpr const char* TableOf<IDOf<Table>> = Table;
template <const char* Table, size_t Step>
constexpr const char* TableOf<IDsOf<Table, Step>> = Table;

int RandomRecords::WholeFor(const std::string& name, const char* table) {
  if (Chance(4)) return OneOf<int>({0, -1, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()});
  if (table == Timelines || table == HitTimelines || table == Curves) return random.Range(1, 4);
  if (table) return firstID + random.Range(0, RowCount);
  if (Has(name, {"bless", "group"})) return 0;
  if (Has(name, {"probability"})) return Chance(80) ? 10000 : 5000;
  if (Has(name, {"targettype"})) return Chance(80) ? static_cast<int>(FightTargetType::Enemy) : random.Range(0, 8);
  if (Has(name, {"type", "level"})) return random.Range(1, 4);
  if (Has(name, {"ratio"})) return random.Range(-2000, 10000);
  if (Has(name, {"time", "interval"})) return random.Range(1, 12) * 50;
  return Has(name, {"count", "num"}) ? random.Range(1, 4) : random.Range(1, 60);
}

float RandomRecords::FloatFor(const std::string& name) {
  if (Chance(4)) return OneOf<float>({0, -1, 1e30f});
  return Has(name, {"angle"})   ? random.Range(0.0f, 180.0f)
         : Has(name, {"speed"}) ? random.Range(2.0f, 20.0f)
                                : random.Range(0.3f, 4.0f);
}

template <class T>
T RandomRecords::ValueFor(const std::string& name, const char* table) {
  if constexpr (std::is_same_v<T, int> || (std::is_class_v<T> && std::is_convertible_v<T, int>)) {
    return T{WholeFor(name, table)};
  } else if constexpr (std::is_same_v<T, int64_t>) {
    return Has(name, {"soldier"}) || Chance(20) ? -1 : 0;  // only masks have this type
  } else if constexpr (std::is_enum_v<T>) {
    return static_cast<T>(random.Range(0, 4));
  } else if constexpr (std::is_same_v<T, float>) {
    return FloatFor(name);
  } else if constexpr (std::is_same_v<T, std::string>) {
    return {};
  } else if constexpr (std::is_same_v<T, Vector3>) {
    return {random.Range(-1.0f, 1.0f), 0, random.Range(-1.0f, 1.0f)};
  } else if constexpr (requires(T list) { list.IsAbsent(); }) {
    T list;
    if constexpr (std::is_same_v<T, AttrPairs>) {
      const AttrType type = OneOf<AttrType>({AttrType::Atk, AttrType::MaxHP, AttrType::MaxShield, AttrType::Cri,
                                             AttrType::MoveSpeedRatio, AttrType::Endure, AttrType::NoSkill});
      return {static_cast<int>(type), WholeFor(name)};
    }
    for (int count = depth > 3 || Has(name, {"skilltypes", "groupids"}) || Chance(5) ? 0 : random.Range(1, 3);
         count > 0; --count)
      list.push_back(ValueFor<typename T::value_type>(name, table));
    return list;
  } else {
    using Record = std::remove_pointer_t<decltype(T().Get())>;
    return Chance(3) ? nullptr : static_cast<Record*>(MakeAny(TypeOf<Record>()).Get());
  }
}

template <class T>
bool RandomRecords::FillAs(const FieldInfo& field, void* place) {
  std::string name = field.name;
  for (char& letter : name) letter = static_cast<char>(std::tolower(letter));
  const auto fillAs = [&]<class As>(As*) {
    if (field.type == &ValueTypeOf<As>) *static_cast<As*>(place) = ValueFor<As>(name, TableOf<As>);
    return field.type == &ValueTypeOf<As>;
  };
  return fillAs(static_cast<T*>(nullptr)) || fillAs(static_cast<List<T>*>(nullptr)) ||
         fillAs(static_cast<List<List<T>>*>(nullptr));
}

void RandomRecords::Fill(const FieldInfo& field, void* place) {
  const auto fillAsOneOf = [&]<class... T>(std::tuple<T...>*) { return (FillAs<T>(field, place) || ...); };
  using Known =
      std::tuple<SkillID, SkillIDs, BuffID, BuffIDs, BuffLevels, BulletID, BulletIDs, TimelineID, HitTimelineID,
                 CurveID, AttrPairs, int, int64_t, EquipmentAffixType, float, std::string, Vector3,
                 Ref<FightEffectConf>, Ref<BuffTriggerConf>, Ref<MDynamicBuffTriggerConf>, Ref<FightTargetRangeConf>,
                 Ref<FightTargetRangeParam>, Ref<FightTargetFilterConf>, Ref<FightTargetFilterParam>,
                 Ref<FightTransformCorrectConf>, Ref<DamageConf>, Ref<DamageExpressionConf>, Ref<FightCurveInfo>,
                 Ref<FightSkillConf>, Ref<FightBuffConf>, Ref<FightBulletConf>>;
  if (field.type == &ValueTypeOf<bool>)
    *static_cast<bool*>(place) = Chance(50);
  else if (!fillAsOneOf(static_cast<Known*>(nullptr)))
    throw std::logic_error(fmt::format("RandomRecords does not know the type of the column {}", field.name));
}

}  // namespace Mordane
