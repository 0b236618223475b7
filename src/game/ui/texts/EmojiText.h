#pragma once
#include "ui/texts/MultilingualText.h"

namespace Mordane {

// A text with small pictures in its lines. Each mark `{icon=ID}` becomes an empty square of the font's size, on which
// an image stands. The text that is read back has the squares in place of the marks.
class EmojiText : public MultilingualText {
 public:
  struct EmojiElement {
    Ref<Image> image;
    size_t StartIndex = 0;  // visible characters before it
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
  std::optional<std::string> m_OriginalText;  // none until it wakes: only then its size is known
};
DESCRIBE(EmojiText)

// The images and sprites that all emoji texts share. The scripts know the asset of each id.
struct EmojiTextHelper {
  static Image& GetImage(SceneObject& parent, int spriteId);
  // The image keeps what it shows until the sprite has arrived, and for good when there is none.
  static void LoadSprite(Image& image, int id);
  static void RecycleImage(Image& image);
};

}  // namespace Mordane
