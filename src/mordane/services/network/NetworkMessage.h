#pragma once
#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>

#include "mordane/engine/FunctionRef.h"

// The frames between the game and its server, the same in both directions and little-endian:
//
//   4 bytes   how many bytes follow
//   2 bytes   bit 15 Rpc, bit 14 Compress, bits 0 to 12 the message's id
//   the rest  the payload, which only the scripts read
namespace Mordane {

struct NetworkSendMessage {
  static constexpr size_t LongestPayload = 524'282;
  // Writes the message to `frame`. `protoID` fills the whole second field. Throws if the payload is too long.
  static void Build(std::string& frame, uint16_t protoID, std::string_view protoData);
};

struct NetworkReceiveMessage {
  static constexpr size_t LongestPayload = 524'288;
  uint16_t ID = 0;
  bool Rpc = false, Compress = false;  // not used
  std::string_view Body;
};

// Passes the frames of one connection from the thread that reads them to the one that delivers them. They wait as bytes
// in two buffers that are swapped, so a frame needs one copy, and no allocation or lock of its own.
class NetworkMessageQueue {
 public:
  // Takes the next bytes of the stream, which may begin and end anywhere. Throws for an invalid length of a frame, and
  // keeps the frames before it.
  void ParseMessage(std::string_view bytes);
  // Whether so much waits that the reader should pause.
  bool IsFull() const;

  // Calls `use` with each complete frame, in order. The frame is valid only during the call. `use` runs without the
  // lock, and must neither throw nor call Deliver.
  void Deliver(Engine::FunctionRef<void(const NetworkReceiveMessage&)> use);
  // Call it before a new stream.
  void DropPartialMessage();
  void Clear();

 private:
  mutable std::mutex receiveMessageLock;
  std::string received;
  size_t completeBytes = 0, completeFrames = 0;  // size and number of the complete frames at the front of `received`
  std::string delivering;
};

}  // namespace Mordane
