/*
 * Checks how a path becomes a bundle name and which sets of rules are refused. Both helpers go
 * through Initialize, and the manager keeps the rules statically, so a later MatchRule call
 * answers from the set installed last. BundleOf works with a single rule, while ErrorOf turns a
 * refusal into its text and leaves accepted rules in place for the test to query.
 */
#include "Common.h"
#include "mordane/resources/BuildRules.h"

using namespace Mordane;

namespace {

std::string BundleOf(const std::string& folder, BuildRuleType type, const std::string& path) {
  BuildRuleAsset config;
  config.Rules = {{folder, type, {}}};
  BuildRuleManager::Initialize(config);
  // MatchRule returns null for a path that no rule covers, so the path given here must lie under
  // the folder.
  return BuildRuleManager::MatchRule(path)->GetBundleName(path);
}

std::string ErrorOf(const std::vector<BuildRuleConfig>& rules) {
  BuildRuleAsset config;
  config.Rules = rules;
  try {
    BuildRuleManager::Initialize(config);
  } catch (const BuildRuleException& error) {
    return error.what();
  }
  return "";
}

}  // namespace

TEST(BuildRule, NamesBundlesByTheKindOfRule) {
  using enum BuildRuleType;
  // The folder text is joined to the chosen name without adding a slash. With "assets/res/scene/"
  // the rest of the path is "a/b/x.png" and its second part, b, gives "scene/b". Without the final
  // slash the rest starts with an empty part, so the second one is a, and the result is "scenea".
  const struct {
    const char* folder;
    BuildRuleType type;
    const char* path;
    const char* bundle;
  } cases[] = {
      {"assets/res/ui", TopFolderPath, "assets/res/ui/login/btn.png", "assets/res/ui.orbel3d"},
      {"assets/res/ui", TopSubFolderPath, "assets/res/ui/login/a/btn.png", "assets/res/ui/login.orbel3d"},
      {"assets/res/ui", TopSubFolderPath, "assets/res/ui/btn.png", "assets/res/ui/btn.png.orbel3d"},
      {"assets/res/scene/", TopSubSubFolderPath, "assets/res/scene/a/b/x.png", "assets/res/scene/b.orbel3d"},
      {"assets/res/scene", TopSubSubFolderPath, "assets/res/scene/a/b/x.png", "assets/res/scenea.orbel3d"},
      {"assets/res/ui", FileFolderPath, "assets/res/ui/login/btn.png", "assets/res/ui/login.orbel3d"},
      {"assets/res/curveconfig/curve_configs.asset", FilePath, "assets/res/curveconfig/curve_configs.asset",
       "assets/res/curveconfig/curve_configs.orbel3d"},
      {"assets/res/ui", static_cast<BuildRuleType>(9), "assets/res/ui/x.png", "assets/res/ui/x.png.orbel3d"},
  };
  for (const auto& [folder, type, path, bundle] : cases) EXPECT_EQ(BundleOf(folder, type, path), bundle);

  // With a single folder below the rule's folder there is no second level to name the bundle
  // after, which is an error and not a fallback.
  EXPECT_THROW(BundleOf("assets/res/scene/", TopSubSubFolderPath, "assets/res/scene/a/x.png"), BuildRuleException);
  EXPECT_EQ(BuildRuleManager::MatchRule("assets/other/x.png"), nullptr);
}

TEST(BuildRule, ChildRulesCoverTheirFolders) {
  using enum BuildRuleType;
  // An empty text means that the rules were accepted. They stay installed for the lookups below,
  // where the child rule wins for login and the parent still serves shop.
  EXPECT_EQ(ErrorOf({{"assets/res/ui", TopFolderPath, {{"assets/res/ui/login", FilePath}}}}), "");
  const auto bundleOf = [](const std::string& path) { return BuildRuleManager::MatchRule(path)->GetBundleName(path); };
  EXPECT_EQ(bundleOf("assets/res/ui/login/a.png"), "assets/res/ui/login/a.orbel3d");
  EXPECT_EQ(bundleOf("assets/res/ui/shop/a.png"), "assets/res/ui.orbel3d");
}

TEST(BuildRule, RefusesOverlappingRules) {
  using enum BuildRuleType;
  EXPECT_EQ(ErrorOf({{"assets/res/ui", FilePath, {}}, {"assets/res/ui/login", FilePath, {}}}),
            "重复设置打包规则 path = assets/res/ui/login (a build rule covers these files already)");
  EXPECT_EQ(ErrorOf({{"assets/res/ui", FilePath, {{"assets/res/fx", FilePath}}}}),
            "子规则不属于父规则，添加子规则失败 (the child rule is for a folder outside its parent)");
  // Folders are compared as text: "assets/res/ui/a" is the beginning of "assets/res/ui/ab", so the
  // two are refused as siblings.
  EXPECT_EQ(ErrorOf({{"assets/res/ui", FilePath, {{"assets/res/ui/a", FilePath}, {"assets/res/ui/ab", FilePath}}}}),
            "存在重叠规则，添加子规则失败 (two child rules cover the same files)");
}
