#include "Common.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/files/BundleStore.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/objects/Template.h"
#include "mordane/engine/render/Picture.h"

using namespace Mordane::Engine;

namespace {

constexpr const char* ScriptModule(const void*) { return "Test"; }
using Mordane::Engine::TypeInfoOf;

struct Weather : Counted {
  int wind = 0;
};
DESCRIBE(Weather, wind)

Ref<Texture> MakePicture() {
  auto picture = New<Texture>();
  picture->width = 2;
  picture->height = 1;
  picture->pixels = {255, 0, 0, 255, 1, 2, 3, 4};
  return picture;
}

class BundleStore : public ::testing::Test {
 protected:
  TemporaryFolder folder;
  const std::string file = folder / "weather.orbel3d";

  void Write(const std::map<std::string, std::string>& assets) { Bundle::Write(file, assets); }
};

}  // namespace

TEST_F(BundleStore, LoadsAssetsAsTheWantedType) {
  Write({{"assets/storm.asset", R"({"wind": 9})"},
         {"assets/list.bytes", std::string("a\0b", 3)},
         {"assets/dot.png", EncodePng(*MakePicture())},
         {"assets/dog.prefab", R"({"name": "Dog"})"},
         {"assets/scenes/hall/hall.scene", "{}"}});
  auto bundle = Bundle::Open(file);
  WriteFile(file, "replaced");  // an update must not disturb an open bundle

  const auto storm = bundle->Load<Weather>("assets/storm.asset");
  EXPECT_EQ(storm->wind, 9);
  EXPECT_EQ(bundle->Load<Weather>("assets/storm.asset"), storm);
  EXPECT_EQ(bundle->Load<TextAsset>("assets/list.bytes")->bytes, std::string("a\0b", 3));
  EXPECT_EQ(bundle->Load<Texture>("assets/dot.png")->pixels, MakePicture()->pixels);
  EXPECT_EQ(bundle->Load<Sprite>("assets/dot.png")->size, (Vector2{2, 1}));
  EXPECT_EQ(bundle->Load<Template>("assets/dog.prefab")->name, "Dog");
  EXPECT_FALSE(bundle->Load<Weather>("assets/sun.asset"));
  EXPECT_EQ(bundle->GetAssetPaths().size(), 5u);
  EXPECT_TRUE(Bundle::FindScene("hall").second.ends_with("/hall.scene"));

  const auto list = bundle->Load<TextAsset>("assets/list.bytes");
  bundle->Close(true);
  EXPECT_FALSE(bundle);
  EXPECT_FALSE(storm);
  EXPECT_FALSE(list);
  EXPECT_THROW(Bundle::FindScene("hall"), std::runtime_error);
}

TEST_F(BundleStore, AssetsMayOutliveTheirBundle) {
  Write({{"assets/storm.asset", R"({"wind": 9})"}});
  auto bundle = Bundle::Open(file);
  const auto storm = bundle->Load<Weather>("assets/storm.asset");
  bundle->Close(false);
  ASSERT_TRUE(storm);
  EXPECT_EQ(storm->wind, 9);
}

TEST_F(BundleStore, OpensLaterInTheNextFrame) {
  Write({{"assets/storm.asset", "{}"}});
  const BundleRequest request = Bundle::OpenLater(file);
  EXPECT_FALSE(request.IsDone());
  ++Time::frame;
  ASSERT_TRUE(request.IsDone());
  EXPECT_TRUE(request.Take()->Load<Weather>("assets/storm.asset"));
}

TEST_F(BundleStore, ErrorsNameBundleAndAsset) {
  const auto errorOf = [](auto&& action) -> std::string {
    try {
      action();
    } catch (const std::exception& error) {
      return error.what();
    }
    return "";
  };
  EXPECT_NE(errorOf([&] { Bundle::Open(file); }).find(file), std::string::npos);

  Write(
      {{"assets/bad.asset", R"({"wind": "x"})"}, {"assets/cut.asset", R"({"wind")"}, {"assets/dot.png", "no picture"}});
  const auto bundle = Bundle::Open(file);
  EXPECT_EQ(errorOf([&] { bundle->Load<Weather>("assets/bad.asset"); }),
            file + ": assets/bad.asset: wind: expected a whole number, not the text 'x'");
  EXPECT_TRUE(errorOf([&] { bundle->Load<Weather>("assets/cut.asset"); }).starts_with(file + ": assets/cut.asset: "));
  EXPECT_TRUE(errorOf([&] { bundle->Load<Texture>("assets/dot.png"); }).starts_with(file + ": assets/dot.png: "));

  // One wrong bit in the packed bytes of an entry.
  Write({{"assets/list.bytes", "some text that is long enough"}});
  std::string bytes = ReadFile(file);
  bytes[bytes.find("assets/list.bytes") + 17 + 8] ^= 1;
  WriteFile(file, bytes);
  const auto damaged = Bundle::Open(file);
  EXPECT_TRUE(
      errorOf([&] { damaged->Load<TextAsset>("assets/list.bytes"); }).starts_with(file + ": assets/list.bytes: "));

  WriteFile(file, bytes.substr(0, bytes.size() / 2));
  EXPECT_TRUE(errorOf([&] { Bundle::Open(file); }).starts_with(file + ": "));
}
