#pragma once
#include "mordane/foundation/Modules.h"

// Texts that a server sends as JSON, with a member for each language. Members that the JSON lacks are nil for the
// scripts; unknown members are ignored.
namespace Mordane {

template <class T>
struct InEachLanguage : Counted {
  T zh, zh_tw, en, th, id, vn, ja, es, pt, kr;
};

// A text in several languages, read from JSON: {"en": "Hello"}
struct MultilingualJsonText : InEachLanguage<std::optional<std::string>> {
  // A text that is not such JSON is used unchanged for all languages, and so is null.
  static Ref<MultilingualJsonText> ParseJson(const std::optional<std::string>& json);
};
DESCRIBE_CLASS(MultilingualJsonText)

// One message of the notice board.
struct NoticeSubData : Counted {
  std::optional<std::string> name, content;
};
DESCRIBE(NoticeSubData, name, content)

// What the notice board shows in one language.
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
