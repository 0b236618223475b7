#pragma once
#include "mordane/ui/texts/MultilingualText.h"

namespace Mordane {

// A text with colored links that can be clicked: `<a href=TARGET>shown text</a>`. A target contains neither spaces nor
// ">". Incomplete markup is shown as plain text.
class HyperlinkText : public MultilingualText {
 public:
  struct HyperlinkInfo {
    size_t StartIndex = 0, EndIndex = 0;  // its first and its last vertex
    std::string Link;
    std::vector<Rect> Boxes = {};  // one for each line of the link; empty if the text is cut off before it
  };

  // The handler gets the target of a clicked link. Without a handler the target opens in the browser.
  void SetHyperlinkClick(std::function<void(std::string)> handler) { m_OnHyperlinkClick = std::move(handler); }
  const std::vector<HyperlinkInfo>& GetHyperlinkInfos();  // in the order of the text

  bool Handles(PointerEvent event) const override { return event == PointerEvent::Click; }
  void OnPointer(PointerEvent event, PointerEventData& data) override;
  void DropCallbacks() override { m_OnHyperlinkClick = {}; }

  std::string m_HyperlinkColor = "#0000ff";

 protected:
  std::vector<TextVertex> BuildMesh(const TextSettings& settings) override;

 private:
  std::string GetOutputText(std::string_view rest);  // also fills m_HyperlinkInfos

  std::function<void(std::string)> m_OnHyperlinkClick;
  std::vector<HyperlinkInfo> m_HyperlinkInfos;
};
DESCRIBE_CLASS(HyperlinkText)

}  // namespace Mordane
