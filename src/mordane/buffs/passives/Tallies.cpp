/*
 * Both results listen to the carrier's fight events: one counts hits in a row in an attribute, the
 * other counts kills and pays them out as HP when the fight ends. What they must remember between
 * events lies in the BuffData, keyed by the result's address, and the handlers set up in Apply
 * share it by reference. A hit joins a combo only if a skill start has set the kind first.
 */
#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillManager.h"

// Buffs that count what the hero has just done and reward it later.
namespace Mordane {

// Counts hits with the same kind of attack in a row.
struct MDynamicBuffResultHeroSkillHitComboCountInborn final
    : BuffResultOf<Named<MDynamicBuffResultConfOf<8021>, "MDynamicBuffResultConfHeroSkillHitComboCountInborn">> {
  using BuffResultOf::BuffResultOf;
  // A rush counts as a common attack, so going from one to the other keeps the combo. Unknown
  // skills and other kinds give None, which neither breaks the combo nor adds to it.
  static SkillType GetComboType(int skillID) {
    const SkillConf* skill = SkillManager::GetSkillConf(skillID);
    const auto type = skill ? static_cast<SkillType>(skill->skillType) : SkillType::None;
    return type == SkillType::RushAttack                                         ? SkillType::CommonAttack
           : type == SkillType::CommonAttack || type == SkillType::SpecialAttack ? type
                                                                                 : SkillType::None;
  }
  void Apply(BuffData& buff) override {
    SkillType& last = buff.State<SkillType>(this);
    buff.On(this, buff.carrier, [&buff, &last](FightEventArgsSkillStart& args) {
      const SkillType type = GetComboType(args.skillID);
      if (type != SkillType::None && std::exchange(last, type) != type)
        AttrManager::SetAttr(buff.carrier, AttrType::HeroSkillHitComboCount, 0);
    });
    // Adds one per damage event, however many targets it hurt. A late hit of the former kind no
    // longer matches `last` and is left out.
    buff.On(this, buff.carrier, [&buff, &last](FightEventArgsDamage& args) {
      const SkillType type = GetComboType(args.skillID);
      if (type != SkillType::None && type == last && DamageManager::IsCauseActualDamage(args.damageResults))
        AttrManager::ModifyAttr(buff.carrier, AttrType::HeroSkillHitComboCount, 1);
    });
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsFightStateChange&) { OnClear(buff); });
  }
  // Also runs when the fight state changes. With `last` at None, hits don't count until the next
  // combo attack starts.
  void OnClear(BuffData& buff) override {
    buff.State<SkillType>(this) = SkillType::None;
    AttrManager::SetAttr(buff.carrier, AttrType::HeroSkillHitComboCount, 0);
  }
};

// At the end of a fight, heals for each kill in it.
struct MDynamicBuffResultConfHeroHPAddByKillEntityInFight : MDynamicBuffResultConfOf<8023, SkillTypesColumn> {
  int hpValuePerStack = 0;
  int stackMaxCount = 0;  // kills that count; below 1: all
};
DESCRIBE(MDynamicBuffResultConfHeroHPAddByKillEntityInFight, hpValuePerStack, stackMaxCount)
struct MDynamicBuffResultHeroHPAddByKillEntityInFight final
    : BuffResultOf<MDynamicBuffResultConfHeroHPAddByKillEntityInFight> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    int& kills = buff.State<int>(this);
    buff.On(this, buff.carrier, [this, &buff, &kills](FightEventArgsDamage& args) {
      if (FightBattleManager::IsFightingState(buff.carrier) && GetAcceptedSkill(conf, args))
        kills += DamageManager::GetDeadTargetCount(args.damageResults);
    });
    buff.On(this, buff.carrier, [this, &buff, &kills](FightEventArgsFightStateLeave&) {
      // Empties the tally even if the carrier is dead, so no kills pass into the next fight. With
      // 50 HP per kill and a limit of 10, 12 kills heal 500.
      const int count = std::exchange(kills, 0);
      if (count > 0 && !AttrManager::IsDead(buff.carrier))
        AttrManager::AddHP(buff.carrier, Saturated(int64_t{conf.hpValuePerStack} * Limited(count, conf.stackMaxCount)),
                           0, true, true);
    });
  }
};

// Without extern, a const at namespace scope would be invisible to other source files.
extern const Rows TallyPassives = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroSkillHitComboCountInborn>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroHPAddByKillEntityInFight>(),
};

}  // namespace Mordane
