/*
 * Sorts the widget classes into three lists by who may use them: two for scripts, one for
 * templates. Each list is spelled out as template arguments, so a new class has to be added by
 * hand. Its header must come in too, directly or through another, as PointerTriggerSystem does
 * with Switches.h.
 */
#include "ui/UIScripts.h"

#include "engine/ui/Pointers.h"
#include "ui/EmojiText.h"
#include "ui/HyperlinkText.h"
#include "ui/JoyStick.h"
#include "ui/LoopScrollView.h"
#include "ui/MultilanguageManager.h"
#include "ui/Notice.h"
#include "ui/Pictures.h"
#include "ui/Switches.h"
#include "ui/UIEventThrough.h"
#include "ui/UIUtility.h"
#include "ui/UIWindow.h"

namespace Mordane {

TypeList FirstUITypes() {
  return Types<InputDevices, KeyCode, Touch, TouchPhase, UIElement, UIElementUtility, Rect, Canvas, CanvasGroup, Widget,
               Graphic, Image, ImageType, RawImage, Text, Font, Selectable, Button, Slider, InputField, ScrollRect,
               Mask, CanvasScaler, Pointers, PointerEvent, PointerEventData, RaycastResult,
               // Those of the game.
               HyperlinkText, MultilanguageManager, MultilingualText, Notice, NoticeData, NoticeSubData,
               PointerTriggerSystem, PointerTriggerType, JoyStick, UIResourceStorage, UIWindow, UITapBtns>();
}

// Scripts need GuideManager to hand over the key gate that JoyStick::CheckoutKeyCode asks.
TypeList SecondUITypes() {
  return Types<Dropdown, DropdownOption,
               // Those of the game.
               GuideManager, InputSystem, MultilingualJsonText, LoopScrollView, OneOutofThreeButton, Toggle,
               UIEventThrough, RectTransformUtilityEx, UIWWWTexture, UIControlUtility>();
}

// Click callbacks work without binding the two listeners: callers name only PointerTriggerSystem
// and a PointerTriggerType.
TypeList UnboundUITypes() {
  return Types<EmojiText, UIMultilanguageImage, UIFrameAnimation, UIEffectWithMask, UIEventPenetrate, UICircleRangle,
               ClickTriggerListener, ClickTriggerListenerForScrollView>();
}

}  // namespace Mordane
