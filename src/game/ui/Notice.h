#pragma once
#include "Mordane.h"

// Texts that a server sends as JSON, with a member for each language. What the JSON lacks is nil to the scripts, and
// members that are not known are passed over.
namespace Mordane {

template <class T>
struct InEachLanguage : Counted {
  T zh, zh_tw, en, th, id, vn, ja, es, pt, kr;
};

struct MultilingualJsonText : InEachLanguage<std::optional<std::string>> {
  // A text that is no such JSON serves all languages as it is.
  static Ref<MultilingualJsonText> ParseJson(const std::string& json);
};
DESCRIBE_CLASS(MultilingualJsonText)

struct NoticeSubData : Counted {
  std::optional<std::string> name, content;
};
DESCRIBE(NoticeSubData, name, content)

struct NoticeData : Counted {
  List<Ref<NoticeSubData>> game, activity;
  std::optional<std::string> scrollNotice;  // for the banner
};
DESCRIBE(NoticeData, game, activity, scrollNotice)

// The notice board.
struct Notice : InEachLanguage<Ref<NoticeData>> {
  static Ref<Notice> ParseJson(const std::string& json);  // throws for broken JSON
};
DESCRIBE_CLASS(Notice)

}  // namespace Mordane
