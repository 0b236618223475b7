#include "mordane/presentation/TimelineData.h"

#include "mordane/characters/Character.h"
#include "mordane/characters/CharacterManager.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/Singleton.h"

// A script's list of characters. Refuses other tables, such as the one that may come with a callback.
struct CharacterList : std::vector<Mordane::Fighter*> {};
template <>
struct Mordane::Engine::ValueOf<CharacterList> : Mordane::Engine::ValueOf<std::vector<Mordane::Fighter*>> {
  static bool Fits(Input& from) {
    bool fits = false;
    if (from.GetKind() == Input::Kind::Table)
      from.ForEachElement([&](Input& element) { fits = HoldsObjectOrNone(element, TypeOf<Mordane::Character>()); });
    return fits;
  }
};

namespace Mordane::Timeline {

namespace {

struct Pool {
  static Pool& GetInstance() { return Corvane::KeptState<Pool>(); }
  std::vector<Ref<TimelineData>> records;
};

template <class... Args>
struct ScriptCallback : Counted {
  std::function<void(Args...)> function;
};

}  // namespace

void TimelineData::SetEffectGroupIndex(int group) {
  effectGroupIndex = std::max(0, group - 1);
  choosesEffectGroup = true;
}

void TimelineData::AddCharacter(const Fighter& fighter) { characterIDs.push_back(fighter.CharacterID); }

Character* TimelineData::GetCharacter(int index) const {
  Fighter* fighter = CharacterManager::GetCharacter(ElementAt(characterIDs, index));
  return fighter ? &CharacterOf(*fighter) : nullptr;
}

void TimelineData::AddSceneObject(SceneObject& object) { sceneObjects.push_back(&object); }

SceneObject* TimelineData::GetSceneObject(int index) const { return ElementAt(sceneObjects, index).Get(); }

void TimelineData::AddEventHandler(EventType type, EventHandler handler) {
  if (type < EventType{} || type >= EventType::Count)
    throw std::invalid_argument(fmt::format("timelines raise no event {}", static_cast<int>(type)));
  EventHandler& place = eventHandlers[static_cast<size_t>(type)];
  if (place) throw std::logic_error(fmt::format("event {} has a handler already", static_cast<int>(type)));
  place = handler;
}

void TimelineData::RaiseEvent(EventType type, int argument) {
  EventHandler handler = eventHandlers[static_cast<size_t>(type)];  // a copy: the play may end in the call
  if (handler) handler(argument);
}

std::map<int, bool> TimelineData::GetEventHandlers() const {
  std::map<int, bool> types;
  for (int type = 0; type < static_cast<int>(EventType::Count); ++type)
    if (eventHandlers[type]) types[type] = true;
  return types;
}

TimelineData& TimelineData::Create() {
  auto& records = Pool::GetInstance().records;
  Ref<TimelineData> data;
  if (records.empty()) {
    data = New<TimelineData>();
  } else {
    data = std::move(records.back());
    records.pop_back();
    data->ForgetPlay();  // a script may still hold the record, and have added to it in the pool
  }
  data->isOwned = false;
  data->choosesEffectGroup = false;
  return *data;  // nothing refers to it now: if it is not played, it is deleted with the frame
}

TimelineData& TimelineData::Create(const Fighter& fighter, FinishedCallback onFinished) {
  TimelineData& data = Create();
  data.AddCharacter(fighter);
  data.finishedCallback = onFinished;
  return data;
}

TimelineData& TimelineData::Create(const Fighter& character1, const Fighter& character2, FinishedCallback onFinished) {
  TimelineData& data = Create(character1, onFinished);
  data.AddCharacter(character2);
  return data;
}

// A character that is gone keeps its place, so that the indices of the others stay right.
static void AddOrKeepPlace(TimelineData& data, const Fighter* fighter) {
  data.characterIDs.push_back(fighter ? fighter->CharacterID : 0);
}

TimelineData& TimelineData::Create(const std::vector<Fighter*>& characters, FinishedCallback onFinished) {
  TimelineData& data = Create();
  for (const Fighter* fighter : characters) AddOrKeepPlace(data, fighter);
  data.finishedCallback = onFinished;
  return data;
}

TimelineData& TimelineData::Create(const Vector3& position, const Vector3& forward) {
  TimelineData& data = Create();
  data.AddPosition(position);
  data.direction = forward;
  return data;
}

TimelineData& TimelineData::Create(int casterGID, const Vector3& castPosition, const Vector3& castForward) {
  TimelineData& data = Create(castPosition, castForward);
  data.characterIDs.push_back(casterGID);
  return data;
}

TimelineData& TimelineData::Create(int casterGID, const Vector3& castPosition, const Vector3& castForward,
                                   const Vector3& targetPosition, int targetGID, const Vector3& scale) {
  TimelineData& data = Create(casterGID, castPosition, castForward);
  data.characterIDs.push_back(targetGID);
  data.AddPosition(targetPosition);
  data.EffectScale = scale;
  return data;
}

void TimelineData::Destroy(TimelineData& data) {
  auto& records = Pool::GetInstance().records;
  data.isOwned = true;
  if (records.size() >= PoolSize) return;
  data.ForgetPlay();
  records.push_back(&data);
}

void TimelineData::ForgetPlay() {
  characterIDs.clear();
  sceneObjects.clear();
  positions.clear();
  EffectScale = {1, 1, 1};
  StringParam.clear();
  finishedCallback = {};
  std::ranges::fill(eventHandlers, EventHandler{});
  scriptCallbacks.clear();
}

template <class... Args>
Callable<void(Args...)> TimelineData::Keep(std::function<void(Args...)> function) {
  if (!function) return {};
  const auto kept = New<ScriptCallback<Args...>>();
  kept->function = std::move(function);
  scriptCallbacks.push_back(kept);
  // The record may drop the function during the call, but nothing is deleted before the frame ends.
  return [callback = kept.Get()](Args... args) { callback->function(args...); };
}

using OnFinished = std::function<void()>;  // a function, or a table and a function; may be left out

static TimelineData& WithCallback(TimelineData& data, OnFinished onFinished) {
  data.finishedCallback = data.Keep(std::move(onFinished));
  return data;
}

SCRIPT_CLASS(TimelineData,
             // `onFinished` is called once, when the timeline ends.
             FUNCTION("Create",
                      [](const CharacterList& characters, OnFinished onFinished) -> TimelineData& {
                        return WithCallback(TimelineData::Create(characters, {}), std::move(onFinished));
                      }),
             FUNCTION("Create",
                      [](OnFinished onFinished) -> TimelineData& {
                        return WithCallback(TimelineData::Create(), std::move(onFinished));
                      }),
             FUNCTION("Create",
                      [](Fighter* fighter, OnFinished onFinished) -> TimelineData& {
                        return WithCallback(TimelineData::Create(std::vector{fighter}, {}), std::move(onFinished));
                      }),
             FUNCTION("Create",
                      [](Fighter* character1, Fighter* character2, OnFinished onFinished) -> TimelineData& {
                        return WithCallback(TimelineData::Create(std::vector{character1, character2}, {}),
                                            std::move(onFinished));
                      }),
             OVERLOAD(Create, TimelineData&(const Vector3&, const Vector3&)),
             OVERLOAD(Create, TimelineData&(int, const Vector3&, const Vector3&)),
             FUNCTION("Create",
                      [](int casterGID, const Vector3& castPosition, const Vector3& castForward,
                         const Vector3& targetPosition, int targetGID, std::optional<Vector3> scale) -> TimelineData& {
                        return TimelineData::Create(casterGID, castPosition, castForward, targetPosition, targetGID,
                                                    scale.value_or(Vector3{1, 1, 1}));
                      }),
             FUNCTION("AddCharacter", [](TimelineData& self, Fighter* fighter) { AddOrKeepPlace(self, fighter); }),
             OPERATION(AddSceneObject), OPERATION(AddPosition), OPERATION(GetPosition),
             FUNCTION("SetDirection", [](TimelineData& self, Vector3 direction) { self.direction = direction; }),
             FUNCTION("GetDirection", [](TimelineData& self) { return self.direction; }),
             FUNCTION("AddEventHandler",
                      [](TimelineData& self, int type, std::function<void(int)> handler) {
                        self.AddEventHandler(static_cast<TimelineData::EventType>(type), self.Keep(std::move(handler)));
                      }),
             FIELD(EffectScale), FIELD(IntParam), FIELD(FloatParam), FIELD(StringParam), PROPERTY(EffectGroupIndex),
             READ_ONLY(EventHandlers))

}  // namespace Mordane::Timeline
