/*
 * Tells the binder which engine and game types exist for the user interface, as three fixed lists
 * without shared state. The functions don't call each other, and each returns its list whole. Some
 * names arrive through nested headers: GuideManager and InputSystem with JoyStick.h,
 * MultilingualText with HyperlinkText.h.
 */
#include "ui/UITypes.h"

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Pointers.h"
#include "ui/LoginSystemInfo.h"
#include "ui/LoopScrollView.h"
#include "ui/Notice.h"
#include "ui/Pictures.h"
#include "ui/ScreenShot.h"
#include "ui/Switches.h"
#include "ui/UIBloodBar.h"
#include "ui/UIHud.h"
#include "ui/UIUtility.h"
#include "ui/UIWindow.h"
#include "ui/VideoController.h"
#include "ui/input/JoyStick.h"
#include "ui/input/UIEventThrough.h"
#include "ui/texts/EmojiText.h"
#include "ui/texts/HyperlinkText.h"
#include "ui/texts/MultilanguageManager.h"

namespace Mordane {

// TextureFormat belongs with ScreenShot, whose GetTextureFormat and SetTextureFormat return and
// take it.
TypeList FirstUITypes() {
  return Types<
      InputDevices, KeyCode, Touch, TouchPhase, UIElement, UIElementUtility, Rect, Canvas, CanvasGroup, Widget, Graphic,
      Image, ImageType, RawImage, Text, Font, Selectable, Button, Slider, InputField, ScrollRect, Mask, CanvasScaler,
      LayoutElement, LayoutGroup, TextureFormat, Pointers, PointerEvent, PointerEventData, RaycastResult,
      // The classes of the game itself.
      HyperlinkText, MultilanguageManager, MultilingualText, Notice, NoticeData, NoticeSubData, PointerTriggerSystem,
      PointerTriggerType, ScreenShot, ScreenShot_UICamera, JoyStick, UIResourceStorage, UIWindow, UITapBtns>();
}

// BloodBar is listed although it is abstract, because it declares the calls that both bars share;
// UIBloodBarSingle adds no public member of its own.
TypeList SecondUITypes() {
  return Types<Dropdown, DropdownOption,
               // The classes of the game itself.
               GuideManager, InputSystem, MultilingualJsonText, LoopScrollView, BloodBar, UIBloodBar, UIBloodBarSingle,
               UIFollow, UIHud, VideoController, OneOutofThreeButton, Toggle, UIEventThrough, RectTransformUtilityEx,
               UIWWWTexture, UIControlUtility>();
}

// A SetText call through the base Text still reaches the override in EmojiText, since it is
// virtual.
TypeList UnboundUITypes() {
  return Types<EmojiText, LoginSystemInfo, UIMultilanguageImage, UIFrameAnimation, UIEffectWithMask, UIEventPenetrate,
               UICircleRangle, ClickTriggerListener, ClickTriggerListenerForScrollView>();
}

}  // namespace Mordane
