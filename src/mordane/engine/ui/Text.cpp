/*
 * Keeps the laid-out mesh of a text and rebuilds it only when something it depends on differs from
 * the last build.
 */
#include "mordane/engine/ui/Text.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

void Text::SetText(const std::string& value) {
  text = value;
  // The text is not part of TextSettings, so the comparison in GetMesh would miss the change.
  meshSettings.reset();
}

const std::vector<TextVertex>& Text::GetMesh() {
  // Without bestFit both sizes are equal, which leaves the layout no room to shrink.
  const TextSettings settings{.rect = GetElement().GetRect(),
                              .alignment = alignment,
                              .color = color,
                              .fontSize = bestFit ? bestFitMaxSize : fontSize,
                              .smallestSize = bestFit ? bestFitMinSize : fontSize,
                              .isRich = richText};
  // The font is compared on its own because the settings do not hold it.
  if (meshSettings != settings || meshFont != font) {
    meshSettings = settings;
    meshFont = font;
    mesh = BuildMesh(settings);
  }
  return mesh;
}

SCRIPT_CLASS(Text, PROPERTY_AS(text, GetText, SetTextOrNone), FIELD(font), FIELD(fontSize), FIELD(bestFit),
             FIELD(bestFitMinSize), FIELD(bestFitMaxSize), FIELD(richText), FIELD(alignment))

}  // namespace Mordane::Engine
