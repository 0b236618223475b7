#pragma once
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/resources/Resource.h"
#include "shared/BuffFixture.h"

namespace Mordane {

// A hero at the origin who has blessings and casts hands-off skills. Timeline 7 hits once. Timeline 8 hits once in each
// round of its combo. Timeline 9 shows an effect until it is stopped. Skill 90 notes "mark" when it hits.
class BlessingFixture : public BuffFixture {
 protected:
  void SetUp() override {
    BuffFixture::SetUp();
    hero.SetPosition({});
    AddTimeline(7, "Hud@2 Empty@5");
    AddTimeline(8, "ComboStart@0 Hud@2 ComboEnd@5 Empty@8");
    TimelineManager::AddConfig(FromJson<Ref<Timeline::TimelineConfig>>(
        R"({"ID": 9, "LoopFrameIndex": 1, "EffectCount": 1, "EffectPaths": ["assets/res/effects/ball.prefab"],
            "PointConfigs": [{"ID": 1, "Type": "Empty", "Frame": 2}]})",
        "picture"));
    Lua("skill(90, 'HeroCommonHandsOff', {skillExpID = 7, effectGroupConfs = {{effect('mark')}}})");
  }
  int Cast(std::string_view kind, std::string_view columns, const SkillParams& at = {{}, Forward, {}}) {
    return SkillManager::CastHandsOffSkill(RoleSnapshot(hero), NewRow("skill", kind, columns), at);
  }
  static SkillParams At(const Fighter& target) { return {{}, Forward, target.GetPosition(), target.CharacterID}; }
  // Gives `carrier` a new dynamic buff from the hero, which stacks, and returns the buff's id.
  int Bless(Fighter& carrier, std::string_view kind, std::string_view columns) {
    const int id = NewRow("dyn", fmt::format("Bless{}", kind), columns, "replaceType = 4");
    Add(carrier, id);
    return id;
  }
  void Hear(auto handler) { FightEventManager::RegisterEntityEvent(hero, handler); }
  size_t CountCasts() { return battle().fightBattleComponent.skillDatas.size(); }
  const SkillData& GetCast(int gid) { return *battle().fightBattleComponent.GetSkillDataByGID(gid); }
  Vector3 GetPicturePosition(int gid) {
    const int timeline = GetCast(gid).GetTimeline(GetCast(gid).skill.result.get());
    return TimelineManager::GetTimelineEffect(timeline, 0)->GetRootObject().GetPosition();
  }

  // What the hero's casts of one skill start with.
  struct Start {
    int target;
    Vector3 position, forward, targetPosition;
  };
  std::vector<Start> starts;
  void CollectStarts(int skillID) {
    Hear([this, skillID](FightEventArgsSkillStart& args) {
      if (args.skillID == skillID)
        starts.push_back({args.targetGID, args.castPosition, args.castForward, args.targetPosition});
    });
  }
};

}  // namespace Mordane
