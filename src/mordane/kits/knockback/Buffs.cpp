#include "mordane/buffs/Blessings.h"
#include "mordane/buffs/ForcedMotion.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/kits/knockback/Events.h"
#include "mordane/math/FightMathUtils.h"

// The blessing of knockback. One buff sits on the enemy that is knocked back, and tells the leader of its caster of
// each step. The others sit on this leader, the hero, and react.
namespace Mordane {

// On the enemy

// Knocks the carrier back, once or several times. One with the attribute Endure refuses the buff, unless an
// MDynamicBuffResultConfBlessKnockbackEffectCorrect of the hero lets it pass.
struct MDynamicBuffResultConfBlessKnockbackEffect : MDynamicBuffResultConfOf<53001, KnockbackColumns> {};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackEffect)
struct MDynamicBuffResultBlessKnockbackEffect final : BuffResultOf<MDynamicBuffResultConfBlessKnockbackEffect>,
                                                      Knockback {
  explicit MDynamicBuffResultBlessKnockbackEffect(Conf& itsConf) : BuffResultOf(itsConf), Knockback(*this, conf) {}
  struct Flight {
    std::optional<Vector3> startPosition;  // none if the knockback was refused
    AttrDeltas extraAttrs;                 // that the leader's buffs ask for
  };

  bool OnStart(BuffData& buff) override {
    auto answer = AskCasterLeader<FightEventArgsBlessKnockbackEffectCorrect>(buff);
    const int extraCount = Roll(answer.extraKnockbackCountProbability) ? answer.extraKnockbackCount : 0;
    if (buff.isStop || (buff.GetAttr(AttrType::Endure) > 0 && !Roll(answer.openEndureKnockbackProbability)))
      return false;
    buff.State<Flight>(this) = {buff.carrier.GetPosition(), std::move(answer.extraAttrs)};
    StartKnocks(buff, Saturated(int64_t{conf.totalCount} + extraCount));
    return true;
  }
  void HoldCarrier(BuffData& buff) const override {
    buff.HoldSpecialState(this, buff.carrier, EntitySpecialState::Knockback, buff.GetCasterGID());
    Knockback::HoldCarrier(buff);
    buff.HoldAttrs(this, buff.carrier, buff.State<Flight>(this).extraAttrs);
  }
  void OnKnockStart(BuffData& buff) const override {
    AskCasterLeader(
        buff, FightEventArgsBlessKnockbackOtherStart{.entity = buff.carrier, .castForward = buff.buffParams.forward});
  }
  void OnKnockEnd(BuffData& buff) const override {
    AskCasterLeader(buff, FightEventArgsBlessKnockbackOtherStepFinished{.entity = buff.carrier,
                                                                        .castForward = buff.buffParams.forward});
  }
  void OnCollideRole(BuffData& buff, const FightCollideInfo& info) const override {
    AskCasterLeader(buff, FightEventArgsBlessKnockbackOtherCollideRole{.entity = buff.carrier,
                                                                       .hitPoint = GetHitPoint(buff.carrier, info),
                                                                       .hitNormal = info.hitNormal,
                                                                       .role = *info.entity});
  }
  void OnCollideObstacle(BuffData& buff, const FightCollideInfo& info) const override {
    AskCasterLeader(
        buff, FightEventArgsBlessKnockbackOtherCollideObstacle{
                  .entity = buff.carrier, .hitPoint = GetHitPoint(buff.carrier, info), .hitNormal = info.hitNormal});
  }
  void OnClear(BuffData& buff) override {
    if (const std::optional<Vector3> start = buff.State<Flight>(this).startPosition)
      AskCasterLeader(buff, FightEventArgsBlessKnockbackOtherEnd{.target = buff.carrier, .startPosition = *start});
  }
  static Vector3 GetHitPoint(const Fighter& carrier, const FightCollideInfo& info) {
    return carrier.GetPosition() - RadiusOf(carrier) * info.hitNormal;
  }
};

// On the hero: its epicenters, and corrections

// Casts an epicenter when an effect asks for one, unless enough of them run already. They outlast the buff.
struct MDynamicBuffResultConfBlessKnockbackBase : MDynamicBuffResultConfOf<53006> {
  SkillID epicenterSkillID;
  int epicenterCount = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackBase, epicenterSkillID, epicenterCount)
struct MDynamicBuffResultBlessKnockbackBase final
    : CastKeeper<MDynamicBuffResultConfBlessKnockbackBase, FightEventArgsBlessKnockbackEpicenterCast,
                 FightEventArgsBlessKnockbackBaseCorrectRefresh> {
  using CastKeeper::CastKeeper;
  void RecorrectResult(BuffData& buff, KeptCasts& epicenters) const override {
    const auto answer = Ask<FightEventArgsBlessKnockbackBaseCorrect>(buff.carrier);
    epicenters.skillID = conf.epicenterSkillID;
    epicenters.maxCount = Saturated(int64_t{conf.epicenterCount} + answer.epicenterExtraCount);
  }
  void OnRequest(BuffData& buff, KeptCasts& epicenters, const Request& at) const override {
    epicenters.Cast(buff, {at.castPosition, at.castForward, at.targetPosition, at.targetGID});
  }
};

struct KnockCountColumns {
  CORRECTS(FightEventArgsBlessKnockbackEffectCorrect,
           extraKnockbackCountProbability,  // of extraKnockbackCount; 0: never
           extraKnockbackCount,
           openEndureKnockbackProbability)  // that it also knocks an enemy with the attribute Endure
};
DESCRIBE(KnockCountColumns, extraKnockbackCountProbability, extraKnockbackCount, openEndureKnockbackProbability)
// Adds knocks to the knockbacks that the hero and its followers cause, or lets them work in spite of Endure.
struct MDynamicBuffResultConfBlessKnockbackEffectCorrect : MDynamicBuffResultConfOf<53002, KnockCountColumns> {
  AttrPairs extraAttrs;  // for the enemy, while it is knocked back
  void AddTo(Args& answer) const {
    KnockCountColumns::AddTo(answer);
    for (const auto& [type, value] : AttrDeltas(extraAttrs)) answer.extraAttrs.Add(type, value);
  }
};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackEffectCorrect, extraAttrs)

struct MDynamicBuffResultConfBlessKnockbackRagingWindCorrect : MDynamicBuffResultConfOf<53101> {
  CORRECTS(FightEventArgsBlessKnockbackRagingWindCorrect, extraComboCount)
};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackRagingWindCorrect, extraComboCount)

// On the hero: what follows a knock

struct KnockEffectColumns : TargetColumns {
  int probability = 0;  // 0: always
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(KnockEffectColumns, probability, effectConfs)

namespace {

template <class C, class Event>
struct KnockEffects final : Answer<C, Event> {
  using Answer<C, Event>::Answer, BuffResultOf<C>::conf;
  const FightEffectList effects = this->CreateEffects(conf.effectConfs);
  void OnEvent(Event& args, BuffData& buff) const override {
    if (AcceptsTarget(conf, args.entity) && Roll(conf.probability, true)) FireAhead(buff, effects, args.entity);
  }
};

}  // namespace

// At the start of each knock of an MDynamicBuffResultConfBlessKnockbackEffect, fires effects at the enemy.
struct MDynamicBuffResultConfBlessKnockbackOtherStartEffect : MDynamicBuffResultConfOf<53103, KnockEffectColumns> {};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackOtherStartEffect)
using MDynamicBuffResultBlessKnockbackOtherStartEffect =
    KnockEffects<MDynamicBuffResultConfBlessKnockbackOtherStartEffect, FightEventArgsBlessKnockbackOtherStart>;

// At the end of each knock of an MDynamicBuffResultConfBlessKnockbackEffect, fires effects at the enemy.
struct MDynamicBuffResultConfBlessKnockbackOtherFinishedEffect : MDynamicBuffResultConfOf<53102, KnockEffectColumns> {};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackOtherFinishedEffect)
using MDynamicBuffResultBlessKnockbackOtherFinishedEffect =
    KnockEffects<MDynamicBuffResultConfBlessKnockbackOtherFinishedEffect,
                 FightEventArgsBlessKnockbackOtherStepFinished>;

// Fires effects at the fighter that the enemy was knocked into. The columns call it the role.
struct MDynamicBuffResultConfBlessKnockbackOtherCollideRole : MDynamicBuffResultConfOf<53104, TargetStateColumn> {
  int64_t roleUnitTypes = 0, roleSpecialState = 0;  // 0: any
  int probability = 0;                              // 0: always
  List<Ref<FightEffectConf>> roleEffectConfs;
};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackOtherCollideRole, roleUnitTypes, roleSpecialState, probability,
         roleEffectConfs)
struct MDynamicBuffResultBlessKnockbackOtherCollideRole final
    : Answer<MDynamicBuffResultConfBlessKnockbackOtherCollideRole, FightEventArgsBlessKnockbackOtherCollideRole> {
  using Answer::Answer;
  const FightEffectList roleEffects = CreateEffects(conf.roleEffectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    if (AcceptsTarget(conf, args.entity) && AcceptsTarget(TargetUnitColumn{conf.roleUnitTypes}, args.role) &&
        AcceptsTarget(TargetStateColumn{conf.roleSpecialState}, args.role) && Roll(conf.probability, true))
      FireAhead(buff, roleEffects, args.role);
  }
};

// Adds a buff to the enemy and casts a skill at it after each knock, not only after the last.
struct MDynamicBuffResultConfBlessKnockbackOtherFinished : MDynamicBuffResultConfOf<53005> {
  SkillID skillID;
  BuffID targetBuffID;
  int targetBuffLevel = 0;  // of a dynamic buff, from 1: with 0 it is refused
};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackOtherFinished, skillID, targetBuffID, targetBuffLevel)
struct MDynamicBuffResultBlessKnockbackOtherFinished final
    : Answer<MDynamicBuffResultConfBlessKnockbackOtherFinished, FightEventArgsBlessKnockbackOtherStepFinished> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    const RoleSnapshot snapshot(buff.carrier);
    BuffManager::AddBuff(args.entity, conf.targetBuffID, snapshot, conf.targetBuffLevel);
    CastAt(buff.carrier, snapshot, conf.skillID, args.entity);
  }
};

// Casts a skill at an enemy that is knocked against a fighter with the attribute EntityBeatBackBlock, such as a wall.
struct MDynamicBuffResultConfBlessKnockbackOtherCollideObstacle : MDynamicBuffResultConfOf<53003> {
  SkillID skillID;
};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackOtherCollideObstacle, skillID)
struct MDynamicBuffResultBlessKnockbackOtherCollideObstacle final
    : Answer<MDynamicBuffResultConfBlessKnockbackOtherCollideObstacle,
             FightEventArgsBlessKnockbackOtherCollideObstacle> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    CastAt(buff.carrier, RoleSnapshot(buff.carrier), conf.skillID, args.entity);
  }
};

// At the end of the knockback, gives the enemy a buff with stacks for how far it has flown and for the hero's maximum
// shield.
struct MDynamicBuffResultConfBlessKnockbackEndOtherAttrChange : MDynamicBuffResultConfOf<53107> {
  float distanceRatio = 0;  // stacks for a distance of 1
  int maxShieldRatio = 0;   // stacks for the shield: 10000 gives one for each point
  BuffID attrChangeBuffID;
};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackEndOtherAttrChange, distanceRatio, maxShieldRatio, attrChangeBuffID)
struct MDynamicBuffResultBlessKnockbackEndOtherAttrChange final
    : Answer<MDynamicBuffResultConfBlessKnockbackEndOtherAttrChange, FightEventArgsBlessKnockbackOtherEnd> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    const float distance = FightMathUtils::Distance2D(args.target.GetPosition(), args.startPosition);
    const int count = Saturated(int64_t{Truncated(distance * conf.distanceRatio)} +
                                PartOf(buff.GetAttr(AttrType::FinalMaxShield), conf.maxShieldRatio));
    if (count < 1) return;
    BuffParams params;
    params.position = buff.carrier.GetPosition();
    params.forward = buff.carrier.GetForward();
    params.targetPosition = args.target.GetPosition();
    params.extraStackCount = count - 1;
    BuffManager::AddBuff(args.target, conf.attrChangeBuffID, 1, RoleSnapshot(buff.carrier), params);
  }
};

// Damage, which grows with BlessKnockbackSpecialExtraDamageRatio of the carrier

// While the carrier has shield left, hurts whoever strikes it. The more shield is missing, the more it hurts.
struct MDynamicBuffResultConfBlessKnockbackShieldReboundDamage : MDynamicBuffResultConfOf<53105> {
  int damageValue = 0;
  int damageRatioByLostShieldValue = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackShieldReboundDamage, damageValue, damageRatioByLostShieldValue)
struct MDynamicBuffResultBlessKnockbackShieldReboundDamage final
    : Answer<MDynamicBuffResultConfBlessKnockbackShieldReboundDamage, FightEventArgsBeDamaged> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!buff.carrier.attrComponent->IsShieldExists() || !IsStrike(args.damageSourceType) ||
        !DamageManager::IsCauseActualDamage(args.damageResult))
      return;
    Fighter* attacker = Battle::GetInstance().GetCharacter(args.casterSnapshot.gid);
    if (!attacker || AttrManager::IsDead(*attacker)) return;
    const int64_t lost =
        std::max<int64_t>(0, int64_t{buff.GetAttr(AttrType::FinalMaxShield)} - buff.GetAttr(AttrType::Shield));
    const int base = Saturated(int64_t{conf.damageValue} + PartOf(lost, conf.damageRatioByLostShieldValue));
    const int bonus = PartOf(base, buff.GetAttr(AttrType::BlessKnockbackSpecialExtraDamageRatio));
    HurtOther(buff, RoleSnapshot(buff.carrier), *attacker, Saturated(int64_t{base} + bonus));
  }
};

// Each firing hurts the carrier; twice as much while it is ruptured.
struct MDynamicBuffResultConfBlessKnockbackSpecialDamage : MDynamicFiringConfOf<53106> {
  int damageValue = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessKnockbackSpecialDamage, damageValue)
struct MDynamicBuffResultBlessKnockbackSpecialDamage final
    : BuffResultOf<MDynamicBuffResultConfBlessKnockbackSpecialDamage> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    const int damage = RaisedBy(conf.damageValue, buff.GetAttr(AttrType::BlessKnockbackSpecialExtraDamageRatio));
    Hurt(buff, buff.GetAttr(AttrType::RuptureState) > 0 ? Saturated(int64_t{2} * damage) : damage);
  }
};

extern const Rows KnockbackBuffs = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessKnockbackEffect>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessKnockbackBase>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessKnockbackEffectCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessKnockbackRagingWindCorrect>>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessKnockbackOtherStartEffect>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessKnockbackOtherFinishedEffect>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessKnockbackOtherCollideRole>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessKnockbackOtherFinished>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessKnockbackOtherCollideObstacle>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessKnockbackEndOtherAttrChange>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessKnockbackShieldReboundDamage>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessKnockbackSpecialDamage>(),
};

}  // namespace Mordane
