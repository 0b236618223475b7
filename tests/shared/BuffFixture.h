#pragma once
#include "mordane/engine/files/Json.h"
#include "mordane/fight/records/BuffData.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/resources/CurveManager.h"
#include "shared/KitFixture.h"

namespace Mordane {

// A hero that puts buffs on others or on itself. The buffs point along +z. Curve 1 rises by 1 a second, curve 5 by 5.
class BuffFixture : public KitFixture {
 protected:
  void SetUp() override {
    KitFixture::SetUp();
    CurveManager::Initialize(*FromJson<Ref<CommonCurveAsset>>(R"({"CurveDatas": [
        {"ID": 1, "Curve": {"keys": [[0, 0, 1, 1], [10, 10, 1, 1]]}},
        {"ID": 5, "Curve": {"keys": [[0, 0, 5, 5], [10, 50, 5, 5]]}}]})",
                                                              "curves"));
    params.forward = Forward;
  }
  // Adds a row for a new buff of this kind, and returns its id.
  int Row(std::string_view kind, std::string_view columns) {
    NewRow("buff", kind, columns);
    if (kind == "AttractAndHide")  // the name of its record lacks an "f"
      Lua(fmt::format("rows.table_buff[{}].resultConfs[1].type = 'BuffResultConAttractAndHide'", lastRow));
    return lastRow;
  }
  void Add(Fighter& carrier, int id) { BuffManager::AddBuff(carrier, id, 1, RoleSnapshot(hero), params); }
  void Add(Fighter& carrier, std::string_view kind, std::string_view columns) { Add(carrier, Row(kind, columns)); }
  static bool HasBuff(const Fighter& who);
  // Runs frames until `who` has no buff left, and returns the number of the last frame. Returns 0 if 200 frames are not
  // enough.
  int RunOut(const Fighter& who, int ms = 50) {
    for (int i = 0; i < 200 && HasBuff(who); ++i) Frame(1, ms);
    return HasBuff(who) ? 0 : frame;
  }
  Fighter& Follower(const Vector3& position);

  Fighter& hero = Hero({0, 0, -10});
  BuffParams params;
};

}  // namespace Mordane
