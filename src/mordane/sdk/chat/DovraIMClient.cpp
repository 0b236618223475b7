/*
 * Runs one player's chat session over the shared connection: opens it with a signature, restores
 * it after a loss, and turns the server's pushes into callbacks. Open acquires the connection,
 * opens the session and then registers for pushes; Leave or Close gives the connection back. An
 * empty `connection` means closed: Address throws, and Request drops a late reply. A push goes
 * from HandleCommand through HandlePush to a handler, which finds the conversation, updates it
 * where needed and raises the callback. Remember keeps the conversation objects that pushes and
 * queries share.
 */
#include "mordane/sdk/chat/DovraIMClient.h"

#include "Commands.pb.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/tasks/TaskCancelled.h"

namespace Mordane {

namespace {

constexpr const char* ClosedError = "the chat client is closed";

// Takes a copy, since a callback may replace itself.
template <class... Parameters>
void Raise(std::function<void(Parameters...)> callback, auto&&... arguments) {
  if (callback) Guard("chat", [&] { callback(arguments...); });
}

Ref<DovraIMMessage> ReadMessage(const ChatWire::DirectCommand& direct) {
  Ref<DovraIMMessage> message;
  if (direct.has_binary_msg()) {
    const Ref<DovraIMBinaryMessage> binary = New<DovraIMBinaryMessage>();
    if (KeptMemory().Takes(direct.binary_msg().size())) binary->Data = direct.binary_msg();
    message = binary;
  } else {
    message = DovraIMTypedMessage::Deserialize(direct.msg());
  }
  message->ConversationId = direct.cid();
  message->Id = direct.id();
  message->FromClientId = direct.from_peer_id();
  message->SentTimestamp = direct.timestamp();
  message->PatchedTimestamp = direct.patch_timestamp();
  message->MentionAll = direct.mention_all();
  message->ReceiveMentions(direct.mention_pids());
  message->IsTransient = direct.transient();
  return message;
}

}  // namespace

// Id is declared before sessionToken and so is initialized first; thus Require sees `user` before
// the token is read from it.
DovraIMClient::DovraIMClient(const std::shared_ptr<DovraUser>& user, std::string tag, std::string deviceId,
                             DovraIMSignatureFactory signatureFactory)
    : Id(Require(user, "user")->ObjectId),
      Tag(std::move(tag)),
      DeviceId(std::move(deviceId)),
      SignatureFactory(std::move(signatureFactory)),
      sessionToken(user->GetSessionToken()) {
  if (Id.empty() || sessionToken.empty()) throw std::invalid_argument("User must be authenticacted.");
}

void DovraIMClient::Address(Command& command) const {
  if (!connection) throw std::runtime_error(ClosedError);
  command.set_app_id(DovraCore::Get().AppId);
  command.set_peer_id(Id);
}

Task<DovraIMClient::Command> DovraIMClient::Request(Command command) {
  const auto self = shared_from_this();
  Address(command);
  Command answer = co_await connection->Request(std::move(command));
  // Leave or Close may have emptied `connection` during the wait. The caller then gets
  // TaskCancelled instead of a reply for a session that is gone.
  if (!connection) throw TaskCancelled(ClosedError);
  co_return answer;
}

// Takes the command by value, so that it lives in this coroutine while connection->Send uses it by
// reference.
Task<> DovraIMClient::Send(Command command) {
  Address(command);
  co_await connection->Send(command);
}

Task<> DovraIMClient::Open(bool force) {
  const auto self = shared_from_this();
  if (!connection) connection = DovraConnection::Acquire();
  try {
    co_await connection->Connect();
    co_await OpenSession(force);
    // Comes after OpenSession, so that a new client gets no pushes before it has a session.
    connection->Register(Id, self);
  } catch (const std::exception& error) {
    DovraLogger::Error(error);
    Leave();
    throw;
  }
}

Task<> DovraIMClient::OpenSession(bool force) {
  if (!connection) throw std::runtime_error(ClosedError);
  const int loss = losses;
  DovraIMSignature signature;
  if (SignatureFactory) {
    signature = co_await SignatureFactory("session-open", "", {Id});
  } else {
    const DovraValue reply = co_await DovraHttpClient::Post({"rtm/sign", DovraMap{{"session_token", sessionToken}}});
    signature = {reply["signature"].Text(), reply["nonce"].Text(), reply["timestamp"].Long()};
  }
  // If HandleDisconnected counted a loss during the signing, this attempt stops here. The Resume
  // that follows the next reconnection opens the session instead.
  if (loss != losses) throw TaskCancelled("the connection was lost meanwhile");
  Command command;
  command.set_cmd(ChatWire::Session);
  command.set_op(ChatWire::Open);
  ChatWire::SessionCommand& session = *command.mutable_session();
  if (!Tag.empty()) session.set_tag(Tag);
  if (!DeviceId.empty()) session.set_device_id(DeviceId);
  signature.WriteTo(session);
  // `r` is the reverse of `force`. Resume passes false and so sends r = true, which does not end a
  // session that another device has opened with this tag meanwhile.
  session.set_r(!force);
  session.set_config_bitmap(171);
  session.set_ua(DovraHttpClient::UserAgent);
  co_await Request(std::move(command));
}

void DovraIMClient::Leave() {
  // Emptying the member first makes a second call return at once, so one Acquire does not get two
  // Releases. The local pointer keeps the connection alive until the end.
  const auto left = std::move(connection);
  if (!left) return;
  left->Unregister(Id, *this);
  left->Release();
}

Task<> DovraIMClient::Close() {
  if (!connection) co_return;
  Command command;
  command.set_cmd(ChatWire::Session);
  command.set_op(ChatWire::Close);
  Address(command);
  // From here on the client counts as closed: a request that gets its reply later ends in
  // TaskCancelled, and Resume stops. The close command therefore goes straight to the connection,
  // not through Request. Address had to run before, since it needs `connection`.
  const auto left = std::move(connection);
  left->Unregister(Id, *this);
  try {
    if (left->IsOpen()) co_await left->Request(std::move(command));
  } catch (const std::exception& error) {
    DovraLogger::Error(error);  // the session ends with the connection at the latest
  }
  // Comes after the reply, since the last Release shuts the connection that the close command
  // needs.
  left->Release();
}

// Counts each loss, but raises OnPaused once per pause. If the connection fails, returns and fails
// again before the session is back, `losses` goes from 0 to 2 with a single OnPaused.
void DovraIMClient::HandleDisconnected() {
  ++losses;
  if (connection && !std::exchange(isPaused, true)) Raise(OnPaused);
}

void DovraIMClient::HandleReconnected() {
  if (isPaused) Detach(Resume());
}

// Keeps trying while this connection lasts. Without a session, the player would miss all messages without noticing.
Task<> DovraIMClient::Resume() {
  const auto self = shared_from_this();
  // The delay is the loop's step, so `continue` waits before the condition is checked again. If
  // the loop began with `losses` at 1 and another loss makes it 2, it ends, and the next
  // HandleReconnected starts a new one; two loops thus do not compete for the session.
  for (const int loss = losses; connection && loss == losses; co_await Delay(DovraConnection::RequestTimeout)) {
    try {
      co_await OpenSession(false);
    } catch (const std::exception& error) {
      DovraLogger::Error(error);
      continue;
    }
    if (std::exchange(isPaused, false)) Raise(OnResume);
    break;
  }
}

Task<DovraIMClient::Conversation> DovraIMClient::CreateConversation(std::vector<std::string> members, std::string name,
                                                                    bool unique, DovraMap properties) {
  const auto self = shared_from_this();
  Command command;
  command.set_cmd(ChatWire::Conv);
  command.set_op(ChatWire::Start);
  ChatWire::ConvCommand& start = *command.mutable_conv();
  for (const std::string& member : members) start.add_m(member);
  start.set_transient(false);
  start.set_unique(unique);
  start.set_temp_conv(false);
  // The name becomes a property, so it reaches the server with the others and later lands in
  // Attributes, where GetName looks for it.
  if (!name.empty()) properties.Set("name", name);
  if (!properties.empty()) start.mutable_attr()->set_data(DovraValue(properties).ToJson());

  const Command answer = co_await Request(std::move(command));
  const ChatWire::ConvCommand& started = answer.conv();
  const Conversation conversation = Remember({{"objectId", Require(started.cid(), "cid")},
                                              {"createdAt", started.cdate()},
                                              {"uniqueId", started.unique_id()},
                                              {"unique", unique}});
  if (conversation->CreatorId.empty()) conversation->CreatorId = Id;
  for (const auto& [key, value] : properties) conversation->Attributes[key] = value;
  members.push_back(Id);
  conversation->MemberIds.insert(members.begin(), members.end());
  co_return conversation;
}

DovraIMClient::Conversation DovraIMClient::Remember(const DovraMap& record) {
  constexpr size_t mostUnused = 1000;
  // From 1000 entries on, conversations that only the map still holds (use_count 1) are dropped
  // before the lookup. The wanted one may be among them and is then built anew from the record.
  // Those in use elsewhere stay, even beyond 1000.
  if (conversations.size() >= mostUnused)
    std::erase_if(conversations, [](const auto& known) { return known.second.use_count() == 1; });
  const std::string& id = record["objectId"].Text();
  Conversation& known = conversations[id];
  // `tr` decides the class only when the object is made; a known object keeps its class and just
  // merges the record.
  if (!known && record["tr"].IsTrue()) known = std::make_shared<DovraIMChatRoom>(weak_from_this(), id);
  if (!known) known = std::make_shared<DovraIMConversation>(weak_from_this(), id);
  known->Merge(record);
  return known;
}

Task<DovraIMClient::Conversation> DovraIMClient::FindConversation(std::string id) {
  if (const auto known = conversations.find(id); known != conversations.end()) co_return known->second;
  co_return Require(co_await GetQuery().Get(id), "conversation");
}

// Detached, because handling may wait for a query whose reply arrives over the same connection.
void DovraIMClient::HandleCommand(const Command& command) { Detach(HandlePush(command)); }

// Owns a copy of the command, to which the handlers keep references across their waits. Errors end
// in the log here, since nobody awaits a detached task.
Task<> DovraIMClient::HandlePush(Command command) {
  const auto self = shared_from_this();
  try {
    if (command.cmd() == ChatWire::Direct) {
      co_await HandleMessage(command);
    } else if (command.cmd() == ChatWire::Unread) {
      co_await HandleUnread(command);
    } else if (command.cmd() == ChatWire::Conv || command.cmd() == ChatWire::Blacklist) {
      co_await HandleConversationEvent(command);
    } else if (command.cmd() == ChatWire::Session && command.op() == ChatWire::Closed) {
      // Leaves first, so that a callback which calls Open again acquires the connection anew.
      Leave();
      Raise(OnClose, command.session().code(), command.session().reason());
    }
  } catch (const std::exception& error) {
    DovraLogger::Error(error);
  }
}

Task<> DovraIMClient::HandleMessage(const Command& command) {
  const Ref<DovraIMMessage> message = ReadMessage(command.direct());
  const Conversation conversation = co_await FindConversation(message->ConversationId);
  conversation->NoteMessage(message);
  // The acknowledgement follows the lookup, so a message whose lookup throws stays unacknowledged.
  // Transient messages get none.
  if (!message->IsTransient) {
    Command ack;
    ack.set_cmd(ChatWire::Ack);
    ack.mutable_ack()->set_cid(message->ConversationId);
    ack.mutable_ack()->set_mid(message->Id);
    (void)Send(std::move(ack));  // when it is lost, the server sends the message again
  }
  Raise(OnMessage, *conversation, *message);
}

Task<> DovraIMClient::HandleUnread(const Command& command) {
  std::vector<Conversation> changed;
  for (const ChatWire::UnreadCommand::Count& count : command.unread().convs()) {
    const Conversation conversation = co_await FindConversation(count.cid());
    conversation->Unread = count.unread();
    changed.push_back(conversation);
  }
  Raise(OnUnreadMessagesCountUpdated, changed);
}

Task<> DovraIMClient::HandleConversationEvent(const Command& command) {
  const bool isOfBlocks = command.has_blacklist();
  const Conversation found =
      co_await FindConversation(isOfBlocks ? command.blacklist().src_cid() : command.conv().cid());
  DovraIMConversation& conversation = *found;
  const auto& ids = isOfBlocks ? command.blacklist().to_pids() : command.conv().m();
  const std::vector<std::string> members(ids.begin(), ids.end());
  const std::string& initBy = command.conv().init_by();
  // Joined and Left concern this client and so change its own Id; MembersJoined and MembersLeft
  // concern the listed ids. MemberIds changes before the callback runs, which thus sees the new
  // state. Other operations are ignored.
  switch (command.op()) {
    case ChatWire::Joined: conversation.MemberIds.insert(Id); co_return Raise(OnInvited, conversation, initBy);
    case ChatWire::Left: conversation.MemberIds.erase(Id); co_return Raise(OnKicked, conversation, initBy);
    case ChatWire::MembersJoined:
      conversation.MemberIds.insert(members.begin(), members.end());
      co_return Raise(OnMembersJoined, conversation, members, initBy);
    case ChatWire::MembersLeft:
      for (const std::string& member : members) conversation.MemberIds.erase(member);
      co_return Raise(OnMembersLeft, conversation, members, initBy);
    case ChatWire::Updated:
      conversation.Merge(DovraJsonConverter::Read(command.conv().attr_modified().data()).Entries());
      co_return Raise(OnConversationInfoUpdated, conversation, initBy);
    case ChatWire::Blocked: co_return Raise(OnBlocked, conversation, initBy);
    case ChatWire::Unblocked: co_return Raise(OnUnblocked, conversation, initBy);
    case ChatWire::MembersBlocked: co_return Raise(OnMembersBlocked, conversation, members, initBy);
    case ChatWire::MembersUnblocked: co_return Raise(OnMembersUnblocked, conversation, members, initBy);
    default: co_return;
  }
}

}  // namespace Mordane
