#include "mordane/buffs/passives/EnemyStates.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/wolf/Events.h"
#include "mordane/presentation/TimelineData.h"

// The Wolf marks enemies with a dimension slash, which strikes after a while, or at once when a special attack sets it
// off. Only the slash itself is a buff of the enemy; all others here are the Wolf's.
namespace Mordane {

namespace {

bool IsSlashed(const Fighter& who) { return who.attrComponent->GetAttr(AttrType::HeroWolfDimensionSlashState) > 0; }

}  // namespace

// Slashes the carrier: a skill strikes it after a while, or as soon as a special attack of the Wolf hurts it.
struct BuffResultConfHeroWolfDimensionSlash : BuffResultConfOf<11503> {
  TimelineID expID;  // timeline of the mark
  int delayTime = 0;
  SkillID finishSkillID;         // hands-off skill, cast when its time is up
  SkillID boomSkillID;           // hands-off skill, cast when the slash is set off
  TimelineID specialExpID;       // in place of expID, if a buff of the Wolf says so when the slash is added
  SkillID specialFinishSkillID;  // in place of finishSkillID, in the same case
  SkillID specialBoomSkillID;    // in place of boomSkillID, in the same case
};
DESCRIBE(BuffResultConfHeroWolfDimensionSlash, expID, delayTime, finishSkillID, boomSkillID, specialExpID,
         specialFinishSkillID, specialBoomSkillID)
struct BuffResultHeroWolfDimensionSlash final : LastingResult<BuffResultConfHeroWolfDimensionSlash> {
  using LastingResult::LastingResult;

  void Apply(BuffData& buff) override {
    Fighter& enemy = buff.carrier;
    const bool isSpecial = AskCaster<FightEventArgsHeroWolfDimensionSlashCorrect>(buff).isUseSpecial;
    buff.Play(this, isSpecial ? conf.specialExpID : conf.expID,
              TimelineData::Create(buff.GetCasterGID(), buff.buffParams.position, buff.buffParams.forward,
                                   enemy.GetPosition(), enemy.CharacterID));
    buff.After(this, conf.delayTime,
               [this, &buff, isSpecial] { Strike(buff, isSpecial ? conf.specialFinishSkillID : conf.finishSkillID); });
    buff.On(this, enemy, [this, &buff, isSpecial](FightEventArgsHeroWolfDimensionSlashBoom&) {
      Strike(buff, isSpecial ? conf.specialBoomSkillID : conf.boomSkillID);
    });
    buff.HoldAttrs(this, enemy, {{AttrType::HeroWolfDimensionSlashState, 1}});
    AskCaster(buff, FightEventArgsHeroWolfDimensionSlashStateEnterTarget{.target = enemy});
  }
  void OnClear(BuffData& buff) override { Raise<FightEventArgsHeroWolfDimensionSlashStateLeaveSelf>(buff.carrier); }

  void Strike(BuffData& buff, int skillID) const {
    buff.StopListening<FightEventArgsHeroWolfDimensionSlashBoom>(this);  // the cast must not set it off again
    const Fighter& enemy = buff.carrier;
    SkillManager::CastHandsOffSkill(buff.casterSnapshot, skillID,
                                    {enemy.GetPosition(), enemy.GetForward(), enemy.GetPosition(), enemy.CharacterID});
    BuffManager::FinishBuff(buff);
  }
};

// Slashes that the Wolf adds from now on use the special columns of their row.
struct BuffResultConfHeroWolfDimensionSlashCorrect : BuffResultConfOf<11504> {
  CORRECTS(FightEventArgsHeroWolfDimensionSlashCorrect, isUseSpecial)
};
DESCRIBE(BuffResultConfHeroWolfDimensionSlashCorrect, isUseSpecial)

struct BuffResultConfHeroWolfSkillSpecialAttackStabCorrect : BuffResultConfOf<11507> {
  CORRECTS(FightEventArgsHeroWolfSkillSpecialAttackStabCorrect, extraComboCount)
};
DESCRIBE(BuffResultConfHeroWolfSkillSpecialAttackStabCorrect, extraComboCount)

// Fires effects at each enemy that the Wolf slashes.
struct BuffResultConfHeroWolfDimensionSlashStateEnterTarget : BuffResultConfOf<11509, RollColumns, StateEffectColumns> {
};
DESCRIBE(BuffResultConfHeroWolfDimensionSlashStateEnterTarget)
using BuffResultHeroWolfDimensionSlashStateEnterTarget =
    EffectsOnEnter<BuffResultConfHeroWolfDimensionSlashStateEnterTarget,
                   FightEventArgsHeroWolfDimensionSlashStateEnterTarget>;

// Gives attributes for single strikes, at all enemies or only at slashed ones.
struct BuffResultConfHeroWolfDamageExtraAttr
    : BuffResultConfOf<11506, TypesAndBlessColumns, RollColumns, ExtraAttrColumns> {
  bool isTargetDimensionSlash = false;
};
DESCRIBE(BuffResultConfHeroWolfDamageExtraAttr, isTargetDimensionSlash)
using BuffResultHeroWolfDamageExtraAttr =
    AttrsAgainstState<BuffResultConfHeroWolfDamageExtraAttr, AttrType::HeroWolfDimensionSlashState,
                      &BuffResultConfHeroWolfDamageExtraAttr::isTargetDimensionSlash>;

// Gives casts extra attributes for each enemy that is slashed.
struct BuffResultConfHeroWolfSkillSnapshotCorrectByDimensionSlash
    : BuffResultConfOf<11508, SkillColumns, ExtraAttrColumns> {
  int stackMaxCount = 0;  // below 1: no limit
};
DESCRIBE(BuffResultConfHeroWolfSkillSnapshotCorrectByDimensionSlash, stackMaxCount)
struct BuffResultHeroWolfSkillSnapshotCorrectByDimensionSlash final
    : Answer<BuffResultConfHeroWolfSkillSnapshotCorrectByDimensionSlash, FightEventArgsSkillSnapshotCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!GetAcceptedSkill(conf, args)) return;
    const int count = FightBattleManager::GetSpecialAttrEnemyCount(buff.carrier.attrComponent->GetCampType(),
                                                                   AttrType::HeroWolfDimensionSlashState);
    args.casterSnapshot.ModifyAttrs(conf.extraAttrs, Limited(count, conf.stackMaxCount));
  }
};

// Enemies that were slashed when a bullet moment began are slashed again when it ends.
struct BuffResultConfHeroWolfBulletMomentDimensionSlashRevert : BuffResultConfOf<11511> {
  BuffID dimensionSlashBuffID;
};
DESCRIBE(BuffResultConfHeroWolfBulletMomentDimensionSlashRevert, dimensionSlashBuffID)
struct BuffResultHeroWolfBulletMomentDimensionSlashRevert final
    : LastingResult<BuffResultConfHeroWolfBulletMomentDimensionSlashRevert> {
  using LastingResult::LastingResult;

  void Apply(BuffData& buff) override {
    std::vector<int>& gids = buff.State<std::vector<int>>(this);
    buff.On(this, buff.carrier, [&buff, &gids](FightEventArgsHeroWolfBulletMomentEnterSelf&) {
      gids.clear();
      for (const Fighter* enemy : GetLiveEnemies(buff))
        if (IsSlashed(*enemy)) gids.push_back(enemy->CharacterID);
    });
    buff.On(this, buff.carrier,
            [this, &buff, &gids](FightEventArgsHeroWolfBulletMomentLeaveSelf&) { SlashAgain(buff.carrier, gids); });
  }

  // Takes a copy of the ids, since a new slash may begin the next moment.
  void SlashAgain(const Fighter& wolf, std::vector<int> gids) const {
    const RoleSnapshot snapshot(wolf);
    for (const int gid : gids) {
      Fighter* enemy = Battle::GetInstance().GetCharacter(gid);
      if (!enemy || AttrManager::IsDead(*enemy) || IsSlashed(*enemy)) continue;
      BuffParams params;
      params.position = wolf.GetPosition();
      params.forward = wolf.GetForward();
      params.targetPosition = enemy->GetPosition();
      params.targetGID = gid;
      BuffManager::AddBuff(*enemy, conf.dimensionSlashBuffID, 1, snapshot, params);
    }
  }
};

extern const Rows WolfSlashes = {
    BuffResults::RowOf<BuffResultHeroWolfDimensionSlash>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroWolfDimensionSlashCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroWolfSkillSpecialAttackStabCorrect>>(),
    BuffResults::RowOf<BuffResultHeroWolfDimensionSlashStateEnterTarget>(),
    BuffResults::RowOf<BuffResultHeroWolfDamageExtraAttr>(),
    BuffResults::RowOf<BuffResultHeroWolfSkillSnapshotCorrectByDimensionSlash>(),
    BuffResults::RowOf<BuffResultHeroWolfBulletMomentDimensionSlashRevert>(),
};

}  // namespace Mordane
