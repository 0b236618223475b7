#pragma once
#include "mordane/engine/objects/SceneSingleton.h"
#include "mordane/engine/render/Lighting.h"
#include "mordane/engine/render/Renderer.h"
#include "mordane/foundation/Modules.h"
#include "mordane/presentation/scene/SceneFog.h"

namespace Mordane {

// The ground, light, fog and rooms of a level scene. It also moves the shadows along with the camera, and hides what
// blocks the camera's view.
class SceneEnvironment final : public SceneSingleton<SceneEnvironment> {
 public:
  // Returns the position on the ground. Outside the map and without an environment, returns it unchanged.
  static Vector3 GetGroundPosition(const Vector3& position);

  // Places below "scene/dynamic", where each room is named by its number. Null for what is missing.
  using Points = std::optional<std::vector<Ref<SceneObject>>>;
  static SceneObject* GetRoomPoint(const std::string& path);  // by its path below "scene/dynamic"
  static SceneObject* GetRoomBirthPoint(int roomIndex);       // "1/birthPoint": where the hero enters room 1
  static SceneObject* GetRoomCenterPoint(int roomIndex);      // "1/centerPoint"
  static Points GetRoomEventPoints(int roomIndex);            // the children of "1/eventPoints"
  static Points GetRoomMonsterPoints(int roomIndex);          // the children of "1/monsterPoints"

  // These do nothing if the scene has no light, or no depth-of-field effect.

  // Changes the main light, if the scene has one.
  void SetMainLightParams(const Vector3& position, const Quaternion& rotation, const Color& color, float intensity);
  void ResetMainLightParams();                // sets the main light back to how it was at the start
  void OpenSceneDof() { SetSceneDof(true); }  // blurs what is far away
  void CloseSceneDof() { SetSceneDof(false); }

  void DisableFogLua();  // switches off the fog by distance
  void ResetFogLua();    // switches the fog by distance on again, if the place has one

  // For tools that edit a scene.
  void CreateSun();             // adds a child that shows the direction of the sun, unless there is one
  void ApplySunForInspector();  // takes the direction of that child
  void ApplyForInspector();     // shows the base fog and the sun as they are now
  void ApplyVolumeFogForInspector(SceneEnvironmentVolumeFog& volumeFog);  // if the camera is inside

  void Awake() override;
  void OnEnable() override;
  void Start() override;
  void Update() override;
  void OnDisable() override;

  Color sunColor;
  Vector3 sunForward;
  SceneEnvironmentFogData fogData;
  bool volumeFogEnabled = false;  // the fog follows the volume in which the camera is
  Ref<Material> Outline;          // material of the outline pass
  Ref<Engine::PostProcessVolume> PostProcessVolume;

  Vector3 SceneOrigin;      // corner of the height map; only x and z count
  float TileSize = 0;       // meters that one pixel of the height map covers
  int HeightMapSize = 256;  // pixels on a side of the height map
  float MaxHeight = 50;     // height of a pixel that is fully red
  Ref<Texture> HeightMap;   // the ground

  bool EnableAvoidBlock = false;       // makes objects transparent that stand between the camera and the action
  Ref<Shader> SceneObjectAlphaShader;  // shader of such an object

 private:
  void ApplySun() const;
  void SetSceneDof(bool isOn);
  void UpdateVolumeFog();
  void StartVolumeFogTransition(const SceneEnvironmentVolumeFogData& to);
  void UpdateVolumeFogTransition();
  void UpdateAvoidBlock();
  void SetBlocker(SceneObject* blocker);

  SceneEnvironmentVolumeFogData currentVolumeFogData;            // the fog that is shown
  std::optional<SceneEnvironmentVolumeFogData> toVolumeFogData;  // target of the running blend
  float volumeFogBlendDuration = 0;                              // seconds that the blend has run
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

  float heightMapWidth = 0;  // 0 until Start: no position is on the map then
  Ref<SceneObject> shadowRegionTransform, dynamicRoot;
  float avoidBlockInterval = 0;  // real seconds to the next check
  Ref<SceneObject> preHitObject;
};
DESCRIBE_CLASS(SceneEnvironment)

// Marks the child of an environment that shows the direction of the sun.
class SceneEnvironmentSun final : public Component {};
DESCRIBE(SceneEnvironmentSun)

// An object that becomes transparent while it blocks the middle of the camera's view. It needs a collider. Objects on
// the layer of this name that lack this component are hidden instead.
class SceneObjectAvoidBlock final : public Component {
 public:
  static constexpr std::string_view LayerName = "SceneObjectAvoidBlock";

  void SetAlphaEnabled(bool enabled, const Shader* alphaShader);
  void Start() override;
  void Update() override;  // its collider is enabled while it is shown

  Ref<Renderer> MainRenderer;
  std::vector<Ref<Renderer>> ChildRenderers;

 private:
  Ref<Component> collider;
  bool isEnabled = false;
  std::vector<std::pair<Ref<Renderer>, std::string>> originalShaders;
};
DESCRIBE(SceneObjectAvoidBlock, MainRenderer, ChildRenderers)

}  // namespace Mordane
