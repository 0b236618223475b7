/*
 * Connects the player to the chat service, keeps the received and sent messages in lists, and
 * tells scripts about them. Init opens a client, which the other operations need; world messages
 * also need JoinChatRoom first. World and private messages share one path each way, Send and
 * OnMessage, and differ in the conversation and list they use. Private conversations and lists are
 * kept by the other player's id, and MakeRoom holds all lists together to one limit. OnDestroy
 * closes the connection but keeps the world messages, while ResetData forgets the player as well.
 */
#include "mordane/services/SDKChatModule.h"

#include "mordane/characters/EventSystem.h"
#include "mordane/services/ScriptTasks.h"

namespace Mordane {

DovraQuilbitMessage::DovraQuilbitMessage(std::string userName, std::string text, int bubbleType, int fromType,
                                         std::string headURL)
    : DovraQuilbitMessage() {
  SetUserName(userName);
  SetText(text);
  SetBubbleType(bubbleType);
  SetFromType(fromType);
  SetHeadURL(headURL);
}

std::optional<int> DovraQuilbitMessage::GetInt(const char* key) const {
  // A missing value or one of another type gives no number, so callers choose their own default,
  // as OnMessage does with 0.
  return Data[key].As<int32_t>() ? std::optional(Data[key].Int()) : std::nullopt;
}

// A message may come twice: the server repeats it if the receipt was lost with a connection, and the history contains
// those that arrived while it was loading.
bool SDKChatModule::MessageList::Add(DovraQuilbitMessage& message) {
  // A message without an id cannot be recognised as a repetition and is always added.
  if (!message.Id.empty() && !ids.insert(message.Id).second) return false;
  messages.push_back(&message);
  return true;
}

void SDKChatModule::MakeRoom() {
  // Drops the oldest message of the longest list until one more fits below the limit. With 5 world
  // messages and lists of 8 and 3 for two players, the list of 8 loses its first. It is a loop
  // because SelectFriendMsg adds a whole history after a single call, so that several may have to
  // go next time. On equal length the world list loses first.
  for (;;) {
    MessageList* longest = &worldMsgList;
    size_t count = longest->messages.size();
    for (auto& [userID, list] : dicPVPMsgList) {
      count += list.messages.size();
      if (list.messages.size() > longest->messages.size()) longest = &list;
    }
    if (count < mostMessages) return;
    // The id goes first, while the message that holds it still exists.
    longest->ids.erase(longest->messages.front()->Id);
    longest->messages.erase(longest->messages.begin());
  }
}

// The handlers of the client point to this module, and the client may outlive it.
SDKChatModule::~SDKChatModule() { RemoveListener(); }

void SDKChatModule::RemoveListener() {
  if (!client) return;
  client->OnMessage = nullptr;
  client->OnUnreadMessagesCountUpdated = nullptr;
  client->OnResume = nullptr;
}

Task<> SDKChatModule::Init(std::function<void()> successCb) {
  co_await Open(Require(getPlayer, "user")(), std::move(successCb));
}

Task<> SDKChatModule::Open(Player who, std::function<void()> successCb) {
  if (!who.user) throw std::runtime_error("Not logged in.");
  const auto opened = std::make_shared<DovraIMClient>(who.user, "unique");
  const bool isAnother = player.user && player.user->ObjectId != opened->Id;
  // The same player opening again keeps the world messages; another player must not see them, so
  // everything is reset. Either way this comes before `client` is replaced, because it closes the
  // old one.
  isAnother ? ResetData() : OnDestroy();
  player = std::move(who);
  client = opened;
  worldChatRoom = nullptr;  // it belongs to the earlier client
  DovraLogger::LogDelegate = nullptr;
  // OnMessage and SelectFriendMsg accept only messages of this type, so it has to be known before
  // any arrive.
  DovraIMTypedMessage::Register<DovraQuilbitMessage>();
  co_await opened->Open(true);
  client->OnMessage = [this](DovraIMConversation& conversation, DovraIMMessage& message) {
    OnMessage(conversation, message);
  };
  client->OnUnreadMessagesCountUpdated = [this](const std::vector<Conversation>& convs) { OnUnreadMsg(convs); };
  client->OnResume = [this] {  // a new session is in no room
    if (worldChatRoom && worldChatRoom->MemberIds.contains(client->Id)) Detach(worldChatRoom->Join());
  };
  if (successCb) successCb();
}

DovraIMClient& SDKChatModule::GetClient() const {
  if (client) return *client;
  throw std::runtime_error("the chat is not open: call Init first");
}

void SDKChatModule::OnDestroy() {
  EndSession();
  // Has to come before `client` is moved away below, as it does nothing without a client.
  RemoveListener();
  dicPVPConversion.clear();
  dicPVPMsgList.clear();
  if (const auto closing = std::move(client)) Detach(closing->Close());
}

void SDKChatModule::ResetData() {
  OnDestroy();
  player = {};
  worldChatRoom = nullptr;
  worldMsgList = {};
}

void SDKChatModule::EnableReceiveQuilbitMsg(bool isEnable) {
  isReceiveWorldMsg = isEnable;
  if (!isEnable) worldMsgList = {};
}

Task<> SDKChatModule::JoinChatRoom(std::string worldChatRoomName, std::function<void(bool)> joined) {
  const Session session(*this);
  const auto rooms =
      co_await GetClient().GetQuery().WhereEqualTo("tr", true).WhereEqualTo("name", worldChatRoomName).Find();
  if (rooms.empty()) throw std::runtime_error("there is no chat room " + worldChatRoomName);
  worldChatRoom = std::dynamic_pointer_cast<DovraIMChatRoom>(rooms.front());
  if (!worldChatRoom) co_return;
  bool isIn = true;
  try {
    co_await worldChatRoom->Join();
  } catch (const DovraException&) {
    isIn = false;
  }
  // A refused join is reported as false and not thrown. Nothing is reported if the session has
  // ended during the wait.
  if (joined && !session.HasEnded()) joined(isIn);
}

Task<> SDKChatModule::SendWorldMsg(std::string msg, int bubbleType) { return Send({}, std::move(msg), bubbleType, 0); }

Task<> SDKChatModule::SendPVPMsg(std::string msg, std::string aimUserID, int bubbleType, int fromType) {
  return Send(std::move(aimUserID), std::move(msg), bubbleType, fromType);
}

// No `aimUserID` means the world room. A DovraException ends in the `sendFailed` callback, whereas
// a missing room or a chat that is not open is a mistake of the caller and reaches it as a
// runtime_error.
Task<> SDKChatModule::Send(std::optional<std::string> aimUserID, std::string msg, int bubbleType, int fromType) {
  const Session session(*this);
  const auto message = New<DovraQuilbitMessage>(player.name, msg, bubbleType, fromType, player.headUrl);
  try {
    Conversation conversation = worldChatRoom;
    if (aimUserID) conversation = co_await GetPVPConversion(*aimUserID);
    if (!conversation) throw std::runtime_error("the player is in no world room: call JoinChatRoom first");
    co_await conversation->Send(message);
  } catch (const DovraException&) {
    // A copy of the callback, so that it may replace the callbacks while it runs.
    if (const auto callback = callbacks.sendFailed; callback && !session.HasEnded()) callback();
    co_return;
  }
  const auto callback = callbacks.sendSuccess;
  if (!callback) co_return;
  MakeRoom();
  MessageList& list = aimUserID ? dicPVPMsgList[*aimUserID] : worldMsgList;
  list.Add(*message);
  callback(fromType, list.GetLength(), aimUserID.value_or(""));
}

Task<SDKChatModule::Conversation> SDKChatModule::GetPVPConversion(std::string aimUserID) {
  if (const auto known = dicPVPConversion.find(aimUserID); known != dicPVPConversion.end()) co_return known->second;
  const Conversation made = co_await GetClient().CreateConversation({aimUserID});
  // If two calls have created a conversation for the same player at once, the first one stored
  // wins and both return it.
  co_return dicPVPConversion.try_emplace(aimUserID, made).first->second;
}

Task<> SDKChatModule::SelectFriendMsg(std::string aimUserID) {
  const Session session(*this);
  const Conversation conversation = co_await GetPVPConversion(aimUserID);
  MakeRoom();
  dicPVPMsgList[aimUserID] = {};
  const auto history = co_await conversation->QueryMessages({.limit = 100});
  MessageList& list = dicPVPMsgList[aimUserID];
  for (const Ref<DovraIMMessage>& message : history)
    if (auto* own = dynamic_cast<DovraQuilbitMessage*>(message.Get())) list.Add(*own);
  // Messages that arrived during the query stand before the history. If one with time 50 came in
  // and the history has 10, 20 and 50, the repeated 50 is dropped, which leaves 50, 10, 20 until
  // they are sorted.
  std::ranges::sort(list.messages, {}, [](const auto& message) { return message->SentTimestamp; });
  co_await conversation->Read();
  if (const auto callback = callbacks.selectFriend; callback && !session.HasEnded()) callback(aimUserID);
}

Task<> SDKChatModule::BlockMember(std::string userID, std::function<void()> successCb) {
  const Conversation conversation = co_await GetPVPConversion(userID);
  co_await conversation->BlockMembers({userID});
  if (successCb) successCb();
}

const SDKChatModule::Messages& SDKChatModule::GetMsgList(const std::string& userID) const {
  static const Messages none;
  const auto found = dicPVPMsgList.find(userID);
  // Looks the player up without creating a list, and returns a shared empty one for an unknown id.
  // The reference to a real list ends when the lists are cleared.
  return found == dicPVPMsgList.end() ? none : found->second.messages;
}

void SDKChatModule::OnMessage(DovraIMConversation& conversation, DovraIMMessage& received) {
  auto* message = dynamic_cast<DovraQuilbitMessage*>(&received);
  const bool isOfWorld = dynamic_cast<DovraIMChatRoom*>(&conversation);
  // Foreign message types are ignored, and so are world messages while they are switched off.
  if (!message || (isOfWorld && !isReceiveWorldMsg)) return;
  const std::string sender = message->FromClientId;
  MakeRoom();
  MessageList& list = isOfWorld ? worldMsgList : dicPVPMsgList[sender];
  // A repeated message raises no second event.
  if (!list.Add(*message)) return;
  // Read now, because the scripts told of a stranger below may log out and clear the lists, after
  // which `list` is no longer valid.
  const int length = list.GetLength();

  if (!isOfWorld) {
    // An answer can then use this conversation without creating one.
    dicPVPConversion.try_emplace(sender, conversation.shared_from_this());
    if (!player.friends->IsFriendShip(sender)) {
      const Session session(*this);
      const Ref<FriendInfo> stranger = New<FriendInfo>();
      stranger->userID = sender;
      stranger->name = message->GetUserName().value_or("");
      stranger->headUrl = message->GetHeadURL();
      stranger->state = 1;
      player.friends->AddTempFriend(stranger);
      if (session.HasEnded()) return;  // a script that was told of the stranger has logged out
    }
  }
  EventParameter& parameter = EventSystem::GetDefaultParameter();
  parameter.Fill(sender, isOfWorld ? 0 : message->GetFromType().value_or(0), length);
  EventSystem::SendEvent(EventType::SDKChatAddMsg, parameter);
}

void SDKChatModule::OnUnreadMsg(const std::vector<Conversation>& convs) {
  for (const Conversation& conversation : convs)
    if (const auto& members = conversation->MemberIds; members.size() == 2)
      dicPVPConversion.try_emplace(*members.begin() == client->Id ? *members.rbegin() : *members.begin(), conversation);
}

// Scripts can create an empty message and fill in its properties, or pass all five values at once.
SCRIPT_CLASS(DovraQuilbitMessage, PROPERTY(UserName), PROPERTY(Text), PROPERTY(BubbleType), PROPERTY(FromType),
             PROPERTY(HeadURL), PROPERTY(FromUserID),
             COMPUTED("MessageType", [](Self& self) { return self.MessageType; }),
             FUNCTION("New", [] { return New<Self>(); }),
             FUNCTION("New", [](std::string userName, std::string text, int bubbleType, int fromType,
                                std::string head) { return New<Self>(userName, text, bubbleType, fromType, head); }))

SCRIPT_CLASS(SDKChatModule, OPERATION(Init), OPERATION(EnableReceiveQuilbitMsg), OPERATION(JoinChatRoom),
             OPERATION(SendWorldMsg), OPERATION(SendPVPMsg), OPERATION(SelectFriendMsg), OPERATION(BlockMember),
             OPERATION(GetMsgList), OPERATION(GetMsgByIdx), OPERATION(GetWorldMsgList), OPERATION(GetWorldMsgByIdx),
             // Sets three functions that get the table first: `sent` also gets the message's FromType, the length of
             // its list and the other player's id, `failed` nothing more, and `selected` the id after SelectFriendMsg.
             FUNCTION("SetCallBack", [](Self& self, ScriptValue table, ScriptValue sent, ScriptValue failed,
                                        ScriptValue selected) {
               self.SetCallBack({BindToTable<int, int, const std::string&>(table, sent), BindToTable(table, failed),
                                 BindToTable<const std::string&>(table, selected)});
             }))

}  // namespace Mordane
