#include <deque>
#include <unordered_map>

#include "mordane/buffs/Blessings.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/battle/FighterGrid.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/kits/burn/Events.h"
#include "mordane/math/FightMathUtils.h"

// What follows from burns: they spread, draw skills and effects, and explode. Times are milliseconds.
namespace Mordane {

// On the fighter that sets others on fire

struct NeighborColumns {
  int checkInterval = 0;
  float distance = 0;  // neighbors are less than this far apart
};
DESCRIBE(NeighborColumns, checkInterval, distance)

namespace {

// The enemies that one fighter has set on fire, in that order.
class Burning {
 public:
  bool IsEmpty() const { return order.empty(); }
  bool Has(int id) const { return rests.contains(id); }
  Cooldown& GetRest(int id) { return rests.at(id); }  // the id must be listed; its cooldown is forgotten with the burn

  void Add(int id) {
    if (rests.try_emplace(id).second) order.push_back(id);
  }
  void Remove(int id) {
    if (rests.erase(id) > 0) std::erase(order, id);
  }
  // Returns all in order, and forgets those that have left the battle.
  std::vector<Fighter*> Collect() {
    std::vector<Fighter*> all;
    for (const int id : std::vector(order))
      if (Fighter* one = Battle::GetInstance().GetCharacter(id))
        all.push_back(one);
      else
        Remove(id);
    return all;
  }
  // Calls `use` for each listed fighter near this one. It must not change anything.
  void ForEachNeighbor(const Fighter& one, float distance, FunctionRef<void(const Fighter&)> use) const {
    const Vector3 position = one.GetPosition();
    Battle::GetInstance().GetGrid().ForEachNear(position, std::abs(distance), [&](const FightEntry& other) {
      if (FightMathUtils::SqrDistance2D(position, other.position) < distance * distance && other.character != &one &&
          Has(other.character->CharacterID))
        use(*other.character);
    });
  }

 private:
  std::vector<int> order;
  std::unordered_map<int, Cooldown> rests;
};

// Checks the burning enemies at regular intervals, as long as there are any. Forgets them whenever a fight begins or
// ends.
template <class C>
struct WatchingBurns : BuffResultOf<C> {
  using BuffResultOf<C>::BuffResultOf, BuffResultOf<C>::conf;
  virtual void Check(BuffData& buff, Burning& burning) const = 0;
  void Apply(BuffData& buff) override {
    Burning& burning = buff.State<Burning>(this);
    buff.On(this, buff.carrier, [this, &buff, &burning](FightEventArgsSpecialStateEnterTarget& args) {
      if (args.specialState != EntitySpecialState::Burn) return;
      burning.Add(args.target.CharacterID);
      if (buff.IsTimerRunning(this)) return;
      buff.Every(this, conf.checkInterval, conf.checkInterval, [this, &buff, &burning] {
        Check(buff, burning);
        if (burning.IsEmpty()) buff.StopTimer(this);
      });
    });
    buff.On(this, buff.carrier, [&burning](FightEventArgsSpecialStateLeaveTarget& args) {
      if (args.specialState == EntitySpecialState::Burn) burning.Remove(args.target.CharacterID);
    });
    buff.On(this, buff.carrier, [&burning](FightEventArgsFightStateChange&) { burning = {}; });
  }
};

}  // namespace

// Each burn catches up with the neighbor that has the most stacks.
struct MDynamicBuffResultConfBlessBurnEffectStackSyncTarget : MDynamicBuffResultConfOf<51053, NeighborColumns> {
  int beSyncCDTime = 0;  // until the same burn may do so again
};
DESCRIBE(MDynamicBuffResultConfBlessBurnEffectStackSyncTarget, beSyncCDTime)
struct MDynamicBuffResultBlessBurnEffectStackSyncTarget final
    : WatchingBurns<MDynamicBuffResultConfBlessBurnEffectStackSyncTarget> {
  using WatchingBurns::WatchingBurns;
  void Check(BuffData& buff, Burning& burning) const override {
    for (Fighter* one : burning.Collect()) {
      // The stacks of an earlier burn may have set off the end of this one, or of the buff.
      if (buff.isStop || !burning.Has(one->CharacterID)) continue;
      Cooldown& rest = burning.GetRest(one->CharacterID);
      if (rest.IsRunning()) continue;
      int missing = 0;
      burning.ForEachNeighbor(*one, conf.distance, [&](const Fighter& other) {
        missing = std::max(missing, GetStacks(other) - GetStacks(*one));
      });
      if (missing == 0) continue;
      rest.Start(conf.beSyncCDTime);
      FightEventManager::InvokeEntityEvent(*one, FightEventArgsBlessBurnStackCountModify{.addCount = missing});
    }
  }
  static int GetStacks(const Fighter& one) { return one.attrComponent->GetAttr(AttrType::BlessBurnEffectStackCount); }
};

// At each check, casts a skill at each burning enemy that has a burning neighbor, the newest first.
struct MDynamicBuffResultConfBlessBurnCastSkillWhenTargetHasNeighbor
    : MDynamicBuffResultConfOf<51054, NeighborColumns> {
  SkillID skillID;
};
DESCRIBE(MDynamicBuffResultConfBlessBurnCastSkillWhenTargetHasNeighbor, skillID)
struct MDynamicBuffResultBlessBurnCastSkillWhenTargetHasNeighbor final
    : WatchingBurns<MDynamicBuffResultConfBlessBurnCastSkillWhenTargetHasNeighbor> {
  using WatchingBurns::WatchingBurns;
  void Check(BuffData& buff, Burning& burning) const override {
    std::vector<Fighter*> targets = burning.Collect();
    std::erase_if(targets, [&](const Fighter* one) {
      bool isAlone = true;
      burning.ForEachNeighbor(*one, conf.distance, [&](const Fighter&) { isAlone = false; });
      return isAlone;
    });
    if (targets.empty()) return;
    std::ranges::reverse(targets);
    const RoleSnapshot snapshot(buff.carrier);
    for (const Fighter* target : targets)
      if (!buff.isStop && target->IsInBattle()) CastAt(buff.carrier, snapshot, conf.skillID, *target);
  }
};

// On the hero

// Fires effects at an enemy that a burn of the hero's band has just hurt.
struct MDynamicBuffResultConfBlessBurnDamageTarget : MDynamicBuffResultConfOf<51052> {
  int probability = 0;  // 0: always
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(MDynamicBuffResultConfBlessBurnDamageTarget, probability, effectConfs)
struct MDynamicBuffResultBlessBurnDamageTarget final
    : Answer<MDynamicBuffResultConfBlessBurnDamageTarget, FightEventArgsBlessBurnDamageNotifyTarget> {
  using Answer::Answer;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    if (Roll(conf.probability, true)) FireAhead(buff, effects, args.target);
  }
};

// On the burning fighter

// Whenever the stacks reach another multiple of a step, the burn's recent damage comes again as an explosion. The buff
// ends with the burn.
struct MDynamicBuffResultConfBlessBurnBoomPerCount : MDynamicBuffResultConfOf<51050> {
  int triggerPerCount = 0;  // the step; 0: at each change
  int triggerInterval = 0;
  BuffID boomBuffID;         // the explosion; it gets the damage as its extraIntParams
  int damageRecordTime = 0;  // how far back damage counts
  int damageExtraRatio = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessBurnBoomPerCount, triggerPerCount, triggerInterval, boomBuffID, damageRecordTime,
         damageExtraRatio)
struct MDynamicBuffResultBlessBurnBoomPerCount final : BuffResultOf<MDynamicBuffResultConfBlessBurnBoomPerCount> {
  using BuffResultOf::BuffResultOf;
  struct Tick {
    int64_t time;
    int damage;
  };

  void Apply(BuffData& buff) override {
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsBlessBurnDamageNotify& args) {
      GetRecentTicks(buff).push_back(
          {FightBattleManager::GetTime(), DamageManager::GetActualDamageValue(args.damageResult)});
    });
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsBlessBurnStackCountNotifySelf& args) {
      const int step = conf.triggerPerCount;
      const int64_t next = step * (GetStackCount(args.lastBurnStackCount, step, 0) + int64_t{1});
      if (args.burnStackCount >= next) Explode(buff);
    });
    buff.On(this, buff.carrier, [&buff](FightEventArgsSpecialStateLeaveSelf& args) {
      if (args.specialState == EntitySpecialState::Burn) BuffManager::FinishBuff(buff);
    });
  }
  std::deque<Tick>& GetRecentTicks(BuffData& buff) const {
    auto& ticks = buff.State<std::deque<Tick>>(this);
    while (!ticks.empty() && ticks.front().time + conf.damageRecordTime < FightBattleManager::GetTime())
      ticks.pop_front();
    return ticks;
  }
  void Explode(BuffData& buff) const {
    Cooldown& rest = buff.State<Cooldown>(this);
    if (rest.IsRunning()) return;
    rest.Start(conf.triggerInterval);
    int64_t sum = 0;
    for (const Tick& tick : GetRecentTicks(buff)) sum += tick.damage;
    BuffParams params;
    params.extraIntParams = std::max(1, RaisedBy(Saturated(sum), conf.damageExtraRatio));
    BuffManager::AddBuff(buff.carrier, conf.boomBuffID, 1, buff.casterSnapshot, params);
  }
};

// The explosion: it hurts after each interval, for as long as its buff lasts.
struct MDynamicBuffResultConfBlessBurnBoomEffect : MDynamicBuffResultConfOf<51051> {
  TimelineID boomExpID;
  int boomInterval = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessBurnBoomEffect, boomExpID, boomInterval)
struct MDynamicBuffResultBlessBurnBoomEffect final : BuffResultOf<MDynamicBuffResultConfBlessBurnBoomEffect> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    buff.Every(this, conf.boomInterval, conf.boomInterval, [this, &buff] {
      PlayOnce(buff, conf.boomExpID);
      Hurt(buff, std::max(1, buff.buffParams.extraIntParams));
    });
  }
};

extern const Rows BurnFollowUps = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessBurnEffectStackSyncTarget>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessBurnCastSkillWhenTargetHasNeighbor>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessBurnDamageTarget>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessBurnBoomPerCount>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessBurnBoomEffect>(),
};

}  // namespace Mordane
