#pragma once
#include "mordane/engine/ui/TextLayout.h"
#include "mordane/engine/ui/Widget.h"

namespace Mordane::Engine {

// Shows a text in its rectangle.
class Text : public Graphic {
 public:
  const std::string& GetText() const { return text; }
  virtual void SetText(const std::string& value);
  void SetTextOrNone(const std::optional<std::string>& value) {
    SetText(value.value_or(""));
  }  // for scripts: nil clears

  // The vertices that are drawn. The text is laid out on demand, if the text, its rectangle or a setting has changed.
  const std::vector<TextVertex>& GetMesh();

  Ref<Font> font;
  int fontSize = 14;
  // Takes the largest size between bestFitMinSize and bestFitMaxSize at which the whole text fits.
  bool bestFit = false;
  int bestFitMinSize = 10, bestFitMaxSize = 40;
  bool richText = true;     // reads markup such as <color=red>
  Vector2 alignment{0, 1};  // a fraction of the rectangle: (0, 1) is its upper left, the default

 protected:
  virtual std::vector<TextVertex> BuildMesh(const TextSettings& settings) { return LayOutText(text, settings); }

 private:
  std::string text;
  std::vector<TextVertex> mesh;
  std::optional<TextSettings> meshSettings;  // nullopt if the text has changed
  Ref<Font> meshFont;
};
DESCRIBE_CLASS(Text)

}  // namespace Mordane::Engine
