#pragma once
#include "Mordane.h"

namespace Mordane {

// Rates the machine, and applies the graphics settings that the scripts choose by that rating. Scripts also ask it for
// the facts of the machine, which C++ reads in Application::device.
class GameDevice {
 public:
  // The tiers. A strong machine that no table knows has the one above the highest.
  static constexpr int VeryLow = 0, Low = 1, Medium = 2, High = 3, VeryHigh = 4;
  static constexpr int Editor = 0, Android = 1, Iphone = 2, Ipad = 3;  // kinds of device

  static void Initialize();         // finds the tier, and makes the two outline features, both inactive
  static int GetPerformanceType();  // Medium before that
  static void SetPerformanceType(int type);

  // Nothing when the main camera has no CameraRenderData.
  static void SetAntiAliasing(int index, int quality);
  static void OpenPostProcess();
  static void ClosePostProcess();

  static void InitRenderFeatures();             // gives the pipeline both outline features, once
  static void SetPostProcessOutline(int type);  // 2: all of the scene, 1: the characters, any other: nothing

  // In pairs: the pipeline copies the opaque picture while anybody wants it.
  static void OpenCopyColorPass();
  static void CloseCopyColorPass();
};
DESCRIBE_CLASS(GameDevice)

}  // namespace Mordane
