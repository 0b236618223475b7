#pragma once
#include "mordane/bullets/BulletFlight.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Bullet.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/kits/dog/Events.h"
#include "mordane/presentation/Timeline.h"
#include "mordane/presentation/TimelineManager.h"
#include "shared/FightFixture.h"

namespace Mordane {

inline std::string notes;
inline int now = 0;  // milliseconds
inline void Note(std::string_view what) { notes += fmt::format("{}{}:{}", notes.empty() ? "" : " ", now, what); }

// A shot that stands still until another shot destroys it.
struct BulletFlyConfTestTarget : BulletFlyConfOf<-1> {};
DESCRIBE(BulletFlyConfTestTarget)
struct BulletFlyTestTarget final : BulletFlyBase {
  using Conf = BulletFlyConfTestTarget;
  BulletFlyTestTarget(Bullet& owner, Conf&) : BulletFlyBase(owner) {}
  bool OnStart(BulletData& shot, const BulletParams& params) override {
    shot.position = params.castPosition;
    return shot.isEnableBeRebound = true;
  }
  bool OnCheckBeRebound(BulletData& shot, BulletData&, bool isDestroy, bool) override {
    if (isDestroy) BulletManager::Stop(shot);
    return isDestroy;
  }
  // A shot of skill 7 fires another one when it stops. The limit on ids ends the chain.
  void OnStop(BulletData& shot, bool) override {
    if (shot.gid < 10 && shot.skillID == 7)
      BulletManager::AddBullet(shot.GetBulletConf().id, shot.casterSnapshot, 7, 0, {});
  }
};

// A shot like those of monsters: its caster's buffs hear no events of it, and shots that it meets can strike it.
struct BulletFlyConfTestMonster : ForwardFlyConf<-2> {};
DESCRIBE(BulletFlyConfTestMonster)
inline constexpr FlightPlan MonsterPlan{
    .shots = FlightPlan::Striking, .isQuiet = true, .hasElement = false, .isAnonymous = true, .hasMultiEffects = true};
struct BulletFlyTestMonster final : FlightOf<BulletFlyConfTestMonster, MonsterPlan> {
  using FlightOf::FlightOf;
  bool OnCheckBeRebound(BulletData& shot, BulletData&, bool, bool) override {
    Note("struck");
    Finish(shot);
    return true;
  }
};

// A point that notes its timeline's id, with a * if the timeline shows an element and a ? if it has no caster.
inline constexpr auto NotePointType = static_cast<Timeline::TimelinePointType>(9100);
struct NotePoint : Timeline::TimelinePoint {
  using TimelinePoint::TimelinePoint;
  void Execute() override {
    const TimelineData& data = *timeline.data;
    Note(fmt::format("timeline{}{}{}", timeline.config->ID, data.GetEffectGroupIndex() ? "*" : "",
                     data.GetCharacter(0) ? "" : "?"));
  }
};

// For tests of single shots. `notes` tells what happened at which time.
class ShotFixture : public FightFixture {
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
      bullet(99, 'TestTarget')
      hurt = {{type = 'FightEffectConfHeroDamageSingle', damageConf = strike}})");
    for (const int id : {1, 2}) AddTimeline(id, fmt::format("{}@0", static_cast<int>(NotePointType)));
  }

  // Adds a row for a shot that hurts whom it meets, and returns its id.
  int Make(std::string_view kind, std::string_view columns, float radius = 0.5f) {
    return NewRow("bullet", kind, fmt::format("speed = 10, collideEffectConfs = hurt, {}", columns),
                  fmt::format("radius = {}", radius));
  }
  Fighter& Shooter(std::initializer_list<std::pair<AttrType, int>> attrs = {}) {
    Fighter& hero = Hero({}, attrs);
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
  static void Hear(Fighter& who, const char* name) {
    FightEventManager::RegisterEntityEvent(who, [name](Event&) { Note(name); });
  }
  Fighter& Enemy(float z, std::initializer_list<std::pair<AttrType, int>> attrs = {}) {
    Fighter& enemy = Monster({0, 0, z}, attrs);
    enemy.SetForward({0, 0, -1});
    return enemy;
  }
  Ref<BulletData> Fire(Fighter& caster, int id, const BulletParams& params = {.castForward = Forward}) {
    return BulletManager::GetBulletData(BulletManager::AddBullet(id, RoleSnapshot(caster), 0, 3, params));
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
};

}  // namespace Mordane
