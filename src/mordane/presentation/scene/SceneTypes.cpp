/*
 * Names the types for scenes, cameras, rendering and navigation in three lists that callers can
 * fetch. The functions keep no state and only build their list. No type stands in two lists, and a
 * new one must be declared by an included header before it can be named here.
 */
#include "mordane/presentation/scene/SceneTypes.h"

#include "mordane/engine/objects/SceneLoading.h"
#include "mordane/engine/physics/Physics.h"
#include "mordane/engine/render/Layers.h"
#include "mordane/engine/render/Primitives.h"
#include "mordane/engine/render/RenderSettings.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/foundation/GameDevice.h"
#include "mordane/presentation/cameras/CameraManager.h"
#include "mordane/presentation/scene/BrushSettings.h"
#include "mordane/presentation/scene/LocalNavMeshBuilder.h"
#include "mordane/presentation/scene/SceneEnvironment.h"
#include "mordane/presentation/scene/SceneLod.h"
#include "mordane/presentation/scene/SceneManager.h"
#include "mordane/presentation/scene/SceneReflection.h"
#include "mordane/presentation/scene/SceneRoaming.h"
#include "mordane/presentation/scene/SceneTerrain.h"
#include "mordane/presentation/scene/TerrainDetailLayer.h"
#include "mordane/resources/EffectComponents.h"
#include "mordane/resources/ParticleSystemUtility.h"

namespace Mordane {

// SceneManager and SceneReflection, listed here, each have a SCRIPT_CLASS table in their own
// source file.
TypeList FirstSceneTypes() {
  return Types<QualitySettings, RenderSettings, Physics, Screen, Layers, VirtualCamera, CameraBrain, GameDevice,
               SceneManager, SceneReflection, LocalNavMeshBuilder>();
}

// SceneLodManager and SceneTerrain have such a table too. A camera state is listed along with its
// variants.
TypeList SecondSceneTypes() {
  return Types<Light, LightType, Matrix4, PrimitiveType, Primitives, StaticBatch, CameraClearFlags, CameraRenderType,
               Collider, MeshCollider, CharacterController, RenderTexture, SceneLoading, ShadowRegion, CameraRenderData,
               Navigation, ObstacleAvoidanceType, CameraManager, CameraUtility, CameraState, CameraState_Custom,
               CameraState_Follow, CameraState_TimelineOnly, SceneLodManager, SceneTerrain, ParticleSystemUtility>();
}

// SceneRoaming and SceneLightmapData have no such table beside their code; their headers describe
// their fields with DESCRIBE instead.
TypeList UnboundSceneTypes() {
  return Types<Transposer, HardLockToTarget, Composer, HardLookAt, PostProcessVolume, DepthOfField, Terrain,
               TerrainData, NavMeshSourceTag, LocalNavMeshSourceTag, SceneEnvironmentSun, SceneEnvironmentVolumeFog,
               SceneObjectAvoidBlock, SceneRoaming, SceneLightmapData, TerrainDetailLayer, TerrainDetailData, Grass,
               BrushSettings, LaserEffect, TrailEffectReset, ShatterAutoDestroy, AutoRotate, CopyColor>();
}

}  // namespace Mordane
