/*
 * Converts typed messages to and from JSON and measures the memory of kept values. Register fills
 * a table of makers by type number, from which Deserialize picks; Encode writes back the two
 * reserved keys that Deserialize keeps out of Data.
 */
#include "mordane/sdk/chat/DovraIMMessage.h"

#include "mordane/foundation/Singleton.h"

namespace Mordane {

namespace {

constexpr const char *TypeKey = "_dovratype", *AttributesKey = "_dovraattrs";

struct MessageTypes {
  std::map<int, Ref<DovraIMTypedMessage> (*)()> makers;
};

}  // namespace

size_t KeptMemory::SizeOf(const DovraValue& value) {
  size_t bytes = sizeof value + value.Text().size();
  for (const DovraValue& element : value.Elements()) bytes += SizeOf(element);
  for (const auto& [key, entry] : value.Entries()) bytes += sizeof key + key.size() + SizeOf(entry);
  return bytes;
}

void DovraIMTypedMessage::Register(int messageType, Ref<DovraIMTypedMessage> (*make)()) {
  Corvane::KeptState<MessageTypes>().makers[messageType] = make;
}

Ref<DovraIMTypedMessage> DovraIMTypedMessage::Deserialize(std::string_view json) {
  DovraValue content = DovraJsonConverter::Read(json);
  const int type = content[TypeKey].Int();
  const auto& makers = Corvane::KeptState<MessageTypes>().makers;
  // A type that nobody registered becomes a plain DovraIMTypedMessage that keeps its number.
  const Ref<DovraIMTypedMessage> message = makers.contains(type) ? makers.at(type)() : New<DovraIMTypedMessage>(type);
  KeptMemory memory;
  // The entries may be moved out, since `content` is a local that is not const. The custom
  // attributes are skipped here and so are still intact for the next loop.
  for (auto& [key, value] : const_cast<DovraMap&>(content.Entries()))
    if (key != TypeKey && key != AttributesKey && memory.Takes(key, value))
      message->Data.emplace_back(std::move(key), std::move(value));
  for (const auto& [key, value] : content[AttributesKey].Entries())
    if (memory.Takes(key, value)) message->CustomAttributes.emplace_back(key, value.Decoded());
  return message;
}

std::string DovraIMTypedMessage::Encode() const {
  // Works on a copy, so the reserved keys do not get into Data.
  DovraMap content = Data;
  content.Set(TypeKey, MessageType);
  if (!CustomAttributes.empty()) content.Set(AttributesKey, CustomAttributes);
  return DovraValue(std::move(content)).ToJson();
}

}  // namespace Mordane
