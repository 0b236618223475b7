#include "mordane/fight/battle/AttrGetManager.h"

#include "mordane/math/Ratio.h"

namespace Mordane {

// Limits apply when a value is read; the table keeps what was written.
struct Limits {
  int lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
  bool operator==(const Limits&) const = default;
};
static constexpr Limits LimitsOf(AttrType type) {
  switch (type) {
    case AttrType::MoveSpeedRatio: return {.lowest = -7000};
    case AttrType::CommonAttackCDRatio:
    case AttrType::SpecialAttackCDRatio:
    case AttrType::RushCDRatio: return {.lowest = -10000};
    case AttrType::ASPDRatioBase:
    case AttrType::ASPDRatioCommonAttack:
    case AttrType::ASPDRatioSpecialAttack: return {.lowest = -7000, .highest = 30000};
    default: return {};
  }
}
bool AttrGetManager::IsLimited(AttrType type) { return LimitsOf(type) != Limits(); }

int AttrGetManager::GetAttr(const AttrTable& attrs, AttrType type) {
  const auto get = [&](AttrType part) { return GetAttr(attrs, part); };
  switch (type) {
    case AttrType::HPRatio: {
      const int maximum = get(AttrType::FinalMaxHP);
      return maximum <= 0
                 ? 0
                 : static_cast<int>(std::clamp<int64_t>(int64_t{attrs[AttrType::HP]} * 10000 / maximum, 0, 10000));
    }
    case AttrType::FinalMaxHP:
      if (const int fixed = get(AttrType::MaxHPFixedValue); fixed > 0) return fixed;
      return std::max(
          1, RaisedBy(RaisedBy(get(AttrType::MaxHP), get(AttrType::MaxHPRatio)), get(AttrType::MaxHPMultiRatio)));
    case AttrType::FinalAtk: return RaisedBy(get(AttrType::Atk), get(AttrType::AtkRatio));
    case AttrType::FinalHit: return get(AttrType::Hit);
    case AttrType::FinalFlee: return get(AttrType::Flee);
    case AttrType::FinalMoveSpeed:
      return std::max(0, RaisedBy(get(AttrType::MoveSpeed), get(AttrType::MoveSpeedRatio)));
    case AttrType::FinalMaxShield:
      if (get(AttrType::ShieldDisabled) > 0) return 0;
      return std::max(0, RaisedBy(get(AttrType::MaxShield), get(AttrType::MaxShieldRatio)));
    case AttrType::FinalASPDRatioCommonAttack:
      return std::max(1, 10000 + get(AttrType::ASPDRatioBase) + get(AttrType::ASPDRatioCommonAttack));
    case AttrType::FinalASPDRatioSpecialAttack:
      return std::max(1, 10000 + get(AttrType::ASPDRatioBase) + get(AttrType::ASPDRatioSpecialAttack));
    default: {
      const Limits limits = LimitsOf(type);
      return std::clamp(attrs[type], limits.lowest, limits.highest);
    }
  }
}

}  // namespace Mordane
