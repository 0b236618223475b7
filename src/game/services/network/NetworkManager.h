#pragma once
#include "engine/objects/SceneObject.h"
#include "services/network/NetworkConnection.h"

namespace Mordane {

// The scripts' connections to game servers, by ids of their own choice. Its one component runs their routines, and
// disconnects all when it ends.
class NetworkManager : public Component {
 public:
  // Adds the component to the start object.
  static void Initialize();
  static NetworkManager& GetHost();  // throws before that

  static NetworkConnection& CreateConnection(int connectionID);  // throws when the id is taken
  static NetworkConnection* GetConnection(int connectionID);
  static NetworkConnection& GetOrCreateConnection(int connectionID);
  // Both take it out of the list; the first disconnects it only when it is connected.
  static void RemoveConnection(int connectionID);
  static void Disconnect(int connectionID);
  static void DisconnectAll();

  // The address of the last connect, accepted or not.
  static std::optional<std::string> GetIP();
  static void SetIP(const std::optional<std::string>& ip);

  void OnDestroy() override { DisconnectAll(); }
};
DESCRIBE_CLASS(NetworkManager)

}  // namespace Mordane
