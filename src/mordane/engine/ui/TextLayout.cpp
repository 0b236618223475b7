/*
 * Breaks a marked-up text into lines and turns them into four vertices for each visible piece.
 * TakePiece removes one tag or one byte at a time from the front; BreakLines collects the pieces
 * into lines until the rectangle's height is used up. LayOutText repeats this with smaller fonts
 * while lines are cut, then aligns the result. CountVisibleCharacters reads the same pieces, so
 * both agree on what is visible.
 */
#include "mordane/engine/ui/TextLayout.h"

#include <charconv>

namespace Mordane::Engine {

// Leaves the text untouched if it does not start this way.
bool TakePrefix(std::string_view& text, std::string_view start) {
  if (!text.starts_with(start)) return false;
  text.remove_prefix(start.size());
  return true;
}

std::string_view TakeDigits(std::string_view& text) {
  // If only digits are left, the search returns npos and substr takes them all.
  const std::string_view digits = text.substr(0, text.find_first_not_of("0123456789"));
  text.remove_prefix(digits.size());
  return digits;
}

namespace {

constexpr int LargestSize = 500;

struct Piece {
  enum Kind { Character, Quad, Space, LineBreak, Nothing, Size, SizeEnd, Tint, TintEnd } kind;
  float size = 0, widthRatio = 0;
  Color tint{};

  bool IsVisible() const { return kind == Character || kind == Quad; }
};

bool TakeSize(std::string_view& text, float& size) {
  const std::string_view digits = TakeDigits(text);
  int number = LargestSize;  // stays if the number is too long to parse
  // On overflow std::from_chars leaves `number` alone, so 99999999999 becomes 500, like any size
  // above the limit.
  std::from_chars(digits.data(), digits.data() + digits.size(), number);
  size = static_cast<float>(std::min(number, LargestSize));
  return !digits.empty();
}

bool TakeColor(std::string_view& text, Color& color) {
  constexpr size_t length = 6;
  uint32_t rgb = 0;
  // All six characters must be hex digits, hence the check of where parsing stopped. "ff8000"
  // gives 1, 128 / 255 and 0.
  if (text.size() < length || std::from_chars(text.data(), text.data() + length, rgb, 16).ptr != text.data() + length)
    return false;
  text.remove_prefix(length);
  const auto channel = [&](int shift) { return static_cast<float>(rgb >> shift & 0xff) / 255; };
  color = {channel(16), channel(8), channel(0)};
  return true;
}

// Takes a tag off the front of the text. If there is none, `text` is of no more use.
std::optional<Piece> TakeTag(std::string_view& text, bool isRich) {
  // Takes the piece by reference, so it sees the values that are read while the other argument is
  // evaluated. A tag without its ">" at this place is no tag.
  const auto closed = [&](bool isRead, const Piece& piece) {
    return isRead && TakePrefix(text, ">") ? std::optional(piece) : std::nullopt;
  };
  // Comes before the test of isRich, so quads are read in plain text too.
  if (Piece quad{Piece::Quad}; TakePrefix(text, "<quad size="))
    return closed(TakeSize(text, quad.size) && TakePrefix(text, " width=") && TakeSize(text, quad.widthRatio), quad);
  if (!isRich) return {};
  if (Piece size{Piece::Size}; TakePrefix(text, "<size=")) return closed(TakeSize(text, size.size), size);
  if (Piece tint{Piece::Tint}; TakePrefix(text, "<color=#")) return closed(TakeColor(text, tint.tint), tint);
  if (TakePrefix(text, "</size>")) return Piece{Piece::SizeEnd};
  if (TakePrefix(text, "</color>")) return Piece{Piece::TintEnd};
  // These tags are swallowed without any effect on the glyphs.
  for (const char* style : {"<b>", "</b>", "<i>", "</i>"})
    if (TakePrefix(text, style)) return Piece{Piece::Nothing};
  return {};
}

Piece TakePiece(std::string_view& text, bool isRich) {
  const char first = text.front();
  // Tries the tag on a copy. If it fails, `text` is unchanged and the "<" is taken as an ordinary
  // character.
  if (std::string_view rest = text; first == '<')
    if (const auto tag = TakeTag(rest, isRich)) {
      text = rest;
      return *tag;
    }
  text.remove_prefix(1);
  // Only the first byte of a character counts: "é" is C3 A9 and yields one Character, then
  // Nothing.
  const bool continuesCharacter = (first & 0xc0) == 0x80;  // in UTF-8
  if (continuesCharacter || first == '\r') return {Piece::Nothing};
  return {first == ' ' ? Piece::Space : first == '\n' ? Piece::LineBreak : Piece::Character};
}

struct Line {
  struct Glyph {
    float left;
    Vector2 size;
    Color color;
  };
  std::vector<Glyph> glyphs;
  Vector2 size;
};

struct Lines {
  std::vector<Line> fitting;
  float height = 0;
  bool isCut = false;
};

Lines BreakLines(std::string_view text, const TextSettings& settings, int fontSize) {
  // The first entry of each stack is the default and is never popped, so a surplus closing tag
  // does no harm.
  std::vector<float> sizes{static_cast<float>(fontSize)};
  std::vector<Color> tints{settings.color};
  const auto close = [](auto& open) {
    if (open.size() > 1) open.pop_back();
  };
  Lines lines;
  Line line;
  const auto endLine = [&] {
    // An empty line has no glyph to give it a height, so it takes that of the current font size.
    if (line.glyphs.empty()) line.size.y = sizes.back();
    // A line that fills the height exactly still fits. One that does not fit is left out, and this
    // ends the loop below.
    lines.isCut = !(lines.height + line.size.y <= settings.rect.size.y);
    if (lines.isCut) return;
    lines.height += line.size.y;
    lines.fitting.push_back(std::exchange(line, {}));
  };
  while (!text.empty() && !lines.isCut) {
    const Piece piece = TakePiece(text, settings.isRich);
    // Each character takes a cell half as wide as high: 10 by 20 at size 20.
    const Vector2 size = piece.kind == Piece::Quad ? Vector2{piece.size * piece.widthRatio, piece.size}
                                                   : Vector2{sizes.back() / 2, sizes.back()};
    switch (piece.kind) {
      case Piece::Character:
      case Piece::Quad:
        // Wraps at any character, also inside a word. At size 20 a width of 50 holds five, and the
        // sixth starts a new line. The first test lets a piece wider than the rectangle stand at
        // the start of a line instead of wrapping again.
        if (line.size.x > 0 && line.size.x + size.x > settings.rect.size.x) endLine();
        line.glyphs.push_back({line.size.x, size, tints.back()});
        line.size = {line.size.x + size.x, std::max(line.size.y, size.y)};
        break;
      // Widens the line, which counts for the alignment, but adds no glyph and no height.
      case Piece::Space: line.size.x += size.x; break;
      case Piece::LineBreak: endLine(); break;
      case Piece::Size: sizes.push_back(piece.size); break;
      case Piece::SizeEnd: close(sizes); break;
      case Piece::Tint: tints.push_back(piece.tint); break;
      case Piece::TintEnd: close(tints); break;
      case Piece::Nothing: break;
    }
  }
  // The last line has no break of its own. A break at the very end of the text adds no further
  // line.
  if (!lines.isCut && !line.glyphs.empty()) endLine();
  return lines;
}

}  // namespace

std::vector<TextVertex> LayOutText(std::string_view text, const TextSettings& settings) {
  int fontSize = std::clamp(settings.fontSize, 1, LargestSize);
  Lines lines = BreakLines(text, settings, fontSize);
  while (lines.isCut && fontSize > std::max(settings.smallestSize, 1)) lines = BreakLines(text, settings, --fontSize);

  const auto& [corner, room] = settings.rect;
  // Starts at the top edge of the block. With a corner at 0, a room of 100 and lines of 40,
  // alignment 1 gives 100 and alignment 0 gives 40; each line then steps down by its height.
  float bottom = corner.y + (room.y - lines.height) * settings.alignment.y + lines.height;
  std::vector<TextVertex> vertices;
  for (const Line& line : lines.fitting) {
    bottom -= line.size.y;
    const float left = corner.x + (room.x - line.size.x) * settings.alignment.x;
    for (const Line::Glyph& glyph : line.glyphs)
      for (const Vector2 fraction : {Vector2{0, 1}, {1, 1}, {1, 0}, {0, 0}})
        vertices.push_back({Rect{{left + glyph.left, bottom}, glyph.size}.At(fraction), glyph.color, fraction});
  }
  return vertices;
}

// Spaces, breaks and tags do not count, but characters that the layout would cut off do.
int CountVisibleCharacters(std::string_view text, bool isRich) {
  int count = 0;
  while (!text.empty()) count += TakePiece(text, isRich).IsVisible();
  return count;
}

}  // namespace Mordane::Engine
