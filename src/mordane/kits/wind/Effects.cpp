#include "mordane/effects/EffectFrame.h"
#include "mordane/kits/wind/Events.h"

// Effects of the blessing of wind.
namespace Mordane {

// Does nothing: no buff answers it.
struct FightEffectConfBlessWindWindBallCast : FightEffectConfOf<5250, BallColumns> {
  bool isSuppleFull = false;
};
DESCRIBE(FightEffectConfBlessWindWindBallCast, isSuppleFull)
using FightEffectBlessWindWindBallCast =
    NoticeEffect<FightEffectConfBlessWindWindBallCast, FightEventArgsBlessWindWindBallCast>;

// Asks MDynamicBuffResultConfBlessWindBase for a tornado.
struct FightEffectConfBlessWindTornadoCast : FightEffectConfOf<5251, ChanceColumns> {
  bool isSuppleFullRandomPos = false;  // for as many as there is room for, at random places
};
DESCRIBE(FightEffectConfBlessWindTornadoCast, isSuppleFullRandomPos)
using FightEffectBlessWindTornadoCast =
    NoticeEffect<FightEffectConfBlessWindTornadoCast, FightEventArgsBlessWindTornadoCast>;

extern const Rows WindEffects = {
    FightEffects::RowOf<FightEffectBlessWindWindBallCast>(),
    FightEffects::RowOf<FightEffectBlessWindTornadoCast>(),
};

}  // namespace Mordane
