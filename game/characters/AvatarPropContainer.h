#pragma once
#include "AvatarItemAttacher.h"

class ServerPlayer;

// A prop that an ape can wear, with all its pieces. Each piece is attached to its own bone.
class AvatarPropContainer : public BRGameObject {
public:
    EAvatarPropType PropType = EAvatarPropType::HEAD;
    EAvatarPropId PropId() const { return m_PropId; }

    void AttachToPlayer(ServerPlayer& p, EAvatarPropId propId);
    void SetVisible(bool visible);
    void Detach(bool destroy);

private:
    std::vector<Ref<AvatarItemAttacher>> m_Attachers; // while it is worn
    EAvatarPropId m_PropId = EAvatarPropId::NONE;

    CLASS(AvatarPropContainer, BRGameObject, PropType)
};
