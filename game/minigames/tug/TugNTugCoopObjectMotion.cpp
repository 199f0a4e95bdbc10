#include "game/characters/BasePuppetBehaviour.h"
#include "TugNTugCoopObject.h"
#include "TugNTugParts.h"
#include "TugNTugPlayer.h"

using R = TugNTugRules;

void TugNTugCoopObject::OnPhysicsStep()
{
    if (!tugNTugSceneContext)
        return;
    m_Now += Time::step;
    const EState state = State();
    if (Rules().Style == R::GameStyle::SideWays || (Rules().Style == R::GameStyle::FullControl && state == EState::DISPUTED))
        MoveAlong();
    else if (state == EState::LEFT)
        TurnRound(*m_PlayerRight, 1);
    else if (state == EState::RIGHT)
        TurnRound(*m_PlayerLeft, -1);
    ApplyNextPress();
}

void TugNTugCoopObject::MoveAlong()
{
    if (m_Grounded && !m_Grounded->IsGrounded())
        return;
    const TugNTugRules& rules = Rules();
    const auto speed = Accelerate(
        m_Along, {rules.PlayerButtonDelay, rules.PlayerSpeed, rules.PlayerBurstSpeed, rules.PlayerBurstTime, rules.PlayerKeepBurstSpeed});
    if (!speed)
        return;
    m_MovementRigidBody->ResetCenterOfMass();
    m_MovementRigidBody->AddForce(*speed * Time::step, ForceMode::VelocityChange);
    if (glm::length(*speed) > 1)
        PlaySlide();
    Fade(m_Along, rules.PlayerSpeed);
}

void TugNTugCoopObject::TurnRound(const TugNTugPlayer& partner, float direction)
{
    const TugNTugRules& rules = Rules();
    // The first burst is half as long, because players do not know its effect yet.
    const bool isFirstTap = rules.Controls == R::ControlScheme::TAP && m_MovementsCount <= 1;
    const auto speed = Accelerate(m_Round, {rules.PlayerRotationButtonDelay, rules.PlayerRotationSpeed, rules.PlayerRotationBurstSpeed,
                                            rules.PlayerRotationBurstTime * (isFirstTap ? .5f : 1), rules.PlayerKeepBurstRotationSpeed});
    if (!speed)
        return;
    RigidBody& body = *m_MovementRigidBody;
    Vector3 pivot = body.transform().ToLocalPoint(partner.Puppet->Pelvis()->Position()) * body.transform().WorldScale();
    pivot.y = body.CenterOfMass().y;
    body.SetCenterOfMass(pivot);
    body.AddTorque(*speed * direction * Time::step, ForceMode::VelocityChange, Space::Local);
    PlaySlide();
    Fade(m_Round, rules.PlayerRotationSpeed);
}

std::optional<Vector3> TugNTugCoopObject::Accelerate(Motion& motion, const Drive& drive)
{
    if (m_Now < motion.start + drive.delay)
        return {};
    if (glm::length(motion.speed) < drive.most)
        motion.speed += motion.acceleration * Time::step;
    motion.Limit(drive.most);
    if (m_Now <= motion.start + drive.delay + drive.burstTime) {
        const Vector3 burst = Normalize(motion.speed) * drive.burst;
        if (drive.keepsBurst)
            motion.speed = burst;
        return burst;
    }
    if (!m_IsMoving || Rules().Controls != R::ControlScheme::TAP)
        return motion.speed;
    EndTap();
    return {};
}

void TugNTugCoopObject::EndTap()
{
    m_IsMoving = m_MoveLeft = m_MoveRight = false;
    if (Rules().MovementType == R::MovementControl::TotalControl)
        m_Along.speed = m_Along.acceleration = Vector3(0);
    m_MovementRigidBody->SetAngularVelocity(Vector3(0));
    m_MovementRigidBody->ResetCenterOfMass();
    ShowState();
}

void TugNTugCoopObject::Fade(Motion& motion, float most) const
{
    using enum R::MovementControl;
    const TugNTugRules& rules = Rules();
    const bool fades = rules.MovementType == OnlyTurnControl || rules.MovementType == FullSlide ||
                       (rules.MovementType == HalfSlide && motion.acceleration == Vector3(0));
    if (fades)
        motion.speed *= 1 - rules.PlayerSpeedDecay.Evaluate((most - glm::length(motion.speed)) / most) * Time::step;
}

void TugNTugCoopObject::PlaySlide()
{
    constexpr float chance = .05f, rest = 1; // probability in each physics step; seconds between two sounds
    if (m_SlideSound.IsPlaying() || Random::cosmetic.Value() > chance || m_Now < m_LastSlide + rest)
        return;
    m_SlideSound = AudioHelper::PlayAudio(m_TugSlideAudio);
    m_LastSlide = m_Now;
}

void TugNTugCoopObject::SpecialDrag(float drag)
{
    m_MovementRigidBody->drag = drag;
    D::GameWarningFormat("DEBUG : {0} SpecialDragg called", object->name);
}
void TugNTugCoopObject::ResetDrag() { m_MovementRigidBody->drag = m_OriginalDrag; }

void TugNTugCoopObject::AddForce(Vector3 force, ForceMode mode, bool halt)
{
    if (halt)
        m_MovementRigidBody->SetVelocity(Vector3(0));
    m_MovementRigidBody->ResetCenterOfMass();
    m_MovementRigidBody->AddForce(force, mode);
}

Routine TugNTugCoopObject::StupidDeliveryJump(Ref<Transform> jumps)
{
    if (!jumps)
        co_return;
    constexpr float height = .4f, half = .1f; // `height`: metres; `half`: seconds for each way, up and down
    const Vector3 from = jumps->LocalPosition();
    for (float time = 0; time < 2 * half && jumps; time += Time::delta) {
        jumps->SetLocalPosition(from + Up * (height * (1 - std::abs(1 - time / half))));
        co_await NextFrame();
    }
    if (jumps)
        jumps->SetLocalPosition(from);
}
