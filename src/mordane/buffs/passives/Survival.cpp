#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/FightUtility.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"

// Passives that keep the hero alive: shields, and the rage that turns a death away.
namespace Mordane {

// Shields

// Each firing trades all HP but one for shield. The HP does not come back.
struct BuffResultConfHeroShieldChangeByCostHP : BuffResultConfOf<7000> {
  int changeRatio = 0;  // shield gained, as a share of the maximum HP
};
DESCRIBE(BuffResultConfHeroShieldChangeByCostHP, changeRatio)
struct BuffResultHeroShieldChangeByCostHP final : BuffResultOf<BuffResultConfHeroShieldChangeByCostHP> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    AttrManager::SetHP(buff.carrier, 1, 0);
    const int shield = PartOf(buff.GetAttr(AttrType::FinalMaxHP), conf.changeRatio);
    if (shield <= 0) return;
    buff.HoldAttrs(this, buff.carrier, {{AttrType::MaxShield, shield}});
    if (!buff.isStop) AttrManager::AddShield(buff.carrier, shield, 0, false);
  }
};

// Each firing and each stack raises the maximum shield and adds that much shield. The end takes both back.
struct BuffResultConfHeroShieldTopLimitChangeStack : BuffResultConfOf<7067> {
  int shieldMaxValue = 0;
  int stackMaxCount = 0;  // below 1: no stack at all
};
DESCRIBE(BuffResultConfHeroShieldTopLimitChangeStack, shieldMaxValue, stackMaxCount)
struct BuffResultHeroShieldTopLimitChangeStack final : BuffResultOf<BuffResultConfHeroShieldTopLimitChangeStack> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override { OnStack(buff, 1, {}); }
  void OnStack(BuffData& buff, int stackCount, const BuffParams&) override {
    int& count = buff.State<int>(this);
    const int added = LimitedOrNone(int64_t{count} + stackCount, conf.stackMaxCount) - count;
    if (added <= 0) return;
    count += added;
    buff.HoldAttrs(&count, buff.carrier, {{AttrType::MaxShield, GetShield(added)}});
    if (!buff.isStop) AttrManager::AddShield(buff.carrier, GetShield(added), 0, false);
    BuffManager::ChangeStackCountBuff(buff, count, conf.stackMaxCount, true);
  }
  void OnClear(BuffData& buff) override {
    const int& count = buff.State<int>(this);
    // Take the shield first. Otherwise it would shrink with its maximum, and be taken twice.
    if (count > 0) AttrManager::CostShield(buff.carrier, GetShield(count), 0, false);
    buff.Release(&count);
  }
  int GetShield(int stacks) const { return Saturated(int64_t{stacks} * conf.shieldMaxValue); }
};

struct InbornShieldColumns {
  int maxShieldValue = 0;
  int maxShieldRatio = 0;          // raises the whole maximum shield; no share of the HP
  int shieldRestoreDelayTime = 0;  // from the last damage
  int shieldRestoreInterval = 0;   // the hero's ShieldRestoreExtraSpeedRatio makes it longer
  int shieldRestoreValue = 0;
  TimelineID shieldDestroyExpID;  // timeline when damage breaks it
};
DESCRIBE(InbornShieldColumns, maxShieldValue, maxShieldRatio, shieldRestoreDelayTime, shieldRestoreInterval,
         shieldRestoreValue, shieldDestroyExpID)
// Gives the carrier a shield that is empty at first and restores itself while the carrier isn't hurt.
struct BuffResultConfHeroShieldInborn : BuffResultConfOf<7001, InbornShieldColumns> {};
DESCRIBE(BuffResultConfHeroShieldInborn)
// Gives the carrier a shield that is full at first and restores itself while the carrier isn't hurt.
struct MDynamicBuffResultConfHeroShieldInborn : MDynamicBuffResultConfOf<7001, InbornShieldColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroShieldInborn)
template <class C>
class HeroShieldInborn final : public LastingResult<C> {
 public:
  using LastingResult<C>::LastingResult;
  void Apply(BuffData& buff) override {
    Fighter& hero = buff.carrier;
    buff.On(this, hero, [this, &buff](FightEventArgsShieldEnable&) { Wait(buff); });
    buff.On(this, hero, [this, &buff](FightEventArgsShieldDisable&) { Halt(buff); });
    buff.On(this, hero, [this, &buff](FightEventArgsShieldRestoreEnable&) { Wait(buff); });
    buff.On(this, hero, [this, &buff](FightEventArgsShieldRestoreDisable&) { Halt(buff); });
    Wait(buff);
    buff.On(this, hero, [this, &buff](FightEventArgsBeDamaged& args) {
      if (!DamageManager::IsCauseActualDamage(args.damageResult)) return;
      Halt(buff);
      Wait(buff);
    });
    buff.On(this, hero, [this, &buff](FightEventArgsShieldRestoreSpeedChange&) {
      if (buff.IsTimerRunning(&restoring)) StartPulse(buff);
    });
    buff.On(this, hero,
            [this, &buff](FightEventArgsShieldDestroy&) { KeepPlaying(buff, this, row.shieldDestroyExpID); });
    buff.HoldAttrs(this, hero,
                   {{AttrType::MaxShield, row.maxShieldValue},
                    {AttrType::MaxShieldRatio, row.maxShieldRatio},
                    {AttrType::ShieldRestoreValue, row.shieldRestoreValue}});
    if (this->IsDynamic && !buff.isStop) AttrManager::AddShield(hero, 0, 10000, false);
  }
  // In its turn among the results of the buff, since other buffs may wait for the end of the restoring.
  void OnClear(BuffData& buff) override { buff.Release(&restoring); }

 private:
  void Wait(BuffData& buff) const {
    if (buff.GetAttr(AttrType::ShieldDisabled) > 0 || buff.GetAttr(AttrType::ShieldRestoreDisabled) > 0 ||
        buff.IsTimerRunning(&restoring))
      return;
    buff.After(this, row.shieldRestoreDelayTime, [this, &buff] {
      StartPulse(buff);
      buff.HoldAttrs(&restoring, buff.carrier, {{AttrType::ShieldStateRestoring, 1}});
    });
  }
  void StartPulse(BuffData& buff) const {
    const int period =
        std::max(1, RaisedBy(row.shieldRestoreInterval, buff.GetAttr(AttrType::ShieldRestoreExtraSpeedRatio)));
    buff.Every(&restoring, period, period, [&buff] {
      const int value = buff.GetAttr(AttrType::ShieldRestoreValue);
      if (value > 0 && !AttrManager::IsDead(buff.carrier)) AttrManager::AddShield(buff.carrier, value, 0, true);
    });
  }
  void Halt(BuffData& buff) const {
    buff.Release(&restoring);
    buff.StopTimer(this);
  }

  const InbornShieldColumns& row = this->conf;
  const char restoring = 0;  // the owner of what is held only while the shield restores
};

// Undying rage

static bool IsDying(const BuffData& buff) { return buff.GetAttr(AttrType::HP) <= 0; }
static void HoldImmunity(BuffData& buff, const void* owner) {
  buff.HoldAttrs(owner, buff.carrier, {{AttrType::NoEnemyDamage, 1}, {AttrType::NoDebuff, 1}});
}

struct UndyingColumns {
  int totalTime = 0;
  TimelineID expID;  // timeline of the rage
};
DESCRIBE(UndyingColumns, totalTime, expID)

// Saves the hero from death once. The end of the rage finishes the buff.
struct BuffResultConfHeroUndyingRage : BuffResultConfOf<7030, UndyingColumns> {
  BuffIDs finishBuffIDs;  // added while the hero is still immune to debuffs
};
DESCRIBE(BuffResultConfHeroUndyingRage, finishBuffIDs)
struct BuffResultHeroUndyingRage final : Answer<BuffResultConfHeroUndyingRage, FightEventArgsUndyingCheck> {
  using Answer::Answer;
  void OnEvent(Args&, BuffData& buff) const override {
    if (!IsDying(buff) || std::exchange(buff.State<bool>(this), true)) return;
    AttrManager::SetHP(buff.carrier, 1, 0);
    HoldImmunity(buff, this);
    buff.Play(this, conf.expID, CreateTimelineData(buff));
    buff.After(this, conf.totalTime, [this, &buff] {
      BuffManager::AddBuffs(buff.carrier, conf.finishBuffIDs);
      BuffManager::FinishBuff(buff);
    });
    FightUtility::OnHeroUndyingRageTrigger(buff.carrier);
  }
};

// Saves the hero from death again and again, with a pause in between.
struct MDynamicBuffResultConfHeroUndyingRageByDefyDeathAffix : MDynamicBuffResultConfOf<8016, UndyingColumns> {
  AttrPairs extraAttrsByAffix;  // during the rage, for each DefyDeath affix of the equipment
  int triggerInterval = 0;      // from the start of one rage to the next
};
DESCRIBE(MDynamicBuffResultConfHeroUndyingRageByDefyDeathAffix, extraAttrsByAffix, triggerInterval)
struct MDynamicBuffResultHeroUndyingRageByDefyDeathAffix final
    : Answer<MDynamicBuffResultConfHeroUndyingRageByDefyDeathAffix, FightEventArgsUndyingCheck> {
  using Answer::Answer;
  const char rage = 0;  // the owner of what is held during a rage
  void OnEvent(Args&, BuffData& buff) const override {
    Cooldown& cooldown = buff.State<Cooldown>(this);
    if (cooldown.IsRunning() || !IsDying(buff) || buff.IsTimerRunning(&rage)) return;
    cooldown.Start(conf.triggerInterval);
    buff.Play(&rage, conf.expID, CreateTimelineData(buff));
    buff.After(&rage, conf.totalTime, [this, &buff] { buff.Release(&rage); });
    AttrManager::SetHP(buff.carrier, 1, 0);
    buff.HoldAttrs(&rage, buff.carrier, {conf.extraAttrsByAffix, GetAffixCount(EquipmentAffixType::DefyDeath)});
    HoldImmunity(buff, &rage);
  }
  // In its turn among the results of the buff: HP follow each change of their maximum, and are rounded each time.
  void OnClear(BuffData& buff) override { buff.Release(&rage); }
};

extern const Rows SurvivalPassives = {
    BuffResults::RowOf<BuffResultHeroShieldChangeByCostHP>(),
    BuffResults::RowOf<BuffResultHeroShieldTopLimitChangeStack>(),
    BuffResults::RowOf<HeroShieldInborn<BuffResultConfHeroShieldInborn>>(),
    BuffResults::RowOf<BuffResultHeroUndyingRage>(),
    MDynamicBuffResults::RowOf<HeroShieldInborn<MDynamicBuffResultConfHeroShieldInborn>>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroUndyingRageByDefyDeathAffix>(),
};

}  // namespace Mordane
