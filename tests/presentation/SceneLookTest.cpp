/*
 * Loads levels from JSON text, steps the world and checks what the cameras recorded of the frame:
 * passes, shader globals, keywords, fog and the mirror image. A change has to be followed by Steps
 * before Seen or Cameras can tell of it, whereas values read from the render pipeline or from
 * scene objects show what happens without a new frame. Some tests load two levels side by side,
 * because their environments share one current instance and one set of shader globals.
 */
#include "mordane/engine/Application.h"
#include "mordane/engine/objects/Scene.h"
#include "mordane/engine/render/FrameRecord.h"
#include "mordane/engine/render/Layers.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/foundation/GameDevice.h"
#include "mordane/presentation/scene/SceneEnvironment.h"
#include "mordane/presentation/scene/SceneReflection.h"
#include "mordane/start/LuaBinder.h"
#include "shared/CameraStage.h"
#include "shared/FightFixture.h"

using namespace Mordane;

namespace {

// ExpectNear is given three components, so the fourth is compared on its own.
void ExpectSame(const Vector4& a, const Vector4& b) {
  ExpectNear({a.x, a.y, a.z}, {b.x, b.y, b.z}, 1e-3f);
  EXPECT_NEAR(a.w, b.w, 1e-3);
}

// What the cameras render of a level scene.
class SceneLookTest : public FightFixture {
 protected:
  // The members below are initialised before this body runs, so `cameras` can be used here.
  // Recording is a global switch, which the destructor turns off again for the tests that follow.
  SceneLookTest() {
    LuaBinder::RegisterAllTypes();
    FrameRecord::SwitchOn(true);
    cameras.MainCamera->isMain = true;
  }
  ~SceneLookTest() override { FrameRecord::SwitchOn(false); }

  static SceneEnvironment& Load(const std::string& environment, const std::string& children = "",
                                const std::string& otherRoots = "") {
    // The arguments are pasted in as text. A comma stands before `environment`, so it needs at
    // least one field, while `otherRoots` has to bring its own leading comma, as Water does.
    // Doubled braces are how fmt writes single ones. With false the new level takes the place of
    // the last one; the tests that keep two levels pass true.
    Scene::Load(
        fmt::format(
            R"({{"roots": [{{"name": "environment", "components": [{{"type": "SceneEnvironment", {}}}], "children": [{}]}} {}]}})",
            environment, children, otherRoots),
        "level", false);
    return *SceneEnvironment::GetInstance();
  }
  static void Steps(int count) {
    for (int i = 0; i < count; ++i) World::Step(0.05f);
  }
  static const CameraRecord& Seen() { return FrameRecord::Of("Camera"); }
  // Joins each camera's name with its number of passes, in the order of the records: "Camera1
  // UICamera0 " means one pass for the first and none for the second.
  static std::string Cameras() {
    std::string names;
    for (const CameraRecord& record : FrameRecord::cameras)
      names += record.camera + fmt::format("{} ", record.passes.size());
    return names;
  }

  CameraManager& cameras = AddCameras();
  // Initialised from `cameras`, so it has to stay declared after it.
  SceneObject& eye = cameras.MainCamera->GetSceneObject();
};

// The surface lies at height 1, and the layer mask 256 is 1 << 8, which is layer 8 alone.
const std::string Water =
    R"(, {"name": "Water", "position": [0, 1, 0], "components": [{"type": "SceneReflection", "ReflectionMapSize": 256, "ReflectionLayerMask": 256}]})";

TEST_F(SceneLookTest, AFrameWithAMirrorAndOutlines) {
  GameDevice::Initialize();
  // The features are set up twice on purpose: the main camera must still have one outline pass,
  // not two.
  Lua(R"(local device = Mordane.GameDevice
         device.InitRenderFeatures() device.InitRenderFeatures() device.SetPostProcessOutline(2)
         Mordane.SceneReflection.OpenReflection())");
  cameras.MainCamera->SetAspect(2);
  eye.SetPosition({0, 5, -10});
  const int textures = RenderTexture::temporaryCount;
  const std::string level = R"("Outline": {"shader": "Outline"}, "fogData": {"relFogEnabled": true})";
  Load(level, "", Water);
  Load(level, "", Water);  // the end of the first level must not switch off what the second has switched on
  Steps(1);
  EXPECT_EQ(Cameras(), "ReflectionCamera1 Camera1 UICamera0 ");
  const CameraRecord& mirror = FrameRecord::Of("ReflectionCamera");
  EXPECT_TRUE(mirror.kind == CameraRecord::ByHand && mirror.invertsCulling && !Seen().invertsCulling);
  EXPECT_EQ(mirror.target->width, 256);
  EXPECT_EQ(mirror.cullingMask, 256);
  EXPECT_EQ(Seen().globals.textures.at("_ReflectionMap"), mirror.target);
  EXPECT_TRUE(Seen().globals.HasKeyword("_PLANAR_REFLECTION") && Seen().globals.HasKeyword("_POSTPROCESS_OUTLINE"));
  // The water lies at height 1, so the point at 4, which is 3 above it, is mirrored to -2.
  // Mirroring also reverses the winding of triangles, which is why this camera inverts culling and
  // the main one doesn't.
  ExpectNear(mirror.view.MultiplyPoint({0, 4, 0}), Seen().view.MultiplyPoint({0, -2, 0}));
  const auto depthInMirror = [&](float height) {
    const Vector4 clip = mirror.projection * mirror.view * Vector4{0, height, 5, 1};
    return clip.z / clip.w;
  };
  // A depth of -1 is the near plane. Laid onto the water, it cuts off what lies below the surface,
  // which would otherwise show up in the reflection.
  EXPECT_NEAR(depthInMirror(1), -1, 1e-3) << "its near plane is the water";
  EXPECT_GT(depthInMirror(2), -1);

  const CameraRecord::Pass outline = *Seen().FindPass("Render Opaque Outline");
  EXPECT_EQ(outline.event, 300);
  EXPECT_EQ(outline.material.floats.at("_OutlineThickness"), 0.5f);
  // The rows point to the corners of the view at depth 1. With a vertical field of view of 60
  // degrees the half height is tan 30 = 0.5774, and the aspect of 2 doubles it to 1.1547 sideways.
  ExpectSame(outline.material.matrices.at("_FrustumDirections").row0, {-1.1547f, -0.5774f, 1, 0});
  ExpectSame(outline.material.matrices.at("_FrustumDirections").row1, {1.1547f, -0.5774f, 1, 0});

  Lua("Mordane.SceneReflection.CloseReflection() Mordane.GameDevice.SetOutlineWidth(2)");
  Steps(1);
  EXPECT_EQ(Cameras(), "Camera1 UICamera0 ");
  EXPECT_FALSE(Seen().globals.HasKeyword("_PLANAR_REFLECTION"));
  // The count was taken before the first level was loaded, so this shows that the mirror has given
  // its temporary texture back.
  EXPECT_EQ(RenderTexture::temporaryCount, textures);
  EXPECT_EQ(Seen().passes[0].material.floats.at("_OutlineThickness"), 2);

  Load(R"("TileSize": 1)", "", Water);
  Steps(1);
  EXPECT_EQ(Cameras(), "Camera0 UICamera0 ") << "no outline material, and the mirror is closed";
  SceneReflection::OpenReflection();
  Steps(1);
  EXPECT_EQ(Cameras(), "ReflectionCamera0 Camera0 UICamera0 ");
}

TEST_F(SceneLookTest, ReflectionsAreSwitchedInAllLevels) {
  const auto load = [](const char* name) -> Scene& {
    return Scene::Load(fmt::format(R"({{"roots": [{{"name": "{}"}} {}]}})", name, Water), name, true);
  };
  Scene &town = load("town"), &cellar = load("cellar");
  const auto look = [](Scene& shown, Scene& hidden) {
    hidden.SetRootsActive(false);
    shown.SetRootsActive(true);
    Steps(1);
    return Cameras() + (Seen().globals.HasKeyword("_PLANAR_REFLECTION") ? "on" : "off");
  };
  EXPECT_EQ(look(cellar, town), "Camera0 UICamera0 off");
  // The town is hidden while the mirrors are opened, and the cellar while they are closed. Each
  // must follow the switch when it is shown again.
  SceneReflection::OpenReflection();
  EXPECT_EQ(look(cellar, town), "ReflectionCamera0 Camera0 UICamera0 on");
  EXPECT_EQ(look(town, cellar), "ReflectionCamera0 Camera0 UICamera0 on");
  SceneReflection::CloseReflection();
  EXPECT_EQ(look(cellar, town), "Camera0 UICamera0 off");
}

TEST_F(SceneLookTest, ALevelTakesItsSunAndShadowsAlong) {
  const auto load = [](const char* name, float red) -> Scene& {
    constexpr const char* environment =
        R"({{"roots": [{{"name": "environment", "components": [{{"type": "SceneEnvironment", "sunColor": [{}, 0, 0, 1]}}]}}]}})";
    return Scene::Load(fmt::format(environment, red), name, true);
  };
  // Read from the pipeline and not from a frame, so the checks right after SetRootsActive see the
  // change without a step.
  const auto red = [] { return RenderPipeline::Get().globals.colors["mordane_sunColor"].r; };
  const auto withShadows = [] { return Scene::Of(ShadowRegion::GetInstance()->GetSceneObject()); };
  const Scene& town = load("town", 0.25f);
  Steps(1);
  Scene& cellar = load("cellar", 0.5f);
  Steps(1);
  EXPECT_EQ(red(), 0.5f);
  EXPECT_EQ(withShadows(), &cellar);
  // Hiding the newer level hands the sun and the shadows back to the older one at once. Unloading
  // it while it is shown must lead to the same result, which is checked after a step.
  cellar.SetRootsActive(false);
  EXPECT_EQ(red(), 0.25f);
  EXPECT_EQ(withShadows(), &town);
  cellar.SetRootsActive(true);
  cellar.Unload();
  Steps(1);
  EXPECT_EQ(red(), 0.25f);
  EXPECT_EQ(withShadows(), &town);
}

TEST_F(SceneLookTest, ALevelKnowsItsOwnRoomsAndLight) {
  const auto load = [](const char* name) -> Scene& {
    constexpr const char* level = R"({{"roots": [
        {{"name": "environment", "components": [{{"type": "SceneEnvironment"}}]}},
        {{"name": "Lamp", "components": [{{"type": "Light"}}]}},
        {{"name": "scene", "children": [{{"name": "dynamic", "children": [{{"name": "{}"}}]}}]}}]}})";
    return Scene::Load(fmt::format(level, name), name, true);
  };
  Scene& town = load("town");
  Steps(1);
  const Scene& cellar = load("cellar");
  Steps(1);
  // Both levels use the same names for their roots. If the rooms or the lamp were still looked up
  // in the town, which was loaded first, the checks below would fail once it is gone.
  town.Unload();
  Steps(1);
  EXPECT_NE(SceneEnvironment::GetRoomPoint("cellar"), nullptr);
  SceneEnvironment::GetInstance()->SetMainLightParams({}, {}, {}, 7);
  // Root 1 is the cellar's Lamp, the second entry in the level's text.
  EXPECT_EQ(cellar.GetRoots()[1]->GetComponent<Light>()->intensity, 7);
}

TEST_F(SceneLookTest, CharactersAloneMayHaveOutlines) {
  (GameConfig::GetInstance().CharacterOutlineMaterial = New<Material>())->shader = "Ink";
  GameDevice::Initialize();
  GameDevice::InitRenderFeatures();
  // The Dog alone qualifies: the Rock is not on layer 8, and the Ghost's material has the queue
  // 3000, which is for transparent objects.
  Load(R"("Outline": {})", R"({"name": "Rock", "components": [{"type": "Renderer"}]},
       {"name": "Dog", "layer": 8, "components": [{"type": "Renderer"}]},
       {"name": "Ghost", "layer": 8, "components": [{"type": "Renderer", "sharedMaterials": [{"renderQueue": 3000}]}]})");
  GameDevice::SetPostProcessOutline(2);
  // Mode 2 is set first so that changing to 1 also has to take the full outline away, although the
  // level has a material for it.
  GameDevice::SetPostProcessOutline(1);
  Steps(1);
  EXPECT_FALSE(Seen().globals.HasKeyword("_POSTPROCESS_OUTLINE"));
  ASSERT_EQ(Seen().passes.size(), 1u);
  const CameraRecord::Pass& pass = Seen().passes[0];
  EXPECT_EQ(pass.tag + " " + pass.material.shader, "Render Character Outline Ink");
  ASSERT_EQ(pass.renderers.size(), 1u);
  EXPECT_EQ(pass.renderers[0]->GetSceneObject().GetName(), "Dog");
  GameDevice::SetPostProcessOutline(0);
  Steps(1);
  EXPECT_TRUE(Seen().passes.empty());
}

TEST_F(SceneLookTest, TheDeviceIsRatedByItsGraphicsAndCappedByProcessorsAndMemory) {
  // "Pixel 2" gets tier 2 from the second entry, although the pattern in the first fits it as well
  // and carries 4. Letter case is ignored, and the pattern may match in the middle of a name, as
  // in "A Pixel 9".
  GameConfig::GetInstance().AndroidDevicePerformanceConfig.Items = {
      {"pixel ?\\d+", 0, 4}, {"PIXEL 2", 1, 2}, {"Pixel", 2, 0}, {"Pixel", 1, 0}};
  // "other" fits no entry, so the hardware decides. Three processors give tier 1 and six give 2.
  // With eight, the tier rises at a memory of 2800, 4800 and 6800, so 2799 still gives 1. A count
  // of 0 and a memory of -1 hold nothing back and give 5.
  const struct {
    const char* graphics;
    int processors, memory, threading, tier;
  } cases[] = {{"A Pixel 9", 8, 8000, 2, 4}, {"Pixel 2", 8, 8000, 2, 2}, {"Pixel 9", 8, 8000, 1, 0},
               {"other", 6, 8000, 2, 2},     {"other", 3, 8000, 2, 1},   {"other", 8, 2799, 2, 1},
               {"other", 8, 2800, 2, 2},     {"other", 8, 4800, 2, 3},   {"other", 8, 6800, 2, 5},
               {"other", 0, -1, 2, 5}};
  // The device description is global, so it is put back at the end for the other tests.
  const DeviceInfo before = Application::device;
  EXPECT_EQ(GameDevice::GetPerformanceType(), GameDevice::Medium);
  for (const auto& c : cases) {
    DeviceInfo& device = Application::device;
    std::tie(device.graphicsDevice, device.processorCount, device.systemMemory, device.renderingThreadingMode) =
        std::tuple(c.graphics, c.processors, c.memory, c.threading);
    GameDevice::Initialize();
    EXPECT_EQ(GameDevice::GetPerformanceType(), c.tier) << c.graphics << ' ' << c.processors << ' ' << c.memory;
  }
  // The last case has left tier 5, which is one above VeryHigh.
  Lua(R"(local device = Mordane.GameDevice
         assert(device.PerformanceType == device.VeryHigh + 1 and device.GetGraphicsDeviceName() == "other")
         device.PowerSavingMode = true
         assert(device.PowerSavingMode and Mordane.GameConfig.ServerIdx == 4)
         device.SetAntiAliasing(2, 1) device.SetQualityLevel(3)
         assert(Engine.QualitySettings.GetQualityLevel() == 3))");
  EXPECT_EQ(eye.GetComponent<CameraRenderData>()->antialiasing, 2);
  Application::device = before;
}

TEST_F(SceneLookTest, TheFogAndTheSunReachTheShaders) {
  Load(R"("sunColor": [1, 0.5, 0, 1], "sunForward": [0, -1, 0], "fogData": {
    "relFogEnabled": true, "relFogColor": [0.1, 0.2, 0.3, 1], "relFogTuner": 0.7, "relFogNearDistance": 5, "relFogFarDistance": 50,
    "relHeightFogType": "Sphere", "relHeightFogStartDistance": 2, "relHeightFogEndDistance": 2, "relHeightFogMinOpacity": 0.25,
    "relDistanceFogEnabled": true, "relDistanceFogNearDistance": 10, "relDistanceFogFarDistance": 30,
    "absHeightFogEnabled": true, "absHeightFogStartDistance": 1, "absHeightFogEndDistance": 4})");
  Steps(1);
  // Shaders get a range as scale and offset. Distance fog from 10 to 30 has the scale 1 / 20 =
  // 0.05 and the offset -10 / 20 = -0.5, which gives 0 at 10 and 1 at 30. The height fog both
  // starts and ends at 2; a width of 0.01 stands in for 0, so the scale is 100 and the offset -200
  // instead of a division by zero.
  const std::pair<const char*, Vector4> values[] = {{"mordane_sunDirection", {0, -1, 0, 0}},
                                                    {"mordane_relFogParams", {0.7f, 0, 1, 1}},
                                                    {"mordane_relHeightFogParams1", {0, 10000, 100, -200}},
                                                    {"mordane_relHeightFogParams2", {0, 1, 4, 0.25f}},
                                                    {"mordane_relNearFogColor", {0, 0, 0, -0.5f}},
                                                    {"mordane_relFarFogColor", {0.1f, 0.2f, 0.3f, 0.05f}},
                                                    {"mordane_absHeightFogParams", {1, 1, 3, 0}}};
  for (const auto& [name, value] : values) ExpectSame(Seen().globals.vectors.at(name), value);
  EXPECT_TRUE(Seen().fog.isOn && Seen().fog.mode == FogMode::Linear && Seen().fog.endDistance == 50);

  // Disabling twice and resetting once must bring the fog back, so the second call may not save
  // the disabled state as the one to return to. The absolute height fog stays on throughout.
  Lua("for _ = 1, 2 do Mordane.SceneEnvironment.Instance:DisableFogLua() end");
  Steps(1);
  EXPECT_EQ(Seen().globals.keywords, std::vector<std::string>{"_MORDANE_ABS_HEIGHT_FOG"});
  // The reset takes effect in the next step, so the fog is still off right after the call.
  Lua("Mordane.SceneEnvironment.Instance:ResetFogLua() assert(not Engine.RenderSettings.fog)");
  Steps(1);
  EXPECT_TRUE(Seen().globals.HasKeyword("_MORDANE_FOG"));

  SceneObject::Find("environment")->Destroy();
  Steps(2);
  EXPECT_FALSE(Seen().fog.isOn);
  EXPECT_EQ(Seen().globals.keywords, std::vector<std::string>{});
}

TEST_F(SceneLookTest, TheFogOfAVolumeBlendsInAndIsGoneAfterwards) {
  // A size of 2 at scale 5 makes the cave 10 m wide around x = 20, from 15, which belongs to it,
  // to 25, which doesn't. Its object is inactive, yet its fog has to work.
  Load(R"("volumeFogEnabled": true)",
       R"({"name": "Cave", "active": false, "position": [20, 0, 0], "scale": [5, 5, 5], "components": [
      {"type": "SceneEnvironmentVolumeFog", "size": [2, 2, 2], "fogData": {"blendDuration": 0.19, "relFogEnabled": true,
       "relFogFarDistance": 100, "relHeightFogType": "Flat"}}]})");
  const auto isFlat = [] { return Seen().globals.vectors.at("mordane_relFogParams").y == 1; };
  eye.SetPosition({25, 0, 0});
  Steps(2);
  EXPECT_FALSE(Seen().fog.isOn) << "the upper side does not belong to it";
  Lua("Mordane.SceneEnvironment.Instance:DisableFogLua()");
  eye.SetPosition({15, 0, 0});
  // The first step goes 0.05 / 0.19 of the way from 0 to 100, which is 26.316. The second goes 0.1
  // / 0.19 of the remaining 73.684 and arrives at 65.097.
  for (const float end : {26.316f, 65.097f, 92.652f}) {  // each step blends on from the distance of the step before
    Steps(1);
    EXPECT_NEAR(Seen().fog.endDistance, end, 1e-2);
    EXPECT_FALSE(isFlat());
  }
  // The fourth step ends at 0.2 s, past the duration of 0.19, and lands exactly on 100. The type
  // of the height fog changes at this point too, as there is nothing between two types to blend
  // through.
  Steps(1);
  EXPECT_EQ(Seen().fog.endDistance, 100);
  EXPECT_TRUE(isFlat());
  Lua("Mordane.SceneEnvironment.Instance:ResetFogLua()");  // the fog of the cave stays

  // The fog must fade out even though its volume no longer exists. This takes longer than the
  // cave's own 0.19 s: it is still on after 0.25 s and gone after 0.55 s.
  SceneObject::Find("environment")->FindChild("Cave")->Destroy();
  Steps(5);
  EXPECT_TRUE(Seen().fog.isOn);
  Steps(6);
  EXPECT_FALSE(Seen().fog.isOn);
}

TEST_F(SceneLookTest, ALevelThatIsShownAgainHasOnlyTheFogOfWhereTheCameraIs) {
  Load(R"("volumeFogEnabled": true)", R"({"name": "Cave", "components": [
      {"type": "SceneEnvironmentVolumeFog", "fogData": {"blendDuration": 0.1, "relFogEnabled": true}}]})");
  Steps(2);
  EXPECT_TRUE(Seen().fog.isOn);
  SceneObject& scene = *SceneObject::Find("environment");
  // The camera leaves the cave while the level is hidden. Once shown again, the level may neither
  // blend the old fog out over several steps nor get it back from a state saved by the disable and
  // reset.
  scene.SetActive(false);
  eye.SetPosition({9, 0, 0});
  scene.SetActive(true);
  Lua("local scene = Mordane.SceneEnvironment.Instance scene:DisableFogLua() scene:ResetFogLua()");
  Steps(1);
  EXPECT_FALSE(Seen().fog.isOn);
}

TEST_F(SceneLookTest, AToolTurnsTheSunAndShowsTheFogOfAVolume) {
  SceneEnvironment& scene =
      Load(R"("sunForward": [1, 0, 0], "fogData": {"relFogEnabled": true})", R"({"name": "Cave", "components": [
      {"type": "SceneEnvironmentVolumeFog", "volumeType": "Sphere", "radius": 3, "fogData": {"relFogFarDistance": 70}}]})");
  for (int i = 0; i < 2; ++i) scene.CreateSun();
  // The two children are the Cave and one Sun, so the second CreateSun has added nothing.
  ASSERT_EQ(scene.GetSceneObject().GetChildren().size(), 2u);
  SceneObject& sun = *SceneObject::Find("Sun");
  // The sun starts out along sunForward, (1, 0, 0), so turning it round must give the shaders (-1,
  // 0, 0).
  sun.SetForward(-sun.GetForward());
  scene.ApplySunForInspector();
  ExpectSame(RenderPipeline::Get().globals.vectors.at("mordane_sunDirection"), {-1, 0, 0, 0});
  // The surface of the sphere does not belong to it: with a radius of 3, x = 3 is outside and 2.9
  // inside. No step runs in between, so the call itself has to apply the fog.
  for (const auto& [x, fogEnd] : {std::pair{3.0f, 0.0f}, {2.9f, 70.0f}}) {
    eye.SetPosition({x, 0, 0});
    scene.ApplyVolumeFogForInspector(*SceneObject::FindAny<SceneEnvironmentVolumeFog>());
    EXPECT_EQ(RenderPipeline::Get().fog.endDistance, fogEnd);
  }
}

TEST_F(SceneLookTest, ScriptsFindRoomsAndMoveTheLight) {
  Load(R"("PostProcessVolume": "environment/Post")",
       R"({"name": "Sun", "position": [1, 2, 3], "components": [{"type": "Light", "intensity": 2}]},
          {"name": "Post", "components": [{"type": "PostProcessVolume", "profile": [{}, {"type": "DepthOfField"}]}]})",
       R"(, {"name": "scene", "children": [{"name": "dynamic", "children": [{"name": "3", "children": [
          {"name": "birthPoint", "position": [7, 0, 0]}, {"name": "eventPoints"},
          {"name": "monsterPoints", "children": [{"name": "a"}, {"name": "b"}]}]}]}]})");
  AddCameraState<CameraState_TimelineOnly>(1, "view").SetFocusPosition({10, 0, 10});
  cameras.SwitchCameraState(1, true);
  Steps(1);
  // The region stands 2.35 m from the focus along a diagonal, so x and z each shift by about 1.66,
  // to 8.34 and 11.66.
  ExpectNear(ShadowRegion::GetInstance()->GetSceneObject().GetPosition(),
             Vector3{10, 0, 10} + Normalized({-1, 0, 1}) * 2.35f);
  // A room without event points gives an empty table, an unknown room nil. GetSceneHeight is
  // called with a colon and with a dot, so it has to cope with the instance as an extra first
  // argument. The light is changed twice before one reset, which must restore the values from the
  // level and not those of the first change.
  Lua(R"(
    local Scene, find = Mordane.SceneEnvironment, Engine.SceneObject.Find
    assert(Scene.GetRoomBirthPoint(3).position.x == 7 and not Scene.GetRoomCenterPoint(3))
    assert(#Scene.GetRoomEventPoints(3) == 0 and not Scene.GetRoomEventPoints(4) and Scene.GetRoomMonsterPoints(3)[2].name == "b")
    local scene, sun = Scene.Instance, find("Sun")
    assert(scene:GetSceneHeight({0, 4, 0}).y == 4 and Scene.GetSceneHeight({0, 4, 0}).y == 4)
    for i = 5, 6 do scene:SetMainLightParams({i, 0, 0}, {0, 0, 0, 1}, {1, 0, 0, 1}, i) end
    assert(sun.position.x == 6 and sun:GetComponent("Light").intensity == 6)
    scene:ResetMainLightParams()
    assert(sun.position.x == 1 and sun:GetComponent("Light").intensity == 2)
    scene:CloseSceneDof()
    local effects = scene.PostProcessVolume.profile
    assert(effects[1].active and not effects[2].active))");
}

TEST_F(SceneLookTest, WhatBlocksTheViewFadesOrHidesUntilItIsOutOfTheWay) {
  Load(R"("EnableAvoidBlock": true, "SceneObjectAlphaShader": {"name": "Glass"})",
       R"({"name": "Tree", "position": [0, 0, 10], "components": [{"type": "BoxCollider"},
            {"type": "Renderer", "sharedMaterials": [{"shader": "Bark"}]},
            {"type": "SceneObjectAvoidBlock", "MainRenderer": "environment/Tree", "ChildRenderers": ["environment/Tree/Crown"]}],
           "children": [{"name": "Crown", "components": [{"type": "Renderer", "sharedMaterials": [{"shader": "Leaf"}]}]}]},
          {"name": "Roof", "layer": 11, "position": [10, 0, 10], "components": [{"type": "MeshCollider", "sharedMesh": "Cube"}]})");
  const SceneObject &roof = *SceneObject::Find("Roof"), &crown = *SceneObject::Find("Crown");
  const auto look = [&] {
    const CameraRecord::Draw& draw = *Seen().Find(crown);
    return fmt::format("{} {} {}", draw.materials[0].shader, draw.queue, roof.IsActive());
  };
  // Game time stands still here, so the probing and the fading must not depend on it.
  Time::scale = 0;
  Steps(1);
  EXPECT_EQ(look(), "Glass 3000 true");
  eye.SetPosition({10, 0, 0});
  // The first step has probed already. The next probe comes in the fourth or fifth step after it,
  // so three steps show the old state and two more the new one.
  Steps(3);
  EXPECT_EQ(look(), "Glass 3000 true") << "the next probe is not due";
  Steps(2);
  // Twelve steps cover more than one probe. A roof that is already hidden must still count as
  // being in the way, or it would appear and vanish by turns.
  for (int i = 0; i < 12; ++i, Steps(1)) ASSERT_EQ(look(), "Leaf 2000 false");
  eye.SetPosition({0, 0, 0});
  // The tree stands in the view again, but with its main renderer off it is not faded, so the
  // crown keeps its own shader.
  SceneObject::Find("Tree")->GetComponent<Renderer>()->SetEnabled(false);
  Steps(5);
  EXPECT_EQ(look(), "Leaf 2000 true");

  eye.SetPosition({10, 0, 0});
  Steps(5);
  EXPECT_FALSE(roof.IsActive());
  Lua("Mordane.SceneEnvironment.Instance.EnableAvoidBlock = false");
  // Switching the option off needs one step to show the roof again, while disabling the component
  // further down does so at once.
  Steps(1);
  EXPECT_TRUE(roof.IsActive());

  Lua("Mordane.SceneEnvironment.Instance.EnableAvoidBlock = true");
  Steps(5);
  EXPECT_FALSE(roof.IsActive());
  SceneEnvironment::GetInstance()->SetEnabled(false);
  EXPECT_TRUE(roof.IsActive()) << "it may belong to another level, which is still shown";
}

TEST_F(SceneLookTest, AHiddenLevelTakesItsRoofAlong) {
  Load(R"("EnableAvoidBlock": true)", "", R"(, {"name": "Roof", "layer": 11, "position": [0, 0, 10],
      "components": [{"type": "MeshCollider", "sharedMesh": "Cube"}]})");
  const SceneObject& roof = *SceneObject::Find("Roof");
  Steps(1);
  ASSERT_FALSE(roof.IsActive());
  Scene& level = *Scene::Of(roof);
  // Here the roof is a root of the level being hidden. Disabling the environment shows a roof
  // again, as the test above checks, but that must not bring this one back while its level is
  // hidden. When the level returns, the roof is shown at once, before a step can probe again.
  level.SetRootsActive(false);
  EXPECT_FALSE(roof.IsActive());
  level.SetRootsActive(true);
  EXPECT_TRUE(roof.IsActive());
}

}  // namespace
