/*
 * Rates the device's performance and switches rendering options on behalf of scripts. Initialize
 * computes the rating and creates two outline features, both off; InitRenderFeatures then adds
 * them to the render pipeline, and SetPostProcessOutline chooses which is active. The rating, the
 * features and a count of users of the color copy share one DeviceState. The table at the end
 * publishes these functions to scripts, along with device facts and settings written straight to
 * the pipeline or the screen.
 */
#include "mordane/foundation/GameDevice.h"

#include <regex>

#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/Strings.h"
#include "mordane/engine/render/Layers.h"
#include "mordane/engine/render/RenderSettings.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/presentation/cameras/CameraManager.h"
#include "mordane/presentation/scene/OpaqueOutline.h"

namespace Mordane {

namespace {

// Until Initialize runs, the rating is Medium and both features are null, which is why their users
// check them first.
struct DeviceState {
  bool PowerSavingMode = false;  // only used by scripts
  Ref<OpaqueOutlineFeature> postprocessOutlineFeature;
  Ref<RenderObjectsFeature> characterOutlineFeature;
  int performanceType = GameDevice::Medium;
  int copyColorPassRefCount = 0;
};
DeviceState& State() { return Corvane::KeptState<DeviceState>(); }

// Type 1 compares the whole name and type 0 searches for a pattern anywhere in it, both ignoring
// case; other types match nothing. The source "b1" fits "AB12" as type 0 but not as type 1.
bool Matches(const AndroidDevicePerformanceItem& item, const std::string& name) {
  if (item.MatchType == 1) return ToLower(item.RegexSource) == ToLower(name);
  bool isFound = false;
  if (item.MatchType == 0)
    Guard("the device pattern " + item.RegexSource,
          [&] { isFound = std::regex_search(name, std::regex(item.RegexSource, std::regex::icase)); });
  return isFound;
}

int RateDevice(const DeviceInfo& device) {
  // Lacking any of these abilities settles the rating before the configured list is consulted.
  if (!device.rendersMultiThreaded || device.renderingThreadingMode <= 1 || !device.supportsComputeShaders)
    return GameDevice::VeryLow;
  // A device that fits no item and meets no cap keeps this value, one above VeryHigh.
  int tier = GameDevice::VeryHigh + 1;
  for (const AndroidDevicePerformanceItem& item : GameConfig::GetInstance().AndroidDevicePerformanceConfig.Items)
    if (Matches(item, device.graphicsDevice)) tier = item.PerformanceType;
  const auto cap = [&](int amount, int needed, int highest) {
    // An amount below 1 is ignored rather than taken for a weak device. Caps only lower the tier,
    // so their order is irrelevant, but the tier numbers must rise with performance. With 4
    // processors and 6000 of memory, the processor count caps at Medium and the memory at High, so
    // at most Medium remains.
    if (amount >= 1 && amount < needed) tier = std::min(tier, highest);
  };
  cap(device.processorCount, 4, GameDevice::Low);
  cap(device.processorCount, 8, GameDevice::Medium);
  cap(device.systemMemory, 2800, GameDevice::Low);
  cap(device.systemMemory, 4800, GameDevice::Medium);
  cap(device.systemMemory, 6800, GameDevice::High);
  return tier;
}

// The camera is looked up on each call, so a setting reaches the one that is main at that moment
// and is not carried over to a later one. Callers must expect null.
CameraRenderData* FindMainCameraData() {
  const Camera* const camera = CameraManager::FindMainCamera();
  return camera ? camera->GetSceneObject().GetComponent<CameraRenderData>() : nullptr;
}

}  // namespace

void GameDevice::Initialize() {
  DeviceState& state = State();
  // The configured items are read only here, so GameConfig has to be filled before; later changes
  // to it do not alter the rating.
  state.performanceType = RateDevice(Application::device);

  OpaqueOutlineFeature& scene = *(state.postprocessOutlineFeature = New<OpaqueOutlineFeature>());
  RenderObjectsFeature& characters = *(state.characterOutlineFeature = New<RenderObjectsFeature>());
  // The fields are set ahead of Create so that they are in place when it runs.
  characters.passTag = "Render Character Outline";
  characters.layerMask = Layers::GetMask("Character");
  characters.overrideMaterial = GameConfig::GetInstance().CharacterOutlineMaterial;
  scene.Create();
  characters.Create();
  scene.isActive = characters.isActive = false;
}

int GameDevice::GetPerformanceType() { return State().performanceType; }
// Replaces the computed rating without a range check, until Initialize rates the device again.
void GameDevice::SetPerformanceType(int type) { State().performanceType = type; }

void GameDevice::SetAntiAliasing(int index, int quality) {
  // Without a main camera the request is dropped, not remembered.
  if (CameraRenderData* data = FindMainCameraData()) {
    data->antialiasing = index;
    data->antialiasingQuality = quality;
  }
}

void GameDevice::OpenPostProcess() {
  if (CameraRenderData* data = FindMainCameraData()) data->renderPostProcessing = true;
}
void GameDevice::ClosePostProcess() {
  if (CameraRenderData* data = FindMainCameraData()) data->renderPostProcessing = false;
}

void GameDevice::InitRenderFeatures() {
  std::vector<Ref<RenderFeature>>& features = RenderPipeline::Get().features;
  for (const auto& feature :
       {Ref<RenderFeature>(State().postprocessOutlineFeature), Ref<RenderFeature>(State().characterOutlineFeature)})
    if (feature && std::ranges::count(features, feature) == 0) features.push_back(feature);
}

// Type 2 selects the scene feature together with its shader keyword, type 1 the character feature,
// and any other value turns both off.
void GameDevice::SetPostProcessOutline(int type) {
  RenderPipeline::Get().globals.SetKeyword("_POSTPROCESS_OUTLINE", type == 2);
  if (const auto& scene = State().postprocessOutlineFeature) scene->isActive = type == 2;
  if (const auto& characters = State().characterOutlineFeature) characters->isActive = type == 1;
}

void GameDevice::OpenCopyColorPass() {
  // Only the first user switches the texture on; later ones merely raise the count.
  if (State().copyColorPassRefCount++ == 0) RenderPipeline::Get().requiresOpaqueTexture = true;
}

void GameDevice::CloseCopyColorPass() {
  int& count = State().copyColorPassRefCount;
  // A surplus close is ignored, because a negative count would keep the next open from switching
  // the texture on. Two opens and two closes count 1, 2, 1, 0, and only the last close switches it
  // off.
  if (count > 0 && --count == 0) RenderPipeline::Get().requiresOpaqueTexture = false;
}

#define CONSTANT(name) COMPUTED(#name, [] { return GameDevice::name; })
// The lambda reads the field whenever a script calls it, so the script gets the current value, not
// one from registration.
#define FACT(name, field) FUNCTION(name, [] { return Application::device.field; })
// The quoted names are those that scripts use, so changing their spelling breaks callers even
// where the C++ name stays the same.
SCRIPT_CLASS(GameDevice, CONSTANT(VeryLow), CONSTANT(Low), CONSTANT(Medium), CONSTANT(High), CONSTANT(VeryHigh),
             CONSTANT(Editor), CONSTANT(Android), CONSTANT(Iphone), CONSTANT(Ipad),
             CLASS_FIELD_AS(PowerSavingMode, State().PowerSavingMode), PROPERTY(PerformanceType),
             OPERATION(GetPerformanceType), OPERATION(SetPerformanceType),

             FACT("GetDevieceID", id), FACT("GetDeviceMode", model), FACT("GetDeviceName", name),
             FACT("GetGraphicsDeviceName", graphicsDevice), FACT("GetGraphicsDeviceType", graphicsInterface),
             FACT("GetGraphicsMemorySize", graphicsMemory), FACT("GetOperatingSystemName", operatingSystem),
             FACT("GetProcessorCount", processorCount), FACT("GetProcessorFrequency", processorFrequency),
             FACT("GetProcessorType", processor), FACT("GetSystemMemorySize", systemMemory),
             // 1 for LandscapeLeft, otherwise 2.
             FUNCTION("GetOrientation", [] { return Screen::orientation == ScreenOrientation::LandscapeLeft ? 1 : 2; }),
             // Always Android here.
             FUNCTION("GetDeviceType", [] { return GameDevice::Android; }),
             // The generation of an Apple device; always 0 here.
             FUNCTION("GetDeviceGeneration", [] { return 0; }),

             Operation("GetQualityLevel", &QualitySettings::GetQualityLevel),
             Operation("SetQualityLevel", &QualitySettings::SetQualityLevel),
             Operation("SetOutlineWidth", &OpaqueOutlinePass::SetOutlineWidth),
             // Frames a second; -1 means no limit. Only stored.
             FUNCTION("SetTargetFrameRate", [](int frameRate) { RenderPipeline::Get().targetFrameRate = frameRate; }),
             FUNCTION("SetScreenResolution", [](int width, int height) { Screen::SetResolution(width, height, true); }),
             FUNCTION("SetShaderMaximumLod", [](int lod) { RenderPipeline::Get().maximumShaderLod = lod; }),
             FUNCTION("OpenHDR", [] { RenderPipeline::Get().supportsHdr = true; }),
             FUNCTION("CloseHDR", [] { RenderPipeline::Get().supportsHdr = false; }), OPERATION(SetAntiAliasing),
             OPERATION(OpenPostProcess), OPERATION(ClosePostProcess), OPERATION(InitRenderFeatures),
             OPERATION(SetPostProcessOutline), OPERATION(OpenCopyColorPass), OPERATION(CloseCopyColorPass))

}  // namespace Mordane
