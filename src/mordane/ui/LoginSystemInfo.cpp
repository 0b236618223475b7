#include "mordane/ui/LoginSystemInfo.h"

#include "mordane/engine/Application.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/GameDevice.h"

namespace Mordane {

void LoginSystemInfo::OnEnable() {
  const auto show = [](const Ref<Text>& text, std::string_view name, const auto& value) {
    if (text) text->SetText(fmt::format("{} = {}", name, value));
  };
  const DeviceInfo& device = Application::device;
  show(uiTxtDeviceModel, "DeviceModel", device.model);
  show(uiTxtDeviceName, "DeviceName", device.name);
  show(uiTxtGraphicsDeviceName, "GraphicsDeviceName", device.graphicsDevice);
  show(uiTxtGraphicsDeviceType, "GraphicsDeviceType", device.graphicsInterface);
  show(uiTxtGraphicsDeviceVersion, "GraphicsDeviceVersion", device.graphicsVersion);
  show(uiTxtGraphicsMemorySize, "GraphicsMemorySize", device.graphicsMemory);
  show(uiTxtOperatingSystem, "OperatingSystem", device.operatingSystem);
  show(uiTxtProcessorCount, "ProcessorCount", device.processorCount);
  show(uiTxtProcessorFrequency, "ProcessorFrequency", device.processorFrequency);
  show(uiTxtProcessorType, "ProcessorType", device.processor);
  show(uiTxtSystemMemorySize, "SystemMemorySize", device.systemMemory);
  show(uiTxtScreenSize, fmt::format("{} ScreenSize", GameDevice::GetPerformanceType()),
       fmt::format("{}x{}", Screen::GetWidth(), Screen::GetHeight()));
}

SCRIPT_CLASS(LoginSystemInfo, FIELD(uiTxtDeviceModel), FIELD(uiTxtDeviceName), FIELD(uiTxtGraphicsDeviceName),
             FIELD(uiTxtGraphicsDeviceType), FIELD(uiTxtGraphicsDeviceVersion), FIELD(uiTxtGraphicsMemorySize),
             FIELD(uiTxtOperatingSystem), FIELD(uiTxtProcessorCount), FIELD(uiTxtProcessorFrequency),
             FIELD(uiTxtProcessorType), FIELD(uiTxtSystemMemorySize), FIELD(uiTxtScreenSize), OPERATION(ShowSystemInfo))

}  // namespace Mordane
