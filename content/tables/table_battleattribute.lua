-- How strong fighters are, by their number in table_fighter. Chances are ten-thousandths, speed is meters a second.
local Row = require("kit").Attributes

return {
  [1] = Row { maxHp = 4500, atk = 130, hit = 9500, flee = 500, cri = 2000, moveSpeed = 6, buffInitial = { 1, 2 } },
  [2] = Row { maxHp = 2200, atk = 110, hit = 9000, flee = 1000, cri = 1500, moveSpeed = 5 },
  [3] = Row { maxHp = 4000, atk = 100, hit = 9500, flee = 0, cri = 500, moveSpeed = 5 },

  [11] = Row { maxHp = 900, atk = 55, hit = 9000, flee = 800, cri = 1000, moveSpeed = 5 },
  [12] = Row { maxHp = 1200, atk = 80, hit = 9000, flee = 0, cri = 500, moveSpeed = 3 },
  [13] = Row { maxHp = 1600, atk = 100, hit = 9500, flee = 500, cri = 500, moveSpeed = 4 },
  [21] = Row { maxHp = 11000, atk = 170, hit = 9500, flee = 0, cri = 1000, moveSpeed = 3, buffInitial = { 21 } },
}
