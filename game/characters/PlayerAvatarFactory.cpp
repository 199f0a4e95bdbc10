#include "PlayerAvatarFactory.h"
#include "engine/data/Resources.h"
#include "game/foundation/D.h"
#include "game/framework/contacts/GenericCollisions.h"
#include "game/net/MyNetworkManager.h"

REGISTER(AvatarPrefabList)
REGISTER(PlayerAvatarFactory)

void PlayerAvatarFactory::OnCreate()
{
    BRGameObject::OnCreate();
    if (s_Instance) {
        Log::Write(LogKind::Warning, "Customization Manager already exists... Deleting...", this);
        return Destroy(object);
    }
    s_Instance = this;
}

Ref<PlayerAvatarView> PlayerAvatarFactory::InstantiatePlayerAvatar(const std::string& playerGuid, Transform& parent,
                                                                   Ref<AnimatorController> controller)
{
    const int avatarId = MyNetworkManager::Instance()->GetPlayerData(playerGuid, true)->AvatarId();
    const auto avatar = Instantiate(m_AvatarPrefabList->GetAvatarPrefab(avatarId)->object, parent)->Get<PlayerAvatarView>();
    avatar->transform().SetLocalPosition(Vector3(0));
    if (controller)
        avatar->SetAnimationController(controller);
    if (const auto collisions = avatar->object->Get<GenericCollisions>()) // players have their own movement code
        Destroy(collisions);
    if (const auto physics = avatar->object->Get<GenericPhysicsController>())
        Destroy(physics);
    return avatar;
}

Ref<AvatarPropContainer> PlayerAvatarFactory::InstantiateProp(EAvatarPropId pId)
{
    const std::string name(EnumValue(pId).Name());
    const auto link = std::find_if(m_AvatarPropPrefabList.begin(), m_AvatarPropPrefabList.end(),
                                   [&](const AvatarPropPrefabLink& link) { return link.Id == pId; });
    if (link == m_AvatarPropPrefabList.end() || !link->Prefab) {
        D::CoreError("No prop prefab for: " + (name.empty() ? std::to_string(static_cast<int>(pId)) : name));
        return {};
    }
    const auto prop = Instantiate(link->Prefab->object)->Get<AvatarPropContainer>();
    if (const AvatarProp* entry = m_AvatarCustomizeProps->GetProp(pId))
        prop->PropType = entry->Part;
    else
        D::CoreError("No prop set for" + name);
    return prop;
}
