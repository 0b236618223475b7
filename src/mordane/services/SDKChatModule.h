#pragma once
#include <set>

#include "mordane/sdk/chat/DovraIMClient.h"
#include "mordane/services/SDKFriendModule.h"

namespace Mordane {

// A chat message. Fields that the sender left out are null.
class DovraQuilbitMessage : public DovraIMTypedMessage {
 public:
  DovraQuilbitMessage() : DovraIMTypedMessage(1) {}
  DovraQuilbitMessage(std::string userName, std::string text, int bubbleType, int fromType, std::string headURL);

  std::optional<std::string> GetUserName() const { return Data["userName"].TextOrNone(); }
  void SetUserName(const std::string& name) { Data.Set("userName", name); }
  std::optional<std::string> GetText() const { return Data["text"].TextOrNone(); }
  void SetText(const std::string& text) { Data.Set("text", text); }
  std::optional<int> GetBubbleType() const { return GetInt("bubbleType"); }
  void SetBubbleType(int type) { Data.Set("bubbleType", type); }
  std::optional<int> GetFromType() const { return GetInt("fromType"); }  // 0 in the world room
  void SetFromType(int type) { Data.Set("fromType", type); }
  std::optional<std::string> GetHeadURL() const { return Data["head"].TextOrNone(); }
  void SetHeadURL(const std::string& url) { Data.Set("head", url); }
  const std::string& GetFromUserID() const { return FromClientId; }
  void SetFromUserID(const std::string& id) { FromClientId = id; }

 private:
  std::optional<int> GetInt(const char* key) const;
};
DESCRIBE_CLASS(DovraQuilbitMessage)

// The chat of the player: one world room, and a conversation with each other player. Each has a list of messages
// without duplicates. If all lists together get very long, the longest one loses its oldest messages. The event
// SDKChatAddMsg reports a new message. A failed operation calls no callback, unless it has one for failures.
class SDKChatModule : public PlayerModule {
 public:
  using Messages = std::vector<Ref<DovraQuilbitMessage>>;

  struct Player {
    std::shared_ptr<QirUser> user;
    std::string name, headUrl;     // sent with the player's messages
    Ref<SDKFriendModule> friends;  // strangers who write become temporary friends there
  };
  struct Callbacks {
    std::function<void(int fromType, int listLength, const std::string& otherUserID)> sendSuccess;
    std::function<void()> sendFailed;  // the server has refused the message
    std::function<void(const std::string& userID)> selectFriend;
  };

  static inline size_t mostMessages = 10'000;

  // Returns the logged-in player. Set by the SDKManager.
  static inline std::function<Player()> getPlayer;

  ~SDKChatModule() override;

  // Opens the chat for the player who is logged in, and then calls `successCb`. Closes an earlier chat first.
  Task<> Init(std::function<void()> successCb);
  Task<> Open(Player who, std::function<void()> successCb);
  void SetCallBack(Callbacks given) { callbacks = std::move(given); }
  // Closes the chat and forgets the conversations. Operations that still run have no further effect.
  void OnDestroy();
  void ResetData() override;

  // Joins the world room of this name. `joined` gets whether the server let the player in.
  Task<> JoinChatRoom(std::string worldChatRoomName, std::function<void(bool)> joined);
  // World messages are dropped until this is switched on; switching it off empties their list.
  void EnableReceiveQuilbitMsg(bool isEnable);
  // Writes in the world room. The message joins the list only if SetCallBack has set a function `sent`.
  Task<> SendWorldMsg(std::string msg, int bubbleType);
  const Messages& GetWorldMsgList() const { return worldMsgList.messages; }
  // From 0. Null if there is no such message.
  Ref<DovraQuilbitMessage> GetWorldMsgByIdx(int idx) const { return ElementAt(GetWorldMsgList(), idx); }

  // Writes to another player. The message joins their list only if SetCallBack has set a function `sent`.
  Task<> SendPVPMsg(std::string msg, std::string aimUserID, int bubbleType, int fromType);
  // Reloads the last 100 messages with that player, the oldest first, and marks them as read.
  Task<> SelectFriendMsg(std::string aimUserID);
  Task<> BlockMember(std::string userID, std::function<void()> successCb);
  const Messages& GetMsgList(const std::string& userID) const;
  // From 0. Null if there is no such message.
  Ref<DovraQuilbitMessage> GetMsgByIdx(const std::string& userID, int idx) const {
    return ElementAt(GetMsgList(userID), idx);
  }

 private:
  using Conversation = DovraIMClient::Conversation;
  struct MessageList {
    bool Add(DovraQuilbitMessage& message);  // false when it is there already
    int GetLength() const { return static_cast<int>(messages.size()); }
    Messages messages;
    std::set<std::string> ids;
  };

  DovraIMClient& GetClient() const;  // throws before Init
  void RemoveListener();
  void MakeRoom();  // for one more message
  Task<Conversation> GetPVPConversion(std::string aimUserID);
  Task<> Send(std::optional<std::string> aimUserID, std::string msg, int bubbleType, int fromType);
  void OnMessage(DovraIMConversation& conversation, DovraIMMessage& received);
  void OnUnreadMsg(const std::vector<Conversation>& convs);

  Player player;
  Callbacks callbacks;
  std::shared_ptr<DovraIMClient> client;  // once it is closed, pending operations fail
  std::shared_ptr<DovraIMChatRoom> worldChatRoom;
  MessageList worldMsgList;
  bool isReceiveWorldMsg = false;
  // By the id of the other player.
  std::map<std::string, Conversation> dicPVPConversion;
  std::map<std::string, MessageList> dicPVPMsgList;
};
DESCRIBE_CLASS(SDKChatModule)

}  // namespace Mordane
