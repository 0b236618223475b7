/*
 * Registers for scripts the widget lists and the asset lists that a window carries. Widgets are
 * looked up through UIWindow's templates At and Named, assets through ElementAt, and the lists
 * themselves are fields that scripts can reach, too.
 */
#include "mordane/ui/UIWindow.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

// Registers a list and two getters of the same name, told apart by the argument: an index goes to
// At, which throws if it is out of range, and a name goes to Named, which returns null if nothing
// matches.
#define NODES(list, getter)                                                                            \
  FIELD(list), FUNCTION(getter, [](UIWindow& self, int index) { return Self::At(self.list, index); }), \
      FUNCTION(getter, [](UIWindow& self, std::string_view name) { return Self::Named(self.list, name); })

// Objects and Transforms both hold scene objects, so GetTransform returns a SceneObject as well.
SCRIPT_CLASS(UIWindow, NODES(Objects, "GetObject"), NODES(Transforms, "GetTransform"), NODES(Buttons, "GetButton"),
             NODES(Images, "GetImage"), NODES(RawImages, "GetRawImage"), NODES(Texts, "GetText"))

SCRIPT_CLASS(UIResourceStorage, FIELD(Prefabs), FIELD(Sprites), FIELD(Materials),
             FUNCTION("GetPrefab", [](Self& self, int index) { return ElementAt(self.Prefabs, index); }),
             FUNCTION("GetSprite", [](Self& self, int index) { return ElementAt(self.Sprites, index); }),
             FUNCTION("GetMaterial", [](Self& self, int index) { return ElementAt(self.Materials, index); }),
             FUNCTION("GetPrefabCopy",
                      [](Self& self, int index) {
                        const Ref<Template>& prefab = ElementAt(self.Prefabs, index);
                        // An empty slot gives null; otherwise each call makes another copy.
                        return prefab ? &prefab->Instantiate() : nullptr;
                      }),
             FUNCTION("CreateRenderTexture",
                      [](Self&, int width, int height) { return RenderTexture::GetTemporary(width, height, 16); }),
             FUNCTION("ReleaseRenderTexture",
                      [](Self&, RenderTexture* texture) { RenderTexture::ReleaseTemporary(texture); }))

}  // namespace Mordane
