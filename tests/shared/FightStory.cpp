#include "shared/FightStory.h"

#include <gtest/gtest.h>

#include <ranges>
#include <sstream>

#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffData.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/FightEffect.h"
#include "mordane/presentation/Timeline.h"
#include "mordane/presentation/TimelineManager.h"

namespace Mordane {

// An effect that tells its name and its target: "x>a". It names its caster if that is not the hero: "c's x>hero".
struct FightEffectConfTell : FightEffectConfOf<-91> {
  std::string name;
};
DESCRIBE(FightEffectConfTell, name)

namespace {

std::string shown;  // by the step that is played

constexpr std::string_view Names[] = {"nobody", "hero", "a", "b", "c", "follower"};  // by CharacterID

struct FightEffectTell final : FightEffectBase {
  using Conf = FightEffectConfTell;
  explicit FightEffectTell(Conf& conf) : name(conf.name) {}
  const std::string name;
  void OnTrigger(const FightEffectParams& params) override {
    const std::string_view caster = Names[params.casterSnapshot.gid];
    FightStory::Tell(fmt::format("{}{}>{}", caster == "hero" ? "" : fmt::format("{}'s ", caster), name,
                                 Names[params.target ? params.target->CharacterID : 0]));
  }
};

template <class E>
std::optional<E> Find(std::string_view name) {
  for (const auto& [each, value] : TypeOf<E>().enumerators)
    if (each == name) return static_cast<E>(value);
  return {};
}
std::string NameOf(AttrType attr) {
  for (const auto& [name, value] : TypeOf<AttrType>().enumerators)
    if (static_cast<AttrType>(value) == attr) return name;
  return {};
}

}  // namespace

FightStory::FightStory(std::string_view rows, std::string_view row) {
  static const bool isAdded [[maybe_unused]] = (AddRows({FightEffects::RowOf<FightEffectTell>()}), true);
  RegisterTypes(Types<FightEffectConfTell>());
  Lua(R"(
    atk, sure = {A.Atk, 1}, 10000
    function tell(name) return {type = "FightEffectConfTell", name = name} end
    x = {tell "x"}
    for n = 1, 6 do
      skill(n, nil, nil, {skillType = n, groupID = 10 * n, specialType = n, rangeType = n == 3 and 2 or 1,
                          isElementalSkill = n == 3, isIndirectSkill = n == 4, maxEnergy = 1000, castEnergy = 10})
    end
    buff(91, {}, {isDebuff = true})
    function plainRow(id, kind, columns, row)
      columns.triggerConfs = columns.triggerConfs or {{type = "BuffTriggerConfThunderDash"}, {type = "BuffTriggerConfAdd"}}
      buff(id, kind, columns, row)
    end
    function dynamicRow(id, kind, columns, row)
      columns.triggerConfs = columns.triggerConfs or {{type = "MDynamicBuffTriggerConfThunderDash"}}
      dyn(id, kind, columns, row)
    end)");
  AddTimeline(1, "Empty@30");  // a second
  AddHeroBlackboard(hero);
  for (const auto part : std::views::split(rows, std::string_view(" + "))) {
    std::istringstream text(std::string(part.begin(), part.end()));
    std::string kind, columns;
    std::getline(text >> kind, columns);
    const bool isDynamic = kind[0] == '~';
    Lua(fmt::format("{}({}, '{}', {}, {{replaceType = 4, {}}})", isDynamic ? "dynamicRow" : "plainRow", ++buffs,
                    kind.substr(isDynamic), columns, row));
  }
  AddActions();
  AddQuestions();
}

Fighter& FightStory::Enemy(float z) {
  Fighter& enemy = Monster({0, 0, z}, {{AttrType::MaxHP, 10000}});
  enemy.SetForward({0, 0, -1});
  return enemy;
}

std::string FightStory::Play(std::string_view story) {
  std::string seen;
  for (const auto part : std::views::split(story, std::string_view(", "))) {
    const std::string_view text(part.begin(), part.end()), act = text.substr(0, text.find(": "));
    shown.clear();
    const Step step = Parse(act);
    verbs.at(std::string(step.verb))(step);
    TellChanges();
    seen += fmt::format("{}{}{}{}", seen.empty() ? "" : ", ", act, shown.empty() ? "" : ": ", shown);
  }
  return seen;
}

void FightStory::Tell(std::string_view what) { shown += fmt::format("{}{}", shown.empty() ? "" : " ", what); }

void FightStory::TellChanges() {
  for (auto& [who, attr, last] : watched) {
    const int value = who.attrComponent->GetAttr(attr);
    if (std::exchange(last, value) == value) continue;
    const std::string owner = &who == &hero ? "" : fmt::format("{} ", Names[who.CharacterID]);
    Tell(fmt::format("{}{}{} {}", shown.empty() ? "" : "and ", owner, NameOf(attr), value));
  }
}

FightStory::Step FightStory::Parse(std::string_view text) {
  Step step;
  std::istringstream words{std::string(text)};
  for (std::string word; words >> word;) {
    if (const auto name = std::ranges::find(Names, word); name != std::end(Names))
      step.who.push_back(CharacterManager::GetCharacter(static_cast<int>(name - Names)));
    else if (std::isdigit(word.back()))
      step.number = std::stof(word);
    else if (verbs.contains(word))
      step.verb = verbs.find(word)->first;
    else if (const auto attr = Find<AttrType>(word))
      step.attr = attr;
    else if (const auto state = Find<EntitySpecialState>(word))
      step.states |= static_cast<int64_t>(*state);
    else if (word == "skill")
      words >> step.damage.skillID;
    else if (word == "fire")
      step.damage.skillBlessType = 1;
    else if (word == "shot")
      step.damage.damageSourceType = DamageSourceType::Bullet;
    else if (word == "buff")
      step.damage.damageSourceType = DamageSourceType::Buff;
    else if (word == "rebound")
      step.damage.damageSourceType = DamageSourceType::Rebound;
    else if (word == "crit")
      step.type = DamageResultType::Crit;
    else if (word == "back")
      step.isFromBehind = true;
    else if (word == "real")
      step.isReal = true;
    else
      ADD_FAILURE() << "The table in FightStory.h has no word " << word;
  }
  return step;
}

void FightStory::AddActions() {
  // Buffs
  verbs["add"] = [this](const Step& step) {
    BuffParams params;
    params.extraStackCount = step.Number(1) - 1;
    for (int id = 1; id <= buffs; ++id) BuffManager::AddBuff(hero, id, 1, RoleSnapshot(c), params);
  };
  verbs["remove"] = [this](const Step&) {
    for (int id = 1; id <= buffs; ++id) BuffManager::RemoveBuffByID(hero, id, false);
  };
  verbs["trigger"] = [this](const Step&) { Raise(FightEventArgsThunderDash()); };
  verbs["debuff"] = [this](const Step& step) {
    for (Fighter* who : Subjects(step)) BuffManager::AddBuff(*who, 91);
  };

  // Hits
  verbs["hit"] = [this](const Step& step) { Hit(step, hero, Targets(step)); };
  verbs["hits"] = [this](const Step& step) { Hit(step, *step.who.at(0), {step.who.size() > 1 ? step.who[1] : &hero}); };
  verbs["attack"] = [this](const Step& step) {
    for (Fighter* target : Targets(step)) Attack(step, *target);
  };
  verbs["kill"] = [this](const Step& step) {
    Step blow = step;
    blow.number = 1e6f;
    Hit(blow, hero, Targets(step));
    for (Fighter* target : Targets(step)) AttrManager::ResurrectEntity(*target, 0, 10000);
  };

  // Skills and moves
  verbs["cast"] = [this](const Step& step) { Raise(step, FightEventArgsSkillStart()); };
  verbs["key"] = [this](const Step& step) {
    Raise(step, FightEventArgsSkillEvent{.skillEventID = step.Number(),
                                         .castPosition{},
                                         .castForward{},
                                         .targetPosition{},
                                         .targetGID = b.CharacterID});
  };
  verbs["rush"] = [this](const Step&) { Raise(FightEventArgsHeroRushStateEnter()); };
  verbs["halt"] = [this](const Step& step) { Raise(FightEventArgsHeroRushStateLeave{.collideCount = step.Number()}); };
  verbs["move"] = [this](const Step& step) {
    for (Fighter* who : Subjects(step)) who->SetPosition({0, 0, step.number.value()});
  };

  // Attributes and states
  verbs["set"] = [this](const Step& step) {
    for (Fighter* who : Subjects(step)) Set(*who, step.attr.value(), step.Number());
  };
  verbs["lose"] = [this](const Step& step) {
    step.attr == AttrType::Shield ? AttrManager::CostShield(hero, step.Number(), 0, false)
                                  : AttrManager::CostHP(hero, step.Number(), 0, 0, false);
  };
  verbs["watch"] = [this](const Step& step) {
    for (Fighter* who : Subjects(step))
      watched.push_back({*who, step.attr.value(), who->attrComponent->GetAttr(*step.attr)});
  };
  for (const bool begins : {true, false})
    verbs[begins ? "begin" : "end"] = [this, begins](const Step& step) {
      for (Fighter* who : Targets(step)) AttrManager::EnableSpecialState(*who, step.states, begins, hero.CharacterID);
    };

  // Time
  verbs["fight"] = [this](const Step&) {
    hero.blackboard->IsTriggerBattle = true;
    FightBattleManager::OnFightStart();
  };
  verbs["peace"] = [this](const Step&) {
    hero.blackboard->IsTriggerBattle = false;
    FightBattleManager::OnFightEnd();
  };
  verbs["wait"] = [this](const Step& step) {
    for (int ms = 0; ms < step.Number(); ms += 50) {
      Time::delta = 0.05f;
      TimelineManager::Update();
      Tick(50);
    }
  };
}

void FightStory::AddQuestions() {
  verbs[""] = [this](const Step& step) {  // just the name of an attribute
    for (const Fighter* who : Subjects(step)) Tell(std::to_string(who->attrComponent->GetAttr(step.attr.value())));
  };
  verbs["buffs"] = [this](const Step&) {
    const auto isLive = [](const Ref<BuffData>& buff) { return !buff->isStop; };
    Tell(std::to_string(std::ranges::count_if(hero.buffComponent->buffDatas, isLive) +
                        std::ranges::count_if(hero.buffComponent->dynamicBuffDatas, isLive)));
  };
  verbs["timelines"] = [](const Step&) {
    Tell(std::to_string(std::ranges::count_if(std::views::iota(1, 200), [](int id) {
      const auto* timeline = TimelineManager::GetTimeline(id);
      return timeline && timeline->state != Timeline::TimelineState::Destroyed;
    })));
  };

  const auto tellStrength = [](const AttrTable& attrs) {
    Tell(std::to_string(attrs[AttrType::Atk] + attrs[AttrType::CriDam]));
  };
  verbs["hitBonus"] = [this, tellStrength](const Step& step) {
    AttrTable added;
    Raise(step, FightEventArgsDamageExtraAttr{
                    .target = *Targets(step)[0], .isBackstab = step.isFromBehind, .casterAttrs = added});
    tellStrength(added);
  };
  verbs["guardBonus"] = [this, tellStrength](const Step& step) {
    AttrTable added;
    Raise(step, FightEventArgsBeDamagedExtraAttr{.targetAttrs = added});
    tellStrength(added);
  };
  verbs["castBonus"] = [this, tellStrength](const Step& step) {
    RoleSnapshot caster;
    Raise(step, FightEventArgsSkillSnapshotCorrect{.casterSnapshot = caster});
    tellStrength(caster.GetAttrs());
  };
  verbs["ratioBonus"] = [this](const Step& step) {
    const auto sums = Raise(
        step, FightEventArgsDamageResultCorrect{.damageTarget = *Targets(step)[0], .damageResultType = step.type});
    Tell(sums.extraRealDamageRatio == 0 && sums.extraDamageMultiRatio == 0
             ? std::to_string(sums.extraDamageRatio)
             : fmt::format("{}/{}/{}", sums.extraDamageRatio, sums.extraRealDamageRatio, sums.extraDamageMultiRatio));
  };
}

void FightStory::Hit(const Step& step, Fighter& attacker, const std::vector<Fighter*>& targets) {
  const int damage = step.Number(1);
  std::vector<DamageResult> results;
  for (Fighter* target : targets)
    if (DamageResult hit; DamageManager::CauseDamage(RoleSnapshot(attacker), *target, step.type, step.isFromBehind,
                                                     damage, step.isReal ? damage : 0, step.damage, hit))
      results.push_back(hit);
  DamageManager::TriggerDamageEvent(RoleSnapshot(attacker), results, step.damage);
}

void FightStory::Attack(const Step& step, Fighter& target) {
  DamageConf conf;
  conf.damageType = static_cast<int>(DamageType::Physical);
  conf.ratio = 10000;
  DamageParams params = step.damage;
  params.isSupportBackstab = true;
  params.damagePosition = hero.GetPosition();
  DamageResult result;
  DamageManager::TakeSingleDamage(RoleSnapshot(hero), target, conf, nullptr, params, result);
  DamageManager::TriggerDamageEvent(RoleSnapshot(hero), {&result, 1}, params);
}

void FightStory::Set(Fighter& who, AttrType attr, int value) {
  if (&who == &hero) own.Set(attr, value);
  if (attr == AttrType::HP)
    AttrManager::SetHP(who, value, 0);
  else if (attr == AttrType::Shield)
    AttrManager::SetShield(who, value);
  else
    AttrManager::SetAttr(who, attr, value);
  for (Watched& one : watched)  // what the step itself sets needs no telling
    if (&one.who == &who && one.attr == attr) one.last = value;
}

void FightStory::ExpectNothingLeft() {
  BuffManager::ClearAllBuffs(hero);
  watched.clear();
  constexpr std::string_view after = "hitBonus: 0, ratioBonus: 0, castBonus: 0, hit a b c, a hits, rush, wait 2000";
  EXPECT_EQ(Play(after), after);
  hero.attrComponent->attrs.ForEach([&](AttrType type, int value) {
    if (type != AttrType::HP && type != AttrType::Shield) EXPECT_EQ(value, own[type]) << NameOf(type);
  });
}

}  // namespace Mordane
