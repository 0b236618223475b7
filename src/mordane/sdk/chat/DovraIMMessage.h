#pragma once
#include "mordane/sdk/cloud/DovraCore.h"

namespace Mordane {

// Limits what is kept of a message or a conversation. Other players decide how long they are, and they stay in memory
// while the chat is open.
class KeptMemory {
 public:
  // Returns false if the entry no longer fits, and should be left out.
  bool Takes(const std::string& key, const DovraValue& value) { return Takes(key.size() + SizeOf(value)); }
  bool Takes(size_t size) { return size <= left && (left -= size, true); }

 private:
  static size_t SizeOf(const DovraValue& value);
  size_t left = 8192;
};

// A chat message. Scripts may keep one, so create it with New.
struct DovraIMMessage : Counted {
  std::string ConversationId, Id, FromClientId;
  int64_t SentTimestamp = 0, DeliveredTimestamp = 0, ReadTimestamp = 0, PatchedTimestamp = 0;  // milliseconds
  bool MentionAll = false, IsTransient = false;
  std::vector<std::string> MentionIdList;

  void ReceiveMentions(const auto& ids) {
    for (KeptMemory memory; const std::string& id : ids)
      if (memory.Takes(sizeof id + id.size())) MentionIdList.push_back(id);
  }
};

struct DovraIMBinaryMessage : DovraIMMessage {
  std::string Data;
};

// A message that is a JSON object with the number of its type.
class DovraIMTypedMessage : public DovraIMMessage {
 public:
  // The service's own types, and the keys of `Data` under which they carry their content.
  enum { Text = -1, Image = -2, Audio = -3, Video = -4, Location = -5, File = -6, Recalled = -127 };
  static constexpr const char *TextKey = "_dovratext", *FileKey = "_dovrafile", *LocationKey = "_dovraloc";

  explicit DovraIMTypedMessage(int messageType = 0) : MessageType(messageType) {}

  // From now on, received messages of T's type are created as T.
  template <class T>
  static void Register() {
    Register(T().MessageType, []() -> Ref<DovraIMTypedMessage> { return New<T>(); });
  }
  // Reads a received message. Returns one of type 0 without content if the text is not a JSON object.
  static Ref<DovraIMTypedMessage> Deserialize(std::string_view json);
  std::string Encode() const;

  int MessageType;
  DovraMap Data;  // the keys that belong to its type
  DovraMap CustomAttributes;

 private:
  static void Register(int messageType, Ref<DovraIMTypedMessage> (*make)());
};

struct DovraIMMessageSendOptions {
  bool Receipt = false;
  bool Transient = false;  // reaches only those who are online, and is not kept
  bool Will = false;       // is sent when this client loses its connection
  DovraMap PushData = {};
  int Priority = 0;
};

}  // namespace Mordane
