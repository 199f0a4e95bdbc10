#pragma once
#include "PlayerAvatarFactory.h"

// Shows an ape of a certain colour that only plays its clips: no body, nothing touches it.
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

// Keeps templates of apes at hand for whoever edits a scene. It leaves the scene as soon as that lives.
class AvatarFactory : public Component {
public:
    Ref<SceneObject> BasicAvatarPrefab, AvatarPartsPrefab;
    Ref<PlayerAvatarView> PlayerAvatarPrefab;
    Ref<Material> MainMaterial;

    void OnCreate() override;

    CLASS(AvatarFactory, Component, BasicAvatarPrefab, AvatarPartsPrefab, PlayerAvatarPrefab, MainMaterial)
};
