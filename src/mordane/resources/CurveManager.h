#pragma once
#include "mordane/engine/math/Curve.h"
#include "mordane/foundation/Modules.h"
#include "mordane/foundation/RowIDs.h"

namespace Mordane {

struct RuntimeCurveData {
  int ID = 0;
  Engine::Curve Curve;
};
DESCRIBE(RuntimeCurveData, ID, Curve)

// The asset with all curves of the game.
struct CommonCurveAsset : Counted {
  std::vector<RuntimeCurveData> CurveDatas;
};
DESCRIBE(CommonCurveAsset, CurveDatas)

// A motion along three curves, one for each axis. The ids are those of the game's curves; 0 for an axis that stays.
struct FightCurveInfo : Counted {
  CurveID curveX, curveY, curveZ;
  int totalTime = 0;   // milliseconds; the motion ends at this time of its curves, even if they lead on
  float distance = 0;  // how far the curves lead by themselves; a motion stretches them to its own distance
};
DESCRIBE(FightCurveInfo, curveX, curveY, curveZ, totalTime, distance)

// The curves for the motion of shots, pushes and the camera, by id.
class CurveManager {
 public:
  static void Initialize();  // loads the game's curves, once before any fight
  // Adds the curves of an asset. Throws if an id exists already; the curves before it stay.
  static void Initialize(const CommonCurveAsset& asset);
  static float Evaluate(int curveId, float seconds);  // 0 for an unknown curve
};

}  // namespace Mordane
