#include "fight/Bullet.h"

// The looks of shots.
namespace Mordane {

void Bullet::SetDefaultExpression(Battle& battle, BulletData& bulletData) {
  SetExpression(battle, bulletData, conf->expID, conf->trail, true);
}
void Bullet::SetExpression(Battle&, BulletData&, const std::string&, float, bool) {}
void Bullet::ClearExpression(Battle&, BulletData&) {}
void Bullet::ReleaseExpression(BulletData&) {}
void Bullet::PlaceExpression(BulletData&, const Vector3&) {}

}  // namespace Mordane
