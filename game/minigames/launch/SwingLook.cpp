#include "SwingLook.h"
#include "game/characters/PlayerRenderers.h"
#include "game/session/TarvoxenSettings.h"
#include "SwingPlayer.h"
#include "SwingRope.h"
#include "SwingRules.h"

REGISTER(SwingAimingArm)
REGISTER(SwingWake)

void SwingAimingArm::OnFirstFrame()
{
    m_Player = object->Get<SwingPlayer>();
    m_Arm = RubberArm(*m_Player->Puppet, true);
}

std::optional<Vector3> SwingAimingArm::Target() const
{
    using enum SwingPlayer::EState;
    const bool onlyHangs = !m_Player->CurrentState() || m_Player->IsInState(RESPAWN) || m_Player->IsInState(AI_TUTORIAL);
    const Ref<SwingSling> held = onlyHangs ? m_Player->GetNearestSling(m_Player->Rules()->MaxArmLenght) : m_Player->CurrentSling();
    if (held)
        return held->transform().Position();
    constexpr float believable = 1.8f; // metres
    const float reach = std::min(m_Player->Reach(), believable), own = glm::distance(m_Arm.Shoulder(), m_Arm.Hand());
    if (!m_Player->IsInState(SwingPlayer::EPlayerState::IN_AIR) || reach <= own)
        return {};
    const Ref<SwingSling> next = m_Player->GetNearestSling(m_Player->Rules()->MaxCheckNearestSlingLength);
    if (!next)
        return {};
    return MoveTowards(m_Arm.Shoulder(), next->transform().Position(), reach);
}

void SwingAimingArm::OnAfterFrame()
{
    const MechanicsTweakables& tuning = *TarvoxenSettings::MechanicsTweakables();
    const std::optional<Vector3> target = Target();
    m_Arm.SetScale(target ? tuning.SwingAlmostGrabArmScale : 1);
    m_Arm.SetHandScale(target ? tuning.SwingAlmostGrabHandScale / tuning.SwingAlmostGrabArmScale : 1);
    if (!target)
        return;
    const Vector3 way = Normalize(*target - m_Arm.Shoulder());
    m_Arm.Reach(*target + way * tuning.SwingHandOffset + glm::cross(Forward, way) * tuning.SwingHandRightOffset);
    m_Arm.TurnHand(Euler(tuning.SwingHandRotation));
}

void SwingWake::OnFirstFrame()
{
    m_Player = object->InParents<SwingPlayer>();
    for (const auto& part : object->AllInChildren<PlayerColoredRenderer>(true))
        part->SetPlayer(m_Player->playerData);
}

void SwingWake::OnAfterFrame()
{
    ShowWhirl();
    ShowFlight();
}

void SwingWake::ShowWhirl()
{
    const Ref<SwingSling> sling = m_Player->CurrentSling();
    const Ref<SwingRope> rope = sling ? sling->RopeOf(*m_Player) : nullptr;
    const bool whirls = rope && rope->IsConnected();
    m_Whirl->SetActive(whirls);
    if (!whirls)
        return;
    constexpr float behind = .5f, size = .72f, trails = 12; // metres, parts of the way to the ape, degrees
    const Vector3 middle = sling->transform().Position();
    Vector3 way = m_Player->MovableRoot()->Position() - middle;
    way.z = 0;
    m_Whirl->transform().SetPosition(middle + Forward * behind);
    m_Whirl->transform().SetRotation(LookRotation(rope->RotationRate() > 0 ? Forward : -Forward, -way) * Euler(0, 0, trails));
    m_Whirl->transform().SetLocalScale(Vector3(glm::length(way) * size));
}

void SwingWake::ShowFlight()
{
    constexpr float fast = 4, behind = .6f, late = .5f; // metres a second, metres, metres
    const Vector3 velocity = m_Player->MovableRoot()->Velocity();
    const bool flies = m_Player->IsInState(SwingPlayer::EPlayerState::IN_AIR) && glm::length(velocity) > fast;
    m_Flight->SetActive(flies);
    if (!flies)
        return;
    m_Flight->transform().SetPosition(m_Player->MovableRoot()->Position() - Normalize(velocity) * late + Forward * behind);
    m_Flight->transform().SetRotation(LookRotation(Forward, velocity));
}
