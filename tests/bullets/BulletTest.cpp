#include "bullets/BulletFlight.h"
#include "game/FightFixture.h"
#include "kits/dog/Events.h"
#include "presentation/TimelineManager.h"
#include "resources/Resource.h"

namespace Mordane {
namespace {

std::string notes;
int now = 0;  // milliseconds
void Note(std::string_view what) { notes += fmt::format("{}{}:{}", notes.empty() ? "" : " ", now, what); }

// A shot that stands still until another shot destroys it.
struct BulletFlyConfTestTarget : BulletFlyConfOf<-1> {};
DESCRIBE(BulletFlyConfTestTarget)
struct BulletFlyTestTarget final : BulletFlyBase {
  using Conf = BulletFlyConfTestTarget;
  BulletFlyTestTarget(Bullet& owner, Conf&) : BulletFlyBase(owner) {}
  bool OnStart(Battle&, BulletData& shot, const BulletParams& params) override {
    shot.position = params.castPosition;
    return shot.isEnableBeRebound = true;
  }
  bool OnCheckBeRebound(Battle& battle, BulletData& shot, BulletData&, bool isDestroy, bool) override {
    if (isDestroy) BulletManager::Stop(battle, shot);
    return isDestroy;
  }
  // A shot of skill 7 fires another one when it stops. The limit on ids ends the chain.
  void OnStop(Battle& battle, BulletData& shot, bool) override {
    if (shot.gid < 10 && shot.skillID == 7)
      BulletManager::AddBullet(battle, shot.GetBulletConf().id, shot.casterSnapshot, 7, 0, {});
  }
};

// A shot like those of monsters: its caster's buffs hear no events of it, and shots that it meets can strike it.
struct BulletFlyConfTestMonster : ForwardFlyConf<-2> {};
DESCRIBE(BulletFlyConfTestMonster)
constexpr FlightPlan MonsterPlan{
    .shots = FlightPlan::Striking, .isQuiet = true, .hasElement = false, .isAnonymous = true, .hasMultiEffects = true};
struct BulletFlyTestMonster final : FlightOf<BulletFlyConfTestMonster, MonsterPlan> {
  using FlightOf::FlightOf;
  bool OnCheckBeRebound(Battle&, BulletData& shot, BulletData&, bool, bool) override {
    Note("struck");
    Finish(shot);
    return true;
  }
};

// A point that notes its timeline's id, with a * if the timeline shows an element and a ? if it has no caster.
constexpr auto NotePointType = static_cast<Timeline::TimelinePointType>(9100);
struct NotePoint : Timeline::TimelinePoint {
  using TimelinePoint::TimelinePoint;
  void Execute() override {
    const TimelineData& data = *timeline.data;
    Note(fmt::format("timeline{}{}{}", timeline.config->ID, data.GetEffectGroupIndex() ? "*" : "",
                     data.GetCharacter(0) ? "" : "?"));
  }
};

class BulletTest : public FightTest {
 protected:
  static void SetUpTestSuite() {
    static const bool once = [] {
      AddRows({BulletFlies::RowOf<BulletFlyTestTarget>(), BulletFlies::RowOf<BulletFlyTestMonster>()});
      Timeline::AddPoints({Timeline::PointRow<NotePoint>(NotePointType)});
      return true;
    }();
    ASSERT_TRUE(once);
  }
  void SetUp() override {
    RegisterTypes(Types<BulletFlyConfTestTarget, BulletFlyConfTestMonster>());
    notes.clear();
    now = 0;
    Lua(R"(
      rows.table_bullet = {[99] = {id = 99, radius = 0.5, flyConf = {type = 'BulletFlyConfTestTarget'}}}
      -- Shots of heroes that hurt and have these columns besides. Each row has an id of its own.
      hurt = {{type = 'FightEffectConfHeroDamageSingle', damageConf = {damageType = 1, ratio = 10000}}}
      function bullet(kind, radius, columns, speed)
        columns.type = 'BulletFlyConf' .. kind
        columns.speed = speed or 10
        columns.collideEffectConfs = hurt
        local id = #rows.table_bullet + 1
        rows.table_bullet[id] = {id = id, radius = radius, flyConf = columns}
        return id
      end)");
    for (const int id : {1, 2}) {
      auto config = New<Timeline::TimelineConfig>();
      config->ID = id;
      auto& point = config->PointConfigs.emplace_back();
      point.ID = 1;
      point.Type = NotePointType;
      TimelineManager::AddConfig(config);
    }
  }

  // Adds a row with the Lua function bullet above, and returns the shot's id. `row` has the arguments of that function:
  // "'HeroForwardCommon', 0.5, {totalTime = 250}".
  int Make(std::string_view row) {
    Lua(fmt::format("function Made() return bullet({}) end", row));
    return CallScript<int>("Made");
  }
  Character& Shooter(std::initializer_list<std::pair<AttrType, int>> attrs = {}) {
    Character& hero = Hero({}, attrs);
    Hear<FightEventArgsDamage>(hero, "damage");
    Hear<FightEventArgsBulletCollide>(hero, "hit");
    Hear<FightEventArgsBulletReflect>(hero, "reflect");
    Hear<FightEventArgsBulletBlocked>(hero, "blocked");
    Hear<FightEventArgsBulletFlyFinished>(hero, "finished");
    Hear<FightEventArgsHeroDogAxeFlyToEnd>(hero, "end");
    Hear<FightEventArgsHeroDogCatchAxe>(hero, "caught");
    return hero;
  }
  template <class Event>
  static void Hear(Character& who, const char* name) {
    FightEventManager::RegisterEntityEvent(who, [name](Event&) { Note(name); });
  }
  Character& Enemy(float z, std::initializer_list<std::pair<AttrType, int>> attrs = {}) {
    Character& enemy = Monster({0, 0, z}, attrs);
    enemy.SetForward({0, 0, -1});
    return enemy;
  }
  Ref<BulletData> Fire(Character& caster, int id, const BulletParams& params = {.castForward = Forward}) {
    return BulletManager::GetBulletData(battle(),
                                        BulletManager::AddBullet(battle(), id, RoleSnapshot(caster), 0, 3, params));
  }
  void Steps(int count) {
    for (int i = 0; i < count; ++i) {
      now += 50;
      Tick(50);
      TimelineManager::Update();
    }
  }
  std::string Take() { return std::exchange(notes, {}); }
  // Resets the fight for the next case of a table.
  void Clear() {
    battle().Clear();
    notes.clear();
    now = 0;
  }
  static int AttrOf(const Character& who, AttrType type) { return who.attrComponent->GetAttr(type); }
  static int HPOf(const Character& who) { return AttrOf(who, AttrType::HP); }
};

TEST_F(BulletTest, HitsTheSameFighterAgainAfterItsInterval) {
  struct {
    int timeScaleRatio, hpA, hpB;
    const char* notes;
  } cases[] = {
      {0, 3000, 4000, "50:damage 50:hit 150:damage 150:hit 250:damage 250:hit 250:finished"},
      {5000, 4000, 4000, "50:damage 50:hit 100:damage 100:hit 200:finished"},
  };
  Lua("hurt[1].isNotSupportBackstab = true");
  const int id = Make("'HeroForwardCommon', 0.5, {totalTime = 250, collideInterval = 100, isOpenCross = true}");
  for (const auto& [timeScaleRatio, hpA, hpB, expected] : cases) {
    Character& hero = Shooter({{AttrType::TimeScaleRatio, timeScaleRatio}});
    Character &a = Enemy(1.2f), &b = Enemy(2.1f);
    const auto shot = Fire(hero, id);
    Steps(6);
    EXPECT_EQ(notes, expected);
    EXPECT_EQ(HPOf(a), hpA);
    EXPECT_EQ(HPOf(b), hpB);
    ExpectNear(shot->position, {0, 0, 2.5f});
    Clear();
  }
}

TEST_F(BulletTest, RemembersAllOfALongRow) {
  Lua("hurt[1].isNotSupportBackstab = true");
  const int id = Make("'HeroForwardCommon', 0.5, {totalTime = 1200, collideInterval = 5000, isOpenCross = true}");
  std::vector<Character*> row;
  for (int z = 2; z < 11; ++z) row.push_back(&Enemy(static_cast<float>(z)));
  Fire(Shooter(), id);
  Steps(25);
  for (const Character* enemy : row) EXPECT_EQ(HPOf(*enemy), 4000) << "at " << enemy->GetPosition().z;
}

TEST_F(BulletTest, MeetsAFighterInItsWay) {
  constexpr AttrType Block = AttrType::BulletBlock, Reflect = AttrType::BulletReflectEntityCollide;
  struct {
    const char* columns;
    AttrType attr;
    bool isCrossAnswered;
    const char* notes;
    float z;
  } cases[] = {
      {"isOpenCross = true", Block, false, "50:damage 50:hit 50:blocked 50:finished 50:timeline2* 50:timeline1*",
       0.1995f},
      {"isIgnoreFirstTarget = true", Block, false, "50:blocked 50:finished 50:timeline2*", 0.1995f},
      {"isOpenReflect = true", Reflect, false, "50:reflect 200:finished 200:timeline2*", -1.3005f},
      {"isOpenReflect = true, reflectUnitTypes = 1", Reflect, false,
       "50:damage 50:hit 50:finished 50:timeline2* 50:timeline1*", 0.1995f},
      {"isFinishExpNotPlayByCollide = true", Reflect, false, "50:damage 50:hit 50:finished 50:timeline1*", 0.1995f},
      {"isFinishExpNotPlayByCollide = true, collideUnitTypes = 1", Reflect, false, "200:finished 200:timeline2*", 2},
      {"collideInterval = 2000000000", Reflect, true, "50:damage 50:hit 50:timeline1* 200:finished 200:timeline2*", 2},
  };
  for (const auto& [columns, attr, isCrossAnswered, expected, z] : cases) {
    const int id = Make(
        fmt::format("'HeroForwardCommon', 0.5, {{totalTime = 200, collideExpID = 1, finishExpID = 2, {}}}", columns));
    Character& hero = Shooter();
    if (isCrossAnswered)
      FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsHeroBulletForwardCommonCorrect& args) {
        args.isOpenCross = args.skillBlessType == 3;
      });
    const auto shot = Fire(hero, id, {.castForward = Forward, .targetGID = Enemy(1.2f, {{attr, 1}}).CharacterID});
    Steps(5);
    EXPECT_EQ(notes, expected) << columns;
    ExpectNear(shot->position, {0, 0, z});
    Clear();
  }
}

TEST_F(BulletTest, BouncesBetweenTwoWhoReflectIt) {
  Character &hero = Shooter(), &ahead = Enemy(1.2f, {{AttrType::BulletReflectEntityCollide, 1}});
  Enemy(-0.8f, {{AttrType::BulletReflectEntityCollide, 1}});
  Fire(hero, Make("'HeroForwardCommon', 0.1, {totalTime = 500, collideInterval = 200, isOpenReflect = true}"));
  Steps(10);
  EXPECT_EQ(notes, "100:reflect 200:reflect 300:reflect 400:reflect 500:reflect 500:finished");
  EXPECT_EQ(HPOf(ahead), 5000);
}

TEST_F(BulletTest, ComesBackToItsCaster) {
  struct {
    bool isOpenCross;
    int isWall, hp;
    const char* notes;
  } cases[] = {{true, 0, 2800, "250:damage 250:hit 650:damage 650:hit 900:finished"},
               {false, 0, 4000, "250:damage 250:hit 400:finished"},
               {true, 1, 4000, "250:damage 250:hit 250:blocked 400:finished"}};
  for (const auto& [isOpenCross, isWall, hp, expected] : cases) {
    const int id = Make(fmt::format(
        "'HeroForwardReturn', 0.2, {{totalTime = 500, collideInterval = 100, catchDistance = 0.4, isOpenCross = {}}}",
        isOpenCross));
    Character &hero = Shooter(), &enemy = Enemy(3, {{AttrType::BulletBlock, isWall}});
    const auto shot = Fire(hero, id);
    Steps(20);
    EXPECT_EQ(notes, expected);
    EXPECT_EQ(HPOf(enemy), hp);
    ExpectNear(shot->position, {0, 0, 1.1f});

    Fire(hero, id);
    Steps(7);
    CharacterManager::DestroyCharacter(hero);
    Steps(10);
    EXPECT_EQ(notes.find("finished", strlen(expected)), notes.npos) << "nobody is left to come back to";
    EXPECT_TRUE(battle().fightBattleComponent.bulletDatas.empty());
    Clear();
  }
}

TEST_F(BulletTest, EndsWhateverItsRowSays) {
  Lua("blind = {targetType = 4}");  // says whom to seek, but not how
  const char* rows[] = {
      "'HeroForwardTrackTarget', 0.2, {totalTime = 250, isOpenSearchTarget = true, filterConf = blind}",
      "'MonsterForwardTrackTarget', 0.2, {totalTime = 250, filterConf = blind}",
      "'HeroForwardReturn', 0.2, {totalTime = 250}, 1 / 0",
      "'HeroForwardReturn', 0.2, {totalTime = 250}, 0 / 0",
      "'HeroDogSpecialAttack', 0.2, {totalTime = 250}, 0 / 0",
  };
  for (const char* row : rows) {
    Character& hero = Hero({}, {{AttrType::HeroDogAxeMaxCount, 1}, {AttrType::HeroDogAxeCount, 1}});
    Monster({5, 0, 5});
    ASSERT_TRUE(Fire(hero, Make(row))) << row;
    Steps(4);
    EXPECT_EQ(battle().fightBattleComponent.bulletDatas.size(), 1u) << row;
    Steps(10);
    EXPECT_TRUE(battle().fightBattleComponent.bulletDatas.empty()) << row;
    Clear();
  }
}

TEST_F(BulletTest, StrikesTheShotsOfEnemies) {
  struct {
    const char* row;
    int isStriker;
    const char* notes;
  } cases[] = {
      {"'HeroForwardCommon', 0.5, {totalTime = 200}", 1, "50:finished"},
      {"'HeroForwardCommon', 0.5, {totalTime = 200}", 0, "150:damage 150:hit 150:finished"},
      {"'HeroForwardCommon', 0.5, {totalTime = 200, isOpenCross = true}", 1, "150:damage 150:hit 200:finished"},
      {"'HeroForwardReturn', 0.5, {totalTime = 200}", 1, "100:finished"},
  };
  for (const auto& [row, isStriker, expected] : cases) {
    Character& hero = Shooter({{AttrType::BulletDestroyBulletCollide, isStriker}});
    const auto struck = Fire(Enemy(2.1f), 99, {.castPosition = {0, 0, 1.2f}});
    Fire(hero, Make(row));
    Steps(5);
    EXPECT_EQ(notes, expected) << row;
    EXPECT_EQ(struck->isStop, isStriker == 1);
    Clear();
  }
}

TEST_F(BulletTest, AMonstersShotRaisesNoFlightEvents) {
  const int id = Make("'TestMonster', 0.5, {totalTime = 100, collideExpID = 1, finishExpID = 2}");
  Character& monster = Shooter();
  Enemy(1.2f);
  Fire(monster, id);
  Steps(2);
  EXPECT_EQ(Take(), "50:damage 50:timeline1 100:timeline2?");

  Character& striker = Enemy(-3, {{AttrType::BulletReboundBulletCollide, 1}});
  Fire(striker, Make("'HeroForwardCommon', 0.5, {totalTime = 1000, isOpenCross = true}"),
       {.castPosition = {0, 0, -1.2f}});
  Fire(monster, id, {.castForward = -Forward});
  Steps(1);
  EXPECT_EQ(Take(), "150:struck 150:timeline2?");
  Lua("hurt[2] = {type = 'FightEffectConfBullet'}");
  Fire(monster, Make("'TestMonster', 0.5, {totalTime = 100}"));
  Steps(2);
  EXPECT_EQ(Take(), "");
}

TEST_F(BulletTest, AHitMayEndWhatComesAfterIt) {
  const int id = Make("'HeroForwardCommon', 0.5, {totalTime = 100, isOpenCross = true}");
  struct {
    void (*act)(Character& hero, Character& next);
    const char* notes;
  } cases[] = {
      {[](Character&, Character&) { BulletManager::ClearAllBullets(Battle::GetInstance()); }, "50:damage 50:hit"},
      {[](Character&, Character& next) { CharacterManager::DestroyCharacter(next); }, "50:damage 50:hit 100:finished"},
      {[](Character&, Character& next) { Battle::GetInstance().RemoveCharacter(next); },
       "50:damage 50:hit 100:finished"},
      {[](Character& hero, Character&) { CharacterManager::DestroyCharacter(hero); }, ""},
      {[](Character&, Character&) { Battle::GetInstance().Clear(); }, ""},
  };
  for (const auto& [act, expected] : cases) {
    Character &hero = Shooter(), &first = Enemy(1.2f), &next = Enemy(1.3f);
    FightEventManager::RegisterEntityEvent(first, [&, act = act](FightEventArgsBeDamaged&) { act(hero, next); });
    Fire(hero, id);
    Steps(4);
    EXPECT_EQ(notes, expected);
    EXPECT_TRUE(battle().fightBattleComponent.bulletDatas.empty());
    Clear();
  }
}

TEST_F(BulletTest, ClearingShotsKeepsThoseFiredMeanwhile) {
  const RoleSnapshot caster(Shooter());
  BulletManager::AddBullet(battle(), 99, caster, 7, 0, {});
  BulletManager::ClearAllBullets(battle());
  const auto& shots = battle().fightBattleComponent.bulletDatas;
  ASSERT_EQ(shots.size(), 1u);
  EXPECT_EQ(shots[0]->gid, 2);
  shots[0]->skillID = 0;
}

// The Dog's axes

class AxeTest : public BulletTest {
 protected:
  void SetUp() override {
    BulletTest::SetUp();
    Lua(R"(
      told = ''
      function Watch(dog)
        dog:AddLuaComponent(6, {
          onDogAxeStayStartInternal = function(_, gid, ms) told = told .. 'lies ' .. ms end,
          onDogAxeStayEndInternal = function() told = told .. ', gone' end})
      end
      function Told() local all = told; told = ''; return all end)");
  }
  Character& Dog(int axes, int maxAxes) {
    Character& dog = Shooter({{AttrType::HeroDogAxeMaxCount, maxAxes},
                              {AttrType::HeroDogAxeCount, axes},
                              {AttrType::SpecialAttackCDRatio, -5000}});
    CallScript("Watch", dog);
    return dog;
  }
};

TEST_F(AxeTest, LiesAtItsEndAndComesBack) {
  struct {
    const char* columns;
    int enemyHP;  // of an enemy in the axe's way; 0: there is none
    int isWall;   // whether that enemy stops shots
    void (*actAt250)(Character& dog);
    const char *notes, *told;
    int axes;
  } cases[] = {
      {"", 0, 0, nullptr, "200:end 500:finished", "lies 200, gone", 1},
      {"isOpenSwing = true", 0, 0, nullptr, "200:end 350:caught 350:finished", "", 1},
      {"", 1000, 0, nullptr, "100:damage 100:hit 100:end 150:finished", "", 1},
      {"", 5000, 1, nullptr, "100:damage 100:hit 100:blocked 100:end 150:caught 150:finished", "lies 200, gone", 1},
      {"", 0, 0, [](Character& dog) { dog.SetPosition({0, 0, 3}); }, "200:end 300:caught 300:finished",
       "lies 200, gone", 1},
      {"", 0, 0,
       [](Character& dog) {
         FightEventManager::InvokeEntityEvent(dog, FightEventArgsHeroDogBulletSpecialAttackReturn());
       },
       "200:end 350:finished", "lies 200, gone", 1},
      {"", 0, 0, [](Character& dog) { Battle::GetInstance().RemoveCharacter(dog); }, "200:end", "lies 200", 0},
  };
  for (const auto& [columns, enemyHP, isWall, act, expected, told, axes] : cases) {
    const int id = Make(fmt::format(
        "'HeroDogSpecialAttack', 0.2, {{totalTime = 200, stayTotalTime = 400, catchDistance = 0.4, {}}}", columns));
    Character& dog = Dog(1, 1);
    if (enemyHP) Enemy(1.4f, {{AttrType::HP, enemyHP}, {AttrType::BulletBlock, isWall}});
    FightEventManager::RegisterEntityEvent(
        dog, [](FightEventArgsHeroDogBulletSpecialAttackCorrect& args) { args.isOpenReturnWhenEntityDead = true; });
    ASSERT_TRUE(Fire(dog, id));
    EXPECT_EQ(AttrOf(dog, AttrType::HeroDogAxeCount), 0);
    EXPECT_FALSE(Fire(dog, id)) << "no axe is left";
    Steps(5);
    if (act) act(dog);
    Steps(10);
    EXPECT_EQ(notes, expected);
    EXPECT_EQ(CallScript<std::string>("Told"), told);
    EXPECT_EQ(AttrOf(dog, AttrType::HeroDogAxeCount), axes);
    EXPECT_TRUE(battle().fightBattleComponent.bulletDatas.empty());
    Clear();
  }
}

TEST_F(AxeTest, TurnsBackOnlyIfItsLastHitKills) {
  Character& dog = Dog(1, 1);
  FightEventManager::RegisterEntityEvent(dog, [](FightEventArgsHeroDogBulletSpecialAttackCorrect& args) {
    args.isOpenReturnWhenEntityDead = true;
    args.extraSpeedRatio = 0.2f;
    args.extraTimeRatio = -0.1f;
  });
  const auto axe = Fire(dog, Make("'HeroDogSpecialAttack', 0.2, {totalTime = 1000}"));
  EXPECT_EQ(axe->speed, 12);
  EXPECT_EQ(axe->totalTime, 900);
  Enemy(1.4f, {{AttrType::HP, 10}});
  Enemy(1.45f);
  Steps(3);
  EXPECT_FALSE(axe->isReturn);
  Enemy(4, {{AttrType::HP, 10}});
  Steps(5);
  EXPECT_TRUE(axe->isReturn);
}

TEST_F(AxeTest, TheEndOfItsWayIsToldEvenIfTheNoticeOfABlockEndsIt) {
  Character& dog = Dog(1, 1);
  Enemy(1.4f, {{AttrType::BulletBlock, 1}});
  FightEventManager::RegisterEntityEvent(
      dog, [this](FightEventArgsBulletBlocked&) { BulletManager::ClearAllBullets(battle()); });
  Fire(dog, Make("'HeroDogSpecialAttack', 0.2, {totalTime = 200, stayTotalTime = 400}"));
  Steps(3);
  EXPECT_EQ(notes, "100:damage 100:hit 100:blocked 100:end");
}

TEST_F(AxeTest, EffectsOfAHitSeeItsEarlierDamageOnlyOnTheWayOut) {
  Character& dog = Dog(1, 1);
  Enemy(1.4f);
  FightEventManager::RegisterEntityEvent(
      dog, [](FightEventArgsDamage& args) { Note(std::to_string(args.damageResults.size())); });
  const int id = Make("'HeroDogSpecialAttack', 0.2, {totalTime = 200, stayTotalTime = 100}");
  Lua(R"(rows.table_bullet[#rows.table_bullet].flyConf.collideEffectConfs = {hurt[1],
           {type = 'FightEffectConfDamageByTargetMaxHP', damageRatioByTargetMaxHP = 100,
            rangeConf = {targetType = 4, param = {type = 'FightTargetRangeParamCircle', radius = 1}}}})");
  Fire(dog, id);
  Steps(12);
  EXPECT_EQ(notes,
            "100:damage 100:1 100:damage 100:2 100:hit 200:end 300:damage 300:1 300:damage 300:1 300:hit 400:finished");
}

TEST_F(AxeTest, HasAnotherLookWhileItLies) {
  const int id = Make(
      "'HeroDogSpecialAttack', 0.2, {totalTime = 200, stayTotalTime = 400, stayStartExpID = 1, stayExpID = 'lies'}");
  Lua("rows.table_bullet[#rows.table_bullet].expID = 'flies'");
  Character& dog = Dog(1, 1);
  AttrManager::SetAttr(dog, AttrType::BulletDestroyBulletCollide, 1);
  const auto axe = Fire(dog, id);
  const auto struck = Fire(Enemy(9), 99, {.castPosition = {9, 0, 9}});
  const auto look = [&] { return axe->expression->GetAssetPath(); };
  EXPECT_EQ(look(), "flies");
  Steps(4);
  EXPECT_EQ(look(), "lies");
  EXPECT_EQ(notes, "200:end 200:timeline1");
  EXPECT_FALSE(BulletManager::CheckRebound(battle(), *axe, *struck)) << "it strikes no shots there";
  Steps(4);
  EXPECT_EQ(look(), "flies");
  EXPECT_TRUE(BulletManager::CheckRebound(battle(), *axe, *struck));
}

TEST_F(AxeTest, AFakeIsOneMoreOnceItIsCaught) {
  const int id = Make("'HeroDogSpecialAttackFake', 0.2, {totalTime = 200, stayTotalTime = 100, catchDistance = 0.4}");
  Character& dog = Dog(0, 1);
  Fire(dog, id);
  Steps(5);
  EXPECT_EQ(AttrOf(dog, AttrType::HeroDogAxeCount), 0);
  Steps(5);
  EXPECT_EQ(Take(), "400:finished");
  EXPECT_EQ(AttrOf(dog, AttrType::HeroDogAxeCount), 1);
  Fire(dog, id);
  Steps(4);
  battle().RemoveCharacter(dog);
  Steps(2);
  EXPECT_EQ(Take(), "");
  EXPECT_EQ(AttrOf(dog, AttrType::HeroDogAxeCount), 1);
  EXPECT_EQ(CallScript<std::string>("Told"), "");
}

}  // namespace
}  // namespace Mordane
