#pragma once
#include "mordane/audio/SoundManager.h"
#include "mordane/characters/AssetComponent.h"
#include "mordane/characters/Character.h"
#include "mordane/presentation/Timeline.h"
#include "mordane/presentation/cameras/CameraManager.h"

// What the files of points have in common.
namespace Mordane::Timeline {

// A point that acts on one subject: a thing of the play, whose index is the first parameter, or a service. Without its
// subject it does nothing. A character that the play never had is logged.
template <class Subject>
class PointOn : public TimelinePoint {
 public:
  using TimelinePoint::TimelinePoint;
  void Execute() final {
    if (Subject* subject = Find())
      Act(*subject);
    else if (IsOnCharacter)
      timeline.CheckCharacter(*this, subjectIndex);
  }

 protected:
  virtual void Act(Subject& subject) = 0;

  Subject* Find() const {
    if constexpr (std::is_same_v<Subject, Character>) {
      return timeline.GetCharacter(subjectIndex);
    } else if constexpr (std::is_same_v<Subject, AssetComponent>) {
      const Character* character = timeline.GetCharacter(subjectIndex);
      return character ? character->asset.Get() : nullptr;
    } else if constexpr (std::is_same_v<Subject, SceneObject>) {
      return timeline.GetSceneObject(subjectIndex);
    } else if constexpr (std::is_same_v<Subject, Resource>) {
      return timeline.GetEffect(subjectIndex);
    } else if constexpr (std::is_same_v<Subject, SoundManager>) {
      return SoundManager::FindStarted();
    } else {
      return Subject::GetInstance();
    }
  }

 private:
  static constexpr bool IsOnCharacter = std::is_same_v<Subject, Character> || std::is_same_v<Subject, AssetComponent>;
  const int subjectIndex = IsOnCharacter                          ? Int(0, "character")
                           : std::is_same_v<Subject, SceneObject> ? Int(0, "scene object")
                           : std::is_same_v<Subject, Resource>    ? Int(0, EffectName)
                                                                  : 0;
};
using CharacterPoint = PointOn<Character>;
using ModelPoint = PointOn<AssetComponent>;
using SceneObjectPoint = PointOn<SceneObject>;
using EffectPoint = PointOn<Resource>;
using CameraPoint = PointOn<CameraManager>;

// Only marks a frame.
struct MarkPoint : TimelinePoint {
  using TimelinePoint::TimelinePoint;
  void Execute() override {}
};

// Ends what another point began. The int parameter at StartIDPlace is the id of that point.
template <class Point, int StartIDPlace>
class EndPoint : public Point {
 public:
  EndPoint(Timeline& owner, const TimelinePointConfig& itsConfig) : Point(owner, itsConfig) {
    if (std::ssize(itsConfig.IntParams) > StartIDPlace) this->EndPointOf(startPointID);
  }

 protected:
  const int startPointID = this->Int(StartIDPlace, TimelinePoint::StartPointName);
};

// Null without cameras.
inline Camera* FindCamera(bool isUICamera) {
  return isUICamera ? CameraManager::FindUICamera() : CameraManager::FindMainCamera();
}

// Calls `show` in each frame with an amount that rises to 1 in `seconds`. `elapsed` must outlive the call, so it is a
// member of the point.
template <class Show>
void Dissolve(Timeline& timeline, float& elapsed, float seconds, Show show) {
  elapsed = 0;
  timeline.AddPointUpdateHandler([&elapsed, seconds, show](float advance) {
    elapsed += advance;
    const bool isOver = elapsed >= seconds;
    show(isOver ? 1 : elapsed / seconds);
    return isOver;
  });
}

}  // namespace Mordane::Timeline
