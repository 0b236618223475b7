#include "foundation/GameConfig.h"

#include "engine/ScriptClass.h"

namespace Mordane {

SCRIPT_CLASS(GameConfig, READ_ONLY(Instance), FIELD(CharacterAnimationConfig), FIELD(CharacterSpecialMaterials),
             FIELD(UISpecialMaterials), FIELD(LanguageFontConfig), FIELD(LanguageConfigDatas), FIELD(FontPrefixPath),
             FIELD(IsOpenAutoFontSize))

}  // namespace Mordane
