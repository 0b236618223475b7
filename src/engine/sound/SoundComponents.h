#pragma once
#include "engine/sound/SoundEngine.h"

// What ties the sound engine to scenes and templates.
namespace engine {

// The sound engine runs from the moment this wakes until it is destroyed.
class SoundEngineInitializer : public Component {
 public:
  void Awake() override;
  void OnDestroy() override;

  // False once a later one has started the engine anew.
  bool IsInCharge() const { return inCharge.Raw() == this; }

 private:
  static inline Ref<SoundEngineInitializer> inCharge;
};
DESCRIBE(SoundEngineInitializer)

// Marks where the ears are.
class SoundListener : public Component {
 public:
  bool isDefault = false;  // hears every emitter
};
DESCRIBE(SoundListener, isDefault)

// Names an event, a parameter or a bank in a file: {"name": "bark"}.
struct SoundReference {
  std::string name;

  bool IsValid() const { return !name.empty(); }
  SoundEngine::Id GetId() const { return SoundEngine::IdOf(name); }
  // Warns of a failure, which nobody else would hear of.
  void Verify(SoundResult result) const;
};
DESCRIBE(SoundReference, name)

DESCRIBE_ENUM(SoundTrigger, int32_t, Never, Awake, Start, Enable, Disable, Destroy)

// Holds a bank from one moment of its life to another.
class SoundBankLoader : public Component {
 public:
  SoundReference bank;
  SoundTrigger loadsOn = SoundTrigger::Start, unloadsOn = SoundTrigger::Destroy;
  bool loadsAsynchronously = false;

  virtual void HandleEvent();  // when it is time to load

  void Awake() override { Fire(SoundTrigger::Awake); }
  void Start() override { Fire(SoundTrigger::Start); }
  void OnEnable() override { Fire(SoundTrigger::Enable); }
  void OnDisable() override { Fire(SoundTrigger::Disable); }
  void OnDestroy() override { Fire(SoundTrigger::Destroy); }

 protected:
  // A failure of these two is an error, whose message is the name of the result. Only its own holds are released.
  void Load();
  void Unload();
  void LoadAsync(SoundEngine::BankCallback onDone);

 private:
  void Fire(SoundTrigger trigger);

  int holds = 0;
};
DESCRIBE(SoundBankLoader, bank, loadsOn, unloadsOn, loadsAsynchronously)

}  // namespace engine
