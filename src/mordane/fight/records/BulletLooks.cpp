#include "mordane/fight/records/Bullet.h"
#include "mordane/resources/ResourceManager.h"

// The looks of shots: pooled resources, moved by BulletManager.
namespace Mordane {

static void Return(Ref<Resource>& look) { ResourceManager::RecycleResource(std::exchange(look, nullptr).Get()); }

static void Place(const Ref<Resource>& look, const BulletData& bulletData, const Vector3& position) {
  if (!look) return;
  look->GetRootObject().SetPosition(position);
  look->GetRootObject().SetForward(bulletData.GetForward());
}

void Bullet::SetDefaultExpression(BulletData& bulletData) { SetExpression(bulletData, conf->expID, conf->trail, true); }

void Bullet::SetExpression(BulletData& bulletData, const std::string& expID, float trailTime, bool isOpenReboundExp) {
  Return(bulletData.expression);
  if (expID.empty() || bulletData.isStop) return;  // nobody would return the look of an ended shot to the pool
  bulletData.expression = &ResourceManager::GetResource(expID);
  bulletData.trailTime = trailTime;
  bulletData.expression->ChangeColor(bulletData.skillBlessType, true);
  Place(bulletData.expression, bulletData, bulletData.position);
  const float scale = bulletData.expressionScaleRatio;
  bulletData.expression->SetScale({scale, scale, scale});

  Ref<Resource>& ring = bulletData.reboundExpression;
  if (!isOpenReboundExp) return Return(ring);
  if (ring || !bulletData.isEnableReboundBullet || conf->reboundExpID.empty()) return;
  ring = &ResourceManager::GetResource(conf->reboundExpID);
  Place(ring, bulletData, bulletData.position);
  ring->SetScale({bulletData.radius, 1, bulletData.radius});
}

void Bullet::ClearExpression(BulletData& bulletData) {
  Return(bulletData.expression);
  Return(bulletData.reboundExpression);
}

void Bullet::ReleaseExpression(BulletData& bulletData) {
  const float trailTime = std::exchange(bulletData.trailTime, 0.0f);
  if (trailTime > 0)
    ResourceManager::DelayRecycle(std::exchange(bulletData.expression, nullptr).Get(), trailTime);
  else
    Return(bulletData.expression);
  Return(bulletData.reboundExpression);
}

void Bullet::PlaceExpression(BulletData& bulletData, const Vector3& position) {
  Place(bulletData.expression, bulletData, position);
  Place(bulletData.reboundExpression, bulletData, position);
}

}  // namespace Mordane
