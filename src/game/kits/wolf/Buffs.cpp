#include "buffs/BuffFrame.h"
#include "fight/AttrManager.h"
#include "fight/FightMathUtils.h"
#include "fight/FightUtility.h"

// The Wolf gathers energy and spends it all in a bullet moment, in which the world is slow.
namespace Mordane {

struct BuffResultConfHeroWolfBase : BuffResultConfOf<11500> {
  int maxEnergy = 0;
  int bulletMomentExpID = 0, bulletMomentStartExpID = 0, bulletMomentStopExpID = 0;
  int bulletMomentTotalTime = 0;
  float bulletMomentTimeScale = 0;
  List<int> bulletMomentExtraAttrs;
};
DESCRIBE(BuffResultConfHeroWolfBase, maxEnergy, bulletMomentExpID, bulletMomentStartExpID, bulletMomentStopExpID,
         bulletMomentTotalTime, bulletMomentTimeScale, bulletMomentExtraAttrs)
struct BuffResultHeroWolfBase final : LastingResult<BuffResultConfHeroWolfBase> {
  using LastingResult::LastingResult;
  struct Moment {
    bool isRunning = false;
    int maxEnergy = 0, totalTime = 0;
    std::vector<int> rushTargets;
  };

  void Start(BuffData& buff) override {
    Moment& moment = buff.State<Moment>(this);
    Correct(buff, moment);
    buff.On(this, buff.carrier,
            [this, &buff, &moment](FightEventArgsHeroWolfBaseCorrectRefresh&) { Correct(buff, moment); });
    buff.On(this, buff.carrier, [&buff, &moment](FightEventArgsHeroWolfEnergyModify& args) {
      const int energy = buff.GetAttr(AttrType::HeroWolfEnergy);
      int gain = args.addEnergy;
      if (gain > 0 && moment.isRunning) gain = std::max(0, std::min(gain, moment.maxEnergy - energy));
      AttrManager::SetAttr(buff.carrier, AttrType::HeroWolfEnergy, Saturated(int64_t{energy} + gain));
    });
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsFightStateChange&) { EndMoment(buff); });
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsHeroWolfBulletMoment&) { StartMoment(buff); });
    buff.On(this, buff.carrier, [&moment](FightEventArgsSkillStart& args) {
      const SkillConf* skill = SkillManager::GetSkillConf(args.skillID);
      if (skill && skill->skillType == static_cast<int>(SkillType::Rush)) moment.rushTargets.clear();
    });
    buff.On(this, buff.carrier, [&moment](FightEventArgsHeroRushCollideTargets& args) {
      for (const Character* target : args.collideTargets)
        if (std::ranges::count(moment.rushTargets, target->CharacterID) == 0)
          moment.rushTargets.push_back(target->CharacterID);
    });
    buff.On(this, buff.carrier, [&moment](FightEventArgsHeroWolfRushCollideTargetsRequest& args) {
      args.collideTargetGIDs.insert(args.collideTargetGIDs.end(), moment.rushTargets.begin(), moment.rushTargets.end());
    });
    AttrManager::SetAttr(buff.carrier, AttrType::HeroWolfMaxEnergy, conf.maxEnergy);
  }
  void End(BuffData& buff) override {
    EndMoment(buff);
    AttrManager::SetAttr(buff.carrier, AttrType::HeroWolfEnergy, 0);
    AttrManager::SetAttr(buff.carrier, AttrType::HeroWolfMaxEnergy, 0);
  }

  void Correct(BuffData& buff, Moment& moment) const {
    const auto answer = Ask<FightEventArgsHeroWolfBaseCorrect>(buff.carrier);
    moment.maxEnergy = answer.bulletMomentMaxEnergy;
    moment.totalTime = std::max(1, conf.bulletMomentTotalTime + answer.bulletMomentExtraTime);
  }
  void StartMoment(BuffData& buff) const {
    Moment& moment = buff.State<Moment>(this);
    if (std::exchange(moment.isRunning, true)) return;
    PlayOnce(buff, conf.bulletMomentStartExpID);
    KeepPlaying(buff, this, conf.bulletMomentExpID);
    buff.After(this, moment.totalTime, [this, &buff] { EndMoment(buff); });
    FightUtility::SetGloalTimeScale(conf.bulletMomentTimeScale);
    HoldStacks(buff, this, conf.bulletMomentExtraAttrs, 1);
    AttrManager::SetAttr(buff.carrier, AttrType::HeroWolfEnergy, 0);
    Raise<FightEventArgsHeroWolfBulletMomentEnterSelf>(buff.carrier);
  }
  void EndMoment(BuffData& buff) const {
    if (!std::exchange(buff.State<Moment>(this).isRunning, false)) return;
    PlayOnce(buff, conf.bulletMomentStopExpID);
    buff.StopTimeline(this);
    buff.StopTimer(this);
    FightUtility::ResetGlobalTimeScale();
    HoldStacks(buff, this, conf.bulletMomentExtraAttrs, 0);
    Raise<FightEventArgsHeroWolfBulletMomentLeaveSelf>(buff.carrier);
  }
};

struct BuffResultConfHeroWolfBaseCorrect : BuffResultConfOf<11501> {
  CORRECTS(FightEventArgsHeroWolfBaseCorrect, bulletMomentMaxEnergy, bulletMomentExtraTime)
  using Refresh = FightEventArgsHeroWolfBaseCorrectRefresh;
};
DESCRIBE(BuffResultConfHeroWolfBaseCorrect, bulletMomentMaxEnergy, bulletMomentExtraTime)

struct BuffResultConfHeroWolfEnergyModify : BuffResultConfOf<11502> {
  int addEnergy = 0;
};
DESCRIBE(BuffResultConfHeroWolfEnergyModify, addEnergy)
struct BuffResultHeroWolfEnergyModify final : BuffResultOf<BuffResultConfHeroWolfEnergyModify> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    FightEventManager::InvokeEntityEvent(buff.carrier, FightEventArgsHeroWolfEnergyModify{.addEnergy = conf.addEnergy});
  }
};

struct BuffResultConfHeroWolfAttrChangeByEnergy : BuffResultConfOf<11505> {
  int energyRatioGTE = 0;
  int attrChangePerEnergy = 0;
  List<int> extraAttrs;
  int stackMaxCount = 0;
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

// Deals back a part of the damage of a moment when it is over.
struct BuffResultConfHeroWolfBulletMomentDamageFeedback : BuffResultConfOf<11510> {
  int feedbackRatio = 0;
};
DESCRIBE(BuffResultConfHeroWolfBulletMomentDamageFeedback, feedbackRatio)
struct BuffResultHeroWolfBulletMomentDamageFeedback final
    : BuffResultOf<BuffResultConfHeroWolfBulletMomentDamageFeedback> {
  using BuffResultOf::BuffResultOf;
  using Totals = std::vector<std::pair<int, int64_t>>;
  void OnTrigger(BuffData& buff) override {
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsHeroWolfBulletMomentEnterSelf&) {
      Totals& totals = buff.State<Totals>(this);
      totals.clear();
      buff.On(this, buff.carrier, [&totals](FightEventArgsDamage& args) {
        if (!IsStrike(args.damageSourceType)) return;
        for (const DamageResult& result : args.damageResults) {
          if (!DamageManager::IsCauseActualDamage(result)) continue;
          const int id = result.target->CharacterID, value = DamageManager::GetActualDamageValue(result);
          const auto found = std::ranges::find(totals, id, &std::pair<int, int64_t>::first);
          found == totals.end() ? void(totals.emplace_back(id, value)) : void(found->second += value);
        }
      });
    });
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsHeroWolfBulletMomentLeaveSelf&) {
      buff.StopListening<FightEventArgsDamage>(this);
      Battle& battle = Battle::GetInstance();
      const RoleSnapshot snapshot(buff.carrier);
      const DamageParams params{.damagePosition = buff.carrier.GetPosition(),
                                .damageForward = buff.carrier.GetForward(),
                                .damageSourceType = DamageSourceType::Buff};
      std::vector<DamageResult> results;
      for (const auto& [id, total] : Totals(buff.State<Totals>(this))) {
        Character* target = battle.GetCharacter(id);
        DamageResult result;
        if (!target || AttrManager::IsDead(*target) ||
            !DamageManager::CauseDamage(battle, snapshot, *target, DamageResultType::Common, false,
                                        std::max(1, PartOf(total, conf.feedbackRatio)), 0, params, result))
          continue;
        if (DamageManager::IsCauseActualDamage(result)) FightUtility::ShowDamageTips(result, {}, 0, 0);
        results.push_back(result);
      }
      DamageManager::TriggerDamageEvent(battle, snapshot, results, params);
    });
  }
};

extern const Rows WolfBuffs = {
    BuffResults::RowOf<BuffResultHeroWolfBase>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroWolfBaseCorrect>>(),
    BuffResults::RowOf<BuffResultHeroWolfEnergyModify>(),
    BuffResults::RowOf<BuffResultHeroWolfAttrChangeByEnergy>(),
    BuffResults::RowOf<BuffResultHeroWolfBulletMomentDamageFeedback>(),
};

}  // namespace Mordane
