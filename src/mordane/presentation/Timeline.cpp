/*
 * Plays a config of timed points. The constructor turns each point's config into an object through
 * a table of makers, and Initialize starts a play on these reused objects. Each Tick moves the
 * play time on, runs the points that are due and then the update handlers that points have added.
 * Points and handlers may pause, replay or end the timeline while it is calling them, so the loops
 * check state and replayCount after each call. End closes what the points began and gives back
 * effects and data, after which Initialize can start the next play.
 */
#include "mordane/presentation/Timeline.h"

#include <limits>

#include "mordane/engine/Log.h"
#include "mordane/resources/ResourceManager.h"

namespace Mordane::Timeline {

// All files of points.
extern const std::vector<TimelinePointRow> TimelineCameraPoints, TimelineCharacterPoints, TimelineEffectPoints,
    TimelineEventPoints, TimelineSceneObjectPoints, TimelineSoundPoints;
// Only addresses are taken here, because vectors from other source files may be constructed later
// than this array. Their rows are read at the first call of GetPointMakers.
static const std::vector<TimelinePointRow>* const pointFiles[] = {&TimelineCameraPoints,      &TimelineCharacterPoints,
                                                                  &TimelineEffectPoints,      &TimelineEventPoints,
                                                                  &TimelineSceneObjectPoints, &TimelineSoundPoints};

using PointMakers = std::unordered_map<TimelinePointType, decltype(TimelinePointRow::make)>;

// Throws at the first duplicate; the rows before it stay in the map.
static void Add(PointMakers& makers, const std::vector<TimelinePointRow>& rows) {
  for (const TimelinePointRow& row : rows)
    if (!makers.emplace(row.type, row.make).second)
      throw std::logic_error(fmt::format("two points have the kind {}", static_cast<int>(row.type)));
}

static PointMakers& GetPointMakers() {
  static PointMakers makers = [] {
    PointMakers all;
    for (const auto* rows : pointFiles) Add(all, *rows);
    return all;
  }();
  return makers;
}

// The built-in kinds are always in the map first, so an added row cannot replace one of them.
void AddPoints(const std::vector<TimelinePointRow>& rows) { Add(GetPointMakers(), rows); }

void TimelinePoint::RunEndPoint() {
  if (!executed || !endPoint || endPoint->executed) return;
  // Set before the call, so that an Execute that throws or ends the timeline cannot make the end
  // run a second time.
  endPoint->executed = true;
  endPoint->Execute();
}

// Finds only points that are built already. The constructor of Timeline appends them in the order
// of the config, so a start has to stand before its end there.
void TimelinePoint::EndPointOf(int startPointID) {
  TimelinePoint* const start = timeline.GetTimelinePoint(startPointID);
  if (start) start->endPoint = this;
  startPoint = start;
}

// Parameters

static std::vector<PointParameter>* listedParameters = nullptr;
// Records only while ListParameters runs; when a timeline is built for playing, the list is null
// and nothing happens.
static void Note(PointParameter::Kind kind, int index, const char* name, int count = 1) {
  if (listedParameters) listedParameters->push_back({kind, index, count, name});
}

// Builds a throwaway timeline with this one point, whose constructor reads its parameters and so
// reports them through Note.
std::vector<PointParameter> TimelinePoint::ListParameters(const TimelinePointConfig& config) {
  const auto alone = New<TimelineConfig>();
  alone->PointConfigs = {config};
  std::vector<PointParameter> all;
  // Resets the global pointer even if the constructor below throws; otherwise later reads would
  // write into a vector that is gone.
  struct Listing {
    ~Listing() { listedParameters = nullptr; }
  } const listing;
  listedParameters = &all;
  const Timeline reader(alone);
  // Reads are recorded in the order in which the point's members are initialized, so they are
  // sorted by kind and index.
  std::ranges::sort(all, {}, [](const PointParameter& one) {
    return std::tuple(one.kind, one.index, one.count, std::string_view(one.name));
  });
  return all;
}

int TimelinePoint::Int(int index, const char* name) const {
  Note(PointParameter::Int, index, name);
  return ElementAt(config.IntParams, index);
}
float TimelinePoint::Float(int index, const char* name, float missing) const {
  Note(PointParameter::Float, index, name);
  // The default applies only where the list is too short; a stored 0 is kept as 0.
  return index < std::ssize(config.FloatParams) ? ElementAt(config.FloatParams, index) : missing;
}
const std::string& TimelinePoint::String(int index, const char* name) const {
  Note(PointParameter::String, index, name);
  return ElementAt(config.StringParams, index);
}
const Vector3& TimelinePoint::Vector(int index, const char* name) const {
  Note(PointParameter::Vector3, index, name);
  return ElementAt(config.Vector3Params, index);
}
Color TimelinePoint::ColorFrom(int index, const char* name) const {
  // Noted as one parameter of four values: with index 2 the color takes floats 2 to 5.
  Note(PointParameter::Float, index, name, 4);
  const auto part = [&](int place) { return ElementAt(config.FloatParams, index + place); };
  return {part(0), part(1), part(2), part(3)};
}
std::vector<int> TimelinePoint::IntsFrom(int index, const char* name) const {
  Note(PointParameter::Int, index, name, PointParameter::AllFurther);
  const auto& all = config.IntParams;
  // The start is capped at the size, so an index past the end gives an empty list: index 5 with
  // three values begins at 3, which is the end.
  return {all.begin() + std::min<ptrdiff_t>(index, std::ssize(all)), all.end()};
}
const Curve& TimelinePoint::CurveAt(int number, const char* name) const {
  Note(PointParameter::Curve, number, name);
  return number == 1 ? config.Curve1 : config.Curve2;
}

// A play

Timeline::Timeline(Ref<TimelineConfig> itsConfig) : config(std::move(itsConfig)) {
  if (config->EffectCount > MaxEffectCount)
    throw std::runtime_error(
        fmt::format("EffectCount is {}, at most {} can be shown", config->EffectCount, MaxEffectCount));
  points.reserve(config->PointConfigs.size());
  // Must be a reference into the config: the points keep it for as long as they live, so
  // PointConfigs must not be changed after this.
  for (const TimelinePointConfig& point : config->PointConfigs) {
    const auto maker = GetPointMakers().find(point.Type);
    if (maker == GetPointMakers().end())
      throw std::runtime_error(
          fmt::format("未识别的Point类型: {} (there is no such type of point)", static_cast<int>(point.Type)));
    points.push_back(maker->second(*this, point));
  }
}

// Runs a callback of the play or an operation of a point. Its error is logged, and everything else goes on.
template <class F>
void Timeline::Guarded(F&& operation) const {
  try {
    // Only errors derived from std::exception are caught below; others pass through to the caller.
    operation();
  } catch (const std::exception& error) {
    LogError(fmt::format("timeline {} at {:.2f} s: {}", config->ID, currentDuration, error.what()));
  }
}

void Timeline::Initialize(TimelineData& playData, float playSpeed, float delay) {
  data = &playData;
  speed = playSpeed;
  delayTime = delay;
  currentDuration = 0;
  currentPointIndex = 0;
  isAlwaysRunning = config->IsAlwaysRunning;
  keepWhenUnforcedClear = false;
  loopFrameIndex = config->LoopFrameIndex;
  replayFrameIndex = -1;
  // Has to come before LoadEffects, because a timeline that is not playing is Destroyed and the
  // check below would take that for an ended play.
  state = TimelineState::Running;
  LoadEffects();
  // End has returned the effects loaded up to then, but the loop in LoadEffects went on, so the
  // later ones are returned here.
  if (state == TimelineState::Destroyed) return GiveBackEffects();  // a script on one of them has ended the play
  if (!reorderPoints) return;
  // All points settle their frames before the sort compares them.
  for (const auto& point : points) Guarded([&] { point->OnPreReorder(); });
  // Points of the same frame stay in the order of the config, so that ends come after their starts.
  std::ranges::sort(points, {}, [](const auto& point) { return std::pair(point->frame, &point->config); });
}

void Timeline::PrefetchStep() const {
  Prefetch(data.Raw(), sizeof(TimelineData));
  for (size_t i = currentPointIndex; i < std::min(currentPointIndex + 2, points.size()); ++i) Prefetch(*points[i]);
}

bool Timeline::Tick(float deltaTime) {
  if (state == TimelineState::Paused) return false;
  if (state == TimelineState::Destroyed) return true;
  // The delay is not scaled by speed, and what is left of the step that uses it up is dropped:
  // with 0.01 s of delay and a step of 0.03 s, the play begins at 0 in the next step.
  if (delayTime > 0) {
    delayTime -= deltaTime;
    return false;
  }
  state = TimelineState::Running;  // a replay requested between two steps begins now

  const float advance = speed * deltaTime;
  // The order counts: once the last point has run, the play is over and no handler is called
  // again. Otherwise a handler added by a point in this step is called at once, with the whole
  // advance.
  return !RunPoints(AdvanceTo(currentDuration + advance)) || currentPointIndex == points.size() ||
         !RunUpdateHandlers(advance);
}

// Time is cut down to whole frames, 30 a second. With loopFrameIndex 45, a duration of 1.52 s is
// frame 45, so the time is held at 1.5 s and 44 is returned. Points of frame 45 and later thus
// wait until StopLoop, while handlers go on.
float Timeline::AdvanceTo(float duration) {
  const float frame = std::trunc(duration * FrameCountPerSecond), loopFrame = static_cast<float>(loopFrameIndex);
  const bool waits = loopFrameIndex >= 0 && frame >= loopFrame;
  currentDuration = waits ? loopFrame * SecondPerFrame : duration;
  return waits ? loopFrame - 1 : frame;
}

bool Timeline::RunPoints(float frame) {
  while (currentPointIndex < points.size() && static_cast<float>(points[currentPointIndex]->frame) <= frame) {
    TimelinePoint& point = *points[currentPointIndex];
    // After a replay to frame 20, an end at 25 that has already run for a start at 10 is skipped,
    // as that start is not run again. For a start at 22, the start has reset the flag and the end
    // runs anew.
    if (point.executed && point.startPoint && point.startPoint->frame < replayFrameIndex) {
      ++currentPointIndex;  // what this ends began before the combo and is over
      continue;
    }
    const unsigned earlierReplays = replayCount;
    if (point.executed) Guarded([&] { point.RunEndPoint(); });  // ends what it began before a replay cut it off
    if (state == TimelineState::Destroyed) return false;
    // Marked before the call, so that if Execute ends the play, OnTimelineDestroy still ends what
    // this point began.
    point.executed = true;
    if (point.endPoint) point.endPoint->executed = false;  // due again if the play is cut off in between
    Guarded([&] { point.Execute(); });
    if (state == TimelineState::Destroyed) return false;
    if (state == TimelineState::Replay) state = TimelineState::Running;
    // Replay has already set currentPointIndex, so it must not be increased here.
    if (replayCount != earlierReplays) break;  // the combo begins in the next step
    ++currentPointIndex;
  }
  return true;
}

bool Timeline::RunUpdateHandlers(float advance) {
  // The size is read anew in each round, so handlers that a handler adds are still called in this
  // step.
  for (size_t i = 0; i < pointUpdateHandlers.size();) {
    PointUpdate handler = pointUpdateHandlers[i];  // a copy: the list may grow in the call
    const unsigned earlierReplays = replayCount;
    // Stays true if the handler throws, so a failing handler is removed instead of failing in
    // every step.
    bool isFinished = true;
    Guarded([&] { isFinished = handler(advance); });
    if (state == TimelineState::Destroyed) return false;
    if (replayCount != earlierReplays) return true;  // the replay has dropped all handlers
    if (isFinished)
      pointUpdateHandlers.erase(pointUpdateHandlers.begin() + static_cast<ptrdiff_t>(i));
    else
      ++i;
  }
  return true;
}

// Tells how long steps may merely add up time. A nextFrame of infinity means that no frame will
// need a full step as things stand; minus infinity asks for a full one next time.
TimelineClock Timeline::GetClock() const {
  constexpr float never = std::numeric_limits<float>::infinity();
  if (state == TimelineState::Paused) return {currentDuration, 0, never};
  if (state != TimelineState::Running || delayTime > 0 || !pointUpdateHandlers.empty() ||
      currentPointIndex == points.size())
    return {currentDuration, speed, -never};
  int next = points[currentPointIndex]->frame;
  if (loopFrameIndex >= 0) {
    // The exact comparison works because AdvanceTo stores the result of this same expression when
    // it holds the time.
    if (currentDuration == static_cast<float>(loopFrameIndex) * SecondPerFrame) return {currentDuration, 0, never};
    // The loop frame needs a full step too, since AdvanceTo has to stop the time there.
    next = std::min(next, loopFrameIndex);
  }
  return {currentDuration, speed, next > 0 ? static_cast<float>(next) : -never};
}

void Timeline::Pause(bool force) {
  if (state == TimelineState::Destroyed) return;
  // Without force, a play that always runs is set to Running even if it was paused before.
  state = isAlwaysRunning && !force ? TimelineState::Running : TimelineState::Paused;
}

void Timeline::Resume() {
  if (state == TimelineState::Paused) state = TimelineState::Running;
}

void Timeline::Replay() {
  if (state == TimelineState::Destroyed) return;
  // This also wakes a paused play.
  state = TimelineState::Replay;
  ++replayCount;
  currentDuration = static_cast<float>(replayFrameIndex) * SecondPerFrame;
  // Relies on the points being in order of frames. With replayFrameIndex 30 the time returns to 1
  // s, and the first point at frame 30 or later is next.
  const auto first = std::ranges::find_if(points, [&](const auto& point) { return point->frame >= replayFrameIndex; });
  currentPointIndex = static_cast<size_t>(first - points.begin());
  pointUpdateHandlers.clear();
  for (const auto& point : points) Guarded([&] { point->OnTimelineReplay(); });
}

void Timeline::End() {
  if (state == TimelineState::Destroyed) return;
  // Set first, so that a nested End from the callback or a point returns at once.
  state = TimelineState::Destroyed;
  if (TimelineData::FinishedCallback callback = data->finishedCallback) Guarded(callback);
  pointUpdateHandlers.clear();
  // Points end their work while effects and data are still there; both go back only afterwards.
  for (const auto& point : points) {
    Guarded([&] { point->OnTimelineDestroy(); });
    // Initialize does not reset this flag, so it is cleared here for the next play.
    point->executed = false;
  }
  GiveBackEffects();
  TimelineData::Destroy(*data);
  data = nullptr;
}

void Timeline::CheckCharacter(const TimelinePoint& point, int index) const {
  const size_t count = data ? data->characterIDs.size() : 0;
  if (index < 0 || static_cast<size_t>(index) >= count)
    LogWarning(fmt::format("timeline {}: point {} is for character {}, but the play has {} of them", config->ID,
                           point.id, index, count));
}

TimelinePoint* Timeline::GetTimelinePoint(int pointID) const {
  const auto found = std::ranges::find_if(points, [&](const auto& point) { return point->id == pointID; });
  return found == points.end() ? nullptr : found->get();
}

void Timeline::SetSpeed(float playSpeed) {
  speed = playSpeed;
  for (const ResourceUse& effect : effects)
    if (effect) effect->SetPlaySpeed(speed);
}

void Timeline::LoadEffects() {
  for (int i = 0; i < config->EffectCount; ++i) {
    const std::string path = GetEffectPath(i, effectLanguage);
    if (path.empty()) {
      LogError(fmt::format("timeline {} has no path for its effect {}", config->ID, i));
      // An empty entry keeps the places: effect i of the config stays at index i for GetEffect.
      effects.emplace_back();
      continue;
    }
    Resource& effect = ResourceManager::GetHiddenResource(path);
    effect.timelineID = id;
    effect.SetPlaySpeed(speed);
    effects.emplace_back(effect);
  }
}

void Timeline::GiveBackEffects() {
  // The list is emptied before the loop, so a nested call finds nothing to return twice.
  for (const ResourceUse& effect : std::exchange(effects, {})) {
    if (!effect) continue;
    // A time of 0 still goes through DelayRecycle; only a negative one recycles at once.
    if (effect->DelayDestroyTime >= 0)
      ResourceManager::DelayRecycle(effect.Get(), effect->DelayDestroyTime);
    else
      ResourceManager::RecycleResource(effect.Get());
  }
}

Resource* Timeline::GetEffect(int index) const { return ElementAt(effects, index).Get(); }

void Timeline::SetEffectUvOffset(float value) {
  for (const ResourceUse& effect : effects)
    if (effect) effect->SetUvOffset(value);
}

int Timeline::GetEffectBlock() const {
  // Without data, or with a negative start index, the first block is used.
  return data ? std::max(0, ElementAt(config->EffectGroupStartIndices, data->GetPlayedEffectGroup())) : 0;
}

bool Timeline::IsChangeColorEnabled() const {
  return !data || data->GetPlayedEffectGroup() == 0 || GetEffectBlock() == 0;
}

std::string Timeline::GetEffectPath(int index, int language) const {
  static constexpr const char* abbreviations[] = {"zh", "en", "zh_tw", "th", "id", "vn", "ja", "es", "pt", "kr"};
  if (index < 0 || index >= config->EffectCount) return "";
  // Paths lie in blocks of EffectCount: with 3 effects and block 2, effect 1 has path 2 * 3 + 1 =
  // 7.
  std::string path = ElementAt(config->EffectPaths, GetEffectBlock() * config->EffectCount + index);
  const auto& translated = config->MultilanguageEffectPaths;
  if (language >= std::ssize(abbreviations)) return path;  // a saved choice may be any number
  if (language <= 0 || std::ranges::find(translated, path) == translated.end()) return path;
  const std::string ending = ".prefab";
  const std::string own = fmt::format("_{}{}", abbreviations[language], ending);
  // The search goes on behind the inserted text, which contains the ending itself and would be
  // found again without end. Language 1 turns a.prefab into a_en.prefab.
  for (size_t at = 0; (at = path.find(ending, at)) != path.npos; at += own.size()) path.replace(at, ending.size(), own);
  return path;
}

}  // namespace Mordane::Timeline
