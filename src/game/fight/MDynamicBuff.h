#pragma once
#include "fight/Buff.h"

namespace Mordane {

class MDynamicBuff;
class MDynamicBuffResultBase;

// Configuration of the results and triggers of dynamic buffs; each kind has a subclass with its columns.
struct MDynamicBuffTriggerConf : Counted {
  int triggerType = 0;
};
DESCRIBE(MDynamicBuffTriggerConf, triggerType)
struct MDynamicBuffResultConf : Counted {
  int resultType = 0;
  List<Ref<MDynamicBuffTriggerConf>> triggerConfs;
};
DESCRIBE(MDynamicBuffResultConf, resultType, triggerConfs)
template <int Kind>
struct MDynamicBuffResultConfOf : MDynamicBuffResultConf {
  static constexpr int Type = Kind;
  MDynamicBuffResultConfOf() { resultType = Kind; }
};
template <int Kind>
struct MDynamicBuffTriggerConfOf : MDynamicBuffTriggerConf {
  static constexpr int Type = Kind;
  MDynamicBuffTriggerConfOf() { triggerType = Kind; }
};

// A row of table_buff_dynamic: what a buff does at one level.
struct MDynamicBuffConf : Counted {
  int buffID = 0;
  int buffLevel = 0;  // set before the row is asked for, so that the scripts pick the row of that level
  List<Ref<MDynamicBuffResultConf>> resultConfs;
};
DESCRIBE(MDynamicBuffConf, buffID, buffLevel, resultConfs)

class MDynamicBuffTriggerBase {
 public:
  explicit MDynamicBuffTriggerBase(MDynamicBuffResultBase& owner) : result(owner) {}
  virtual ~MDynamicBuffTriggerBase() = default;
  MDynamicBuffResultBase& result;

  virtual bool OnStart(Character&, BuffData&) { return true; }
  virtual void OnStop(Character&, BuffData&, bool /*isFinish*/) {}
  void Fire(Character& entity, BuffData& buffData);  // does nothing once the buff has ended
};
using MDynamicBuffTriggers = Family<MDynamicBuffTriggerBase, MDynamicBuffTriggerConf,
                                    &MDynamicBuffTriggerConf::triggerType, MDynamicBuffResultBase&>;

// One thing that a dynamic buff does. It starts before its triggers; all that it registered is let go just before
// OnStop.
class MDynamicBuffResultBase {
 public:
  MDynamicBuffResultBase(MDynamicBuff& owner, const MDynamicBuffResultConf& conf)
      : buff(owner), triggers(MDynamicBuffTriggers::MakeAll(*this, conf.triggerConfs)) {}
  virtual ~MDynamicBuffResultBase() = default;
  MDynamicBuff& buff;
  std::vector<std::unique_ptr<MDynamicBuffTriggerBase>> triggers;

  bool Start(Character& entity, BuffData& buffData);
  void Stop(Character& entity, BuffData& buffData, bool isFinish);

  virtual bool OnStart(Character&, BuffData&) { return true; }
  virtual bool OnAfterStart(Character&, BuffData&) { return true; }
  virtual void OnStop(Character&, BuffData&, bool /*isFinish*/) {}
  virtual void OnTrigger(Character&, BuffData&) {}
  virtual void OnStack(Character&, BuffData&, int /*stackCount*/, const BuffParams&) {}
};
using MDynamicBuffResults =
    Family<MDynamicBuffResultBase, MDynamicBuffResultConf, &MDynamicBuffResultConf::resultType, MDynamicBuff&>;

// The behaviour of one buff at one level.
class MDynamicBuff final : public BuffBehaviour {
 public:
  MDynamicBuff(Ref<BuffConf> conf, Ref<MDynamicBuffConf> dynamicConf);
  const Ref<MDynamicBuffConf> buffDynamicConf;

  void AfterStart(Character& entity, BuffData& buffData) override;
  void Stack(Character& entity, BuffData& buffData, int stackCount, const BuffParams& newBuffParams) override;
  void ResetTimer(Character& entity, BuffData& buffData) override;  // the full time again, from now
  void ChangeStackCount(Character& entity, BuffData& buffData, int stackCount, bool isResetTimer);

 private:
  bool StartResults(Character& entity, BuffData& buffData) override;
  void EndResults(Character& entity, BuffData& buffData, bool isFinish) override;

  std::vector<std::unique_ptr<MDynamicBuffResultBase>> results;
};

}  // namespace Mordane
