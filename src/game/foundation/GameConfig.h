#pragma once
#include "engine/Renderer.h"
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

// What is set once for the whole game, by a component in one of its scenes.
class GameConfig : public Corvane::SingletonComponent<GameConfig> {
 public:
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
