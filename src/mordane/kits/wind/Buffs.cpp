#include "mordane/buffs/Blessings.h"
#include "mordane/characters/Fighter.h"
#include "mordane/fight/Places.h"
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/wind/Events.h"
#include "mordane/kits/wind/StrongWindArrow.h"
#include "mordane/presentation/TimelineData.h"

// The blessing of wind. Two buffs sit on enemies, headwind and the mark of the arrows; the others on the hero.
namespace Mordane {

// A replacement of 0 changes nothing. So the last buff that names one counts.
static void Replace(int& id, int replacement) {
  if (replacement != 0) id = replacement;
}

// Puts the carrier into the special state Headwind, which only matters to rows that ask for it.
struct MDynamicBuffResultConfBlessWindHeadwind : MDynamicBuffResultConfOf<52503, StateMarkColumns> {};
DESCRIBE(MDynamicBuffResultConfBlessWindHeadwind)
using MDynamicBuffResultBlessWindHeadwind =
    StateMark<MDynamicBuffResultConfBlessWindHeadwind, EntitySpecialState::Headwind>;

// Does nothing: nobody gets wind balls.
struct MDynamicBuffResultConfBlessWindAttrChangeByWindBallCount : MDynamicBuffResultConfOf<52504, BallAttrColumns> {};
DESCRIBE(MDynamicBuffResultConfBlessWindAttrChangeByWindBallCount)
using MDynamicBuffResultBlessWindAttrChangeByWindBallCount =
    AttrsForBalls<MDynamicBuffResultConfBlessWindAttrChangeByWindBallCount, AttrType::BlessWindWindBallCount,
                  FightEventArgsBlessWindWindBallChange>;

// Tornadoes

// Casts a tornado when an effect asks for one, and the oldest make room for it. An effect may also ask for as many as
// there is room for.
struct MDynamicBuffResultConfBlessWindBase : MDynamicBuffResultConfOf<52500> {
  SkillID tornadoSkillID;
  int tornadoCount = 0;  // at the same time
};
DESCRIBE(MDynamicBuffResultConfBlessWindBase, tornadoSkillID, tornadoCount)
struct MDynamicBuffResultBlessWindBase final
    : CastKeeper<MDynamicBuffResultConfBlessWindBase, FightEventArgsBlessWindTornadoCast,
                 FightEventArgsBlessWindBaseCorrectRefresh> {
  using CastKeeper::CastKeeper;
  static constexpr float ScatterDistance = 30;

  void RecorrectResult(BuffData& buff, KeptCasts& tornadoes) const override {
    const auto answer = Ask<FightEventArgsBlessWindBaseCorrect>(buff.carrier);
    tornadoes.skillID = conf.tornadoSkillID;
    Replace(tornadoes.skillID, answer.tornadoReplaceSkillID);
    tornadoes.maxCount = Saturated(int64_t{conf.tornadoCount} + answer.tornadoExtraMaxCount);
  }
  void OnRequest(BuffData& buff, KeptCasts& tornadoes, const Request& at) const override {
    if (tornadoes.maxCount <= 0) return;
    const auto castAt = [&](const Vector3& point) {
      tornadoes.Cast(buff, {at.castPosition, at.castForward, point, at.targetGID});
    };
    if (at.isSuppleFullRandomPos) {
      const int room = tornadoes.GetRoom();
      for (int i = 0; i < LimitedCount(room) && !buff.isStop; ++i)
        castAt(GetNavMeshRandomPosCurArea(buff.carrier, at.targetPosition, ScatterDistance, at.targetPosition));
      return;
    }
    tornadoes.MakeRoom(buff);
    castAt(at.targetPosition);
  }
};

// Lets more tornadoes spin at the same time, or replaces the skill that casts them.
struct MDynamicBuffResultConfBlessWindBaseCorrect : MDynamicBuffResultConfOf<52501> {
  using Args = FightEventArgsBlessWindBaseCorrect;
  using Refresh = FightEventArgsBlessWindBaseCorrectRefresh;
  int tornadoExtraMaxCount = 0;
  SkillID tornadoReplaceSkillID;
  void AddTo(Args& answer) const {
    AddColumn(answer.tornadoExtraMaxCount, tornadoExtraMaxCount);
    Replace(answer.tornadoReplaceSkillID, tornadoReplaceSkillID);
  }
};
DESCRIBE(MDynamicBuffResultConfBlessWindBaseCorrect, tornadoExtraMaxCount, tornadoReplaceSkillID)

// Lets new tornadoes hunt enemies, fire further effects, strike faster, last longer, or be larger.
struct MDynamicBuffResultConfBlessWindSkillTornadoCorrect : MDynamicBuffResultConfOf<52502, RollColumns> {
  CORRECTS(FightEventArgsBlessWindSkillTornadoCorrect,
           isOpenExtraEffects,  // also fires the extraEffectConfs of the skill
           isOpenTrack,         // hunts whom the trackFilterConf of the skill finds
           extraTrackSpeedRatio,
           extraTriggerIntervalRatio,  // more speed: 10000 halves the interval
           extraTimeRatio, extraRangeRatio)
};
DESCRIBE(MDynamicBuffResultConfBlessWindSkillTornadoCorrect, isOpenExtraEffects, isOpenTrack, extraTrackSpeedRatio,
         extraTriggerIntervalRatio, extraTimeRatio, extraRangeRatio)

// Tornadoes strike more often if the hero attacks faster than normal. The faster of its two attacks counts.
struct MDynamicBuffResultConfBlessWindSkillTornadoTriggerIntervalCorrectByASPD : MDynamicBuffResultConfOf<52508> {
  int stackPerASPD = 0;  // the extra speed that makes one stack, as a share of the normal speed
  int extraTriggerIntervalRatioPerStack = 0;
  int stackMaxCount = 0;  // 0: no limit
};
DESCRIBE(MDynamicBuffResultConfBlessWindSkillTornadoTriggerIntervalCorrectByASPD, stackPerASPD,
         extraTriggerIntervalRatioPerStack, stackMaxCount)
struct MDynamicBuffResultBlessWindSkillTornadoTriggerIntervalCorrectByASPD final
    : Answer<MDynamicBuffResultConfBlessWindSkillTornadoTriggerIntervalCorrectByASPD,
             FightEventArgsBlessWindSkillTornadoCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    const int speed = std::max({10000, buff.GetAttr(AttrType::FinalASPDRatioCommonAttack),
                                buff.GetAttr(AttrType::FinalASPDRatioSpecialAttack)});
    const int64_t stacks = GetStackCount(speed - 10000, conf.stackPerASPD, conf.stackMaxCount);
    AddColumn(args.extraTriggerIntervalRatio, Saturated(stacks * conf.extraTriggerIntervalRatioPerStack));
  }
};

// Arrows

// Marks an enemy. When its time is over, or the enemy dies or leaves, one arrow drops there for each stack. If the buff
// ends in another way, none drops.
struct MDynamicBuffResultConfBlessWindStrongWindArrowTarget : MDynamicBuffResultConfOf<52505> {
  TimelineID arrowExpID;  // timeline of the mark
  int dropTime = 0;
  SkillID strongWindArrowSkillID;
  bool isOpenStack = false;  // adding the buff again adds an arrow, up to stackMaxCount
  int stackMaxCount = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessWindStrongWindArrowTarget, arrowExpID, dropTime, strongWindArrowSkillID,
         isOpenStack, stackMaxCount)
struct MDynamicBuffResultBlessWindStrongWindArrowTarget final
    : BuffResultOf<MDynamicBuffResultConfBlessWindStrongWindArrowTarget> {
  using BuffResultOf::BuffResultOf;
  struct Arrows {
    int count = 0, maxCount = 0;
    bool dropsAtStack = false;
  };

  void Apply(BuffData& buff) override {
    const auto answer = AskCaster<FightEventArgsBlessWindBuffStrongWindArrowCorrect>(buff);
    const bool stacks = conf.isOpenStack || answer.isOpenStack;
    buff.State<Arrows>(this) = {1, stacks ? Saturated(int64_t{conf.stackMaxCount} + answer.extraStackMaxCount) : 1,
                                answer.isOpenStackImmediateCast};
    KeepPlaying(buff, this, conf.arrowExpID);
    ResetDropTimer(buff, answer.isOpenImmediateCast ? 0 : RaisedBy(conf.dropTime, answer.extraDropTimeRatio));
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsAfterDeadOrLeaveBattle&) { Drop(buff); });
  }
  void OnStack(BuffData& buff, int, const BuffParams&) override {
    Arrows& arrows = buff.State<Arrows>(this);
    if (arrows.count >= arrows.maxCount) return;
    ++arrows.count;
    if (arrows.dropsAtStack) ResetDropTimer(buff, 0);
  }
  void ResetDropTimer(BuffData& buff, int ms) const {
    buff.After(this, std::max(0, ms), [this, &buff] { Drop(buff); });
  }
  void Drop(BuffData& buff) const {
    BuffManager::FinishBuff(buff);
    const Fighter& enemy = buff.carrier;
    const SkillExtraParamsBlessWindStrongWindArrow arrows(buff.State<Arrows>(this).count);
    SkillManager::CastHandsOffSkill(
        buff.casterSnapshot, conf.strongWindArrowSkillID,
        {enemy.GetPosition(), enemy.GetForward(), enemy.GetPosition(), enemy.CharacterID, &arrows});
  }
};

// Changes when arrows drop on enemies that the hero marks from now on, and how many.
struct MDynamicBuffResultConfBlessWindBuffStrongWindArrowCorrect : MDynamicBuffResultConfOf<52506> {
  CORRECTS(FightEventArgsBlessWindBuffStrongWindArrowCorrect,
           isOpenImmediateCast,       // the arrow drops at once
           isOpenStack,               // as in MDynamicBuffResultConfBlessWindStrongWindArrowTarget
           isOpenStackImmediateCast,  // the arrows drop as soon as one is added
           extraStackMaxCount, extraDropTimeRatio)
};
DESCRIBE(MDynamicBuffResultConfBlessWindBuffStrongWindArrowCorrect, isOpenImmediateCast, isOpenStack,
         isOpenStackImmediateCast, extraStackMaxCount, extraDropTimeRatio)

// Fires where an arrow has landed. The effects have no target and no target position.
struct MDynamicBuffResultConfBlessWindSkillStrongWindArrowDropFinish : MDynamicBuffResultConfOf<52507> {
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(MDynamicBuffResultConfBlessWindSkillStrongWindArrowDropFinish, effectConfs)
struct MDynamicBuffResultBlessWindSkillStrongWindArrowDropFinish final
    : Answer<MDynamicBuffResultConfBlessWindSkillStrongWindArrowDropFinish,
             FightEventArgsBlessWindSkillStrongWindArrowDropFinish> {
  using Answer::Answer;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    buff.Fire(effects, RoleSnapshot(buff.carrier), args.position, buff.carrier.GetForward(), {});
  }
};

// The tornado around the hero

// Comes and goes as long as the buff lasts. While it is there, it casts a skill at each enemy inside at regular
// intervals.
struct MDynamicBuffResultConfBlessWindWrapTornado : MDynamicBuffResultConfOf<52509> {
  TimelineID wrapTornadoExpID;
  int64_t wrapTornadoUnitTypes = 0;  // 0: any
  SkillID wrapTornadoSkillID;
  float wrapTornadoRadius = 0;
  int wrapTornadoTotalTime = 0;
  int wrapTornadoIntervalTime = 0;     // of the pause
  int wrapTornadoTriggerInterval = 0;  // between casts
};
DESCRIBE(MDynamicBuffResultConfBlessWindWrapTornado, wrapTornadoExpID, wrapTornadoUnitTypes, wrapTornadoSkillID,
         wrapTornadoRadius, wrapTornadoTotalTime, wrapTornadoIntervalTime, wrapTornadoTriggerInterval)
struct MDynamicBuffResultBlessWindWrapTornado final : BuffResultOf<MDynamicBuffResultConfBlessWindWrapTornado> {
  using BuffResultOf::BuffResultOf;
  enum Timer { PhaseTimer, TriggerTimer };

  void Apply(BuffData& buff) override { DelayCastWrapTornado(buff, 0); }
  void DelayCastWrapTornado(BuffData& buff, int ms) const {
    buff.Release(this);
    buff.After(this, ms, [this, &buff] { CastWrapTornado(buff); }, PhaseTimer);
  }
  void CastWrapTornado(BuffData& buff) const {
    const auto answer = Ask<FightEventArgsBlessWindBuffWrapTornadoCorrect>(buff.carrier);
    int expID = conf.wrapTornadoExpID, skillID = conf.wrapTornadoSkillID;
    Replace(expID, answer.wrapTornadoReplaceExpID);
    Replace(skillID, answer.wrapTornadoReplaceSkillID);
    const float scale = 1 + answer.wrapTornadoRadiusExtraRatio;
    const float radius = std::max(FightDefs::CommonEpsilon, conf.wrapTornadoRadius * scale);
    const int64_t speed = std::max<int64_t>(1, int64_t{10000} + answer.wrapTornadoTriggerIntervalExtraRatio);
    const int period = std::max(0, Saturated(int64_t{conf.wrapTornadoTriggerInterval} * 10000 / speed));

    TimelineData& data = CreateTimelineData(buff);
    data.EffectScale = {scale, scale, scale};
    buff.Play(this, expID, data, {}, {.speed = static_cast<float>(speed) / 10000, .isPersistent = true});
    buff.Every(this, period, period, [=, this, &buff] { OnDamage(buff.carrier, radius, skillID); }, TriggerTimer);
    buff.After(
        this, conf.wrapTornadoTotalTime, [this, &buff] { DelayCastWrapTornado(buff, conf.wrapTornadoIntervalTime); },
        PhaseTimer);
  }
  void OnDamage(const Fighter& hero, float radius, int skillID) const {
    std::vector<Fighter*> enemies = EnemiesOf(hero, conf.wrapTornadoUnitTypes).InCircle(hero.GetPosition(), radius);
    if (enemies.empty()) return;
    const RoleSnapshot snapshot(hero);
    for (const Fighter* enemy : StillThere(std::move(enemies))) CastAt(hero, snapshot, skillID, *enemy);
  }
};

// Changes the tornado around the hero, from the next time that it comes.
struct MDynamicBuffResultConfBlessWindWrapTornadoCorrect : MDynamicBuffResultConfOf<52510> {
  using Args = FightEventArgsBlessWindBuffWrapTornadoCorrect;
  TimelineID wrapTornadoReplaceExpID;
  SkillID wrapTornadoReplaceSkillID;
  float wrapTornadoRadiusExtraRatio = 0;
  int wrapTornadoTriggerIntervalExtraRatio = 0;  // more speed: 10000 halves the interval
  void AddTo(Args& answer) const {
    Replace(answer.wrapTornadoReplaceExpID, wrapTornadoReplaceExpID);
    Replace(answer.wrapTornadoReplaceSkillID, wrapTornadoReplaceSkillID);
    AddColumn(answer.wrapTornadoRadiusExtraRatio, wrapTornadoRadiusExtraRatio);
    AddColumn(answer.wrapTornadoTriggerIntervalExtraRatio, wrapTornadoTriggerIntervalExtraRatio);
  }
};
DESCRIBE(MDynamicBuffResultConfBlessWindWrapTornadoCorrect, wrapTornadoReplaceExpID, wrapTornadoReplaceSkillID,
         wrapTornadoRadiusExtraRatio, wrapTornadoTriggerIntervalExtraRatio)

extern const Rows WindBuffs = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessWindHeadwind>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessWindAttrChangeByWindBallCount>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessWindBase>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessWindBaseCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessWindSkillTornadoCorrect>>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessWindSkillTornadoTriggerIntervalCorrectByASPD>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessWindStrongWindArrowTarget>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessWindBuffStrongWindArrowCorrect>>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessWindSkillStrongWindArrowDropFinish>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessWindWrapTornado>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessWindWrapTornadoCorrect>>(),
};

}  // namespace Mordane
