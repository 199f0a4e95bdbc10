#include "TugNTugAI.h"
#include "engine/physics/Physics.h"
#include "TugNTugBall.h"
#include "TugNTugCoopObject.h"
#include "TugNTugFlying.h"

REGISTER(TugNTugAI)

void TugNTugAI::OnCreate()
{
    InterestAI::OnCreate();
    BREvents::AddListener(this, &TugNTugAI::OnLeft);
    BREvents::AddListener(this, &TugNTugAI::OnRight);
}

// Its partner

// Not cached, because phones may connect or disconnect at any time.
bool TugNTugAI::IsPairedWithHuman() const
{
    if (!TugPlayer()->IsAttached())
        return false;
    const Ref<TugNTugPlayer> partner = TugPlayer()->Handle()->Holder->GetTheOtherPlayer(*TugPlayer());
    return partner && !partner->AI;
}

void TugNTugAI::ProcessPress(EPlayerTeam team, bool isRight)
{
    if (team == Player->Team && isRight != TugPlayer()->IsRight() && IsPairedWithHuman())
        m_LastTimeOtherPlayerPressed = Time::game;
}

bool TugNTugAI::ExtraWaitCondition() const
{
    return Time::game - m_LastTimeOtherPlayerPressed < Rules()->CannotPressWhenOtherPlayerPressesDelay;
}

// Its button

bool TugNTugAI::ExtraInterestCondition(const Collider& thing) const
{
    const auto ball = thing.object->InParents<TugNTugBall>();
    return !(ball && ball->Destroyed()) &&
           glm::dot(thing.transform().Position() - Player->transform().Position(), Player->transform().Forward()) > 0;
}

void TugNTugAI::OnEnterActionButtonState(FSMState* from)
{
    InterestAI::OnEnterActionButtonState(from);
    if (IsControlledByAI() && m_RandomTimePress.Min > 0)
        m_RandomButtonPressCoroutine = StartRoutine(RandomButtonPress());
}

void TugNTugAI::OnExitActionButtonState(FSMState* to)
{
    InterestAI::OnExitActionButtonState(to);
    m_RandomButtonPressCoroutine.Stop();
}

Routine TugNTugAI::RandomButtonPress()
{
    for (;;) {
        co_await Seconds(RandomPause().RandomValue());
        SendActionButtonDown();
        co_await NextFrame();
        SendActionButtonUp();
    }
}

// Position at which the flying object is expected. Its mark is straight ahead of it, so a mark behind a wall is mirrored at that wall.
Vector3 TugNTugAI::ExpectedPosition() const
{
    const Vector3 mark = Interest()->Position();
    const auto flying = Interest()->object->InParents<TugNTugFlying>();
    RayHit wall;
    if (!flying || !Physics::CastLine(flying->transform().Position(), mark, wall, LayerMask::Of({"Wall"})))
        return mark;
    return mark - wall.normal * (2 * glm::dot(mark - wall.point, wall.normal));
}

// Metres by which the target is on this player's own side. Measured in world space, because local space is scaled with the ape.
float TugNTugAI::DistanceToOwnSide() const
{
    const float right = glm::dot(ExpectedPosition() - Player->transform().Position(), Player->transform().Right());
    return TugPlayer()->IsRight() ? right : -right;
}

bool TugNTugAI::ShouldWait(float)
{
    return !Interest() || !TugPlayer()->IsAttached() || DistanceToOwnSide() < m_MinDistance || ExtraWaitCondition();
}

Routine TugNTugAI::HoldButton()
{
    if (Rules()->Controls == TugNTugRules::ControlScheme::HOLD)
        while (Interest() && DistanceToOwnSide() > -m_MinDistance && !TugPlayer()->IsDisputed())
            co_await PhysicsStep();
}
