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
