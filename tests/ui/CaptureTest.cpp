/*
 * Takes pictures through ScreenShot and ScreenShot_UICamera, plays a video through
 * VideoController, and checks the pixels and callbacks that come back. The fixture sets up a small
 * screen and two cameras, and Painter gives each camera's picture a mark of its own. Captures are
 * delivered while frames run, so a test requests them with Keep, calls Steps and then reads the
 * pictures.
 */
#include "mordane/engine/render/FrameRecord.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/presentation/cameras/CameraManager.h"
#include "mordane/ui/ScreenShot.h"
#include "mordane/ui/VideoController.h"
#include "shared/UIFixture.h"

namespace Mordane {
namespace {

// For the UI camera, paints the pixel at (2, 1) of its target green. For any other camera, paints the pixel at (1, 1)
// red. The lower left pixel is (0, 0).
struct Painter final : RenderPass {
  Painter() : RenderPass(AfterOpaques) {}
  void Execute(RenderContext& context) override {
    RenderTexture* target = context.camera.targetTexture.Get();
    const int isUI = context.camera.GetSceneObject().GetName() == "UICamera";
    // Rows are stored from the top, so height - 2 is the second row from below. isUI moves both
    // the column and the color channel: in a 16 by 8 target the red byte is (6 * 16 + 1) * 4 = 388
    // and the green one (6 * 16 + 2) * 4 + 1 = 393.
    if (target) target->pixels[static_cast<size_t>(((target->height - 2) * target->width + 1 + isUI) * 4 + isUI)] = 255;
  }
};

class UICaptureTest : public UIFixture {
 protected:
  UICaptureTest() {
    Screen::SetResolution(16, 8, false);
    main.backgroundColor = {0, 0, 1, 0};
    ui.renderType = CameraRenderType::Overlay;
    SceneObject::Create("cameras").AddComponent<CameraManager>();
    RenderPipeline::Get().AddCameraHandler(
        [painter = New<Painter>()](RenderContext& context) { context.Enqueue(*painter); });
    FrameRecord::SwitchOn(true);
  }
  ~UICaptureTest() override {
    // The captures must have given back the temporary textures they borrowed.
    EXPECT_EQ(RenderTexture::temporaryCount, lentBefore);
    FrameRecord::SwitchOn(false);
    // Shared by all tests. The one for the device panel in HudTest.cpp expects 1920x1080.
    Screen::SetResolution(1920, 1080, false);
  }

  CaptureCallback Keep() {
    return [this](Texture* picture) { pictures.emplace_back(picture); };
  }
  static std::string Pixel(const Ref<Texture>& picture, int x, int y) {
    // Turns y around, as rows are stored from the top: in a 4 by 4 picture, (1, 1) starts at byte
    // (2 * 4 + 1) * 4 = 36.
    const auto first = picture->pixels.begin() + ((picture->height - 1 - y) * picture->width + x) * 4;
    return fmt::format("{:02x}", fmt::join(first, first + 4, ""));
  }

  // Members are initialized before the constructor's body runs, so both cameras exist when it sets
  // them up and adds the CameraManager.
  Camera& main = SceneObject::Create("Camera").AddComponent<Camera>();
  Camera& ui = SceneObject::Create("UICamera").AddComponent<Camera>();
  const int lentBefore = RenderTexture::temporaryCount;
  std::vector<Ref<Texture>> pictures;
};

TEST_F(UICaptureTest, SizedCapturesTakeTheLowerLeftOfWhatTheCamerasDraw) {
  ScreenShot::GetSceneScreenShot(4, 4, Keep());
  ScreenShot::GetScreenShot({&main, nullptr, &ui}, 32, 32, Keep());
  EXPECT_TRUE(pictures.empty());
  Steps();
  // Painter sets one channel and leaves the blue background in the others, so its red mark reads
  // ff00ff and its green one 00ffff.
  EXPECT_EQ(Pixel(pictures.at(0), 1, 1) + " " + Pixel(pictures[0], 2, 1), "ff00ffff 0000ffff");
  EXPECT_EQ(Pixel(pictures.at(1), 1, 1) + " " + Pixel(pictures[1], 2, 1), "ff00ffff 00ffffff");
  // The picture is larger than the 16 by 8 screen, and what lies beyond is opaque black.
  EXPECT_EQ(Pixel(pictures[1], 20, 20), "000000ff");
  EXPECT_EQ(ui.renderType, CameraRenderType::Overlay);
  EXPECT_EQ(ui.clearFlags, CameraClearFlags::Skybox);
  EXPECT_FALSE(main.targetTexture.Raw() || ui.targetTexture.Raw());

  Lua(R"(Mordane.ScreenShot.GetSceneScreenShot(2, 2, {"table"}, Hear "shot")
         Mordane.ScreenShot.GetSceneScreenShot(0, -5, Hear "empty")
         Mordane.ScreenShot.GetSceneScreenShot(true, Hear "early"))");
  Steps();
  EXPECT_EQ(Heard(), "shot table Texture|empty nil|early nil");
  // Taken out of the list as they are expected: two of the three calls above end in nil.
  EXPECT_EQ(std::exchange(errors, {}).size(), 2u);
}

TEST_F(UICaptureTest, TheSharedTextureIsOverwrittenAndMayBeBlurred) {
  GameConfig::GetInstance().UISpecialMaterials = {nullptr, nullptr, New<Material>()};
  GameConfig::GetInstance().UISpecialMaterials[2]->shader = "Blur";
  // Both rounds read pictures[0], which shows that the second capture writes into the first one's
  // texture. Blurring spreads the red pixel over its neighbors, a quarter each: 255 / 4 rounds to
  // 64, or 40 in hex.
  for (const bool blur : {false, true}) {
    ScreenShot::SetDefaultTextureSize(8, 8);
    ScreenShot::GetSceneScreenShot(blur, Keep());
    Steps();
    EXPECT_EQ(Pixel(pictures.at(0), 1, 1), blur ? "4000ffff" : "ff00ffff");
    EXPECT_EQ(Pixel(pictures[0], 0, 0), blur ? "4000ffff" : "0000ffff");
  }
  EXPECT_EQ(FrameRecord::cameras.back().FindPass("Copy")->material.shader, "Blur");
  // A new size destroys the shared texture, and references to it then test as false. Setting the
  // same size again, as the loop does, keeps it.
  ScreenShot::SetDefaultTextureSize(4, 4);
  EXPECT_FALSE(pictures[0]);
}

TEST_F(UICaptureTest, AUICameraKeepsItsFirstTexture) {
  auto& shots = Box<ScreenShot_UICamera>("shots", {});
  shots.UICamera = &ui;
  // 4.5 is cut down to 4. The later 8 has no effect, since the texture already exists.
  for (const float side : {4.5f, 8.0f}) {
    shots.TextureSize = {side, side};
    shots.GetSceneScreenShot(Keep());
    Steps();
    EXPECT_EQ(pictures.back(), pictures.at(0));
    EXPECT_EQ(pictures[0]->width, 4);
    EXPECT_EQ(Pixel(pictures[0], 2, 1), "00ff00ff");
    EXPECT_FALSE(ui.IsEnabled());
  }
  shots.GetSceneObject().DestroyImmediate();
  EXPECT_FALSE(pictures[0]);
}

TEST_F(UICaptureTest, PicturesThatScriptsUseNoMoreTakeNoMemory) {
  // The table holds its values weakly, so it counts the pictures without keeping them alive. At 4
  // bytes a pixel each takes 1 MiB, and the loop never asks Lua to collect.
  Lua(R"(
    live = setmetatable({}, {__mode = "v"})
    function Shoot() Mordane.ScreenShot.GetSceneScreenShot(512, 512, function(shot) live[#live + 1] = shot end) end
    function CountLive() local count = 0 for _ in pairs(live) do count = count + 1 end return count end)");
  for (int i = 0; i < 100; ++i) {
    CallScript("Shoot");
    Steps();
  }
  EXPECT_LT(CallScript<int>("CountLive"), 20);

  const Ref<RenderTexture> lent = RenderTexture::GetTemporary(512, 512);
  RenderTexture::ReleaseTemporary(lent.Get());
  EXPECT_EQ(lent.Raw()->pixels.capacity(), 0u) << "a script may still refer to it";
}

TEST_F(UICaptureTest, AVideoCallsBackAtItsStartAndOnceAtItsEnd) {
  Application::resourcesFolder = folder / "resources";
  WriteFile(folder / "resources/videos/opening.json", R"({"frameCount": 30, "frameRate": 20})");
  // Of 30 frames, 10 are skipped. The other 20 last one second at 20 a second, and the end comes
  // 10 steps after the start.
  Make(R"({"name": "video", "components": [{"type": "VideoController", "path": "videos/opening", "skipFrame": 10}]})");
  struct Moment {
    const char* script;
    int steps;
    const char* heard;
  };
  // A second Play replaces the first one's callback, and Stop prevents the end from being
  // reported. An end callback is used up when called, but may set the next one and play again. A
  // missing file is an error, an empty path is not.
  for (const auto& [script, steps, heard] : std::vector<Moment>{
           {R"(video = Part("video", "VideoController") video:Stop() video:OnEndCallback({"t"}, Hear "end"))", 0, ""},
           {R"(video:Play({"t"}, Hear "first") video:Play({"t"}, Hear "start"))", 1, "start t"},
           {"", 9, ""},
           {"", 1, "end t"},
           {R"(video:Play({"t"}, Hear "again"))", 20, "again t"},
           {R"(video:OnEndCallback({"t"}, Hear "end") video:Play({}, function() video:Stop() end))", 20, ""},
           {R"(video:OnEndCallback({}, function() video:OnEndCallback({"t"}, Hear "next") video:Play() end)
               video:Play())",
            30, "next t"},
           {R"(video.path = "videos/missing" assert(not pcall(video.Play, video))
               video.path = "" video:Play({"t"}, Hear "never"))",
            20, ""}}) {
    Lua(script);
    Steps(steps);
    EXPECT_EQ(Heard(), heard) << script;
  }
}

}  // namespace
}  // namespace Mordane
