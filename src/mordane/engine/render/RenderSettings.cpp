/*
 * Gives scripts access to the quality level, the fog and the ambient light. Nothing is stored
 * here: both classes reach into the one RenderPipeline, so a change counts for all cameras, and
 * even a first read makes the pipeline register its world steps.
 */
#include "mordane/engine/render/RenderSettings.h"

#include "mordane/engine/render/RenderPipeline.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

int QualitySettings::GetQualityLevel() { return RenderPipeline::Get().qualityLevel; }
void QualitySettings::SetQualityLevel(int level) { RenderPipeline::Get().qualityLevel = level; }

SCRIPT_CLASS(QualitySettings, OPERATION(GetQualityLevel), OPERATION(SetQualityLevel))

RenderPipeline& RenderSettings::GetPipeline() { return RenderPipeline::Get(); }

// The second argument is a path inside the pipeline, so fogMode leads to its fog.mode.
#define SETTING(name, value) CLASS_FIELD_AS(name, Self::GetPipeline().value)
SCRIPT_CLASS(RenderSettings, SETTING(fog, fog.isOn), SETTING(fogColor, fog.color), SETTING(fogMode, fog.mode),
             SETTING(fogDensity, fog.density), SETTING(fogStartDistance, fog.startDistance),
             SETTING(fogEndDistance, fog.endDistance), SETTING(ambientLight, ambientLight))

}  // namespace Mordane::Engine
