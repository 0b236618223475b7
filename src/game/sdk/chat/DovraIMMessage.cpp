#include "sdk/chat/DovraIMMessage.h"

#include "foundation/Singleton.h"

namespace Mordane {

namespace {

constexpr const char *TypeKey = "_dovratype", *AttributesKey = "_dovraattrs";

struct MessageTypes {
  std::map<int, Ref<DovraIMTypedMessage> (*)()> makers;
};

}  // namespace

void DovraIMTypedMessage::Register(int messageType, Ref<DovraIMTypedMessage> (*make)()) {
  Corvane::KeptState<MessageTypes>().makers[messageType] = make;
}

Ref<DovraIMTypedMessage> DovraIMTypedMessage::Deserialize(std::string_view json) {
  DovraValue content = DovraJsonConverter::Read(json);
  const int type = content[TypeKey].Int();
  const auto& makers = Corvane::KeptState<MessageTypes>().makers;
  const Ref<DovraIMTypedMessage> message = makers.contains(type) ? makers.at(type)() : New<DovraIMTypedMessage>(type);
  for (const auto& [key, value] : content[AttributesKey].Entries())
    message->CustomAttributes.emplace_back(key, value.Decoded());
  for (auto& [key, value] : const_cast<DovraMap&>(content.Entries()))  // moved, since a message may be long
    if (key != TypeKey && key != AttributesKey) message->Data.emplace_back(std::move(key), std::move(value));
  return message;
}

std::string DovraIMTypedMessage::Encode() const {
  DovraMap content = Data;
  content.Set(TypeKey, MessageType);
  if (!CustomAttributes.empty()) content.Set(AttributesKey, CustomAttributes);
  return DovraValue(std::move(content)).ToJson();
}

}  // namespace Mordane
