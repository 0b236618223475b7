#pragma once
#include "mordane/sdk/chat/DovraConnection.h"
#include "mordane/sdk/chat/DovraIMConversation.h"
#include "mordane/sdk/cloud/DovraUser.h"

namespace Mordane {

struct DovraIMSignature {
  std::string Signature, Nonce;
  int64_t Timestamp = 0;

  void WriteTo(auto& command) const {
    command.set_s(Signature);
    command.set_t(Timestamp);
    command.set_n(Nonce);
  }
};
// Signs an action, for a game whose own server vouches for its players. The action is "session-open", without a
// conversation, or "conversation-block-clients".
using DovraIMSignatureFactory = std::function<Task<DovraIMSignature>(std::string action, std::string conversationId,
                                                                     std::vector<std::string> clientIds)>;

// One player's session at the chat service, from Open to Close. Always hold it in a shared pointer.
class DovraIMClient : public std::enable_shared_from_this<DovraIMClient>, public DovraConnection::Listener {
 public:
  using Conversation = std::shared_ptr<DovraIMConversation>;
  using Command = DovraConnection::Command;

  // Sessions of one player with the same tag exclude each other.
  explicit DovraIMClient(const std::shared_ptr<DovraUser>& user, std::string tag = {}, std::string deviceId = {},
                         DovraIMSignatureFactory signatureFactory = {});

  // If another device has a session with this tag, `force` ends that session; without `force`, Open fails.
  Task<> Open(bool force);
  // After this call no callback runs, and pending operations fail.
  Task<> Close();

  // Adds this client to the members. With `unique`, returns the conversation that these members already have, if any.
  Task<Conversation> CreateConversation(std::vector<std::string> members, std::string name = {}, bool unique = true,
                                        DovraMap properties = {});
  DovraIMConversationQuery GetQuery() { return DovraIMConversationQuery(shared_from_this()); }

  // For its conversations. The first two send commands in this client's name. Remember returns the only object for a
  // record of the server.
  Task<Command> Request(Command command);
  Task<> Send(Command command);
  Conversation Remember(const DovraMap& record);

  void HandleCommand(const Command& command) override;
  void HandleDisconnected() override;
  void HandleReconnected() override;

  const std::string Id, Tag, DeviceId;
  const DovraIMSignatureFactory SignatureFactory;

  std::function<void(DovraIMConversation&, DovraIMMessage&)> OnMessage;
  std::function<void(const std::vector<Conversation>&)> OnUnreadMessagesCountUpdated;
  std::function<void(int code, const std::string& reason)> OnClose;  // the server has ended the session
  std::function<void()> OnPaused, OnResume;                          // the connection is lost; the session is back
  // What `initBy` did to this client, and to others.
  std::function<void(DovraIMConversation&, const std::string& initBy)> OnInvited, OnKicked, OnBlocked, OnUnblocked,
      OnConversationInfoUpdated;
  std::function<void(DovraIMConversation&, const std::vector<std::string>& members, const std::string& initBy)>
      OnMembersJoined, OnMembersLeft, OnMembersBlocked, OnMembersUnblocked;

 private:
  void Address(Command& command) const;
  Task<> OpenSession(bool force);
  Task<> Resume();
  void Leave();
  Task<Conversation> FindConversation(std::string id);
  Task<> HandlePush(Command command);
  Task<> HandleMessage(const Command& command);
  Task<> HandleUnread(const Command& command);
  Task<> HandleConversationEvent(const Command& command);

  const std::string sessionToken;               // of the cloud user
  std::shared_ptr<DovraConnection> connection;  // from Open to Close
  int losses = 0;                               // how often the connection was lost
  bool isPaused = false;
  std::map<std::string, Conversation> conversations;
};

}  // namespace Mordane
