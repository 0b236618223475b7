/*
 * Ties the sound engine and its banks to the life of components. A loader counts its own holds on
 * its bank, awaited ones included, and gives them back to the engine with itself as the owner, so
 * that a hold still awaited can be cancelled.
 */
#include "mordane/engine/sound/SoundComponents.h"

#include "mordane/engine/Log.h"

namespace Mordane::Engine {

void SoundEngineInitializer::Awake() {
  if (inCharge) return;
  if (inCharge.Raw()) SoundEngine::Terminate();  // the old one ended in this frame: its OnDestroy would come too late
  inCharge = this;
  SoundEngine::Initialize();
}

void SoundEngineInitializer::OnDestroy() {
  if (!IsInCharge()) return;
  inCharge = nullptr;
  SoundEngine::Terminate();
}

void SoundReference::Verify(SoundResult result) const {
  if (result != SoundResult::Success && SoundEngine::IsInitialized())
    LogWarning(fmt::format("the sound engine answers {} for \"{}\"", NameOf(result), name));
}

void SoundBankLoader::Fire(SoundTrigger trigger) {
  if (trigger == loadsOn) HandleEvent();
  if (trigger != unloadsOn) return;
  // Gives back every hold, since the loading moment may have come several times.
  for (; holds > 0; --holds) SoundEngine::ReleaseBank(bank.GetId(), this);
}

void SoundBankLoader::HandleEvent() {
  // The callback has its own copy of the reference, so it can name the bank even when this
  // component is gone.
  if (loadsAsynchronously)
    LoadAsync([named = bank](SoundEngine::Id, SoundResult result) { named.Verify(result); });
  else
    Load();
}

void SoundBankLoader::Load() {
  if (!bank.IsValid()) return;
  const SoundResult result = SoundEngine::HoldBank(bank.GetId());
  if (result != SoundResult::Success) throw std::runtime_error(NameOf(result));
  ++holds;
}

void SoundBankLoader::LoadAsync(SoundEngine::BankCallback onDone) {
  if (!bank.IsValid()) return;
  // Counted before the bank arrives, so that an unload in between can cancel it. A failure takes
  // the count back; after a cancellation, whoever released the hold has already lowered it.
  ++holds;
  SoundEngine::HoldBankAsync(bank.GetId(), this, [self = Ref(this), onDone](SoundEngine::Id id, SoundResult result) {
    if (self && result != SoundResult::Success && result != SoundResult::Cancelled) --self->holds;
    if (result != SoundResult::Cancelled) onDone(id, result);
  });
}

void SoundBankLoader::Unload() {
  if (!bank.IsValid()) return;
  // Remains the result if this component holds nothing, so that such a call throws.
  SoundResult result = SoundResult::IdNotFound;
  if (holds > 0) {
    --holds;
    result = SoundEngine::ReleaseBank(bank.GetId(), this);
  }
  if (result != SoundResult::Success) throw std::runtime_error(NameOf(result));
}

}  // namespace Mordane::Engine
