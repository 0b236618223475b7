#include "mordane/services/network/NetworkMessage.h"

#include <fmt/format.h>

#include <bit>
#include <cstring>
#include <stdexcept>
#include <utility>

namespace Mordane {

namespace {

static_assert(std::endian::native == std::endian::little);
constexpr size_t LengthBytes = 4, HeadBytes = 2;
constexpr size_t MostWaitingBytes = 8 << 20, MostWaitingFrames = 10'000;

template <class T>
T NumberAt(const char* bytes) {
  T number;
  std::memcpy(&number, bytes, sizeof number);
  return number;
}

template <class T>
void AppendNumber(std::string& bytes, T number) {
  bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}

}  // namespace

void NetworkSendMessage::Build(std::string& frame, uint16_t protoID, std::string_view protoData) {
  if (protoData.size() > LongestPayload)
    throw std::length_error(fmt::format("a message has at most {} bytes, not {}", LongestPayload, protoData.size()));
  frame.clear();
  AppendNumber(frame, static_cast<uint32_t>(HeadBytes + protoData.size()));
  AppendNumber(frame, protoID);
  frame += protoData;
}

void NetworkMessageQueue::ParseMessage(std::string_view bytes) {
  const std::lock_guard locked(receiveMessageLock);
  received += bytes;
  while (received.size() - completeBytes >= LengthBytes) {
    const size_t length = NumberAt<uint32_t>(&received[completeBytes]);
    if (length < HeadBytes || length > HeadBytes + NetworkReceiveMessage::LongestPayload) {
      received.resize(completeBytes);
      throw std::runtime_error(
          fmt::format("The game server sent a frame of the length {}", static_cast<int32_t>(length)));
    }
    if (received.size() - completeBytes < LengthBytes + length) return;
    completeBytes += LengthBytes + length;
    ++completeFrames;
  }
}

bool NetworkMessageQueue::IsFull() const {
  const std::lock_guard locked(receiveMessageLock);
  return completeBytes >= MostWaitingBytes || completeFrames >= MostWaitingFrames;
}

void NetworkMessageQueue::Deliver(Engine::FunctionRef<void(const NetworkReceiveMessage&)> use) {
  {
    const std::lock_guard locked(receiveMessageLock);
    if (completeBytes == 0) return;
    delivering.swap(received);
    received.assign(delivering, completeBytes);
    delivering.resize(std::exchange(completeBytes, 0));
    completeFrames = 0;
  }
  for (std::string_view rest = delivering; !rest.empty();) {
    const size_t length = NumberAt<uint32_t>(rest.data());
    const auto head = NumberAt<uint16_t>(rest.data() + LengthBytes);
    use({static_cast<uint16_t>(head & 0x1fff), (head & 0x8000) != 0, (head & 0x4000) != 0,
         rest.substr(LengthBytes + HeadBytes, length - HeadBytes)});
    rest.remove_prefix(LengthBytes + length);
  }
}

void NetworkMessageQueue::DropPartialMessage() {
  const std::lock_guard locked(receiveMessageLock);
  received.resize(completeBytes);
}

void NetworkMessageQueue::Clear() {
  const std::lock_guard locked(receiveMessageLock);
  received.clear();
  completeBytes = completeFrames = 0;
}

}  // namespace Mordane
