-- Who comes, wave by wave: numbers of table_fighter.
return {
  { name = "Rats in the barn", 11, 11, 11, 11, 11 },
  { name = "The witch and her toads", 12, 11, 13, 11, 12 },
  { name = "The ogre", 11, 21, 11 },
  { name = "Out of the wood", 3002, 3001, 3003 },
  { name = "The king's guard", 3005, 3004, 3006 },
  { name = "The fox king", 3100 },
}
