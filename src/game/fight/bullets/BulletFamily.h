#pragma once
#include "fight/Bullet.h"

// The kinds of flight, file by file; each file ends in its rows.
namespace Mordane {

extern const BulletFlies::Rows HeroForwardFlights, DogFlights;

}  // namespace Mordane
