#pragma once
#include "PlayerAvatarFactory.h"

// Shows an ape of a certain colour that only plays animations. It has no physics, so nothing touches it.
class PlayerAvatar : public Component {
public:
    Ref<PlayerAvatarView> AvatarView() const { return m_AvatarView; }
    void SetAvatar(int avatarID);

private:
    Ref<AvatarPrefabList> m_AvatarPrefabList;
    Ref<AnimatorController> m_AnimationController;
    Ref<SceneObject> m_VisualParent;

    Ref<PlayerAvatarView> m_AvatarView;

    CLASS(PlayerAvatar, Component, m_AvatarPrefabList, m_AnimationController, m_VisualParent)
};

// Keeps templates of apes available while a scene is edited. It destroys itself as soon as the scene runs.
class AvatarFactory : public Component {
public:
    Ref<SceneObject> BasicAvatarPrefab, AvatarPartsPrefab;
    Ref<PlayerAvatarView> PlayerAvatarPrefab;
    Ref<Material> MainMaterial;

    void OnCreate() override;

    CLASS(AvatarFactory, Component, BasicAvatarPrefab, AvatarPartsPrefab, PlayerAvatarPrefab, MainMaterial)
};
