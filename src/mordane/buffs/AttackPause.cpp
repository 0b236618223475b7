#include "mordane/buffs/AttackPause.h"

#include "mordane/fight/FightUtility.h"
#include "mordane/fight/battle/FightBattleManager.h"

namespace Mordane {

bool AttackPause::Start(BuffData& buff, int totalTime, Callable<void()> itsOnDone) {
  isRunning = true;
  usedTime = 0;
  onDone = itsOnDone;
  buff.HoldAttrs(this, buff.carrier,
                 {{AttrType::NoCommonAttack, 1}, {AttrType::NoSpecialAttack, 1}, {AttrType::NoRushAttack, 1}});
  if (isRunning) buff.EachTick(this, [this, &buff, totalTime] { Update(buff, totalTime); });
  return isRunning;
}

void AttackPause::Update(BuffData& buff, int totalTime) {
  usedTime += std::min(FightBattleManager::GetDeltaTime(), totalTime - usedTime);
  FightUtility::UpdateHeroFillBulletCD(buff.carrier, totalTime - usedTime, totalTime);
  if (isRunning && usedTime >= totalTime) onDone();
}

void AttackPause::Stop(BuffData& buff) {
  isRunning = false;
  buff.Release(this);
}

}  // namespace Mordane
