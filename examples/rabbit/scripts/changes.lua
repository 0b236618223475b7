-- The Rabbit with all of its kit (tables/kits/rabbit.lua) leads the band.
require("table_band")[1].hero = 1300
