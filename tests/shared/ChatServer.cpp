#include "shared/ChatServer.h"

#include "Commands.pb.h"

using namespace Mordane;
using namespace Mordane::ChatWire;

ChatServer::ChatServer(CloudServer& cloud) {
  // The first address leads nowhere, so that every test takes the second.
  const DovraMap route = {{"server", "ws://127.0.0.1:1"}, {"secondary", sockets.GetAddress()}, {"ttl", 3600}};
  cloud.http.On("GET /v1/route", {.body = DovraValue(route).ToJson()});
  sockets.onMessage = [this](WebSocketServer::Peer& peer, const std::string& bytes) {
    Command command;
    ASSERT_TRUE(command.ParseFromString(bytes) && !peer.wasText);
    EXPECT_EQ(peer.headers["Sec-WebSocket-Protocol"], "dovra.protobuf2.3");
    EXPECT_EQ(command.app_id(), CloudServer::AppId);
    if (beforeAnswer) beforeAnswer(command);
    if (!ignored.contains(command.cmd())) Answer(peer, command);
  };
}

ChatServer::Message ChatServer::Store(Message message) {
  message.id = "m" + std::to_string(history.size() + 1);
  message.time = 1000 + static_cast<int64_t>(history.size());
  return history.emplace_back(std::move(message));
}

ChatServer::Message ChatServer::Deliver(const std::string& to, Message message, bool isTransient) {
  if (message.id.empty()) message = Store(std::move(message));
  Command command;
  command.set_cmd(Direct);
  DirectCommand& direct = *command.mutable_direct();
  direct.set_cid(message.conversation);
  direct.set_from_peer_id(message.from);
  direct.set_msg(message.content);
  direct.set_id(message.id);
  direct.set_timestamp(message.time);
  direct.set_transient(isTransient);
  Push(to, std::move(command));
  return message;
}

void ChatServer::Push(const std::string& to, Command command) {
  command.set_peer_id(to);
  sessions.at(to)->Send(command.SerializeAsString());
}

std::vector<ChatServer::Command> ChatServer::Received(int commandType) const {
  std::vector<Command> commands;
  for (const auto& peer : sockets.peers)
    for (const std::string& bytes : peer->messages)
      if (Command command; command.ParseFromString(bytes) && command.cmd() == commandType) commands.push_back(command);
  return commands;
}

void ChatServer::Answer(WebSocketServer::Peer& peer, const Command& command) {
  const std::string& id = command.peer_id();
  const bool opens = command.cmd() == Session && command.op() == Open;
  const bool isKnown =
      opens ? command.session().s() == "signed-for-" + id : sessions.contains(id) && sessions[id] == &peer;
  Command answer;
  answer.set_cmd(command.cmd());
  if (command.has_i()) answer.set_i(command.i());
  if (!isKnown || refused.contains(command.cmd())) {
    answer.set_cmd(Error);
    answer.mutable_error()->set_code(4105);
    answer.mutable_error()->set_detail("refused");
  } else if (command.cmd() == Session) {
    opens ? void(sessions[id] = &peer) : void(sessions.erase(id));
    inWorld.erase(id);
    answer.set_op(opens ? Opened : Closed);
  } else if (command.cmd() == Conv) {
    AnswerConversation(command, answer);
  } else if (command.cmd() == Direct) {
    const Message message = Store({command.direct().cid(), id, command.direct().msg()});
    if (echoesToSender) Deliver(id, message);
    answer.set_cmd(Ack);
    answer.mutable_ack()->set_uid(message.id);
    answer.mutable_ack()->set_t(message.time);
  } else if (command.cmd() == Logs) {
    for (auto message = history.rbegin(); message != history.rend(); ++message) {
      if (message->conversation != command.logs().cid() || answer.logs().logs_size() == command.logs().limit())
        continue;
      LogsCommand::Item& item = *answer.mutable_logs()->add_logs();
      item.set_from(message->from);
      item.set_data(message->content);
      item.set_msg_id(message->id);
      item.set_timestamp(message->time);
    }
  } else if (command.cmd() == Blacklist) {
    answer.set_op(Blocked);
    *answer.mutable_blacklist()->mutable_allowed_pids() = command.blacklist().to_pids();
  } else if (command.cmd() != Echo) {
    return;
  }
  peer.Send(answer.SerializeAsString());
}

void ChatServer::AnswerConversation(const Command& command, Command& answer) {
  const std::string& id = command.peer_id();
  if (command.op() == Add) {
    if (command.conv().cid() == "world") inWorld.insert(id);
    answer.set_op(Added);
    answer.mutable_conv()->add_allowed_pids(id);
  } else if (command.op() == Start) {
    const auto [first, second] = std::minmax(id, command.conv().m(0));
    answer.set_op(Started);
    answer.mutable_conv()->set_cid(first + "+" + second);
  } else {
    const DovraValue where = DovraJsonConverter::Read(command.conv().where().data());
    const std::string& wanted = where["objectId"].Text();
    DovraList found;
    if (wanted == "world" || where.ToJson() == R"({"$and":[{"tr":true},{"name":"world"}]})")
      found.push_back(DovraMap{{"objectId", "world"}, {"name", "world"}, {"tr", true}});
    if (const size_t plus = wanted.find('+'); plus != wanted.npos)
      found.push_back(
          DovraMap{{"objectId", wanted}, {"m", DovraList{wanted.substr(0, plus), wanted.substr(plus + 1)}}});
    answer.set_op(QueryResult);
    answer.mutable_conv()->mutable_results()->set_data(DovraValue(found).ToJson());
  }
}
