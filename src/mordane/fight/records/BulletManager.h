#pragma once
#include "mordane/foundation/Singleton.h"

// All that a file needs in order to fire shots. Their parameters stand in BulletData.h, what a shot is in Bullet.h.
namespace Mordane {

class Bullet;
struct BulletConf;
struct BulletData;
struct BulletParams;
class RoleSnapshot;

// Fires shots and ends them. A shot that is finished ends normally, with its end effects; one that is stopped is
// cancelled.
//
// Moves shots every 50 ms of battle time, and their looks in between.
class BulletManager : public Corvane::Singleton<BulletManager> {
 public:
  static BulletConf* GetBulletConf(int id);
  static Bullet* GetBullet(int id);
  static int AddBullet(int id, const RoleSnapshot& casterSnapshot, int skillID, int skillBlessType,
                       const BulletParams& bulletParams);  // returns the gid of the shot, or 0 if refused
  static void AddBullets(const List<int>& ids, const RoleSnapshot& casterSnapshot, int skillID, int skillBlessType,
                         const BulletParams& bulletParams);

  static void Finish(BulletData& shot);
  static void Stop(BulletData& shot);
  static void StopByGID(int bulletGID);
  static BulletData* GetBulletData(int bulletGID);
  static void ClearAllBullets();

  static bool CheckRebound(BulletData& shot, BulletData& other);
  static bool CheckBeRebound(BulletData& shot, BulletData& striker, bool isDestroy, bool isRebound);
  static bool CheckBeReboundDamage(BulletData& shot, const RoleSnapshot& reboundSnapshot, bool isDestroy,
                                   bool isRebound);

  static void Update(int deltaTime);  // one step, called by the battle tick
  static void UpdateExpression();
};
DESCRIBE_CLASS(BulletManager)

}  // namespace Mordane
