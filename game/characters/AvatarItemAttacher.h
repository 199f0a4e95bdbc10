#pragma once
#include "AvatarCustomizeProps.h"
#include "engine/physics/Colliders.h"
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "game/foundation/Extensions.h"

// Something that rides on a bone: a piece of what an ape wears, a trophy, an item of a game. While it does, it is no body of its own.
class AvatarItemAttacher : public BRGameObject {
public:
    // What becomes of its collider meanwhile. Letting go turns it back.
    enum class AttacherColliderType { NonTriggerToDisable, TriggerToDisable, NonTriggerToTrigger, TriggerToNonTrigger, Unchanged };

    struct AttacherConfig {
        AvatarSkeletonInfo::SkeletonBones SkeletonBone = AvatarSkeletonInfo::SkeletonBones::ROOT;
        std::string BoneName;                   // in place of that one
        bool IgnoreBoneTransformValues = false; // takes the next but one values in place of the template's own, at full size
        float ScaleModifier = 1;
        Vector3 PositionOffset, EulerAnglesOffset; // degrees
        bool removeAnimator = false;
        Ref<SceneObject> boneTransform; // in place of both
        AttacherColliderType ColliderType = AttacherColliderType::NonTriggerToDisable;

        RECORD(SkeletonBone, BoneName, IgnoreBoneTransformValues, ScaleModifier, PositionOffset, EulerAnglesOffset, removeAnimator,
               boneTransform, ColliderType)
    };
    AttacherConfig AttachConfig;

    void AttachToAvatar(SceneObject& avatar);                                // by its configuration
    void AttachToAvatar(SceneObject& avatar, const AttacherConfig& instead); // which it keeps
    void AttachToParent();
    void Detach();
    void SetVisible(bool visible);

    void OnCreate() override;

private:
    Ref<SceneObject> FindBone(const SceneObject& avatar) const;

    std::vector<Ref<Renderer>> m_Renderers;
    std::optional<TransformValues> m_Own; // how it sits on a bone: as whoever put it there first had placed it

    CLASS(AvatarItemAttacher, BRGameObject, AttachConfig)
};
