#include "PlayerAvatar.h"
#include "engine/animation/Controller.h"
#include "engine/data/Resources.h"
#include "engine/physics/RagdollRig.h"

REGISTER(PlayerAvatar, SetAvatar)
REGISTER(AvatarFactory)

void PlayerAvatar::SetAvatar(int avatarID)
{
    if (m_AvatarView)
        Destroy(m_AvatarView->object);
    m_AvatarView = Instantiate(m_AvatarPrefabList->GetAvatarPrefab(avatarID)->object, m_VisualParent->transform())->Get<PlayerAvatarView>();
    m_AvatarView->transform().SetLocalPosition(Vector3(0));
    m_AvatarView->SetAnimationController(m_AnimationController);
    m_AvatarView->object->InChildren<RagdollRig>()->SetMode(RagdollRigMode::Disabled); // worn items are attached to the rig's joints
    // The template has the rigid body and colliders of a player. An ape that is only displayed must not have them.
    const SceneObject& body = *m_AvatarView->Animator()->object;
    Destroy(body.Get<RigidBody>());
    for (const Ref<Collider>& collider : body.AllInChildren<Collider>())
        Destroy(collider);
}

void AvatarFactory::OnCreate()
{
    Destroy(object);
    if (PlayerAvatarPrefab && !PlayerAvatarPrefab->object->isFromFile) // the prefab is an object of the same scene
        Destroy(PlayerAvatarPrefab->object);
}
