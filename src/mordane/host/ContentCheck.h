#pragma once
#include "mordane/host/Packer.h"

namespace Mordane {

// Checks all timelines, templates and rows of a game, and the keys of tables in its scripts. Logs each mistake with the
// file to mend: an error for what can't work, a warning for what probably does not do what was meant. It changes
// nothing in the game.
//
// The scripts' function "ListContent" lists the rows (content/scripts/check.lua). The type of a column tells what it
// refers to (foundation/RowIDs.h), so a new kind of record needs no code here.
void CheckContent(const AssetSources& sources);

}  // namespace Mordane
