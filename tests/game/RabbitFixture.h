#pragma once
#include "game/KitFixture.h"

namespace Mordane {

// A Rabbit at the origin, looking along +z.
class RabbitFixture : public KitTest {
 protected:
  // It faces the Rabbit's place, so that hits from there don't come from behind.
  Character& Monster(const Vector3& position, std::initializer_list<std::pair<AttrType, int>> attrs = {}) {
    Character& monster = KitTest::Monster(position, attrs);
    monster.SetForward(FightMathUtils::Normalized2D(-position, Forward));
    return monster;
  }
  // A buff of the Rabbit's kit with one result; its id.
  int Give(Character& who, std::string_view kind, std::string_view columns = "") {
    Lua(fmt::format("buff({}, 'HeroRabbit{}', {{{}}})", ++lastID, kind, columns));
    BuffManager::AddBuff(who, lastID);
    return lastID;
  }
  int Give(std::string_view kind, std::string_view columns) { return Give(hero, kind, columns); }
  void Remove(int buffID) { BuffManager::RemoveBuffByID(hero, buffID, false); }
  // A new skill of its kit; its id.
  int Row(std::string_view kind, std::string_view columns, SkillType type = SkillType::CommonAttack) {
    Lua(fmt::format("skill({}, {{type = 'SkillResultConfHeroRabbit{}', {}}}, {{skillType = {}}})", ++lastID, kind,
                    columns, static_cast<int>(type)));
    return lastID;
  }
  // Frames count from here.
  void Cast(int id) {
    frame = 0;
    shots.clear();
    ASSERT_TRUE(SkillManager::CastNormalHandsOnSkill(hero, id, Vector3{0, 0, 9}));
  }
  bool IsCasting() const { return hero.skillComponent->GetNormalSkillID() != 0; }
  template <class Event>
  void NoteEvent(const char* name) {
    FightEventManager::RegisterEntityEvent(hero, [name](Event&) { Note(name); });
  }

  int Sweet() const { return AttrOf(hero, AttrType::HeroRabbitSweetValue); }
  void SetSweet(int value) { AttrManager::SetAttr(hero, AttrType::HeroRabbitSweetValue, value); }
  static int LostHP(const Character& who) { return AttrOf(who, AttrType::FinalMaxHP) - HPOf(who); }
  // The play of this timeline among the latest hundred plays, or none.
  static const Timeline::Timeline* Playing(int configID) {
    const int next = TimelineManager::PlayTimeline(configID, TimelineData::Create());
    TimelineManager::StopTimelineImmediately(next);
    for (int id = next - 1; id > std::max(0, next - 100); --id)
      if (const auto* timeline = TimelineManager::GetTimeline(id);
          timeline && timeline->data && timeline->config->ID == configID)
        return timeline;
    return nullptr;
  }

  Character& hero = Hero();
  int lastID = 100;
};

}  // namespace Mordane
