/*
 * Sorts the classes of the user interface into three lists, which differ in when scripts learn of
 * them and whether they do at all. Each function only names its types in one Types pack and
 * returns the result, so there is no state here and no function depends on another. The headers
 * above are needed because the packs name the classes themselves.
 */
#include "mordane/ui/UITypes.h"

#include "mordane/engine/ui/LayoutGroup.h"
#include "mordane/engine/ui/Pointers.h"
#include "mordane/ui/LoginSystemInfo.h"
#include "mordane/ui/LoopScrollView.h"
#include "mordane/ui/Notice.h"
#include "mordane/ui/Pictures.h"
#include "mordane/ui/ScreenShot.h"
#include "mordane/ui/Switches.h"
#include "mordane/ui/UIBloodBar.h"
#include "mordane/ui/UIHud.h"
#include "mordane/ui/UIUtility.h"
#include "mordane/ui/UIWindow.h"
#include "mordane/ui/VideoController.h"
#include "mordane/ui/input/JoyStick.h"
#include "mordane/ui/input/UIEventThrough.h"
#include "mordane/ui/texts/EmojiText.h"
#include "mordane/ui/texts/HyperlinkText.h"
#include "mordane/ui/texts/MultilanguageManager.h"

namespace Mordane {

// Button, Image, RawImage, Text, ScrollRect and PointerEventData stand here beside UIWindow and
// PointerTriggerSystem, whose script functions take or return them.
TypeList FirstUITypes() {
  return Types<
      InputDevices, KeyCode, Touch, TouchPhase, UIElement, UIElementUtility, Rect, Canvas, CanvasGroup, Widget, Graphic,
      Image, ImageType, RawImage, Text, Font, Selectable, Button, Slider, InputField, ScrollRect, Mask, CanvasScaler,
      LayoutElement, LayoutGroup, TextureFormat, Pointers, PointerEvent, PointerEventData, RaycastResult,
      // The classes of the game itself.
      HyperlinkText, MultilanguageManager, MultilingualText, Notice, NoticeData, NoticeSubData, PointerTriggerSystem,
      PointerTriggerType, ScreenShot, ScreenShot_UICamera, JoyStick, UIResourceStorage, UIWindow, UITapBtns>();
}

// InputSystem, GuideManager, VideoController and UIEventThrough belong here because they have a
// SCRIPT_CLASS block, which describes them to scripts.
TypeList SecondUITypes() {
  return Types<Dropdown, DropdownOption,
               // The classes of the game itself.
               GuideManager, InputSystem, MultilingualJsonText, LoopScrollView, BloodBar, UIBloodBar, UIBloodBarSingle,
               UIFollow, UIHud, VideoController, OneOutofThreeButton, Toggle, UIEventThrough, RectTransformUtilityEx,
               UIWWWTexture, UIControlUtility>();
}

// EmojiText, UIEventPenetrate and the click listeners have a DESCRIBE but no SCRIPT_CLASS, so
// scripts reach the listeners only through PointerTriggerSystem.
TypeList UnboundUITypes() {
  return Types<EmojiText, LoginSystemInfo, UIMultilanguageImage, UIFrameAnimation, UIEffectWithMask, UIEventPenetrate,
               UICircleRangle, ClickTriggerListener, ClickTriggerListenerForScrollView>();
}

}  // namespace Mordane
