#include "mordane/buffs/AttackPause.h"
#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/rabbit/Events.h"
#include "mordane/kits/rabbit/Sweet.h"

// The Rabbit's gauge of sweet, and the buffs that change it or follow it.
namespace Mordane {

// The gauge. It falls while the Rabbit does not attack. Once it is full, the Rabbit must pause, and after that it is
// empty. A buff may lock the gauge: then it stays full, without a pause.
struct BuffResultConfHeroRabbitSweet : BuffResultConfOf<11000> {
  int sweetMaxValue = 0;
  int sweetDecrTime = 0;  // from the end of an attack to the first fall
  int sweetDecrInterval = 0, sweetDecrValue = 0;
  int specialNeedSweetValue = 0;  // share of the maximum from which on specialExpID plays
  TimelineID specialExpID;        // timeline while there is that much sweet
  TimelineID sweetResetExpID;     // timeline of the pause
  int sweetResetDelayTime = 0;    // from a full gauge to the pause, which comes even if it falls meanwhile
  int sweetResetTotalTime = 0;
};
DESCRIBE(BuffResultConfHeroRabbitSweet, sweetMaxValue, sweetDecrTime, sweetDecrInterval, sweetDecrValue,
         specialNeedSweetValue, specialExpID, sweetResetExpID, sweetResetDelayTime, sweetResetTotalTime)
class BuffResultHeroRabbitSweet final : public LastingResult<BuffResultConfHeroRabbitSweet> {
 public:
  using LastingResult::LastingResult;

  void Apply(BuffData& buff) override {
    Fighter& rabbit = buff.carrier;
    buff.HoldAttrs(this, rabbit, {{AttrType::HeroRabbitSweetMaxValue, conf.sweetMaxValue}});
    buff.On(this, rabbit, [this, &buff](FightEventArgsHeroRabbitSweetValueChange&) { ShowSpecial(buff); });
    buff.On(this, rabbit, [this, &buff](FightEventArgsHeroRabbitSweetMaxValueChange&) { ShowSpecial(buff); });
    ShowSpecial(buff);
    buff.On(this, rabbit, [this, &buff](FightEventArgsHeroRabbitSweetValueLock& args) {
      if (std::exchange(GaugeOf(buff).isLocked, args.isLock) != args.isLock) StartStyle(buff);
    });
    if (Ask<FightEventArgsHeroRabbitSweetValueLockCheck>(rabbit).isNeedLock) GaugeOf(buff).isLocked = true;
    StartStyle(buff);
  }
  void OnClear(BuffData& buff) override { StopStyle(buff); }

 private:
  struct Gauge {
    bool isLocked = false;
    AttackPause reset;
  };
  enum Timer { Decay, ResetDelay };
  const char style = 0;  // owner of what the present style holds

  Gauge& GaugeOf(BuffData& buff) const { return buff.State<Gauge>(this); }
  static bool IsFull(const BuffData& buff) { return GetSweet(buff.carrier) >= GetMaxSweet(buff.carrier); }

  void ShowSpecial(BuffData& buff) const {
    if (HasSweet(buff.carrier, conf.specialNeedSweetValue))
      KeepPlaying(buff, this, conf.specialExpID);
    else
      buff.StopTimeline(this);
  }

  void StopStyle(BuffData& buff) const {
    buff.Release(&style);
    GaugeOf(buff).reset.Stop(buff);
  }
  void StartStyle(BuffData& buff) const {
    StopStyle(buff);
    if (buff.isStop) return;
    if (GaugeOf(buff).isLocked)
      StartLockStyle(buff);
    else
      StartNormalStyle(buff);
  }

  void StartLockStyle(BuffData& buff) const {
    buff.On(&style, buff.carrier, [&buff](FightEventArgsHeroRabbitSweetMaxValueChange&) { Fill(buff); });
    Fill(buff);
  }
  static void Fill(BuffData& buff) {
    if (!IsFull(buff)) AttrManager::SetAttr(buff.carrier, AttrType::HeroRabbitSweetValue, GetMaxSweet(buff.carrier));
  }

  void StartNormalStyle(BuffData& buff) const {
    buff.On(&style, buff.carrier, [this, &buff](FightEventArgsSkillStart& args) {
      if (IsAttack(args.skillID)) buff.StopTimer(&style, Decay);
    });
    buff.On(&style, buff.carrier, [this, &buff](FightEventArgsSkillEnd& args) {
      if (IsAttack(args.skillID)) StartDecay(buff);
    });
    StartDecay(buff);
    buff.On(&style, buff.carrier, [this, &buff](FightEventArgsHeroRabbitSweetValueChange&) { ResetIfFull(buff); });
    ResetIfFull(buff);
  }
  static bool IsAttack(int skillID) {
    const SkillConf* skill = SkillManager::GetSkillConf(skillID);
    return skill && skill->skillType != static_cast<int>(SkillType::Common);
  }
  void StartDecay(BuffData& buff) const {
    const auto fall = [this, &buff] { AddSweet(buff.carrier, -int64_t{conf.sweetDecrValue}); };
    buff.Every(&style, conf.sweetDecrTime, conf.sweetDecrInterval, fall, Decay);
  }

  void ResetIfFull(BuffData& buff) const {
    if (IsFull(buff) && !GaugeOf(buff).reset.IsRunning() && !buff.IsTimerRunning(&style, ResetDelay))
      buff.After(&style, conf.sweetResetDelayTime, [this, &buff] { StartReset(buff); }, ResetDelay);
  }
  void StartReset(BuffData& buff) const {
    AttackPause& reset = GaugeOf(buff).reset;
    const auto empty = [&reset, &buff] {
      reset.Stop(buff);
      AttrManager::SetAttr(buff.carrier, AttrType::HeroRabbitSweetValue, 0);
    };
    if (!reset.Start(buff, conf.sweetResetTotalTime, empty)) return;
    buff.Play(&reset, conf.sweetResetExpID, CreateTimelineData(buff));
    Raise<FightEventArgsHeroRabbitSweetResetStart>(buff.carrier);
  }
};

// A larger gauge, or a locked one. Locks are not counted: the end of any of them opens the gauge.
struct BuffResultConfHeroRabbitSweetCorrect : BuffResultConfOf<11002> {
  int addSweetMaxValue = 0;
  bool isSweetValueLock = false;
};
DESCRIBE(BuffResultConfHeroRabbitSweetCorrect, addSweetMaxValue, isSweetValueLock)
struct BuffResultHeroRabbitSweetCorrect final : LastingResult<BuffResultConfHeroRabbitSweetCorrect> {
  using LastingResult::LastingResult;
  void Apply(BuffData& buff) override {
    if (conf.addSweetMaxValue > 0)
      buff.HoldAttrs(this, buff.carrier, {{AttrType::HeroRabbitSweetMaxValue, conf.addSweetMaxValue}});
    if (!conf.isSweetValueLock || buff.isStop) return;
    buff.On(this, buff.carrier, [](FightEventArgsHeroRabbitSweetValueLockCheck& args) { args.isNeedLock = true; });
    FightEventManager::InvokeEntityEvent(buff.carrier, FightEventArgsHeroRabbitSweetValueLock{.isLock = true});
  }
  void OnClear(BuffData& buff) override {
    if (conf.isSweetValueLock)
      FightEventManager::InvokeEntityEvent(buff.carrier, FightEventArgsHeroRabbitSweetValueLock{.isLock = false});
  }
};

// Whenever a trigger fires, adds to the gauge of BuffResultConfHeroRabbitSweet.
struct BuffResultConfHeroRabbitSweetValueChange : BuffResultConfOf<11003> {
  int addSweetRatio = 0;  // of the maximum, at each firing
};
DESCRIBE(BuffResultConfHeroRabbitSweetValueChange, addSweetRatio)
struct BuffResultHeroRabbitSweetValueChange final : BuffResultOf<BuffResultConfHeroRabbitSweetValueChange> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override { AddSweet(buff.carrier, PartOf(GetMaxSweet(buff.carrier), conf.addSweetRatio)); }
};

// What the sweet gives

// Gives attributes for every sweetValue points in the gauge.
struct BuffResultConfHeroRabbitSweetValueAttrChange : BuffResultConfOf<11004> {
  int sweetValue = 0;     // for each stack
  int maxStackCount = 0;  // 0 allows none
  AttrPairs attrs;
};
DESCRIBE(BuffResultConfHeroRabbitSweetValueAttrChange, sweetValue, maxStackCount, attrs)
struct BuffResultHeroRabbitSweetValueAttrChange final
    : Stacking<BuffResultConfHeroRabbitSweetValueAttrChange, FightEventArgsHeroRabbitSweetValueChange> {
  using Stacking::Stacking;
  int CountStacks(const BuffData& buff) const override {
    return LimitedOrNone(GetStackCount(GetSweet(buff.carrier), conf.sweetValue, 0), conf.maxStackCount);
  }
};

// Gives attributes while the gauge is filled to more than sweetRatioLTE.
struct BuffResultConfHeroRabbitAttrChangeBySweetValue : BuffResultConfOf<11024, ExtraAttrColumns> {
  int sweetRatioLTE = 0;  // up to this share there are no attributes; below 1 there never are
};
DESCRIBE(BuffResultConfHeroRabbitAttrChangeBySweetValue, sweetRatioLTE)
struct BuffResultHeroRabbitAttrChangeBySweetValue final
    : Stacking<BuffResultConfHeroRabbitAttrChangeBySweetValue, FightEventArgsHeroRabbitSweetValueChange,
               FightEventArgsHeroRabbitSweetMaxValueChange> {
  using Stacking::Stacking;
  int CountStacks(const BuffData& buff) const override {
    return conf.sweetRatioLTE > 0 && GetSweetRatio(buff.carrier) > conf.sweetRatioLTE;
  }
};

// Gives attributes to casts that begin with enough sweet.
struct BuffResultConfHeroRabbitSkillCasterSnapshotCorrect
    : BuffResultConfOf<11022, TypesAndBlessColumns, ExtraAttrColumns> {
  int sweetRatioGTE = 0;
};
DESCRIBE(BuffResultConfHeroRabbitSkillCasterSnapshotCorrect, sweetRatioGTE)
struct BuffResultHeroRabbitSkillCasterSnapshotCorrect final
    : Answer<BuffResultConfHeroRabbitSkillCasterSnapshotCorrect, FightEventArgsSkillSnapshotCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    if (GetAcceptedSkill(conf, args, &buff.carrier) && GetSweetRatio(buff.carrier) >= conf.sweetRatioGTE)
      args.casterSnapshot.ModifyAttrs(conf.extraAttrs, 1);
  }
};

extern const Rows RabbitGauge = {
    BuffResults::RowOf<BuffResultHeroRabbitSweet>(),
    BuffResults::RowOf<BuffResultHeroRabbitSweetCorrect>(),
    BuffResults::RowOf<BuffResultHeroRabbitSweetValueChange>(),
    BuffResults::RowOf<BuffResultHeroRabbitSweetValueAttrChange>(),
    BuffResults::RowOf<BuffResultHeroRabbitAttrChangeBySweetValue>(),
    BuffResults::RowOf<BuffResultHeroRabbitSkillCasterSnapshotCorrect>(),
};

}  // namespace Mordane
