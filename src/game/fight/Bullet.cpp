#include "fight/Bullet.h"

#include "fight/FightEventManager.h"
#include "fight/FightUtility.h"

namespace Mordane {

BulletData::BulletData(int itsGid, Bullet& itsBullet, const RoleSnapshot& caster, int skill, int blessType)
    : gid(itsGid),
      bullet(itsBullet),
      casterSnapshot(caster),
      skillID(skill),
      skillBlessType(blessType),
      timeScaleRatio(FightUtility::GetTimeScaleRatio(caster)),
      radius(itsBullet.conf->radius) {}

void BulletData::SetForward(const Vector3& newForward) {
  if (newForward != Vector3{}) forward = newForward;
}
bool BulletData::IsCasterOpenBulletDestroyBullet() const {
  return casterSnapshot.GetAttr(AttrType::BulletDestroyBulletCollide) > 0;
}
bool BulletData::IsCasterOpenBulletReboundBullet() const {
  return casterSnapshot.GetAttr(AttrType::BulletReboundBulletCollide) > 0;
}
const BulletConf& BulletData::GetBulletConf() const { return *bullet.conf; }

Character* BulletData::GetCaster() const { return Battle::GetInstance().GetCharacter(casterSnapshot.gid); }

Bullet::Bullet(Ref<BulletConf> itsConf) : conf(std::move(itsConf)), flyConf(conf->flyConf) {
  if (flyConf) flyResult = BulletFlies::Make(*this, *flyConf);
}

// Nothing is raised when the caster has left.
template <class Args>
static void TellCaster(Battle& battle, const BulletData& bulletData, Args&& args) {
  if (Character* caster = battle.GetCharacter(bulletData.casterSnapshot.gid))
    FightEventManager::InvokeEntityEvent(*caster, std::forward<Args>(args));
}

void Bullet::TriggerEventCollide(Battle& battle, BulletData& bulletData, Character& collideEntity) {
  TellCaster(battle, bulletData,
             FightEventArgsBulletCollide{.bulletID = conf->id,
                                         .position = bulletData.position,
                                         .forward = bulletData.GetForward(),
                                         .skillID = bulletData.skillID,
                                         .skillBlessType = bulletData.skillBlessType,
                                         .target = collideEntity});
}
void Bullet::TriggerEventReflect(Battle& battle, BulletData& bulletData) {
  TellCaster(battle, bulletData,
             FightEventArgsBulletReflect{.bulletID = conf->id,
                                         .position = bulletData.position,
                                         .forward = bulletData.GetForward(),
                                         .skillID = bulletData.skillID,
                                         .skillBlessType = bulletData.skillBlessType});
}
void Bullet::TriggerEventBlocked(Battle& battle, BulletData& bulletData) {
  TellCaster(battle, bulletData,
             FightEventArgsBulletBlocked{.bulletID = conf->id,
                                         .position = bulletData.position,
                                         .forward = bulletData.GetForward(),
                                         .skillID = bulletData.skillID,
                                         .skillBlessType = bulletData.skillBlessType});
}
void Bullet::TriggerEventFinished(Battle& battle, BulletData& bulletData, const Vector3& bulletForward) {
  TellCaster(battle, bulletData,
             FightEventArgsBulletFlyFinished{.bulletID = conf->id,
                                             .position = bulletData.position,
                                             .forward = bulletForward,
                                             .skillID = bulletData.skillID,
                                             .skillBlessType = bulletData.skillBlessType});
}

}  // namespace Mordane
