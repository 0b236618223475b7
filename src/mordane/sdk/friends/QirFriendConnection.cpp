/*
 * Keeps a socket to the friends service. Connect fetches the configuration if none is held and
 * opens the socket, messages are parsed and handed to OnNotification, and a loss leads to
 * Reconnect, which goes through Connect again. Close sets a flag that Connect checks before it
 * opens the socket.
 */
#include "mordane/sdk/friends/QirFriendConnection.h"

#include "mordane/engine/Log.h"
#include "mordane/sdk/friends/QirFriendCore.h"

namespace Mordane {

Task<bool> QirFriendConnection::Connect() {
  if (isClosed) co_return false;
  // Keeps this object alive across the awaits, even if its owner drops the pointer meanwhile.
  const auto self = shared_from_this();
  const auto user = QirFriendCore::GetCurrentUser();
  if (!config) {
    const DovraValue reply =
        co_await DovraHttpClient::Get({.path = "friend/v1/rich-presence/config", .withAPIVersion = false});
    config = {reply["enabled"].Int(), reply["webSocketUrl"].Text()};
  }
  if (isClosed || !config->NeedWebSocket()) co_return false;
  const DovraCore& core = DovraCore::Get();
  const HttpHeaders headers = {
      {"X-Dovra-Session", user->GetSessionToken()}, {"X-Dovra-Id", core.AppId}, {"X-Dovra-Key", core.AppKey}};
  DovraLogger::Debug("Friend Server");
  try {
    co_await client.Connect(config->WebSocketUrl, "", headers, KEEP_ALIVE_INTERVAL);
  } catch (const std::exception&) {
    // A failure after Close is no error for the caller.
    if (isClosed) co_return false;
    throw;
  }
  // Capturing a shared pointer here would form a cycle, since client is a member.
  client.OnMessage = [this](std::string_view text) { OnWebSocketClientMessage(text); };
  client.OnClose = [this] { Detach(Reconnect()); };
  co_return true;
}

Task<> QirFriendConnection::Close() {
  // This is no coroutine, so the flag and the cleared callbacks take effect at the call, before
  // the task is awaited.
  isClosed = true;
  OnNotification = nullptr;
  OnDisconnected = OnReconnected = nullptr;
  return client.Close();
}

void QirFriendConnection::OnWebSocketClientMessage(std::string_view text) {
  const auto self = shared_from_this();
  DovraLogger::Debug("<= {}", text);
  try {
    const DovraValue frame = DovraJsonConverter::Read(text);
    if (!frame.As<DovraMap>()) throw std::runtime_error("the notification is no JSON object");
    // Copied, since the end of a session makes the callback close this connection, which clears
    // OnNotification while it runs.
    if (const auto callback = OnNotification) callback(frame);
  } catch (const std::exception& error) {
    DovraLogger::Error(error);
  }
}

Task<> QirFriendConnection::Reconnect() {
  const auto self = shared_from_this();
  if (const auto callback = OnDisconnected) Guard("friends", callback);
  if (!co_await client.KeepReconnecting([this] { return Connect(); }, [this] { config.reset(); })) co_return;
  if (const auto callback = OnReconnected) callback();
}

}  // namespace Mordane
