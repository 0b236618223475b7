#include "mordane/buffs/Triggers.h"

#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/kits/rabbit/Events.h"

// Triggers for the Rabbit's gauge of sweet.
namespace Mordane {

// Fires when the Rabbit must pause because its gauge was full.
struct BuffTriggerConfHeroRabbitSweetResetStart : BuffTriggerConfOf<1100> {
  bool isFighting = false;  // only within a fight
};
DESCRIBE(BuffTriggerConfHeroRabbitSweetResetStart, isFighting)
struct BuffTriggerHeroRabbitSweetResetStart final
    : EventTrigger<BuffTriggerConfHeroRabbitSweetResetStart, FightEventArgsHeroRabbitSweetResetStart> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args&, BuffData& buff) const override {
    return !conf.isFighting || FightBattleManager::IsFightingState(buff.carrier);
  }
};

extern const Rows RabbitTriggers = {
    BuffTriggers::RowOf<BuffTriggerHeroRabbitSweetResetStart>(),
};

}  // namespace Mordane
