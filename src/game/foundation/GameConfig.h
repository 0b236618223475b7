#pragma once
#include "engine/render/Renderer.h"
#include "foundation/Language.h"
#include "foundation/Singleton.h"

namespace Mordane {

// Each animation has an "action" value, under which the controllers of all models know it. The lists of a pair go
// together, element by element.
struct RoleAnimationConfig {
  std::vector<int> Animations;  // hashes of their names
  std::vector<int> AnimationValues;
  std::vector<int> AnimationTransitionStarts;  // the values between which the controllers have a transition
  std::vector<int> AnimationTransitionEnds;
};
DESCRIBE(RoleAnimationConfig, Animations, AnimationValues, AnimationTransitionStarts, AnimationTransitionEnds)

// The tiers of GameDevice by the name of the graphics device. The last item that matches counts.
struct AndroidDevicePerformanceItem {
  std::string RegexSource;
  int MatchType = 0;  // 0: a pattern anywhere in the name, 1: the whole name; upper and lower case are alike
  int PerformanceType = 0;
};
DESCRIBE(AndroidDevicePerformanceItem, RegexSource, MatchType, PerformanceType)
struct AndroidDevicePerformanceConfig {
  std::vector<AndroidDevicePerformanceItem> Items;
};
DESCRIBE(AndroidDevicePerformanceConfig, Items)

// The same by generation, for the other kind of device. This build does not consult it.
struct AppleDevicePerformanceItem {
  int Generation = 0, PerformanceType = 0;
};
DESCRIBE(AppleDevicePerformanceItem, Generation, PerformanceType)
struct AppleDevicePerformanceConfig {
  std::vector<AppleDevicePerformanceItem> Items;
};
DESCRIBE(AppleDevicePerformanceConfig, Items)

// What is set once for the whole game. It belongs on an object that stays across scene loads, as the start object does.
class GameConfig : public Corvane::SingletonComponent<GameConfig> {
 public:
  void Awake() override {}  // it is found when it is first wanted

  static inline int ServerIdx = 4;    // which resource server
  static inline int GameChannel = 1;  // for the scripts

  Mordane::AndroidDevicePerformanceConfig AndroidDevicePerformanceConfig;
  Mordane::AppleDevicePerformanceConfig AppleDevicePerformanceConfig;
  Ref<Material> CharacterOutlineMaterial;
  RoleAnimationConfig CharacterAnimationConfig;
  std::vector<Ref<Material>> CharacterSpecialMaterials;  // ice, stone: by the number of the material type
  std::vector<Ref<Material>> UISpecialMaterials;         // the third one blurs screenshots

  LanguageType Language = GetPreferredLanguage();
  std::vector<MultilanguageCommonFontConfig> LanguageFontConfig;
  std::vector<LanguageConfigData> LanguageConfigDatas = {
      // the second one serves all languages that have none
      {LanguageType::ChineseSimplified, "zh", "mordane_font_title.ttf", "mordane_font_content.ttf"},
      {LanguageType::English, "en", "mordane_font_title_en.ttf", "mordane_font_content_en.ttf"}};
  std::string FontPrefixPath = "assets/res/font/multilanguage/";
  bool IsOpenAutoFontSize = true;  // texts fit themselves to their boxes
};
DESCRIBE_CLASS(GameConfig)

}  // namespace Mordane
