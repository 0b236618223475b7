#pragma once
#include "fight/Buff.h"

namespace Mordane {

class BuffResultBase;

template <int Kind>
struct BuffConfOf : BuffResultConf {
  static constexpr int Type = Kind;
  BuffConfOf() { resultType = Kind; }
};
template <int Kind>
struct BuffTriggerConfOf : BuffTriggerConf {
  static constexpr int Type = Kind;
  BuffTriggerConfOf() { triggerType = Kind; }
};

// Decides when its result fires. Shared by all applications of the buff; what it remembers of one is
// buffData.State<T>(this). All that it registered is let go just before OnClear.
class BuffTriggerBase {
 public:
  explicit BuffTriggerBase(BuffResultBase& owner) : result(owner) {}
  virtual ~BuffTriggerBase() = default;
  BuffResultBase& result;

  virtual bool OnStart(Character&, BuffData&) { return true; }  // false refuses the buff
  virtual void OnAfterStart(Character&, BuffData&) {}
  virtual void OnStop(Character&, BuffData&) {}
  virtual void OnFinish(Character&, BuffData&) {}
  virtual void OnClear(Character&, BuffData&) {}
  void Fire(Character& entity, BuffData& buffData);  // does nothing once the buff has ended
};
using BuffTriggers = Family<BuffTriggerBase, BuffTriggerConf, &BuffTriggerConf::triggerType, BuffResultBase&>;

// One thing that a plain buff does. Shared as its triggers are. Triggers start before it.
class BuffResultBase {
 public:
  explicit BuffResultBase(const BuffResultConf& conf) : triggers(BuffTriggers::MakeAll(*this, conf.triggerConfs)) {}
  virtual ~BuffResultBase() = default;
  std::vector<std::unique_ptr<BuffTriggerBase>> triggers;  // none when one of them has a kind that does not exist

  bool Start(Character& entity, BuffData& buffData);
  void AfterStart(Character& entity, BuffData& buffData);
  void Stop(Character& entity, BuffData& buffData, bool isFinish);
  void Clear(Character& entity, BuffData& buffData);

  virtual bool OnStart(Character&, BuffData&) { return true; }
  virtual void OnAfterStart(Character&, BuffData&) {}
  virtual void OnStop(Character&, BuffData&) {}
  virtual void OnFinish(Character&, BuffData&) {}
  virtual void OnClear(Character&, BuffData&) {}  // after OnStop or OnFinish: takes back what OnTrigger did
  virtual void OnTrigger(Character&, BuffData&) {}
  virtual void OnStack(Character&, BuffData&, int /*stackCount*/, const BuffParams&) {}
};
using BuffResults = Family<BuffResultBase, BuffResultConf, &BuffResultConf::resultType>;

// The behaviour of a plain buff: its results in order.
class Buff final : public BuffBehaviour {
 public:
  explicit Buff(Ref<BuffConf> conf);
  void AfterStart(Character& entity, BuffData& buffData) override;
  void Stack(Character& entity, BuffData& buffData, int stackCount, const BuffParams& newBuffParams) override;
  void ResetTimer(Character& entity, BuffData& buffData) override;  // counts from the record's start time

 private:
  bool StartResults(Character& entity, BuffData& buffData) override;
  void EndResults(Character& entity, BuffData& buffData, bool isFinish) override;
  void AfterEnd(Character& entity, BuffData& buffData, bool isFinish) override;  // end effects

  std::vector<std::unique_ptr<BuffResultBase>> results;  // none when one of them has a kind that does not exist
  FightEffectList finishEffects, finishCasterEffects;
};

}  // namespace Mordane
