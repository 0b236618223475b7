#pragma once
#include <vector>

#include "fight/DamageManager.h"
#include "fight/Family.h"
#include "fight/FightTarget.h"

namespace Mordane {

// Configuration of one fight effect: something that happens once when a hit, a buff or a shot fires it.
struct FightEffectConf : Counted {
  int effectType = 0;
};
DESCRIBE(FightEffectConf, effectType)
template <int Kind>
struct FightEffectConfOf : FightEffectConf {
  static constexpr int Type = Kind;
  FightEffectConfOf() { effectType = Kind; }
};

// The context in which effects fire; one record serves all effects of a list.
struct FightEffectParams {
  const RoleSnapshot& casterSnapshot;  // the caster itself may have left
  Vector3 castPosition, castForward, targetPosition;
  Character* target = nullptr;  // whom it is about, or none
  DamageSourceType damageSourceType = DamageSourceType::None;
  int skillID = 0;
  int skillBlessType = 0;
  Vector3 extraRangeRatio{};                           // growth of areas per axis: 0.2 is 20 % larger
  std::vector<DamageResult>* damageResults = nullptr;  // when set, damage effects append their hits
};

// Built once from its configuration and shared: it remembers nothing between two calls.
class FightEffectBase {
 public:
  virtual ~FightEffectBase() = default;
  virtual void OnTrigger(Battle& battle, const FightEffectParams& effectParams) = 0;
};
using FightEffects = Family<FightEffectBase, FightEffectConf, &FightEffectConf::effectType>;
// None when there are no confs, or when one of them has a kind that does not exist.
using FightEffectList = std::vector<std::unique_ptr<FightEffectBase>>;

class FightEffectManager {
 public:
  static FightEffectList CreateEffects(const List<Ref<FightEffectConf>>& confs) { return FightEffects::MakeAll(confs); }
  static void TriggerEffects(Battle& battle, const FightEffectList& effects, const FightEffectParams& effectParams);
};

}  // namespace Mordane
