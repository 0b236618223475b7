#pragma once
#include "mordane/engine/ui/Text.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// A panel with facts about the device, read anew each time it is shown.
class LoginSystemInfo : public Component {
 public:
  void ShowSystemInfo() { GetSceneObject().SetActive(!GetSceneObject().IsActive()); }  // or hides the panel

  void OnEnable() override;

  Ref<Text> uiTxtDeviceModel, uiTxtDeviceName, uiTxtGraphicsDeviceName, uiTxtGraphicsDeviceType,
      uiTxtGraphicsDeviceVersion, uiTxtGraphicsMemorySize, uiTxtOperatingSystem, uiTxtProcessorCount,
      uiTxtProcessorFrequency, uiTxtProcessorType, uiTxtSystemMemorySize, uiTxtScreenSize;
};
DESCRIBE_CLASS(LoginSystemInfo)

}  // namespace Mordane
