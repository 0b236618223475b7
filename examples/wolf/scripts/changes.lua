-- The Wolf with all of its kit (tables/kits/wolf.lua) leads the band.
require("table_band")[1].hero = 1100
