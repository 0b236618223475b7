-- The Cow with all of its kit (tables/kits/cow.lua) leads the band.
require("table_band")[1].hero = 1200
