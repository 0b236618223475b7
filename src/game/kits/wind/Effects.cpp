#include "effects/EffectFrame.h"
#include "kits/wind/Events.h"

// Effects of the blessing of wind.
namespace Mordane {

struct FightEffectConfBlessWindWindBallCast : FightEffectConfOf<5250, BallColumns> {
  bool isSuppleFull = false;
};
DESCRIBE(FightEffectConfBlessWindWindBallCast, isSuppleFull)
using FightEffectBlessWindWindBallCast =
    NoticeEffect<FightEffectConfBlessWindWindBallCast, FightEventArgsBlessWindWindBallCast>;

struct FightEffectConfBlessWindTornadoCast : FightEffectConfOf<5251, ChanceColumns> {
  bool isSuppleFullRandomPos = false;
};
DESCRIBE(FightEffectConfBlessWindTornadoCast, isSuppleFullRandomPos)
using FightEffectBlessWindTornadoCast =
    NoticeEffect<FightEffectConfBlessWindTornadoCast, FightEventArgsBlessWindTornadoCast>;

extern const Rows WindEffects = {
    FightEffects::RowOf<FightEffectBlessWindWindBallCast>(),
    FightEffects::RowOf<FightEffectBlessWindTornadoCast>(),
};

}  // namespace Mordane
