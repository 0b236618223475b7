#pragma once
#include <map>

#include "skills/SkillFrame.h"

// What moves a caster during its cast.
namespace Mordane {

float RadiusOf(const Character& character);  // 0 without a collider
void PlaceOnGround(Character& character, const Vector3& position);
// The point of a step at which a mover stands when it meets something at the time t of the step.
Vector3 JustBefore(const Vector3& from, const Vector3& to, float t);

// How far a movement has come.
struct Movement {
  int usedTime = 0;  // milliseconds of the cast
  bool isFirst = true;

  // The distance of this tick: none while nothing may displace the caster, though its time runs on.
  float Advance(const SkillData& cast, const Character& caster, const MoveColumns& columns, int totalTime);
};

// Lets a mover hit the same fighter again only after more than an interval.
class CollideTimes {
 public:
  bool IsDue(const Character& target, int now, int interval) const;
  void Set(const Character& target, int now) { times[target.CharacterID] = now; }
  int GetCount() const { return static_cast<int>(times.size()); }

 private:
  std::map<int, int> times;
};

// A rush that hits whom it runs through.
struct RushColumns : MoveColumns {
  int64_t collideUnitTypes = 0;
  int collideInterval = 0;
};
DESCRIBE(RushColumns, collideUnitTypes, collideInterval)
struct CollideEffectColumns {
  List<Ref<FightEffectConf>> collideRoleEffectConfs;
};
DESCRIBE(CollideEffectColumns, collideRoleEffectConfs)

constexpr CastPlan HeroRush{.aim = CastPlan::Self,
                            .isPlaceFixed = true,
                            .hasAttackSpeed = false,
                            .isAlwaysCorrected = true,
                            .isEndToldFirst = true};

// The rush of a hero, in its own slot: the movement is the cast. It slides along what blocks rushes, and stops only in
// front of those who stand where it would end.
class RushSkill : public SkillFrame {
 public:
  template <class Conf>
  RushSkill(Skill& owner, const CastPlan& itsPlan, const Conf& conf) : SkillFrame(owner, itsPlan, conf), columns(conf) {
    if (const auto* effects = ColumnsOf<CollideEffectColumns>(conf))
      collideEffects = FightEffectManager::CreateEffects(effects->collideRoleEffectConfs);
  }

 protected:
  bool Admit(SkillData& cast, const SkillParams& params) override;
  bool CastSkill(SkillData& cast) override;
  void OnEnd(SkillData& cast, bool isFinish) override;

  // What the caster gains for the time of the rush.
  virtual void HoldRushAttrs(SkillData& cast, Character& caster);
  // With what a collision hits.
  virtual RoleSnapshot GetCollideSnapshot(SkillData&, const Character& caster) { return RoleSnapshot(caster); }

  const RushColumns& columns;
  FightEffectList collideEffects;

 private:
  struct Rush;
  void Update(SkillData& cast);
  bool Collide(SkillData& cast, Rush& rush, Character& caster, Character& target);
};

}  // namespace Mordane
