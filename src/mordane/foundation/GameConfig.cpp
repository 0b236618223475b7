/*
 * Opens GameConfig to the scripts: Instance can only be read, ServerIdx and GameChannel belong to
 * the class itself, and the rest, such as FontPrefixPath, are fields of the object.
 */
#include "mordane/foundation/GameConfig.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

SCRIPT_CLASS(GameConfig, READ_ONLY(Instance), CLASS_FIELD_AS(ServerIdx, GameConfig::ServerIdx),
             CLASS_FIELD_AS(GameChannel, GameConfig::GameChannel), FIELD(AndroidDevicePerformanceConfig),
             FIELD(AppleDevicePerformanceConfig), FIELD(CharacterOutlineMaterial), FIELD(CharacterAnimationConfig),
             FIELD(CharacterSpecialMaterials), FIELD(UISpecialMaterials), FIELD(LanguageFontConfig),
             FIELD(LanguageConfigDatas), FIELD(FontPrefixPath), FIELD(IsOpenAutoFontSize))

}  // namespace Mordane
