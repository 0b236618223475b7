-- The blessing of anger: critical hits gather balls of fury, each of which makes the next one likelier. With a full
-- set, the next blow lets them all fly as arrows.
local Hit, Kit = require "hit", require "kit"
local Attr, Type = Mordane.AttrType, Mordane.SkillType

local function Anger(more)
  return {
    resultConfs = {
      { type = "MDynamicBuffResultConfAttrChange", extraAttrs = { Attr.Cri, 1500 } },
      {
        type = "MDynamicBuffResultConfBlessAngryBase", ballMaxCount = 3, ballTotalTime = 10000, critArrowSkillID = 2401,
        ballExpID = 2400, ballOffsets = { -0.6, 1.6, 0, 0, 1.9, 0, 0.6, 1.6, 0, 0, 1.6, -0.6 },
      },
      { type = "MDynamicBuffResultConfBlessAngryAttrChangeByCritBallCount", extraAttrs = { Attr.Cri, 500 } },
      Kit.OnBlow({ type = "FightEffectConfBlessAngryCastBallSkill" }, {}),
      Kit.OnBlow({ type = "FightEffectConfBlessAngryCritBallCast", probability = 10000, ballCount = 1 },
                 { isCrit = true }),
      Kit.OnBlow({ type = "FightEffectConfSkillCommon", probability = 10000, skillID = 2402 },
                 { isCrit = true, probability = 3000 }),
      more,
    },
  }
end

return {
  table_blessing = { angry = { { buff = 2400, level = 2 } } },
  table_buff = { [2400] = Kit.Buff { name = "Anger", iconID = "anger", isDynamicBuff = true } },
  table_buff_dynamic = {
    [2400] = {
      Anger(),
      Anger { type = "MDynamicBuffResultConfBlessAngryBaseCorrect", extraBallMaxCount = 1, extraBallTimeRatio = 5000 },
    },
  },
  table_skill = {
    [2401] = {
      name = "Arrows of Anger", skillType = Type.Common,
      resultConf = {
        type = "SkillResultConfBlessAngryCritArrow", skillExpID = 2401,
        bulletID = 2401, bulletTotalCount = 1, halfAngle = 25, bulletOffset = { x = 0, y = 1, z = 0.3 },
      },
    },
    [2402] = {
      name = "Angry Bomb", skillType = Type.Common,
      resultConf = {
        type = "SkillResultConfBlessAngryThrowBomb", skillExpID = 2401,
        effectGroupConfs = { { Hit.All(Hit.AtTarget(2), 60) } },
      },
    },
  },
  table_bullet = {
    [2401] = {
      name = "Arrow", radius = 0.3,
      flyConf = {
        type = "BulletFlyConfHeroForwardCommon", speed = 18, totalTime = 600, collideEffectConfs = { Hit.One(50) },
      },
    },
  },
}
