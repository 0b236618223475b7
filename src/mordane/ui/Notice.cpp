#include "mordane/ui/Notice.h"

#include "mordane/engine/files/Json.h"
#include "mordane/engine/script/ScriptClass.h"

#define EACH_LANGUAGE(USE) USE(zh), USE(zh_tw), USE(en), USE(th), USE(id), USE(vn), USE(ja), USE(es), USE(pt), USE(kr)

namespace Mordane {

namespace {

// These records are read by hand, since the engine's own reader refuses unknown members, and a newer server may add
// some.
template <class T>
void ReadMember(Input& from, const char* name, T& member);

void Read(Input& from, std::optional<std::string>& text) { ValueOf<std::string>::Read(from, text.emplace()); }

void Read(Input& from, List<Ref<NoticeSubData>>& list) {
  if (from.GetKind() != Input::Kind::Table) from.Reject("a list");
  list.MarkGiven();
  from.ForEachElement([&](Input& element) {
    NoticeSubData& notice = *list.emplace_back(New<NoticeSubData>());
    ReadMember(element, "name", notice.name);
    ReadMember(element, "content", notice.content);
  });
}

void Read(Input& from, Ref<NoticeData>& data) {
  data = New<NoticeData>();
  ReadMember(from, "game", data->game);
  ReadMember(from, "activity", data->activity);
  ReadMember(from, "scrollNotice", data->scrollNotice);
}

template <class T>
void ReadMember(Input& from, const char* name, T& member) {
  if (from.GetKind() != Input::Kind::Table || from.CountElements() > 0) from.Reject("an object");
  from.UseField(name, [&](Input& value) {
    if (value.GetKind() != Input::Kind::None) Read(value, member);
  });
}

template <class T>
Ref<T> ReadLanguages(const std::string& json) {
  const Ref<T> record = New<T>();
#define READ(language) ReadMember(from, #language, record->language)
  FromJson<JsonPart>(json, TypeOf<T>().name).Read([&](Input& from) { EACH_LANGUAGE(READ); });
  return record;
}

}  // namespace

Ref<MultilingualJsonText> MultilingualJsonText::ParseJson(const std::optional<std::string>& json) {
  if (!json) return New<MultilingualJsonText>();
  try {
    return ReadLanguages<MultilingualJsonText>(*json);
  } catch (const ValueError&) {
    const auto plain = New<MultilingualJsonText>();
#define FILL(language) plain->language = json
    EACH_LANGUAGE(FILL);
    return plain;
  }
}

Ref<Notice> Notice::ParseJson(const std::string& json) { return ReadLanguages<Notice>(json); }

SCRIPT_CLASS(MultilingualJsonText, EACH_LANGUAGE(FIELD), OPERATION(ParseJson))

SCRIPT_CLASS(Notice, EACH_LANGUAGE(FIELD), OPERATION(ParseJson))

}  // namespace Mordane
