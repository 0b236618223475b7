/*
 * Turns link markup into colored text and finds out which link a click hits. While the mesh is
 * built, GetOutputText replaces each link by a color tag and notes which vertices its shown text
 * will get. BuildMesh then lays out that output and draws boxes around those vertices. OnPointer
 * looks for the clicked point in the boxes, so text, vertex numbers and boxes must come from the
 * same build.
 */
#include "mordane/ui/texts/HyperlinkText.h"

#include <span>

#include "mordane/engine/Application.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

namespace {

// The views point into the text given to TakeLink, which must outlive them.
struct Markup {
  std::string_view before, target, shown;
};

// Removes the first link and the text before it from `text`, and returns both.
std::optional<Markup> TakeLink(std::string_view& text) {
  constexpr std::string_view opening = "<a href=", closing = "</a>";
  for (size_t start = 0; (start = text.find(opening, start)) != text.npos; ++start) {
    const size_t target = start + opening.size(), bracket = text.find_first_of("> \t\n\v\f\r", target);
    // A target that is empty or runs into a space is no link, so the search goes on one character
    // further.
    if (bracket == text.npos || bracket == target || text[bracket] != '>') continue;
    const size_t shown = bracket + 1, end = text.find(closing, shown);
    // Without a closing tag after this point, no later opening can have one either.
    if (end == text.npos) break;
    const Markup link{text.substr(0, start), text.substr(target, bracket - target), text.substr(shown, end - shown)};
    // From "go <a href=x>y</a> on" the caller gets "go ", "x" and "y", and " on" stays for the
    // next call.
    text.remove_prefix(end + closing.size());
    return link;
  }
  return {};
}

std::vector<Rect> BoxesAround(std::span<const TextVertex> vertices) {
  std::vector<Rect> boxes;
  Vector2 low, high;
  for (size_t i = 0; i < vertices.size(); ++i) {
    const Vector2 point = vertices[i].position;
    // Only the first corner of a character, at each fourth vertex, can begin a line. It does so if
    // it lies left of the current box or no higher than its bottom.
    const bool beginsLine = i == 0 || (i % 4 == 0 && (point.x < low.x || point.y <= low.y));
    if (beginsLine) {
      low = high = point;
      boxes.emplace_back();
    }
    low = {std::min(low.x, point.x), std::min(low.y, point.y)};
    high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    boxes.back() = {low, high - low};
  }
  return boxes;
}

}  // namespace

std::string HyperlinkText::GetOutputText(std::string_view rest) {
  std::string output;
  size_t vertexCount = 0;
  const auto append = [&](std::string_view piece) {
    // Tags pass through here too, so that they count just as CountVisibleCharacters sees them with
    // the current richText. With 3 characters before a link of 2, the link has the vertices 12 to
    // 19.
    output += piece;
    vertexCount += 4 * static_cast<size_t>(CountVisibleCharacters(piece, richText));
  };
  m_HyperlinkInfos.clear();
  while (const auto link = TakeLink(rest)) {
    append(link->before);
    append("<color=" + m_HyperlinkColor + ">");
    const size_t start = vertexCount;
    append(link->shown);
    m_HyperlinkInfos.push_back({start, vertexCount > start ? vertexCount - 1 : start, std::string(link->target)});
    append("</color>");
  }
  return output += rest;
}

std::vector<TextVertex> HyperlinkText::BuildMesh(const TextSettings& settings) {
  const std::vector<TextVertex> vertices = LayOutText(GetOutputText(GetText()), settings);
  for (HyperlinkInfo& link : m_HyperlinkInfos)
    if (link.StartIndex < vertices.size())
      link.Boxes =
          BoxesAround({&vertices[link.StartIndex], std::min(link.EndIndex, vertices.size()) - link.StartIndex});
  return vertices;
}

const std::vector<HyperlinkText::HyperlinkInfo>& HyperlinkText::GetHyperlinkInfos() {
  // The infos are filled while the mesh is built, so the mesh is asked for first.
  GetMesh();
  return m_HyperlinkInfos;
}

void HyperlinkText::OnPointer(PointerEvent, PointerEventData& data) {
  const auto point = GetElement().ScreenToLocal(data.position, data.pressEventCamera.Get());
  if (!point) return;
  for (const HyperlinkInfo& link : GetHyperlinkInfos())
    if (std::ranges::any_of(link.Boxes, [&](const Rect& box) { return box.Contains(*point); }))
      return m_OnHyperlinkClick ? std::function(m_OnHyperlinkClick)(link.Link) : Application::OpenUrl(link.Link);
}

SCRIPT_CLASS(HyperlinkText, FIELD(m_HyperlinkColor), OPERATION(SetHyperlinkClick))

}  // namespace Mordane
