-- A Shepherd who fights through its band (tables/kits/followers.lua): three pups and two wardens.
local band = require("table_band")[1]
band.hero = 1600
band.followers = { 1601, 1601, 1601, 1602, 1602 }
