#pragma once
#include "shared/CloudServer.h"

namespace Mordane::ChatWire {
class GenericCommand;
}

// The chat service of a CloudServer. It has the room "world" and a conversation for each pair of players. The id of
// such a conversation joins the sorted ids of the players: "ann+bob".
class ChatServer {
 public:
  using Command = Mordane::ChatWire::GenericCommand;

  explicit ChatServer(CloudServer& cloud);

  struct Message {
    std::string conversation, from, content;
    std::string id = {};  // Store() sets it
    int64_t time = 0;
  };
  Message Store(Message message);
  // Sends a message to a player who has a session. Stores it first if it has no id.
  Message Deliver(const std::string& to, Message message, bool isTransient = false);
  void Push(const std::string& to, Command command);

  std::vector<Command> Received(int commandType) const;

  std::vector<Message> history;
  std::map<std::string, WebSocketServer::Peer*> sessions;
  std::set<std::string> inWorld;   // players who have joined the room "world" in their session
  std::set<int> refused, ignored;  // types of commands
  bool echoesToSender = false;     // sends each message back to its sender before confirming it
  std::function<void(const Command&)> beforeAnswer;
  WebSocketServer sockets;

 private:
  void Answer(WebSocketServer::Peer& peer, const Command& command);
  void AnswerConversation(const Command& command, Command& answer);
};
