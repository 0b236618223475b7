-- The skills of the Dog that the sample game leaves out, and a Dog who casts all its skills in turn.
local Hit, Kit = require "hit", require "kit"
local Type = Mordane.SkillType

return {
  table_fighter = {
    [1000] = {
      name = "Dog", isOne = true, camp = Mordane.FightCampType.Green, type = Mordane.CharacterType.Hero,
      radius = 0.5, fashion = 1, inTurn = true, skills = { 1001, 1003, 1004, 101, 104, 105, 106 },
    },
  },
  table_battleattribute = {
    [1000] = Kit.Attributes { maxHp = 9000, atk = 130, hit = 9500, cri = 2000, moveSpeed = 6, buffInitial = { 1, 2 } },
  },
  table_skill = {
    [1001] = {
      name = "Spinning Rush", next = 1002, skillType = Type.Rush, filterConf = Kit.enemy, releaseRange = 4,
      cdTime = 5000,
      resultConf = {
        type = "SkillResultConfHeroDogWhirlwindRush", rushExpID = 1001, speed = 12, totalTime = 400,
        collideInterval = 1000, collideEffectConfs = { Hit.One(80) },
      },
    },
    [1002] = {
      name = "Pounce", skillType = Type.RushAttack, filterConf = Kit.enemy, releaseRange = 4,
      resultConf = {
        type = "SkillResultConfHeroDogRushAttack", skillExpID = 101, speed = 15, totalTime = 200, stopDistance = 0.8,
        rangeConf = Hit.InFront(2, 70), damageConf = Hit.Attack(140),
      },
    },
    [1003] = {
      name = "Flurry", hold = 1500, skillType = Type.CommonAttack, filterConf = Kit.enemy, releaseRange = 1,
      resultConf = {
        type = "SkillResultConfHeroDogCommonAttackCut", firstSkillExpID = 101, secondSkillExpID = 101,
        rangeConf = Hit.InFront(2, 70), damageConf = Hit.Attack(70), isOpenAddRage = true, addRageValue = 5,
      },
    },
    [1004] = {
      name = "Dust Devil", isHandsOff = true, skillType = Type.SpecialAttack, filterConf = Kit.enemy, releaseRange = 2,
      cdTime = 8000,
      resultConf = {
        type = "SkillResultConfHeroDogWhirlwindCutHandsOff", skillExpID = 105, extraComboCount = 1,
        rangeConf = Hit.Around(3), damageConf = Hit.Attack(50),
      },
    },
  },
}
