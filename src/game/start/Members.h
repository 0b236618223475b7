#pragma once

namespace Mordane {

// Makes every kind of skill, shot, effect, buff and trigger known to its family. Again does nothing.
void AddMembers();

}  // namespace Mordane
