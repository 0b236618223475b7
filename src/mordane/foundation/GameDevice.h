#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Rates the machine, applies the graphics settings that the scripts choose by that rating, and tells facts about the
// machine, in the units of DeviceInfo.
//
// C++ reads these facts in Application::device.
class GameDevice {
 public:
  static constexpr int VeryLow = 0, Low = 1, Medium = 2, High = 3, VeryHigh = 4;  // a PerformanceType
  static constexpr int Editor = 0, Android = 1, Iphone = 2, Ipad = 3;             // a result of GetDeviceType

  static void Initialize();  // finds the tier, and makes the two outline features, both inactive
  // The tier of this machine, from VeryLow (0) to VeryHigh (4). A strong machine that GameConfig does not list gets 5.
  static int GetPerformanceType();
  static void SetPerformanceType(int type);

  // These do nothing if the main camera has no CameraRenderData.

  static void SetAntiAliasing(int index, int quality);  // sets both numbers of the main camera's CameraRenderData
  static void OpenPostProcess();                        // switches on the effects on the main camera's picture
  static void ClosePostProcess();

  static void InitRenderFeatures();             // adds both outline features to the pipeline, once
  static void SetPostProcessOutline(int type);  // 2: the whole scene, 1: the characters, any other: nothing

  // Lets shaders read a copy of the picture, until CloseCopyColorPass was called as often.
  static void OpenCopyColorPass();
  static void CloseCopyColorPass();
};
DESCRIBE_CLASS(GameDevice)

}  // namespace Mordane
