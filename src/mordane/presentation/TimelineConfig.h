#pragma once
#include "mordane/engine/math/Curve.h"
#include "mordane/foundation/Modules.h"

namespace Mordane::Timeline {

// The kinds of timeline points. An end kind refers to the point that it ends by its id.
DESCRIBE_ENUM(TimelinePointType, int32_t, CharacterAnimation = 0, CharacterVisible = 1, CharacterHighlight = 2,
              CharacterChangeMaterial = 3, CharacterRevertMaterial = 4, CharacterPartInvisible = 5,
              CharacterPartVisible = 6, CharacterAnimationPause = 7, CharacterAnimationResume = 8,
              CharacterPartAnimation = 9, CharacterRagdoll = 10, CharacterMaterialEffectStart = 11,
              CharacterMaterialEffectEnd = 12, CharacterAnimationWithOffset = 13, CharacterBloodVisible = 14,
              ObjectEffectStart = 100, ObjectEffectEnd = 101, SceneEffectStart = 102, SceneEffectEnd = 103,
              EffectAnimation = 104, EffectCloseLoop = 105, LightningEffect = 106, UIEffectStart = 107,
              UIEffectEnd = 108, CameraEffectStart = 109, CameraEffectEnd = 110, Hud = 200, ComboStart = 201,
              ComboEnd = 202, Empty = 300, SkillState = 301, TimeScale = 302, UI = 303, UIWindowLayer = 304,
              UICloseAllHud = 305, CommonHideCharacter = 320, CommonProhibitOperationStart = 321,
              CommonProhibitOperationEnd = 322, CameraShake = 400, VirtualCamera = 401, VirtualToDefaultCamera = 402,
              CameraZoom = 403, CameraLayer = 404, SceneObjectAnimation = 500, SceneObjectVisible = 501,
              SceneObjectMaterialEffectStart = 502, SceneObjectMaterialEffectEnd = 503, StaticSceneObjectVisible = 550,
              ItemDrop = 600, SoundEffectStart = 700, SoundEffectEnd = 701)

// One thing that a timeline does, at one of its 30 frames a second. What the parameters mean depends on the kind.
struct TimelinePointConfig {
  int ID = 0;
  TimelinePointType Type = TimelinePointType::Empty;
  int Frame = 0;
  List<int> IntParams;
  List<float> FloatParams;
  List<std::string> StringParams;
  List<Vector3> Vector3Params;
  Curve Curve1, Curve2;
};
DESCRIBE(TimelinePointConfig, ID, Type, Frame, IntParams, FloatParams, StringParams, Vector3Params, Curve1, Curve2)

// One presentation timeline, as its file describes it. Points are in order of their frames, ends after their starts.
struct TimelineConfig : Counted {
  int ID = 0;
  bool IsAlwaysRunning = false;       // unforced pauses leave it running
  int LoopFrameIndex = -1;            // it waits here until its loop is stopped; negative for no loop
  int EffectCount = 0;                // number of effects in one play
  List<int> EffectGroupStartIndices;  // by effect group: which block of EffectPaths it uses
  List<std::string> EffectPaths;      // blocks of EffectCount templates
  List<std::string> MultilanguageEffectPaths;
  List<std::string> SoundBankNams;
  List<TimelinePointConfig> PointConfigs;
};
DESCRIBE(TimelineConfig, ID, IsAlwaysRunning, LoopFrameIndex, EffectCount, EffectGroupStartIndices, EffectPaths,
         MultilanguageEffectPaths, SoundBankNams, PointConfigs)

}  // namespace Mordane::Timeline
