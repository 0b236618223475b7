#pragma once
#include "Mordane.h"
#include "engine/ui/Widget.h"

// Widgets that change what their object shows.
namespace Mordane {

// Shows its sprites in turn on the image of its object, all of them once a second.
class UIFrameAnimation : public Component {
 public:
  void Update() override;

  std::vector<Ref<Sprite>> sprites;

 private:
  size_t index = 0;       // of the next one
  float currentTime = 0;  // since the last change
};
DESCRIBE(UIFrameAnimation, sprites)

// Shows a picture from the web on the raw image of its object.
class UIWWWTexture : public Component {
 public:
  // Nothing while a download runs. One that brings no picture changes nothing; hiding the object ends it.
  void LoadTexture(const std::string& url);
  void InitLoadedCallback(std::function<void()> callback) { onLoaded = std::move(callback); }

  void OnDestroy() override { onLoaded = {}; }

 private:
  Routine Download(std::string url);

  RoutineHandle download;
  std::function<void()> onLoaded;
};
DESCRIBE_CLASS(UIWWWTexture)

// Tells the materials of the particles below it the rectangle of the nearest mask, to which their shader clips.
class UIEffectWithMask : public Component {
 public:
  void Start() override;
};
DESCRIBE(UIEffectWithMask)

}  // namespace Mordane
