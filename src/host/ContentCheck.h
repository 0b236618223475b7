#pragma once
#include "host/Packer.h"

// Looks through all timelines, templates and rows of a game and logs each mistake with the maker's file: an error for
// what cannot work, a warning for what will hardly do what was meant. Nothing of the game is changed.
//
// The rows are those that the scripts' function "ListContent" names (content/scripts/check.lua). What a column refers
// to is known by its name, so a new kind of record is checked without a line here.
void CheckContent(const AssetSources& sources);
