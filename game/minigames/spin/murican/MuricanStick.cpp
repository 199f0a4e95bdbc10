#include "MuricanStick.h"
#include "game/level/items/LastKick.h"
#include "MuricanPlayer.h"

REGISTER(MuricanStick)

// Detaches the stick from the player's transform and connects both with a hinge. As a child of the player, the stick would be dragged along
// without any swing.
void MuricanStick::Hold(Ref<SceneObject> player, float longestAway)
{
    m_Hand = &player->transform();
    m_LongestAway = longestAway;
    m_Player = player->Get<MuricanPlayer>();
    m_LocalPos = transform().LocalPosition();
    m_LocalRotation = transform().LocalRotation();
    const bool leftLeads = m_LocalPos.x < 0;
    m_Upper = RubberArm(*m_Player->Puppet, !leftLeads);
    m_Lower = RubberArm(*m_Player->Puppet, leftLeads);
    transform().SetParent(m_Hand->Parent());

    m_Wrist = player->Add<HingeJoint>();
    m_Wrist->axis = Up;
    m_Wrist->anchor = m_LocalPos;
    m_Wrist->spring = {.strength = m_SpringStrength, .damper = m_Damper};
    m_Wrist->limited = true;
    m_Wrist->limits = {.min = -m_MostAside, .max = m_MostAside};
    m_Wrist->Connect(cachedRigidbody());
}

void MuricanStick::BackIntoHand()
{
    if (!m_Hand)
        return;
    transform().SetPosition(m_Hand->ToWorldPoint(m_LocalPos));
    transform().SetRotation(m_Hand->Rotation() * m_LocalRotation);
    cachedRigidbody()->Stop();
    m_Wrist->Connect(cachedRigidbody());
}

void MuricanStick::OnPhysicsStep()
{
    if (m_Hand && glm::distance(transform().Position(), m_Hand->ToWorldPoint(m_LocalPos)) > m_LongestAway)
        BackIntoHand();
}

void MuricanStick::OnContactStart(const Contact& contact)
{
    if (const auto kick = contact.object->Get<LastKick>(); kick && m_Player)
        kick->Touch(*m_Player, contact);
}

void MuricanStick::OnAfterFrame()
{
    if (!m_Player)
        return;
    const Vector3 top{0, .4f, -.1f}, below{0, .27f, .22f};
    m_Upper.Grip(transform().ToWorldPoint(top), transform().ToWorldDirection(top - below));
    m_Lower.Reach(transform().ToWorldPoint(below));
}
