#pragma once
#include "Mordane.h"

namespace Mordane {

// Rates the machine, and applies the graphics settings that the scripts choose by that rating. Scripts also read facts
// about the machine here; C++ reads them in Application::device.
class GameDevice {
 public:
  // The tiers. A strong machine that GameConfig does not list gets the tier above VeryHigh.
  static constexpr int VeryLow = 0, Low = 1, Medium = 2, High = 3, VeryHigh = 4;
  static constexpr int Editor = 0, Android = 1, Iphone = 2, Ipad = 3;  // kinds of device

  static void Initialize();         // finds the tier, and makes the two outline features, both inactive
  static int GetPerformanceType();  // Medium before Initialize
  static void SetPerformanceType(int type);

  // These do nothing if the main camera has no CameraRenderData.
  static void SetAntiAliasing(int index, int quality);
  static void OpenPostProcess();
  static void ClosePostProcess();

  static void InitRenderFeatures();             // adds both outline features to the pipeline, once
  static void SetPostProcessOutline(int type);  // 2: the whole scene, 1: the characters, any other: nothing

  // Call them in pairs. The pipeline copies the opaque picture while one call is open.
  static void OpenCopyColorPass();
  static void CloseCopyColorPass();
};
DESCRIBE_CLASS(GameDevice)

}  // namespace Mordane
