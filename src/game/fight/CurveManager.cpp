#include "fight/CurveManager.h"

#include "engine/BundleStore.h"
#include "foundation/Singleton.h"
#include "resources/PathHelper.h"

namespace Mordane {

static std::unordered_map<int, Curve> curveConfigs;

void CurveManager::Initialize() {
  const auto bundle = Bundle::Open(PathHelper::FindFile("assets/res/curveconfig/curve_configs.orbel3d"));
  const auto asset = bundle->Load<CommonCurveAsset>("assets/res/curveconfig/curve_configs.asset");
  if (!asset) throw std::runtime_error("the bundle of the curves lacks their asset");
  Initialize(*asset);
  bundle->Close(true);
}

void CurveManager::Initialize(const CommonCurveAsset& asset) {
  if (curveConfigs.empty()) Corvane::OnResetSingletons([] { curveConfigs.clear(); });
  for (const RuntimeCurveData& data : asset.CurveDatas)
    if (!curveConfigs.emplace(data.ID, data.Curve).second)
      throw std::runtime_error(fmt::format("curve {} exists twice", data.ID));
}

float CurveManager::Evaluate(int curveId, float seconds) {
  const auto curve = curveConfigs.find(curveId);
  return curve == curveConfigs.end() ? 0 : curve->second.Evaluate(seconds);
}

}  // namespace Mordane
