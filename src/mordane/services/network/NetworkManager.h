#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/services/network/NetworkConnection.h"

namespace Mordane {

// The scripts' connections to game servers, by ids that the scripts choose.
//
// The component runs their routines, and disconnects all when it is destroyed.
class NetworkManager : public Component {
 public:
  // Adds the component to the start object.
  static void Initialize();
  static NetworkManager& GetHost();  // throws before Initialize

  static NetworkConnection& CreateConnection(int connectionID);  // throws if the id is taken
  static NetworkConnection* GetConnection(int connectionID);
  static NetworkConnection& GetOrCreateConnection(int connectionID);
  // Ends a connection and forgets it. The connection forgets its message receiver and its disconnect handler.
  static void RemoveConnection(int connectionID);
  static void Disconnect(int connectionID);  // like RemoveConnection, but also drops the waiting messages of a lost one
  static void DisconnectAll();

  // The address of the last NetworkConnection::Connect, even if that was ignored.
  static std::optional<std::string> GetIP();
  static void SetIP(const std::optional<std::string>& ip);

  void OnDestroy() override { DisconnectAll(); }
};
DESCRIBE_CLASS(NetworkManager)

}  // namespace Mordane
