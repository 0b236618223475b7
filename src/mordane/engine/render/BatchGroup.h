#pragma once
#include "mordane/engine/render/Renderer.h"
#include "mordane/engine/tasks/Jobs.h"

namespace Mordane::Engine {

// Lists of values for a shader, with an element for each instance.
using PropertyBlock = std::map<std::string, std::vector<Vector4>>;

// One mesh at many places, drawn in one go.
struct InstanceBatch : Counted {
  Ref<Mesh> mesh;
  Ref<Material> material;
  int layer = 0;
  bool castsShadows = false, receivesShadows = true;
  Bounds bounds;
  std::vector<Matrix4> matrices;  // one for each instance
  PropertyBlock properties;
  Ref<SceneObject> owner;  // the batch is drawn while the owner lives
};

// Which instances a camera draws: for each batch `visibleCount` of the indices, from `offset` on.
struct BatchCulling {
  struct Visibility {
    int offset, instanceCount, visibleCount;
  };
  std::vector<Visibility> batches;
  std::vector<int> visibleIndices;
};

// Batches that each camera draws, as long as the group lives.
class BatchGroup {
 public:
  // Called for each camera: starts the job that fills in what is visible, and returns it. Drawing waits for the job.
  using Cull = std::function<ParallelJob&(BatchCulling&)>;
  explicit BatchGroup(Cull itsCull);
  BatchGroup(const BatchGroup&) = delete;
  ~BatchGroup();

  void AddBatch(Ref<const InstanceBatch> batch);  // numbers the batches in the order of these calls

 private:
  void Draw(class RenderContext& context);

  const Cull cull;
  const int handlerId;
  std::vector<Ref<const InstanceBatch>> batches;
  BatchCulling culling;
};

}  // namespace Mordane::Engine
