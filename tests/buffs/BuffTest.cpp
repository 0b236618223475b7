#include "fight/battle/Blackboard.h"
#include "fight/records/BuffResult.h"
#include "game/FightFixture.h"
#include "kits/dog/Events.h"
#include "math/Ratio.h"
#include "presentation/TimelineManager.h"

namespace Mordane {
namespace {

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

template <class Base, class C, class... Owner>
struct Note final : Base {
  using Conf = C;
  Note(Owner... owner, C& itsConf) : Base(owner..., itsConf), conf(itsConf) {}
  const C& conf;
  void Add(std::string_view what) const { log += fmt::format("{}{} ", what, conf.name); }
  bool OnStart(BuffData& buff) override {
    Add("+");
    if (conf.act == "finish") BuffManager::FinishBuff(buff);
    return conf.act != "refuse";
  }
  void OnStop(BuffData& buff) override { Add(buff.isFinish ? "." : "x"); }
  void OnClear(BuffData&) override { Add("-"); }
};
using BuffResultNote = Note<BuffResultBase, BuffResultConfNote>;
using BuffTriggerNote = Note<BuffTriggerBase, BuffTriggerConfNote, BuffResultBase&>;

// A result that starts, and throws in every later call.
struct BuffResultConfFaulty : BuffResultConfOf<-31> {};
DESCRIBE(BuffResultConfFaulty)
struct BuffResultFaulty final : BuffResultBase {
  using Conf = BuffResultConfFaulty;
  explicit BuffResultFaulty(Conf& conf) : BuffResultBase(conf) {}
  void OnStack(BuffData&, int, const BuffParams&) override { throw std::runtime_error("on purpose"); }
  void OnStop(BuffData&) override { throw std::runtime_error("on purpose"); }
  void OnClear(BuffData&) override { throw std::runtime_error("on purpose"); }
};

// An effect that logs its name and its caster.
struct FightEffectConfEnd : FightEffectConfOf<-30> {
  std::string name;
};
DESCRIBE(FightEffectConfEnd, name)
struct FightEffectNote final : FightEffectBase {
  using Conf = FightEffectConfEnd;
  explicit FightEffectNote(Conf& itsConf) : conf(itsConf) {}
  const Conf& conf;
  void OnTrigger(Battle&, const FightEffectParams& params) override {
    log += fmt::format("{} by {} ", conf.name, params.casterSnapshot.gid);
  }
};

// A skill that only logs its id and announces its start.
struct SkillResultConfTold : SkillResultConfOf<-30> {};
DESCRIBE(SkillResultConfTold)
struct SkillResultNote final : SkillResultBase {
  using Conf = SkillResultConfTold;
  SkillResultNote(Skill& owner, Conf&) : SkillResultBase(owner) {}
  bool OnStartHandsOff(Battle& battle, const RoleSnapshot& caster, SkillData& cast, const SkillParams&) override {
    log += std::to_string(skill.GetID());
    skill.OnSkillStart(*battle.GetCharacter(caster.gid), cast, {}, Forward, {}, 0);
    return true;
  }
};

class BuffTest : public FightTest {
 protected:
  static void SetUpTestSuite() {
    AddRows({BuffResults::RowOf<BuffResultNote>(), BuffResults::RowOf<BuffResultFaulty>()});
    AddRows({BuffTriggers::RowOf<BuffTriggerNote>()});
    AddRows({FightEffects::RowOf<FightEffectNote>()});
    AddRows({SkillResults::RowOf<SkillResultNote>()});
  }
  BuffTest() {
    for (const TypeList& confs :
         {BuffResults::Confs(), BuffTriggers::Confs(), FightEffects::Confs(), SkillResults::Confs()})
      RegisterTypes(confs);
    Lua(R"(
      rows.table_buff = {}
      local lastID = 0
      -- A row with these results, which fire when the buff is added unless they have triggers of their own.
      function Buff(results, row)
        row = row or {}
        for _, result in ipairs(results) do
          result.triggerConfs = result.triggerConfs or {{type = "BuffTriggerConfAdd"}}
        end
        lastID = lastID + 1
        row.id, row.addProbability, row.resultConfs = lastID, 10000, results
        rows.table_buff[lastID] = row
      end)");
  }

  // Adds a buff's row from the arguments of the Lua function Buff above. Returns the buff's id.
  int Row(std::string_view arguments) {
    Lua(fmt::format("Buff({})", arguments));
    return ++rowCount;
  }
  int Add(Character& who, int id, int extraStackCount = 0) {
    BuffParams params;
    params.extraStackCount = extraStackCount;
    return BuffManager::AddBuff(who, id, 1, RoleSnapshot(hero), params);
  }
  int Get(const Character& who, AttrType type) { return who.attrComponent->GetAttr(type); }
  std::string Take() { return std::exchange(log, {}); }

  Character& hero = Hero();
  Character& monster = Monster({3, 0, 0});
  int rowCount = 0;
};

// How buffs start and end

TEST_F(BuffTest, ARefusedStartReachesEveryPart) {
  const int id = Row(R"({
    {type = "BuffResultConfNote", name = "R0", triggerConfs = {
      {type = "BuffTriggerConfNote", name = "A"}, {type = "BuffTriggerConfNote", name = "B", act = "refuse"},
      {type = "BuffTriggerConfNote", name = "C"}}},
    {type = "BuffResultConfNote", name = "R1", triggerConfs = {{type = "BuffTriggerConfNote", name = "D"}}}})");
  EXPECT_EQ(Add(monster, id), 0);
  EXPECT_EQ(Take(), "+A +B xA xB xC xR0 xD xR1 -A -B -C -R0 -D -R1 ");
  EXPECT_EQ(monster.buffComponent->buffDatas.size(), 1u);
  Tick(50);
  EXPECT_TRUE(monster.buffComponent->buffDatas.empty());
}

TEST_F(BuffTest, AResultMayEndItsBuffInsideItsStart) {
  const int id = Row(R"({{type = "BuffResultConfNote", name = "A", act = "finish"},
                         {type = "BuffResultConfNote", name = "B"}})");
  EXPECT_EQ(Add(monster, id), 0);
  EXPECT_EQ(Take(), "+A .A .B -A -B ");
}

TEST_F(BuffTest, AFaultyResultLeavesNoOtherUndone) {
  const int id = Row(R"({{type = "BuffResultConfFaulty"}, {type = "BuffResultConfNote", name = "A"}},
                        {replaceType = 4})");
  const int gid = Add(monster, id);
  EXPECT_EQ(Add(monster, id), 0) << "the older one takes the stack";
  BuffManager::RemoveBuffByGID(monster, gid);
  EXPECT_EQ(Take(), "+A xA -A ");
}

TEST_F(BuffTest, AnEndedBuffShowsNothingMore) {
  const int id = Row(R"({{type = "BuffResultConfNote", name = "A"}}, {iconID = "icon"})");
  Add(monster, id);
  const Ref<BuffData> buff = monster.buffComponent->buffDatas[0];
  BuffManager::StopBuff(*buff);
  int told = 0;
  monster.buffComponent->SetBuffDisplayChangedFunction([&told](BuffDisplayInfo*) { ++told; });
  BuffManager::ChangeStackCountBuff(*buff, 3, 3, true);
  EXPECT_EQ(told, 0);
  Take();
}

TEST_F(BuffTest, AKindThatDoesNotExistDropsAllResultsAndAWrongRecordOnlyItself) {
  const int unknown = Row(R"({{type = "BuffResultConfAttrChange", attrs = {3, 100}}, {resultType = 106}})");
  const int noTriggers = Row(R"({{type = "BuffResultConfAttrChange", attrs = {3, 100},
                                  triggerConfs = {{type = "BuffTriggerConfAdd"}, {triggerType = 1000}}}})");
  const int wrong = Row(R"({{resultType = 2}, {type = "BuffResultConfAttrChange", attrs = {5, 100}}})");
  const int atk = Get(hero, AttrType::Atk), maxHP = Get(hero, AttrType::MaxHP);
  for (const int id : {unknown, noTriggers, wrong}) EXPECT_NE(Add(hero, id), 0);
  EXPECT_EQ(Get(hero, AttrType::MaxHP), maxHP);
  EXPECT_EQ(Get(hero, AttrType::Atk), atk + 100);
}

// Attributes

TEST_F(BuffTest, AttributesFollowWhatTheyHangOnAndGoWithTheBuff) {
  const AttrTable before = hero.attrComponent->attrs;
  const auto setHP = [&](int ratio) { AttrManager::SetHP(hero, PartOf(5000, ratio), 0); };
  const auto move = [&] { hero.SetPosition(hero.GetPosition() + Vector3{0.02f, 0, 0}); };

  const int growing = Row(R"({{type = "BuffResultConfAttrChange", attrs = {5, 500},
                               triggerConfs = {{type = "BuffTriggerConfTime", time = 100}}}})");
  const int byHP = Row(R"({{type = "BuffResultConfAttrChangeByHP", hpRatioLTE = 5000, hpLostRatio = 1000, maxCount = 3,
                            attrs = {5, 10}}})");
  const int always = Row(R"({{type = "BuffResultConfAttrChangeByHP", attrs = {5, 7}}})");
  const int moving = Row(R"({{type = "BuffResultConfAttrChangeByMoveState", restStartTime = 100, attrs = {5, 1}}})");
  const int resting = Row(R"({{type = "BuffResultConfAttrChangeByRestState", restStartTime = 100, restInterval = 50,
                               maxCount = 3, attrs = {5, 1}}})");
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
    for (const auto& [act, gain] : steps) {
      act();
      EXPECT_EQ(Get(hero, AttrType::Atk), 1000 + gain) << "buff " << buff << ", step " << ++step;
    }
    BuffManager::RemoveBuffByGID(hero, gid);
    EXPECT_EQ(hero.attrComponent->attrs, before) << "buff " << buff;
  }
}

TEST_F(BuffTest, StacksGrowWithEachAddAndRestartTheTime) {
  const int id = Row(R"({{type = "BuffResultConfAttrChangeStack", attrs = {5, 100}, stackMaxCount = 3}},
                        {replaceType = 4, totalTime = 1000})");
  EXPECT_NE(Add(hero, id), 0);
  for (const int gain : {100, 200, 300, 300}) {
    EXPECT_EQ(Get(hero, AttrType::Atk), 1000 + gain);
    Ticks(15);
    EXPECT_EQ(Add(hero, id), 0);
  }
  Ticks(19);
  EXPECT_EQ(Get(hero, AttrType::Atk), 1300);
  Tick(50);
  EXPECT_EQ(Get(hero, AttrType::Atk), 1000);
}

TEST_F(BuffTest, StacksWaitForTheFirstFiring) {
  const int id = Row(R"({{type = "BuffResultConfAttrChangeStack", attrs = {5, 100}, stackMaxCount = 3,
                          triggerConfs = {{type = "BuffTriggerConfTime", time = 100}}}}, {replaceType = 4})");
  Add(hero, id);
  Add(hero, id);
  EXPECT_EQ(Get(hero, AttrType::Atk), 1000);
  Ticks(2);
  EXPECT_EQ(Get(hero, AttrType::Atk), 1100);
  Add(hero, id);
  EXPECT_EQ(Get(hero, AttrType::Atk), 1200);
}

TEST_F(BuffTest, AnAttributeMayRaiseTheVeryEventItFollows) {
  const int id = Row(R"({{type = "BuffResultConfAttrChangeByHP", hpRatioLTE = 9000, attrs = {3, 5000}}})");
  const int gid = Add(hero, id);
  AttrManager::SetHP(hero, 4000, 0);  // the buff raises MaxHP, which lowers the ratio further
  EXPECT_EQ(Get(hero, AttrType::MaxHP), 10000);
  BuffManager::RemoveBuffByGID(hero, gid);
  EXPECT_EQ(Get(hero, AttrType::MaxHP), 5000);
}

TEST_F(BuffTest, ADebuffThatItsOwnAttributesEndLeavesNothing) {
  const int id = Row(fmt::format(R"({{{{type = "BuffResultConfAttrChange", attrs = {{5, 100, {}, 1, 5, 10}}}}}},
                                    {{isDebuff = true}})",
                                 static_cast<int>(AttrType::NoDebuff)));
  EXPECT_TRUE(hero.buffComponent->buffDatas.empty());
  Add(hero, id);
  EXPECT_EQ(Get(hero, AttrType::Atk), 1000);
  EXPECT_EQ(Get(hero, AttrType::NoDebuff), 0);
}

TEST_F(BuffTest, AttributesFollowSpeedAndFollowerCountAndMaxHPCanBeFixed) {
  Lua("rows.table_battleattribute = {[1] = {id = 1, moveSpeed = 400}}");
  hero.attrComponent.Get()->id = 1;
  AttrManager::SetAttr(hero, AttrType::MoveSpeed, 500);
  const int speed = Add(hero, Row(R"({{type = "BuffResultConfAttrChangeByMoveSpeed", atkRatio = 1000}})"));
  EXPECT_EQ(Get(hero, AttrType::AtkRatio), 250);
  AttrManager::SetAttr(hero, AttrType::MoveSpeed, 300);
  EXPECT_EQ(Get(hero, AttrType::AtkRatio), 0);
  AttrManager::SetAttr(hero, AttrType::MoveSpeed, 800);
  EXPECT_EQ(Get(hero, AttrType::AtkRatio), 1000);
  BuffManager::RemoveBuffByGID(hero, speed);
  EXPECT_EQ(Get(hero, AttrType::AtkRatio), 0);

  auto& band = static_cast<HeroBlackboard&>(hero.AddHeroBlackboard());
  Add(hero, Row(R"({{type = "BuffResultConfAttrChangeBySoliderCount", soldierUnitTypes = 16, attrs = {5, 10}}})"));
  std::vector<Character*> followers;
  for (const auto type : {FightUnitType::SoldierIce, FightUnitType::SoldierBomb, FightUnitType::SoldierIce}) {
    followers.push_back(&Fighter(FightCampType::Green, type));
    followers.back()->AddQuilbitBlackboard();
    band.AddQuilbit(*followers.back());
  }
  EXPECT_EQ(Get(hero, AttrType::Atk), 1020);
  band.RemoveQuilbit(*followers[0]);
  EXPECT_EQ(Get(hero, AttrType::Atk), 1010);

  const int first = Add(hero, Row(R"({{type = "BuffResultConfMaxHPFixedValue", fixedValue = 300}})"));
  const int second = Add(hero, Row(R"({{type = "BuffResultConfMaxHPFixedValue", fixedValue = 200}})"));
  BuffManager::RemoveBuffByGID(hero, second);
  EXPECT_EQ(Get(hero, AttrType::FinalMaxHP), 300);
  BuffManager::RemoveBuffByGID(hero, first);
  EXPECT_EQ(Get(hero, AttrType::FinalMaxHP), 5000);
}

// Heals, damage and casts

TEST_F(BuffTest, HealsGoAsFarAsTheyMay) {
  AttrManager::ModifyAttr(hero, AttrType::HPExtraRatio, 5000);
  AttrManager::ModifyAttr(hero, AttrType::HPExtraValue, 10);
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
    const int id = Row(fmt::format("{{{{type = 'BuffResultConfHPAdd', {}}}}}", columns));
    AttrManager::SetHP(hero, hp, 0);
    Add(hero, id);
    EXPECT_EQ(Get(hero, AttrType::HP), healed) << columns;
  }
}

TEST_F(BuffTest, AHealBeforeDeathSavesItsCarrier) {
  const int id = Row(R"({{type = "BuffResultConfHPAdd", hpValue = 700, triggerConfs = {
                          {type = "BuffTriggerConfBeforeDead"}}}})");
  Add(monster, id);
  Add(monster, id);
  AttrManager::KillEntity(monster, false, hero.CharacterID);
  EXPECT_FALSE(AttrManager::IsDead(monster));
  EXPECT_EQ(Get(monster, AttrType::HP), 700) << "the second one finds it saved";
}

TEST_F(BuffTest, AHealMayArmItsTriggerAgain) {
  Add(hero, Row(R"({{type = "BuffResultConfHPAdd", hpRatio = 5000, triggerConfs = {
                      {type = "BuffTriggerConfHPRatioLessEqualThen", hpRatio = 3000}}}})"));
  for (const int hp : {1500, 1000}) {
    AttrManager::SetHP(hero, hp, 0);
    EXPECT_EQ(Get(hero, AttrType::HP), hp + 2500);
  }
}

TEST_F(BuffTest, TheCasterHearsOfItsBuffsDamage) {
  std::vector<int> damage;
  const auto listener = FightEventManager::RegisterEntityEvent(hero, [&damage](FightEventArgsDamage& args) {
    damage.push_back(args.damageResults[0].hpValue);
    EXPECT_EQ(args.damageSourceType, DamageSourceType::Buff);
  });
  Add(monster, Row(R"({{type = "BuffResultConfCauseDamage", damageValue = 40, realDamageValue = 2,
                        triggerConfs = {{type = "BuffTriggerConfTime", time = 50, count = 2}}}})"));
  Ticks(4);
  FightEventManager::UnregisterEntityEvent(hero, listener);
  EXPECT_EQ(damage, (std::vector{42, 42}));
  EXPECT_EQ(Get(monster, AttrType::HP), 5000 - 84);
}

TEST_F(BuffTest, ABurnUsesUpItsStacks) {
  Character& target = Monster({}, {{AttrType::MaxHP, 100}, {AttrType::MaxShield, 25}});
  AttrManager::SetShield(target, 25);
  const int id = Row(R"({{type = "BuffResultConfNormalBurn", stackMaxCount = 5, triggerInterval = 120, hpCost = 10}},
                        {replaceType = 4, finishEffectConfs = {{type = "FightEffectConfEnd", name = "end"}}})");
  int damages = 0;
  FightEventManager::RegisterEntityEvent(
      hero, [&](FightEventArgsDamage& args) { damages += args.damageSourceType == DamageSourceType::Buff; });
  Add(target, id, 2);
  std::vector<int> hp;
  for (int tick = 1; tick <= 15; ++tick) {
    Tick(50);
    if (tick == 4) EXPECT_EQ(Add(target, id), 0);
    if (tick % 3 == 0) hp.push_back(Get(target, AttrType::HP));
  }
  EXPECT_EQ(hp, (std::vector{95, 65, 45, 35, 35}));
  EXPECT_EQ(damages, 4);
  EXPECT_TRUE(target.buffComponent->buffDatas.empty());
  EXPECT_EQ(Take(), "") << "it was cancelled";
}

TEST_F(BuffTest, OnlyANormalEndFiresTheEndEffects) {
  const char* text = R"({{{{type = "BuffResultConfRemoveSelf", isFinish = {0}}},
                           {{type = "BuffResultConfCommon", effectConfs = {{{{type = "FightEffectConfEnd"}}}}}}}},
                        {{finishEffectConfs = {{{{type = "FightEffectConfEnd", name = "end"}}}},
                          finishCasterEffectConfs = {{{{type = "FightEffectConfEnd", name = "end"}}}}}})";
  Add(monster, Row(fmt::format(fmt::runtime(text), true)));
  EXPECT_EQ(Take(), fmt::format("end by {} end by {} ", monster.CharacterID, hero.CharacterID));
  Add(monster, Row(fmt::format(fmt::runtime(text), false)));
  EXPECT_EQ(Take(), "");
}

TEST_F(BuffTest, ABuffMayKillItsCarrierFromItsTimer) {
  const int id = Row(fmt::format(
      R"({{{{type = "BuffResultConfAttrChange", attrs = {{{}, 1}}}},
           {{type = "BuffResultConfKillSelf", isForce = true,
             triggerConfs = {{{{type = "BuffTriggerConfTime", time = 200, count = 1}}}}}}}},
         {{finishEffectConfs = {{{{type = "FightEffectConfEnd", name = "end"}}}}}})",
      static_cast<int>(AttrType::NoMove)));
  std::vector<int> killers;
  FightEventManager::RegisterEntityEvent(
      monster, [&killers](FightEventArgsAfterDead& args) { killers.push_back(args.casterGID); });
  Add(monster, id);
  Ticks(3);
  EXPECT_EQ(Get(monster, AttrType::NoMove), 1);
  Tick(50);
  EXPECT_EQ(Get(monster, AttrType::HP), 0);
  EXPECT_EQ(Get(monster, AttrType::NoMove), 0);
  EXPECT_EQ(killers, std::vector{0});
  EXPECT_EQ(Take(), "") << "no end effects";
  EXPECT_EQ(Add(monster, id), 0);
  Ticks(10);
  EXPECT_EQ(killers.size(), 1u);
}

TEST_F(BuffTest, ExtraCastsCountButBringNoOthers) {
  Lua(R"(
    local result = {type = "SkillResultConfTold"}
    rows.table_skill = {[1] = {id = 1, skillType = 2, resultConf = result}, [2] = {id = 2, resultConf = result}})");
  const struct {
    int count, extraSkill;
    const char* casts;  // ids of the skills: five casts by the hero and the extra ones
  } cases[] = {{2, 2, "111211"}, {2, 1, "1111111"}, {0, 1, "1111111111"}};
  for (const auto& [count, extraSkill, casts] : cases) {
    const int gid = Add(hero, Row(fmt::format("{{{{type = 'BuffResultConfCastSkillPerCastCount', skillType = 2, "
                                              "count = {}, skillIDs = {{{}}}}}}}",
                                              count, extraSkill)));
    for (int i = 0; i < 5; ++i) SkillManager::CastHandsOffSkill(hero, 1, {}, Forward, {}, 0);
    EXPECT_EQ(Take(), casts);
    BuffManager::RemoveBuffByGID(hero, gid);
  }
}

TEST_F(BuffTest, ARowThatFeedsItselfWithoutEndLeavesTheFightGoing) {
  Lua("rows.table_skill = {[1] = {id = 1, resultConf = {type = 'SkillResultConfTold'}}}");
  const int caster = Row(R"({{type = "BuffResultConfCommon", triggerConfs = {{type = "BuffTriggerConfSkillStart"}},
                              effectConfs = {{type = "FightEffectConfSkillCommon", skillID = 1,
                                              probability = 10000}}}})");
  const int adder = Row(R"({{type = "BuffResultConfCommon", effectConfs = {{type = "FightEffectConfBuffCommonSelf",
                             buffIDs = {2}, probability = 10000}}}})");
  Add(hero, caster);
  for (int i = 0; i < 2; ++i) {
    SkillManager::CastHandsOffSkill(hero, 1, {}, Forward, {}, 0);
    EXPECT_NEAR(Take().size(), 150, 50);
    Tick(50);
  }
  Add(monster, adder);
  EXPECT_NEAR(monster.buffComponent->buffDatas.size(), 150, 50);
}

TEST_F(BuffTest, AnIdleFighterCastsItsSkillAtOnce) {
  Lua("rows.table_skill = {[1] = {id = 1}}");
  auto& notes = static_cast<Blackboard&>(hero.AddHeroBlackboard());
  notes.CurrentSkill = SkillManager::GetSkill(1);
  const int id = Row(R"({{type = "BuffResultConfReleaseSkillImmediately", isNeedTarget = true}})");
  const auto stateAfter = [&](CharacterStateType subState) {
    hero.CharacterState = static_cast<int>(CharacterStateType::Battle);
    hero.CharacterSubState = static_cast<int>(subState);
    Add(hero, id);
    return static_cast<CharacterStateType>(hero.CharacterSubState);
  };
  EXPECT_EQ(stateAfter(CharacterStateType::Idle), CharacterStateType::Idle) << "without a target";
  notes.SetTarget(&monster);
  EXPECT_EQ(stateAfter(CharacterStateType::Charge), CharacterStateType::Charge);
  EXPECT_EQ(stateAfter(CharacterStateType::Idle), CharacterStateType::Fight);
  EXPECT_EQ(notes.GetTarget(), &monster);
}

// The Dog

TEST_F(BuffTest, TheRageOfTheDog) {
  const int gauge = Row(R"({{type = "BuffResultConfHeroDogRage", maxRageValue = 100}})");
  const int gid = Add(hero, gauge);
  const auto rage = [&] { return Get(hero, AttrType::HeroDogRage); };
  const auto gain = [&](int value, int ratio) {
    FightEventManager::InvokeEntityEvent(
        hero, FightEventArgsHeroDogRageAddRequest{.addRageValue = value, .addRageRatio = ratio});
    return rage();
  };
  int costs = 0;
  FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsHeroDogRageCost&) { costs += 1 + rage(); });
  const auto spend = [&] { FightEventManager::InvokeEntityEvent(hero, FightEventArgsHeroDogRageCostRequest()); };

  spend();
  EXPECT_EQ(costs, 0) << "nothing to spend";
  EXPECT_EQ(gain(30, 1000), 40);
  EXPECT_EQ(gain(-10, 0), 40);
  EXPECT_EQ(gain(0, 10000), 100);
  spend();
  EXPECT_EQ(rage(), 0);
  EXPECT_EQ(costs, 1);

  gain(70, 0);
  Add(hero, Row(R"({{type = "BuffResultConfHeroDogRageAdd", probability = 10000, addRageValue = -20}})"));
  EXPECT_EQ(rage(), 50);
  BuffManager::RemoveBuffByGID(hero, gid);
  EXPECT_EQ(Get(hero, AttrType::HeroDogMaxRage), 0);
  EXPECT_EQ(rage(), 0);
  EXPECT_EQ(gain(70, 0), 0);
}

TEST_F(BuffTest, TimelinesShowTheRageOfTheDog) {
  for (const int id : {1, 2, 3, 4}) {
    const auto config = New<Timeline::TimelineConfig>();
    config->ID = id;
    config->LoopFrameIndex = id == 2 ? 1 : -1;
    config->PointConfigs.emplace_back().Frame = 3;
    TimelineManager::AddConfig(config);
  }
  const auto mark = [&] { return TimelineManager::PlayTimeline(4, TimelineData::Create(0, {}, {})); };
  int last = mark();
  // Returns the timelines that began since the last call and, after a space, all those that still play half a second
  // later.
  std::set<int> playing;
  const auto show = [&] {
    std::string shown;
    for (const int now = mark(); ++last < now;) {
      playing.insert(last);
      shown += std::to_string(TimelineManager::GetTimeline(last)->config->ID);
    }
    for (int i = 0; i < 10; ++i) Tick(50), TimelineManager::Update();
    shown += ' ';
    std::erase_if(playing, [](int id) { return !TimelineManager::GetTimeline(id); });
    for (const int id : playing) shown += std::to_string(TimelineManager::GetTimeline(id)->config->ID);
    return shown;
  };
  const auto gain = [&](int value) {
    FightEventManager::InvokeEntityEvent(hero, FightEventArgsHeroDogRageAddRequest{.addRageValue = value});
    return show();
  };
  const int gid = Add(hero, Row(R"({{type = "BuffResultConfHeroDogRage", maxRageValue = 100, rageAddExpID = 1,
                                     rageExpID = 2, rageClearExpID = 3}})"));
  EXPECT_EQ(gain(0), " ");
  EXPECT_EQ(gain(60), "12 2");
  EXPECT_EQ(gain(60), "1 2");
  EXPECT_EQ(gain(60), " 2") << "it is full";
  FightEventManager::InvokeEntityEvent(hero, FightEventArgsHeroDogRageCostRequest());
  EXPECT_EQ(show(), "3 ");
  EXPECT_EQ(gain(1), "12 2");
  BuffManager::RemoveBuffByGID(hero, gid);
  EXPECT_EQ(show(), " ");
}

TEST_F(BuffTest, CorrectionsOfTheDogAddUpWhereTheyApply) {
  Lua("rows.table_skill = {[1] = {id = 1, groupID = 7}, [2] = {id = 2, groupID = 8}}");
  Add(hero, Row(R"({{type = "BuffResultConfHeroDogWhirlwindCutCorrect", skillGroupID = 7, isOpenUseRage = true,
                     extraRangeRatio = 0.5, extraComboCount = 2}})"));
  Add(hero, Row(R"({{type = "BuffResultConfHeroDogWhirlwindCutCorrect", isOpenAddRage = true, extraRangeRatio = 0.25,
                     extraComboCount = 1}})"));
  Add(hero, Row(R"({{type = "BuffResultConfHeroDogSkillAtkRatioByUseRageCorrect", extraAtkRatioByUseRage = 5}})"));
  const auto ask = [&](int skillID) {
    FightEventArgsHeroDogSkillWhirlwindCutCorrect args{.skillID = skillID};
    FightEventManager::InvokeEntityEvent(hero, args);
    return fmt::format("{} {} {} {}", args.isOpenUseRage, args.isOpenAddRage, args.extraRangeRatio,
                       args.extraComboCount);
  };
  EXPECT_EQ(ask(1), "true true 0.75 3");
  EXPECT_EQ(ask(2), "false true 0.25 1");
  EXPECT_EQ(ask(0), "false false 0 0");
  FightEventArgsHeroDogSkillAtkRatioByUseRageCorrect atk{.skillID = 1};
  FightEventManager::InvokeEntityEvent(hero, atk);
  EXPECT_EQ(atk.extraAtkRatioByUseRage, 0) << "a probability of 0 never passes";
}

TEST_F(BuffTest, TheAxesOfTheDog) {
  const int gid = Add(hero, Row(R"({{type = "BuffResultConfHeroDogSpecialWeapon", weaponCount = 3}})"));
  Add(hero, Row(R"({{type = "BuffResultConfHeroDogSpecialWeaponCorrect", extraWeaponCount = 2}})"));
  const auto count = [&] { return Get(hero, AttrType::HeroDogAxeCount); };
  EXPECT_EQ(count(), 5);
  AttrManager::ModifyAttr(hero, AttrType::HeroDogAxeCount, -4);  // four axes are in flight
  BuffManager::RemoveBuffByGID(hero, gid);
  EXPECT_EQ(Get(hero, AttrType::HeroDogAxeMaxCount), 2);
  EXPECT_EQ(count(), 1);

  Add(hero, Row(R"({{type = "BuffResultConfHeroDogAxeFlyToEnd",
                     effectConfs = {{type = "FightEffectConfEnd", name = "axe"}}}})"));
  FightEventManager::InvokeEntityEvent(hero, FightEventArgsHeroDogAxeFlyToEnd{.position = {}, .forward = {}});
  EXPECT_EQ(Take(), fmt::format("axe by {} ", hero.CharacterID));
}

}  // namespace
}  // namespace Mordane
