#include "PickupWithArms.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/fx/ParticleHelper.h"

REGISTER(PickupWithArms)

void PickupWithArms::OnFirstFrame()
{
    m_Player = object->Get<ServerPlayer>();
    m_Left = RubberArm(*m_Player->Puppet, true);
    m_Right = RubberArm(*m_Player->Puppet, false);
}

Vector3 PickupWithArms::HandTargetFor(Vector3 place) const
{
    const Vector3 aside = m_Player->AvatarView->DrawOffset;
    return place + ParticleHelper::ToCamera(place) * glm::length(aside) - aside;
}
