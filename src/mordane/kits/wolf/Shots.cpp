#include "mordane/bullets/BulletFlight.h"

namespace Mordane {

// The wave of the Wolf's sword. It flies straight on, with a full gauge twice as long as with an empty one.
struct BulletFlyConfHeroWolfSwordQiSlash : ForwardFlyConf<1150, HitEndColumn, CrossColumn> {
  int energyTimeRatio = 0;  // scales that time; totalTime holds unchanged if the Wolf has left
  const char* FindOwnMistake() const override {
    return energyTimeRatio > 0 ? nullptr : "has no energyTimeRatio, so it never flies";
  }
};
DESCRIBE(BulletFlyConfHeroWolfSwordQiSlash, energyTimeRatio)
struct BulletFlyHeroWolfSwordQiSlash final : FlightOf<BulletFlyConfHeroWolfSwordQiSlash> {
  using FlightOf::FlightOf;
  bool Launch(BulletData& shot, const BulletParams&) override {
    const Fighter* wolf = shot.GetCaster();
    if (!wolf) return true;
    const int64_t energy = wolf->attrComponent->GetAttr(AttrType::HeroWolfEnergy),
                  maximum = wolf->attrComponent->GetAttr(AttrType::HeroWolfMaxEnergy);
    const int64_t factor = 10000 + (maximum > 0 ? energy * 10000 / maximum : 0);
    const __int128 time = __int128{conf.totalTime} * factor * conf.energyTimeRatio / 100'000'000;
    shot.totalTime = static_cast<int>(std::clamp<__int128>(time, 0, std::numeric_limits<int>::max()));
    return true;
  }
};

extern const Rows WolfShots = {
    BulletFlies::RowOf<BulletFlyHeroWolfSwordQiSlash>(),
};

}  // namespace Mordane
