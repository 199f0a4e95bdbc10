#include "PlayerAvatar.h"
#include "engine/animation/Controller.h"
#include "engine/data/Resources.h"

REGISTER(PlayerAvatar, SetAvatar)
REGISTER(AvatarFactory)

void PlayerAvatar::SetAvatar(int avatarID)
{
    m_AvatarView = Instantiate(m_AvatarPrefabList->GetAvatarPrefab(avatarID)->object, m_VisualParent->transform())->Get<PlayerAvatarView>();
    m_AvatarView->transform().SetLocalPosition(Vector3(0));
    m_AvatarView->SetAnimationController(m_AnimationController);
    if (const auto body = m_AvatarView->object->Get<RigidBody>())
        Destroy(body);
    if (const auto collider = m_AvatarView->object->InChildren<Collider>())
        Destroy(collider);
}

void AvatarFactory::OnCreate()
{
    Destroy(object);
    if (PlayerAvatarPrefab && !PlayerAvatarPrefab->object->isFromFile) // one that stands in the same scene
        Destroy(PlayerAvatarPrefab->object);
}
