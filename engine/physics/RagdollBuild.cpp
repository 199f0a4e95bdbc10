#include "engine/data/AssetFolder.h"
#include "engine/data/Bones.h"
#include "Joints.h"
#include "RagdollRig.h"

namespace engine {
static SceneObject& MakeBody(SceneObject& joint, const Skeleton::Muscle& from, Muscle& muscle)
{
    muscle.body = joint.Add<RigidBody>();
    muscle.body->mass = from.mass;
    if (from.shape == Skeleton::Muscle::Shape::Sphere) {
        auto collider = joint.Add<SphereCollider>();
        collider->center = from.center;
        collider->radius = from.radius;
        muscle.colliders = {collider};
    } else {
        auto collider = joint.Add<CapsuleCollider>();
        collider->center = from.center;
        collider->radius = from.radius;
        collider->height = from.length;
        collider->direction = static_cast<Axis>(from.axis);
        muscle.colliders = {collider};
    }
    return joint;
}

void RagdollRig::Build(Bones& bones)
{
    const Skeleton& skeleton = *bones.skeleton;
    targetRoot = bones.transform();
    m_Bones = bones.bones;
    m_Joints.clear();
    for (const Skeleton::Bone& bone : skeleton.bones) {
        SceneObject* parent = bone.parent < 0 ? object : m_Joints[bone.parent]->object;
        Transform& joint = SceneObject::MakeDormant(bone.joint, parent).transform();
        joint.object->layer = object->layer;
        joint.SetLocalPosition(bone.offset);
        m_Joints.push_back(joint);
    }

    muscles.clear();
    for (const Skeleton::Muscle& from : skeleton.muscles) {
        Muscle& muscle = muscles.emplace_back();
        muscle.group = ParseEnum<RagdollMuscleGroup>(from.group).value_or(RagdollMuscleGroup::Prop);
        muscle.joint = m_Joints[from.bone]->object;
        muscle.target = m_Bones[from.bone]->object;
        MakeBody(*muscle.joint, from, muscle);
    }
    // Join each muscle's body to the next one above it in the hierarchy. The pelvis has none: its joint only stores its settings.
    for (size_t i = 0; i < muscles.size(); ++i) {
        auto joint = muscles[i].joint->Add<Joint>();
        const SceneObject* above = muscles[i].joint->Parent();
        joint->connectedBody = above ? above->InParents<RigidBody>(true) : nullptr;
        if (i == 0)
            joint->connectedBody = nullptr;
        const auto& limits = skeleton.muscles[i].limits;
        joint->motionX = joint->motionY = joint->motionZ = i == 0 ? JointMotion::Free : JointMotion::Limited;
        joint->limitsX = {limits[0].x, limits[0].y};
        joint->limitsY = {limits[1].x, limits[1].y};
        joint->limitsZ = {limits[2].x, limits[2].y};
    }
}

// `ragdoll: ape` builds the physical skeleton next to the animated one, which must come earlier in the same file.
static const ObjectKeyword ragdollWord("ragdoll", [](SceneObject& object, const Yaml& name) {
    const SceneObject& around = object.Parent() ? *object.Parent() : object;
    for (const Ref<Bones>& bones : around.AllInChildren<Bones>(true))
        if (bones->skeleton && bones->skeleton->name == name.Text())
            return object.GetOrAdd<RagdollRig>()->Build(*bones);
    name.Error("nothing beside '" + object.name + "' has the skeleton '" + std::string(name.Text()) +
               "'; add it to an object that comes earlier");
});
}
