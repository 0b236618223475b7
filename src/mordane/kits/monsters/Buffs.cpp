#include "mordane/buffs/passives/SkillKey.h"
#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/Places.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/battle/Followers.h"
#include "mordane/fight/records/BuffManager.h"

// Buffs that are made for monsters.
namespace Mordane {

// Gives the monster a full shield. Its timeline and attributes end when it breaks, and come back with it.
struct BuffResultConfMonsterShieldInborn : BuffResultConfOf<1201> {
  int shieldRatioByFinalMaxHP = 0;
  TimelineID shieldExpID;
  AttrPairs shieldAttrs;
  TimelineID shieldDestroyExpID;
};
DESCRIBE(BuffResultConfMonsterShieldInborn, shieldRatioByFinalMaxHP, shieldExpID, shieldAttrs, shieldDestroyExpID)
struct BuffResultMonsterShieldInborn final : LastingResult<BuffResultConfMonsterShieldInborn> {
  using LastingResult::LastingResult;
  void Apply(BuffData& buff) override {
    Fighter& monster = buff.carrier;
    const int size = PartOf(monster.attrComponent->GetAttr(AttrType::FinalMaxHP), conf.shieldRatioByFinalMaxHP);
    buff.HoldAttrs(this, monster, {{AttrType::MaxShield, std::max(1, size)}});
    if (!buff.isStop) AttrManager::AddShield(monster, 0, 10000, false);
    buff.On(this, monster, [this, &buff](FightEventArgsShieldChange&) { CheckShieldValue(buff); });
    CheckShieldValue(buff);
  }
  void CheckShieldValue(BuffData& buff) const {
    const bool exists = buff.carrier.attrComponent->GetAttr(AttrType::Shield) > 0;
    // A shield that goes with the buff has not broken.
    if (buff.isStop || std::exchange(buff.State<bool>(this), exists) == exists) return;
    if (exists) {
      buff.Play(this, conf.shieldExpID, CreateTimelineData(buff));
    } else {
      buff.StopTimeline(this);
      PlayOnce(buff, conf.shieldDestroyExpID);
    }
    HoldStacks(buff, this, conf.shieldAttrs, exists);
  }
};

// The monster hides behind its summons. The buff finishes when the last of them is gone.
struct BuffResultConfMonsterShadowClone : BuffResultConfOf<1200> {
  float radius = 0;       // half the side of the square in which they appear
  List<int> followerIDs;  // passed to `summon` in the monster's script
};
DESCRIBE(BuffResultConfMonsterShadowClone, radius, followerIDs)
struct BuffResultMonsterShadowClone final : LastingResult<BuffResultConfMonsterShadowClone> {
  using LastingResult::LastingResult;
  void Apply(BuffData& buff) override {
    Fighter& monster = buff.carrier;
    monster.SetVisible(false);
    buff.HoldAttrs(this, monster,
                   {{AttrType::NoEnemyTarget, 1},
                    {AttrType::NoEnemyDamage, 1},
                    {AttrType::NoDebuff, 1},
                    {AttrType::NoMove, 1},
                    {AttrType::NoTurn, 1},
                    {AttrType::NoSkill, 1},
                    {AttrType::NoCollide, 1}});
    std::vector<int>& clones = buff.State<std::vector<int>>(this);
    for (const int id : List<int>(conf.followerIDs)) {  // a copy: the script may change the row
      if (buff.isStop) return;
      const Vector3 here = monster.GetPosition(), offset = FightBattleManager::RandSquare2D(conf.radius);
      const Vector3 place = GetNavMeshPosCurArea(monster, here + offset, here);
      clones.push_back(SummonMonster(monster, 0, id, place, monster.GetForward()));
    }
    FinishWhenAlone(buff, clones);
    // Hears each of them, not their leader: that may be the leader of the monster.
    for (const int gid : clones)
      buff.On(this, *CharacterManager::GetCharacter(gid),
              [&buff, &clones](FightEventArgsAfterDeadOrLeaveBattle&) { FinishWhenAlone(buff, clones); });
  }
  // A clone need not have entered the battle yet.
  static void FinishWhenAlone(BuffData& buff, std::vector<int>& clones) {
    std::erase_if(clones, [](int gid) {
      const Fighter* clone = CharacterManager::GetCharacter(gid);
      return !clone || clone->IsLeavingBattle() || AttrManager::IsDead(*clone);
    });
    if (clones.empty()) BuffManager::FinishBuff(buff);
  }
  void OnClear(BuffData& buff) override { buff.carrier.SetVisible(true); }
};

// Fires effects from the place of a cast when its timeline comes to an event.
struct BuffResultConfMonsterSkillEvent : BuffResultConfOf<1202, SkillKeyColumns, RollColumns> {};
DESCRIBE(BuffResultConfMonsterSkillEvent)

// Fires effects at the first fighter that a strike has really hurt.
struct BuffResultConfMonsterSkillFirstHitEntity : BuffResultConfOf<1203, SkillColumns, RollColumns> {
  int triggerInterval = 0;  // not read
  int64_t targetUnitTypes = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfMonsterSkillFirstHitEntity, triggerInterval, targetUnitTypes, effectConfs)
struct BuffResultMonsterSkillFirstHitEntity final
    : Answer<BuffResultConfMonsterSkillFirstHitEntity, FightEventArgsDamage> {
  using Answer::Answer;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!GetAcceptedSkill(conf, args)) return;
    Fighter* target = DamageManager::GetFirstActualDamageResultTarget(args.damageResults, conf.targetUnitTypes, 0);
    if (target && conf.PassesRoll()) FireAt(buff, effects, *target);
  }
};

extern const Rows MonsterBuffs = {
    BuffResults::RowOf<BuffResultMonsterShieldInborn>(),
    BuffResults::RowOf<BuffResultMonsterShadowClone>(),
    BuffResults::RowOf<SkillKeyEffects<BuffResultConfMonsterSkillEvent>>(),
    BuffResults::RowOf<BuffResultMonsterSkillFirstHitEntity>(),
};

}  // namespace Mordane
