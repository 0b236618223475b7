/*
 * Sets up a walkable preview of a scene. Start makes the player, its path agent and a camera that
 * follows it; Update turns held keys into a destination a short way ahead, renewed in each frame,
 * and leaves the walking to the agent.
 */
#include "mordane/presentation/scene/SceneRoaming.h"

#include "mordane/engine/objects/Animator.h"
#include "mordane/engine/render/VirtualCamera.h"
#include "mordane/engine/ui/InputDevices.h"

namespace Mordane {

constexpr float Sin45 = -0.8509035f, Cos45 = 0.5253220f;  // of -45 radians, by which the keys are turned
constexpr float AnyDistance = 1000;

void SceneRoaming::Start() {
  if (!Player) Player = &SceneObject::Create("Player");
  playerAnimator = Player->GetComponent<Animator>();
  playerAgent = &Player->AddComponent<PathAgent>();
  playerAgent->speed = 18;
  playerAgent->angularSpeed = 1080;
  playerAgent->acceleration = 1000;
  // Moves the player to walkable ground near this object. If none is found, it stays where it is.
  if (const auto start = Navigation::Sample(GetSceneObject().GetPosition(), AnyDistance)) playerAgent->Warp(*start);

  SceneObject& cameraObj = SceneObject::Create("SceneRoamingCamera");
  cameraObj.AddComponent<Camera>().isMain = true;
  cameraObj.AddComponent<CameraBrain>();
  auto& view = SceneObject::Create("SceneRoamingVirtualCamera").AddComponent<VirtualCamera>();
  view.follow = view.lookAt = Player;
  view.lens = {20, 0, 0.3f, 350, 0};
  const Ref<Transposer> body = New<Transposer>();
  // About 60 units from the player: the root of 900 + 1849 + 900.
  body->followOffset = {30, 43, -30};
  view.body = body;
  view.aim = New<HardLookAt>();
}

void SceneRoaming::Update() {
  if (!playerAgent) return;
  // If both keys are held, the first one wins: D over A, and S over W.
  const auto axis = [](KeyCode first, KeyCode opposite) {
    return InputDevices::IsKeyHeld(first) ? 1.0f : InputDevices::IsKeyHeld(opposite) ? -1.0f : 0.0f;
  };
  const float x = axis(KeyCode::D, KeyCode::A), z = -axis(KeyCode::S, KeyCode::W);
  const bool wasMoving = std::exchange(isMoving, x != 0 || z != 0);
  // Played only on a change, or the animation would start anew in each frame.
  if (isMoving != wasMoving && playerAnimator) playerAnimator->Play(NameHash(isMoving ? "run" : "idle"));

  const Vector3 position = playerAgent->GetSceneObject().GetPosition();
  if (isMoving) {
    const Vector3 target = position + Vector3{x * Cos45 + z * Sin45, z, z * Cos45 - x * Sin45} * 2;
    playerAgent->SetDestination(Navigation::Sample(target, AnyDistance).value_or(target));
  } else if (wasMoving) {
    // Without this the player would still walk to the last destination after the keys are
    // released.
    playerAgent->SetDestination(position);
  }
}

}  // namespace Mordane
