#pragma once
#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/records/Buff.h"

// What the buffs of several blessings share.
namespace Mordane {

// Casts a hands-off skill at an enemy, in the hero's own direction.
void CastAt(const Fighter& hero, const RoleSnapshot& snapshot, int skillID, const Fighter& enemy);

// The running hands-off casts of one buff. They outlast it.
class KeptCasts {
 public:
  int skillID = 0;
  int maxCount = 0;  // if it is lowered, casts above it go on

  int GetRoom();                                               // returns how many more may start now
  void Cast(const BuffData& buff, const SkillParams& params);  // does nothing without room
  void MakeRoom(const BuffData& buff);                         // for one cast; ends the oldest ones

 private:
  std::vector<int> gids;  // the oldest first; GetRoom removes those that have ended
  int starting = 0;       // casts that are not yet in the list
};

// Casts a skill for its carrier when an effect raises the event `R`, but only so many at the same time.
template <class C, class R, class Refresh>
struct CastKeeper : LastingResult<C> {
  using LastingResult<C>::LastingResult;
  using Request = R;
  // Sets the skill and the limit. Called at the start and at each `Refresh`.
  virtual void RecorrectResult(BuffData& buff, KeptCasts& casts) const = 0;
  virtual void OnRequest(BuffData& buff, KeptCasts& casts, const Request& at) const = 0;

  void Apply(BuffData& buff) final {
    KeptCasts& casts = buff.State<KeptCasts>(this);
    RecorrectResult(buff, casts);
    buff.On(this, buff.carrier, [this, &buff, &casts](Refresh&) { RecorrectResult(buff, casts); });
    buff.On(this, buff.carrier, [this, &buff, &casts](Request& args) { OnRequest(buff, casts, args); });
  }
};

struct StateMarkColumns {
  AttrPairs extraAttrs;
};
DESCRIBE(StateMarkColumns, extraAttrs)

// Keeps its carrier in a special state and tells the buff's caster. Adding the buff again only restarts its time.
template <class C, EntitySpecialState State>
struct StateMark final : BuffResultOf<C> {
  using BuffResultOf<C>::BuffResultOf;
  void Apply(BuffData& buff) override {
    buff.HoldAttrs(this, buff.carrier, this->conf.extraAttrs);
    buff.HoldSpecialState(this, buff.carrier, State, buff.GetCasterGID());
  }
  void OnStack(BuffData& buff, int, const BuffParams&) override { buff.behaviour.ResetTimer(buff); }
};

struct BallAttrColumns {
  AttrPairs extraAttrs;  // for each ball
  int attrMaxCount = 0;  // balls that count; 0: all
};
DESCRIBE(BallAttrColumns, extraAttrs, attrMaxCount)

// Gives attributes for each ball; the attribute `BallCount` tells how many there are. Balls that are there before the
// buff count only from the next change on.
template <class C, AttrType BallCount, class Change>
struct AttrsForBalls final : Answer<C, Change> {
  using Answer<C, Change>::Answer, BuffResultOf<C>::conf;
  void OnEvent(Change&, BuffData& buff) const override {
    HoldStacks(buff, this, conf.extraAttrs, Limited(buff.GetAttr(BallCount), conf.attrMaxCount));
  }
};

}  // namespace Mordane
