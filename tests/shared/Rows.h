#pragma once
#include <string>

// Adds a timeline. `points` names kinds, frames and parameters: "Hud@2 SkillState@3:1 Empty@9". The last point ends the
// timeline.
void AddTimeline(int id, const std::string& points, int loopFrame = -1);
