#include "mordane/characters/RagdollBuilder.h"

#include <numeric>

#include "mordane/engine/Log.h"

namespace Mordane {

namespace {

enum Point {
  Pelvis,
  LeftHips,
  LeftKnee,
  LeftFoot,
  LeftArm,
  LeftElbow,
  RightHips,
  RightKnee,
  RightFoot,
  RightArm,
  RightElbow,
  MiddleSpine,
  Head,
  PointCount
};

// The names of these points in each skeleton.
constexpr const char* Skeletons[][PointCount] = {
    {"Bip001 Pelvis", "Bip001 L Thigh", "Bip001 L Calf", "Bip001 L Foot", "Bip001 L UpperArm", "Bip001 L Forearm",
     "Bip001 R Thigh", "Bip001 R Calf", "Bip001 R Foot", "Bip001 R UpperArm", "Bip001 R Forearm", "Bip001 Spine",
     "Bip001 Head"},
    {"quilbit_hub", "quilbit_hub_leg_L_upper1", "quilbit_hub_leg_L_lower1", "quilbit_hub_leg_L_foot",
     "quilbit_hub_spine1_arm_L_clavicle", "quilbit_hub_spine1_arm_L_lower1", "quilbit_hub_leg_R_upper1",
     "quilbit_hub_leg_R_lower1", "quilbit_hub_leg_R_foot", "quilbit_hub_spine1_arm_R_clavicle",
     "quilbit_hub_spine1_arm_R_lower1", "quilbit_hub_spine1_T1", "quilbit_hub_spine1_head"},
    {"Bone001", "Bone005", "Bone023", "Bone024", "Bone007", "Bone008", "Bone006", "Bone025", "Bone026", "Bone010",
     "Bone011", "Bone003", "Bone017"},
};

struct Bone {
  Point point, parent;
  float lowTwist, highTwist, swing;  // degrees
  float radius;                      // share of its length
  float density;
};
constexpr Bone Bones[] = {
    {Pelvis, Pelvis, 0, 0, 0, 0, 2.5f},
    {LeftHips, Pelvis, -20, 70, 30, 0.3f, 1.5f},
    {RightHips, Pelvis, -20, 70, 30, 0.3f, 1.5f},
    {LeftKnee, LeftHips, -80, 0, 0, 0.25f, 1.5f},
    {RightKnee, RightHips, -80, 0, 0, 0.25f, 1.5f},
    {MiddleSpine, Pelvis, -20, 20, 10, 1, 2.5f},
    {LeftArm, MiddleSpine, -70, 10, 50, 0.25f, 1},
    {RightArm, MiddleSpine, -70, 10, 50, 0.25f, 1},
    {LeftElbow, LeftArm, -90, 0, 0, 0.2f, 1},
    {RightElbow, RightArm, -90, 0, 0, 0.2f, 1},
    {Head, MiddleSpine, -40, 25, 25, 1, 1},
};

struct Builder {
  SceneObject* objects[PointCount] = {};
  Vector3 places[PointCount];
  Vector3 right, up, forward;  // of the body, whichever way its bones are turned

  void Find(SceneObject& object, const char* const (&names)[PointCount]) {
    for (int point = 0; point < PointCount; ++point)
      if (!objects[point] && object.GetName() == names[point]) {
        objects[point] = &object;
        places[point] = object.GetPosition();
      }
    for (const Ref<SceneObject>& child : object.GetChildren()) Find(*child, names);
  }

  // The vector from a joint of a limb to the next one. The forearm uses that of the upper arm.
  Vector3 Limb(Point point) const {
    return point == LeftElbow || point == RightElbow ? places[point] - places[point - 1]
                                                     : places[point + 1] - places[point];
  }

  void AddLimb(const Bone& bone) const {
    SceneObject& object = *objects[bone.point];
    const Vector3 end = object.ToLocal(places[bone.point] + Limb(bone.point));
    const float along[] = {std::abs(end.x), std::abs(end.y), std::abs(end.z)};
    auto& collider = object.AddComponent<CapsuleCollider>();
    collider.center = end / 2;
    collider.direction = static_cast<int>(std::max_element(along, along + 3) - along);
    collider.height = Length(end);
    collider.radius = collider.height * bone.radius;
  }

  // A box around the points, at least half as thick as it is wide.
  void AddBreast(Point point, std::initializer_list<Point> around) const {
    SceneObject& object = *objects[point];
    Vector3 low, high;
    for (const Point one : around) {
      const Vector3 place = object.ToLocal(places[one]);
      low = {std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z)};
      high = {std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z)};
    }
    const Vector3 size = high - low;
    const float thickness = std::max({size.x, size.y, size.z}) / 2;
    auto& collider = object.AddComponent<BoxCollider>();
    collider.center = (low + high) / 2;
    collider.size = {std::max(size.x, thickness), std::max(size.y, thickness), std::max(size.z, thickness)};
  }

  void AddHead() const {
    SceneObject& object = *objects[Head];
    const float radius = Distance(places[LeftArm], places[RightArm]) / 4;
    auto& collider = object.AddComponent<SphereCollider>();
    collider.center = object.ToLocal(places[Head] + up * radius);
    collider.radius = Length(collider.center);
  }

  void AddJoint(const Bone& bone) const {
    SceneObject& object = *objects[bone.point];
    // Legs, back and head turn about the left-right axis of the body. Arms turn forwards, whichever way they point.
    const bool isArm =
        bone.parent == MiddleSpine ? bone.point != Head : bone.parent == LeftArm || bone.parent == RightArm;
    Vector3 axis = isArm ? Normalized(Cross(forward, Limb(bone.point))) : -right;
    if (axis == Vector3{}) axis = up;  // it points forwards
    const Quaternion back = Inverse(object.GetRotation());
    auto& joint = object.AddComponent<CharacterJoint>();
    joint.connectedBody = objects[bone.parent]->GetComponent<RigidBody>();
    joint.axis = back * axis;
    joint.swingAxis = back * forward;
    joint.lowTwistLimit = bone.lowTwist;
    joint.highTwistLimit = bone.highTwist;
    joint.swingLimit = bone.swing;
  }
};

}  // namespace

RigidBody* RagdollBuilder::CreateRagdoll(SceneObject& root, int type) {
  if (type < 0 || type >= std::ssize(Skeletons)) {
    LogError(fmt::format("'{}': there is no ragdoll {}", root.GetName(), type + 1));
    return nullptr;
  }
  Builder builder;
  builder.Find(root, Skeletons[type]);
  for (int point = 0; point < PointCount; ++point)
    if (!builder.objects[point]) {
      LogError(fmt::format("'{}' lacks the bone '{}' of ragdoll {}", root.GetName(), Skeletons[type][point], type + 1));
      return nullptr;
    }
  const Vector3* const places = builder.places;
  builder.right = Normalized(places[RightHips] - places[LeftHips]);
  builder.forward = Normalized(Cross(builder.right, places[Head] - places[Pelvis]));
  builder.up = Cross(builder.forward, builder.right);

  for (const Bone& bone : Bones)
    if (bone.point != Pelvis && bone.point != MiddleSpine && bone.point != Head) builder.AddLimb(bone);
  builder.AddBreast(Pelvis, {LeftHips, RightHips, MiddleSpine});
  builder.AddBreast(MiddleSpine, {LeftArm, RightArm});
  builder.AddHead();
  const float density = std::accumulate(std::begin(Bones), std::end(Bones), 0.0f,
                                        [](float sum, const Bone& bone) { return sum + bone.density; });
  for (const Bone& bone : Bones)
    builder.objects[bone.point]->AddComponent<RigidBody>().mass = bone.density * Mass / density;
  for (const Bone& bone : Bones)
    if (bone.point != Pelvis) builder.AddJoint(bone);
  return builder.objects[Pelvis]->GetComponent<RigidBody>();
}

}  // namespace Mordane
