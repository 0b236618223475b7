#pragma once
#include "Mordane.h"
#include "engine/render/Picture.h"

namespace Mordane {

// The scripts' plain web requests. Each callback runs once, in a later frame, and gets nothing after a failure.
struct WebRequest {
  static void RequestText(const std::string& url, std::function<void(std::optional<std::string>)> callback);
  // Of a PNG or a JPEG.
  static void RequestTexture(const std::string& url, std::function<void(Ref<Texture>)> callback);
  // Over the whole picture, with the pivot at its lower left corner.
  static void RequestSprite(const std::string& url, std::function<void(Ref<Sprite>)> callback);

  // Asks the platform whether a player's text may be shown to others: 0 and the text itself when it may, else the
  // service's code, or -1 when there was no answer that can be read.
  static void RequestSibilo(const std::string& originalText, int sceneId,
                            std::function<void(int code, std::optional<std::string> text)> callback);
};
DESCRIBE_CLASS(WebRequest)

}  // namespace Mordane
