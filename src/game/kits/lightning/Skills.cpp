#include "fight/AttrManager.h"
#include "fight/Buff.h"
#include "fight/Ratio.h"
#include "presentation/TimelineData.h"
#include "skills/SkillFrame.h"

// Skills of the blessing of lightning.
namespace Mordane {

struct ArcColumns : TimelineColumns {
  bool isExcludeTarget = false;  // starts at the target of the cast, and spares it
  Ref<DamageConf> damageConf;
  Ref<DamageExpressionConf> damageExpressionConf;
};
DESCRIBE(ArcColumns, isExcludeTarget, damageConf, damageExpressionConf)

namespace {

// Leaps from fighter to fighter. Each leap is a timeline, at whose end it strikes.
template <class Conf>
struct ArcLightning : SkillOf<Conf, HandsOff> {
  using SkillOf<Conf, HandsOff>::SkillOf;
  using SkillOf<Conf, HandsOff>::conf;

  struct Leap {
    int from = 0, to = 0;
    Vector3 position, forward;
  };
  virtual Character* FindNext(SkillData& cast, const Vector3& point, int without1, int without2) = 0;
  virtual int GetExtraDamageRatio(SkillData&, bool /*isAlone*/) { return 0; }
  virtual void OnHurt(SkillData&, Character&) {}

  bool CastSkill(SkillData& cast) override {
    Character* first = conf.isExcludeTarget ? FindNext(cast, cast.targetPosition, cast.targetGID, 0)
                                            : Battle::GetInstance().GetCharacter(cast.targetGID);
    if (!first || AttrManager::IsDead(*first)) return false;
    Start(cast,
          conf.isExcludeTarget ? Leap{cast.targetGID, first->CharacterID, cast.targetPosition, cast.castForward}
                               : Leap{cast.casterGID, first->CharacterID, cast.castPosition, cast.castForward},
          *first);
    return true;
  }
  void Start(SkillData& cast, const Leap& leap, const Character& to) {
    cast.State<Leap>(this) = leap;
    TimelineData& data = TimelineData::Create(leap.from, leap.position, leap.forward, to.GetPosition(), to.CharacterID);
    data.SetEffectGroupIndex(cast.blessType);
    cast.Play(this, conf.skillExpID, data, [this, &cast] { Land(cast); }, {.speed = cast.GetTimelineSpeed()});
  }
  void Land(SkillData& cast) {
    const Leap leap = cast.State<Leap>(this);
    Character* target = Battle::GetInstance().GetCharacter(leap.to);
    if (!target) return this->Finish(cast);
    const Character* next = FindNext(cast, target->GetPosition(), leap.from, leap.to);
    Hurt(cast, leap, *target, GetExtraDamageRatio(cast, !next));
    if (cast.isStop) return;
    if (!next || cast.comboIndex >= cast.comboCount) return this->Finish(cast);
    ++cast.comboIndex;
    Start(cast, {leap.to, next->CharacterID, target->GetPosition(), target->GetForward()}, *next);
  }
  void Hurt(SkillData& cast, const Leap& leap, Character& target, int extraDamageRatio) {
    if (AttrManager::IsDead(target) || !conf.damageConf) return;
    Battle& battle = Battle::GetInstance();
    const DamageParams params{.damagePosition = leap.position,
                              .damageForward = leap.forward,
                              .damageSourceType = DamageSourceType::Skill,
                              .skillID = cast.GetConf().id,
                              .skillBlessType = cast.blessType,
                              .extraDamageRatio = extraDamageRatio};
    DamageResult result;
    if (!DamageManager::TakeSingleDamage(battle, cast.casterSnapshot, target, *conf.damageConf,
                                         conf.damageExpressionConf.Get(), params, result))
      return;
    DamageManager::TriggerDamageEvent(battle, cast.casterSnapshot, {&result, 1}, params);
    if (DamageManager::IsCauseActualDamage(result)) OnHurt(cast, target);
  }
};

}  // namespace

struct SkillResultConfHeroArcLightning : SkillResultConfOf<700, ArcColumns> {
  int extraCount = 0;
  Ref<FightTargetFilterConf> filterConf;
};
DESCRIBE(SkillResultConfHeroArcLightning, extraCount, filterConf)
struct SkillResultHeroArcLightning final : ArcLightning<SkillResultConfHeroArcLightning> {
  using ArcLightning::ArcLightning;
  void CorrectResult(SkillData& cast, Character& caster) override {
    cast.comboCount = conf.extraCount + Ask<FightEventArgsHeroSkillArcLightningCorrect>(caster).extraCount;
  }
  Character* FindNext(SkillData& cast, const Vector3& point, int without1, int without2) override {
    return conf.filterConf
               ? FightTargetManager::GetFilterTarget(
                     Battle::GetInstance(), *conf.filterConf, cast.casterSnapshot.gid, cast.casterSnapshot.campType,
                     point,
                     [=](Character& other) { return other.CharacterID != without1 && other.CharacterID != without2; })
               : nullptr;
  }
};

extern const Rows LightningSkills = {SkillResults::RowOf<SkillResultHeroArcLightning>()};

}  // namespace Mordane
