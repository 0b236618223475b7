#include "mordane/fight/Vector3Extension.h"

#include <charconv>

#include "mordane/engine/Strings.h"
#include "mordane/engine/physics/Navigation.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/Places.h"
#include "mordane/math/FightPhysics2D.h"

namespace Mordane {

Vector3 Vector3Extension::GetHorizontalCenterPoint(const std::vector<Vector3>& points) {
  Vector3 sum{0, points.at(0).y, 0};
  for (const Vector3& point : points) sum += {point.x, 0, point.z};
  const auto count = static_cast<float>(points.size());
  return {sum.x / count, sum.y, sum.z / count};
}

Vector3 Vector3Extension::RotateDirection(float angle, const Vector3& direction) {
  return Quaternion::AngleAxis(angle, Up) * direction;
}

Vector3 Vector3Extension::GetNearestNavMeshPos(const Vector3& startPosition, const Vector3& endPosition,
                                               int navMeshLayer) {
  const Vector3 end = GetGroundPos(endPosition);
  return Navigation::Sample(end + Up, Distance(startPosition, end), navMeshLayer).value_or(startPosition);
}

Vector3 Vector3Extension::GetNearestNavMeshPos(const Vector3& worldPosition, int navMeshLayer) {
  return Navigation::Sample(worldPosition, 10, navMeshLayer).value_or(worldPosition);
}

static float DistanceSqr(const Vector3& a, const Vector3& b) { return SquaredLength(a - b); }

SCRIPT_CLASS(Vector3Extension, Operation("DistanceSqr", &DistanceSqr),
             Operation("HorizontalDistance", &FightMathUtils::Distance2D),
             Operation("HorizontalDistanceSqr", &FightMathUtils::SqrDistance2D),
             Operation("HorizontalCross", &FightMathUtils::Det2D), OPERATION(GetHorizontalCenterPoint),
             OPERATION(RotateDirection), Operation("IsPointInOBB", &FightPhysics2D::IsPointInOBB),
             Operation("GetNavMeshPos", &GetNavMeshPos),
             OVERLOAD(GetNearestNavMeshPos, Vector3(const Vector3&, const Vector3&, int)),
             OVERLOAD(GetNearestNavMeshPos, Vector3(const Vector3&, int)))

Color ColorExtension::TryParseHtmlString(std::string_view htmlString) {
  static constexpr std::pair<std::string_view, uint32_t> Names[] = {
      {"aqua", 0x00ffff},   {"black", 0x000000},     {"blue", 0x0000ff},    {"brown", 0xa52a2a},
      {"cyan", 0x00ffff},   {"darkblue", 0x0000a0},  {"fuchsia", 0xff00ff}, {"green", 0x008000},
      {"grey", 0x808080},   {"lightblue", 0xadd8e6}, {"lime", 0x00ff00},    {"magenta", 0xff00ff},
      {"maroon", 0x800000}, {"navy", 0x000080},      {"olive", 0x808000},   {"orange", 0xffa500},
      {"purple", 0x800080}, {"red", 0xff0000},       {"silver", 0xc0c0c0},  {"teal", 0x008080},
      {"white", 0xffffff},  {"yellow", 0xffff00},
  };
  uint32_t rgba = 0;
  if (htmlString.starts_with('#')) {
    std::string digits(htmlString.substr(1));
    if (digits.size() == 3 || digits.size() == 4) {  // each digit stands for two
      for (size_t i = 0; i < digits.size(); i += 2) digits.insert(i, 1, digits[i]);
    }
    if (digits.size() == 6) digits += "ff";
    const char* end = digits.data() + digits.size();
    if (digits.size() != 8 || std::from_chars(digits.data(), end, rgba, 16).ptr != end) return {0, 0, 0, 0};
  } else {
    const std::string name = ToLower(htmlString);
    const auto* found =
        std::find_if(std::begin(Names), std::end(Names), [&](const auto& n) { return n.first == name; });
    if (found == std::end(Names)) return {0, 0, 0, 0};
    rgba = found->second << 8 | 0xff;
  }
  const auto channel = [&](int shift) { return static_cast<float>(rgba >> shift & 0xff) / 255.0f; };
  return {channel(24), channel(16), channel(8), channel(0)};
}

SCRIPT_CLASS(ColorExtension, OPERATION(TryParseHtmlString))

}  // namespace Mordane
