#pragma once
#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>

#include "engine/FunctionRef.h"

// The frames between the game and its server, the same in both directions and little-endian:
//
//   4 bytes   how many bytes follow
//   2 bytes   bit 15 Rpc, bit 14 Compress, bits 0 to 12 the message's id
//   the rest  the payload, which only the scripts read
namespace Mordane {

struct NetworkSendMessage {
  static constexpr size_t LongestPayload = 524'282;
  // Makes `frame` this frame, with `protoID` as all of its second field. Throws for a longer payload.
  static void Build(std::string& frame, uint16_t protoID, std::string_view protoData);
};

struct NetworkReceiveMessage {
  static constexpr size_t LongestPayload = 524'288;
  uint16_t ID = 0;
  bool Rpc = false, Compress = false;  // nothing acts on them
  std::string_view Body;
};

// The frames of one connection between the thread that reads them and the one that delivers them. They wait as the
// bytes that came, in two buffers that change places: a frame costs no allocation and no lock of its own, and one copy.
class NetworkMessageQueue {
 public:
  // Takes the next bytes of the stream, however they are cut. Throws at a length that no frame has; the frames before
  // it stay.
  void ParseMessage(std::string_view bytes);
  // The reader should pause: so much waits.
  bool IsFull() const;

  // Hands over the frames that are complete now, in order; each is valid during its call. `use` runs without the lock,
  // throws nothing and does not deliver itself.
  void Deliver(engine::FunctionRef<void(const NetworkReceiveMessage&)> use);
  // For a new stream.
  void DropPartialMessage();
  void Clear();

 private:
  mutable std::mutex receiveMessageLock;
  std::string received;
  size_t completeBytes = 0;  // at its front; the rest is the beginning of a frame
  std::string delivering;
};

}  // namespace Mordane
