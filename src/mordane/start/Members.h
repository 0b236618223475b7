#pragma once

namespace Mordane {

// Registers every kind of skill, shot, effect, buff and trigger with its family. Later calls do nothing.
void AddMembers();

}  // namespace Mordane
