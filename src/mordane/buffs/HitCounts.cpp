#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Skill.h"

// Results that reward attacks in a row.
namespace Mordane {

// Each hit that soon follows another on the same target hurts more. An attack that the row does not accept ends the
// series on its target.
struct BuffResultConfContinuousSameSkillDamageSameEntity
    : BuffResultConfOf<85, SkillTypeColumn, SkillBlessColumn, SkillSpecialColumn> {
  int stackDamageRatio = 0;  // extra damage for each earlier hit
  int maxStackCount = 0;
  int stackTimeout = 0;  // milliseconds
};
DESCRIBE(BuffResultConfContinuousSameSkillDamageSameEntity, stackDamageRatio, maxStackCount, stackTimeout)
struct BuffResultContinuousSameSkillDamageSameEntity final
    : LastingResult<BuffResultConfContinuousSameSkillDamageSameEntity> {
  using LastingResult::LastingResult;
  static constexpr int CleanCheckInterval = 60'000;
  struct HitRun {
    Cooldown timeout;
    int count = 0;
  };
  using Runs = std::map<int, HitRun>;  // by target

  void Apply(BuffData& buff) override {
    Runs& runs = buff.State<Runs>(this);
    buff.On(this, buff.carrier, [this, &buff, &runs](FightEventArgsDamageResultCorrect& args) {
      if (GetUsedAttack(args)) OnAttack(args, buff, runs);
    });
    buff.Every(this, CleanCheckInterval, CleanCheckInterval,
               [&runs] { std::erase_if(runs, [](const auto& run) { return !run.second.timeout.IsRunning(); }); });
  }
  void OnAttack(FightEventArgsDamageResultCorrect& args, const BuffData& buff, Runs& runs) const {
    if (!GetAcceptedSkill(conf, args, &buff.carrier)) {
      runs.erase(args.damageTarget.CharacterID);
      return;
    }
    HitRun& run = runs[args.damageTarget.CharacterID];
    if (run.timeout.IsRunning()) {
      AddColumn(args.extraDamageRatio, Saturated(int64_t{run.count} * conf.stackDamageRatio));
      run.count = std::min(run.count + 1, conf.maxStackCount);
    } else {
      run.count = 1;
    }
    run.timeout.Start(conf.stackTimeout);
  }
};

// Gives attributes for each attack that hurts. If the row names a skill type, they end when the carrier starts a skill
// of another type.
struct BuffResultConfSkillContinuousHit : BuffResultConfOf<105, SkillTypeColumn> {
  int maxComboCount = 0;  // most stacks; below 1: none
  TimelineID comboExpID;  // timeline while the carrier has these attributes
  AttrPairs extraAttrs;
};
DESCRIBE(BuffResultConfSkillContinuousHit, maxComboCount, comboExpID, extraAttrs)
struct BuffResultSkillContinuousHit final : Answer<BuffResultConfSkillContinuousHit, FightEventArgsDamage> {
  using Answer::Answer;
  void Apply(BuffData& buff) override {
    Answer::Apply(buff);
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsSkillStart& args) {
      const SkillConf* skill = GetUsedSkill(args);
      if (!skill || skill->skillType == static_cast<int>(SkillType::Common) ||
          Accepts(conf.skillType, skill->skillType))
        return;
      buff.StopTimeline(this);
      HoldStacks(buff, this, conf.extraAttrs, 0);
    });
  }
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!GetUsedAttack(args) || !GetAcceptedSkill(conf, args, &buff.carrier) ||
        !DamageManager::IsCauseActualDamage(args.damageResults) ||
        GetHeldStacks(buff, this, conf.extraAttrs) >= conf.maxComboCount)
      return;
    AddStacks(buff, this, conf.extraAttrs, 1);
    KeepPlaying(buff, this, conf.comboExpID);
  }
};

extern const Rows HitCountBuffs = {
    BuffResults::RowOf<BuffResultContinuousSameSkillDamageSameEntity>(),
    BuffResults::RowOf<BuffResultSkillContinuousHit>(),
};

}  // namespace Mordane
