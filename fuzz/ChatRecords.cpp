// Whatever the chat server or another player sends must be delivered or dropped, and a message must survive being
// encoded again. The input is tried as a command, as the content of a message, and as the record of a conversation.
// Watches: src/mordane/sdk/chat/DovraConnection.cpp src/mordane/sdk/chat/DovraIMClient.cpp
// Watches: src/mordane/engine/files/Encoding.cpp src/mordane/sdk/chat/DovraIMConversation.cpp
// Watches: src/mordane/sdk/chat/DovraIMMessage.cpp src/mordane/sdk/cloud/DovraValue.cpp
#include "Commands.pb.h"
#include "mordane/sdk/chat/DovraIMClient.h"

using namespace Mordane;

static void Receive(std::string_view input) {
  const auto user = DovraObject::Decode<DovraUser>("_User", {{"objectId", "a"}, {"sessionToken", "s"}});
  const auto client = std::make_shared<DovraIMClient>(user);
  int messages = 0;
  client->OnMessage = [&](DovraIMConversation&, DovraIMMessage& message) {
    ++messages;
    const auto* typed = dynamic_cast<DovraIMTypedMessage*>(&message);
    if (typed && DovraIMTypedMessage::Deserialize(typed->Encode())->MessageType != typed->MessageType) std::abort();
  };
  // Empty ids, so that a command without the id of a user or conversation gets through.
  const auto connection = std::make_shared<DovraConnection>();
  connection->Register("", client);
  client->Remember({{"objectId", ""}});

  ChatWire::GenericCommand command;
  command.set_cmd(ChatWire::Direct);
  command.mutable_direct()->set_msg(std::string(input));
  connection->Receive(command.SerializeAsString());
  if (messages != 1) std::abort();
  connection->Receive(input);
  client->Remember(DovraJsonConverter::Read(input).Entries());
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
  Receive({reinterpret_cast<const char*>(bytes), size});
  Counted::EmptyBin();
  return 0;
}
