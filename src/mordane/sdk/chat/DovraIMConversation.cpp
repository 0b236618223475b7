/*
 * Holds what one client knows of a conversation and turns operations on it into commands for the
 * server. Operations such as Join and Send build a command, await the reply through the client and
 * only then change the object. Server data enters through Merge, for records and changed
 * attributes, and through NoteMessage, for messages sent, received or fetched. Queries pass their
 * records to the client's Remember, which updates a conversation that the client already keeps
 * instead of making a second one.
 */
#include "mordane/sdk/chat/DovraIMConversation.h"

#include "Commands.pb.h"
#include "mordane/engine/files/Encoding.h"
#include "mordane/sdk/chat/DovraIMClient.h"

namespace Mordane {

using ChatWire::GenericCommand;

namespace {

// Reads a message in the form in which the server stores it.
Ref<DovraIMMessage> ReadStored(const std::string& content, bool isBinary) {
  if (!isBinary) return DovraIMTypedMessage::Deserialize(content);
  const Ref<DovraIMBinaryMessage> message = New<DovraIMBinaryMessage>();
  // Stored binary content is Base64 text, whereas a push carries the raw bytes. The size is
  // checked before decoding, on the longer text: 4000 characters give about 3000 bytes. Content
  // that is refused or cannot be decoded leaves Data empty.
  if (KeptMemory().Takes(content.size())) message->Data = DecodeBase64(content).value_or("");
  return message;
}

std::set<std::string> TextsOf(const DovraValue& list) {
  std::set<std::string> texts;
  for (const DovraValue& element : list.Elements()) texts.insert(element.Text());
  return texts;
}

}  // namespace

// The pointer to the client is weak because the client's map owns its conversations, and a shared
// one would keep both alive forever. This throws only when the client object is gone; one that is
// closed but still held fails later, in its own Address.
std::shared_ptr<DovraIMClient> DovraIMConversation::GetClient() const {
  if (auto owner = client.lock()) return owner;
  throw std::runtime_error("the chat client is closed");
}

std::string DovraIMConversation::GetName() const {
  const auto name = Attributes.find("name");
  return name == Attributes.end() ? "" : name->second.Text();
}

void DovraIMConversation::NoteMessage(const Ref<DovraIMMessage>& message) {
  // With equal times the message noted later wins: after one sent at 500, another from 500
  // replaces it, but one from 499 does not.
  if (!LastMessage || LastMessage->SentTimestamp <= message->SentTimestamp) LastMessage = message;
}

void DovraIMConversation::Merge(const DovraMap& data) {
  // These keys do not become attributes. Remember uses `objectId` and `tr`, and the message keys
  // are read together below.
  constexpr std::string_view toldElsewhere[] = {"objectId", "tr",      "tempConv",      "tempConvTTL", "msg",
                                                "msg_from", "msg_mid", "msg_timestamp", "bin"};
  KeptMemory memory;
  // Only keys present in the data change anything, so a partial record is fine. With "m" and
  // "name" alone, MemberIds is replaced as a whole and one attribute is set, while CreatorId and
  // the rest stay.
  for (const auto& [key, value] : data) {
    if (key == "c")
      CreatorId = value.Text();
    else if (key == "m" || key == "mu")
      (key == "m" ? MemberIds : MutedMemberIds) = TextsOf(value);
    else if (key == "unique" || key == "sys")
      (key == "unique" ? Unique : IsService) = value.IsTrue();
    else if (key == "uniqueId")
      UniqueId = value.Text();
    else if (key == "createdAt" || key == "updatedAt")
      (key == "createdAt" ? CreatedAt : UpdatedAt) = value.Date();
    else if (std::ranges::count(toldElsewhere, key) == 0 && memory.Takes(key, value))
      Attributes[key] = value.Decoded();
  }
  if (!data["msg"].As<std::string>()) return;
  const Ref<DovraIMMessage> last = ReadStored(data["msg"].Text(), data["bin"].IsTrue());
  last->ConversationId = Id;
  last->Id = data["msg_mid"].Text();
  last->FromClientId = data["msg_from"].Text();
  last->SentTimestamp = data["msg_timestamp"].Long();
  NoteMessage(last);
}

Task<> DovraIMConversation::Join() {
  const auto self = shared_from_this();
  const auto owner = GetClient();
  GenericCommand command;
  command.set_cmd(ChatWire::Conv);
  command.set_op(ChatWire::Add);
  command.mutable_conv()->set_cid(Id);
  command.mutable_conv()->add_m(owner->Id);
  const GenericCommand answer = co_await owner->Request(std::move(command));
  // The request as a whole can succeed although the join was refused. Only one id was sent, so the
  // first failure is its own.
  if (const auto& failures = answer.conv().failed_pids(); !failures.empty())
    throw DovraException(failures[0].code(), failures[0].reason());
  MemberIds.insert(owner->Id);
}

Task<Ref<DovraIMMessage>> DovraIMConversation::Send(Ref<DovraIMMessage> message, DovraIMMessageSendOptions options) {
  const auto self = shared_from_this();
  Require(message, "message");
  GenericCommand command;
  command.set_cmd(ChatWire::Direct);
  ChatWire::DirectCommand& direct = *command.mutable_direct();
  if (const auto* typed = dynamic_cast<DovraIMTypedMessage*>(message.Get()))
    direct.set_msg(typed->Encode());
  else if (const auto* binary = dynamic_cast<DovraIMBinaryMessage*>(message.Get()))
    direct.set_binary_msg(binary->Data);
  else
    throw std::invalid_argument("Message MUST be DovraIMTypedMessage or DovraIMBinaryMessage.");
  const auto owner = GetClient();
  direct.set_from_peer_id(owner->Id);
  direct.set_cid(Id);
  if (options.Transient) direct.set_transient(true);
  if (options.Receipt) direct.set_r(true);
  if (options.Will) direct.set_will(true);
  if (!options.PushData.empty()) direct.set_push_data(DovraValue(options.PushData).ToJson());
  if (options.Priority != 0) command.set_priority(options.Priority);
  if (message->MentionAll) direct.set_mention_all(true);
  for (const std::string& id : message->MentionIdList) direct.add_mention_pids(id);

  const GenericCommand answer = co_await owner->Request(std::move(command));
  // A refusal throws before the message is touched; it gets its id, sender and time only once the
  // server has accepted it.
  if (answer.ack().code() != 0) throw DovraException(answer.ack().code(), answer.ack().reason());
  message->ConversationId = Id;
  message->FromClientId = owner->Id;
  message->Id = answer.ack().uid();
  message->SentTimestamp = answer.ack().t();
  message->IsTransient = options.Transient;
  NoteMessage(message);
  co_return message;
}

Task<DovraIMPartiallySuccessResult> DovraIMConversation::BlockMembers(std::vector<std::string> clientIds) {
  const auto self = shared_from_this();
  const auto owner = GetClient();
  GenericCommand command;
  command.set_cmd(ChatWire::Blacklist);
  command.set_op(ChatWire::Block);
  ChatWire::BlacklistCommand& block = *command.mutable_blacklist();
  block.set_src_cid(Id);
  for (const std::string& id : Require(clientIds, "clientIds")) block.add_to_pids(id);
  if (owner->SignatureFactory) {
    // The factory signs the same ids that the command already lists. Without a factory the command
    // goes out unsigned.
    const DovraIMSignature signature = co_await owner->SignatureFactory("conversation-block-clients", Id, clientIds);
    signature.WriteTo(block);
  }

  const GenericCommand answer = co_await owner->Request(std::move(command));
  const auto& allowed = answer.blacklist().allowed_pids();
  DovraIMPartiallySuccessResult result{{allowed.begin(), allowed.end()}, {}};
  // One failure can cover several ids. If the server allows a and refuses b and c for one reason,
  // the result can hold a as a success and a single Failure with b and c.
  for (const ChatWire::ErrorCommand& failure : answer.blacklist().failed_pids())
    result.FailureList.push_back({failure.code(), failure.reason(), {failure.pids().begin(), failure.pids().end()}});
  co_return result;
}

Task<std::vector<Ref<DovraIMMessage>>> DovraIMConversation::QueryMessages(DovraIMMessageQuery query) {
  const auto self = shared_from_this();
  GenericCommand command;
  command.set_cmd(ChatWire::Logs);
  command.set_op(ChatWire::Open);
  ChatWire::LogsCommand& logs = *command.mutable_logs();
  logs.set_cid(Id);
  if (query.start) {
    logs.set_t(query.start->SentTimestamp);
    logs.set_mid(query.start->MessageId);
    logs.set_t_included(query.start->IsIncluded);
  }
  if (query.end) {
    logs.set_tt(query.end->SentTimestamp);
    logs.set_tmid(query.end->MessageId);
    logs.set_tt_included(query.end->IsIncluded);
  }
  if (query.isOldestFirst) logs.set_direction(ChatWire::LogsCommand::OldToNew);
  logs.set_limit(query.limit);
  if (query.messageType != 0) logs.set_dovratype(query.messageType);

  // The temporary pointer from GetClient lasts until the whole expression is done, so the client
  // stays alive during the wait.
  const GenericCommand answer = co_await GetClient()->Request(std::move(command));
  std::vector<Ref<DovraIMMessage>> messages;
  for (const ChatWire::LogsCommand::Item& item : answer.logs().logs()) {
    const Ref<DovraIMMessage> message = messages.emplace_back(ReadStored(item.data(), item.bin()));
    message->ConversationId = Id;
    message->Id = item.msg_id();
    message->FromClientId = item.from();
    message->SentTimestamp = item.timestamp();
    message->DeliveredTimestamp = item.ack_at();
    message->ReadTimestamp = item.read_at();
    message->PatchedTimestamp = item.patch_timestamp();
    message->MentionAll = item.mention_all();
    message->ReceiveMentions(item.mention_pids());
    // Works for either direction and for old pages, since NoteMessage does not let an older
    // message replace a newer one.
    NoteMessage(message);
  }
  co_return messages;
}

Task<> DovraIMConversation::Read() {
  Unread = 0;
  // The command must name a message, so without one only the local count is reset.
  if (!LastMessage) co_return;
  GenericCommand command;
  command.set_cmd(ChatWire::Read);
  command.mutable_read()->set_cid(Id);
  command.mutable_read()->set_mid(LastMessage->Id);
  command.mutable_read()->set_timestamp(LastMessage->SentTimestamp);
  co_await GetClient()->Send(std::move(command));
}

Task<std::vector<std::shared_ptr<DovraIMConversation>>> DovraIMConversationQuery::Find() const {
  // The query may be destroyed while the task waits. The client is therefore copied, and all other
  // members are read before the first co_await; keep it so when adding options.
  const auto owner = client;
  GenericCommand command;
  command.set_cmd(ChatWire::Conv);
  command.set_op(ChatWire::Query);
  ChatWire::ConvCommand& query = *command.mutable_conv();
  if (!condition.conditions.empty()) query.mutable_where()->set_data(condition.Encode().ToJson());
  // Compact counts 1 and WithLastMessageRefreshed 2, so both together send 3. With neither, the
  // field stays unset.
  if (const int flag = (Compact ? 1 : 0) | (WithLastMessageRefreshed ? 2 : 0)) query.set_flag(flag);
  query.set_skip(condition.skip);
  query.set_limit(condition.limit);
  if (!condition.order.empty()) query.set_sort(Join(condition.order));

  const GenericCommand answer = co_await owner->Request(std::move(command));
  const DovraValue records = DovraJsonConverter::Read(answer.conv().results().data());
  std::vector<std::shared_ptr<DovraIMConversation>> found;
  for (const DovraValue& record : records.Elements())
    if (!record["objectId"].Text().empty()) found.push_back(owner->Remember(record.Entries()));
  co_return found;
}

Task<std::shared_ptr<DovraIMConversation>> DovraIMConversationQuery::Get(std::string convId) {
  const auto found = co_await WhereEqualTo("objectId", Require(convId, "convId")).Find();
  // An empty result becomes null, which FindConversation hands to Require.
  co_return found.empty() ? nullptr : found.front();
}

}  // namespace Mordane
