#include "AvatarPropContainer.h"
#include "engine/data/Bones.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/ui/shared/PlayerColored.h"
#include "PlayerAvatarView.h"

REGISTER(AvatarPropContainer)

void AvatarPropContainer::AttachToPlayer(ServerPlayer& p, EAvatarPropId propId)
{
    m_PropId = propId;
    m_Attachers = object->AllInChildren<AvatarItemAttacher>();
    const auto colored = object->AllInChildren<IPlayerColored>(); // before the pieces are moved to the bones
    const Ref<Bones> bones = p.VisualsRoot()->object->InChildren<Bones>();
    // A television on the head hides the head by shrinking its visible bone. Attached to that bone, the television would shrink, too.
    const bool hidesHead = propId == EAvatarPropId::HEAD_OBJECT_TV;
    for (const auto& attacher : m_Attachers) {
        AvatarItemAttacher::AttacherConfig config = attacher->AttachConfig;
        const Ref<Transform> bone = bones ? bones->Find(AvatarSkeletonInfo::GetBoneName(config.SkeletonBone)) : nullptr;
        if (bone && !hidesHead)
            config.boneTransform = bone->object; // the visible bone, which is squashed and stretched
        attacher->AttachToAvatar(*p.VisualsRoot()->object, config);
        if (hidesHead && p.AvatarView) {
            Transform& piece = attacher->transform();
            piece.SetLocalPosition(piece.LocalPosition() * p.AvatarView->HeadSize);
            piece.SetLocalScale(piece.LocalScale() * p.AvatarView->HeadSize);
        }
    }
    for (const auto& part : colored)
        part->SetPlayer(p.playerData);
}

void AvatarPropContainer::SetVisible(bool visible)
{
    for (const auto& attacher : m_Attachers)
        if (attacher)
            attacher->SetVisible(visible);
}

void AvatarPropContainer::Detach(bool destroy)
{
    for (const auto& attacher : m_Attachers) {
        if (!attacher)
            continue; // destroyed together with its bone
        attacher->Detach();
        if (destroy)
            Destroy(attacher->object);
    }
    if (destroy)
        Destroy(object);
}
