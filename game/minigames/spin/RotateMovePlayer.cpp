#include "RotateMovePlayer.h"
#include "engine/animation/Tween.h"
#include "engine/render/Camera.h"
#include "game/camera/CameraControllers.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/characters/PlayerRenderers.h"
#include "game/framework/level/GameStateBase.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/hazards/TeleportParams.h"
#include "game/session/TarvoxenSettings.h"
#include "RotateMovePlayerIndicator.h"

REGISTER(RotateMoveRules)
REGISTER(RotateMovePlayer)

using Sounds = AudioList::Sounds;
using enum RotateMovePlayer::ERotatePlayerState;

Ref<RotateMoveRules> RotateMovePlayer::Rules() const { return sceneContext->GameRules().As<RotateMoveRules>(); }

bool RotateMovePlayer::IsBurstMovement() const
{
    return ControlsType() == Controls::MOVE_SPIN_BURST || ControlsType() == Controls::SPIN_BURST;
}

void RotateMovePlayer::OnCreate()
{
    ServerPlayer::OnCreate();
    using P = RotateMovePlayer;
    CreateState(IDLE, {}, {this, &P::IdleOnEnter});
    CreateState(MOVE_AUTO, {this, &P::MoveAutoOnUpdate}, {this, &P::MoveAutoOnEnter}, {this, &P::MoveAutoOnExit});
    CreateState(ROTATE, {this, &P::RotateOnUpdate}, {this, &P::RotateOnEnter}, {this, &P::RotateOnExit});
    CreateState(MOVE, {this, &P::MoveOnUpdate}, {this, &P::MoveOnEnter}, {this, &P::MoveOnExit});
    CreateState(CHARGING, {this, &P::ChargingOnUpdate}, {this, &P::ChargingOnEnter}, {this, &P::ChargingOnExit});
    CreateState(FREEMOVE, {this, &P::FreemoveOnUpdate}, {this, &P::FreemoveOnEnter});
    CreateState(IN_VORTEX, {}, {this, &P::VortexOnEnter}, {this, &P::VortexOnExit});
}

void RotateMovePlayer::OnPlayerInitialized()
{
    ServerPlayer::OnPlayerInitialized();
    const RotateMoveRules& rules = *Rules();

    const bool showsStrength = rules.ControlsType == Controls::SPIN_CHARGE_SHOOT;
    ApplyPlayerColors<PlayerColoredRenderer>(playerData, *object, true);
    if (m_ArrowIndicator) {
        const Vector3 at = m_ArrowIndicator->LocalPosition();
        m_ArrowIndicator->SetLocalPosition({at.x, rules.RotateArrowYOffset, at.z});
        m_ArrowIndicator->object->SetActive(!showsStrength);
    }
    if (m_ChargeShootIndicator)
        m_ChargeShootIndicator->object->SetActive(false);
    ShowArrowIndicator(true, false);
    LeaveDust(false);

    m_Movement = object->Get<ForwardMovement>();
    m_Movement->MaxSpeed = rules.PlayerMaxSpeed;
    m_Movement->Acceleration = rules.PlayerAcceleration;
    cachedRigidbody()->drag = rules.RigidbodyDrag;
    cachedRigidbody()->mass = rules.RigidbodyMass;
    cachedRigidbody()->SetVelocity({});

    // Only the player's own body moves and collides. The ape is only displayed on it.
    Puppet->SetRagdollRigMode(RagdollRigMode::Kinematic);
    Puppet->SetRagdollLayer(Layer("NoPlayerCollision"));
    Puppet->EnablePlayerCapsule(false);
}

void RotateMovePlayer::ChangeToDefaultState()
{
    if (sceneContext->GameState()->GameTimerStarted())
        ShowActionButton(true);
    if (ControlsType() == Controls::MOVE_SPIN)
        ChangeState(MOVE);
    else if (ControlsType() != Controls::MOVE_SPIN_BURST)
        ChangeState(ROTATE);
    else if (!IsInState(ROTATE)) // in ROTATE, it is charging its burst
        ChangeState(MOVE_AUTO);
}

void RotateMovePlayer::OnResultEnter(FSMState*)
{
    m_Movement->StopAllMovement();
    ShowArrowIndicator(true, false);
}

void RotateMovePlayer::TeleportTo(Vector3 position, const TeleportParams& params)
{
    transform().SetPosition(position);
    params.Apply(*cachedRigidbody());
    ServerPlayer::TeleportTo(position, params);
    Puppet->StabilizeRagdoll();
}

// Keeps the player upright, whatever bumps into it.
void RotateMovePlayer::OnPhysicsStep()
{
    ServerPlayer::OnPhysicsStep();
    transform().SetLocalEulerAngles({0, transform().LocalEulerAngles().y, 0});
    m_LastVelocity = cachedRigidbody()->Velocity();
}

void RotateMovePlayer::OnFrame()
{
    ServerPlayer::OnFrame();
    ShowFace();
    if (m_OffsetToCamera > 0 && AvatarView)
        UpdateDrawOffset();
}

// True before the game, while the camera shows the player from near.
bool RotateMovePlayer::IsInIntroCloseUp() const
{
    const Ref<MinigameCameraBase> camera = sceneContext->CameraController();
    return camera && camera->NextOrCurrentModule().As<IntroCameraModule>();
}

// Draws the ape nearer to the camera, but not while players should see what it stands in: a bucket before the game, or a whirlpool.
void RotateMovePlayer::UpdateDrawOffset()
{
    constexpr float speed = 8; // metres per second
    m_CurrentOffset =
        IsInIntroCloseUp() ? 0 : MoveTowards(m_CurrentOffset, IsInState(IN_VORTEX) ? 0 : m_OffsetToCamera, speed * Time::delta);
    AvatarView->DrawOffset = ParticleHelper::ToCamera(AvatarView->Hip()) * m_CurrentOffset;
}

// Degrees by which the ape has to turn, until at most `most` degrees remain between its chest and the camera.
static float Beyond(float most, float degrees) { return degrees - std::clamp(degrees, -most, most); }

// Rotation of the ape before the game, while players look for their own ape. It does not face the camera completely, so that its hands stay
// on the object that it holds.
static float TurnInIntro(float away)
{
    constexpr float most = 40; // degrees between its chest and the camera
    return Beyond(most, glm::degrees(away));
}

// Turns the ape towards the camera. Its arrow shows the real direction. While it spins, players see its back only for a moment, and when it
// runs away, they see it from the side.
void RotateMovePlayer::ShowFace()
{
    constexpr float speed = 600; // degrees per second
    const Vector3 toCamera = glm::inverse(transform().Rotation()) * -Camera::Main()->transform().Forward();
    const float away = std::atan2(toCamera.x, toCamera.z);
    if (IsInIntroCloseUp())
        m_CurrentTurn = TurnInIntro(away);
    else
        m_CurrentTurn = MoveTowards(m_CurrentTurn, TurnToCamera(away), speed * Time::delta);
    VisualsRoot()->SetLocalRotation(Euler(0, m_CurrentTurn, 0));
}

float RotateMovePlayer::TurnToCamera(float away) const
{
    if (m_TurnToCamera == 0)
        return 0;
    if (sceneContext->GameState()->IsInState(GameStateBase::INTRO_TO_GAME))
        return TurnInIntro(away);
    constexpr float most = .65f;            // maximum of sin(away) * (1 - cos(away)) / 2, at 120 degrees
    constexpr float mostWhileRunning = 100; // degrees between its chest and the camera
    const float aside = m_TurnToCamera / most * std::sin(away) * (1 - std::cos(away)) / 2;
    if (!IsInState(MOVE))
        return aside;
    float degrees = glm::degrees(away);
    if (std::abs(degrees) > 170 && degrees * m_CurrentTurn < 0) // faces almost straight away: keep the side to which it turns
        degrees -= std::copysign(360.f, degrees);
    return aside + Beyond(mostWhileRunning, degrees - aside);
}

// The button

void RotateMovePlayer::OnPlayerButtonDownEvent(uint8_t)
{
    m_ButtonPressedTime = Time::game;
    if (ControlsType() == Controls::SPIN_CHARGE_SHOOT && IsInState(ROTATE))
        ChangeState(CHARGING);
}

void RotateMovePlayer::OnPlayerButtonUpEvent(float, uint8_t)
{
    if (IsInState(IN_VORTEX)) // otherwise, the player would escape from the whirlpool
        return;
    switch (ControlsType()) {
    case Controls::SPIN_MOVE:
        m_Movement->ConstantAcceleration = false;
        ChangeToDefaultState();
        return BoostTap();
    case Controls::SPIN_CHARGE_SHOOT:
        if (IsInState(CHARGING))
            ShootOff();
        return BoostTap();
    default:
        ChangeState(MOVE);
    }
}

void RotateMovePlayer::BoostTap()
{
    if (Time::game - m_ButtonPressedTime < Rules()->TapTimeWindow)
        cachedRigidbody()->AddForce(transform().Forward() * Rules()->TapForceBoost, ForceMode::Impulse);
}

// Turning

void RotateMovePlayer::Turn(float degrees) { transform().Rotate({0, degrees * m_DirectionOfRotation, 0}); }

void RotateMovePlayer::RotateOnEnter(FSMState*)
{
    TriggerRotateAnimation();
    m_Movement->ConstantAcceleration = false;
    m_RotatesSince = Time::game;
    ShowArrowIndicator(true, true);
}

void RotateMovePlayer::RotateOnUpdate()
{
    Turn(Rules()->RotateSpeed * Time::delta);
    if (ControlsType() != Controls::SPIN_MOVE || !IsButtonPressed())
        return;
    CompensateInputDelay();
    ChangeState(MOVE);
}

// Rotates the ape back by the input delay, because the press was meant for its direction when the thumb went down.
void RotateMovePlayer::CompensateInputDelay()
{
    const float delay = TarvoxenSettings::MechanicsTweakables()->PlayerInputDelay;
    Turn(-Rules()->RotateSpeed * std::min(delay, static_cast<float>(Time::game - m_RotatesSince)));
}

void RotateMovePlayer::RotateOnExit(FSMState*)
{
    ShowArrowIndicator(false, true);
    if (Rules()->ChangingDirectionOfRotation)
        m_DirectionOfRotation *= -1;
}

void RotateMovePlayer::TriggerRotateAnimation() { SetAnimatorTriggerWithReset(m_DirectionOfRotation < 0 ? "RotateLeft" : "RotateRight"); }

// Running

void RotateMovePlayer::MoveOnEnter(FSMState*)
{
    SetAnimatorTriggerWithReset("Move");
    PlayRididIpecificAudio(Sounds::CHS_DUMMY_JUMP);
    ShowStart();
    if (m_WallNormal) // start away from the wall that the player touches
        ReflectOnWall(*m_WallNormal);
    if (IsBurstMovement())
        Burst();
    else
        m_Movement->ConstantAcceleration = true;
}

// Gives each press immediate visual feedback, whatever happens next.
void RotateMovePlayer::ShowStart()
{
    const Vector3 squash(.22f, -.28f, .22f);
    PunchScale(*VisualsRoot(), squash, .3f, 7, .5f);
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_DIR_DASH, transform().Position() + Up * .2f,
                                       -transform().Forward());
    LeaveDust(true);
}

void RotateMovePlayer::LeaveDust(bool leaves) const
{
    if (m_Dust)
        for (const auto& system : m_Dust->AllInChildren<ParticleSystem>())
            leaves ? system->Play() : system->Stop();
}

void RotateMovePlayer::Burst()
{
    constexpr float weakest = 3, strongest = 15; // impulse
    constexpr float gathersFor = 2;              // seconds
    const float gathered = Clamp01(static_cast<float>(Time::game - m_RotatesSince) / gathersFor);
    const float force = ControlsType() == Controls::SPIN_BURST ? strongest : Lerp(weakest, strongest, gathered);
    cachedRigidbody()->AddForce(transform().Forward() * force, ForceMode::Impulse);
}

void RotateMovePlayer::MoveOnUpdate()
{
    constexpr float restsFor = .15f; // seconds
    const bool rests = glm::length(cachedRigidbody()->Velocity()) < Rules()->MinSpeedToStop;
    m_ZeroVelocityTime = rests ? m_ZeroVelocityTime + Time::delta : 0;
    if (IsBurstMovement() && m_ZeroVelocityTime > restsFor) {
        m_ZeroVelocityTime = 0;
        ChangeToDefaultState();
    } else if (ControlsType() == Controls::MOVE_SPIN && IsButtonPressed())
        ChangeState(ROTATE);
}

void RotateMovePlayer::MoveOnExit(FSMState*)
{
    m_Movement->ConstantAcceleration = false;
    LeaveDust(false);
}

void RotateMovePlayer::MoveAutoOnEnter(FSMState*)
{
    SetAnimatorTriggerWithReset("Idle");
    ShowArrowIndicator(true, false);
}

void RotateMovePlayer::MoveAutoOnUpdate()
{
    cachedRigidbody()->AddForce(transform().Forward() * Rules()->PlayerFloatingForce);
    if (ControlsType() == Controls::MOVE_SPIN_BURST && IsButtonPressed())
        ChangeState(ROTATE);
}

// Disables the movement component, so that from now on only the water slows the player down.
void RotateMovePlayer::MoveAutoOnExit(FSMState*)
{
    m_Movement->SetEnabled(false);
    m_Movement->ConstantAcceleration = false;
    m_RotatesSince = Time::game; // so that a mere tap has not charged anything
}

void RotateMovePlayer::IdleOnEnter(FSMState*)
{
    ShowActionButton(false);
    ShowArrowIndicator(true, false);
    m_Movement->StopAllMovement();
    SetAnimatorTriggerWithReset("Idle");
}

void RotateMovePlayer::VortexOnEnter(FSMState*)
{
    m_Movement->StopAllMovement();
    cachedRigidbody()->kinematic = true;
    m_FloatsAt = transform().Position().y;
    AudioHelper::PlayAudio(Sounds::FLOATER_VORTEXSUCK);
}

// Whatever ends this state, the player surfaces at its current position.
void RotateMovePlayer::VortexOnExit(FSMState*)
{
    const Vector3 place = transform().Position();
    transform().SetPosition({place.x, m_FloatsAt, place.z});
    cachedRigidbody()->kinematic = false;
    AudioHelper::PlayAudio(Sounds::FLOATER_VORTEXEXIT);
}

// The ring and the arrow

void RotateMovePlayer::ShowArrowIndicator(bool showRing, bool showArrow)
{
    if (ControlsType() == Controls::SPIN_CHARGE_SHOOT) {
        if (m_ChargeShootIndicator)
            m_ChargeShootIndicator->object->SetActive(showArrow);
    } else if (ControlsType() == Controls::SPIN_MOVE && m_ArrowIndicator) {
        ShowMeshAnimated("Ring", showRing);
        ShowMeshAnimated("Player_Arrow_Mesh", showArrow);
    }
}

void RotateMovePlayer::ShowMeshAnimated(const std::string& name, bool show)
{
    constexpr float hiddenScale = .45f, takes = .25f; // `takes`: seconds
    Transform& mesh = *m_ArrowIndicator->Find(name);
    Tween::KillOf(*mesh.object);
    if (show)
        mesh.object->SetActive(true);
    Tween tween = ScaleTo(mesh, show ? 1 : hiddenScale, takes).SetEase(Ease::InOutQuint);
    if (!show)
        tween.OnComplete([&mesh] { mesh.object->SetActive(false); });
}

void RotateMovePlayer::SetAnimatorTriggerWithReset(const std::string& name)
{
    ResetAllAnimationTriggers();
    SetAnimationTrigger(name);
}

void RotateMovePlayer::ShowFeelings(const std::string& animation)
{
    SetAnimatorTriggerWithReset(animation);
    const Vector3 here = transform().Position();
    Vector3 way = Camera::Main()->transform().Position() - here;
    if (m_TurnToCamera == 0) // seen from the front, the object in its hands would stick out of its body
        way += glm::cross(Up, way) * .9f;
    TurnTowards(transform(), here + way, .25f);
}

void RotateMovePlayer::ResetAllAnimationTriggers()
{
    ServerPlayer::ResetAllAnimationTriggers();
    for (const char* name : {"Idle", "Move"})
        ResetAnimationTrigger(name);
}
