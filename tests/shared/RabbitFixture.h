#pragma once
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillManager.h"
#include "shared/KitFixture.h"

namespace Mordane {

// A Rabbit at the origin, looking along +z.
class RabbitFixture : public HeroKitFixture {
 protected:
  // Gives `who` a new buff of the Rabbit's kit with one result, and returns the buff's id.
  int Give(Fighter& who, std::string_view kind, std::string_view columns = "") {
    const int id = NewRow("buff", fmt::format("HeroRabbit{}", kind), columns);
    BuffManager::AddBuff(who, id);
    return id;
  }
  int Give(std::string_view kind, std::string_view columns) { return Give(hero, kind, columns); }
  void Remove(int buffID) { BuffManager::RemoveBuffByID(hero, buffID, false); }
  // Adds a row for a new skill of the Rabbit's kit, and returns its id.
  int Row(std::string_view kind, std::string_view columns, SkillType type = SkillType::CommonAttack) {
    return NewRow("skill", fmt::format("HeroRabbit{}", kind), columns,
                  fmt::format("skillType = {}", static_cast<int>(type)));
  }
  // Casts a skill. `frame` counts from this cast on.
  void Cast(int id) {
    frame = 0;
    shots.clear();
    ASSERT_TRUE(SkillManager::CastNormalHandsOnSkill(hero, id, Vector3{0, 0, 9}));
  }
  bool IsCasting() const { return hero.skillComponent->GetNormalSkillID() != 0; }

  int Sweet() const { return AttrOf(hero, AttrType::HeroRabbitSweetValue); }
  void SetSweet(int value) { AttrManager::SetAttr(hero, AttrType::HeroRabbitSweetValue, value); }
  // Returns the newest play of this timeline, or null if none of the last hundred plays is one.
  static const Timeline::Timeline* Playing(int configID) {
    const int next = TimelineManager::PlayTimeline(configID, TimelineData::Create());
    TimelineManager::StopTimelineImmediately(next);
    for (int id = next - 1; id > std::max(0, next - 100); --id)
      if (const auto* timeline = TimelineManager::GetTimeline(id);
          timeline && timeline->data && timeline->config->ID == configID)
        return timeline;
    return nullptr;
  }
};

}  // namespace Mordane
