#include "mordane/resources/CurveManager.h"

#include "mordane/foundation/Singleton.h"
#include "mordane/resources/ResourceManager.h"

namespace Mordane {

namespace {
struct CurveConfigs : std::unordered_map<int, Curve> {};
}  // namespace

void CurveManager::Initialize() {
  auto& loader = ResourceManager::GetLoader();
  const auto [id, asset] = loader.LoadNow<CommonCurveAsset>("assets/res/curveconfig/curve_configs.asset");
  loader.Unload(id);  // the asset stays valid until its bundle is closed later
  if (!asset) throw std::runtime_error("the game's curves can't be loaded");
  Initialize(*asset);
}

void CurveManager::Initialize(const CommonCurveAsset& asset) {
  for (const RuntimeCurveData& data : asset.CurveDatas)
    if (!Corvane::KeptState<CurveConfigs>().emplace(data.ID, data.Curve).second)
      throw std::runtime_error(fmt::format("curve {} exists twice", data.ID));
}

float CurveManager::Evaluate(int curveId, float seconds) {
  const CurveConfigs& curveConfigs = Corvane::KeptState<CurveConfigs>();
  const auto curve = curveConfigs.find(curveId);
  return curve == curveConfigs.end() ? 0 : curve->second.Evaluate(seconds);
}

}  // namespace Mordane
