#pragma once
#include "mordane/engine/ui/UIElement.h"

// Turns a text into one quad for each visible character. Spaces and line breaks have none. `<quad size=S width=W>` is
// one character, S high and S times W wide. Rich text also knows <b>, <i>, <size=N> and <color=#rrggbb> with their
// closing tags; anything else that looks like markup is shown as text.
namespace Mordane::Engine {

// Stands for a font file. All fonts measure the same: a character is half as wide as it is high.
struct Font : Counted {
  std::string name;
};
DESCRIBE(Font, name)

struct TextVertex {
  Vector2 position;
  Color color;
  Vector2 uv;  // in the font's texture
};

struct TextSettings {
  bool operator==(const TextSettings&) const = default;

  Rect rect;  // lines wrap at its width; those beyond its height are cut off
  Vector2 alignment;
  Color color;
  int fontSize = 0;
  int smallestSize = 0;  // the size shrinks to this, until the text fits
  bool isRich = true;
};

// Four vertices for each character that fits: upper left, upper right, lower right, lower left.
std::vector<TextVertex> LayOutText(std::string_view text, const TextSettings& settings);
// How many quads the text has if all of it fits.
int CountVisibleCharacters(std::string_view text, bool isRich);

// Takes `start` off the front of the text. False if the text does not begin with it.
bool TakePrefix(std::string_view& text, std::string_view start);
// Takes the decimal digits off the front of the text and returns them; there may be none.
std::string_view TakeDigits(std::string_view& text);

}  // namespace Mordane::Engine
