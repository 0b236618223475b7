#include "Common.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/render/FrameRecord.h"
#include "mordane/engine/render/Layers.h"
#include "mordane/engine/render/Screen.h"

using namespace Mordane::Engine;

namespace {

class RenderTest : public testing::Test {
 protected:
  RenderTest() { World::Clear(); }
  ~RenderTest() override {
    FrameRecord::SwitchOn(false);
    World::Clear();
  }
  static Camera& AddCamera(const std::string& name) { return SceneObject::Create(name).AddComponent<Camera>(); }
};

TEST_F(RenderTest, PointsGoFromTheWorldToTheScreenAndBack) {
  Camera& camera = AddCamera("Camera");
  camera.GetSceneObject().SetPosition({1, 2, 3});
  camera.GetSceneObject().SetForward(Right);
  camera.fieldOfView = 90;
  camera.targetTexture = RenderTexture::GetTemporary(200, 100);
  const Vector3 point{11, 7, -7};  // 10 ahead, 5 up, 10 to the right
  for (const auto& [isOrthographic, onScreen] : {std::pair{false, Vector3{150, 75, 10}}, {true, {200, 100, 10}}}) {
    camera.orthographic = isOrthographic;
    ExpectNear(camera.WorldToScreenPoint(point), onScreen, 1e-3f);
    ExpectNear(camera.ScreenToWorldPoint(onScreen), point, 1e-3f);
    const Ray ray = camera.ScreenPointToRay(onScreen);
    ExpectNear(ray.origin + ray.direction * Distance(ray.origin, point), point, 1e-3f);
  }
  RenderTexture::ReleaseTemporary(camera.targetTexture.Get());
  EXPECT_EQ(camera.GetPixelSize(), Screen::GetSize());
}

TEST_F(RenderTest, AMatrixTimesItsInverseChangesNothing) {
  const Matrix4 matrix =
      Matrix4::Perspective(50, 2, 1, 9) * Matrix4::Place({1, -2, 3}, Quaternion::Euler({10, 20, 30}), {2, 3, 4});
  const Vector4 back = matrix.Inverted() * (matrix * Vector4{5, 6, 7, 1});
  ExpectNear({back.x, back.y, back.z}, {5, 6, 7}, 1e-3f);
  EXPECT_NEAR(back.w, 1, 1e-3);
}

TEST_F(RenderTest, BaseCamerasDrawByDepthEachWithItsOverlaysAlsoWhenNothingIsRecorded) {
  Camera &late = AddCamera("late"), &early = AddCamera("early"), &overlay = AddCamera("overlay");
  late.depth = 1;
  overlay.renderType = AddCamera("in no stack").renderType = CameraRenderType::Overlay;
  early.AddOverlay(overlay);
  early.AddOverlay(overlay);
  std::string order;
  RenderPipeline::Get().AddCameraHandler([&](RenderContext& context) {
    order += context.camera.GetSceneObject().GetName() + " ";
    context.camera.Render();  // refused, because it would call this handler without end
    throw std::runtime_error("stops no camera");
  });
  World::Step(0.05f);
  EXPECT_EQ(order, "early overlay late ");
  EXPECT_TRUE(FrameRecord::cameras.empty());
}

TEST_F(RenderTest, TheRecordHasTheDrawsByQueueAndTheGlobalsOfEachCamera) {
  AddCamera("all");
  AddCamera("characters").cullingMask = Layers::GetMask("Character");
  const auto add = [](const char* name, int queue, const char* layer) {
    auto& renderer = SceneObject::Create(name).AddComponent<Renderer>();
    renderer.GetSceneObject().SetLayer(Layers::NameToLayer(layer));
    renderer.sharedMaterials = {New<Material>()};
    renderer.sharedMaterials[0]->renderQueue = queue;
    return &renderer;
  };
  Renderer *glass = add("glass", 3000, "Character"), *wall = add("wall", 2000, "Default");
  RenderPipeline::Get().AddCameraHandler([](RenderContext&) { ++RenderPipeline::Get().globals.floats["count"]; });
  FrameRecord::SwitchOn(true);
  World::Step(0.05f);
  ASSERT_EQ(FrameRecord::Of("all").draws.size(), 2u);
  EXPECT_EQ(FrameRecord::Of("all").draws[0].renderer, wall);
  ASSERT_EQ(FrameRecord::Of("characters").draws.size(), 1u);
  EXPECT_EQ(FrameRecord::Of("characters").draws[0].renderer, glass);
  EXPECT_EQ(FrameRecord::Of("all").globals.floats.at("count"), 1);
  EXPECT_EQ(FrameRecord::Of("characters").globals.floats.at("count"), 2);
}

}  // namespace
