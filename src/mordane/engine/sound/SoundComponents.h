#pragma once
#include "mordane/engine/sound/SoundEngine.h"

// Components that connect the sound engine with scenes and templates.
namespace Mordane::Engine {

// Runs the sound engine, from its Awake until it is destroyed.
class SoundEngineInitializer : public Component {
 public:
  void Awake() override;
  void OnDestroy() override;

  // False once a later initializer has restarted the engine.
  bool IsInCharge() const { return inCharge.Raw() == this; }

 private:
  static inline Ref<SoundEngineInitializer> inCharge;
};
DESCRIBE(SoundEngineInitializer)

// Marks the place of the listener.
class SoundListener : public Component {
 public:
  bool isDefault = false;  // hears every emitter
};
DESCRIBE(SoundListener, isDefault)

// Names an event, a parameter or a bank in a JSON file: {"name": "bark"}.
struct SoundReference {
  std::string name;

  bool IsValid() const { return !name.empty(); }
  SoundEngine::Id GetId() const { return SoundEngine::IdOf(name); }
  // Logs a warning about a failure, which nothing else reports.
  void Verify(SoundResult result) const;
};
DESCRIBE(SoundReference, name)

DESCRIBE_ENUM(SoundTrigger, int32_t, Never, Awake, Start, Enable, Disable, Destroy)

// Keeps a bank loaded between two moments of its own life.
class SoundBankLoader : public Component {
 public:
  SoundReference bank;
  SoundTrigger loadsOn = SoundTrigger::Start, unloadsOn = SoundTrigger::Destroy;
  bool loadsAsynchronously = false;

  virtual void HandleEvent();  // called when it is time to load

  void Awake() override { Fire(SoundTrigger::Awake); }
  void Start() override { Fire(SoundTrigger::Start); }
  void OnEnable() override { Fire(SoundTrigger::Enable); }
  void OnDisable() override { Fire(SoundTrigger::Disable); }
  void OnDestroy() override { Fire(SoundTrigger::Destroy); }

 protected:
  // Load and Unload throw if they fail; the message is the name of the result. Unload only releases holds of this
  // component.
  void Load();
  void Unload();
  void LoadAsync(SoundEngine::BankCallback onDone);

 private:
  void Fire(SoundTrigger trigger);

  int holds = 0;
};
DESCRIBE(SoundBankLoader, bank, loadsOn, unloadsOn, loadsAsynchronously)

}  // namespace Mordane::Engine
