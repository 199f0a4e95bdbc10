#include "AvatarPropContainer.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/ui/shared/PlayerColored.h"
#include "PlayerAvatarView.h"

REGISTER(AvatarPropContainer)

void AvatarPropContainer::AttachToPlayer(ServerPlayer& p, EAvatarPropId propId)
{
    m_PropId = propId;
    m_Attachers = object->AllInChildren<AvatarItemAttacher>();
    const auto colored = object->AllInChildren<IPlayerColored>(); // before the pieces leave
    for (const auto& attacher : m_Attachers) {
        attacher->AttachToAvatar(*p.VisualsRoot()->object);
        if (attacher->AttachConfig.SkeletonBone == AvatarSkeletonInfo::SkeletonBones::HEAD && p.AvatarView) {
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
            continue; // gone with its bone
        attacher->Detach();
        if (destroy)
            Destroy(attacher->object);
    }
    if (destroy)
        Destroy(object);
}
