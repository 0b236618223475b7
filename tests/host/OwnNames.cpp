// A program may have these names itself, outside of any namespace, and include its own headers first. So the headers
// that the README shows to it must compile here, where no precompiled header has come before.
class Camera;
class Color;
class Component;
class Random;
class Scene;
class Texture;
class Vector3;
template <class T>
class Ref;

#define emit  // as Qt does
#define signals public
#define slots

#include "mordane/characters/EventSystem.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/render/FrameRecord.h"
#include "mordane/engine/script/Script.h"
#include "mordane/engine/sound/SoundEngine.h"
#include "mordane/engine/ui/Canvas.h"
#include "mordane/engine/ui/InputDevices.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Damage.h"
#include "mordane/host/Game.h"
