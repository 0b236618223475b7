#pragma once
#include "ui/texts/MultilingualText.h"

namespace Mordane {

// A text with links, `<a href=TARGET>shown text</a>`, which it colours and which can be clicked. A target has neither
// spaces nor ">"; markup that is not whole is shown as it stands.
class HyperlinkText : public MultilingualText {
 public:
  struct HyperlinkInfo {
    size_t StartIndex = 0, EndIndex = 0;  // its vertices, without the very last
    std::string Link;
    std::vector<Rect> Boxes = {};  // one for each of its lines; none when it is cut off
  };

  // The handler gets the target of a clicked link. Without one the target opens in the browser.
  void SetHyperlinkClick(std::function<void(std::string)> handler) { m_OnHyperlinkClick = std::move(handler); }
  const std::vector<HyperlinkInfo>& GetHyperlinkInfos();  // in the order of the text

  bool Handles(PointerEvent event) const override { return event == PointerEvent::Click; }
  void OnPointer(PointerEvent event, PointerEventData& data) override;
  void OnDestroy() override { m_OnHyperlinkClick = {}; }

  std::string m_HyperlinkColor = "#0000ff";

 protected:
  std::vector<TextVertex> BuildMesh(const TextSettings& settings) override;

 private:
  std::string GetOutputText(std::string_view rest);  // notes the links on its way

  std::function<void(std::string)> m_OnHyperlinkClick;
  std::vector<HyperlinkInfo> m_HyperlinkInfos;
};
DESCRIBE_CLASS(HyperlinkText)

}  // namespace Mordane
