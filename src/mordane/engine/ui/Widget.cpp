#include "mordane/engine/ui/Widget.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

SCRIPT_CLASS(PointerEventData, FIELD(pointerId), FIELD(position), FIELD(pressPosition), FIELD(delta),
             FIELD(pressEventCamera), FIELD(currentObject))

SCRIPT_CLASS(Widget, READ_ONLY_AS(element, GetElement))

SCRIPT_CLASS(Image, FIELD(sprite), FIELD(imageType), PROPERTY_AS(fillAmount, GetFillAmount, SetFillAmount))

}  // namespace Mordane::Engine
