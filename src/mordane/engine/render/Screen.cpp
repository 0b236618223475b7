/*
 * Reads and changes the screen size that Application holds, so a new resolution shows in the next
 * call of any getter.
 */
#include "mordane/engine/render/Screen.h"

#include "mordane/engine/Application.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

int Screen::GetWidth() { return Application::screenWidth; }
int Screen::GetHeight() { return Application::screenHeight; }
Vector2 Screen::GetSize() { return {static_cast<float>(GetWidth()), static_cast<float>(GetHeight())}; }

void Screen::SetResolution(int width, int height, bool fullScreen) {
  // The whole call is dropped, including the full-screen flag. A height of 0 would otherwise reach
  // Composer, which divides by it.
  if (width < 1 || height < 1) return;
  Application::screenWidth = width;
  Application::screenHeight = height;
  isFullScreen = fullScreen;
}

SCRIPT_CLASS(Screen, READ_ONLY_AS(width, GetWidth), READ_ONLY_AS(height, GetHeight), OPERATION(SetResolution),
             COMPUTED("fullScreen", [] { return Screen::isFullScreen; }),
             COMPUTED("orientation", [] { return Screen::orientation; }))

}  // namespace Mordane::Engine
