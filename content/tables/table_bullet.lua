-- Shots. Speed is meters a second, times are milliseconds.
local Hit = require "hit"

return {
  -- The Dog's axe flies out and stays there until the Dog picks it up or it comes back by itself.
  [104] = {
    name = "Axe", radius = 0.6,
    flyConf = {
      type = "BulletFlyConfHeroDogSpecialAttack", speed = 14, totalTime = 650,
      stayTotalTime = 3000, catchDistance = 0.5,
      collideEffectConfs = { Hit.One(130, { 11 }) },
    },
  },
  [111] = {
    name = "Stone", radius = 0.2,
    flyConf = {
      type = "BulletFlyConfHeroForwardCommon", speed = 16, totalTime = 700,
      collideEffectConfs = { Hit.One(100) },
    },
  },
  [211] = {
    name = "Slime", radius = 0.3,
    flyConf = {
      type = "BulletFlyConfHeroForwardCommon", speed = 9, totalTime = 1000,
      collideEffectConfs = { Hit.One(100, { 12 }) },
    },
  },
  [221] = {
    name = "Hex", radius = 0.3,
    flyConf = {
      type = "BulletFlyConfHeroForwardCommon", speed = 12, totalTime = 900,
      collideEffectConfs = { Hit.One(80, { 13 }) },
    },
  },
}
