#pragma once
#include "engine/render/Lighting.h"
#include "engine/render/Renderer.h"
#include "presentation/scene/SceneFog.h"
#include "presentation/scene/SceneSingleton.h"

namespace Mordane {

// What a level scene knows of its ground, light, fog and rooms. It moves the shadows along with the camera, and clears
// the camera's view of what stands in the way.
class SceneEnvironment final : public SceneSingleton<SceneEnvironment> {
 public:
  // The position on the ground; unchanged beyond the map and without an environment.
  static Vector3 GetSceneHeight(const Vector3& position);

  // Places below "scene/dynamic", where each room has its number as its name. None for what is missing.
  using Points = std::optional<std::vector<Ref<SceneObject>>>;
  static SceneObject* GetRoomPoint(const std::string& path);
  static SceneObject* GetRoomBirthPoint(int roomIndex);
  static SceneObject* GetRoomCenterPoint(int roomIndex);
  static Points GetRoomEventPoints(int roomIndex);
  static Points GetRoomMonsterPoints(int roomIndex);

  // Nothing in a scene without a light, or without the effect.
  void SetMainLightParams(const Vector3& position, const Quaternion& rotation, const Color& color, float intensity);
  void ResetMainLightParams();  // as it was at the start
  void OpenSceneDof() { SetSceneDof(true); }
  void CloseSceneDof() { SetSceneDof(false); }

  void DisableFogLua();  // the fog by distance
  void ResetFogLua();    // on again, if it was before

  // For tools that edit a scene.
  void CreateSun();             // a child whose forward is that of the sun, unless there is one
  void ApplySunForInspector();  // takes the direction of that child
  void ApplyForInspector();     // shows the base fog and the sun as they are now
  void ApplyVolumeFogForInspector(SceneEnvironmentVolumeFog& volumeFog);  // at once, if the camera is inside

  void Awake() override;
  void OnEnable() override;
  void Start() override;
  void Update() override;
  void OnDisable() override;
  void OnDestroy() override { SetBlocker(nullptr); }

  Color sunColor;
  Vector3 sunForward;
  SceneEnvironmentFogData fogData;
  bool volumeFogEnabled = false;  // the fog follows the volume in which the camera is
  Ref<Material> Outline;          // of the outline pass
  Ref<engine::PostProcessVolume> PostProcessVolume;

  Vector3 SceneOrigin;      // corner of the height map; x and z count
  float TileSize = 0;       // length of one of its pixels
  int HeightMapSize = 256;  // pixels on a side
  float MaxHeight = 50;     // height of full red
  Ref<Texture> HeightMap;

  bool EnableAvoidBlock = false;  // see SceneObjectAvoidBlock
  Ref<Shader> SceneObjectAlphaShader;

 private:
  void ApplySun() const;
  void SetSceneDof(bool isOn);
  void UpdateVolumeFog();
  void StartVolumeFogTransition(const SceneEnvironmentVolumeFogData& to);
  void UpdateVolumeFogTransition();
  void UpdateAvoidBlock();
  void SetBlocker(SceneObject* blocker);

  SceneEnvironmentVolumeFogData currentVolumeFogData;            // as it is shown
  std::optional<SceneEnvironmentVolumeFogData> toVolumeFogData;  // during a blend
  float volumeFogBlendDuration = 0;                              // so far
  std::vector<Ref<SceneEnvironmentVolumeFog>> volumeFogs;
  Ref<SceneEnvironmentVolumeFog> currentVolumeFog;
  bool isLastFogEnable = false;
  int cameraHandlerId = 0;

  Ref<Light> mainLight;
  Vector3 mainLightPosition;
  Quaternion mainLightRotation;
  Color mainLightColor;
  float mainLightColorIntensity = 0;
  Ref<PostProcessEffect> depthOfFieldComponent;

  float heightMapWidth = 0;  // until it starts, no position lies over the map
  Ref<SceneObject> shadowRegionTransform, dynamicRoot;
  float avoidBlockInterval = 0;  // real seconds to the next probe
  Ref<SceneObject> preHitObject;
};
DESCRIBE_CLASS(SceneEnvironment)

// Marks the child of an environment that shows the direction of the sun.
class SceneEnvironmentSun final : public Component {};
DESCRIBE(SceneEnvironmentSun)

// Something that turns see-through while it stands in the middle of the camera's view. It needs a collider. Other
// objects on the layer of this name are hidden instead.
class SceneObjectAvoidBlock final : public Component {
 public:
  static constexpr std::string_view LayerName = "SceneObjectAvoidBlock";

  void SetAlphaEnabled(bool enabled, const Shader* alphaShader);
  void Start() override;
  void Update() override;  // it is solid while it is shown

  Ref<Renderer> MainRenderer;
  std::vector<Ref<Renderer>> ChildRenderers;

 private:
  Ref<Component> collider;
  bool isEnabled = false;
  std::vector<std::pair<Ref<Renderer>, std::string>> origianlShaders;
};
DESCRIBE(SceneObjectAvoidBlock, MainRenderer, ChildRenderers)

}  // namespace Mordane
