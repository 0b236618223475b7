-- What a hero can be blessed with (see table_band): buffs of table_buff, each at a level of table_buff_dynamic.
return {
  courage = { { buff = 31, level = 2 } },
}
