#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

// A WebSocket server on a free port of this machine. It works on the main thread, at the start of each frame.
class WebSocketServer {
 public:
  struct Peer {
    virtual ~Peer() = default;
    virtual void Send(std::string message, bool isText = false) = 0;
    virtual void SendRaw(const std::string& bytes) = 0;  // without a WebSocket frame around them
    virtual void Close(int code) = 0;
    virtual void Drop() = 0;  // without a close message

    std::string target;
    std::map<std::string, std::string> headers;
    std::vector<std::string> messages;
    bool isOpen = false, wasText = false;
    int closeCode = 0;  // the code that the client sent
  };

  // The server speaks TLS if it gets the PEM files of a certificate and its key.
  explicit WebSocketServer(const std::string& certificateFile = "", const std::string& keyFile = "");
  ~WebSocketServer();

  std::string GetAddress(const std::string& host = "127.0.0.1") const;
  int CountOpen() const;

  enum class Mood { Accepts, Refuses, IsSilent };
  Mood mood = Mood::Accepts;
  int attempts = 0;                          // connections so far, with those that the server refused
  std::vector<std::shared_ptr<Peer>> peers;  // connections that the server accepted
  std::function<void(Peer&, const std::string& message)> onMessage;

 private:
  struct Listener;
  std::shared_ptr<Listener> listener;
};
