#pragma once
#include "mordane/engine/render/Picture.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Simple web requests. Each callback runs once, in a later frame, and gets null after a failure.
struct WebRequest {
  static void RequestText(const std::string& url, std::function<void(std::optional<std::string>)> callback);
  // Loads a PNG or a JPEG. It may have 16 MB and 2048 x 2048 pixels, and all that are in use may take 256 MB.
  static void RequestTexture(const std::string& url, std::function<void(Ref<Texture>)> callback);
  // Loads a PNG or a JPEG as a sprite, which shows the whole picture and has its pivot at the lower left corner.
  static void RequestSprite(const std::string& url, std::function<void(Ref<Sprite>)> callback);

  // Asks the platform whether a player's text may be shown to others. The callback gets 0 and the text if it may, else
  // the service's code, or -1 if there was no readable reply. It is not called once another player logs in.
  static void RequestSibilo(const std::string& originalText, int sceneId,
                            std::function<void(int code, std::optional<std::string> text)> callback);
};
DESCRIBE_CLASS(WebRequest)

}  // namespace Mordane
