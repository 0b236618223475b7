#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/FightInputManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/MDynamicBuff.h"
#include "mordane/fight/records/Skill.h"
#include "shared/KitFixture.h"

namespace Mordane {
namespace {

// An effect that notes its name and its target in `told`: "x>a". It adds the caster if that is not the hero: "x@a>h".
struct FightEffectConfTell : FightEffectConfOf<-91> {
  std::string name;
};
DESCRIBE(FightEffectConfTell, name)
std::string told;
void Tell(std::string_view what) { told += fmt::format("{}{}", told.empty() ? "" : ",", what); }
char LetterOf(int characterID) { return "-habcf"[characterID]; }
struct FightEffectTell final : FightEffectBase {
  using Conf = FightEffectConfTell;
  explicit FightEffectTell(Conf& conf) : name(conf.name) {}
  const std::string name;
  void OnTrigger(const FightEffectParams& params) override {
    const char caster = LetterOf(params.casterSnapshot.gid);
    Tell(fmt::format("{}{}>{}", name, caster == 'h' ? "" : std::string{'@', caster},
                     LetterOf(params.target ? params.target->CharacterID : 0)));
  }
};

// A correction that only the element of the skill decides on.
struct BuffResultConfMoreOfOneElement : BuffResultConfOf<-92, SkillBlessColumn> {
  CORRECTS(FightEventArgsDamageResultCorrect, extraDamageRatio)
};
DESCRIBE(BuffResultConfMoreOfOneElement, extraDamageRatio)

// The hero h stands at the origin with 10000 HP and 1000 attack. The monsters a, b and c with 10000 HP each stand 2, 4
// and 6 ahead of it. Skill n has type n and group 10n; skill 3 is ranged and elemental, skill 4 is indirect. The hero's
// equipment has n + 1 affixes of type n, and its pieces with skeleton n have a total level of n.
class Arena : public FightStage {
 public:
  // `rows` has a "Kind {columns}" for each buff, with a + between them. A ~ in front of the kind makes the buff
  // dynamic. All buffs fire when the hero enters a fight; plain ones also fire when they are added.
  explicit Arena(std::string_view rows) {
    static const bool isAdded [[maybe_unused]] =
        (AddRows({FightEffects::RowOf<FightEffectTell>(),
                  BuffResults::RowOf<Correction<BuffResultConfMoreOfOneElement>>()}),
         true);
    RegisterTypes(Types<FightEffectConfTell, BuffResultConfMoreOfOneElement>());
    told.clear();
    Lua(R"(
      atk, sure = {A.Atk, 1}, 10000
      for n = 1, 6 do
        skill(n, nil, nil, {skillType = n, groupID = 10 * n, specialType = n, rangeType = n == 3 and 2 or 1,
                            isElementalSkill = n == 3, isIndirectSkill = n == 4, maxEnergy = 1000, castEnergy = 10})
      end
      function NewBattleBagManager_BoneItem_GetEntryCount(type) return type + 1 end
      function NewBattleBagManager_BoneItem_GetTotalLevel(id) return id end
      function tell(name) return {type = "FightEffectConfTell", name = name} end
      x = {tell "x"}
      buff(90, "AttrChange", {attrs = {A.Atk, 7}})
      buff(91, {}, {isDebuff = true})
      -- Buffs that fire when the hero enters a fight; plain ones also when they are added.
      function plainRow(id, kind, columns)
        columns.triggerConfs = {{type = "BuffTriggerConfFightStateEnter"}, {type = "BuffTriggerConfAdd"}}
        buff(id, kind, columns, {replaceType = 4})
      end
      function dynamicRow(id, kind, columns)
        columns.triggerConfs = {{type = "MDynamicBuffTriggerConfFightStateEnter"}}
        dyn(id, kind, columns, {replaceType = 4})
      end)");
    AddTimeline(1, "Empty@30");  // a second
    for (const float z : {2.0f, 4.0f, 6.0f}) fighters.push_back(&Monster({0, 0, z}, {{AttrType::MaxHP, 10000}}));
    AddHeroBlackboard(hero);
    SkillManager::OnLearnSkill(hero, 1);
    for (const auto part : std::views::split(rows, '+')) {
      std::istringstream text(std::string(part.begin(), part.end()));
      std::string kind, columns;
      std::getline(text >> kind, columns);
      const bool isDynamic = kind[0] == '~';
      Lua(fmt::format("{}({}, '{}', {})", isDynamic ? "dynamicRow" : "plainRow", ++buffs, kind.substr(isDynamic),
                      columns));
    }
  }
  void AddBuffs() {  // c is their caster
    for (int id = 1; id <= buffs; ++id) BuffManager::AddBuff(hero, id, RoleSnapshot(*fighters[3]));
  }

  // Plays words like "hit.crit.ab=x>a,x>b": an act, and what it should show. Returns the same words with what each act
  // really showed. An act is a verb, a number, and options after dots: letters of fighters, sN for skill N, and the
  // names that Do looks for.
  std::string Run(const std::string& course) {
    std::istringstream text(course);
    std::string seen;
    for (std::string word; text >> word;) {
      const std::string act = word.substr(0, word.find('='));
      const std::string answer = Do(act);
      seen += fmt::format("{}{}{}", seen.empty() ? "" : " ", act, act == word ? "" : "=" + answer);
    }
    return seen;
  }

  // Removes the buffs. Then the hero must have its own attributes again, and no buff may react to anything.
  void ExpectNothingLeft() {
    for (int id = 1; id <= buffs; ++id) BuffManager::RemoveBuffByID(hero, id, false);
    BuffManager::RemoveBuffByID(hero, 90, false);
    const std::string after = "before=0 after=0 cast=0 hit1.abc= struck1= rush wait2000=";
    EXPECT_EQ(Run(after), after);
    hero.attrComponent->attrs.ForEach([&](AttrType type, int value) {
      if (type != AttrType::HP && type != AttrType::Shield) EXPECT_EQ(value, own[type]) << static_cast<int>(type);
    });
  }

  Fighter& hero = Hero({}, {{AttrType::MaxHP, 10000}});
  std::vector<Fighter*> fighters = {&hero};

 private:
  // One word of a course, in its parts.
  struct Act {
    std::string verb;
    std::optional<int> number;
    std::vector<Fighter*> who;  // those named, or else a
    bool namesNobody = false;
    int skill = 2;
    std::vector<std::string> options;

    int Number() const { return number.value_or(0); }
    bool Has(std::string_view option) const { return std::ranges::count(options, option) > 0; }
    DamageParams GetDamageParams() const {
      return {.damageSourceType = Has("shot")   ? DamageSourceType::Bullet
                                  : Has("buff") ? DamageSourceType::Buff
                                                : DamageSourceType::Skill,
              .skillID = skill,
              .skillBlessType = Has("fire") ? 1 : 0};
    }
    DamageResultType GetResultType() const { return Has("crit") ? DamageResultType::Crit : DamageResultType::Common; }
  };

  Act Parse(const std::string& word) {
    Act act;
    const size_t end = std::min(word.size(), word.find_first_of("-.0123456789"));
    act.verb = word.substr(0, end);
    if (end < word.size() && word[end] != '.') act.number = std::atoi(word.c_str() + end);
    for (const auto part : std::views::split(word, '.') | std::views::drop(1)) {
      const std::string option(part.begin(), part.end());
      if (option.find_first_not_of("habc") == option.npos)
        for (const char letter : option) act.who.push_back(fighters[std::string_view("habc").find(letter)]);
      else if (option[0] == 's' && std::isdigit(option[1]))
        act.skill = option[1] - '0';
      else
        act.options.push_back(option);
    }
    act.namesNobody = act.who.empty();
    if (act.namesNobody) act.who.push_back(fighters[1]);
    return act;
  }

  std::string Do(const std::string& word) {
    told.clear();
    const Act act = Parse(word);
    if (const auto answer = AskBuffs(act)) return *answer;
    if (const auto value = ReadValue(act)) return *value;
    MakeHappen(act);
    return told;
  }

  void Raise(auto&& args) { FightEventManager::InvokeEntityEvent(hero, args); }
  // Raises an event of the skill that the act names, and returns it with the answers of the buffs.
  template <class Args>
  Args RaiseWithSkill(const Act& act, Args args) {
    const DamageParams params = act.GetDamageParams();
    if constexpr (requires { args.damageSourceType; }) args.damageSourceType = params.damageSourceType;
    if constexpr (requires { args.skillBlessType; }) args.skillBlessType = params.skillBlessType;
    args.skillID = act.skill;
    Raise(args);
    return args;
  }
  void Strike(const Act& act, Fighter& attacker, const std::vector<Fighter*>& targets) {
    const DamageParams params = act.GetDamageParams();
    std::vector<DamageResult> results;
    for (Fighter* target : targets)
      if (DamageResult hit; DamageManager::CauseDamage(RoleSnapshot(attacker), *target, act.GetResultType(),
                                                       act.Has("back"), act.Number(), 0, params, hit))
        results.push_back(hit);
    DamageManager::TriggerDamageEvent(RoleSnapshot(attacker), results, params);
  }

  // Verbs that ask the hero's buffs what they change about a hit or a cast.
  std::optional<std::string> AskBuffs(const Act& act) {
    const auto strengthOf = [](const AttrTable& attrs) {
      return std::to_string(attrs[AttrType::Atk] + attrs[AttrType::CriDam]);
    };
    AttrTable added;
    if (act.verb == "before") {
      RaiseWithSkill(act, FightEventArgsDamageExtraAttr{
                              .target = *act.who[0], .isBackstab = act.Has("back"), .casterAttrs = added});
      return strengthOf(added);
    }
    if (act.verb == "guard") {
      RaiseWithSkill(act, FightEventArgsBeDamagedExtraAttr{.targetAttrs = added});
      return strengthOf(added);
    }
    if (act.verb == "cast") {
      RoleSnapshot caster;
      RaiseWithSkill(act, FightEventArgsSkillSnapshotCorrect{.casterSnapshot = caster});
      return strengthOf(caster.GetAttrs());
    }
    if (act.verb == "after") {
      const auto sums = RaiseWithSkill(
          act, FightEventArgsDamageResultCorrect{.damageTarget = *act.who[0], .damageResultType = act.GetResultType()});
      if (sums.extraRealDamageRatio == 0 && sums.extraDamageMultiRatio == 0)
        return std::to_string(sums.extraDamageRatio);
      return fmt::format("{}/{}/{}", sums.extraDamageRatio, sums.extraRealDamageRatio, sums.extraDamageMultiRatio);
    }
    if (act.verb == "bless")
      return std::to_string(RaiseWithSkill(act, FightEventArgsSkillBlessTypeCorrect()).newBlessType);
    if (act.verb == "cross")
      return std::to_string(+RaiseWithSkill(act, FightEventArgsHeroBulletForwardCommonCorrect()).isOpenCross);
    return {};
  }

  // Verbs that read a value. An attribute with a number is set first.
  std::optional<std::string> ReadValue(const Act& act) {
    Fighter& subject = act.namesNobody ? hero : *act.who[0];
    if (act.verb == "bonus") return std::to_string(subject.attrComponent->GetAttr(AttrType::Atk) - 1000);
    if (act.verb == "energy") return std::to_string(hero.skillComponent->skillEnergyInfos[0]->curEnergy);
    if (act.verb == "playing") return std::to_string(std::ranges::count_if(std::views::iota(1, 200), IsPlaying));
    if (act.verb == "buffs") {
      const auto isLive = [](const Ref<BuffData>& buff) { return !buff->isStop; };
      return std::to_string(std::ranges::count_if(subject.buffComponent->buffDatas, isLive) +
                            std::ranges::count_if(subject.buffComponent->dynamicBuffDatas, isLive));
    }
    for (const auto& [name, value] : TypeOf<AttrType>().enumerators) {
      if (name != act.verb) continue;
      const auto attr = static_cast<AttrType>(value);
      if (act.number) Set(subject, attr, *act.number);
      return std::to_string(subject.attrComponent->GetAttr(attr));
    }
    return {};
  }

  // Verbs that make something happen. What the buffs then fire is in `told`.
  void MakeHappen(const Act& act) {
    const std::string& verb = act.verb;
    Fighter& subject = act.namesNobody ? hero : *act.who[0];
    if (verb == "hit")
      Strike(act, hero, act.who);
    else if (verb == "struck")
      Strike(act, *act.who[0], {&hero});
    else if (verb == "start")
      RaiseWithSkill(act, FightEventArgsSkillStart());
    else if (verb == "key")
      RaiseWithSkill(
          act, FightEventArgsSkillEvent{
                   .skillEventID = act.Number(), .castPosition{}, .castForward{}, .targetPosition{}, .targetGID = 3});
    else if (verb == "trigger")
      Raise(FightEventArgsFightStateEnter());
    else if (verb == "fight")
      Raise(FightEventArgsFightStateChange());
    else if (verb == "fighting")
      hero.blackboard->IsTriggerBattle = true;
    else if (verb == "peace")
      Raise(FightEventArgsFightStateLeave());
    else if (verb == "rush")
      Raise(FightEventArgsHeroRushStateEnter());
    else if (verb == "halt")
      Raise(FightEventArgsHeroRushStateLeave{.collideCount = act.Number()});
    else if (verb == "click")
      FightInputManager::OnBubblePrisonClick(hero);
    else if (verb == "bleed")
      AttrManager::CostHP(hero, act.Number(), 0, 0, false);
    else if (verb == "spend")
      AttrManager::CostShield(hero, act.Number(), 0, false);
    else if (verb == "at")
      subject.SetPosition({0, 0, static_cast<float>(act.Number()) / 10});
    else if (verb == "debuff")
      BuffManager::AddBuff(subject, 91);
    else if (verb == "remove")
      BuffManager::RemoveBuffByID(hero, 1, false);
    else if (verb == "curtain")
      for (const int id : std::views::iota(1, 200)) TimelineManager::StopTimeline(id, true);
    else if (verb == "burn" || verb == "douse")
      for (Fighter* one : act.who) AttrManager::EnableSpecialState(*one, 2, verb == "burn", hero.CharacterID);
    else if (verb == "stack") {
      BuffParams more;
      more.extraStackCount = act.Number() - 1;
      BuffManager::AddBuff(hero, 1, 1, RoleSnapshot(hero), more);
    } else if (verb == "wait") {
      for (int ms = 0; ms < act.Number(); ms += 50) {
        Time::delta = 0.05f;
        TimelineManager::Update();
        Tick(50);
      }
    } else {
      ADD_FAILURE() << "no such verb: " << verb;
    }
  }
  void Set(Fighter& who, AttrType type, int value) {
    if (type == AttrType::HP) return AttrManager::SetHP(who, value, 0);
    if (type == AttrType::Shield) return AttrManager::SetShield(who, value);
    if (&who == &hero) own.Set(type, value);
    AttrManager::SetAttr(who, type, value);
  }
  static bool IsPlaying(int timelineID) {
    const auto* timeline = TimelineManager::GetTimeline(timelineID);
    return timeline && timeline->state != Timeline::TimelineState::Destroyed;
  }

  int buffs = 0;
  AttrTable own = hero.attrComponent->attrs;  // the hero's attributes without buffs
};

struct Case {
  std::string rows, course;
};
void Play(std::initializer_list<Case> cases) {
  for (const auto& [rows, course] : cases) {
    SCOPED_TRACE(rows);
    Arena arena(rows);
    arena.AddBuffs();
    EXPECT_EQ(arena.Run(course), course);
    arena.ExpectNothingLeft();
  }
}

TEST(PassiveTest, AttributesOfOneHit) {
  Play({
      {"HeroDamageExtraAttr {attrs = atk, useCount = 3}",
       "before=1 before.buff=0 before.s9=0 before=1 trigger before=1 before.shot=1 buffs=1 before=1 buffs=0"},
      {"HeroDamageExtraAttr {attrs = atk, skillType = 3, skillBlessType = 1, isBackstabDamage = true}",
       "before.s3.fire.back=1 before.fire.back=0 before.s3.back=0 before.s3.fire=0"},
      {"HeroDamageExtraAttr {attrs = atk, targetHPRatioGTE = 2000, targetHPRatioLTE = 5000, "
       "targetSpecialStateCountGTE = 1}",
       "HP5000.a before=0 burn before=1 HP5001.a before=0 HP2000.a before=1 HP1999.a before=0"},
      {"HeroBeDamagedExtraAttr {extraAttrs = atk, isBulletDamage = true}", "guard=0 guard.shot=1 before.shot=0"},
      {"HeroBeDamagedExtraAttr {extraAttrs = atk, isMovingState = true}", "guard=0"},
      {"HeroDamageExtraAttrByTargetHPRatioLost {extraAttrs = atk, probability = sure, targetHPRatioPerLost = 1000, "
       "stackMaxCount = 6, useCount = 3}",
       "before=0 HP5000.a before=5 HP1.a before=6 buffs=0"},
      {"HeroDamageExtraAttrByTargetHPRatioLost {extraAttrs = atk, probability = sure}", "before=1"},
      {"HeroDamageExtraAttrProb {extraAttrs = atk, probability = sure}", "before=0"},
      {"HeroDamageExtraAttrProb {attrs = atk, extraAttrs = {A.Atk, 10}, probability1 = sure, probability2 = sure, "
       "extraCrit1 = 100, extraCrit2 = 200}",
       "before=1"},
      {"HeroDamageExtraAttrProb {attrs = atk, extraAttrs = {A.Atk, 10}, probability = sure, probability1 = sure, "
       "probability2 = sure, extraCrit1 = 100, extraCrit2 = 200}",
       "before=111"},
      {"HeroDamageExtraAttrProb {attrs = atk, probability1 = -1, probability2 = sure, extraCrit1 = 100, "
       "extraCrit2 = 200}",
       "before=201"},
      {"HeroDamageExtraAttrBullet {extraAttrs = atk, probability = sure}", "before=0 before.shot=1"},
      {"HeroDamageExtraAttrCommon {extraAttrs = atk} + ~HeroDamageExtraAttrCommon {extraAttrs = atk}", "before=0"},
      {"~HeroDamageExtraAttrCommon {extraAttrs = atk, probability = sure, skillGroupIDs = {20}, useCount = 2, "
       "isTargetShieldExists = true}",
       "before=0 MaxShield9.a Shield9.a before.s3=0 before=1 trigger before=1 buffs=0"},
      {"HeroDamageExtraAttrByDistance {extraAttrs = atk, probability = sure, distanceGTE = 2, distanceLTE = 5}",
       "at19.a before=0 at20.a before=1 at50.a before=1 at51.a before=0"},
      {"~HeroDamageExtraAttrByDistance {extraAttrs = atk, probability = sure, distanceGTE = 3, skillRangeType = 2}",
       "before.s3=0 before.s3.c=1 before.c=0"},
      {"~HeroDamageExtraAttrByEquipmentSkeletonTotalLevel {extraAttrsPerLevel = atk, skeletonIDs = {5, 9}, "
       "maxLevel = 10}",
       "before=10"},
  });
}

TEST(PassiveTest, RatiosOfOneHit) {
  Play({
      {"MoreOfOneElement {extraDamageRatio = 1, skillBlessType = 1}", "after=0 after.fire=1"},
      {"HeroDamageResultCorrect {probability = sure, damageRatio = 1, hpLoseDamageRatio = 10000, realDamageRatio = 7, "
       "targetHPLostDamageRatio = 1000}",
       "after=1/7/0 HP5000 after=7501/7/0 HP2500.a after=8251/7/0"},
      {"HeroDamageResultCorrect {probability = sure, damageRatio = 1, isCrit = true, isTargetStiff = true}",
       "after.crit=0 Stiff1.a after=0 after.crit=1"},
      {"HeroDamageResultCorrectByDistance {probability = sure, damageRatio = 1, distanceGTE = 4, skillTypes = {2}}",
       "after=0 after.b=1 after.b.s4=0 CommonAttackComboProtect1 after.b.s4=1"},
      {"HeroDamageResultCorrectPerDistance {damageRatio = 10, perDistance = 2}", "at19.a after=0 at59.a after=20"},
      {"HeroDamageResultCorrectPerDistance {damageRatio = 10}", "after=0"},
      {"HeroDamageResultCorrectCommon {extraDamageRatio = 1}", "after=0"},
      {"HeroDamageResultCorrectCommon {probability = sure, extraDamageMultiRatio = 3, isCrit = 1, useCount = 1, "
       "skillTypes = {2}}",
       "after=0 CommonAttackComboProtect1 after.crit.s4=0 after.crit=0/0/3 buffs=0"},
      {"~HeroDamageResultCorrectCommon {extraDamageRatio = 1, targetHPRatioGTE = 2000, targetHPRatioLTE = 5000}",
       "HP5001.a after=0 HP2000.a after=1 after.buff=0 HP1999.a after=0"},
      {"~HeroDamageResultCorrectBullet {probability = sure, extraDamageRatio = 1, extraRealDamageRatio = 2}",
       "after=0 after.shot=1/2/0"},
  });
}

TEST(PassiveTest, OneDrawPicksTheRatio) {
  struct Bands {
    const char *row, *setUp;
    std::map<int, int> ratioBelow;
  };
  for (const auto& [row, setUp, ratioBelow] : std::initializer_list<Bands>{
           {"HeroDamageResultCorrectProbGroup {extraDamageRatioProbGroups = {3000, 5, 2000, 10, 4000}}",
            "",
            {{3000, 5}, {5000, 10}, {10000, 0}}},
           {"~HeroDamageResultCorrectProbGroup {extraDamageRatioProbGroups = {2000, 5, 3000, 10}}",
            "",
            {{5000, 0}, {7000, 5}, {10000, 10}}},
           {"HeroDamageResultCorrectByLeftHPRatio {hpRatioLTE = 3000, initProbability = 2000}",
            "HP2500",
            {{1000, 20000}, {3000, 10000}, {10000, 0}}},
           {"HeroDamageResultCorrectByLeftHPRatio {hpRatioLTE = 3000, initProbability = 4000, hpRatioPerLost = 1000, "
            "probabilityPerAdd = 1000}",
            "HP500",
            {{1000, 20000}, {3000, 10000}, {10000, 0}}},
           {"HeroDamageResultCorrectByLeftHPRatio {hpRatioLTE = 3000, initProbability = 9000}", "HP4000", {{10000, 0}}},
       }) {
    Arena arena(row);
    arena.AddBuffs();
    arena.Run(setUp);
    Random& dice = arena.battle().fightBattleComponent.randomGenerator;
    for (int i = 0; i < 100; ++i) {
      const Random before = dice;
      const int draw = FightBattleManager::RandPourDixMille();
      dice = before;
      ASSERT_EQ(arena.Run("after="), fmt::format("after={}", ratioBelow.upper_bound(draw)->second)) << row << draw;
    }
  }
}

TEST(PassiveTest, AddOnsGoThroughTheWholeHit) {
  Arena arena(
      "HeroDamageExtraAttrCommon {extraAttrs = {6, 5000}, probability = sure, useCount = 2} + "
      "HeroDamageResultCorrectCommon {extraDamageRatio = 2000, extraRealDamageRatio = 1000, "
      "extraDamageMultiRatio = 5000, probability = sure}");
  arena.AddBuffs();
  arena.Run("MaxShield1000.a Shield1000.a");
  DamageConf damage;
  damage.damageType = static_cast<int>(DamageType::Physical);
  damage.ratio = 10000;
  using enum DamageSourceType;
  for (const auto& [source, left] : {std::pair{Skill, "HP.a=8150 Shield.a=0 buffs=2"},
                                     {Skill, "HP.a=5300 buffs=1"},
                                     {Skill, "HP.a=3400"},
                                     {Buff, "HP.a=2400"}}) {
    DamageResult result;
    DamageManager::TakeSingleDamage(RoleSnapshot(arena.hero), *arena.fighters[1], damage, nullptr,
                                    {.damageSourceType = source, .skillID = 2}, result);
    EXPECT_EQ(arena.Run(left), left);
  }
}

TEST(PassiveTest, HeldAttributes) {
  Play({
      {"HeroAttrChangeByContinousHit {extraAttrs = atk, stackMaxCount = 3, stackInterval = 1000}",
       "hit1 wait200 hit1.ab trigger bonus=2 hit1 hit1 bonus=3 wait950 hit0 bonus=3 wait50 bonus=0 hit1 bonus=1"},
      {"HeroAttrChangeByContinousHit {extraAttrs = atk, stackInterval = 1000}", "hit1 bonus=0"},
      {"HeroAttrChangeByContinousHit {extraAttrs = atk, stackMaxCount = 3, targetSpecialState = 2}",
       "burn.b hit1 bonus=0 hit1.ab bonus=1"},
      {"HeroAttrChangeByFinalMaxHP {attrs = atk, finalMaxHP = 1000, maxCount = 5}",
       "bonus=5 MaxHP3500 bonus=3 trigger bonus=3 MaxHP1999 bonus=1"},
      {"HeroAttrChangeByFinalMaxHP {attrs = atk, finalMaxHP = -1000}", "bonus=0"},
      {"~HeroAttrChangeByFinalMaxHP {attrsPerStack = atk, stackPerMaxHP = -1000}", "bonus=-10"},
      {"HeroAttrChangeByHPRatio {extraAttrs = atk, hpRatioLTE = 5000}", "bonus=0 HP5000 bonus=1 HP5001 bonus=0 HP1"},
      {"HeroAttrChangeByShield {extraAttrs = atk, isShieldNotExists = true}", "bonus=1 MaxShield9 Shield1 bonus=0"},
      {"HeroAttrChangeByRushState {extraAttrs = atk}", "halt bonus=0 rush rush bonus=1 halt bonus=0 rush"},
      {"HeroAttrChangeBySpecialStateTargetCount {extraAttrs = atk, targetSpecialState = 2, targetCountGTE = 2}",
       "burn.a bonus=0 burn.b bonus=2 burn.c bonus=3 douse.a bonus=2 douse.b bonus=0"},
      {"~HeroAttrChangeBySpecialStateTargetCount {extraAttrs = atk, targetSpecialState = 2, attrStackMaxCount = 2}",
       "burn.abc bonus=2"},
      {"~HeroAttrChangeByShieldCost {extraAttrsPerStack = atk, stackPerShieldCost = 100, isResetWhenFightLeave = true}",
       "MaxShield900 Shield900 struck60 spend99 bonus=0 struck60 bonus=1 struck90 bonus=2 fight bonus=0 struck90 "
       "bonus=0"},
      {"~HeroAttrChangeBySkillHitComboChange {extraAttrsPerStack = atk, stackPerComboCount = 5}",
       "HeroSkillHitComboCount12 bonus=2 fight bonus=2 HeroSkillHitComboCount3 bonus=0"},
  });
}

TEST(PassiveTest, EffectsAfterAStrike) {
  Play({
      {"HeroDamageSkill {probability = sure, realDamageTargetCountGTE = 2, realDamageTargetEffectConfs = x, "
       "deadTargetEffectConfs = {tell 'dead'}, realCritTargetEffectConfs = {tell 'crit'}}",
       "hit1= hit1.ab.buff= hit1.ab.crit=x>a,x>b,crit>a,crit>b HP1.b hit1.abc=x>a,x>b,x>c,dead>b"},
      {"HeroDamageSkill {extraProbabilityByCritAttr = 50000, realDamageTargetEffectConfs = x, skillSpecialType = 2}",
       "hit1= Cri2000 hit1=x>a hit1.s3="},
      {"~HeroDamageSkill {damageTargetEffectConf = x[1], triggerInterval = 1000, targetSpecialState = 2}",
       "burn.bc hit1= wait950 hit1.abc= wait50 hit1.abc=x>b,x>c"},
      {"HeroSkillHitEveryEntity {effectConfs = x, probability = sure, isCrit = true, isBackstabDamage = true}",
       "hit1.crit= hit1.back= hit0.crit.back= hit1.ab.crit.back=x>a,x>b"},
      {"HeroDamageBullet {effectConfs = x, probability = sure}", "hit1= hit1.ab.shot=x>a,x>b"},
      {"HeroSkillFirstHitEntity {effectConfs = x, triggerInterval = 3000, useCount = 2}",
       "hit1.ba=x>b wait2950 hit1= trigger hit1=x>a wait3000 buffs=1 hit1=x>a buffs=0"},
      {"HeroSkillFirstHitEntity {effectConfs = x, isHPFull = true, targetSpecialState = 2}",
       "burn.b hit1.abc=x>b HP9999 hit1.b="},
      {"HeroSkillFirstHitEntityProbability {effectConfs = x, probability = sure, shieldRatioGTE = 5000, "
       "isExcludeIndirectSkill = true}",
       "hit1= MaxShield100 Shield49 hit1= Shield50 hit1.ab=x>a hit1.s4="},
      {"~HeroSkillFirstHitEntity {effectConf = x[1]}", "hit1="},
      {"~HeroSkillFirstHitEntity {effectConf = x[1], probability = sure}", "hit1.ab=x>a"},
      {"HeroSkillFirstHitEntityProbabilityIncr {effectConfs = x, probability = -10000, incrProbability = 10000}",
       "hit1= hit0= hit1= hit1=x>a hit1= hit1= trigger hit1="},
      {"HeroBeDamagedSkill {casterEffectConfs = x, leaderEffectConfs = {tell 'y'}, probability = sure, isCrit = true, "
       "triggerInterval = 3000}",
       "struck1= struck1.b.crit=x>b,y>b wait2950 struck1.crit= wait50 struck1.crit=x>a,y>a"},
      {"~HeroBeDamagedSkill {casterEffectConf = x[1]}", "struck0= struck1.buff= struck1=x>a struck1=x>a"},
  });
}

TEST(PassiveTest, HealsAndDamageAfterAStrike) {
  Play({
      {"HeroBloodSuckBySkillHit {hpValue = 100, hpRatio = 100, useCount = 2, bloodSuckExpID = 1}",
       "hit1 playing=0 HP9900 hit0 HP=9900 hit1 HP=10000 playing=1 HP1000 hit1.ab HP=1200 buffs=0"},
      {"~HeroBloodSuckBySkillHit {hpValue = 100, bloodSuckInterval = 500}",
       "hit1 HP1000 HPExtraRatio5000 HPExtraValue50 HeroBloodSuckBySkillHitExtraRatio1000 "
       "HeroBloodSuckBySkillCritExtraRatio4000 hit1 HP=1220 wait450 hit1 HP=1220 wait50 hit1.crit HP=1520"},
      {"HeroEnemyDamageShare {targetSpecialState = 2}",
       "HP1000.a HP100.b HP1000.c burn.ab hit50.c HP.a=1000 hit120.ac HP.a=760 HP.b=0 HP.c=830 HP=10000"},
      {"~HeroRangeDamageAssessedByCritAffix {damageValueByAffix = 2, damageRangeConf = {targetType = 4, "
       "param = {type = 'FightTargetRangeParamCircle', radius = 2, isAnchorTarget = true}}}",
       "hit1.c HP.b=10000 hit1.c.crit HP.a=10000 HP.b=7000 HP.c=6998"},
      {"~HeroSkillPursueAndAttack {damageValueByAtk = 5000, damageValueByAffix = 500000} + "
       "~HeroSkillPursueAndAttackDamageCorrect {extraDamageRatio = 3000, extraDamageRatioByTargetDebuffs = 1000}",
       "hit0 hit1.buff HP.a=9999 hit1.ab HP.a=9218 HP.b=9999 debuff.b debuff.b HP10000.b hit1.b HP.b=9099"},
      {"~HeroSkillPursueAndAttack {damageValueByAtk = 1000} + "
       "~HeroSkillPursueAndAttackDamageCorrectManyTimes {extraDamageRatio = 10000, useMaxCount = 2}",
       "hit1 HP.a=9899 trigger trigger hit1 hit1 HP.a=9497 hit1 HP.a=9396"},
      {"~HeroSkillPursueAndAttack {isElementalSkill = true} + "
       "~HeroSkillPursueAndAttackHit {effectConfs = x, triggerInterval = 1000}",
       "hit1= hit10000.s3.b= hit1.s3=x>a HP.a=9997 wait950 hit1.s3= wait50 hit1.s3=x>a"},
      {"~HeroHPAddByKillEntityInFight {hpValuePerStack = 50}",
       "HP1000 hit10000.a fighting hit10000.bc peace HP=1100 peace HP=1100"},
      {"~HeroSkillHitComboCountInborn {}",
       "hit1 start hit1.ab start.s4 hit1.s4 hit0 start.s5 hit1.s5 HeroSkillHitComboCount=2 start.s3 hit1 hit1.s3 "
       "HeroSkillHitComboCount=1 fight hit1.s3 HeroSkillHitComboCount=0 start hit1"},
  });
}

TEST(PassiveTest, SharedDamageIsToldInOneEvent) {
  Arena arena("HeroEnemyDamageShare {targetSpecialState = 2}");
  arena.AddBuffs();
  FightEventManager::RegisterEntityEvent(arena.hero, [](FightEventArgsDamage& args) {
    if (args.damageSourceType != DamageSourceType::Buff) return;
    Tell("event");
    for (const DamageResult& hit : args.damageResults)
      Tell(fmt::format("{}{}{}", LetterOf(hit.target->CharacterID), hit.hpValue, hit.isDead ? "dead" : ""));
  });
  const std::string course = "HP100.b burn.ab hit120=event,a120,b120dead hit9.c=";
  EXPECT_EQ(arena.Run(course), course);
}

TEST(PassiveTest, AttributesOfOneCast) {
  Play({
      {"HeroSkillCasterSnapshotCorrect {extraAttrs = atk, probability = sure, count = 2, skillSpecialType = 2}",
       "cast.s3=0 cast=1 trigger cast=1 buffs=0"},
      {"~HeroSkillCasterSnapshotCorrect {extraAttrs = atk, maxCount = 1}", "cast=1 buffs=0"},
      {"HeroSkillSnapshotCorrectBySkillGroups {extraAttrs = atk, probability = sure, skillGroupIDs = {30}} + "
       "~HeroSkillSnapshotCorrectBySkillGroups {extraAttrs = atk}",
       "cast=0 cast.s3=1"},
      {"HeroSkillSnapshotCorrectStack {extraAttrs = atk, probability = sure, stackMaxCount = 4}",
       "cast=1 stack2 cast=3 stack2 cast=4"},
      {"HeroSkillSnapshotCorrectByShield {extraAttrs = atk, shieldValue = 300, stackMaxCount = 4}",
       "MaxShield9000 Shield299 cast=0 Shield950 cast=3 Shield9000 cast=4"},
      {"HeroSkillSnapshotCorrectByEnemyCount {extraAttrs = atk, probability = sure, targetSpecialState = 2, "
       "targetCountGTE = 3}",
       "burn.ab cast=1 burn.c cast=0"},
      {"HeroSkillSnapshotCorrectByNeighborEnemy {extraAttrs = atk, searchDistance = 2, isNoEnemy = true}",
       "cast=1 at19.a cast=0 hit10000 cast=1"},
      {"HeroSkillSnapshotCorrectByNeighborEnemy {extraAttrs = atk, searchDistance = 5, enemyCountGTE = 2, "
       "enemyCountLTE = 2, enemyMaxCount = 1, extraAttrsByEnemyCount = {A.Atk, 10}}",
       "cast=11 at10.c cast=0 at90.a at90.b cast=0"},
      {"HeroSkillSnapshotCorrectByContinousCastSameSkillType {extraAttrs = atk, skillType = 2, triggerPerCount = 2}",
       "cast=0 cast=0 cast.s5=0 cast=1 cast=0 cast=0 cast.s4=0 cast=0 CommonAttackComboProtect1 cast.s4=0 cast.s4=1"},
      {"HeroSkillSnapshotCorrectByContinousHitSameSkillType {extraAttrs = atk, skillType = 2, maxCount = 2}",
       "hit0 cast=1 hit1.s5 hit1 hit1 fight cast=2 cast=2 cast.s3=0 hit1.s3 cast=0"},
      {"~HeroSkillSnapshotCorrectByContinousHitSameSkillType {extraAttrsPerStack = atk, skillType = 2, "
       "stackPerHitCount = 2, isResetWhenFightLeave = true}",
       "hit1 cast=0 hit1 hit1 cast=1 fight cast=0 hit1 cast=1"},
      {"~HeroSkillSnapshotCorrectByAffix {extraAttrsByAffix = atk, affixType = 2}", "cast=3"},
      {"~HeroSkillSnapshotCorrectByEquipmentSkeletonTotalLevel {extraAttrsPerLevel = atk, skeletonIDs = {4, 9}}",
       "cast=13"},
      {"~HeroSkillSnapshotCorrectByRushResult {extraAttrsPerStack = atk, useMaxCount = 2, stackMaxCount = 3, "
       "skillTypes = {2}}",
       "cast=0 halt5 cast.s3=0 cast=3 cast=3 cast=0"},
      {"~SkillSnapshotCorrectManyTimes {extraAttrs = atk, useMaxCount = 1}", "cast=0 trigger trigger cast=1 cast=0"},
      {"~SkillSnapshotCorrectByLostHPRatio {extraAttrsPerStack = atk, stackPerLostHPRatio = 1000}",
       "cast=0 HP3000 cast=7"},
      {"~SkillSnapshotCorrectByCostShieldAndHPInFight {extraAttrsPerStack = {A.Atk, 10}, costShieldRatio = 3000, "
       "costHPRatio = 1000, hpRatioLowerLimit = 2000}",
       "MaxHP1000 MaxShield1000 Shield500 cast=0 Shield=200 HP=1000 cast=10 HP=900 cast=20 cast=30 cast=40 cast=50 "
       "cast=60 cast=70 cast=80 HP=200 cast=90 cast=90 HP=200 fight cast=0"},
      {"~SkillSnapshotCorrectByCostShieldAndHPInFight {extraAttrsPerStack = atk, costHPRatio = 1000, "
       "stackMaxCount = 1}",
       "cast=0 cast=1 cast=1 HP=9000"},
  });
}

TEST(PassiveTest, SkillsAndTheirEnergy) {
  Play({
      {"HeroSkillEnergy {damageEnergyValue = 1, beDamagedEnergyValue = 10}",
       "trigger hit1.ab hit0 hit1.s5 hit1.buff energy=1 struck1.s5 struck0 struck1.buff energy=11"},
      {"HeroSkillEnergy {damageEnergyValue = 1} + HeroSkillEnergy {damageEnergyValue = 2}", "hit1 energy=6"},
      {"HeroSkillEnergyAdd {addEnergyValue = 1} + ~HeroSkillEnergyAdd {addEnergyValue = 10}",
       "energy=1 trigger energy=12"},
      {"HeroSkillEvent {effectConfs = x, skillEventID = 7} + ~HeroSkillEvent {effectConfs = {tell 'y'}}",
       "key7=x>b,y>b key8=y>b key7.s9="},
      {"HeroSkillBlessTypeCorrect {newBlessType = 1} + ~HeroSkillBlessTypeCorrect {newBlessType = 4, skillTypes = {3}}",
       "bless=1 bless.s3=4 bless.s9=0"},
      {"HeroBulletForwardCommonCorrect {isOpenCross = true, skillGroupID = 30}", "cross=0 cross.s3=1"},
  });
}

TEST(PassiveTest, Shields) {
  const std::string inborn =
      "HeroShieldInborn {maxShieldValue = 100, shieldRestoreDelayTime = 500, shieldRestoreInterval = 1000, "
      "shieldRestoreValue = 10, shieldDestroyExpID = 1}";
  Play({
      {inborn,
       "trigger FinalMaxShield=100 wait450 ShieldStateRestoring=0 wait50 ShieldStateRestoring=1 wait950 Shield=0 "
       "wait50 Shield=10 struck0 ShieldStateRestoring=1 struck1 ShieldStateRestoring=0 wait1450 Shield=9 wait50 "
       "Shield=19 ShieldRestoreExtraSpeedRatio-5000 wait1000 Shield=39"},
      {inborn,
       "wait500 ShieldRestoreDisabled1 ShieldStateRestoring=0 struck1 wait3000 Shield=0 ShieldRestoreDisabled0 "
       "wait1500 Shield=10"},
      {"~" + inborn, "Shield=100 struck100 playing=1 Shield1 struck1 playing=1 remove playing=0"},
      {"HeroShieldChangeByCostHP {changeRatio = 1000}", "HP=1 Shield=1000 trigger MaxShield=2000 HP100"},
      {"HeroShieldTopLimitChangeStack {shieldMaxValue = 100, stackMaxCount = 5}",
       "Shield=100 trigger stack1 MaxShield=300 stack4 MaxShield=500 Shield=500 trigger MaxShield=500"},
      {"HeroShieldTopLimitChangeStack {shieldMaxValue = 100}", "MaxShield=0"},
      {"HeroShieldTopLimitChangeStack {shieldMaxValue = 100, stackMaxCount = 5} + "
       "AttrChange {attrs = {A.MaxShield, 900}}",
       "Shield500 remove Shield=360"},
  });
}

TEST(PassiveTest, UndyingRage) {
  Play({
      {"HeroUndyingRage {totalTime = 3000, finishBuffIDs = {91, 90}}",
       "HP100 struck500 HP=1 wait1000 struck500 HP=1 wait1950 NoDebuff=1 bonus=0 wait50 NoDebuff=0 buffs=1 bonus=7 "
       "struck1 HP=0"},
      {"HeroUndyingRage {totalTime = 3000}", "struck10000 wait1000 bleed1 HP=0"},
      {"~HeroUndyingRageByDefyDeathAffix {totalTime = 500, triggerInterval = 2000, extraAttrsByAffix = atk, expID = 1}",
       "struck10000 HP=1 bonus=4 playing=1 wait450 struck1 HP=1 wait50 bonus=0 playing=0 wait1500 struck1 HP=1 "
       "wait1950 struck1 HP=0"},
      {"~HeroUndyingRageByDefyDeathAffix {totalTime = 500, extraAttrsByAffix = atk}", "struck10000 bleed1 HP=0"},
  });
}

TEST(PassiveTest, BubblePrison) {
  const std::string bubble = "HeroBubblePrison {totalTime = 3000, clickCount = 3, boomEffectConfs = x}";
  Play({
      {bubble, "trigger NoMove=1 struck9 HP=10000 click click buffs=1 click= buffs=0 NoMove=0 wait3000="},
      {bubble, "click click wait2950= wait50=x@c>h buffs=0"},
      {"HeroBubblePrison {totalTime = 100, clickCount = 2, clickExpID = 1, clickFinishExpID = 1, boomExpID = 1}",
       "click playing=1 click playing=3 wait100 playing=3"},
      {"HeroBubblePrison {totalTime = 100, clickFinishExpID = 1, boomExpID = 1}", "wait50 playing=0 wait50 playing=1"},
  });
}

TEST(PassiveTest, PoisonTrails) {
  const std::string poison =
      "castInterval = 200, poisonRadius = 1, triggerInterval = 500, targetType = 4, effectConfs = x, ";
  Play({
      {"HeroRushPoisonTrail {" + poison + "poisonExpID = 1}",
       "at5 rush rush wait50 playing=1 wait200 playing=2 halt at90 wait250= wait50=x>a at5.b wait500=x>a,x>b "
       "wait2000= playing=0 rush wait50 remove playing=0"},
      {"HeroRushPoisonTrail {" + poison + "poisonExpID = 0}", "at20 rush wait2000="},
      {"~PoisonTrail {" + poison + "poisonExpID = 1, castDelayTime = 100, casterEffectConfs = {tell 'y'}}",
       "at30 wait450= wait50=x>a,x>b,y@c>a,y@c>b trigger wait900 buffs=1 wait250 buffs=0"},
      {"~PoisonTrail {" + poison + "poisonExpID = 1, castDelayTime = 100}", "trigger buffs=0"},
      {"~PoisonTrail {" + poison + "poisonExpID = 1}", "at20 wait100 trigger curtain wait500= buffs=0"},
  });
}

TEST(PassiveTest, TheHerosScriptIsTold) {
  struct Calls {
    const char *row, *change, *course, *heard;
  };
  for (const auto& [row, change, course, heard] : std::initializer_list<Calls>{
           {"HeroBubblePrison {totalTime = 100}", "", "wait200", "enterBubblePrisonState exitBubblePrisonState "},
           {"HeroBubblePrison {totalTime = 100}", "", "remove", "enterBubblePrisonState exitBubblePrisonState "},
           {"HeroBubblePrison {totalTime = 100}", "rows.table_buff[1].isDebuff = true", "NoMove=0", ""},
           {"HeroUndyingRage {totalTime = 100}", "", "bleed10000", "heroUndyingRageTriggerInternal "},
           {"HeroSkillGroupModify {isSetLastCommonAttack = true}", "", "trigger", ""},
           {"HeroSkillGroupModify {probability = sure, isSetLastCommonAttack = true, resetCDSkillTypes = {3, 5}}", "",
            "", "setNextAttackIsLastSkillInternal clearSkillComboCDInternal3 clearSkillComboCDInternal5 "},
       }) {
    Arena arena(row);
    arena.Lua(change);
    arena.Lua(R"(
      heard = ""
      Mordane.Battle.Instance:GetCharacter(1):AddLuaComponent(6, setmetatable({}, {__index = function(_, name)
        return function(_, value) heard = heard .. name .. (value or "") .. " " end
      end}))
      heard = "")");
    arena.AddBuffs();
    EXPECT_EQ(arena.Run(course), course);
    arena.Lua(fmt::format("assert(heard == '{}', heard)", heard));
  }
}

TEST(PassiveTest, AnAuraReachesTheFollowersOfItsKinds) {
  Arena arena("HeroAura {soldierUnitTypes = 16, buffIDs = {90}}");
  auto& band = static_cast<HeroBlackboard&>(*arena.hero.blackboard);
  const auto join = [&](FightUnitType type) -> Fighter& {
    Fighter& follower = arena.AddFighter(FightCampType::Green, type);
    arena.AddQuilbitBlackboard(follower);
    band.AddQuilbit(follower);
    return follower;
  };
  const auto bonus = [](const Fighter& who) { return who.attrComponent->GetAttr(AttrType::Atk) - 1000; };
  Fighter &early = join(FightUnitType::SoldierIce), &other = join(FightUnitType::SoldierBomb);
  arena.AddBuffs();
  Fighter &late = join(FightUnitType::SoldierIce), &lateOther = join(FightUnitType::SoldierBomb);
  EXPECT_EQ((std::vector{bonus(early), bonus(other), bonus(late), bonus(lateOther)}), (std::vector{7, 0, 7, 0}));
  band.RemoveQuilbit(late);
  arena.Run("remove");
  EXPECT_EQ(bonus(early), 0);
  EXPECT_EQ(bonus(late), 7) << "who has left keeps it";
  EXPECT_EQ(bonus(join(FightUnitType::SoldierIce)), 0);
}

TEST(PassiveTest, AFollowerEndsTheBonusForBeingAloneAndStrikesBackWithItsLeader) {
  Arena arena(
      "HeroBeDamagedSkill {casterEffectConfs = x, leaderEffectConfs = {tell 'y'}, probability = sure} + "
      "HeroDamageExtraAttr {attrs = atk, soldierNotFollowUnitTypes = 16}");
  BuffManager::AddBuff(arena.hero, 2);
  EXPECT_EQ(arena.Run("before=1"), "before=1");
  Fighter& follower = arena.AddFighter(FightCampType::Green, FightUnitType::SoldierIce);
  arena.AddQuilbitBlackboard(follower);
  static_cast<HeroBlackboard&>(*arena.hero.blackboard).AddQuilbit(follower);
  EXPECT_EQ(arena.Run("before=0"), "before=0");

  BuffManager::AddBuff(follower, 1);
  DamageManager::OnSingleDamage(RoleSnapshot(*arena.fighters[1]), follower, DamageResultType::Common, false, 1, 0,
                                {.damageSourceType = DamageSourceType::Skill, .skillID = 2}, false);
  EXPECT_EQ(told, "x@f>a,y>a");
}

TEST(PassiveTest, ARetiredKindCanBeFilledButLeavesItsBuffWithoutResults) {
  Arena arena("AttrChange {attrs = atk}");
  arena.Lua(R"(
    assert(Mordane.BuffResultConfBlessKnockbackOtherFinished.New().resultType == 53005)
    local thunder = Mordane.BuffResultConfBlessLightningThunderCorrect.New()
    thunder.extraComboCount = 2
    table.insert(rows.table_buff[1].resultConfs, thunder))");
  arena.AddBuffs();
  EXPECT_EQ(arena.Run("buffs= bonus="), "buffs=1 bonus=0");
}

}  // namespace
}  // namespace Mordane
