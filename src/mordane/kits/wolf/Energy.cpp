#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/FightUtility.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/wolf/Events.h"

// The Wolf gathers energy and spends it all in a bullet moment, in which the world is slow.
namespace Mordane {

// Keeps the energy gauge and the bullet moment, and remembers whom the last rush ran through.
struct BuffResultConfHeroWolfBase : BuffResultConfOf<11500> {
  int maxEnergy = 0;
  TimelineID bulletMomentExpID, bulletMomentStartExpID, bulletMomentStopExpID;
  int bulletMomentTotalTime = 0;    // in the time of the battle, which runs slower meanwhile
  float bulletMomentTimeScale = 0;  // 0: the world keeps its speed
  AttrPairs bulletMomentExtraAttrs;
};
DESCRIBE(BuffResultConfHeroWolfBase, maxEnergy, bulletMomentExpID, bulletMomentStartExpID, bulletMomentStopExpID,
         bulletMomentTotalTime, bulletMomentTimeScale, bulletMomentExtraAttrs)
struct BuffResultHeroWolfBase final : LastingResult<BuffResultConfHeroWolfBase> {
  using LastingResult::LastingResult;
  struct Moment {
    bool isRunning = false;
    bool isTold = false;  // its start was announced; if not, its end isn't either
    int maxEnergy = 0;    // limit for energy gained during the moment
    int totalTime = 0;
  };

  void Apply(BuffData& buff) override {
    Correct(buff);
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsHeroWolfBaseCorrectRefresh&) { Correct(buff); });
    buff.On(this, buff.carrier,
            [this, &buff](FightEventArgsHeroWolfEnergyModify& args) { AddEnergy(buff, args.addEnergy); });
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsFightStateChange&) { EndMoment(buff); });
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsHeroWolfBulletMoment&) { StartMoment(buff); });
    RememberRushTargets(buff);
    if (!buff.isStop) AttrManager::SetAttr(buff.carrier, AttrType::HeroWolfMaxEnergy, conf.maxEnergy);
  }
  void OnClear(BuffData& buff) override {
    EndMoment(buff);
    AttrManager::SetAttr(buff.carrier, AttrType::HeroWolfEnergy, 0);
    AttrManager::SetAttr(buff.carrier, AttrType::HeroWolfMaxEnergy, 0);
  }

  void Correct(BuffData& buff) const {
    const auto answer = Ask<FightEventArgsHeroWolfBaseCorrect>(buff.carrier);
    Moment& moment = buff.State<Moment>(this);
    moment.maxEnergy = answer.bulletMomentMaxEnergy;
    moment.totalTime = std::max(1, Saturated(int64_t{conf.bulletMomentTotalTime} + answer.bulletMomentExtraTime));
  }
  void AddEnergy(BuffData& buff, int64_t gain) const {
    const Moment& moment = buff.State<Moment>(this);
    const int64_t energy = buff.GetAttr(AttrType::HeroWolfEnergy);
    if (gain > 0 && moment.isRunning) gain = std::clamp<int64_t>(moment.maxEnergy - energy, 0, gain);
    AttrManager::SetAttr(buff.carrier, AttrType::HeroWolfEnergy, Saturated(energy + gain));
  }

  void StartMoment(BuffData& buff) const {
    Moment& moment = buff.State<Moment>(this);
    if (std::exchange(moment.isRunning, true)) return;
    PlayOnce(buff, conf.bulletMomentStartExpID);
    buff.Play(this, conf.bulletMomentExpID, CreateTimelineData(buff));
    buff.After(this, moment.totalTime, [this, &buff] { EndMoment(buff); });
    if (IsSlowing()) FightUtility::SetGlobalTimeScale(conf.bulletMomentTimeScale);
    HoldStacks(buff, this, conf.bulletMomentExtraAttrs, 1);
    AttrManager::SetAttr(buff.carrier, AttrType::HeroWolfEnergy, 0);
    if (moment.isRunning && !std::exchange(moment.isTold, true))
      Raise<FightEventArgsHeroWolfBulletMomentEnterSelf>(buff.carrier);
  }
  void EndMoment(BuffData& buff) const {
    Moment& moment = buff.State<Moment>(this);
    if (!std::exchange(moment.isRunning, false)) return;
    const bool wasTold = std::exchange(moment.isTold, false);
    PlayOnce(buff, conf.bulletMomentStopExpID);
    buff.StopTimeline(this);
    buff.StopTimer(this);
    if (IsSlowing()) FightUtility::ResetGlobalTimeScale();
    HoldStacks(buff, this, conf.bulletMomentExtraAttrs, 0);
    if (wasTold) Raise<FightEventArgsHeroWolfBulletMomentLeaveSelf>(buff.carrier);
  }
  // With a time scale of 0 the moment would never end.
  bool IsSlowing() const { return conf.bulletMomentTimeScale > 0; }

  void RememberRushTargets(BuffData& buff) const {
    std::vector<int>& gids = buff.State<std::vector<int>>(this);
    buff.On(this, buff.carrier, [&gids](FightEventArgsSkillStart& args) {
      const SkillConf* skill = SkillManager::GetSkillConf(args.skillID);
      if (skill && skill->skillType == static_cast<int>(SkillType::Rush)) gids.clear();
    });
    buff.On(this, buff.carrier, [&gids](FightEventArgsHeroRushCollideTargets& args) {
      for (const Fighter* target : args.collideTargets)
        if (std::ranges::count(gids, target->CharacterID) == 0) gids.push_back(target->CharacterID);
    });
    buff.On(this, buff.carrier, [&gids](FightEventArgsHeroWolfRushCollideTargetsRequest& args) {
      args.collideTargetGIDs.insert(args.collideTargetGIDs.end(), gids.begin(), gids.end());
    });
  }
};

// Makes the bullet moment longer, and lets the Wolf gain energy in it, up to bulletMomentMaxEnergy. Otherwise it gains
// none.
struct BuffResultConfHeroWolfBaseCorrect : BuffResultConfOf<11501> {
  CORRECTS(FightEventArgsHeroWolfBaseCorrect, bulletMomentMaxEnergy, bulletMomentExtraTime)
  using Refresh = FightEventArgsHeroWolfBaseCorrectRefresh;
};
DESCRIBE(BuffResultConfHeroWolfBaseCorrect, bulletMomentMaxEnergy, bulletMomentExtraTime)

// Whenever a trigger fires, adds energy to the gauge of BuffResultConfHeroWolfBase.
struct BuffResultConfHeroWolfEnergyModify : BuffResultConfOf<11502> {
  int addEnergy = 0;
};
DESCRIBE(BuffResultConfHeroWolfEnergyModify, addEnergy)
struct BuffResultHeroWolfEnergyModify final : BuffResultOf<BuffResultConfHeroWolfEnergyModify> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    FightEventManager::InvokeEntityEvent(buff.carrier, FightEventArgsHeroWolfEnergyModify{.addEnergy = conf.addEnergy});
  }
};

// Gives attributes for every attrChangePerEnergy points of energy.
struct BuffResultConfHeroWolfAttrChangeByEnergy : BuffResultConfOf<11505> {
  int energyRatioGTE = 0;       // with a smaller share of the gauge there are no stacks
  int attrChangePerEnergy = 0;  // energy for each stack; below 1 means a single stack
  AttrPairs extraAttrs;
  int stackMaxCount = 0;  // below 1: no limit
};
DESCRIBE(BuffResultConfHeroWolfAttrChangeByEnergy, energyRatioGTE, attrChangePerEnergy, extraAttrs, stackMaxCount)
struct BuffResultHeroWolfAttrChangeByEnergy final
    : Stacking<BuffResultConfHeroWolfAttrChangeByEnergy, FightEventArgsHeroWolfEnergyChange,
               FightEventArgsHeroWolfMaxEnergyChange> {
  using Stacking::Stacking;
  int CountStacks(const BuffData& buff) const override {
    const int energy = buff.GetAttr(AttrType::HeroWolfEnergy), maximum = buff.GetAttr(AttrType::HeroWolfMaxEnergy);
    if (maximum <= 0 || (conf.energyRatioGTE > 0 && int64_t{energy} * 10000 / maximum < conf.energyRatioGTE)) return 0;
    return conf.attrChangePerEnergy <= 0 ? 1 : GetStackCount(energy, conf.attrChangePerEnergy, conf.stackMaxCount);
  }
};

// At the end of a bullet moment, deals a part of its damage to the same targets again.
struct BuffResultConfHeroWolfBulletMomentDamageFeedback : BuffResultConfOf<11510> {
  int feedbackRatio = 0;
};
DESCRIBE(BuffResultConfHeroWolfBulletMomentDamageFeedback, feedbackRatio)
struct BuffResultHeroWolfBulletMomentDamageFeedback final
    : LastingResult<BuffResultConfHeroWolfBulletMomentDamageFeedback> {
  using LastingResult::LastingResult;
  struct Total {
    int gid = 0, damage = 0;
  };
  using Totals = std::vector<Total>;  // in the order of the first hits

  void Apply(BuffData& buff) override {
    Totals& totals = buff.State<Totals>(this);
    buff.On(this, buff.carrier, [this, &buff, &totals](FightEventArgsHeroWolfBulletMomentEnterSelf&) {
      totals.clear();
      buff.On(this, buff.carrier, [&totals](FightEventArgsDamage& args) {
        if (IsStrike(args.damageSourceType)) AddUp(totals, args.damageResults);
      });
    });
    buff.On(this, buff.carrier, [this, &buff, &totals](FightEventArgsHeroWolfBulletMomentLeaveSelf&) {
      buff.StopListening<FightEventArgsDamage>(this);
      std::vector<std::pair<Fighter*, int>> hits;
      for (const Total& total : totals)
        if (Fighter* target = Battle::GetInstance().GetCharacter(total.gid))
          hits.emplace_back(target, std::max(1, PartOf(total.damage, conf.feedbackRatio)));
      HurtAll(buff, hits);
    });
  }
  static void AddUp(Totals& totals, DamageManager::Results results) {
    for (const DamageResult& result : results) {
      if (!DamageManager::IsCauseActualDamage(result)) continue;
      const int gid = result.target->CharacterID;
      const auto found = std::ranges::find(totals, gid, &Total::gid);
      Total& total = found != totals.end() ? *found : totals.emplace_back(Total{gid});
      AddColumn(total.damage, DamageManager::GetActualDamageValue(result));
    }
  }
};

extern const Rows WolfEnergy = {
    BuffResults::RowOf<BuffResultHeroWolfBase>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroWolfBaseCorrect>>(),
    BuffResults::RowOf<BuffResultHeroWolfEnergyModify>(),
    BuffResults::RowOf<BuffResultHeroWolfAttrChangeByEnergy>(),
    BuffResults::RowOf<BuffResultHeroWolfBulletMomentDamageFeedback>(),
};

}  // namespace Mordane
