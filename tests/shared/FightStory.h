#pragma once
#include <functional>
#include <map>

#include "mordane/fight/records/Damage.h"
#include "shared/FightStage.h"

namespace Mordane {

// A fight told in plain words, for tests of buffs. A story has steps with commas between them. What a step shows stands
// after a colon. An example:
//
//   FightStory fight("AttrChange {attrs = atk} + HeroSkillHitEveryEntity {effectConfs = x, probability = sure}");
//   const auto story = "add: Atk 1001, hit a b: x>a x>b, wait 50, a HP: 9999";
//   EXPECT_EQ(fight.Play(story), story);
//
//   add: Atk 1001      The hero gets both buffs. The first one raises its attack to 1001.
//   hit a b: x>a x>b   The hero hits the enemies a and b. The second buff answers with the effect x on a, then on b.
//   wait 50            50 ms pass, and nothing shows.
//   a HP: 9999         A question: how much HP has a?
//
// So a step shows the effects that it sets off, and the hero's attack if it changes. A step without a colon shows
// nothing.
//
// Fighters: `hero` with 1000 attack, and the enemies `a`, `b` and `c`, who stand 2, 4 and 6 m ahead of it and face it.
// All have 10000 HP. A step that names nobody hits a, or is about the hero itself.
//
//   add, add 3            the hero gets the buffs of the test, with 3 stacks; c is their caster
//   remove                the hero loses them
//   trigger               fires those again that have no triggers of their own
//   debuff a              a gets some debuff
//   hit a b 50            the hero hits a and b for 50 HP each; without a number for 1
//   a hits 50             a hits the hero
//   attack a              the hero hits a for as much as its attributes say
//   kill a                the hero kills a, who gets up again
//   cast, key 7           the hero starts a skill; the skill's timeline comes to the key 7
//   rush, halt 5          the hero starts a rush; it ends after 5 collisions
//   set a HP 50           any AttrType, by its name
//   lose HP 50            the hero loses HP or Shield, but not by a hit
//   begin Burn a          the hero puts a into this EntitySpecialState; `end Burn a` ends it
//   move a 1.5            a stands 1.5 m from where the hero stood first
//   fight, peace          a fight starts, or ends
//   wait 50               milliseconds
//   watch a HP            from now on steps also show this attribute if it changes
//
// Options of a hit, a cast and a bonus:
//   crit, back            critical, from behind
//   shot, buff, rebound   dealt by the skill's shot, by a buff or by a rebound, and not by the skill itself
//   skill 3               by this skill instead of skill 2. Skill n has the type n and the group 10n.
//                         Skill 3 is ranged and elemental, skill 4 is indirect.
//   fire                  with the element 1
//   real                  with as much real damage on top
//
// Questions:
//   a HP: 50              any AttrType, by its name
//   buffs: 2              how many buffs has the hero?
//   timelines: 2          how many timelines play?
// What would the buffs add just now?
//   hitBonus a: 5         to the hero's attack (or CriDam) in a hit on a
//   guardBonus: 5         to the hero's attack while it is hit itself
//   castBonus: 5          to the hero's attack in a whole cast
//   ratioBonus a: 5       to the damage of a hit on a, in ten-thousandths; 5/6/7 with real damage and a factor on all
class FightStory : public FightStage {
 public:
  // `buffs` has "Kind {columns}" for each buff of the test, with " + " between them. A ~ in front of the kind makes the
  // buff dynamic. Columns may use `atk` for one point of attack, `sure` for a chance of 100%, `x` for a list with the
  // effect x, and `tell 'y'` for another effect. `row` has further columns for table_buff.
  explicit FightStory(std::string_view buffs, std::string_view row = "");

  // Returns the story with what each step really showed.
  std::string Play(std::string_view story);
  // Ends all buffs. Then nothing may answer any more, and the hero must have its own attributes again.
  void ExpectNothingLeft();

  // A step, in its parts.
  struct Step {
    std::string_view verb;
    std::vector<Fighter*> who;
    std::optional<float> number;
    std::optional<AttrType> attr;
    int64_t states = 0;
    DamageParams damage = {.damageSourceType = DamageSourceType::Skill, .skillID = 2};
    DamageResultType type = DamageResultType::Common;
    bool isFromBehind = false, isReal = false;

    int Number(int otherwise = 0) const { return number ? static_cast<int>(*number) : otherwise; }
  };
  // What each verb does. A test can add verbs of its own.
  std::map<std::string, std::function<void(const Step&)>, std::less<>> verbs;
  static void Tell(std::string_view what);  // adds this to what the step shows

  Fighter& hero = Hero({}, {{AttrType::MaxHP, 10000}});
  Fighter &a = Enemy(2), &b = Enemy(4), &c = Enemy(6);

 protected:
  // Raises an event on the hero.
  void Raise(auto&& args) { FightEventManager::InvokeEntityEvent(hero, args); }
  // Raises an event of the step's skill on the hero, and returns it with the answers of the buffs.
  template <class Args>
  Args Raise(const Step& step, Args args) {
    args.skillID = step.damage.skillID;
    if constexpr (requires { args.damageSourceType; }) args.damageSourceType = step.damage.damageSourceType;
    if constexpr (requires { args.skillBlessType; }) args.skillBlessType = step.damage.skillBlessType;
    Raise(args);
    return args;
  }

 private:
  struct Watched {
    Fighter& who;
    AttrType attr;
    int last;
  };

  Fighter& Enemy(float z);
  Step Parse(std::string_view text);
  std::vector<Fighter*> Targets(const Step& step) { return step.who.empty() ? std::vector{&a} : step.who; }
  std::vector<Fighter*> Subjects(const Step& step) { return step.who.empty() ? std::vector{&hero} : step.who; }
  void AddActions();
  void AddQuestions();
  void Hit(const Step& step, Fighter& attacker, const std::vector<Fighter*>& targets);
  void Attack(const Step& step, Fighter& target);
  void Set(Fighter& who, AttrType attr, int value);
  void TellChanges();

  int buffs = 0;
  AttrTable own = hero.attrComponent->attrs;  // the hero's attributes without buffs
  std::vector<Watched> watched = {{hero, AttrType::Atk, 1000}};
};

}  // namespace Mordane
