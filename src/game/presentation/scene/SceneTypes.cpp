#include "presentation/scene/SceneTypes.h"

#include "engine/objects/SceneLoading.h"
#include "engine/physics/Physics.h"
#include "engine/render/Layers.h"
#include "engine/render/Primitives.h"
#include "engine/render/RenderSettings.h"
#include "engine/render/Screen.h"
#include "foundation/GameDevice.h"
#include "presentation/cameras/CameraManager.h"
#include "presentation/scene/BrushSettings.h"
#include "presentation/scene/LocalNavMeshBuilder.h"
#include "presentation/scene/SceneEnvironment.h"
#include "presentation/scene/SceneLod.h"
#include "presentation/scene/SceneManager.h"
#include "presentation/scene/SceneReflection.h"
#include "presentation/scene/SceneRoaming.h"
#include "presentation/scene/SceneTerrain.h"
#include "presentation/scene/TerrainDetailLayer.h"
#include "resources/EffectComponents.h"
#include "resources/ParticleSystemUtility.h"

namespace Mordane {

TypeList FirstSceneTypes() {
  return Types<QualitySettings, RenderSettings, Physics, Screen, Layers, VirtualCamera, CameraBrain, GameDevice,
               SceneManager, SceneReflection, LocalNavMeshBuilder>();
}

TypeList SecondSceneTypes() {
  return Types<Light, LightType, Matrix4, PrimitiveType, Primitives, StaticBatch, CameraClearFlags, CameraRenderType,
               Collider, MeshCollider, CharacterController, RenderTexture, SceneLoading, ShadowRegion, CameraRenderData,
               Navigation, ObstacleAvoidanceType, CameraManager, CameraUtility, CameraState, CameraState_Custom,
               CameraState_Follow, CameraState_TimelineOnly, SceneLodManager, SceneTerrain, ParticleSystemUtility>();
}

TypeList UnboundSceneTypes() {
  return Types<Transposer, HardLockToTarget, Composer, HardLookAt, PostProcessVolume, DepthOfField, Terrain,
               TerrainData, NavMeshSourceTag, LocalNavMeshSourceTag, SceneEnvironmentSun, SceneEnvironmentVolumeFog,
               SceneObjectAvoidBlock, SceneRoaming, SceneLightmapData, TerrainDetailLayer, TerrainDetailData, Grass,
               BrushSettings, LaserEffect, TrailEffectReset, ShatterAutoDestroy, AutoRotate, CopyColor>();
}

}  // namespace Mordane
