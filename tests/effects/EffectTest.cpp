/*
 * Runs fight effects from Lua text to their outcome in a small battle: text becomes records,
 * records become effects, and triggering these changes fighters or starts skills and shots. The
 * skills and shots belong to two test types that only write their launch parameters into the
 * global started, which tests compare as text; other results are read from buffs, hit points,
 * shields or a Lua script's notes. The usual path is By for the parameters, Fire to build and
 * trigger one effect, then Started to take and empty the text. Since started, whenStarted and the
 * ground limit outlive a test, SetUp and TearDown reset them. Many tests are tables whose rows
 * share one battle, so state that a row leaves behind must be restored or allowed for.
 */
#include <set>

#include "mordane/characters/CharacterManager.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/physics/Navigation.h"
#include "mordane/engine/script/Script.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Buff.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/Bullet.h"
#include "mordane/fight/records/BulletData.h"
#include "mordane/fight/records/BulletFly.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/fight/records/MDynamicBuff.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillResult.h"
#include "shared/FightFixture.h"

namespace Mordane {
namespace {

// Each skill or shot that an effect starts adds a line: its id, cast position, direction, target position and target,
// as in "2 from (0 0 1) along (1 0 0) to (0 0 5) #3".
std::string started;
// Optional hook that Note runs after it has written its line. A test uses it to change the battle
// while an effect is still working through its targets.
std::function<void()> whenStarted;

std::string Text(const Vector3& v) {
  // Rounds to two decimals so that small float errors do not break a comparison. Adding 0.0f turns
  // a negative zero into zero; without it, -0.001 would print as -0.
  const auto round = [](float value) { return std::round(value * 100) / 100 + 0.0f; };
  return fmt::format("({:g} {:g} {:g})", round(v.x), round(v.y), round(v.z));
}
// A template because skills and shots have different parameter types which share the four fields
// read here.
template <class Params>
void Note(int id, const Params& params) {
  started += fmt::format("{} from {} along {} to {} #{}\n", id, Text(params.castPosition), Text(params.castForward),
                         Text(params.targetPosition), params.targetGID);
  if (whenStarted) whenStarted();
}

struct SkillResultConfTell : SkillResultConfOf<-70> {};
DESCRIBE(SkillResultConfTell)
struct SkillResultTell final : SkillResultBase {
  using Conf = SkillResultConfTell;
  SkillResultTell(Skill& owner, Conf&) : SkillResultBase(owner) {}
  // Only notes the parameters; nothing is struck, so a test sees just how the effect started the
  // skill.
  bool OnStartHandsOff(const RoleSnapshot&, SkillData&, const SkillParams& params) override {
    Note(skill.GetID(), params);
    return false;
  }
};
struct BulletFlyConfTell : BulletFlyConfOf<-70> {};
DESCRIBE(BulletFlyConfTell)
struct BulletFlyTell final : BulletFlyBase {
  using Conf = BulletFlyConfTell;
  BulletFlyTell(Bullet& owner, Conf&) : BulletFlyBase(owner) {}
  bool OnStart(BulletData& shot, const BulletParams& params) override {
    Note(shot.GetBulletConf().id, params);
    shot.position = params.castPosition;
    // The assignment is also the return value: shot 9 flies on and can be struck, while for other
    // ids both the flag and the result are false.
    return shot.isEnableBeRebound = shot.GetBulletConf().id == 9;  // all other shots end at once
  }
  // Leaves a word without a line break, so that a hit on the shot can be told from a start and its
  // order against other events can be read.
  bool OnCheckBeReboundDamage(BulletData&, const RoleSnapshot&, bool, bool) override {
    started += "struck ";
    return true;
  }
};

class EffectTest : public FightFixture {
 protected:
  // The behaviour rows are added once for the whole suite, while the record types and the Lua
  // records are registered anew before each test.
  static void SetUpTestSuite() {
    AddRows({SkillResults::RowOf<SkillResultTell>()});
    AddRows({BulletFlies::RowOf<BulletFlyTell>()});
  }
  void SetUp() override {
    started.clear();
    RegisterTypes(Types<SkillResultConfTell, BulletFlyConfTell>());
    // Skills, shots and buffs with the ids 1 to 9. The buffs are dynamic, so that tests can read their levels.
    Lua(R"(
      for id = 1, 9 do
        skill(id, 'Tell', {}, {skillType = 1, releaseRange = 8,
              filterConf = {targetType = 4, range = 6, param = {type = "FightTargetFilterParamDistanceShortest"}}})
        bullet(id, 'Tell')
        dyn(id, {})
      end
      enemies = {targetType = 4, param = {type = "FightTargetRangeParamGlobal"}})");
  }
  // The hook refers to local variables of the test that set it, so it must be gone before the next
  // test starts something. The empty list lifts the ground limit that some tests set.
  void TearDown() override {
    whenStarted = nullptr;
    Navigation::LimitOpenGround({});
  }

  // Reads records from Lua text like "{{type = 'FightEffectConfSkill', ...}, ...}".
  template <class List>
  List Read(std::string_view text) {
    // The text becomes the body of a global Lua function, which is then called and its result
    // converted to the C++ type. Each call replaces the previous Made.
    Lua(fmt::format("function Made() return {} end", text));
    return CallScript<List>("Made");
  }
  FightEffectList Make(std::string_view text) {
    return FightEffectManager::CreateEffects(Read<List<Ref<FightEffectConf>>>(text));
  }
  FightEffectParams By(const Fighter& caster, Fighter* target = nullptr) {
    // The snapshot is stored in the fixture, so it outlives this call. A later By overwrites it
    // with the new caster.
    snapshot = RoleSnapshot(caster);
    return {.casterSnapshot = snapshot,
            .castPosition = caster.GetPosition(),
            .castForward = Forward,
            .targetPosition = target ? target->GetPosition() : Vector3{},
            .target = target,
            .damageSourceType = DamageSourceType::Skill};
  }
  // Fires one effect. `row` is its record in Lua without the beginning "{type = 'FightEffectConf" and the last brace:
  // "SkillCommon', probability = 10000".
  void Fire(std::string_view row, const FightEffectParams& params) {
    // Doubled braces are literal ones in fmt, so this yields one record inside a list. The row
    // itself closes the quote after the type name: "Skill', a = 1" becomes "{{type =
    // 'FightEffectConfSkill', a = 1}}".
    const auto effects = Make(fmt::format("{{{{type = 'FightEffectConf{}}}}}", row));
    // A failed assertion leaves only Fire, not the calling test. The row is printed so that the
    // failing table entry can be found.
    ASSERT_EQ(effects.size(), 1u) << row;
    FightEffectManager::TriggerEffects(effects, params);
  }
  // Hands over the text and empties it in one step, so that the next comparison sees only what
  // came after.
  std::string Started() { return std::exchange(started, {}); }

  // An enemy on the z axis that looks at the origin.
  Fighter& Foe(float z, std::initializer_list<std::pair<AttrType, int>> attrs = {}) {
    Fighter& foe = Monster({0, 0, z}, attrs);
    // Facing a caster at the origin matters for damage: a strike from behind does more, as
    // KindsOfDamageDiffer shows with 1200 against 1000.
    foe.SetForward(-Forward);
    return foe;
  }
  // The fighter's buffs as "id:level", with a + if there are extra stacks.
  static std::string Buffs(const Fighter& who) {
    std::string text;
    // Stopped buffs can still stand in this list and are passed over. The cast to MDynamicBuff
    // holds because SetUp defines the buffs 1 to 9 as dynamic; a test that adds another kind must
    // not use this method.
    for (const auto& buff : who.buffComponent->dynamicBuffDatas)
      if (!buff->isStop)
        text += fmt::format("{}{}:{}{}", text.empty() ? "" : " ", buff->GetBuffID(),
                            static_cast<MDynamicBuff&>(buff->behaviour).buffDynamicConf->buffLevel,
                            buff->buffParams.extraStackCount ? "+" : "");
    return text;
  }

  // A hero whose script summons followers: it returns the ids 101, 102, ... and notes each request in `summoned`.
  Fighter& Summoner() {
    Fighter& hero = Hero();
    // While refused is unset, the comparison is true and the new id is returned. If a test sets
    // refused to an id, the request that reaches it returns 0 instead, but is still noted and
    // still uses up the id.
    Lua(R"(
      summoned, last = "", 100
      leader = {summon = function(self, skill, id, position, forward)
        summoned = summoned .. string.format("%d %d (%g %g %g) ", skill, id, position.x, position.y, position.z)
        last = last + 1
        return last ~= refused and last or 0
      end}
      function Summoned() return summoned end
      function Leader() return leader end)");
    AddScript(hero, "Leader");
    return hero;
  }

  RoleSnapshot snapshot;
};

TEST_F(EffectTest, AListIsAllOrNothing) {
  const struct {
    const char* confs;
    // The sizes expected from CreateEffects and from CreateMultiEffects. One record that cannot be
    // made empties the whole list, as the third row shows. CreateMultiEffects also gives up the
    // whole list if it holds a Buff, Skill or Bullet record, which wrap a further record.
    size_t effects, withoutWrappers;
  } cases[] = {
      {"{}", 0, 0},
      {"{{type = 'FightEffectConfTeleportRandom'}, {type = 'FightEffectConfBuffCommonSelf'}}", 2, 2},
      {"{{type = 'FightEffectConfTeleportRandom'}, {effectType = 9}}", 0, 0},
      {"{{type = 'FightEffectConfTeleportRandom'}, {type = 'FightEffectConfBuff'}}", 2, 0},
      {"{{type = 'FightEffectConfSkill'}}", 1, 0},
      {"{{type = 'FightEffectConfBullet'}}", 1, 0},
      {"{{effectType = 24}}", 1, 1},  // a base record with the number of TeleportRandom
  };
  for (const auto& [text, effects, withoutWrappers] : cases) {
    const auto confs = Read<List<Ref<FightEffectConf>>>(text);
    EXPECT_EQ(FightEffectManager::CreateEffects(confs).size(), effects) << text;
    EXPECT_EQ(FightEffectManager::CreateMultiEffects(confs).size(), withoutWrappers) << text;
  }
  const auto groups = FightEffectManager::CreateEffectGroups(Read<List<List<Ref<FightEffectConf>>>>(
      "{{{type = 'FightEffectConfBuff'}}, {}, {{type = 'FightEffectConfBuff'}}}"));
  ASSERT_EQ(groups.size(), 3u);
  // The middle group counts tenfold, so a sum of 2 is possible only if it is empty. An empty list
  // thus keeps its place as an empty group instead of being dropped.
  EXPECT_EQ(groups[0].size() + groups[1].size() * 10 + groups[2].size(), 2u);
}

// People fill in the tables by hand: a row without its columns must not stop a fight.
TEST_F(EffectTest, AnEmptyRowDoesNothing) {
  std::string errors;
  // Collects errors only; other levels are ignored. The listener refers to a local string, so the
  // previous one is put back before the test ends.
  const LogListener before = SetLogListener([&](LogLevel level, std::string_view message) {
    if (level == LogLevel::Error) errors += message;
  });
  Fighter &hero = Hero(), &foe = Foe(3);
  const FightEffectParams here = By(hero);
  for (const TypeInfo* type : FightEffects::Confs()) {
    // The record comes straight from its type's factory with its default values, and Adopt takes
    // over the new object.
    const auto conf = Ref<FightEffectConf>::Adopt(static_cast<FightEffectConf*>(type->make()));
    const auto effect = FightEffectManager::CreateEffect(conf);
    ASSERT_TRUE(effect) << type->name;
    // Each effect runs twice: with a caster but no target, then with an empty snapshot and a
    // target. Between them they reach the paths on which either fighter is absent.
    FightEffectManager::TriggerSingleEffect(effect, here);
    FightEffectManager::TriggerSingleEffect(effect, {.casterSnapshot = RoleSnapshot(), .target = &foe});
  }
  SetLogListener(before);
  // Both texts are joined, so a logged error and a started skill or shot each fail the check and
  // appear in the message.
  EXPECT_EQ(errors + started, "");
  EXPECT_EQ(HPOf(foe), 5000);
}

TEST_F(EffectTest, PlacesAreCorrected) {
  Fighter &hero = Hero({1, 0, 0}), &foe = Monster({1, 0, 4});
  hero.SetForward(Right);
  foe.SetForward(-Forward);
  Fighter& twin = Hero({1, 2, 4});
  // Each row changes one or more sources of the three places. A source that needs a missing
  // fighter, or a number that is not known, leaves the given value. The offset is turned with the
  // cast direction: {1, 0, 0} for a caster at (1 0 0) facing +x means one step to its right, so (1
  // 0 -1). In the row with castForwardType = 3, the direction runs from the target position (5 0
  // 5) to the target at (1 0 4): (-4 0 -1), at length one (-0.97 0 -0.24).
  const struct {
    const char* conf;
    Fighter *caster, *target;
    const char* place;  // cast position, cast direction and target position
  } cases[] = {
      {"{}", &hero, &foe, "(0 1 0) (0 0 1) (5 0 5)"},
      {"{castPositionType = 3, castForwardType = 5, castPositionOffset = {1, 0, 0}}", &hero, &foe,
       "(1 0 -1) (1 0 0) (5 0 5)"},
      {"{castPositionType = 4, castForwardType = 6, targetPositionType = 1}", &hero, &foe, "(1 0 4) (0 0 -1) (0 1 0)"},
      {"{castPositionType = 3, castForwardType = 4, targetPositionType = 4}", nullptr, nullptr,
       "(0 1 0) (0 0 1) (5 0 5)"},
      {"{castPositionType = 9, castForwardType = 9}", &hero, &foe, "(0 1 0) (0 0 1) (5 0 5)"},
      {"{castPositionType = 2, castForwardType = 4}", &twin, &foe,
       "(5 0 5) (0 0 1) (5 0 5)"},  // the caster is straight above the target
      {"{castForwardType = 3}", &hero, &foe, "(0 1 0) (-0.97 0 -0.24) (5 0 5)"},
      // The offset moves the cast position. Then the direction is aimed at the target position and turned by `angle`.
      {"{castForwardType = 5, castPositionOffset = {0, 0, 5}, isNeedRecalcForward = true, angle = 90}", &hero, &foe,
       "(5 1 0) (-1 0 0) (5 0 5)"},
  };
  FightEffectParams params = By(hero);
  // These places differ from where the fighters stand, so the result shows whether a place came
  // from the parameters or from a fighter. In the last row, the offset of 5 along +x gives (5 1
  // 0); aiming from there at (5 0 5) gives +z, and the turn by 90 degrees gives -x.
  params.castPosition = {0, 1, 0};
  params.targetPosition = {5, 0, 5};
  for (const auto& [text, caster, target, place] : cases) {
    const auto conf = Read<Ref<FightTransformCorrectConf>>(text);
    const FightEffectParams corrected = FightEffectUtility::CorrectTransform(*conf, params, caster, target);
    EXPECT_EQ(fmt::format("{} {} {}", Text(corrected.castPosition), Text(corrected.castForward),
                          Text(corrected.targetPosition)),
              place)
        << text;
  }
}

TEST_F(EffectTest, TwoStrikesShareOneListOfResults) {
  Fighter& hero = Hero({}, {{AttrType::MaxHP, 4000}});
  // The foes stand around the edge of the widened circle: the ratio of 0.5 stretches the radius 3
  // to 4.5, and the strikes reach the foe at 4.9 but not the one at 5.1.
  Fighter &first = Foe(3.4f, {{AttrType::MaxShield, 300}, {AttrType::Shield, 300}}), &second = Foe(4.9f),
          &third = Foe(5.1f);
  std::vector<size_t> told;
  FightEventManager::RegisterEntityEvent(
      hero, [&](FightEventArgsDamage& args) { told.push_back(args.damageResults.size()); });
  std::vector<DamageResult> results;
  FightEffectParams params = By(hero);
  // The ratio is part of the parameters, not of a record, so it widens the range of both effects
  // in the list.
  params.extraRangeRatio = {0, 0, 0.5f};
  params.damageResults = &results;
  FightEffectManager::TriggerEffects(Make(R"({
        {type = "FightEffectConfHeroDamageCommon", rangeConf = circle(3), damageConf = strike},
        {type = "FightEffectConfDamageByMaxHP", rangeConf = circle(3), damageRatioByMaxHP = 2500}})"),
                                     params);
  // The first strike does 1000, of which the shield takes 300 and the hit points 700. The second
  // takes 2500 ten-thousandths of the caster's 4000, again 1000. So the first foe has 5000 - 700 -
  // 1000 = 3300, and the second, without a shield, 3000.
  EXPECT_EQ(HPOf(first), 3300);
  EXPECT_EQ(HPOf(second), 3000);
  EXPECT_EQ(HPOf(third), 5000);
  ASSERT_EQ(results.size(), 4u);
  EXPECT_EQ(results[0].hpValue, 700);
  EXPECT_EQ(results[0].shieldValue, 300);
  // Each effect raises one event for the caster, carrying the shared list so far: two results
  // after the first strike, four after the second.
  EXPECT_EQ(told, (std::vector<size_t>{2, 4}));
}

// "1200, told 1 with 0, 1 buffs, 1 results" means: the target took 1200 damage. The caster's Damage event told 1
// result, and the target had 0 buffs at that moment. In the end the target had 1 buff, and the caller got 1 result.
TEST_F(EffectTest, KindsOfDamageDiffer) {
  // The odd maximum shows that fractions are cut off: a quarter of 1003 is 250.75 and does 250. A
  // maximum shield of 0 still does 1 damage.
  Fighter &hero = Hero({}, {{AttrType::MaxHP, 1003}, {AttrType::MaxShield, 0}}), &foe = Foe(2);
  // Turned away from the hero, the foe is struck from behind. This gives the 1200 of hero and
  // soldier rows, against 1000 for monster rows or where isNotSupportBackstab is set.
  foe.SetForward(Forward);
  std::string log;
  FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsDamage& args) {
    log += fmt::format("told {} with {}, ", args.damageResults.size(), foe.buffComponent->dynamicBuffDatas.size());
  });
  const struct {
    const char* row;
    // The kinds differ in order: Common damage adds its buffs before the event is raised, Single
    // damage of heroes and soldiers after it, and monster damage before it and without a
    // buffProbability. An area that reaches nobody still raises an event with 0 results, while a
    // Single strike at an excluded unit type raises none.
    const char* log;
  } cases[] = {
      {"HeroDamageCommon', buffProbability = 10000", "1200, told 1 with 1, 1 buffs, 1 results"},
      {"HeroDamageCommon', isNotSupportBackstab = true", "1000, told 1 with 0, 0 buffs, 1 results"},
      {"SoldierDamageCommon', buffProbability = 10000", "1200, told 1 with 1, 1 buffs, 0 results"},
      {"MonsterDamageCommon'", "1000, told 1 with 1, 1 buffs, 1 results"},
      {"HeroDamageSingle', buffProbability = 10000", "1200, told 1 with 0, 1 buffs, 1 results"},
      {"SoldierDamageSingle'", "1200, told 1 with 0, 0 buffs, 1 results"},
      {"MonsterDamageSingle'", "1000, told 1 with 1, 1 buffs, 1 results"},
      {"HeroDamageSingle', unitTypes = 1", "0, 0 buffs, 0 results"},
      {"DamageByMaxHP', damageRatioByMaxHP = 2500", "250, told 1 with 0, 0 buffs, 1 results"},
      {"DamageByMaxShield', damageRatioByMaxShield = 2500", "1, told 1 with 0, 0 buffs, 1 results"},
      {"DamageByTargetMaxHP', damageRatioByTargetMaxHP = 2501", "1250, told 1 with 0, 0 buffs, 1 results"},
      {"HeroDamageCommon', rangeConf = circle(0)", "0, told 0 with 0, 0 buffs, 0 results"},
  };
  for (const auto& [row, expected] : cases) {
    // Each row starts from full hit points, since the expected text holds 5000 minus what is left.
    AttrManager::SetHP(foe, 5000, 0);
    BuffManager::RemoveBuffByID(foe, 1, false);
    // The log counts the raw buff list, which may still hold stopped buffs, so the removed buff
    // needs a tick to leave it before the next row.
    Tick(50);
    std::vector<DamageResult> results;
    FightEffectParams params = By(hero, &foe);
    params.damageResults = &results;
    std::string columns = row;
    // Fills in the columns that a row leaves out. Single kinds strike the given target and need no
    // range; the DamageBy kinds compute their damage from an attribute and need neither a strike
    // nor buffs.
    const auto has = [&](const char* part) { return columns.find(part) != std::string::npos; };
    if (!has("Single'") && !has("rangeConf")) columns += ", rangeConf = enemies";
    if (!has("DamageBy")) columns += ", damageConf = strike, realDamageBuffIDs = {1}";
    log.clear();
    Fire(columns, params);
    EXPECT_EQ(
        fmt::format("{}, {}{} buffs, {} results", 5000 - HPOf(foe), log, Buffs(foe).empty() ? 0 : 1, results.size()),
        expected)
        << row;
  }
  log.clear();
  // A fighter that is its own target is not struck, and no event is raised either.
  Fire("HeroDamageSingle', damageConf = strike", By(hero, &hero));
  EXPECT_EQ(log, "");
}

TEST_F(EffectTest, AreaDamageStrikesShots) {
  Fighter& hero = Hero({}, {{AttrType::BulletDestroyDamage, 1}});
  // Shot 9 is the one that does not end at once, so it waits at z = 2 for the rows below. Its
  // owner stands at z = 9, outside the circles, so the damage events come without a struck
  // fighter.
  BulletManager::AddBullet(9, RoleSnapshot(Foe(9)), 0, 0, {{0, 0, 2}, Forward, {}});
  FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsDamage&) { started += "told "; });
  // Throws away the line which the shot wrote when it started.
  Started();
  const struct {
    // The order is part of the test: HeroDamageCommon raises its event before it strikes shots,
    // DamageByMaxHP afterwards. A circle of 1 does not reach the shot, and without
    // isReboundEnemyBullet it is left alone. The same shot serves all rows, so it must survive
    // being struck.
    const char *row, *heard;
  } cases[] = {{"HeroDamageCommon', rangeConf = circle(3), isReboundEnemyBullet = true", "told struck "},
               {"DamageByMaxHP', rangeConf = circle(3), isReboundEnemyBullet = true", "struck told "},
               {"DamageByMaxHP', rangeConf = circle(1), isReboundEnemyBullet = true", "told "},
               {"DamageByMaxHP', rangeConf = circle(3)", "told "}};
  for (const auto& [row, heard] : cases) {
    Fire(row, By(hero));
    EXPECT_EQ(Started(), heard) << row;
  }
}

TEST_F(EffectTest, BuffsReachTheirTargets) {
  Fighter& hero = Hero();
  // The distances 5, 10 and 3 are out of order on purpose of the rows: near is the given target,
  // while nearest is the closest enemy, so the two choices can be told apart.
  Fighter *near = &Foe(5), *far = &Foe(10), *nearest = &Foe(3);
  const struct {
    const char* row;
    // Missing levels count as 1: ids {1, 2, 3} with levels {2, 3} give 1:2 2:3 3:1. In
    // BuffMultiTargets and BuffNearestTargets the lists are pairs of id and level, and a left-over
    // id is dropped: {1, 2, 3} gives only 1:2. Without targetMaxCount one target is taken. The
    // ring from 3 to 9.4 leaves out the enemies at 3 and 10, so only the one at 5 is reached.
    const char* buffs;  // of the hero, near, far and nearest
    int draws = 0;      // random numbers that the battle uses
  } cases[] = {
      {"BuffCommonSelf', probability = 10000, buffIDs = {1, 2}, removeBuffIDs = {9}", "1:1 2:1|9:1|9:1|9:1"},
      {"BuffCommonSelf', buffIDs = {1}", "9:1|9:1|9:1|9:1"},
      {"Buff', rangeConf = enemies, removeBuffIDs = {9}, buffConf = {probability = 0, buffIDs = {1}}", "9:1|||"},
      {"Buff', rangeConf = circle(3), buffConf = {probability = 10000, buffIDs = {1, 2}}", "9:1|9:1|9:1|9:1 1:1 2:1"},
      {"BuffCommonTarget', rangeConf = circle(5), probability = 10000, buffIDs = {1, 2, 3}, buffLevels = {2, 3}, "
       "removeBuffIDs = {9}",
       "9:1|1:2 2:3 3:1|9:1|1:2 2:3 3:1"},
      // Two numbers for each enemy: one decides whether it loses the old buff, one whether it gets the new one.
      {"BuffCommonTarget', rangeConf = enemies, probability = 1, buffIDs = {1}, removeBuffIDs = {9}", "9:1|9:1|9:1|9:1",
       6},
      {"BuffDetailRangeTargets', rangeConf = circle(3), probability = 10000, buffID = 1, buffLevel = 4, "
       "buffExtraStackCount = 2",
       "9:1|9:1|9:1|9:1 1:4+"},
      {"BuffMultiTargets', selfBuffs = {1, 2, 3}, targetRangeConf = circle(3), targetBuffs = {4, 5, 6, 7}",
       "9:1 1:2|9:1|9:1|9:1 4:5 6:7"},
      {"BuffNearestTargets', targetType = 4, targetMaxCount = 2, targetBuffs = {1, 2}", "9:1|9:1 1:2|9:1|9:1 1:2"},
      {"BuffNearestTargets', targetType = 4, targetBuffs = {1, 2}", "9:1|9:1|9:1|9:1 1:2"},
      {"BuffNearestTargets', targetType = 4, targetMaxCount = 3, targetBuffs = {1, 2}, circleRadiusMax = 9.4, "
       "circleRadiusMin = 3",
       "9:1|9:1 1:2|9:1|9:1"},
      {"BuffNearestTargets', targetType = 4, targetBuffs = {1, 2}, isAnchorTarget = true", "9:1|9:1 1:2|9:1|9:1"},
      {"BuffRandomTarget', randomBuffIDs = {4}", "9:1|9:1 4:1|9:1|9:1", 1},
  };
  for (const auto& [row, expected, draws] : cases) {
    for (Fighter* who : {&hero, near, far, nearest}) {
      // Every fighter begins each row with buff 9 alone, so an expected 9:1 means the effect
      // neither removed it nor added another.
      BuffManager::RemoveBuffByIDs(*who, {1, 2, 3, 4, 5, 6, 7, 8, 9}, false);
      BuffManager::AddBuff(*who, 9);
    }
    // A copy of the generator from before the effect. Drawing the stated count from it must bring
    // it level with the battle's own, which the next number proves. Probabilities of 0 and 10000
    // are settled without a draw, so most rows expect none.
    Random dice = battle().fightBattleComponent.randomGenerator;
    Fire(row, By(hero, near));
    EXPECT_EQ(fmt::format("{}|{}|{}|{}", Buffs(hero), Buffs(*near), Buffs(*far), Buffs(*nearest)), expected) << row;
    for (int i = 0; i < draws; ++i) dice.Next();
    // Copied as well, so that the comparison does not advance the battle's generator.
    Random after = battle().fightBattleComponent.randomGenerator;
    EXPECT_EQ(dice.Next(), after.Next()) << row;
  }
}

TEST_F(EffectTest, ABuffKnowsWhereItCameFrom) {
  // The hero stands off the axis, so its position, the foe's position and the origin are three
  // different places in the expected text.
  Fighter &hero = Hero({1, 0, 0}), &foe = Foe(5);
  Fire("BuffCommonTarget', rangeConf = enemies, probability = 10000, castForwardType = 6, buffIDs = {1}",
       By(hero, &foe));
  Fire(
      "Buff', rangeConf = enemies, buffConf = {probability = 10000, buffIDs = {2}, "
      "transformCorrectConf = {castPositionType = 4}}",
      By(hero));
  Fire("HeroDamageSingle', damageConf = strike, buffProbability = 10000, buffForwardType = 6, realDamageBuffIDs = {3}",
       By(hero, &foe));
  Fire("BuffRandomTarget', randomBuffIDs = {4}", By(hero, &foe));
  std::string text;
  // The four buffs appear in the order in which they were added, so each part of the expected text
  // belongs to one Fire above. The second has no target in its parameters: it takes its position
  // from the struck foe, yet keeps the origin as target position.
  for (const auto& buff : foe.buffComponent->dynamicBuffDatas)
    text += fmt::format("{} {} {} {}, ", Text(buff->buffParams.position), Text(buff->buffParams.forward),
                        Text(buff->buffParams.targetPosition), buff->buffParams.targetGID == foe.CharacterID);
  EXPECT_EQ(text,
            "(1 0 0) (0 0 -1) (0 0 5) true, (0 0 5) (0 0 1) (0 0 0) false, (1 0 0) (0 0 -1) (0 0 5) false, "
            "(1 0 0) (0 0 0) (0 0 5) true, ");
}

TEST_F(EffectTest, SkillsAndShotsStartAtTheirPlaces) {
  Fighter& hero = Hero();
  // The given target is 5 away and the other enemy 4, and they lie in different directions. So the
  // text shows whether an effect used the given target or searched for the nearest.
  Fighter *first = &Foe(5), *second = &Monster({4, 0, 0});
  // Only this enemy has a special state, so the SkillRangeTargetSpecialState row must pass over
  // the other one.
  second->attrComponent.Get()->EnableSpecialState(static_cast<int64_t>(EntitySpecialState::Burn), true);
  const int a = first->CharacterID, b = second->CharacterID;
  const struct {
    const char* row;
    // A #0 means that no target was handed over. MultiAngleBullets spreads its shots evenly about
    // the start angle: two lie 180 degrees apart, at 90 degrees to each side, and radius 2 with
    // height 1 puts them at (-2 1 0) and (2 1 0). SkillRangeTargets keeps the cast direction for
    // each target, while SkillFilterTarget turns towards the enemy it finds.
    std::string started;
  } cases[] = {
      {"Skill', skillConf = {probability = 10000, skillIDs = {1, 2}, transformCorrectConf = {castPositionType = 4}}",
       fmt::format("1 from (0 0 5) along (0 0 1) to (0 0 5) #{0}\n2 from (0 0 5) along (0 0 1) to (0 0 5) #{0}\n", a)},
      {"Skill', skillConf = {skillIDs = {1}}", ""},
      {"SkillCommon', probability = 10000, skillID = 1, isCastAtTargetPos = true",
       fmt::format("1 from (0 0 5) along (0 0 1) to (0 0 5) #{}\n", a)},
      {"SkillCircleRandom', probability = 10000, skillID = 1, skillCount = 2, targetPositionType = 3",
       "1 from (0 0 0) along (0 0 1) to (0 0 0) #0\n1 from (0 0 0) along (0 0 1) to (0 0 0) #0\n"},
      {"SkillFilterTarget', probability = 10000, skillID = 1",
       fmt::format("1 from (0 0 0) along (1 0 0) to (4 0 0) #{}\n", b)},
      {"SkillRangeTargets', rangeConf = enemies, skillID = 1",
       fmt::format("1 from (0 0 0) along (0 0 1) to (0 0 5) #{}\n1 from (0 0 0) along (0 0 1) to (4 0 0) #{}\n", a, b)},
      {"SkillRangeTargets', rangeConf = enemies, skillID = 1, maxCount = 1",
       fmt::format("1 from (0 0 0) along (0 0 1) to (0 0 5) #{}\n", a)},
      {"SkillRangeTargetSpecialState', rangeConf = enemies, skillID = 1, targetSpecialState = 6",
       fmt::format("1 from (0 0 0) along (1 0 0) to (4 0 0) #{}\n", b)},
      {"Bullet', bulletConf = {probability = 10000, bulletIDs = {3}, transformCorrectConf = {angle = -90}}",
       fmt::format("3 from (0 0 0) along (1 0 0) to (0 0 5) #{}\n", a)},
      {"MultiAngleBullets', bulletID = 4, bulletCount = 2, startHeight = 1, startRadius = 2",
       "4 from (-2 1 0) along (-1 0 0) to (0 0 0) #0\n4 from (2 1 0) along (1 0 0) to (0 0 0) #0\n"},
      {"MultiAngleBullets', bulletID = 4, bulletCount = 1, startAngle = 180",
       "4 from (0 0 0) along (0 0 -1) to (0 0 0) #0\n"},
      {"BulletCommon', probability = 10000, bulletCount = 3", ""},  // the row names no shot
  };
  for (const auto& [row, expected] : cases) {
    Fire(row, By(hero, first));
    EXPECT_EQ(Started(), expected) << row;
  }
  // Both enemies are now at 7, beyond the filter's range of 6. The skill still starts, without a
  // target, and aims at a point 8 ahead, which is its releaseRange.
  second->SetPosition({0, 0, 7});
  first->SetPosition({0, 0, 7});
  Fire("SkillFilterTarget', probability = 10000, skillID = 1", By(hero, first));
  EXPECT_EQ(Started(), "1 from (0 0 0) along (0 0 1) to (0 0 8) #0\n") << "nobody is near enough: straight ahead";
}

TEST_F(EffectTest, RandomPlacesDiffer) {
  Fighter& hero = Summoner();
  for (const char* row : {"SkillCircleRandom', probability = 10000, skillID = 1, skillCount = 1, circleRadius = 9",
                          "MultiAngleBullets', bulletID = 4, bulletCount = 1, randomAngle = 90",
                          "SummonSoldier', probability = 10000, soldierID = 7, circleRadius = 9"}) {
    std::set<std::string> places;
    for (int i = 0; i < 5; ++i) {
      // The script keeps appending to its text. Without this reset the text would grow with each
      // follower and differ even if the places were the same.
      Lua("summoned = ''");
      Fire(row, By(hero));
      // Skills and shots are noted in started, followers in the script's text. For each row one of
      // the two stays empty, so their sum serves all three.
      places.insert(Started() + CallScript<std::string>("Summoned"));
    }
    EXPECT_EQ(places.size(), 5u) << row;
  }
}

TEST_F(EffectTest, AVolleyTakesItsListsInTurn) {
  // Five shots run through the lists again from the start when these end: ids 1 2 1 2 1 and angles
  // 0 90 -90 0 90. The offsets are triples, here (0 0 1) and (1 0 0), and the left-over 7 is
  // dropped. An offset is turned with its own shot's direction: shot 2 flies along +z, so one step
  // to the right puts it at (1 0 0).
  FightEffectParams params = By(Hero());
  params.castForward = Right;
  Fire(
      "BulletCommon', probability = 10000, bulletCount = 5, bulletIDs = {1, 2}, angles = {0, 90, -90}, "
      "startOffsets = {0, 0, 1, 1, 0, 0, 7}",
      params);
  EXPECT_EQ(Started(),
            "1 from (1 0 0) along (1 0 0) to (0 0 0) #0\n"
            "2 from (1 0 0) along (0 0 1) to (0 0 0) #0\n"
            "1 from (0 0 -1) along (0 0 -1) to (0 0 0) #0\n"
            "2 from (0 0 -1) along (1 0 0) to (0 0 0) #0\n"
            "1 from (0 0 1) along (0 0 1) to (0 0 0) #0\n");
}

TEST_F(EffectTest, WhoLeavesMeanwhileIsSkipped) {
  for (const char* row : {"DamageByTargetMaxHP', rangeConf = enemies",
                          "MonsterDamageCommon', rangeConf = enemies, "
                          "damageConf = strike",
                          "SkillRangeTargetSpecialState', rangeConf = enemies, skillID = 1"}) {
    Fighter &hero = Hero(), &first = Foe(1);
    // Ids rather than references are kept, because these fighters are destroyed inside the hook.
    const int others[] = {Foe(2).CharacterID, Foe(3).CharacterID};
    // Runs in the middle of the effect, at the first struck or chosen enemy, and removes the
    // caster and the remaining targets. It refers to variables of this pass, which the next pass
    // replaces before it fires.
    whenStarted = [&] {
      for (const int other : others) CharacterManager::DestroyCharacter(other);
      CharacterManager::DestroyCharacter(hero);
    };
    // Damage starts no skill, so the foe's own event writes the line and thereby runs the hook.
    FightEventManager::RegisterEntityEvent(first, [](FightEventArgsBeDamaged&) { Note(0, SkillParams()); });
    Fire(row, By(hero));
    EXPECT_EQ(std::ranges::count(Started(), '\n'), 1) << row;
    // The remaining foe must go, or the next row would find an enemy from this pass among its
    // targets.
    CharacterManager::DestroyCharacter(first);
  }
}

TEST_F(EffectTest, FollowersComeWhileThereIsRoom) {
  Fighter& hero = Summoner();
  AddHeroBlackboard(hero);
  FightEffectParams params = By(hero);
  params.skillID = 8;
  params.targetPosition = {2, 0, 3};
  const std::string row = "SummonSoldier', probability = 10000, soldierID = 7, soldierCount = 3";
  // With isCheckSkillSummonTopLimit, soldierCount is also the limit for the whole band: two
  // members of three leave room for one more.
  for (int i = 0; i < 2; ++i) hero.blackboard->AddSummonMember(Hero());
  Fire(row + ", isCheckSkillSummonTopLimit = true", params);
  EXPECT_EQ(CallScript<std::string>("Summoned"), "8 7 (2 0 3) ");
  // The script only notes a request and adds nobody to the band, so the third member is added by
  // hand. The band is then full and the next Fire must summon no one.
  hero.blackboard->AddSummonMember(Hero());
  Fire(row + ", isCheckSkillSummonTopLimit = true", params);
  EXPECT_EQ(CallScript<std::string>("Summoned"), "8 7 (2 0 3) ");
  // The ground now ends at 1, so the target position (2 0 3) is out of reach and the followers
  // appear at the caster. This row does not check the limit, so all three come although the band
  // is full.
  Navigation::LimitOpenGround({{{-1, 0, -1}, {1, 0, 1}}});
  Fire(row, params);
  EXPECT_EQ(CallScript<std::string>("Summoned"), "8 7 (2 0 3) 8 7 (0 0 0) 8 7 (0 0 0) 8 7 (0 0 0) ")
      << "the point is too far from where one can stand";
}

TEST_F(EffectTest, ATickHasOnlySoManySummons) {
  Fighter& hero = Summoner();
  for (int tick = 1; tick <= 2; ++tick) {
    // Three requests for two billion each must come to 100 summons together, so the allowance is
    // shared by the effects of a tick. A loop bounded only by soldierCount would practically never
    // end.
    for (int i = 0; i < 3; ++i) Fire("SummonSoldier', probability = 10000, soldierCount = 2000000000", By(hero));
    // The script counts from 100, so last is 200 after the first tick and 300 after the second.
    // This shows that the allowance is renewed by Tick.
    Lua(fmt::format("assert(last == 100 + 100 * {}, last)", tick));
    Tick(50);
  }
}

TEST_F(EffectTest, FollowersCombineInFullGroups) {
  Fighter& hero = Summoner();
  HeroBlackboard& band = AddHeroBlackboard(hero);
  std::vector<Fighter*> followers;
  for (int i = 0; i < 10; ++i) {
    // Each follower's x is its index, so the position of a summons tells which member of the group
    // it came from.
    followers.push_back(&AddFighter(FightCampType::Green, FightUnitType::SoldierIce, {static_cast<float>(i), 0, 0}));
    AddQuilbitBlackboard(*followers.back());
    band.AddQuilbit(*followers.back());
  }
  const int unit = Hero().CharacterID;  // the script returns this id first
  // Two more fighters are made so that the ids unit + 1 and unit + 2 belong to real fighters too.
  // The test relies on ids being handed out in sequence.
  Hero(), Hero();
  // The first request returns unit, the second is refused and returns 0, the third returns unit +
  // 2.
  Lua(fmt::format("last, refused = {}, {}", unit - 1, unit + 1));
  Fire("SoldierCombine', soldierUnitTypes = 16, soldierCombineCount = 3, newSoldierID = 7", By(hero));
  EXPECT_EQ(CallScript<std::string>("Summoned"), "0 7 (2 0 0) 0 7 (5 0 0) 0 7 (8 0 0) ");
  const auto id = [&](size_t i) { return followers[i]->CharacterID; };
  // A new soldier appears where the last of its three stood and is bound to them in reverse order.
  // The refused group gets no entry, and its followers 3 to 5 stay awake.
  EXPECT_EQ(hero.attrComponent->summonBindSoldiers,
            (std::map<int, std::vector<int>>{{unit, {id(2), id(1), id(0)}}, {unit + 2, {id(8), id(7), id(6)}}}));
  std::string asleep;
  for (const Fighter* follower : followers) asleep += follower->IsEnabled() ? '.' : 'z';
  EXPECT_EQ(asleep, "zzz...zzz.") << "the second group was refused, the last one is not full";
}

TEST_F(EffectTest, ShieldsAreBrokenOrAbsorbed) {
  const std::string absorb = "HeroAbsorbTargetShield', shieldAbsorbRatio = 5000, ";
  const struct {
    std::string row;
    // The foe has 300 of at most 1000 shield. The cost is a share of the maximum, limited by
    // targetShieldCostMaxValue and by what is left: half is 500, limited to 400, then to 300. The
    // caster gains half of the cost, here 150. With 1000 ten-thousandths the cost is 100 and the
    // gain 50. Without targetShieldCostMaxValue nothing is taken, whereas a break without
    // breakMaxShield takes everything.
    int left, gained;
  } cases[] = {
      {"HeroBreakTargetShield'", 0, 0},
      {"HeroBreakTargetShield', breakMaxShield = 120", 180, 0},
      {absorb + "targetShieldCostRatio = 5000, targetShieldCostMaxValue = 400", 0, 150},
      {absorb + "targetShieldCostRatio = 5000, targetShieldCostMaxValue = 40", 260, 20},
      {absorb + "targetShieldCostRatio = 1000, targetShieldCostMaxValue = 400", 200, 50},
      {absorb + "targetShieldCostRatio = 5000", 300, 0},
  };
  for (const auto& [row, left, gained] : cases) {
    // Each row gets a new pair, since the shields of the previous one have been changed.
    Fighter& hero = Hero({}, {{AttrType::MaxShield, 1000}});
    Fighter& foe = Foe(2, {{AttrType::MaxShield, 1000}, {AttrType::Shield, 300}});
    FightEventManager::RegisterEntityEvent(foe, [](FightEventArgsShieldDestroy&) { started += "destroyed"; });
    // The first call has no target and must change nothing; otherwise the gains checked below
    // would not match.
    Fire(row, By(hero));
    Fire(row, By(hero, &foe));
    EXPECT_EQ(AttrOf(foe, AttrType::Shield), left) << row;
    EXPECT_EQ(AttrOf(hero, AttrType::Shield), gained) << row;
    // The event is raised only when the shield reaches 0, not when a part of it is taken.
    EXPECT_EQ(Started(), left == 0 ? "destroyed" : "") << row;
  }
}

TEST_F(EffectTest, ARewardIsHandedToTheScripts) {
  Fighter &hero = Hero(), &foe = Foe(2);
  Lua(R"(drops = ""
         function HitMonsterDrop(...) drops = drops .. table.concat({...}, " ") .. ";" end
         function Drops() return drops end)");
  // Without a probability nothing drops, so reward 6 must be missing from the script's text.
  Fire("HeroDropRewardItem', rewardID = 6, rewardCount = 3", By(hero, &foe));
  // The cast gives both list elements the same type, which the loop needs to deduce one. A missing
  // target is passed to the script as id 0.
  for (Fighter* target : {&foe, static_cast<Fighter*>(nullptr)})
    Fire("HeroDropRewardItem', probability = 10000, rewardID = 7, rewardCount = 3", By(hero, target));
  EXPECT_EQ(CallScript<std::string>("Drops"), fmt::format("{} 7 3;0 7 3;", foe.CharacterID));
}

TEST_F(EffectTest, TheDogFiresAShotForEachAxeAtNobody) {
  Fighter &dog = Hero({}, {{AttrType::HeroDogAxeMaxCount, 5}}), &foe = Foe(2);
  const std::string ahead = "1 from (0 0 1) along (0 0 1) to (0 0 0) #0\n",
                    back = "1 from (0 0 -1) along (0 0 -1) to (0 0 0) #0\n";
  // The number of shots is the smaller of the axes held and bulletCount: 5 axes and a bulletCount
  // of 3 give 3 shots. These take the angles 0 and 180 in turn, hence ahead, back, ahead, and the
  // single offset is turned with each.
  for (const auto& [axes, shots] : {std::pair(0, std::string()), {1, ahead}, {5, ahead + back + ahead}}) {
    AttrManager::SetAttr(dog, AttrType::HeroDogAxeCount, axes);
    Fire("HeroDogSpecialAxe', bulletID = 1, bulletCount = 3, startOffsets = {0, 0, 1}, angles = {0, 180}",
         By(dog, &foe));
    EXPECT_EQ(Started(), shots) << axes;
    // The effect reads the axe count but does not use it up.
    EXPECT_EQ(AttrOf(dog, AttrType::HeroDogAxeCount), axes);
  }
}

TEST_F(EffectTest, ATeleportStaysOnWalkableGround) {
  Fighter& hero = Hero();
  // The walkable square reaches 4 from the origin, less than the teleport distance of 6, so some
  // jumps would leave it if they were not corrected.
  Navigation::LimitOpenGround({{{-4, 0, -4}, {4, 0, 4}}});
  battle().CurrentHeroInNavMeshArea = 1;
  std::vector<Vector3> places;
  for (int i = 0; i < 20; ++i) {
    // Each jump begins where the last one ended, so the hero also starts from places near the
    // edge.
    Fire("TeleportRandom', probability = 10000, maxDistance = 6", By(hero));
    places.push_back(hero.GetPosition());
    EXPECT_LE(std::max(std::abs(places.back().x), std::abs(places.back().z)), 4);
  }
  // The first jump must leave the origin and the last one must still move, so a hero that never
  // moves or gets stuck does not pass.
  EXPECT_NE(places[0], Vector3{});
  EXPECT_NE(places[18], places[19]);
  const Vector3 last = hero.GetPosition();
  // Without maxDistance the effect leaves the hero where it stands, even though its probability is
  // certain.
  Fire("TeleportRandom', probability = 10000", By(hero));
  EXPECT_EQ(hero.GetPosition(), last);
}

}  // namespace
}  // namespace Mordane
