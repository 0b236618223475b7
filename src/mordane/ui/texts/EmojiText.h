#pragma once
#include "mordane/ui/texts/MultilingualText.h"

namespace Mordane {

// A text with small pictures in its lines. Each mark `{icon=ID}` becomes an empty square of the font's size, on which
// an image stands. GetText returns the text with the squares in place of the marks.
class EmojiText : public MultilingualText {
 public:
  struct EmojiElement {
    Ref<Image> image;
    size_t StartIndex = 0;  // number of visible characters before it
  };

  void SetText(const std::string& value) override;
  const std::vector<EmojiElement>& GetElements() const { return m_ElementDatas; }

  void Awake() override;
  void LateUpdate() override;
  void OnDestroy() override { RecycleImages(); }

 protected:
  std::vector<TextVertex> BuildMesh(const TextSettings& settings) override;

 private:
  std::string Process(std::string_view rest);
  void RecycleImages();

  std::vector<EmojiElement> m_ElementDatas;
  std::optional<std::string> m_OriginalText;  // unset before Awake, when the font size is not known yet
};
DESCRIBE(EmojiText)

// The images and sprites that all emoji texts share. The scripts know the path of each sprite.
struct EmojiTextHelper {
  static Image& GetImage(SceneObject& parent, int spriteId);
  // Shows the sprite once it is loaded. Until then, or if there is no such sprite, the image keeps what it shows.
  static void LoadSprite(Image& image, int id);
  static void RecycleImage(Image& image);
};

}  // namespace Mordane
