#pragma once
#include "game/CloudServer.h"

namespace Mordane::ChatWire {
class GenericCommand;
}

// The chat service of a CloudServer. It has the room "world", and a conversation for each two players, whose id is
// theirs in order with a "+" between them.
class ChatServer {
 public:
  using Command = Mordane::ChatWire::GenericCommand;

  explicit ChatServer(CloudServer& cloud);

  struct Message {
    std::string conversation, from, content;
    std::string id = {};  // given when it is stored
    int64_t time = 0;
  };
  Message Store(Message message);
  // To a player with a session; a message without an id is stored first.
  Message Deliver(const std::string& to, Message message, bool isTransient = false);
  void Push(const std::string& to, Command command);

  std::vector<Command> Received(int commandType) const;

  std::vector<Message> history;
  std::map<std::string, WebSocketServer::Peer*> sessions;
  std::set<int> refused, ignored;  // types of commands
  bool echoesToSender = false;     // pushes a sent message before it confirms it
  std::function<void(const Command&)> beforeAnswer;
  WebSocketServer sockets;

 private:
  void Answer(WebSocketServer::Peer& peer, const Command& command);
  void AnswerConversation(const Command& command, Command& answer) const;
};
