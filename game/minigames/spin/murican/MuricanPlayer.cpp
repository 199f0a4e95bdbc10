#include "MuricanPlayer.h"
#include "engine/physics/Physics.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/fx/SceneEffects.h"
#include "game/level/items/LastKick.h"
#include "MuricanGameState.h"
#include "MuricanGoal.h"

REGISTER(MuricanPlayer)

void MuricanPlayer::OnCreate()
{
    InLevel::OnCreate();
    CreateState(EMuricaPlayerState::ACTION, {}, [this](FSMState*) { ShowActionButton(true); });
    BREvents::AddListener(this, &MuricanPlayer::OnDistributedTeam);
}

void MuricanPlayer::OnPlayerInitialized()
{
    RotateMovePlayer::OnPlayerInitialized();
    if (const Ref<Transform> tool = Tool())
        tool->object->GetOrAdd<CollisionEventSender>()->CollisionEnterEvent.Add(this, &MuricanPlayer::OnToolTouches);
    m_MuricanBallHoldSteal = object->Get<MuricanPickupHoldSteal>();
    if (!m_MuricanBallHoldSteal)
        return;
    for (auto* event : {&m_MuricanBallHoldSteal->ObjectPickedUpEvent, &m_MuricanBallHoldSteal->ObjectStolenEvent,
                        &m_MuricanBallHoldSteal->ObjectThrownEvent})
        event->Add(this, &MuricanPlayer::OnBallChangedHands);
}

// Puts the bat or stick into the leading hand. The teams spin in opposite directions, so otherwise one of them would only hit backwards.
void MuricanPlayer::OnDistributedTeam(const DistributedTeamEvent&)
{
    ChooseDirectionOfRotation();
    const Ref<Transform> tool = Tool();
    if (!tool)
        return;
    const Vector3 hand = tool->LocalPosition();
    tool->SetLocalPosition({std::abs(hand.x) * m_DirectionOfRotation, hand.y, hand.z});
    tool->SetLocalScale({m_DirectionOfRotation, 1, 1});
    if (m_HockeyStick)
        m_HockeyStick->Hold(object, muricanSceneContext->MuricanRules()->MaxDistanceForSnapBack);
}

std::vector<Ref<Collider>> MuricanPlayer::ToolColliders() const
{
    return Tool() ? Tool()->object->AllInChildren<Collider>(true) : std::vector<Ref<Collider>>();
}

// Coming back onto the field

void MuricanPlayer::OnPlayerSpawned()
{
    InLevel::OnPlayerSpawned();
    SetBallSavingMode(false);
    if (m_HockeyStick)
        m_HockeyStick->BackIntoHand();
}

void MuricanPlayer::OnReflectedOnWall()
{
    if (m_HockeyStick)
        m_HockeyStick->BackIntoHand();
}

Routine MuricanPlayer::OnRespawnEnterCR(FSMState*)
{
    PlayDespawnEffect();
    AvatarView->EnableAllRenderers(false);
    ShowActionButton(true);
    m_BallHoldTime = 0;
    m_Movement->MaxSpeed = Rules()->PlayerMaxSpeed;
    sceneContext->PlayerManager()->ResetPlayer(Guid());
    Puppet->Respawn();
    PlayRespawnEffect();
    ChooseDirectionOfRotation();
    AvatarView->EnableAllRenderers(true);
    if (sceneContext->GameState()->IsInState(GameStateBase::EGenericGameStates::GAMEPLAY))
        ChangeState(ERotatePlayerState::ROTATE);
    else
        ChangeState(EMuricaPlayerState::ACTION);
    co_return;
}

// Kicking

void MuricanPlayer::SetBallSavingMode(bool on) { m_BallSavingMode = on; }

void MuricanPlayer::OnContactStart(const Contact& contact)
{
    RotateMovePlayer::OnContactStart(contact);
    if (contact.object->tag != "VolleyBall")
        return;
    PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_JUMP);
    Kick(*contact.body);
}

void MuricanPlayer::OnToolTouches(const Contact& contact, Ref<SceneObject>)
{
    if (contact.object->tag == "VolleyBall")
        Kick(*contact.body);
}

void MuricanPlayer::Kick(RigidBody& ball)
{
    const MuricanRules& rules = *muricanSceneContext->MuricanRules();
    const Vector3 way = ball.Position() - transform().Position();
    const bool saves = m_BallSavingMode && muricanSceneContext->SpecificGameState()->IsInSavingZone(*ball.object);
    if (!saves && !Kicks()) // no kick: the ball only bounces off
        return;
    const Vector3 force =
        (saves ? SavingKick() : Normalize(Vector3(way.x, 0, way.z)) * rules.ForceWhenHitTheBall) + rules.AdditionalBallHitForce;
    // Metres per second. `runs`: a kicker who runs towards the own goal at least this fast is in the ball's way. `past`: the minimum speed
    // at which the ball then moves away from that goal, because a slower ball would not get past the kicker in time.
    constexpr float runs = 2, past = 4;
    if (!saves || glm::dot(LastVelocity(), AttackDirection()) > -runs || glm::dot(ball.Velocity(), AttackDirection()) > 0)
        return ball.AddForce(force, ForceMode::VelocityChange);
    // The collision itself has sent the ball towards the own goal, so replace its velocity.
    ball.SetVelocity(force + AttackDirection() * std::max(0.f, past - glm::dot(force, AttackDirection())));
    StartRoutine(LetBallPassCR(&ball));
}

// Lets the ball pass through its kicker, because it was between the kicker and the kicker's own goal.
Routine MuricanPlayer::LetBallPassCR(Ref<RigidBody> ball)
{
    constexpr float longest = .6f; // seconds
    // Metres at which the ball has passed the kicker and its bat or stick. Farther out, the ball may be a shot that comes back.
    const float apart = Tool() ? 3.f : 1.4f;
    const auto pass = [&](bool through) {
        const Ref<Collider> touched = ball->object->Get<Collider>();
        Physics::IgnorePair(*object->Get<Collider>(), *touched, through);
        for (const auto& part : ToolColliders())
            Physics::IgnorePair(*part, *touched, through);
    };
    const auto hasPassed = [&] {
        const float beyond = glm::dot(ball->Position() - transform().Position(), AttackDirection());
        const float leaves = glm::dot(ball->Velocity() - cachedRigidbody()->Velocity(), AttackDirection());
        return beyond > apart || (beyond > 0 && leaves < 0); // second case: an opponent has sent the ball back
    };
    pass(true);
    for (const double until = Time::game + longest; ball && Time::game < until && !hasPassed();)
        co_await PhysicsStep();
    if (ball)
        pass(false);
}

// Direction from the own goal to the opponents' goal.
Vector3 MuricanPlayer::AttackDirection() const
{
    const Ref<MuricanGameState> game = muricanSceneContext->SpecificGameState();
    return Normalize(game->GetGoal(Opponent(Team))->transform().Position() - game->GetGoal(Team)->transform().Position());
}

// The faster the player runs, the harder it kicks the ball away from its own goal.
Vector3 MuricanPlayer::SavingKick() const
{
    const MuricanRules& rules = *muricanSceneContext->MuricanRules();
    const float fullSpeed = rules.BallSavingPlayerMaxForceSpeed;
    const float strength = fullSpeed > 0 ? std::pow(glm::length(LastVelocity()) / fullSpeed, 2.f) : 1;
    return AttackDirection() * rules.BallSavingForce * strength;
}

// Carrying

void MuricanPlayer::OnFrame()
{
    InLevel::OnFrame();
    if (m_MuricanBallHoldSteal)
        TireOfCarrying();
}

void MuricanPlayer::TireOfCarrying()
{
    const MuricanRules& rules = *muricanSceneContext->MuricanRules();
    if (rules.SlowDownDuration <= 0)
        return;
    if (!IsHoldingItem())
        m_BallHoldTime = std::max(0.f, m_BallHoldTime - Time::delta * rules.BallHoldSpeedPenaltyRecoveryTime);
    else if (IsButtonPressed())
        m_BallHoldTime = std::min(m_BallHoldTime + Time::delta, rules.SlowDownAfterSeconds + rules.SlowDownDuration);
    const float tired = Clamp01((m_BallHoldTime - rules.SlowDownAfterSeconds) / rules.SlowDownDuration);
    m_Movement->MaxSpeed =
        tired == 0 ? rules.PlayerMaxSpeed : Lerp(rules.SlowDownSpeed, rules.PlayerMaxSpeed, rules.SlowDownCurve.Evaluate(tired));
}

void MuricanPlayer::OnBallChangedHands(Ref<SceneObject> ball)
{
    SetAnimationParameter("HoldingBall", IsHoldingItem());
    if (const auto kick = ball->Get<LastKick>(); kick && IsHoldingItem())
        kick->Touch(*this);
}

Ref<SceneObject> MuricanPlayer::DropBall() { return m_MuricanBallHoldSteal ? m_MuricanBallHoldSteal->DropObject(false) : nullptr; }
