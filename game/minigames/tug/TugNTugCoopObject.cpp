#include "TugNTugCoopObject.h"
#include "engine/physics/Colliders.h"
#include "game/characters/AvatarInfo.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "TugNTugParts.h"
#include "TugNTugPlayer.h"

REGISTER(TugNTugHandle)
REGISTER(TugNTugCoopObject)

using R = TugNTugRules;

template<class Event>
static void Raise(EPlayerTeam team)
{
    BREvents::Raise(Event{{.Team = team}});
}

// A handle

void TugNTugHandle::AttachPlayer(Ref<TugNTugPlayer> player)
{
    if (m_Player)
        return;
    m_Player = player;
    Holder->RegisterPlayer(*player, *this);
    player->transform().SetParent(transform());
    player->object->outlivesParent = true; // the level may destroy the shared object, but not its players
}

void TugNTugHandle::ReleasePlayer()
{
    if (!m_Player)
        return;
    Holder->ReleasePlayer(*this);
    const Ref<TugNTugPlayer> player = std::exchange(m_Player, nullptr);
    player->transform().SetParent(Holder->tugNTugSceneContext->transform());
    player->object->outlivesParent = false;
}

void TugNTugHandle::OnDestroy()
{
    if (object->IsDestroyed()) // only this object is destroyed, not the whole level
        ReleasePlayer();
    BRGameObject::OnDestroy();
}

void TugNTugHandle::Move(TugNTugPlayer& player, bool pulls)
{
    if (pulls)
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_TUG_SLIDE);
    Holder->Move(player, pulls);
}

bool TugNTugHandle::IsRight() const { return Holder->HandleRight() == this; }
bool TugNTugHandle::IsDisputed() const { return Holder->State() == TugNTugCoopObject::EState::DISPUTED; }
Vector3 TugNTugHandle::MovementSpeed() const { return Holder->MovementSpeed(); }

// Setup and players

void TugNTugCoopObject::Initialize()
{
    Inject(tugNTugSceneContext, *object);
    tugNTugSceneContext->AddCoopObject(this);
    m_HandleLeft->Holder = m_HandleRight->Holder = this;
    if (!m_MovementAnimator)
        m_MovementAnimator = object->InParents<Animator>();
    if (!m_Grounded)
        m_Grounded = object->InParents<TugNTugGrounded>();
    if (!m_MovementRigidBody)
        m_MovementRigidBody = transform().Parent()->object->Get<RigidBody>();
    using enum RigidBody::FrozenAxis;
    constexpr int staysLevel = AboutX, staysOnRail = AlongZ | AboutX | AboutY | AboutZ;
    m_MovementRigidBody->kinematic = true;
    m_MovementRigidBody->constraints |= Rules().Style == R::GameStyle::SideWays ? staysOnRail : staysLevel;
    m_OriginalDrag = m_MovementRigidBody->drag;
}

void TugNTugCoopObject::RegisterPlayer(TugNTugPlayer& player, TugNTugHandle& handle)
{
    const bool isRight = handle.IsRight();
    (isRight ? m_PlayerRight : m_PlayerLeft) = player;
    (isRight ? m_CapsuleRight : m_CapsuleLeft) = MakeCapsule(player, handle);
    if (Team == EPlayerTeam::None)
        Team = player.Team;
    if (const Ref<TugNTugArrow> arrow = isRight ? m_RightArrow : m_LeftArrow)
        arrow->SetColor(player.avatarInfo->UIColor(), Rules().DeltaAlpha);
    if (!m_PlayerLeft || !m_PlayerRight)
        return;
    m_MovementRigidBody->kinematic = false;
    if (const auto spawner = object->Get<ObjectSpawnerController>())
        spawner->ChangeSpawnerID(0, Team == EPlayerTeam::One ? "Spawner1" : "Spawner2");
    BREvents::Raise(TugNTugCoopBothPlayersInitialized{{.Team = Team}});
}

// Balls behind the shield bounce off these capsules, which are part of the shield. Players do not collide themselves, because they would
// push the shield away.
Ref<SceneObject> TugNTugCoopObject::MakeCapsule(const TugNTugPlayer& player, TugNTugHandle& handle) const
{
    constexpr float stouter = 1.1f;
    const Ref<RigidBody> body = player.Puppet->PuppetSetup()->PlayerCapsule;
    const auto own = body->object->Get<CapsuleCollider>();
    const auto made = New<SceneObject>(handle.IsRight() ? "PlayerRightCapsule" : "PlayerLeftCapsule");
    made->layer = object->layer;
    made->transform().SetParent(handle.transform());
    made->transform().SetPosition(player.transform().Position());
    SetWorldScale(made->transform(), body->transform().WorldScale());
    const auto capsule = made->Add<CapsuleCollider>();
    capsule->center = own->center;
    capsule->direction = own->direction;
    capsule->radius = own->radius * stouter;
    capsule->height = own->height * stouter;
    if (const auto surface = object->InChildren<Collider>())
        capsule->material = surface->material;
    return made;
}

void TugNTugCoopObject::ReleasePlayer(TugNTugHandle& handle)
{
    const bool isRight = handle.IsRight();
    (isRight ? m_PlayerRight : m_PlayerLeft) = nullptr;
    if (const Ref<SceneObject> capsule = std::exchange(isRight ? m_CapsuleRight : m_CapsuleLeft, nullptr))
        Destroy(capsule);
}

std::vector<Ref<TugNTugPlayer>> TugNTugCoopObject::Players() const
{
    std::vector<Ref<TugNTugPlayer>> players{m_PlayerLeft, m_PlayerRight};
    std::erase(players, nullptr);
    return players;
}

Ref<TugNTugPlayer> TugNTugCoopObject::GetTheOtherPlayer(const TugNTugPlayer& player) const
{
    return m_PlayerLeft == &player ? m_PlayerRight : m_PlayerLeft;
}

int32_t TugNTugCoopObject::Points() const { return m_PlayerLeft ? m_PlayerLeft->playerData->PointsCount() : 0; }

void TugNTugCoopObject::Respawn()
{
    StopRoutines();
    m_Presses.clear();
    m_IsMoving = m_MoveLeft = m_MoveRight = false;
    m_Along.speed = m_Round.speed = Vector3(0);
    m_MovementsCount = 0;
    m_MovementRigidBody->kinematic = true;
    m_HandleRight->ReleasePlayer();
    m_HandleLeft->ReleasePlayer();
}

// Presses

TugNTugCoopObject::EState TugNTugCoopObject::State() const
{
    return m_MoveLeft && m_MoveRight ? EState::DISPUTED : m_MoveLeft ? EState::LEFT : m_MoveRight ? EState::RIGHT : EState::STILL;
}

void TugNTugCoopObject::Move(TugNTugPlayer& player, bool pulls) { m_Presses.push_back({player, pulls}); }

void TugNTugCoopObject::ApplyNextPress()
{
    if (m_Presses.empty())
        return;
    const Press press = m_Presses.front();
    m_Presses.pop_front();
    if (!m_PlayerLeft || !m_PlayerRight || Ignores(*press.player))
        return;

    m_IsMoving = true;
    (press.player == m_PlayerRight ? m_MoveRight : m_MoveLeft) = press.pulls;
    const EState state = State();
    if (state != m_PreviousState) {
        ++m_MovementsCount;
        Start(state);
    }
    SetDirection(Direction(state));
    m_PlayerLeft->MoveInDirection();
    m_PlayerRight->MoveInDirection();
    ShowState();
}

// A tap counts until its burst is over. Until then, the same player's next taps are ignored. The partner's taps are ignored only with
// `GameStyle::Wobble`, or when both players have tapped.
bool TugNTugCoopObject::Ignores(const TugNTugPlayer& player) const
{
    if (!m_IsMoving || Rules().Controls != R::ControlScheme::TAP)
        return false;
    const EState state = State();
    return Rules().Style == R::GameStyle::Wobble || state == EState::DISPUTED || (state == EState::LEFT && m_PlayerLeft == &player) ||
           (state == EState::RIGHT && m_PlayerRight == &player);
}

void TugNTugCoopObject::Start(EState state)
{
    const bool isOneSided = state == EState::LEFT || state == EState::RIGHT;
    if (isOneSided)
        m_Round.start = m_Now;
    if (isOneSided ? Rules().Style == R::GameStyle::SideWays : state == EState::DISPUTED && Rules().Style == R::GameStyle::FullControl)
        m_Along.start = m_Now;
}

Vector3 TugNTugCoopObject::Direction(EState state) const
{
    const Transform& parent = *transform().Parent();
    switch (state) {
    case EState::LEFT:
        return parent.Right();
    case EState::RIGHT:
        return -parent.Right();
    case EState::DISPUTED:
        return Rules().Style == R::GameStyle::FullControl ? -parent.Forward() : Vector3(0);
    case EState::STILL:
        break;
    }
    return Vector3(0);
}

void TugNTugCoopObject::SetDirection(Vector3 direction)
{
    using enum R::MovementControl;
    const TugNTugRules& rules = Rules();
    const bool isNew = glm::distance(Normalize(m_Along.acceleration), direction) > .001f;
    const bool forgets = rules.MovementType == TotalControl ||
                         ((rules.MovementType == OnlyTurnControl || rules.MovementType == HalfSlide) && direction != Vector3(0));
    if (isNew && forgets)
        m_Along.speed = m_Round.speed = Vector3(0);
    m_Along.acceleration = direction * rules.PlayerAcceleration;
    m_Round.acceleration = Up * rules.PlayerRotationAccel;
    if (glm::length(m_Along.speed) < rules.PlayerSpeed) { // accelerate at once, because the burst needs a direction
        m_Along.speed += m_Along.acceleration;
        m_Round.speed += m_Round.acceleration;
    }
    m_Along.Limit(rules.PlayerSpeed);
    m_Round.Limit(rules.PlayerRotationSpeed);
}

// Animations, events and sounds

void TugNTugCoopObject::ShowState()
{
    using enum TugNTugPlayer::AnimationState;
    struct Shown {
        const char* trigger;
        TugNTugPlayer::AnimationState left, right;
        void (*begins)(EPlayerTeam), (*ends)(EPlayerTeam);
    };
    static const std::map<EState, Shown> all{
        {EState::STILL, {"Still", IdleLeft, IdleRight, Raise<TugNTugCoopStillStart>, Raise<TugNTugCoopStillEnd>}},
        {EState::LEFT, {"Left", WalkLeft, WalkLeft, Raise<TugNTugCoopLeftStart>, Raise<TugNTugCoopLeftEnd>}},
        {EState::RIGHT, {"Right", WalkRight, WalkRight, Raise<TugNTugCoopRightStart>, Raise<TugNTugCoopRightEnd>}},
        {EState::DISPUTED, {"Disputed", PushLeft, PushRight, Raise<TugNTugCoopDisputedStart>, Raise<TugNTugCoopDisputedEnd>}},
    };
    const EState state = State();
    if (std::exchange(m_PreviousState, state) == state)
        return;

    const Shown& now = all.at(state);
    now.begins(Team);
    for (EState other : {EState::STILL, EState::LEFT, EState::RIGHT, EState::DISPUTED})
        if (other != state) {
            all.at(other).ends(Team);
            if (m_MovementAnimator)
                m_MovementAnimator->ResetTrigger(all.at(other).trigger);
        }
    if (m_MovementAnimator)
        m_MovementAnimator->SetTrigger(now.trigger);
    if (m_PlayerLeft)
        m_PlayerLeft->SetAnimationState(now.left);
    if (m_PlayerRight)
        m_PlayerRight->SetAnimationState(now.right);
    if (m_LeftArrow)
        m_LeftArrow->SetState(m_MoveLeft);
    if (m_RightArrow)
        m_RightArrow->SetState(m_MoveRight);
    if (state == EState::DISPUTED)
        PlayDisputed();
}

void TugNTugCoopObject::PlayDisputed() const
{
    if (m_DisputedParticle != ParticleList::ParticleSystems::NONE && m_DisputedParticlePos)
        ParticleHelper::PlayParticleSystem(m_DisputedParticle, m_DisputedParticlePos->Position(), Up, -1, false, m_DisputedParticlePos);
    if (m_DisputedSFX != AudioList::Sounds::NONE)
        AudioHelper::PlayAudio(m_DisputedSFX);
}

void TugNTugCoopObject::PlayGubboHitBallAudio() const
{
    if (m_PlayHitBallSounds)
        PlayGubboHitBallAudioReal();
}

void TugNTugCoopObject::PlayGubboHitBallAudioReal() const
{
    for (const Ref<TugNTugPlayer>& player : Players())
        player->PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_HITBALL);
}
