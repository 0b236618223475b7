#pragma once
#include "mordane/engine/ui/Widget.h"
#include "mordane/foundation/Modules.h"

// Widgets that change what their object shows.
namespace Mordane {

// Shows its sprites in turn on the image of its object. One round takes a second.
class UIFrameAnimation : public Component {
 public:
  void Update() override;

  std::vector<Ref<Sprite>> sprites;

 private:
  size_t index = 0;       // of the next sprite
  float currentTime = 0;  // seconds since the last change
};
DESCRIBE(UIFrameAnimation, sprites)

// Shows a picture from the web on the raw image of its object.
class UIWWWTexture : public Component {
 public:
  // Does nothing while another download is running. A failed download leaves the picture as it is. Hiding the object
  // cancels the download.
  void LoadTexture(const std::string& url);
  void InitLoadedCallback(std::function<void()> callback) { onLoaded = std::move(callback); }

  void DropCallbacks() override { onLoaded = {}; }

 private:
  Routine Download(std::string url);

  RoutineHandle download;
  std::function<void()> onLoaded;
};
DESCRIBE_CLASS(UIWWWTexture)

// Passes the rectangle of the nearest mask to the materials of the particles below it. Their shader clips to it.
class UIEffectWithMask : public Component {
 public:
  void Start() override;
};
DESCRIBE(UIEffectWithMask)

}  // namespace Mordane
