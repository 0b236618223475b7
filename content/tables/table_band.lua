-- Who fights the waves. `hero` and `followers` are numbers of table_fighter, `blessings` names of table_blessing.
return {
  { hero = 1, followers = { 2, 2, 3 }, blessings = {} },
}
