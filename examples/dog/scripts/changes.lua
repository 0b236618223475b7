-- The Dog with all of its kit (tables/kits/dog.lua) leads the band.
local band = require("table_band")[1]
band.hero = 1000
band.blessings = { "courage" }
