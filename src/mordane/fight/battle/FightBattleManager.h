#pragma once
#include "mordane/characters/FightTypes.h"
#include "mordane/engine/Callable.h"
#include "mordane/fight/battle/AttrType.h"

namespace Mordane {

class Fighter;

// What the fight rules need of the battle: time, random numbers, timers, phases.
class FightBattleManager {
 public:
  static int64_t GetTime();   // the fight clock in milliseconds; only differences carry meaning
  static int GetDeltaTime();  // length of the last tick in whole milliseconds

  // Random numbers of the battle's own generator. Callers draw in a fixed order, so that the same seed gives the same
  // fight.
  static int Rand(int a);         // 0 to a - 1; throws for a negative a
  static int Rand(int a, int b);  // a to b - 1; throws for a > b
  static float RandNumber(float a, float b);
  static int RandPourDixMille() { return Rand(10000); }
  // True with a probability of `a` ten-thousandths. Draws no number for 0 or less, which gives `isDefSuccess`, or above
  // 9999, which gives true.
  static bool TestPourDixMille(int a, bool isDefSuccess);
  static Vector3 RandAnnulus2D(float a, float b);
  static Vector3 RandSquare2D(float a);
  static Vector3 RandForward();

  // Counts the living enemies of `camp` that have the state or attribute. A state of 0 counts them all.
  static int GetSpecialStateEnemyCount(FightCampType camp, int64_t specialState);
  static int GetSpecialAttrEnemyCount(FightCampType camp, AttrType attrType);
  static bool IsSpecialStateEnemyCountGTE(FightCampType camp, int64_t specialState, int count);
  static bool IsFightingState(const Fighter& fighter);

  // Not for casts, buffs and shots: their own On, After, Every and EachTick (FightRecord.h) are released automatically.
  static int RegisterFrameUpdate(Callable<void()> handler);
  static void UnregisterFrameUpdate(int eventID);
  // Times are milliseconds, rounded up to ticks of 50, at least one tick.
  static int AddTimer(Callable<void()> handler, int timeout);
  static int AddTimer(Callable<void()> handler, int timeout, int interval);
  static void DelTimer(int timerID);

  static void AddDeadEntity(int gid);

  // Phases, called by Battle.
  static void OnBattleClear();
  static void OnBattleUpdate();
  static void OnBattleEnter(Fighter& fighter);
  static void OnBattleLeave(Fighter& fighter);
  static void OnLevelStart();
  static void OnLevelEnd();
  static void OnFightStart();
  static void OnFightEnd();
};

}  // namespace Mordane
