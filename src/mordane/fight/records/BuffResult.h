#pragma once
#include "mordane/fight/records/BuffData.h"
#include "mordane/fight/records/Family.h"

namespace Mordane {

class BuffResultBase;

// When a result of a buff fires. Each kind has a record of its own with its columns, named BuffTriggerConf... below.
struct BuffTriggerConf : KindConf {
  int triggerType = 0;  // number of the kind; set by the record
};
DESCRIBE(BuffTriggerConf, triggerType)
// What a buff does. Each kind has a record of its own with its columns, named BuffResultConf... below. The names tell
// much: DamageExtraAttr gives attributes for a single strike and DamageResultCorrect raises its damage, SnapshotCorrect
// gives attributes for a single cast, and AttrChange gives them for as long as the buff lasts. Any other name that ends
// in Correct changes the skill, shot or buff that it names, as far as the row of that allows: isOpenAddRage needs an
// addRageValue there, for example, and extraComboCount a timeline with a combo. Casts of a type
// SkillResultConfMonster... are never changed.
struct BuffResultConf : KindConf {
  int resultType = 0;  // number of the kind; set by the record
  // When it does so: whenever one of these fires. Where it waits for strikes, casts or other events, it answers all of
  // them from the first firing on.
  List<Ref<BuffTriggerConf>> triggerConfs;
  const char* FindMistake() const override {
    return triggerConfs.empty() ? "has no triggerConfs, so it never begins" : nullptr;
  }
};
DESCRIBE(BuffResultConf, resultType, triggerConfs)
template <int Kind, class... Columns>
using BuffResultConfOf = ConfOf<BuffResultConf, &BuffResultConf::resultType, Kind, Columns...>;
template <int Kind, class... Columns>
using BuffTriggerConfOf = ConfOf<BuffTriggerConf, &BuffTriggerConf::triggerType, Kind, Columns...>;

// When a result of a dynamic buff fires. Each kind has a record of its own with its columns.
struct MDynamicBuffTriggerConf : KindConf {
  int triggerType = 0;  // number of the kind; set by the record
};
DESCRIBE(MDynamicBuffTriggerConf, triggerType)
// What a dynamic buff does, from its start on. Each kind has a record of its own with its columns. Its name tells as
// much as that of a BuffResultConf. When the buff is added again, only the first one in its list learns of that: others
// add no stacks.
struct MDynamicBuffResultConf : KindConf {
  int resultType = 0;                               // number of the kind; set by the record
  List<Ref<MDynamicBuffTriggerConf>> triggerConfs;  // for kinds that also do something at each firing
};
DESCRIBE(MDynamicBuffResultConf, resultType, triggerConfs)
template <int Kind, class... Columns>
using MDynamicBuffResultConfOf = ConfOf<MDynamicBuffResultConf, &MDynamicBuffResultConf::resultType, Kind, Columns...>;
// The same for kinds that do nothing until they fire.
template <int Kind, class... Columns>
struct MDynamicFiringConfOf : MDynamicBuffResultConfOf<Kind, Columns...> {
  const char* FindMistake() const override {
    return this->triggerConfs.empty() ? "has no triggerConfs, so it never does anything"
                                      : MDynamicBuffResultConfOf<Kind, Columns...>::FindMistake();
  }
};
template <int Kind, class... Columns>
using MDynamicBuffTriggerConfOf =
    ConfOf<MDynamicBuffTriggerConf, &MDynamicBuffTriggerConf::triggerType, Kind, Columns...>;

// Decides when its result fires. Kinds of triggers derive from BuffTriggerOf (buffs/Triggers.h).
//
// Results and triggers are shared by all applications of their buff, on all carriers. They keep the state of one
// application in buff.State<T>(this). What they register through its record is released just before OnClear.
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

// Dynamic buffs have numbers and columns of their own for their kinds, but the same base classes for what these do.
using MDynamicBuffTriggers =
    Family<BuffTriggerBase, MDynamicBuffTriggerConf, &MDynamicBuffTriggerConf::triggerType, BuffResultBase&>;
using MDynamicBuffResults = Family<BuffResultBase, MDynamicBuffResultConf, &MDynamicBuffResultConf::resultType>;

}  // namespace Mordane
