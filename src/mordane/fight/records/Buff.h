#pragma once
#include "mordane/fight/records/BuffResult.h"
#include "mordane/foundation/RowIDs.h"

namespace Mordane {

// A row of table_buff.
struct BuffConf : Counted {
  int id = 0;
  int groupID = 0;                                     // 1, 2, ...; see FightGlobalConf::buffGroupRelations. 0 for none
  int totalTime = 0;                                   // milliseconds; below 1 means no timed end
  int64_t unitTypes = 0;                               // who may carry it; 0 means anyone
  int addProbability = 0;                              // in ten-thousandths; 0 never adds
  TimelineID expID;                                    // timeline that plays at the carrier while it runs
  bool isDeadRemove = false;                           // ends at the carrier's death
  bool isDebuff = false;                               // harms its carrier: the attribute NoDebuff refuses it
  int replaceType = 0;                                 // a BuffReplaceType: what happens if the carrier has it already
  std::string iconID;                                  // if empty, the scripts don't show the buff
  bool isDynamicBuff = false;                          // its results stand in table_buff_dynamic, by level
  List<Ref<BuffResultConf>> resultConfs;               // what it does
  List<Ref<FightEffectConf>> finishEffectConfs;        // of a plain buff: fired at a normal end, by the carrier
  List<Ref<FightEffectConf>> finishCasterEffectConfs;  // of a plain buff: fired at a normal end, by the buff's caster
};
DESCRIBE(BuffConf, id, groupID, totalTime, unitTypes, addProbability, expID, isDeadRemove, isDebuff, replaceType,
         iconID, isDynamicBuff, resultConfs, finishEffectConfs, finishCasterEffectConfs)

// What all applications of one buff share: a Buff for a plain one, an MDynamicBuff for each level of a dynamic one.
// Only BuffManager starts, stacks and ends buffs.
class BuffBehaviour : public Counted {
 public:
  explicit BuffBehaviour(Ref<BuffConf> conf) : buffConf(std::move(conf)) {}
  const Ref<BuffConf> buffConf;
  BudgetRow budget{"table_buff", buffConf->id};
  bool IsNeedDisplay() const { return !buffConf->iconID.empty(); }

  // Plays the buff's timeline, sets its end timer and starts the results. False refuses the buff.
  bool Start(BuffData& buff);
  virtual void AfterStart(BuffData& buff) = 0;
  void End(BuffData& buff);
  virtual void Stack(BuffData& buff, int stackCount, const BuffParams& newBuffParams) = 0;

  virtual void ResetTimer(BuffData& buff) = 0;  // restarts the timer for its end
  void RefreshDisplayInfo(BuffData& buff);

 protected:
  virtual bool StartResults(BuffData& buff) = 0;
  virtual void EndResults(BuffData& buff) = 0;
  virtual void AfterEnd(BuffData&) {}
  void ArmFinish(BuffData& buff, int ms);
};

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
