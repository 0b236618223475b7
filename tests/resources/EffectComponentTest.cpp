/*
 * Runs the effect components in a stepped world and checks what they do to lines, trails,
 * particles and transforms. Show builds an effect from JSON, Steps moves time forward, and
 * ShowAgain hides and shows the object as a reused effect would be. The tests change state between
 * these calls, because several components react on being shown and finish their work in a later
 * step. The last test drives the particle functions from Lua.
 */
#include "mordane/engine/objects/Template.h"
#include "mordane/engine/render/RenderPipeline.h"
#include "mordane/resources/EffectComponents.h"
#include "mordane/start/LuaBinder.h"
#include "shared/FightFixture.h"

using namespace Mordane;

namespace {

class EffectComponentTest : public FightFixture {
 protected:
  static SceneObject& Show(const std::string& component, const std::string& children = "") {
    LuaBinder::RegisterAllTypes();
    // Doubled braces are literal ones for fmt. The component text is the inside of a JSON object,
    // and the children are the inside of an array, so both may hold several entries separated by
    // commas.
    const std::string json =
        fmt::format(R"({{"name": "effect", "components": [{{{}}}], "children": [{}]}})", component, children);
    return Template::Parse(json, "effect")->Instantiate();
  }
  static void Steps(int count, float seconds = 0.05f) {
    for (int i = 0; i < count; ++i) World::Step(seconds);
  }
  static void ShowAgain(SceneObject& effect) {
    effect.SetActive(false);
    effect.SetActive(true);
  }
};

TEST_F(EffectComponentTest, ALaserFollowsItsEndsNowAndThen) {
  SceneObject& effect = Show(R"("type": "LaserEffect", "EndEffect": "spark")", R"({"name": "spark"},
      {"name": "core", "components": [{"type": "LineRenderer"}]}, {"name": "glow", "components": [{"type": "LineRenderer"}]})");
  auto& laser = *effect.GetComponent<LaserEffect>();
  const auto lines = effect.GetComponentsInChildren<LineRenderer>();
  laser.Initialize(Up, Right);
  // The end moves after Initialize, so the lines show it only at the next refresh. After 0.06
  // seconds they still have the old end, and after 0.11 seconds they have the new one.
  laser.EndPoint = Forward;
  // An extra point shows whether a refresh leaves the rest of the line alone: the count must still
  // be 3 afterwards.
  lines[1]->positions.push_back({});
  Steps(2, 0.03f);
  EXPECT_EQ(lines[0]->positions, (std::vector{Up, Right}));
  Steps(1);
  EXPECT_EQ(lines[0]->positions, (std::vector{Up, Forward}));
  EXPECT_EQ(lines[1]->positions.size(), 3u);
  EXPECT_EQ(effect.FindChild("spark")->GetPosition(), Forward);
}

TEST_F(EffectComponentTest, LightningKeepsItsJagsHoweverLongItStands) {
  SceneObject& effect =
      Show(R"("type": "LightningChain", "EnableNoise": true, "NoiseSegmentLength": 2, "NoiseSpeed": 0)",
           R"({"name": "far", "position": [500, 0, 0]})");
  const auto& line = effect.AddComponent<LineRenderer>();
  auto& chain = *effect.GetComponent<LightningChain>();
  chain.Initialize(effect, *effect.FindChild("far"));
  for (int i = 0; i < 200; ++i) {
    const float before = chain.NoiseSegmentLength;
    Steps(1);
    // The segment length has to change in each step and yet stay within 1 of the configured 2. If
    // the changes added up, 200 steps would give it time to drift out of that range.
    ASSERT_TRUE(chain.NoiseSegmentLength != before && chain.NoiseSegmentLength >= 1 && chain.NoiseSegmentLength <= 3);
    // Lengths from 1 to 3 would cut 500 units into 166 to 500 pieces, but the line keeps 23
    // points, so its size does not grow with the distance.
    ASSERT_EQ(line.positions.size(), 23u);
  }
}

TEST_F(EffectComponentTest, AnEffectThatIsShownAgainDrawsNoStreak) {
  const std::string parts =
      R"({"name": "tail", "components": [{"type": "TrailRenderer"}, {"type": "ParticleSystem"}]})";
  for (const bool isParticle : {false, true}) {
    SceneObject& effect = Show(fmt::format(R"("type": "TrailEffectReset", "IsParticle": {})", isParticle), parts);
    auto& trail = *effect.GetComponentInChildren<TrailRenderer>();
    auto& particles = *effect.GetComponentInChildren<ParticleSystem>();
    ShowAgain(effect);
    // In trail mode the trail is off from the moment of showing until the next step, which empties
    // it and turns it on again. In particle mode the trail is left alone and the step removes the
    // particles.
    EXPECT_EQ(trail.IsEnabled(), isParticle);
    trail.positions = {Up};
    particles.particleCount = 5;
    Steps(1);
    EXPECT_TRUE(trail.IsEnabled());
    EXPECT_EQ(trail.positions.empty(), !isParticle);
    EXPECT_EQ(particles.particleCount == 0, isParticle);
  }
}

TEST_F(EffectComponentTest, FragmentsComeBackTogether) {
  SceneObject& effect = Show(R"("type": "ShatterAutoDestroy")", R"({"name": "center"},
      {"name": "shard", "position": [1, 0, 0], "components": [{"type": "MeshRenderer"}]})");
  SceneObject &center = *effect.FindChild("center"), &shard = *effect.FindChild("shard");
  // These 0.75 seconds are longer than the 0.5 after which the center is hidden, so the second
  // showing has to bring it back and restart the clock. Steps of 0.125 add up to 0.5 exactly in
  // binary.
  Steps(6, 0.125f);
  shard.SetLocalPosition({9, 9, 9});
  ShowAgain(effect);
  EXPECT_EQ(shard.GetLocalPosition(), Right);
  Steps(3, 0.125f);
  EXPECT_TRUE(center.IsActive());
  Steps(1, 0.125f);
  EXPECT_FALSE(center.IsActive());
}

TEST_F(EffectComponentTest, ASteadyRotationGoesAllTheWayRoundInRealTime) {
  const SceneObject& effect = Show(R"("type": "AutoRotate", "Speed": [400, 0, 0])");
  // With the time scale at 0 the object turns only if real time is used: 9 steps of 0.05 seconds
  // at 400 degrees a second make 180 degrees. That leads past 90 degrees about the x axis, where
  // pitch angles read back from a rotation fold over.
  Time::scale = 0;
  Steps(9);
  ExpectNear(effect.GetForward(), -Forward);
}

TEST_F(EffectComponentTest, ThePictureIsCopiedWhileAnyEffectWantsIt) {
  SceneObject& first = Show(R"("type": "CopyColor")");
  EXPECT_TRUE(RenderPipeline::Get().requiresOpaqueTexture);
  SceneObject& second = Show(R"("type": "CopyColor")");
  // One effect stops wanting the picture by being hidden and the other by being destroyed. The
  // flag may fall only when the last of them is gone.
  first.SetActive(false);
  EXPECT_TRUE(RenderPipeline::Get().requiresOpaqueTexture);
  second.DestroyImmediate();
  EXPECT_FALSE(RenderPipeline::Get().requiresOpaqueTexture);
}

TEST_F(EffectComponentTest, ScriptsPlayAndScaleAllParticlesOfAnEffect) {
  Show(R"("type": "ParticleSystem", "scalingMode": "Shape")", R"(
      {"name": "own", "components": [{"type": "ParticleSystem"}]},
      {"name": "hidden", "active": false, "components": [{"type": "ParticleSystem"}]},
      {"name": "whole", "components": [{"type": "ParticleSystem", "scalingMode": "Hierarchy"}]},
      {"name": "late", "components": [{"type": "ParticleSystem"}]})");
  // Scaling multiplies, so two calls with 2 give 4. The path "." finds the effect itself, which
  // changes both its shape scale and its transform. The child late is set up like own but comes
  // after hidden and whole, and is not scaled, so the order of the children matters. Resume wakes
  // paused systems but not stopped ones, while PlayWithTime also starts those.
  Lua(R"(
    local particles, effect = Mordane.ParticleSystemUtility, Engine.SceneObject.Find("effect")
    local function Scale(name) return effect:FindChild(name).localScale.y end
    for _ = 1, 2 do particles.SetScale(effect, 1, 2, 1) end
    assert(effect:GetComponent("ParticleSystem").shapeScale.y == 4 and Scale "own" == 4 and Scale "." == 4)
    assert(Scale "hidden" == 1 and Scale "whole" == 1 and Scale "late" == 1)

    local late, Playing, Paused, Stopped = effect:FindChild("late"):GetComponent("ParticleSystem"), 0, 1, 2
    particles.Pause(effect) assert(late.state == Paused)
    particles.Resume(effect) assert(late.state == Playing)
    particles.Stop(effect, true) particles.Resume(effect) assert(late.state == Stopped)
    particles.PlayWithTime(effect, 3) assert(late.state == Playing and late.time == 3))");
}

}  // namespace
