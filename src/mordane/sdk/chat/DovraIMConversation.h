#pragma once
#include <set>

#include "mordane/sdk/chat/DovraIMMessage.h"
#include "mordane/sdk/cloud/DovraQuery.h"

namespace Mordane {

class DovraIMClient;

struct DovraIMPartiallySuccessResult {
  struct Failure {
    int Code = 0;
    std::string Reason;
    std::vector<std::string> IdList;
  };
  std::vector<std::string> SuccessfulClientIdList;
  std::vector<Failure> FailureList;
};

// Which messages of a conversation's history to fetch; by default the newest.
struct DovraIMMessageQuery {
  struct Endpoint {
    std::string MessageId;
    int64_t SentTimestamp = 0;
    bool IsIncluded = false;
  };
  std::optional<Endpoint> start = {}, end = {};
  bool isOldestFirst = false;
  int limit = 20;
  int messageType = 0;  // 0 means all
};

// A conversation as one client knows it. Its operations fail once that client is closed.
class DovraIMConversation : public std::enable_shared_from_this<DovraIMConversation> {
 public:
  DovraIMConversation(std::weak_ptr<DovraIMClient> owner, std::string id)
      : Id(std::move(id)), client(std::move(owner)) {}
  virtual ~DovraIMConversation() = default;

  Task<> Join();
  // Returns the same message, now with its id and time.
  Task<Ref<DovraIMMessage>> Send(Ref<DovraIMMessage> message, DovraIMMessageSendOptions options = {});
  Task<DovraIMPartiallySuccessResult> BlockMembers(std::vector<std::string> clientIds);
  Task<std::vector<Ref<DovraIMMessage>>> QueryMessages(DovraIMMessageQuery query);
  // Tells the server that everything up to the last message has been read.
  Task<> Read();

  // Takes over the data of a record of the server.
  void Merge(const DovraMap& data);
  void NoteMessage(const Ref<DovraIMMessage>& message);  // becomes LastMessage, unless that is newer

  std::string GetName() const;
  bool IsTemporary() const { return Id.starts_with("_tmp:"); }

  const std::string Id;
  std::string UniqueId, CreatorId;
  bool Unique = false, IsService = false;
  std::set<std::string> MemberIds, MutedMemberIds;
  Ref<DovraIMMessage> LastMessage;
  std::optional<DovraDate> CreatedAt, UpdatedAt;
  int Unread = 0;
  std::map<std::string, DovraValue> Attributes;

 private:
  std::shared_ptr<DovraIMClient> GetClient() const;
  std::weak_ptr<DovraIMClient> client;
};

// A conversation without fixed members. Messages reach those who have joined it in their current session.
struct DovraIMChatRoom : DovraIMConversation {
  using DovraIMConversation::DovraIMConversation;
};

// It need not outlive the tasks that it starts.
class DovraIMConversationQuery : public DovraConditions<DovraIMConversationQuery> {
 public:
  explicit DovraIMConversationQuery(std::shared_ptr<DovraIMClient> owner) : client(std::move(owner)) {}

  Task<std::vector<std::shared_ptr<DovraIMConversation>>> Find() const;
  Task<std::shared_ptr<DovraIMConversation>> Get(std::string convId);  // null if there is none

  bool Compact = false;  // without the members
  bool WithLastMessageRefreshed = false;

 private:
  std::shared_ptr<DovraIMClient> client;
};

}  // namespace Mordane
