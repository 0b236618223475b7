#pragma once
#include "mordane/engine/render/Renderer.h"
#include "mordane/foundation/Language.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

// Each animation has an "action" value, by which the controllers of all models know it. Animations and values go
// together element by element, and so do starts and ends.
struct RoleAnimationConfig {
  std::vector<int> Animations;                 // hashes of their names
  std::vector<int> AnimationValues;            // the "action" value of each
  std::vector<int> AnimationTransitionStarts;  // a transition leads from each start to its end
  std::vector<int> AnimationTransitionEnds;
};
DESCRIBE(RoleAnimationConfig, Animations, AnimationValues, AnimationTransitionStarts, AnimationTransitionEnds)

// Assigns the tiers of GameDevice by the name of the graphics device. The last item that matches counts.
struct AndroidDevicePerformanceItem {
  std::string RegexSource;
  int MatchType = 0;  // 0: a pattern anywhere in the name, 1: the whole name; the case does not matter
  int PerformanceType = 0;
};
DESCRIBE(AndroidDevicePerformanceItem, RegexSource, MatchType, PerformanceType)
struct AndroidDevicePerformanceConfig {
  std::vector<AndroidDevicePerformanceItem> Items;
};
DESCRIBE(AndroidDevicePerformanceConfig, Items)

// Assigns the tiers of GameDevice by the generation of an Apple device. This build does not use it.
struct AppleDevicePerformanceItem {
  int Generation = 0, PerformanceType = 0;
};
DESCRIBE(AppleDevicePerformanceItem, Generation, PerformanceType)
struct AppleDevicePerformanceConfig {
  std::vector<AppleDevicePerformanceItem> Items;
};
DESCRIBE(AppleDevicePerformanceConfig, Items)

// Settings for the whole game.
//
// Its object must stay across scene loads, as the start object does.
class GameConfig : public Corvane::SingletonComponent<GameConfig> {
 public:
  void Awake() override {}                                       // does not register: GetInstance finds it
  void OnDestroy() override { ServerIdx = 4, GameChannel = 1; }  // the next game begins with these

  static inline int ServerIdx = 4;    // selects the resource server
  static inline int GameChannel = 1;  // only stored, for the scripts

  Mordane::AndroidDevicePerformanceConfig AndroidDevicePerformanceConfig;
  Mordane::AppleDevicePerformanceConfig AppleDevicePerformanceConfig;
  Ref<Material> CharacterOutlineMaterial;
  RoleAnimationConfig CharacterAnimationConfig;
  std::vector<Ref<Material>> CharacterSpecialMaterials;  // ice, stone; by material type
  std::vector<Ref<Material>> UISpecialMaterials;         // the third one blurs screenshots

  LanguageType Language = GetPreferredLanguage();
  std::vector<MultilanguageCommonFontConfig> LanguageFontConfig;
  std::vector<LanguageConfigData> LanguageConfigDatas = {
      // the second one serves all languages without an entry
      {LanguageType::ChineseSimplified, "zh", "mordane_font_title.ttf", "mordane_font_content.ttf"},
      {LanguageType::English, "en", "mordane_font_title_en.ttf", "mordane_font_content_en.ttf"}};
  std::string FontPrefixPath = "assets/res/font/multilanguage/";
  bool IsOpenAutoFontSize = true;  // texts fit their size to their boxes
};
DESCRIBE_CLASS(GameConfig)

}  // namespace Mordane
