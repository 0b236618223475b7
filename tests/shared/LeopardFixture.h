#pragma once
#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/BulletManager.h"
#include "shared/KitFixture.h"

namespace Mordane {

// A Leopard at the origin, looking along +z. Its arrows fly half a meter in a frame, and hit a monster at a distance of
// 1 m.
class LeopardFixture : public HeroKitFixture {
 protected:
  enum Shots { Common = 11, Skewer, Boom, Recycle, Special };
  enum Buffs { Quiver = 1, Stuck, Mark };

  void SetUp() override {
    KitFixture::SetUp();
    Lua(R"(
      function arrow(id, kind, c)
        c.speed, c.totalTime = c.speed or 10, c.totalTime or (kind ~= 'Recycle' and 500 or nil)
        if kind == 'Common' then c.collideEffectConfs = {effect('hit', 10000)} else c.collideDamageConf = strike end
        bullet(id, 'HeroLeopardArrow' .. kind, c)
      end
      for i, kind in ipairs {'Common', 'Kebab', 'Boom', 'Recycle', 'Special'} do arrow(10 + i, kind, {}) end
      dyn(2, 'HeroLeopardArrowDepend', {})
      rows.table_buff[2].replaceType = 4
      dyn(3, 'HeroLeopardArrowMark', {})
      told = ''
      script = setmetatable({}, {__index = function(_, name)
        if name:find('Leopard') or name:find('FillBullet') then
          return function(_, ...) told = told .. '(' .. table.concat({...}, ',') .. ')' end
        end
      end}))");
    CharacterManager::SetMainPlayer(&hero);
    Lua("Mordane.CharacterManager.MainPlayer:AddLuaComponent(6, script)");
  }

  void GiveQuiver(int size, std::string_view more = "") {
    Lua(fmt::format(R"(dyn(1, 'HeroLeopardBase', {{arrowMaxCount = {}, arrowResetDelayTime = 100000,
        arrowDependBuffID = 2, arrowDependBoomBulletID = 13, arrowRecycleBulletID = 14, {}}}))",
                    size, more));
    BuffManager::AddBuff(hero, Quiver);
  }
  // Gives the Leopard a new dynamic buff of its kit with one result, and returns the buff's id.
  int Give(std::string_view kind, std::string_view columns) {
    const int id = NewRow("dyn", fmt::format("HeroLeopard{}", kind), columns);
    BuffManager::AddBuff(hero, id);
    return id;
  }
  // Checks the arguments of all calls to the Leopard's script since the last check: "(1)(2)()".
  void ExpectTold(std::string_view calls) { Lua(fmt::format("assert(told == '{}', told) told = ''", calls)); }

  BulletData& Arrow(int id, BulletParams params = {.castForward = Forward}) {
    BulletData* arrow = BulletManager::GetBulletData(Fire(hero, id, params));
    if (!arrow) throw std::logic_error("the arrow was refused");
    return *kept.emplace_back(arrow);
  }
  int Arrows() const { return AttrOf(hero, AttrType::HeroLeopardArrowCount); }
  static int StuckIn(const Fighter& who) { return AttrOf(who, AttrType::HeroLeopardArrowDependCount); }

 private:
  std::vector<Ref<BulletData>> kept;
};

}  // namespace Mordane
