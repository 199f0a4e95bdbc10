#pragma once
#include "AvatarCustomizeProps.h"
#include "engine/physics/Colliders.h"
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "game/foundation/Extensions.h"

// An object that can be attached to a bone: a piece of a prop, a trophy, an item of a game. While it is attached, its body is kinematic.
class AvatarItemAttacher : public BRGameObject {
public:
    // How its collider changes while it is attached. `Detach` reverses this.
    enum class AttacherColliderType { NonTriggerToDisable, TriggerToDisable, NonTriggerToTrigger, TriggerToNonTrigger, Unchanged };

    struct AttacherConfig {
        AvatarSkeletonInfo::SkeletonBones SkeletonBone = AvatarSkeletonInfo::SkeletonBones::ROOT;
        std::string BoneName;                   // replaces SkeletonBone if set
        bool IgnoreBoneTransformValues = false; // uses the two offsets below, and world scale 1, instead of the template's transform
        float ScaleModifier = 1;
        Vector3 PositionOffset, EulerAnglesOffset; // metres; degrees
        bool removeAnimator = false;
        Ref<SceneObject> boneTransform; // replaces SkeletonBone and BoneName if set
        AttacherColliderType ColliderType = AttacherColliderType::NonTriggerToDisable;

        RECORD(SkeletonBone, BoneName, IgnoreBoneTransformValues, ScaleModifier, PositionOffset, EulerAnglesOffset, removeAnimator,
               boneTransform, ColliderType)
    };
    AttacherConfig AttachConfig;

    void AttachToAvatar(SceneObject& avatar);                                // uses AttachConfig
    void AttachToAvatar(SceneObject& avatar, const AttacherConfig& instead); // replaces AttachConfig
    void AttachToParent();
    void Detach();
    void SetVisible(bool visible);

    void OnCreate() override;

private:
    Ref<SceneObject> FindBone(const SceneObject& avatar) const;

    std::vector<Ref<Renderer>> m_Renderers;
    std::optional<TransformValues> m_Own; // its local transform before it was first attached, used on every bone

    CLASS(AvatarItemAttacher, BRGameObject, AttachConfig)
};
