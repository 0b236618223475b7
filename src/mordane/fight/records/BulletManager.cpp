#include "mordane/fight/records/BulletManager.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/records/Bullet.h"
#include "mordane/fight/records/BulletData.h"
#include "mordane/foundation/ConfigRows.h"

namespace Mordane {

using BulletConfs = ConfigRows<BulletConf, "table_bullet", RowZero::NeverExists>;

struct MadeBullets : std::unordered_map<int, Ref<Bullet>> {};  // by id
static auto& Bullets() { return Corvane::KeptState<MadeBullets>(); }

BulletConf* BulletManager::GetBulletConf(int id) { return BulletConfs::GetData(id); }

Bullet* BulletManager::GetBullet(int id) {
  if (const auto found = Bullets().find(id); found != Bullets().end()) return found->second.Get();
  BulletConf* conf = GetBulletConf(id);
  if (!conf) return nullptr;
  return (Bullets()[id] = New<Bullet>(conf)).Get();
}

static void End(BulletData& ended, bool isFinish) {
  if (ended.isStop) return;
  const Ref<BulletData> shot = &ended;
  shot->isStop = true;
  --shot->bullet.shots;
  shot->bullet.ReleaseExpression(*shot);
  shot->ReleaseForEnd();
  Guard("The end of a shot", [&] { shot->bullet.flyResult->OnStop(*shot, isFinish); });
  shot->ReleaseAll();
}

int BulletManager::AddBullet(int id, const RoleSnapshot& casterSnapshot, int skillID, int skillBlessType,
                             const BulletParams& bulletParams) {
  Bullet* bullet = GetBullet(id);
  if (!bullet || !bullet->flyResult) return 0;
  Battle& battle = Battle::GetInstance();
  FightBattleComponent& fight = battle.fightBattleComponent;
  if (battle.IsClearing() || !Reaction::MayBegin() ||
      !bullet->budget.HasRoom(bullet->shots, fight.bulletDatas.size(), MaxShots(battle.GetCharacterCount())))
    return 0;
  const Ref<BulletData> shot = New<BulletData>(++fight.lastBulletGID, *bullet, casterSnapshot, skillID, skillBlessType);
  shot->buffID = bulletParams.buffID;
  fight.bulletDatas.push_back(shot);
  ++bullet->shots;
  const Reaction start(&bullet->budget, Reaction::Start);
  bool hasStarted = false;
  Guard("The start of a shot", [&] { hasStarted = bullet->flyResult->OnStart(*shot, bulletParams); });
  if (!hasStarted) {
    End(*shot, false);
    return 0;
  }
  shot->lastLogicPosition = shot->position;
  shot->duration = 0;
  if (shot->isEnableDestroyBullet || shot->isEnableReboundBullet) fight.strikingBullets.push_back(shot);
  if (shot->isEnableBeRebound) fight.strikableBullets.push_back(shot);
  return shot->gid;
}

void BulletManager::AddBullets(const List<int>& ids, const RoleSnapshot& casterSnapshot, int skillID,
                               int skillBlessType, const BulletParams& bulletParams) {
  for (const int id : ids) AddBullet(id, casterSnapshot, skillID, skillBlessType, bulletParams);
}

void BulletManager::Finish(BulletData& shot) { End(shot, true); }
void BulletManager::Stop(BulletData& shot) { End(shot, false); }
void BulletManager::StopByGID(int bulletGID) {
  if (BulletData* shot = GetBulletData(bulletGID)) End(*shot, false);
}
BulletData* BulletManager::GetBulletData(int bulletGID) {
  return Battle::GetInstance().fightBattleComponent.GetBulletData(bulletGID);
}

void BulletManager::ClearAllBullets() {
  // Ends the last shot first. Shots that these ends fire meanwhile stay.
  const auto present = std::exchange(Battle::GetInstance().fightBattleComponent.bulletDatas, {});
  for (auto shot = present.rbegin(); shot != present.rend(); ++shot) End(**shot, false);
}

bool BulletManager::CheckRebound(BulletData& shot, BulletData& other) {
  return !shot.isStop && !other.isStop && shot.bullet.flyResult->OnCheckRebound(shot, other);
}
bool BulletManager::CheckBeRebound(BulletData& shot, BulletData& striker, bool isDestroy, bool isRebound) {
  return !shot.isStop && shot.bullet.flyResult->OnCheckBeRebound(shot, striker, isDestroy, isRebound);
}
bool BulletManager::CheckBeReboundDamage(BulletData& shot, const RoleSnapshot& reboundSnapshot, bool isDestroy,
                                         bool isRebound) {
  return !shot.isStop && shot.bullet.flyResult->OnCheckBeReboundDamage(shot, reboundSnapshot, isDestroy, isRebound);
}

// How many shots ahead of the loop the next ones are fetched into the cache. Moving a look takes much less time than a
// step of the flight.
constexpr size_t StepsAhead = 4, LooksAhead = 16;

void BulletManager::Update(int deltaTime) {
  FightBattleComponent& fight = Battle::GetInstance().fightBattleComponent;
  for (auto* listed : {&fight.bulletDatas, &fight.strikingBullets, &fight.strikableBullets})
    std::erase_if(*listed, [](const Ref<BulletData>& shot) { return shot->isStop; });
  const auto& bulletDatas = fight.bulletDatas;
  const int newestGID = fight.lastBulletGID;
  // From the last to the first: shots fired meanwhile move in the next step. A hit may clear the list.
  for (size_t i = bulletDatas.size(); i-- > 0;) {
    if (i >= bulletDatas.size()) continue;
    if (i >= StepsAhead) Prefetch(*bulletDatas[i - StepsAhead].Raw());
    const Ref<BulletData> shot = bulletDatas[i];
    if (shot->isStop || shot->gid > newestGID) continue;
    shot->lastLogicPosition = shot->position;
    shot->duration = 0;
    const auto time = static_cast<int>(std::max<int64_t>(0, int64_t{shot->timeScaleRatio} * deltaTime / 10000));
    Guard("The flight of a shot", [&] { shot->bullet.flyResult->OnUpdate(*shot, time); });
  }
}

void BulletManager::UpdateExpression() {
  const FightBattleComponent& fight = Battle::GetInstance().fightBattleComponent;
  const auto& bulletDatas = fight.bulletDatas;
  const auto deltaTime = static_cast<float>(fight.deltaTime);
  for (size_t i = 0; i < bulletDatas.size(); ++i) {
    if (i + LooksAhead < bulletDatas.size()) Prefetch(*bulletDatas[i + LooksAhead].Raw());
    BulletData& shot = *bulletDatas[i];
    if (shot.isStop) continue;
    shot.duration += deltaTime;
    const float t = std::clamp(shot.duration / FightDefs::BulletUpdateInterval, 0.0f, 1.0f);
    const Vector3 position = Lerp(shot.lastLogicPosition, shot.position, t);
    shot.bullet.PlaceExpression(shot, position);
    Guard("The look of a shot", [&] { shot.bullet.flyResult->OnUpdateExpression(shot, position, shot.GetForward()); });
  }
}

SCRIPT_CLASS(
    BulletManager, READ_ONLY(Instance), STATIC_ON_INSTANCE(GetBulletConf), STATIC_ON_INSTANCE(GetBullet),
    FUNCTION("AddBullets",
             [](BulletManager&, Battle&, const List<int>& ids, const RoleSnapshot& caster, int skillID, int blessType,
                const Vector3& castPosition, const Vector3& castForward, const Vector3& targetPosition, int targetGID) {
               Self::AddBullets(ids, caster, skillID, blessType,
                                {castPosition, castForward, targetPosition, targetGID});
             }),
    FUNCTION("AddBullet",
             [](BulletManager&, Battle&, int id, const RoleSnapshot& caster, int skillID, int blessType,
                const Vector3& castPosition, const Vector3& castForward, const Vector3& targetPosition, int targetGID) {
               return Self::AddBullet(id, caster, skillID, blessType,
                                      {castPosition, castForward, targetPosition, targetGID});
             }),
    FUNCTION("Finish", [](BulletManager&, Battle&, BulletData& shot) { Self::Finish(shot); }),
    FUNCTION("Stop", [](BulletManager&, Battle&, BulletData& shot) { Self::Stop(shot); }),
    FUNCTION("StopByGID", [](BulletManager&, Battle&, int gid) { Self::StopByGID(gid); }),
    FUNCTION("GetBulletData", [](BulletManager&, Battle&, int gid) { return Self::GetBulletData(gid); }),
    FUNCTION("ClearAllBullets", [](BulletManager&, Battle&) { Self::ClearAllBullets(); }),
    // Lets one shot meet another. True if one of the two was destroyed or sent back.
    FUNCTION("CheckRebound", [](BulletManager&, Battle&, BulletData& striker,
                                BulletData& struck) { return Self::CheckRebound(striker, struck); }),
    // Lets a shot be struck by another, which may destroy it or send it back. True if one of these happened.
    FUNCTION("CheckBeRebound",
             [](BulletManager&, Battle&, BulletData& struck, BulletData& striker, bool isDestroy, bool isRebound) {
               return Self::CheckBeRebound(struck, striker, isDestroy, isRebound);
             }),
    // Lets a shot be struck by a fighter, who may destroy it or send it back. True if one of these happened.
    FUNCTION("CheckBeReboundDamage",
             [](BulletManager&, Battle&, BulletData& struck, const RoleSnapshot& striker, bool isDestroy,
                bool isRebound) { return Self::CheckBeReboundDamage(struck, striker, isDestroy, isRebound); }),
    FUNCTION("Update", [](BulletManager&, Battle&, int deltaTime) { Self::Update(deltaTime); }),
    FUNCTION("UpdateExpression", [](BulletManager&, Battle&) { Self::UpdateExpression(); }))

}  // namespace Mordane
