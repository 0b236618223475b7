#pragma once
#include "fight/records/Buff.h"

namespace Mordane {

class BuffResultBase;
struct MDynamicBuffResultConf;

template <int Kind, class... Columns>
using BuffResultConfOf = ConfOf<BuffResultConf, &BuffResultConf::resultType, Kind, Columns...>;
template <int Kind, class... Columns>
using BuffTriggerConfOf = ConfOf<BuffTriggerConf, &BuffTriggerConf::triggerType, Kind, Columns...>;

// Decides when its result fires. Results and triggers are shared by all applications of their buff, on all carriers.
// They keep the state of one application in buff.State<T>(this). What they register through its record is released just
// before OnClear.
class BuffTriggerBase {
 public:
  explicit BuffTriggerBase(BuffResultBase& owner) : result(owner) {}
  // For a record of the wrong class: never fires.
  BuffTriggerBase(BuffResultBase& owner, const Counted& /*conf*/) : result(owner) {}
  virtual ~BuffTriggerBase() = default;
  BuffResultBase& result;

  virtual bool OnStart(BuffData&) { return true; }  // false refuses the buff
  virtual void OnAfterStart(BuffData&) {}           // only in plain buffs, once all results have started
  virtual void OnStop(BuffData&) {}
  virtual void OnClear(BuffData&) {}
  void Fire(BuffData& buff) const;  // does nothing once the buff has ended
};
using BuffTriggers = Family<BuffTriggerBase, BuffTriggerConf, &BuffTriggerConf::triggerType, BuffResultBase&>;

// One thing that a buff does. Kinds of results derive from BuffResultOf (buffs/BuffFrame.h), which explains the hooks.
class BuffResultBase {
 public:
  explicit BuffResultBase(const BuffResultConf& conf);
  explicit BuffResultBase(const MDynamicBuffResultConf& conf);
  virtual ~BuffResultBase() = default;
  const std::vector<std::unique_ptr<BuffTriggerBase>> triggers;  // empty if one of them is of an unknown kind

  virtual bool OnStart(BuffData&) { return true; }  // false refuses the buff
  virtual void OnAfterStart(BuffData&) {}
  virtual void OnTrigger(BuffData&) {}
  virtual void OnStack(BuffData&, int /*stackCount*/, const BuffParams&) {}  // the buff was added again
  // Both are also called for a result that never started.
  virtual void OnStop(BuffData&) {}   // called before the record releases anything
  virtual void OnClear(BuffData&) {}  // called after that, to undo what the record did not hold
  virtual bool NeedsClear(BuffData&) const { return true; }

  // These call the hooks of its triggers, then its own. An error in one of them is logged, and the others run.
  void Stop(BuffData& buff);
  void Clear(BuffData& buff);
};
using BuffResults = Family<BuffResultBase, BuffResultConf, &BuffResultConf::resultType>;

// Fires effects of a buff in the name of `caster`.
void FireEffects(const FightEffectList& effects, const RoleSnapshot& caster, const Vector3& position,
                 const Vector3& forward, const Vector3& targetPosition, Character* target = nullptr);

// The behaviour of a plain buff: its results in order. Triggers start before their result.
class Buff final : public BuffBehaviour {
 public:
  explicit Buff(Ref<BuffConf> conf);
  void AfterStart(BuffData& buff) override;
  void Stack(BuffData& buff, int stackCount, const BuffParams& newBuffParams) override;
  void ResetTimer(BuffData& buff) override;  // counts from the record's start time

 private:
  bool StartResults(BuffData& buff) override;
  void EndResults(BuffData& buff) override;
  void AfterEnd(BuffData& buff) override;  // end effects

  std::vector<std::unique_ptr<BuffResultBase>> results;  // empty if one of them is of an unknown kind
  FightEffectList finishEffects, finishCasterEffects;
};

}  // namespace Mordane
