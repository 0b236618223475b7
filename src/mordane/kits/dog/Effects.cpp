#include "mordane/effects/EffectFrame.h"
#include "mordane/fight/Places.h"

// Effects of the Dog.
namespace Mordane {

// Fires one shot for each axe in the Dog's hands. Whether the axes are spent is up to the shots.
struct FightEffectConfHeroDogSpecialAxe : FightEffectConfOf<1051> {
  BulletID bulletID;
  int bulletCount = 0;       // at most
  List<float> startOffsets;  // x, y, z, x, y, z, ...
  List<float> angles;        // degrees
  const char* FindOwnMistake() const override {
    return bulletCount > 0 ? nullptr : "has no bulletCount, so it never shoots";
  }
};
DESCRIBE(FightEffectConfHeroDogSpecialAxe, bulletID, bulletCount, startOffsets, angles)
struct FightEffectHeroDogSpecialAxe final : EffectOf<FightEffectConfHeroDogSpecialAxe> {
  using EffectOf::EffectOf;
  const std::vector<Vector3> startOffsets = CreateFormation(conf.startOffsets);
  void Fire(const EffectTrigger& on) const override {
    const Fighter* caster = on.GetCaster();
    if (!caster) return;
    EffectTrigger aimless = on;
    aimless.target = nullptr;
    aimless.targetPosition = {};
    const int count = std::min(caster->attrComponent->GetAttr(AttrType::HeroDogAxeCount), conf.bulletCount);
    aimless.Shoot(List<int>{conf.bulletID}, count, startOffsets, conf.angles);
  }
};

extern const Rows DogEffects = {FightEffects::RowOf<FightEffectHeroDogSpecialAxe>()};

}  // namespace Mordane
