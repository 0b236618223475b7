#include "fight/Bullet.h"
#include "fight/FightScripts.h"

namespace Mordane {

// All files of flights.
extern const BulletFlies::Rows HeroForwardFlights, DogFlights;

void AddFlights() { BulletFlies::AddFiles({&HeroForwardFlights, &DogFlights}); }

}  // namespace Mordane
