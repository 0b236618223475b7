/*
 * Checks curve lookup by ID, first with a small asset given as JSON and then with the game's own
 * packed content. CurveManager lives in a singleton, so the tests reset the singletons before they
 * fill it and again at the end.
 */
#include "Common.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/files/Json.h"
#include "mordane/engine/objects/World.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/host/Packer.h"
#include "mordane/host/SourceFolder.h"
#include "mordane/resources/CurveManager.h"

using namespace Mordane;

TEST(CurveManager, KnowsTheCurvesOfAnAsset) {
  Mordane::Corvane::ResetSingletons();
  EXPECT_EQ(CurveManager::Evaluate(1, 0.5f), 0);
  const auto asset = FromJson<Ref<CommonCurveAsset>>(R"({"CurveDatas": [
    {"ID": 1, "Curve": {"keys": [[0, 0, 0, 2], [1, 2, 2, 0]]}},
    {"ID": 7, "Curve": {"keys": [[0, 5, 0, 0]]}},
    {"ID": 1, "Curve": {"keys": []}},
    {"ID": 8, "Curve": {"keys": [[0, 5, 0, 0]]}}]})",
                                                     "curves");
  EXPECT_THROW(CurveManager::Initialize(*asset), std::runtime_error);
  // ID 1 runs from 0 to 2 with slope 2, so its middle is 1, and the empty duplicate has not
  // replaced it. Loading stopped at that duplicate: 7 was read before it, but 8 comes after it and
  // gives 0 like the unknown ID 0.
  for (const auto& [id, value] : {std::pair{1, 1.0f}, {7, 5.0f}, {8, 0.0f}, {0, 0.0f}})
    EXPECT_FLOAT_EQ(CurveManager::Evaluate(id, 0.5f), value) << id;
  Mordane::Corvane::ResetSingletons();
}

TEST(CurveManager, LoadsTheCurvesOfTheGame) {
  const TemporaryFolder folder;
  Application::packagedFolder = folder / "packaged";
  PackContent({SourceFolder() + "/content"}, Application::packagedFolder);
  // This folder does not exist, so the curves have to come from the packaged one.
  Application::persistentFolder = folder / "none";
  Mordane::Corvane::ResetSingletons();
  CurveManager::Initialize();
  EXPECT_FLOAT_EQ(CurveManager::Evaluate(1, 0.25f), 0.25f);
  EXPECT_THROW(CurveManager::Initialize(), std::runtime_error);
  World::Clear();
  Mordane::Corvane::ResetSingletons();
}
