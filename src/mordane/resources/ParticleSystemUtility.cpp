/*
 * Changes playback and size of the particle systems below an effect's object. The systems are
 * gathered anew on each call, so no list has to be kept up to date when the effect changes. Pause
 * and Resume go through Switch, which touches only systems in one given state, and both scale
 * functions go through ForEachScale, which picks the vector that counts. Scripts can scale a plain
 * object or a pooled Resource, but ResetScale is registered only for the latter.
 */
#include "mordane/resources/ParticleSystemUtility.h"

#include "mordane/engine/render/Particles.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/resources/Resource.h"

namespace Mordane {

static std::vector<ParticleSystem*> SystemsOf(const SceneObject& effect) {
  return effect.GetComponentsInChildren<ParticleSystem>();
}

void ParticleSystemUtility::SetMaxParticleCount(SceneObject& effect, int num) {
  for (ParticleSystem* system : SystemsOf(effect)) system->maxParticles = num;
}

void ParticleSystemUtility::SetSimulationSpeed(SceneObject& effect, float speed) {
  for (ParticleSystem* system : SystemsOf(effect)) system->simulationSpeed = speed;
}

void ParticleSystemUtility::PlayWithTime(SceneObject& effect, float time) {
  for (ParticleSystem* system : SystemsOf(effect)) system->Simulate(time);
  Resume(effect);
}

void ParticleSystemUtility::RePlay(SceneObject& effect, std::optional<bool>) { PlayWithTime(effect, 0); }

void ParticleSystemUtility::Stop(SceneObject& effect, std::optional<bool>) {
  for (ParticleSystem* system : SystemsOf(effect)) system->state = ParticleState::Stopped;
}

// A stopped system matches neither Pause nor Resume, so it stays stopped through both.
static void Switch(const SceneObject& effect, ParticleState from, ParticleState to) {
  for (ParticleSystem* system : SystemsOf(effect))
    if (system->state == from) system->state = to;
}
void ParticleSystemUtility::Pause(SceneObject& effect) {
  Switch(effect, ParticleState::Playing, ParticleState::Paused);
}
void ParticleSystemUtility::Resume(SceneObject& effect) {
  Switch(effect, ParticleState::Paused, ParticleState::Playing);
}

static void ForEachScale(SceneObject& effect, FunctionRef<void(Vector3&)> change) {
  for (ParticleSystem* system : SystemsOf(effect)) {
    // The scale of the root serves all such systems, so it is changed once and the loop ends. With
    // two of them, a factor of 2 would otherwise give 4.
    if (system->scalingMode == ParticleScalingMode::Hierarchy) return change(effect.localScale);
    change(system->scalingMode == ParticleScalingMode::Shape ? system->shapeScale
                                                             : system->GetSceneObject().localScale);
  }
}

void ParticleSystemUtility::SetScale(SceneObject& effect, float x, float y, float z) {
  // Factors add up over calls: doubling a scale of 1 twice gives 4, whereas ResetScale gives the
  // same result each time.
  ForEachScale(effect, [&](Vector3& scale) { scale = {scale.x * x, scale.y * y, scale.z * z}; });
}

void ParticleSystemUtility::ResetScale(SceneObject& effect, float x, float y, float z) {
  ForEachScale(effect, [&](Vector3& scale) { scale = {x, y, z}; });
}

// The overload for a pooled effect. Does nothing before its template has loaded.
template <auto Scale>
static void ScaleResource(Resource& effect, float x, float y, float z) {
  if (SceneObject* object = effect.GetResourceObject()) Scale(*object, x, y, z);
}

SCRIPT_CLASS(ParticleSystemUtility, OPERATION(SetMaxParticleCount), OPERATION(SetSimulationSpeed),
             OPERATION(PlayWithTime), OPERATION(RePlay), OPERATION(Stop), OPERATION(Pause), OPERATION(Resume),
             OPERATION(SetScale), Operation("SetScale", &ScaleResource<&Self::SetScale>),
             Operation("ResetScale", &ScaleResource<&Self::ResetScale>))

}  // namespace Mordane
