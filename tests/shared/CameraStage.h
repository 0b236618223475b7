#pragma once
#include "mordane/presentation/cameras/CameraManager.h"

// Creates the cameras of a main scene and their manager, without any camera state.
inline Mordane::CameraManager& AddCameras() {
  using namespace Mordane;
  SceneObject &main = SceneObject::Create("Camera"), &ui = SceneObject::Create("UICamera");
  main.AddComponent<Camera>().AddOverlay(ui.AddComponent<Camera>());
  main.AddComponent<CameraBrain>();
  main.AddComponent<CameraRenderData>();
  ui.GetComponent<Camera>()->renderType = CameraRenderType::Overlay;
  SceneObject& start = SceneObject::Create("Cameras");
  start.KeepAcrossScenes();
  return start.AddComponent<CameraManager>();
}

template <class State>
State& AddCameraState(int type, const std::string& name) {
  State& state = *Mordane::New<State>(type, name);
  Mordane::CameraManager::GetInstance()->AddCameraState(state);
  return state;
}
