#include "audio/AudioTypes.h"

#include "audio/AudioDiagnostics.h"
#include "audio/BankLoaders.h"
#include "audio/SoundBehaviours.h"
#include "audio/SoundTracks.h"
#include "audio/UISounds.h"

namespace Mordane {

TypeList UnboundAudioTypes() {
  return Types<UIButtonSound, UISliderSound, MorDaneUISound, FXSound, AnimationEventSound, AnimationSoundBehaviour,
               Sequencer, SoundEventTrack, SoundEventPlayable, SoundSwitchTrack, SoundSwitchPlayable, SoundListener,
               SoundBankLoader, KelvAudioBank, DataLoader, KelvAudioDebugger, KelvAudioAttenuationSphereTool>();
}

}  // namespace Mordane
