#pragma once
#include "mordane/characters/Fighter.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/math/Ratio.h"

// The Rabbit's gauge of sweet, as its skills and buffs read it. It stays between 0 and its maximum by itself.
namespace Mordane {

inline int GetSweet(const Fighter& rabbit) { return rabbit.attrComponent->GetAttr(AttrType::HeroRabbitSweetValue); }
inline int GetMaxSweet(const Fighter& rabbit) {
  return rabbit.attrComponent->GetAttr(AttrType::HeroRabbitSweetMaxValue);
}
// Returns the filled share of the gauge in ten-thousandths; 0 without a gauge.
inline int GetSweetRatio(const Fighter& rabbit) {
  const int maximum = GetMaxSweet(rabbit);
  return maximum > 0 ? Saturated(int64_t{GetSweet(rabbit)} * 10000 / maximum) : 0;
}
// Returns whether the gauge is filled to at least this share, in ten-thousandths. Always true without a gauge.
inline bool HasSweet(const Fighter& rabbit, int ratio) {
  return int64_t{GetSweet(rabbit)} * 10000 >= int64_t{ratio} * GetMaxSweet(rabbit);
}

inline void AddSweet(Fighter& rabbit, int64_t gain) {
  AttrManager::ModifyAttr(rabbit, AttrType::HeroRabbitSweetValue, gain);
}

// The mark that the Rabbit puts on its enemies.
inline bool IsSaccharified(const Fighter& who) {
  return who.attrComponent->GetAttr(AttrType::HeroRabbitSaccharificationState) > 0;
}

}  // namespace Mordane
