#pragma once
#include "AvatarCustomizeProps.h"
#include "AvatarPropContainer.h"
#include "PlayerAvatarView.h"

// The template of the ape for each colour. The index is the player's avatar identifier.
class AvatarPrefabList : public Asset {
public:
    Ref<PlayerAvatarView> GetAvatarPrefab(int avatarId) const { return m_avatarPrefabs.at(avatarId); }

private:
    std::vector<Ref<PlayerAvatarView>> m_avatarPrefabs;

    CLASS(AvatarPrefabList, Asset, m_avatarPrefabs)
};

// Creates the apes on the television, and the props that they wear.
class PlayerAvatarFactory : public BRGameObject {
public:
    static Ref<PlayerAvatarFactory> Instance() { return s_Instance; }

    const ::AvatarCustomizeProps& AvatarCustomizeProps() const { return *m_AvatarCustomizeProps; }
    Ref<PlayerAvatarView> InstantiatePlayerAvatar(const std::string& playerGuid, Transform& parent,
                                                  Ref<AnimatorController> controller = {});
    Ref<AvatarPropContainer> InstantiateProp(EAvatarPropId pId); // null, with an error, if there is no such prop

    void OnCreate() override;

private:
    struct AvatarPropPrefabLink {
        EAvatarPropId Id = EAvatarPropId::NONE;
        Ref<AvatarPropContainer> Prefab;
        RECORD(Id, Prefab)
    };

    Ref<AvatarPrefabList> m_AvatarPrefabList;
    std::vector<AvatarPropPrefabLink> m_AvatarPropPrefabList;
    Ref<::AvatarCustomizeProps> m_AvatarCustomizeProps;

    static inline Ref<PlayerAvatarFactory> s_Instance;

    CLASS(PlayerAvatarFactory, BRGameObject, m_AvatarPrefabList, m_AvatarPropPrefabList, m_AvatarCustomizeProps)
};
