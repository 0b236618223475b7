#include "mordane/audio/AudioTypes.h"

#include "mordane/audio/AudioDiagnostics.h"
#include "mordane/audio/BankLoaders.h"
#include "mordane/audio/SoundBehaviours.h"
#include "mordane/audio/SoundTracks.h"
#include "mordane/audio/UISounds.h"

namespace Mordane {

TypeList UnboundAudioTypes() {
  return Types<UIButtonSound, UISliderSound, MorDaneUISound, FXSound, AnimationEventSound, AnimationSoundBehaviour,
               Sequencer, SoundEventTrack, SoundEventPlayable, SoundSwitchTrack, SoundSwitchPlayable, SoundListener,
               SoundBankLoader, KelvAudioBank, DataLoader, KelvAudioDebugger, KelvAudioAttenuationSphereTool>();
}

}  // namespace Mordane
