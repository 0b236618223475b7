#include "fight/battle/FightEventType.h"

namespace Mordane {

#define KIT_EVENT_TYPE(enumeration, name) extern const enumeration FightEventTypeOf##name = enumeration::name;
// ENGINE_EACH takes some 80 items, which is not enough here.
#define EXPAND_MORE(...) ENGINE_AGAIN_1(ENGINE_AGAIN_1(ENGINE_AGAIN_1(ENGINE_AGAIN_1(__VA_ARGS__))))
#define EACH_OF_MANY(...) EXPAND_MORE(ENGINE_EACH_STEP(__VA_ARGS__))
EACH_OF_MANY(KIT_EVENT_TYPE, FightEventType, KIT_EVENT_TYPES)

}  // namespace Mordane
