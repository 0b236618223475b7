#include "mordane/engine/Application.h"
#include "mordane/engine/render/FrameRecord.h"
#include "mordane/presentation/scene/BrushSettings.h"
#include "mordane/presentation/scene/TerrainDetailLayer.h"
#include "shared/BundleFixture.h"
#include "shared/CameraStage.h"

using namespace Mordane;

namespace {

class GrassTest : public BundleFixture {
 protected:
  GrassTest() { FrameRecord::SwitchOn(true); }
  ~GrassTest() override { FrameRecord::SwitchOn(false); }

  // The layer's object stands at x = 100.
  static TerrainDetailLayer& Grow(const std::string& group, int blocks = 1) {
    const auto data = FromJson<Ref<TerrainDetailData>>(
        R"({"grassLayer": 9, "grassGroupDatas": [null, {)" + group + R"(, "grassDatas": [{
      "localPositions": [[1, 0, 0], [2, 0, 0]], "localScales": [[3, 3, 3]], "localRotations": [[0, 2, 0, 0]],
      "originColors": [[1, 0.5, 0, 1], [1, 1, 1, 1]], "lightmapColors": [[1, 1, 1, 0.5], [1, 1, 1, 1]]}]}]})",
        "grass");
    std::vector<GrassData>& all = data->grassGroupDatas[1]->grassDatas;
    for (int i = 1; i < blocks; ++i) all.emplace_back(GrassData(all[0])).localBounds.center.z = static_cast<float>(i);
    auto& layer = SceneObject::Create("terrain").AddComponent<TerrainDetailLayer>();
    layer.GetSceneObject().SetPosition({100, 0, 0});
    layer.detailData = data;
    layer.ReinitBatchRendererGroup();
    return layer;
  }
  const std::vector<CameraRecord::Batch>& SeenFrom(float distance) {
    view.SetFocusPosition({100 + distance, 70, 0});
    cameras.SwitchCameraState(1, true);
    World::Step(0.05f);
    return FrameRecord::Of("Camera").batches;
  }

  CameraManager& cameras = AddCameras();
  CameraState_TimelineOnly& view = AddCameraState<CameraState_TimelineOnly>(1, "view");
};

TEST_F(GrassTest, EachDistanceShowsItsLevelOfDetail) {
  const std::string one = R"("meshGroup": [{"name": "a"}], "lodMetrics": [20, 40])",
                    three = R"("meshGroup": [{"name": "a"}, {"name": "b"}, {"name": "c"}], "lodMetrics": [10, 25])",
                    gap = R"("meshGroup": [{"name": "a"}, null, {"name": "c"}], "lodMetrics": [10, 25])";
  const std::tuple<std::string, float, std::string> cases[] = {{one, 39, "a"},   {one, 40, ""},     {three, 9, "a"},
                                                               {three, 10, "b"}, {three, 900, "c"}, {gap, 10, ""},
                                                               {gap, 25, "c"}};
  for (const auto& [group, distance, shown] : cases) {
    TerrainDetailLayer& layer = Grow(group);
    std::string names;
    for (const CameraRecord::Batch& drawn : SeenFrom(distance)) names += drawn.batch->mesh->name;
    EXPECT_EQ(names, shown) << group << " at " << distance;
    layer.GetSceneObject().Destroy();
    EXPECT_TRUE(SeenFrom(distance).empty());
  }
}

TEST_F(GrassTest, ManyBlocksAreCulledSideBySideWithTheirPlacesAndColors) {
  TerrainDetailLayer& layer = Grow(R"("meshGroup": [{}], "lodMetrics": [700])", 1000);
  cameras.UICamera->cullingMask = 1 << 5;
  for (int i = 0; i < 20; ++i) ASSERT_EQ(SeenFrom(0).size(), 700u);
  EXPECT_TRUE(FrameRecord::Of("UICamera").batches.empty());
  const CameraRecord::Batch drawn = SeenFrom(0).back();
  EXPECT_EQ(drawn.visibleIndices, (std::vector{0, 1}));
  ExpectNear(drawn.batch->matrices[0].MultiplyPoint(Right), {98, 0, 0});
  ExpectNear(drawn.batch->matrices[1].MultiplyPoint(Right), {103, 0, 0});
  const Vector4 color = drawn.batch->properties.at("_Color")[0];
  ExpectNear({color.x, color.y, color.z}, {0.5310f, 0.1156f, 0}, 1e-3f);

  layer.SetEnabled(false);
  EXPECT_TRUE(SeenFrom(0).empty());
  layer.detailData->grassGroupDatas[1]->grassDatas[0].lightmapColors.pop_back();
  layer.SetEnabled(true);
  EXPECT_TRUE(SeenFrom(0).front().batch->properties.empty()) << "a color is missing";
  layer.SetEnabled(false);
  Application::device.supportsInstancing = false;
  layer.SetEnabled(true);
  Application::device.supportsInstancing = true;
  EXPECT_TRUE(SeenFrom(0).empty() && !layer.IsEnabled());
}

TEST_F(GrassTest, APainterReplacesBlocksAndGroups) {
  TerrainDetailData& data = *Grow(R"("brushName": "Fern", "meshGroup": [{}, {}, {}])").detailData;
  ASSERT_EQ(data.FindGrassGroupIndex("fERN"), 1);
  GrassData block;
  block.localPositions.resize(5);
  for (const int ix : {0, 4, 4}) {
    block.ix = ix;
    data.grassGroupDatas[1]->SetGrassData(block);
  }
  EXPECT_EQ(data.GetTotalGrassBlocksWithLods(), 6);
  EXPECT_EQ(data.GetTotalGrassInstancesWithLods(), 30);
  data.SetGrassGroup(7, New<GrassGroupData>());
  for (const int index : {0, 2}) data.RemoveGrassGroup(index);
  EXPECT_EQ(data.grassGroupDatas.size(), 2u);
  EXPECT_EQ(data.FindGrassGroupIndex(""), -1);
}

TEST_F(GrassTest, TheBrushFollowsItsTextures) {
  const auto pixel = [](uint8_t red, uint8_t green, uint8_t blue) {
    const Ref<Texture> texture = New<Texture>();
    texture->width = texture->height = 1;
    texture->pixels = {red, green, blue, 255};
    return texture;
  };
  BrushSettings brush;
  brush.MinRotation.y = 100;
  brush.MaxScale = {3, 5, 1};
  brush.SetTransformMask(pixel(0, 255, 51));
  const Vector4 params = brush.GetScaleRotationParams({});
  EXPECT_GT(params.x, 100) << "by chance, not by the mask";
  ExpectNear({params.y, params.z, params.w}, {5, 1.4f, 0});
  EXPECT_NEAR(BrushSettings::HueLerp(0.9f, 0.8f, 1), 0.2, 1e-5);
  EXPECT_NEAR(BrushSettings::HSVLerp(0.2f, 0.4f, 0.5f), 0.2, 1e-5);
  EXPECT_NEAR(BrushSettings::HSVLerp(0.9f, 0.4f, 0), 0.6, 1e-5);

  brush.UseDynamicColor = true;
  brush.Color = {0.2f, 0.8f, 0.4f, 0.5f};
  brush.BackColor = {0.9f, 0.1f, 0.3f, 1};
  EXPECT_EQ(brush.GetBrushColor({}), brush.Color);
  EXPECT_EQ(errors, std::vector<std::string>{"[grass] 需要指定抖动笔刷图案 (VibrationTex is not set)"});
  const struct {
    uint8_t pattern;
    float back, hue, value;
    Vector3 color;
  } cases[] = {{255, 1, 0, 0, {0.2f, 0.8f, 0.4f}},
               {0, 1, 0, 0, {0.9f, 0.1f, 0.3f}},
               {255, 0, 1, 0, {0.8f, 0.2f, 0.6f}},
               {0, 0, 0, 0.6f, {0.1f, 0.4f, 0.2f}}};
  for (const auto& c : cases) {
    brush.SetVibrationTex(pixel(c.pattern, 0, 0));
    std::tie(brush.ForeBackVibrationFactor, brush.HVibrationFactor, brush.VVibrationFactor) =
        std::tuple(c.back, c.hue, c.value);
    const Color color = brush.GetBrushColor({});
    ExpectNear({color.r, color.g, color.b}, c.color);
    EXPECT_EQ(color.a, 0.5f);
  }
  brush.Reset();
  EXPECT_TRUE(brush.Radius == 5 && !brush.GetVibrationTex() && brush.GetTransformMask());
}

}  // namespace
