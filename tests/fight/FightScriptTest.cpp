#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/FightOutputManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "shared/FightFixture.h"

namespace Mordane {
namespace {

// What the fight and the scripts tell each other.
class FightScriptTest : public FightFixture {
 protected:
  void Give(Fighter& fighter, const char* scriptTable) {
    CharacterManager::SetMainPlayer(&fighter);
    Lua(fmt::format("Mordane.CharacterManager.MainPlayer:AddLuaComponent(6, {})", scriptTable));
  }
};

TEST_F(FightScriptTest, OnlyTheOwnHeroIsToldOfItsDamage) {
  Lua(R"(
    heard = ""
    function HeroBeDamaged(damage, casterType, targetType)
      heard = heard .. ("all %d %d %d "):format(damage, casterType, targetType)
    end
    listener = {beDamagedInternal = function(self, casterType, casterCamp, damage)
      heard = heard .. ("own %d %d %d "):format(casterType, casterCamp, damage)
    end})");
  Fighter &hero = Hero(), &monster = Monster(),
          &soldier = AddFighter(FightCampType::Green, FightUnitType::SoldierThrow),
          &enemyHero = AddFighter(FightCampType::Red, FightUnitType::Hero);
  for (Fighter* target : {&hero, &monster, &soldier, &enemyHero}) {
    Give(*target, "listener");
    DamageResult result;
    DamageManager::CauseDamage(RoleSnapshot(monster), *target, DamageResultType::Common, false, 70, 0,
                               {.damageSourceType = DamageSourceType::Buff}, result);
  }
  Lua("assert(heard == 'all 70 8589934592 1 own 8589934592 2 70 all 70 8589934592 8589934592 "
      "all 70 8589934592 4 all 70 8589934592 1 ', heard)");
}

TEST_F(FightScriptTest, QuestionsAndNoticesReachTheirFunctions) {
  Fighter& hero = Hero();
  const auto affixes = [] { return FightOutputManager::GetEquipmentAffixCount(2); };
  const auto levels = [](const List<int>& ids) { return FightOutputManager::GetEquipmentSkeletonTotalLevel(ids); };
  FightOutputManager::OnBlessFrozenFreezeStart(hero, 5);  // nobody listens yet
  FightOutputManager::OnDogAxeStayStart(nullptr, 1, 2);
  EXPECT_EQ(affixes(), 0);
  EXPECT_EQ(levels({3, 5}), 0);
  Lua(R"(
    function NewBattleBagManager_BoneItem_GetEntryCount(affix) return affix + 10 end
    function NewBattleBagManager_BoneItem_GetTotalLevel(id) return id - 1 end
    told = ""
    listener = setmetatable({}, {__index = function(_, name)
      return function(self, ...)
        assert(self == listener)
        told = told .. name .. "(" .. table.concat({...}, ",") .. ") "
      end
    end}))");
  EXPECT_EQ(affixes(), 12);
  EXPECT_EQ(levels({3, 5}), 6);
  EXPECT_EQ(levels({}), 0);

  Give(hero, "listener");
  Lua("told = ''");
  FightOutputManager::EnterBubblePrisonState(hero, 1000, 3);
  FightOutputManager::LeaveBubblePrisonState(hero);
  FightOutputManager::LeopardChargeArrowCountNotify(hero, 4);
  FightOutputManager::LeopardChargeArrowCountCloseNotify(hero);
  FightOutputManager::OnBlessFrozenFreezeStart(hero, 2000);
  FightOutputManager::OnBlessFrozenFreezeStop(hero);
  FightOutputManager::OnDogAxeStayStart(&hero, 9, 3000);
  FightOutputManager::OnDogAxeStayEnd(&hero, 9);
  Lua(R"(assert(told == "enterBubblePrisonState() exitBubblePrisonState() onLeopardArrowCountChanged(4) " ..
      "onLeopardArrowCountClose() startFreeze(2000) stopFreeze() onDogAxeStayStartInternal(9,3000) " ..
      "onDogAxeStayEndInternal(9) ", told))");

  int clicks = 0;
  FightEventManager::RegisterEntityEvent(hero, [&clicks](FightEventArgsHeroBubblePrisonClick&) { ++clicks; });
  Lua("Corvane.Singleton_Mordane_FightInputManager.Instance:OnBubblePrisonClick("
      "Mordane.CharacterManager.MainPlayer)");
  EXPECT_EQ(clicks, 1);
}

TEST_F(FightScriptTest, FightersRiseByALevelFromTheirScripts) {
  Lua("rows.table_battleattribute = {[1] = {id = 1, maxHp = 1000, atk = 1000, maxHpRate = {0, 0, 10000}, "
      "atkRate = {0, 0, 5000}, moveSpeed = 4}}");
  Fighter& hero = Hero({}, {{AttrType::MaxHP, 1000}, {AttrType::HP, 500}});
  CharacterManager::SetMainPlayer(&hero);
  Lua(R"(
    local hero, attributes = Mordane.CharacterManager.MainPlayer, Mordane.AttrManager.Instance
    attributes:ModifyAttrs(hero, attributes:GetCharacterDiffAttr(1, 1, 3), 1)
    attributes:ModifyAttrs(hero, {5, 10, 7, 300}, 2)
    local battle = Mordane.Battle.Instance
    assert(battle:GetAllCharacters()[hero.CharacterID] == hero and battle.CharactersByID[99] == nil)
    hero.Right = {x = 0, y = 0, z = -1}
    assert(Mordane.RoleSnapshot(hero):GetAttr(5) == 1120 and Mordane.RoleSnapshot():GetAttr(5) == 0)
    local bare = Mordane.CharacterManager.CreateCharacter(1, 1, 1)
    assert(not attributes:AddHP(bare, 10, 0, false, false)))");
  const AttrComponent& attr = *hero.attrComponent;
  EXPECT_EQ(attr.GetAttr(AttrType::MaxHP), 1200);
  EXPECT_EQ(attr.GetAttr(AttrType::HP), 600);
  EXPECT_EQ(attr.GetAttr(AttrType::Atk), 1120);
  EXPECT_EQ(attr.GetAttr(AttrType::Cri), 600);
  ExpectNear(hero.GetForward(), Right);
}

TEST_F(FightScriptTest, OddCallsDoNoHarm) {
  CharacterManager::SetMainPlayer(&Hero());
  Lua(R"(
    rows.table_skill = {[1] = {id = 1, maxEnergy = 30, castEnergy = 20}}
    rows.table_battleattribute = {[1] = {id = 1, maxHp = 10, maxHpRate = {0, 0, 0}}}
    local hero, Part, Attr = Mordane.CharacterManager.MainPlayer, Mordane.CharacterComponentType, Mordane.AttrType
    local skills, attributes = Mordane.SkillManager.Instance, Mordane.AttrManager.Instance

    local bare = Mordane.CharacterManager.CreateCharacter(1, 1, 1)
    local casts = bare:AddCharacterComponent(Part.Skill)
    skills:OnLearnSkill(bare, 1)
    skills:ModifySkillEnergy(bare, 99)
    skills:CheckSkillEnergyTopLimit(bare)
    assert(skills:TryCostSkillEnergy(bare, 1) and casts:GetSkillEnergyInfo(1).curEnergy == 10)

    hero:AddHeroBlackboard():RemoveQuilbits(1, -2147483648)
    local collider = bare:AddCharacterComponent(Part.Collider)
    bare.sceneObject:Destroy()
    collider:MarkObstacle(false, true, true)

    attributes:ModifyAttrs(hero, nil, 1)
    local snapshot = Mordane.RoleSnapshot(hero)
    snapshot:SetAttrs(nil)
    assert(next(snapshot:GetAttrs()) == nil and hero.AttrComponent:GetAttr(Attr.Atk) == 1000)
    local starting = attributes:GetCharacterAttrs(1, 1)
    assert(starting[Attr.HP] == 10 and starting[Attr.Atk] == 0 and starting[Attr.NoRepelled] == 0))");
}

TEST_F(FightScriptTest, ScriptsReachTablesShotsNoticesAndConstructors) {
  CharacterManager::SetMainPlayer(&Hero());
  Lua(R"(
    local hero, battle, Attr = Mordane.CharacterManager.MainPlayer, Mordane.Battle.Instance, Mordane.AttrType
    local plain = {[Attr.Atk] = 6, [Attr.Hit] = 1}
    Mordane.AttrManager.ModifyAttrs(plain, {Attr.Atk, -3, Attr.Cri, 4}, 2)
    assert(plain[Attr.Atk] == nil and plain[Attr.Hit] == 1 and plain[Attr.Cri] == 8)

    local heard = ""
    hero.AttrComponent:AddAttrChangedFunction(Attr.Atk, function() heard = heard .. "attack " end)
    hero.AttrComponent:OnAttrChanged(Attr.Atk)
    rows.table_buff = {[1] = {id = 1, addProbability = 10000, iconID = "icon"}}
    Mordane.BuffManager.Instance:AddBuff(hero, 1)
    local buffs = hero.BuffComponent
    buffs:SetBuffDisplayChangedFunction(function(info) heard = heard .. info.iconID end)
    buffs:SetBurnCountDoubledFunction(function(gid) heard = heard .. gid end)
    buffs:NotifyBuffDisplayChange(buffs:GetBuffDatas()[1])
    buffs:NotifyBurnCountDoubled(buffs:GetBuffDatas()[1])
    assert(heard == "attack icon1", heard)

    rows.table_bullet = {[1] = {id = 1, flyConf = {type = "BulletFlyConfHeroForwardCommon", speed = 1, totalTime = 99}}}
    local shots, caster, here, ahead = Mordane.BulletManager.Instance, Mordane.RoleSnapshot(hero), {x = 0}, {z = 1}
    assert(shots:GetBullet(1):GetConf().id == 1 and not shots:GetBullet(2))
    shots:AddBullets(battle, {1, 1}, caster, 0, 0, here, ahead, ahead, 0)
    local first, second = shots:GetBulletData(battle, 1), shots:GetBulletData(battle, 2)
    shots:Stop(battle, second)
    assert(shots:CheckRebound(battle, first, second) == false)
    assert(shots:CheckBeRebound(battle, second, first, true, true) == false)
    assert(shots:CheckBeReboundDamage(battle, second, caster, true, true) == false)

    local ai = hero:AddCharacterComponent(Mordane.CharacterComponentType.AI)
    ai:AddState(Mordane.CharacterCommonState(7))
    assert(Mordane.FightTargetFilterParam(1).filterType == 1)
    assert(tostring(Mordane.FightTargetFilterParamDistanceShortest()):find("DistanceShortest")))");
}

}  // namespace
}  // namespace Mordane
