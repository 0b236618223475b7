-- The Tiger with all of its kit (tables/kits/tiger.lua) leads the band.
require("table_band")[1].hero = 1500
