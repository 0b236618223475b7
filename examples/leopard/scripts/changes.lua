-- The Leopard with all of its kit (tables/kits/leopard.lua) leads the band.
require("table_band")[1].hero = 1400
