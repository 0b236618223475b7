/*
 * Keeps the connections by their numbers, and an address that NetworkConnection::Connect
 * overwrites, in a registry outside the component. Initialize must run before a connect, because
 * connections start their routines on the component, but entries can be created and found without
 * it. Removing an entry also drops its script functions, which may refer back to the connection.
 */
#include "mordane/services/network/NetworkManager.h"

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

namespace {

struct Registry {
  Ref<NetworkManager> instance;
  std::optional<std::string> ip;
  std::map<int, Ref<NetworkConnection>> networkConnections;
};
Registry& Kept() { return Corvane::KeptState<Registry>(); }

}  // namespace

void NetworkManager::Initialize() {
  // Needs the start object to exist already.
  Kept().instance = &GameMain::GetInstance()->GetSceneObject().AddComponent<NetworkManager>();
}

NetworkManager& NetworkManager::GetHost() {
  if (!Kept().instance) throw std::logic_error("the network manager is not initialized");
  return *Kept().instance;
}

NetworkConnection& NetworkManager::CreateConnection(int connectionID) {
  if (GetConnection(connectionID))
    throw std::logic_error("重复创建相同ID的网络连接 (there is a connection with this ID already)");
  return GetOrCreateConnection(connectionID);
}

NetworkConnection* NetworkManager::GetConnection(int connectionID) {
  // Uses find, since the index operator would leave a null entry for an unknown number.
  const auto found = Kept().networkConnections.find(connectionID);
  return found == Kept().networkConnections.end() ? nullptr : found->second.Get();
}

NetworkConnection& NetworkManager::GetOrCreateConnection(int connectionID) {
  Ref<NetworkConnection>& connection = Kept().networkConnections[connectionID];
  if (!connection) connection = New<NetworkConnection>(connectionID);
  return *connection;
}

void NetworkManager::RemoveConnection(int connectionID) {
  NetworkConnection* connection = GetConnection(connectionID);
  if (!connection) return;
  // The states Connecting and Connected come first in the enum, so this means a live connection.
  // If its message receiver calls this, Disconnect throws and the entry stays.
  if (connection->GetState() <= Corvane::NetworkState::Connected) connection->Disconnect();
  connection->DropCallbacks();
  // Comes last, since it may free the connection.
  Kept().networkConnections.erase(connectionID);
}

void NetworkManager::Disconnect(int connectionID) {
  // Disconnects in any state, so waiting messages of a lost connection are dropped too.
  if (NetworkConnection* connection = GetConnection(connectionID)) connection->Disconnect();
  RemoveConnection(connectionID);
}

void NetworkManager::DisconnectAll() {
  for (const auto& [id, connection] : Kept().networkConnections) connection->Disconnect();
  // Empties the registry first, so whatever runs when the functions are released can't change the
  // map being walked.
  for (const auto& [id, connection] : std::exchange(Kept().networkConnections, {})) connection->DropCallbacks();
}

std::optional<std::string> NetworkManager::GetIP() { return Kept().ip; }
void NetworkManager::SetIP(const std::optional<std::string>& ip) { Kept().ip = ip; }

SCRIPT_CLASS(NetworkManager, PROPERTY(IP), OPERATION(CreateConnection), OPERATION(GetConnection),
             OPERATION(GetOrCreateConnection), OPERATION(RemoveConnection), OPERATION(Disconnect),
             OPERATION(DisconnectAll))

}  // namespace Mordane
