#pragma once
#include <array>
#include <vector>

#include "mordane/engine/Memory.h"
#include "mordane/foundation/Modules.h"
#include "mordane/math/Ratio.h"

namespace Mordane {

// Attributes of a fighter. Tables know them by number. Those that name an effect (NoMove, BulletBlock) are counters:
// the effect holds while the counter is above 0. HPRatio and the Final ones are computed on each read. Rows can't add
// to them, nor to HP and Shield, which have effects of their own. RushExtraCount, ChargeCDRatio and ObstacleDam do
// nothing unless the scripts read them.
DESCRIBE_ENUM(AttrType, int32_t, HP = 1, HPRatio = 2, MaxHP = 3, MaxHPRatio = 4, Atk = 5, AtkRatio = 6, Cri = 7,
              CriDam = 8, Hit = 9, Flee = 10, DamInc = 11, DamRes = 12, MoveSpeed = 13, MoveSpeedRatio = 14,
              DamExtra = 15, FinalMaxHP = 16, FinalAtk = 17, FinalHit = 18, FinalFlee = 19, FinalMoveSpeed = 20,
              MaxHPMultiRatio = 21, Invisible = 22, NoEnemyTarget = 23, NoEnemyDamage = 24, NoDebuff = 25, NoMove = 26,
              NoSkill = 27, NoCommonAttack = 28, NoSpecialAttack = 29, NoRushAttack = 30, NoRushSkill = 31,
              AttackAtk = 32, AttackAtkRatio = 33, SkillAtk = 34, SkillAtkRatio = 35, HPExtraValue = 36,
              CriToShieldRatio = 38, BulletBlock = 39, AttackDamRatio = 40, SkillDamRatio = 41, ObstacleDam = 42,
              BossDam = 43, HPExtraRatio = 44, TrapDamInc = 45, TrapDamRes = 46, NoDisplacement = 47, NoAI = 48,
              AISpecialState = 49, BackstabDamageRatio = 50, NoCollide = 51, NoTurn = 52, EntityOverlapBlock = 53,
              EntityBeatBackBlock = 54, EntityRushBlock = 55, HeroRushBlock = 56, Endure = 57, Stiff = 58, NoStiff = 59,
              ElementDamInc = 60, BackstabResRatio = 63, FrontDamRatio = 64, FrontResRatio = 65, TimeScaleRatio = 66,
              IceQuilbitRebound = 67, CriRes = 69, CriDamRes = 70, SkillEnergyExtraCostRatio = 71,
              SkillMaxEnergyRatio = 72, NoRepelled = 73, DamTimes = 74, HeroDamTimes = 75, OpenCri = 76,
              CommonAttackComboProtect = 80, CommonAttackCDRatio = 90, SpecialAttackCDRatio = 91, RushCDRatio = 92,
              RushExtraCount = 93, ChargeCDRatio = 94,
              // Shield and attack speed

              Shield = 100, MaxShield = 102, MaxShieldRatio = 103, FinalMaxShield = 104, ShieldExtraRatio = 105,
              ShieldRestoreValue = 106, ShieldRestoreExtraSpeedRatio = 107, ShieldStateRestoring = 108,
              ShieldDisabled = 109, ShieldRestoreDisabled = 110, MaxHPFixedValue = 120, ASPDRatioBase = 130,
              ASPDRatioCommonAttack = 131, ASPDRatioSpecialAttack = 132, FinalASPDRatioCommonAttack = 133,
              FinalASPDRatioSpecialAttack = 134, RuptureState = 141,
              // Shots

              BulletDestroyDamage = 200, BulletDestroyBulletCollide = 201, BulletReboundDamage = 210,
              BulletReboundBulletCollide = 211, BulletReboundEntityCollide = 212, BulletReflectEntityCollide = 220,
              // Heroes

              HeroBloodSuckBySkillCritExtraRatio = 700, HeroRushExtraDistanceScaleRatio = 701,
              HeroRushExtraTimeScaleRatio = 702, HeroSkillEnergyDamageAddValue = 703,
              HeroSkillEnergyBeDamagedAddValue = 704, HeroBloodSuckBySkillHitExtraRatio = 705,
              HeroSkillHitComboCount = 711, HeroLeopardArrowCount = 1001, HeroLeopardArrowMaxCount = 1002,
              HeroLeopardArrowDependCount = 1003, HeroLeopardArrowResetExtraSpeedRatio = 1004,
              HeroLeopardArrowMark = 1005, HeroDogAxeCount = 1051, HeroDogAxeMaxCount = 1052, HeroDogRage = 1053,
              HeroDogMaxRage = 1054, HeroRabbitSweetValue = 1101, HeroRabbitSweetMaxValue = 1102,
              HeroRabbitSaccharificationState = 1103, HeroRabbitSugarSprayExtraWidthRatio = 1104,
              HeroRabbitSugarSprayExtraHeightRatio = 1105, HeroRabbitSugarSprayExtraIntervalRatio = 1106,
              HeroWolfEnergy = 1150, HeroWolfMaxEnergy = 1151, HeroWolfDimensionSlashState = 1156,
              HeroCowArmorBreakState = 1200, HeroCowToughShellValue = 1201, HeroCowToughShellMaxValue = 1202,
              HeroCowToughShellExtraExchangeRatio = 1203, HeroCowToughShellDamageExtraFeedbackRatio = 1204,
              HeroCowBulletFlyShieldCount = 1205, HeroCowBulletFlyShieldMaxCount = 1206,
              HeroTigerParalysisStateCount = 1251, HeroTigerBeInjuredValue = 1253, HeroTigerBeInjuredMaxValue = 1254,
              // Blessings

              BlessFrozenEnemyDeadEffectExtraProb = 5051, BlessBurnEffectStackCount = 5101,
              BlessBurnEffectDamageValue = 5102, BlessAngryCritBallCount = 5201, BlessWindWindBallCount = 5250,
              BlessKnockbackSpecialExtraDamageRatio = 5301)

// The attributes of one fighter or cast, by type; one that was never set reads 0. They are one flat block: copies are
// cheap, and a type known at compile time costs nothing to find. Numbers outside AttrType share a few spare places, see
// Set.
class AttrTable {
 public:
  static constexpr size_t NumberCount = 5302;  // one more than the highest number of AttrType

  int operator[](AttrType type) const { return values[SlotOf(type)]; }
  // Throws when more numbers outside AttrType are in use than there are spare places.
  void Set(AttrType type, int value) {
    uint8_t slot = SlotOf(type);
    if (slot == 0 && value != 0) slot = TakeSpareSlot(type);
    if (slot != 0) values[slot] = value;
  }
  void Add(AttrType type, int delta) { Set(type, Saturated(int64_t{(*this)[type]} + delta)); }

  // Calls `use(type, value)` for each value that is not 0, always in the same order.
  template <class F>
  void ForEach(F&& use) const {
    for (uint8_t slot = 1; slot < Slots; ++slot)
      if (values[slot] != 0) use(TypeOfSlot(slot), values[slot]);
  }
  bool operator==(const AttrTable&) const = default;
  // Prefetches the part that a hit reads, which ends with the shield.
  void Prefetch() const { Engine::Prefetch(&values, (SlotOf(AttrType::Shield) + 1) * sizeof values[0]); }

 private:
  static constexpr uint8_t Slots = 160;  // slot 0 belongs to no type and stays 0

  // The slot of each number, read from the text of the enumeration.
  static constexpr auto KnownSlots = [] {
    std::array<uint8_t, NumberCount> known{};
    uint8_t slot = 0;
    for (const char* text = EnumeratorsOf(AttrType()); *text; ++text) {
      if (*text != '=') continue;
      size_t number = 0;
      for (text += 2; *text >= '0' && *text <= '9'; ++text) number = number * 10 + static_cast<size_t>(*text - '0');
      if (++slot == Slots) throw "AttrType has more attributes than there are slots";  // does not compile
      known[number] = slot;
      if (!*text) break;
    }
    return known;
  }();

  static uint8_t SlotOf(AttrType type) {
    const auto number = static_cast<uint32_t>(type);
    const uint8_t slot = number < KnownSlots.size() ? KnownSlots[number] : 0;
    return slot != 0 ? slot : FindSpareSlot(type);
  }
  static uint8_t FindSpareSlot(AttrType type);  // 0 when it has none
  static uint8_t TakeSpareSlot(AttrType type);
  static AttrType TypeOfSlot(uint8_t slot);

  std::array<int32_t, Slots> values{};
};

// For attributes as rows list them: type, value, type, value, ... Calls `use(type, value)` with `count` times each
// value.
template <class F>
void ForEachAttr(const List<int>& pairs, int count, F&& use) {
  for (size_t i = 1; i < pairs.size(); i += 2)
    use(static_cast<AttrType>(pairs[i - 1]), Saturated(int64_t{pairs[i]} * count));
}

// Changes of attributes, in the order in which the types were first named. Can also be made from such a list.
struct AttrDeltas : std::vector<std::pair<AttrType, int>> {
  using vector::vector;
  AttrDeltas(const List<int>& pairs, int count = 1) {
    ForEachAttr(pairs, count, [this](AttrType type, int value) { emplace_back(type, value); });
  }
  void Add(AttrType type, int delta);  // a sum that is too large for one entry takes two
};

}  // namespace Mordane

// Scripts see a plain table from number to value.
template <>
struct Mordane::Engine::ValueOf<Mordane::AttrTable> {
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::Table; }
  static void Read(Input& from, Mordane::AttrTable& table);
  static void Write(Output& to, const Mordane::AttrTable& table);
  static std::string Name() { return "{[AttrType]: integer}"; }
};
