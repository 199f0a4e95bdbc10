#include "AvatarItemAttacher.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"

REGISTER(AvatarItemAttacher, AttachToParent, Detach, SetVisible)

void AvatarItemAttacher::OnCreate()
{
    BRGameObject::OnCreate();
    m_Renderers = object->AllInChildren<Renderer>();
}

void AvatarItemAttacher::AttachToAvatar(SceneObject& avatar, const AttacherConfig& instead)
{
    AttachConfig = instead;
    AttachToAvatar(avatar);
}

Ref<SceneObject> AvatarItemAttacher::FindBone(const SceneObject& avatar) const
{
    if (AttachConfig.boneTransform)
        return AttachConfig.boneTransform;
    if (AttachConfig.BoneName.empty())
        return AvatarSkeletonInfo::GetBoneInCharacter(avatar, AttachConfig.SkeletonBone);
    const Ref<Transform> named = FindRecursive(avatar.transform(), AttachConfig.BoneName);
    return named ? named->object : nullptr;
}

void AvatarItemAttacher::AttachToAvatar(SceneObject& avatar)
{
    const AttacherConfig& config = AttachConfig;
    const Ref<SceneObject> bone = FindBone(avatar);
    if (!bone) {
        const std::string name = config.BoneName.empty() ? std::string(EnumValue(config.SkeletonBone).Name()) : config.BoneName;
        Log::Write(LogKind::Warning, "Cannot find bone " + name, this);
        return;
    }

    if (const Ref<RigidBody> body = cachedRigidbody()) {
        body->kinematic = true;
        body->Sleep();
    }
    if (const auto collider = object->Get<Collider>()) {
        using enum AttacherColliderType;
        if (config.ColliderType == (collider->trigger ? TriggerToDisable : NonTriggerToDisable))
            collider->SetEnabled(false);
        else if (config.ColliderType == (collider->trigger ? TriggerToNonTrigger : NonTriggerToTrigger))
            collider->trigger = !collider->trigger;
    }

    if (!m_Own)
        m_Own = LocalTransformValues(transform());
    else
        Tween::KillOf(transform()); // an unfinished growing animation would scale it beyond its own size
    transform().SetParent(bone->transform(), false);
    SetFromLocalTransformValues(transform(), *m_Own); // another ape may have worn it
    if (config.removeAnimator)
        if (const auto animator = object->Get<Animator>())
            Destroy(animator);
    if (config.IgnoreBoneTransformValues) {
        SetWorldScale(transform(), Vector3(1));
        transform().SetLocalPosition(config.PositionOffset);
        transform().SetLocalEulerAngles(config.EulerAnglesOffset);
    }
    transform().SetLocalScale(transform().LocalScale() * config.ScaleModifier);
}

void AvatarItemAttacher::AttachToParent()
{
    if (SceneObject* parent = object->Parent())
        AttachToAvatar(*parent);
}

void AvatarItemAttacher::Detach()
{
    if (!object->Parent())
        return;
    transform().SetParent({});
    if (const Ref<RigidBody> body = cachedRigidbody()) {
        body->kinematic = false;
        body->Wake();
    }
    if (const auto collider = object->Get<Collider>()) {
        using enum AttacherColliderType;
        const AttacherColliderType type = AttachConfig.ColliderType;
        if (type == NonTriggerToDisable || type == TriggerToDisable)
            collider->SetEnabled(true);
        else if (type == (collider->trigger ? NonTriggerToTrigger : TriggerToNonTrigger))
            collider->trigger = !collider->trigger;
    }
}

void AvatarItemAttacher::SetVisible(bool visible)
{
    for (const Ref<Renderer>& renderer : m_Renderers)
        if (renderer)
            renderer->SetEnabled(visible);
}
