/*
 * Tests how buffs start, stack, fire and end, and what they do to attributes, HP and skills.
 * Test-only kinds of results, triggers, effects and skills write to one shared log, which Take
 * reads and empties, so the order of calls can be compared as text. A test makes a row with Row or
 * RowOf, applies it with Add, runs ticks of 50 ms and checks attributes or the log. Attributes of
 * the fighters start from known values, such as an attack of 1000 and 5000 HP, and ratios are
 * parts of 10000.
 */
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/Blackboard.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffData.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/BuffResult.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/fight/records/SkillResult.h"
#include "mordane/math/Ratio.h"
#include "mordane/presentation/TimelineManager.h"
#include "shared/FightFixture.h"

namespace Mordane {
namespace {

// Outlives each test, so a test that writes to it has to Take the text before it ends.
std::string log;

// Columns of a result and a trigger that log their start, stop and clearing. With the `act` "finish" the start ends the
// buff; with "refuse" the start fails.
struct NoteColumns {
  std::string name, act;
};
DESCRIBE(NoteColumns, name, act)
struct BuffResultConfNote : BuffResultConfOf<-30, NoteColumns> {};
DESCRIBE(BuffResultConfNote)
struct BuffTriggerConfNote : BuffTriggerConfOf<-30, NoteColumns> {};
DESCRIBE(BuffTriggerConfNote)
struct MDynamicBuffResultConfNote : MDynamicBuffResultConfOf<-30, NoteColumns> {};
DESCRIBE(MDynamicBuffResultConfNote)
struct MDynamicBuffTriggerConfNote : MDynamicBuffTriggerConfOf<-30, NoteColumns> {};
DESCRIBE(MDynamicBuffTriggerConfNote)

template <class Base, class C, class... Owner>
struct Note final : Base {
  using Conf = C;
  // Owner is empty for results and the owning result for triggers, whose base takes it first. The
  // columns are held by reference and must outlive the note.
  Note(Owner... owner, C& itsConf) : Base(owner..., itsConf), conf(itsConf) {}
  const C& conf;
  void Add(std::string_view what) const { log += fmt::format("{}{} ", what, conf.name); }
  // Logs before it acts, so a refused start still shows its "+". FinishBuff runs while the buff is
  // still starting, and so OnStop can be called from inside this method.
  bool OnStart(BuffData& buff) override {
    Add("+");
    if (conf.act == "finish") BuffManager::FinishBuff(buff);
    return conf.act != "refuse";
  }
  // "." marks a buff that finished normally, "x" one that was stopped in another way.
  void OnStop(BuffData& buff) override { Add(buff.isFinish ? "." : "x"); }
  void OnClear(BuffData&) override { Add("-"); }
};
using BuffResultNote = Note<BuffResultBase, BuffResultConfNote>;
using BuffTriggerNote = Note<BuffTriggerBase, BuffTriggerConfNote, BuffResultBase&>;
using MDynamicBuffResultNote = Note<BuffResultBase, MDynamicBuffResultConfNote>;
using MDynamicBuffTriggerNote = Note<BuffTriggerBase, MDynamicBuffTriggerConfNote, BuffResultBase&>;

// A result that starts, and throws in every later call.
struct BuffResultConfFaulty : BuffResultConfOf<-31> {};
// Uses -31 because Note has -30 among the buff results. Effects and skill results are numbered
// apart and can use -30 again.
DESCRIBE(BuffResultConfFaulty)
struct BuffResultFaulty final : BuffResultBase {
  using Conf = BuffResultConfFaulty;
  explicit BuffResultFaulty(Conf& conf) : BuffResultBase(conf) {}
  // OnStart is not overridden, so the buff does start and the faults come only when it stacks,
  // stops or is cleared.
  void OnStack(BuffData&, int, const BuffParams&) override { throw std::runtime_error("on purpose"); }
  void OnStop(BuffData&) override { throw std::runtime_error("on purpose"); }
  void OnClear(BuffData&) override { throw std::runtime_error("on purpose"); }
};

// An effect that logs its name and its caster.
struct FightEffectConfEnd : FightEffectConfOf<-30> {
  // Left empty, it still logs " by " and the caster, so an effect without a name is noticed too.
  std::string name;
};
DESCRIBE(FightEffectConfEnd, name)
struct FightEffectNote final : FightEffectBase {
  using Conf = FightEffectConfEnd;
  explicit FightEffectNote(Conf& itsConf) : conf(itsConf) {}
  const Conf& conf;
  void OnTrigger(const FightEffectParams& params) override {
    log += fmt::format("{} by {} ", conf.name, params.casterSnapshot.gid);
  }
};

// A skill that only logs its id and announces its start.
struct SkillResultConfTold : SkillResultConfOf<-30> {};
DESCRIBE(SkillResultConfTold)
struct SkillResultNote final : SkillResultBase {
  using Conf = SkillResultConfTold;
  SkillResultNote(Skill& owner, Conf&) : SkillResultBase(owner) {}
  // The id is logged before the start is announced, because the announcement may cast further
  // skills, whose ids must follow. The caster has to be in the battle, since the result of the
  // lookup is used directly.
  bool OnStartHandsOff(const RoleSnapshot& caster, SkillData& cast, const SkillParams&) override {
    log += std::to_string(skill.GetID());
    skill.OnSkillStart(*Battle::GetInstance().GetCharacter(caster.gid), cast, {}, Forward, {}, 0);
    return true;
  }
};

class BuffTest : public FightFixture {
 protected:
  // Runs once, before the first fixture is built, so the new kinds are already in the tables when
  // the constructor reads them for each test.
  static void SetUpTestSuite() {
    AddRows({BuffResults::RowOf<BuffResultNote>(), BuffResults::RowOf<BuffResultFaulty>()});
    AddRows({BuffTriggers::RowOf<BuffTriggerNote>()});
    AddRows({MDynamicBuffResults::RowOf<MDynamicBuffResultNote>()});
    AddRows({MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerNote>()});
    AddRows({FightEffects::RowOf<FightEffectNote>()});
    AddRows({SkillResults::RowOf<SkillResultNote>()});
  }
  BuffTest() {
    for (const TypeList& confs : {BuffResults::Confs(), BuffTriggers::Confs(), MDynamicBuffResults::Confs(),
                                  MDynamicBuffTriggers::Confs(), FightEffects::Confs(), SkillResults::Confs()})
      RegisterTypes(confs);
  }

  // Each adds a buff's row with a new id, and returns the id. RowOf is for several results.
  int Row(std::string_view kind, std::string_view columns, std::string_view row = "") {
    return NewRow("buff", kind, columns, row);
  }
  int RowOf(std::string_view results, std::string_view row = "") { return NewBuffOf("buff", results, row); }
  // The hero is the caster, whoever carries the buff. Returns the id of the new buff, or 0 if none
  // remains to be named: the start was refused, the buff ended inside it, an older one took the
  // stack, or the carrier is dead.
  int Add(Fighter& who, int id, int extraStackCount = 0) {
    BuffParams params;
    params.extraStackCount = extraStackCount;
    return BuffManager::AddBuff(who, id, 1, RoleSnapshot(hero), params);
  }
  std::string Take() { return std::exchange(log, {}); }

  Fighter& hero = Hero();
  Fighter& monster = Monster({3, 0, 0});
};

// How buffs start and end

TEST_F(BuffTest, PartsStartAndEndInOrderAndARefusedStartReachesThemAll) {
  Lua(R"(
    function parts(result, trigger)
      local function note(name, act) return {type = trigger, name = name, act = act} end
      return result("Note", {name = "R0", triggerConfs = {note("A"), note("B", "refuse"), note("C")}}),
             result("Note", {name = "R1", triggerConfs = {note("D")}})
    end)");
  // B refuses, so C, R0, D and R1 never start, yet they are stopped and cleared like the rest.
  // Here the triggers start before their result, and everything is stopped before anything is
  // cleared.
  EXPECT_EQ(Add(monster, RowOf("parts(plain, 'BuffTriggerConfNote')")), 0);
  EXPECT_EQ(Take(), "+A +B xA xB xC xR0 xD xR1 -A -B -C -R0 -D -R1 ");
  // With the dynamic kind the result starts before its triggers, and R0 is stopped and cleared
  // with its triggers before R1 is touched.
  EXPECT_EQ(Add(monster, NewBuffOf("dyn", "parts(dynamic, 'MDynamicBuffTriggerConfNote')")), 0);
  EXPECT_EQ(Take(), "+R0 +A +B xA xB xC xR0 -A -B -C -R0 xD xR1 -D -R1 ");
  // An ended buff may stay in the list until the next tick removes it.
  EXPECT_EQ(monster.buffComponent->buffDatas.size(), 1u);
  Tick(50);
  EXPECT_TRUE(monster.buffComponent->buffDatas.empty());
}

TEST_F(BuffTest, AResultMayEndItsBuffInsideItsStart) {
  const int id = RowOf("plain('Note', {name = 'A', act = 'finish'}), plain('Note', {name = 'B'})");
  EXPECT_EQ(Add(monster, id), 0);
  // B gets its stop and its clearing without ever having started.
  EXPECT_EQ(Take(), "+A .A .B -A -B ");
}

TEST_F(BuffTest, AFaultyResultLeavesNoOtherUndone) {
  const int id = RowOf("plain('Faulty', {}), plain('Note', {name = 'A'})", "replaceType = 4");
  const int gid = Add(monster, id);
  // Faulty throws while it stacks, and again in the stop and the clearing below. Note comes after
  // it in the row and still gets both calls; the single "+A" shows that no second buff began.
  EXPECT_EQ(Add(monster, id), 0) << "the older one takes the stack";
  BuffManager::RemoveBuffByGID(monster, gid);
  EXPECT_EQ(Take(), "+A xA -A ");
}

TEST_F(BuffTest, AnEndedBuffShowsNothingMore) {
  const int id = Row("Note", "name = 'A'", "iconID = 'icon'");
  Add(monster, id);
  // Holds the buff itself, so it can still be used after it has ended.
  const Ref<BuffData> buff = monster.buffComponent->buffDatas[0];
  BuffManager::StopBuff(*buff);
  int told = 0;
  // Set after the stop, so only what the change of the stack would show is counted.
  monster.buffComponent->SetBuffDisplayChangedFunction([&told](BuffDisplayInfo*) { ++told; });
  BuffManager::ChangeStackCountBuff(*buff, 3, 3, true);
  EXPECT_EQ(told, 0);
  Take();
}

TEST_F(BuffTest, AKindThatDoesNotExistDropsAllResultsAndAWrongRecordOnlyItself) {
  // Attribute 3 is MaxHP and 5 is Atk. No result of kind 106 and no trigger of kind 1000 exists,
  // and either drops all results of its row, so MaxHP stays. In `wrong` only the incomplete first
  // record is dropped, and the 100 attack of the second still counts. All three buffs are added
  // nevertheless.
  const int unknown = RowOf("plain('AttrChange', {attrs = {3, 100}}), {resultType = 106}");
  const int noTriggers =
      Row("AttrChange", "attrs = {3, 100}, triggerConfs = {{type = 'BuffTriggerConfAdd'}, {triggerType = 1000}}");
  const int wrong = RowOf("{resultType = 2}, plain('AttrChange', {attrs = {5, 100}})");
  const int atk = AttrOf(hero, AttrType::Atk), maxHP = AttrOf(hero, AttrType::MaxHP);
  for (const int id : {unknown, noTriggers, wrong}) EXPECT_NE(Add(hero, id), 0);
  EXPECT_EQ(AttrOf(hero, AttrType::MaxHP), maxHP);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), atk + 100);
}

// Attributes

TEST_F(BuffTest, AttributesFollowWhatTheyHangOnAndGoWithTheBuff) {
  // The whole table is compared at the end of each case, so a leftover in any attribute shows.
  const AttrTable before = hero.attrComponent->attrs;
  // The ratio is a part of 10000: 5002 sets 2501 HP, just above half.
  const auto setHP = [&](int ratio) { AttrManager::SetHP(hero, PartOf(5000, ratio), 0); };
  const auto move = [&] { hero.SetPosition(hero.GetPosition() + Vector3{0.02f, 0, 0}); };

  // Fires every 100 ms, so 6 ticks add 3 * 500.
  const int growing =
      Row("AttrChange", "attrs = {5, 500}, triggerConfs = {{type = 'BuffTriggerConfTime', time = 100}}");
  // At half HP 5000 is lost, which is five times 1000, but maxCount holds the gain at 3 * 10.
  // Above the limit the buff gives nothing.
  const int byHP = Row("AttrChangeByHP", "hpRatioLTE = 5000, hpLostRatio = 1000, maxCount = 3, attrs = {5, 10}");
  const int always = Row("AttrChangeByHP", "attrs = {5, 7}");
  // The gain outlasts the movement by 100 ms: one tick at rest keeps it, the second ends it.
  const int moving = Row("AttrChangeByMoveState", "restStartTime = 100, attrs = {5, 1}");
  // The first point comes one interval after the 100 ms of rest, at the third tick. More rest adds
  // up to 3, and a movement takes all of it.
  const int resting =
      Row("AttrChangeByRestState", "restStartTime = 100, restInterval = 50, maxCount = 3, attrs = {5, 1}");
  const struct {
    int buff;
    std::vector<std::pair<std::function<void()>, int>> steps;  // an event, and the attack that the buff gives after it
  } cases[] = {
      {growing, {{[&] { Ticks(6); }, 1500}}},
      {byHP,
       {{[&] { setHP(6000); }, 0}, {[&] { setHP(5000); }, 30}, {[&] { setHP(5002); }, 0}, {[&] { setHP(10000); }, 0}}},
      {always, {{[&] { setHP(100); }, 7}, {[&] { setHP(10000); }, 7}}},
      {moving,
       {{[&] { Ticks(1); }, 0},
        {[&] { move(), Ticks(1); }, 1},
        {[&] { Ticks(1); }, 1},
        {[&] { Ticks(1); }, 0},
        {[&] { move(), Ticks(1); }, 1}}},
      {resting,
       {{[&] { Ticks(2); }, 0}, {[&] { Ticks(1); }, 1}, {[&] { Ticks(9); }, 3}, {[&] { move(), Ticks(1); }, 0}}},
  };
  for (const auto& [buff, steps] : cases) {
    const int gid = Add(hero, buff);
    int step = 0;
    // The steps of a case follow on from one another under the same buff.
    for (const auto& [act, gain] : steps) {
      act();
      EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000 + gain) << "buff " << buff << ", step " << ++step;
    }
    BuffManager::RemoveBuffByGID(hero, gid);
    EXPECT_EQ(hero.attrComponent->attrs, before) << "buff " << buff;
  }
}

TEST_F(BuffTest, StacksGrowWithEachAddAndRestartTheTime) {
  // An add while the buff runs raises the stack instead of making a second buff.
  const int id = Row("AttrChangeStack", "attrs = {5, 100}, stackMaxCount = 3", "replaceType = 4, totalTime = 1000");
  EXPECT_NE(Add(hero, id), 0);
  for (const int gain : {100, 200, 300, 300}) {
    EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000 + gain);
    // 15 ticks are 750 ms of the 1000, so without a restart by each add the buff would be gone
    // during the second wait.
    Ticks(15);
    EXPECT_EQ(Add(hero, id), 0);
  }
  // After the last add 950 ms change nothing, and the next tick ends all stacks together.
  Ticks(19);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1300);
  Tick(50);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);

  for (const bool isStacked : {false, true}) {
    if (isStacked) Add(hero, id);
    // One stack plus INT32_MAX more does not fit an int, yet the count must stop at 3, both for a
    // new buff and on top of a running one. The 20 ticks then let the buff run out before the next
    // round.
    Add(hero, id, INT32_MAX);
    EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1300) << isStacked;
    Ticks(20);
  }
}

TEST_F(BuffTest, StacksWaitForTheFirstFiring) {
  const int id = Row("AttrChangeStack",
                     "attrs = {5, 100}, stackMaxCount = 3, triggerConfs = {{type = 'BuffTriggerConfTime', time = 100}}",
                     "replaceType = 4");
  Add(hero, id);
  // This add comes before the first firing and brings nothing: 100 ms later the gain is 100, not
  // 200. Once the buff has fired, an add counts at once.
  Add(hero, id);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);
  Ticks(2);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1100);
  Add(hero, id);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1200);
}

TEST_F(BuffTest, AnAttributeMayRaiseTheVeryEventItFollows) {
  const int id = Row("AttrChangeByHP", "hpRatioLTE = 9000, attrs = {3, 5000}");
  const int gid = Add(hero, id);
  // 4000 of 5000 is a ratio of 8000, below the limit. Raising MaxHP to 10000 makes it 4000 and
  // raises the same event while the buff is still handling it; a second gain would show as 15000.
  AttrManager::SetHP(hero, 4000, 0);  // the buff raises MaxHP, which lowers the ratio further
  EXPECT_EQ(AttrOf(hero, AttrType::MaxHP), 10000);
  BuffManager::RemoveBuffByGID(hero, gid);
  EXPECT_EQ(AttrOf(hero, AttrType::MaxHP), 5000);
}

TEST_F(BuffTest, ADebuffThatItsOwnAttributesEndLeavesNothing) {
  // The second pair forbids debuffs and so ends this one halfway through its own list. The 100
  // before it must be taken back, and the 10 after it must not stay behind.
  const int id = Row("AttrChange", "attrs = {A.Atk, 100, A.NoDebuff, 1, A.Atk, 10}", "isDebuff = true");
  EXPECT_TRUE(hero.buffComponent->buffDatas.empty());
  Add(hero, id);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);
  EXPECT_EQ(AttrOf(hero, AttrType::NoDebuff), 0);
}

TEST_F(BuffTest, AttributesFollowSpeedAndFollowerCountAndMaxHPCanBeFixed) {
  Lua("rows.table_battleattribute = {[1] = {id = 1, moveSpeed = 400}}");
  // Links the hero to the row above, whose speed of 400 is the base that the buff compares with.
  hero.attrComponent.Get()->id = 1;
  AttrManager::SetAttr(hero, AttrType::MoveSpeed, 500);
  const int speed = Add(hero, Row("AttrChangeByMoveSpeed", "atkRatio = 1000"));
  // 500 is a quarter above 400, which gives a quarter of 1000. Below the base the gain is 0 and
  // not negative, and at 800 it is the full 1000.
  EXPECT_EQ(AttrOf(hero, AttrType::AtkRatio), 250);
  AttrManager::SetAttr(hero, AttrType::MoveSpeed, 300);
  EXPECT_EQ(AttrOf(hero, AttrType::AtkRatio), 0);
  AttrManager::SetAttr(hero, AttrType::MoveSpeed, 800);
  EXPECT_EQ(AttrOf(hero, AttrType::AtkRatio), 1000);
  BuffManager::RemoveBuffByGID(hero, speed);
  EXPECT_EQ(AttrOf(hero, AttrType::AtkRatio), 0);

  auto& band = AddHeroBlackboard(hero);
  // The mask 16 counts the two SoldierIce but not the SoldierBomb, so the gain is 2 * 10.
  Add(hero, Row("AttrChangeBySoliderCount", "soldierUnitTypes = 16, attrs = {5, 10}"));
  std::vector<Fighter*> followers;
  for (const auto type : {FightUnitType::SoldierIce, FightUnitType::SoldierBomb, FightUnitType::SoldierIce}) {
    followers.push_back(&AddFighter(FightCampType::Green, type));
    AddQuilbitBlackboard(*followers.back());
    band.AddQuilbit(*followers.back());
  }
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1020);
  band.RemoveQuilbit(*followers[0]);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1010);

  const int first = Add(hero, Row("MaxHPFixedValue", "fixedValue = 300"));
  const int second = Add(hero, Row("MaxHPFixedValue", "fixedValue = 200"));
  // With the newer value gone the older one applies again; only without both does the normal
  // maximum return.
  BuffManager::RemoveBuffByGID(hero, second);
  EXPECT_EQ(AttrOf(hero, AttrType::FinalMaxHP), 300);
  BuffManager::RemoveBuffByGID(hero, first);
  EXPECT_EQ(AttrOf(hero, AttrType::FinalMaxHP), 5000);
}

// Heals, damage and casts

TEST_F(BuffTest, HealsGoAsFarAsTheyMay) {
  // Gives heals half as much again and 10 more, but only those whose row asks for it.
  AttrManager::ModifyAttr(hero, AttrType::HPExtraRatio, 5000);
  AttrManager::ModifyAttr(hero, AttrType::HPExtraValue, 10);
  // Case by case: 100 plus a tenth of 5000 would reach 5000 but stops at the limit of 4500; 200 *
  // 1.5 + 10 = 310; HP already above the limit is not lowered to it; a negative value cancels the
  // whole heal, ratio included; and a full heal stops at MaxHP.
  const struct {
    const char* columns;
    int hp, healed;
  } cases[] = {
      {"hpValue = 100, hpRatio = 1000, hpRatioTopLimit = 9000", 4400, 4500},
      {"hpValue = 200, isUseHPExtraRatio = true", 1000, 1310},
      {"hpValue = 100, hpRatioTopLimit = 1000", 600, 600},
      {"hpValue = -1, hpRatio = 1000", 1000, 1000},
      {"hpRatio = 10000", 1000, 5000},
  };
  for (const auto& [columns, hp, healed] : cases) {
    const int id = Row("HPAdd", columns);
    AttrManager::SetHP(hero, hp, 0);
    Add(hero, id);
    EXPECT_EQ(AttrOf(hero, AttrType::HP), healed) << columns;
  }
}

TEST_F(BuffTest, AHealBeforeDeathSavesItsCarrier) {
  const int id = Row("HPAdd", "hpValue = 700, triggerConfs = { {type = 'BuffTriggerConfBeforeDead'}}");
  Add(monster, id);
  // Two copies, to show that the second does not heal to 1400.
  Add(monster, id);
  AttrManager::KillEntity(monster, false, hero.CharacterID);
  EXPECT_FALSE(AttrManager::IsDead(monster));
  EXPECT_EQ(AttrOf(monster, AttrType::HP), 700) << "the second one finds it saved";
}

TEST_F(BuffTest, AHealMayArmItsTriggerAgain) {
  Add(hero,
      Row("HPAdd", "hpRatio = 5000, triggerConfs = { {type = 'BuffTriggerConfHPRatioLessEqualThen', hpRatio = 3000}}"));
  // 1500 is exactly 3000 of 10000 and still counts. The heal to 4000 leaves that range while the
  // trigger is still firing, and this must arm it for the next drop.
  for (const int hp : {1500, 1000}) {
    AttrManager::SetHP(hero, hp, 0);
    EXPECT_EQ(AttrOf(hero, AttrType::HP), hp + 2500);
  }
}

TEST_F(BuffTest, TheCasterHearsOfItsBuffsDamage) {
  std::vector<int> damage;
  // Registered on the hero, although the monster is the one that is hurt.
  const auto listener = FightEventManager::RegisterEntityEvent(hero, [&damage](FightEventArgsDamage& args) {
    damage.push_back(args.damageResults[0].hpValue);
    EXPECT_EQ(args.damageSourceType, DamageSourceType::Buff);
  });
  Add(monster, Row("CauseDamage",
                   "damageValue = 40, realDamageValue = 2, triggerConfs = {{type = 'BuffTriggerConfTime', time = 50, "
                   "count = 2}}"));
  Ticks(4);
  FightEventManager::UnregisterEntityEvent(hero, listener);
  // Each firing deals 40 + 2, and count = 2 ends it after two, though the ticks would allow four.
  EXPECT_EQ(damage, (std::vector{42, 42}));
  EXPECT_EQ(AttrOf(monster, AttrType::HP), 5000 - 84);
}

TEST_F(BuffTest, ABurnUsesUpItsStacks) {
  Fighter& target = Monster({}, {{AttrType::MaxHP, 100}, {AttrType::MaxShield, 25}});
  AttrManager::SetShield(target, 25);
  const int id = Row("NormalBurn", "stackMaxCount = 5, triggerInterval = 120, hpCost = 10",
                     "replaceType = 4, finishEffectConfs = {{type = 'FightEffectConfEnd', name = 'end'}}");
  int damages = 0;
  FightEventManager::RegisterEntityEvent(
      hero, [&](FightEventArgsDamage& args) { damages += args.damageSourceType == DamageSourceType::Buff; });
  // One stack and two extra ones make three.
  Add(target, id, 2);
  std::vector<int> hp;
  for (int tick = 1; tick <= 15; ++tick) {
    Tick(50);
    // Comes after the first burn has used up one stack and brings the count back to three.
    if (tick == 4) EXPECT_EQ(Add(target, id), 0);
    if (tick % 3 == 0) hp.push_back(AttrOf(target, AttrType::HP));
  }
  // Each burn costs 10 a stack and uses one up. The first takes 30, of which the shield absorbs
  // 25, leaving 95. With the added stack the second takes 30 again, then 20 and 10 follow. The
  // last stack ends the buff, so the HP stays at 35.
  EXPECT_EQ(hp, (std::vector{95, 65, 45, 35, 35}));
  EXPECT_EQ(damages, 4);
  EXPECT_TRUE(target.buffComponent->buffDatas.empty());
  EXPECT_EQ(Take(), "") << "it was cancelled";
}

TEST_F(BuffTest, OnlyANormalEndFiresTheEndEffects) {
  // RemoveSelf ends the buff inside its start, so the nameless effect of the result after it must
  // not fire in either case. The braces are halved by fmt, those in the first piece and in the
  // second.
  const auto end = [this](bool isFinish) {
    return RowOf(fmt::format("plain('RemoveSelf', {{isFinish = {}}}), "
                             "plain('Common', {{effectConfs = {{{{type = 'FightEffectConfEnd'}}}}}})",
                             isFinish),
                 "finishEffectConfs = {{type = 'FightEffectConfEnd', name = 'end'}}, "
                 "finishCasterEffectConfs = {{type = 'FightEffectConfEnd', name = 'end'}}");
  };
  Add(monster, end(true));
  // The first effect is cast by the carrier, the second by the one who cast the buff.
  EXPECT_EQ(Take(), fmt::format("end by {} end by {} ", monster.CharacterID, hero.CharacterID));
  Add(monster, end(false));
  EXPECT_EQ(Take(), "");
}

TEST_F(BuffTest, ABuffMayKillItsCarrierFromItsTimer) {
  const int id = RowOf(
      "plain('AttrChange', {attrs = {A.NoMove, 1}}), "
      "plain('KillSelf', {isForce = true, triggerConfs = {{type = 'BuffTriggerConfTime', time = 200, count = 1}}})",
      "finishEffectConfs = {{type = 'FightEffectConfEnd', name = 'end'}}");
  std::vector<int> killers;
  FightEventManager::RegisterEntityEvent(
      monster, [&killers](FightEventArgsAfterDead& args) { killers.push_back(args.casterGID); });
  Add(monster, id);
  Ticks(3);
  EXPECT_EQ(AttrOf(monster, AttrType::NoMove), 1);
  // The fourth tick completes the 200 ms. The carrier dies in the middle of its buff's own timer,
  // and the attribute of the other result is taken back as well.
  Tick(50);
  EXPECT_EQ(AttrOf(monster, AttrType::HP), 0);
  EXPECT_EQ(AttrOf(monster, AttrType::NoMove), 0);
  // The death is put down to nobody, neither the carrier nor the caster of the buff.
  EXPECT_EQ(killers, std::vector{0});
  EXPECT_EQ(Take(), "") << "no end effects";
  // A dead fighter takes no buff, and the old timer does not kill it again.
  EXPECT_EQ(Add(monster, id), 0);
  Ticks(10);
  EXPECT_EQ(killers.size(), 1u);
}

TEST_F(BuffTest, ExtraCastsCountButBringNoOthers) {
  Lua("skill(1, 'Told') skill(2, 'Told', {}, {skillType = 0})");
  const struct {
    int count, extraSkill;
    const char* casts;  // ids of the skills: five casts by the hero and the extra ones
  } cases[] = {{2, 2, "111211"}, {2, 1, "1111111"}, {0, 1, "1111111111"}};
  for (const auto& [count, extraSkill, casts] : cases) {
    const int gid = Add(hero, Row("CastSkillPerCastCount",
                                  fmt::format("skillType = 2, count = {}, skillIDs = {{{}}}", count, extraSkill)));
    for (int i = 0; i < 5; ++i) SkillManager::CastHandsOffSkill(hero, 1, {}, Forward, {}, 0);
    EXPECT_EQ(Take(), casts);
    BuffManager::RemoveBuffByGID(hero, gid);
  }
}

TEST_F(BuffTest, ARowThatFeedsItselfWithoutEndLeavesTheFightGoing) {
  Lua("skill(1, 'Told')");
  // Casting skill 1 starts this buff's trigger, which casts skill 1 again.
  const int caster = Row("Common",
                         "triggerConfs = {{type = 'BuffTriggerConfSkillStart'}}, effectConfs = {{type = "
                         "'FightEffectConfSkillCommon', skillID = 1, probability = 10000}}");
  // Rows are numbered from 101, so this second one has the id 102 and adds itself.
  const int adder =
      Row("Common", "effectConfs = {{type = 'FightEffectConfBuffCommonSelf', buffIDs = {102}, probability = 10000}}");
  Add(hero, caster);
  SkillManager::CastHandsOffSkill(hero, 1, {}, Forward, {}, 0);
  // Each cast logs one character, so the length is the number of casts. The bounds are wide
  // because only a stop within reason matters, not the exact number.
  EXPECT_NEAR(Take().size(), 200, 50);
  Tick(50);
  SkillManager::CastHandsOffSkill(hero, 1, {}, Forward, {}, 0);
  EXPECT_EQ(Take(), "1") << "the others still run, but the hero's own cast always begins";
  Add(monster, adder);
  EXPECT_NEAR(monster.buffComponent->buffDatas.size(), 150, 50);
}

TEST_F(BuffTest, AnIdleFighterCastsItsSkillAtOnce) {
  Lua("skill(1)");
  auto& notes = AddHeroBlackboard(hero);
  // The skill that the buff will release; it has to be set before the buff is added.
  notes.CurrentSkill = SkillManager::GetSkill(1);
  const int id = Row("ReleaseSkillImmediately", "isNeedTarget = true");
  // Sets both states anew on each call, so the outcome of one does not carry over into the next,
  // then adds the buff and returns the state it led to.
  const auto stateAfter = [&](CharacterStateType subState) {
    hero.CharacterState = static_cast<int>(CharacterStateType::Battle);
    hero.CharacterSubState = static_cast<int>(subState);
    Add(hero, id);
    return static_cast<CharacterStateType>(hero.CharacterSubState);
  };
  EXPECT_EQ(stateAfter(CharacterStateType::Idle), CharacterStateType::Idle) << "without a target";
  notes.SetTarget(&monster);
  // With a target but in the middle of a charge, the hero is not interrupted; only from Idle does
  // it go on to Fight.
  EXPECT_EQ(stateAfter(CharacterStateType::Charge), CharacterStateType::Charge);
  EXPECT_EQ(stateAfter(CharacterStateType::Idle), CharacterStateType::Fight);
  EXPECT_EQ(notes.GetTarget(), &monster);
}

}  // namespace
}  // namespace Mordane
