#include "game/BuffFixture.h"

#include "fight/records/Buff.h"

namespace Mordane {

bool BuffFixture::HasBuff(const Character& who) {
  return std::ranges::any_of(who.buffComponent->buffDatas, [](const auto& buff) { return !buff->isStop; });
}

}  // namespace Mordane
