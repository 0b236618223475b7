#include "fight/bullets/BulletFamily.h"

#include "fight/FightScripts.h"

namespace Mordane {

void AddFlights() {
  [[maybe_unused]] static const bool once = [] {
    for (const BulletFlies::Rows* rows : {&HeroForwardFlights, &DogFlights}) BulletFlies::Add(*rows);
    return true;
  }();
}

}  // namespace Mordane
