-- Who fights. A fighter casts the first of its `skills` that it can, and comes as near as the last one needs. `isOne`:
-- there is only one, so its name needs no number.
local Camp, Type = Mordane.FightCampType, Mordane.CharacterType

return {
  [1] = { name = "Dog", isOne = true, camp = Camp.Green, type = Type.Hero, radius = 0.5, skills = { 106, 105, 104, 101 } },
  [2] = { name = "Slinger", camp = Camp.Green, type = Type.SoldierThrow, radius = 0.4, skills = { 111 } },
  [3] = { name = "Guard", isOne = true, camp = Camp.Green, type = Type.SoldierShield, radius = 0.4, skills = { 121 } },

  [11] = { name = "Rat", camp = Camp.Red, type = Type.Monster, radius = 0.4, skills = { 201 } },
  [12] = { name = "Toad", camp = Camp.Red, type = Type.Monster, radius = 0.5, skills = { 211 } },
  [13] = { name = "Witch", isOne = true, camp = Camp.Red, type = Type.Elite, radius = 0.4, skills = { 222, 221 } },
  [21] = { name = "Ogre", isOne = true, camp = Camp.Red, type = Type.Boss, radius = 1, skills = { 302, 301 } },
}
