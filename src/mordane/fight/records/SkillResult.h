#pragma once
#include "mordane/fight/records/Family.h"

namespace Mordane {

class Fighter;
class RoleSnapshot;
class Skill;
struct SkillData;
struct SkillParams;

// What a skill does. Each kind has a record of its own with its columns, named SkillResultConf... below.
struct SkillResultConf : KindConf {
  int resultType = 0;  // number of the kind; set by the record
  // Returns how many hit frames one of its timelines must have, or the row does not do all that it should. `fires` is
  // true if it has effects, damage, shots or skills: most kinds use them at each hit frame.
  virtual int CountNeededHitFrames(bool fires) const { return fires; }
  // Returns the timeline whose hit frame hides the caster, so that the next hit frame only shows it again. 0 for none.
  virtual int GetHidingExpID() const { return 0; }
};
DESCRIBE(SkillResultConf, resultType)
template <int Kind, class... Columns>
using SkillResultConfOf = ConfOf<SkillResultConf, &SkillResultConf::resultType, Kind, Columns...>;

// How a kind of skill starts and ends. One object serves all casts of a skill, so whatever belongs to a single cast is
// kept in its SkillData. Everything that the cast holds is released just before a stop hook runs.
class SkillResultBase {
 public:
  explicit SkillResultBase(Skill& owner) : skill(owner) {}
  virtual ~SkillResultBase() = default;
  Skill& skill;

  virtual bool IsHandsOff() const { return false; }  // true if it is cast by SkillManager::CastHandsOffSkill

  // False refuses the cast; then the stop hook runs at once.
  virtual bool OnStartHandsOn(Fighter&, SkillData&, const SkillParams&) { return false; }
  virtual void OnFinishCharge(Fighter&, SkillData&) {}
  virtual void OnStopHandsOn(Fighter&, SkillData&, bool /*isFinish*/) {}
  virtual bool OnStartHandsOff(const RoleSnapshot&, SkillData&, const SkillParams&) { return false; }
  virtual void OnStopHandsOff(SkillData&, bool /*isFinish*/) {}
};
using SkillResults = Family<SkillResultBase, SkillResultConf, &SkillResultConf::resultType, Skill&>;

}  // namespace Mordane
