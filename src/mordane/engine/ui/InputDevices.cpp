/*
 * Queues input as functions and applies them in one step at the start of a frame. Each Feed
 * function checks its arguments at once, but touches, keys and pointer trackers change only when
 * BeginFrame runs the queue in the order of feeding. A tracker then turns positions into widget
 * events, so handlers run inside that step. All of it shares one State, which Clear replaces.
 */
#include "mordane/engine/ui/InputDevices.h"

#include <set>

#include "mordane/engine/objects/World.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/ui/Pointers.h"

namespace Mordane::Engine {

namespace {

struct State {
  std::vector<std::function<void()>> fed;
  std::vector<Touch> touches;
  std::map<int, PointerTracker> trackers;  // by pointer id
  Vector2 mousePosition;
  std::set<KeyCode> heldKeys, pressedKeys, releasedKeys;

  // Creates the tracker at its first use. Later calls return the same one, which remembers what is
  // pressed and hovered.
  PointerTracker& Tracker(int pointerId) { return trackers.try_emplace(pointerId, pointerId).first->second; }
};

State& Get() {
  static State& state = *new State;  // never freed, so that nothing in it is destroyed after other statics
  return state;
}

bool IsOver(const Touch& touch) { return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled; }

void BeginFrame() {
  State& state = Get();
  // Touches that ended in the last frame have been listed for that frame and go now. The others
  // count as stationary unless the queue brings news of them, so this must come before the queue
  // runs.
  std::erase_if(state.touches, IsOver);
  for (Touch& touch : state.touches) touch.phase = TouchPhase::Stationary;
  state.pressedKeys.clear();
  state.releasedKeys.clear();
  for (const auto& apply : std::exchange(state.fed, {})) apply();  // what a handler feeds waits for the next frame
}

void Feed(std::function<void()> apply) {
  // The static makes the first feed register BeginFrame, and no later one. Clear does not reset
  // it.
  [[maybe_unused]] static const bool isRegistered = (World::AddStep(World::Stage::Input, BeginFrame), true);
  Get().fed.push_back(std::move(apply));
}

void Apply(const Touch& news) {
  State& state = Get();
  const bool begins = news.phase == TouchPhase::Began;
  auto touch = std::ranges::find(state.touches, news.fingerId, &Touch::fingerId);
  // Drops news of a finger that never began or has already ended, for instance a late move after
  // FeedLostTouches.
  if (!begins && (touch == state.touches.end() || IsOver(*touch))) return;
  if (touch == state.touches.end()) touch = state.touches.insert(touch, news);
  touch->position = news.position;
  // Began and Moved in one frame thus read as Began at the new position, while Began and Ended
  // read as Ended.
  if (touch->phase != TouchPhase::Began || IsOver(news)) touch->phase = news.phase;  // new ones stay Began for a frame
  if (touch == state.touches.begin()) state.mousePosition = news.position;

  PointerTracker& tracker = state.Tracker(news.fingerId);
  // An ending touch also moves first, so that the release is judged at its last position.
  begins ? tracker.Press(news.position) : tracker.Move(news.position);
  if (!IsOver(news)) return;
  // A cancelled touch still sends Up and the end of a drag, but no click.
  tracker.Release(news.phase == TouchPhase::Ended);
  tracker.Leave();
  state.trackers.erase(news.fingerId);
}

}  // namespace

const std::vector<Touch>& InputDevices::GetTouches() { return Get().touches; }

const Touch* InputDevices::FindTouch(int fingerId) {
  const auto found = std::ranges::find(Get().touches, fingerId, &Touch::fingerId);
  // Points into the list itself, so it must not be kept beyond the frame.
  return found == Get().touches.end() ? nullptr : &*found;
}

Vector2 InputDevices::GetMousePosition() { return Get().mousePosition; }
bool InputDevices::IsKeyHeld(KeyCode key) { return Get().heldKeys.contains(key); }
bool InputDevices::WasKeyPressed(KeyCode key) { return Get().pressedKeys.contains(key); }
bool InputDevices::WasKeyReleased(KeyCode key) { return Get().releasedKeys.contains(key); }

void InputDevices::FeedTouch(int fingerId, TouchPhase phase, Vector2 position) {
  if (fingerId < 0) throw std::invalid_argument("fingers count from 0");
  Feed([=] { Apply({fingerId, position, phase}); });
}

void InputDevices::FeedMouseMove(Vector2 position) {
  Feed([=] {
    Get().mousePosition = position;
    // The left button's tracker follows the mouse even while no button is down, which is what
    // makes widgets hover.
    Get().Tracker(PointerEventData::LeftMouseButton).Move(position);
  });
}

void InputDevices::FeedMouseButton(int button, bool isDown) {
  if (button < 0 || button > 2) throw std::invalid_argument("the mouse has the buttons 0 to 2");
  Feed([=] {
    PointerTracker& tracker = Get().Tracker(PointerEventData::LeftMouseButton - button);
    if (isDown) return tracker.Press(Get().mousePosition);
    // Trackers of the other buttons get no moves from FeedMouseMove, so they catch up here before
    // the release looks for a click.
    tracker.Move(Get().mousePosition);
    tracker.Release(true);
    if (button > 0) tracker.Leave();  // the left button's tracker is the one that hovers
  });
}

void InputDevices::FeedKey(KeyCode key, bool isDown) {
  Feed([=] {
    State& state = Get();
    // Only a real change counts: a repeated down is no new press, and an up without a down is no
    // release. A key that goes down and up in one frame is both pressed and released, but not
    // held.
    if (isDown && state.heldKeys.insert(key).second) state.pressedKeys.insert(key);
    if (!isDown && state.heldKeys.erase(key) > 0) state.releasedKeys.insert(key);
  });
}

void InputDevices::FeedLostTouches() {
  Feed([] {
    // Erases the trackers without releasing them, so no widget hears Up, Exit or EndDrag.
    for (const Touch& touch : std::exchange(Get().touches, {})) Get().trackers.erase(touch.fingerId);
  });
}

void InputDevices::Clear() { Get() = {}; }

SCRIPT_CLASS(InputDevices, READ_ONLY_AS(touches, GetTouches), READ_ONLY_AS(mousePosition, GetMousePosition),
             OPERATION(IsKeyHeld), OPERATION(WasKeyPressed), OPERATION(WasKeyReleased), OPERATION(FeedTouch),
             OPERATION(FeedMouseMove), OPERATION(FeedMouseButton), OPERATION(FeedKey), OPERATION(FeedLostTouches))

}  // namespace Mordane::Engine
