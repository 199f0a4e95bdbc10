#include "VolleyBalls.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/contacts/ContactForces.h"
#include "game/fx/ParticleHelper.h"

REGISTER(VolleyExtraBallSpawner)
REGISTER(VolleyFireball)
REGISTER(VolleyLandingSpot)
REGISTER(VolleyBouncingPlant)
REGISTER(VolleyWobbleDetacher)

// Extra balls

void VolleyExtraBallSpawner::OnContactStart(const Contact& contact)
{
    const bool counts = contact.object->tag == "VolleyBall" || contact.object->InParents<ServerPlayer>();
    if (counts && !m_BlockSpawnCoroutine.IsActive() && ThrowInBall())
        m_BlockSpawnCoroutine = StartRoutine(BlockSpawning(m_SpawnBlockTime));
}

Routine VolleyExtraBallSpawner::BlockSpawning(float time) { co_await Seconds(time); }

static Vector3 LaunchDirection(float angle)
{
    const float aside = angle < 90 ? 1 - angle / 90 : -angle / 180, down = angle < 90 ? angle / 90 : 1 - angle / 180;
    return Right * aside - Up * down;
}

bool VolleyExtraBallSpawner::ThrowInBall()
{
    const Vector3 place = RandomOf(m_SpawnPoints)->Position();
    const Ref<SceneObject> ball = m_BallPool->RentObject(place);
    if (!ball)
        return false;
    auto& touched = ball->Get<CollisionEventSender>()->CollisionEnterEvent;
    touched.Remove(this, &VolleyExtraBallSpawner::OnVolleyBallCollisionEnterEvent); // a pooled ball may already have this listener
    touched.Add(this, &VolleyExtraBallSpawner::OnVolleyBallCollisionEnterEvent);

    const float angle = Random::game.Range(m_DirectionSpanMin, m_DirectionSpanMax);
    const bool isThrown = std::max(m_VelocitySpan.x, m_VelocitySpan.y) > 0;
    const float speed = isThrown ? Random::game.Range(m_VelocitySpan.x, m_VelocitySpan.y) : 0;
    ball->Get<RigidBody>()->SetVelocity(LaunchDirection(angle) * speed);
    if (const Ref<Collider> wall = volleySceneContext->SpecificGameState()->OverTheNetCollider())
        Physics::IgnorePair(*wall, *ball->Get<Collider>());
    ParticleHelper::PlayParticleSystem(volleySceneContext->VolleyRules()->BallSpawnParticle, place, ParticleHelper::ToCamera(place));
    return true;
}

void VolleyExtraBallSpawner::OnVolleyBallCollisionEnterEvent(const Contact& contact, Ref<SceneObject> ball)
{
    if (contact.collider->object->layer == Layer("GameplayGround"))
        m_BallPool->ReturnObject(ball);
}

// Hitting the ball

// Only such leaps send the ball back over the net. Players who leap without looking mostly leap the wrong way, or are on the way down when
// the ball comes.
static bool IsLeapTowardsNet(const VolleyPlayer& player)
{
    constexpr float rises = 2; // metres per second
    const Vector3 speed = player.MovableRoot()->Velocity();
    return player.IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR) && speed.y > rises && speed.x * player.TowardsNet() > 0;
}

void VolleyFireball::OnContactStart(const Contact& contact)
{
    constexpr float oneHit = .2f; // seconds: an ape touches it with several limbs
    const auto player = contact.object->InParents<VolleyPlayer>();
    if (!player || Time::game - m_HitAt < oneHit)
        return;
    m_HitAt = Time::game;
    m_Burning.Stop();
    m_Fire->SetActive(false);
    if (!IsLeapTowardsNet(*player))
        return cachedRigidbody()->SetVelocity(cachedRigidbody()->Velocity() * m_Bounce);
    FlyBack(*player);
    if (glm::length(contact.relativeVelocity) > m_HardHit && transform().Position().y > m_NetHeight)
        m_Burning = StartRoutine(BurnCR());
}

void VolleyFireball::FlyBack(VolleyPlayer& player)
{
    cachedRigidbody()->SetVelocity({m_ReturnVelocity.x * player.TowardsNet(), m_ReturnVelocity.y, 0});
    m_ReturnVelocity.y -= m_ReturnLoss;
    RigidBody& ape = *player.MovableRoot(); // the ape's leap went into the ball: if it rose on, it would push the ball again
    ape.SetVelocity({ape.Velocity().x, std::min(ape.Velocity().y, 0.f), 0});
}

Routine VolleyFireball::BurnCR()
{
    m_Fire->SetActive(true);
    co_await Seconds(m_BurnsFor);
    m_Fire->SetActive(false);
}

// Where the ball comes down

void VolleyLandingSpot::OnFrame()
{
    const Ref<SceneObject> ball = m_Balls->CurrentBall();
    const bool isInPlay = ball && ball->IsActive();
    m_Path = isInPlay ? PredictFlight(*ball) : std::vector<Vector3>{};
    const float place = isInPlay ? m_Path.back().x : 0;
    transform().SetPosition({place, transform().Position().y, 0});
    m_Saver = isInPlay ? BestPlaced(place < 0 ? EPlayerTeam::One : EPlayerTeam::Two) : nullptr;
    m_Ring->SetActive(m_Saver != nullptr);
    if (m_Saver)
        m_Ring->Get<PlayerColoredRenderer>()->SetPlayer(m_Saver->playerData);
    ShowPath();
}

void VolleyLandingSpot::ShowPath()
{
    constexpr float wide = .25f;  // growth of the ring for each second until the ball arrives
    constexpr size_t between = 4; // steps between two dots
    m_Ring->transform().SetLocalScale(Vector3(1 + wide * Step * static_cast<float>(m_Path.size())));
    for (size_t i = 0; i < m_Dots.size(); ++i) {
        const size_t before = (m_Dots.size() - i) * between;
        m_Dots[i]->SetActive(before + between < m_Path.size());
        if (m_Dots[i]->IsActive())
            m_Dots[i]->transform().SetPosition(m_Path[m_Path.size() - 1 - before]);
    }
}

// The player who is best placed to save the ball. Changes only when the teammate is clearly better placed, because nobody can follow a
// ring that flickers.
Ref<ServerPlayer> VolleyLandingSpot::BestPlaced(EPlayerTeam team) const
{
    constexpr float hardly = .8f, wrongSide = 1.5f; // metres: lead that the teammate needs; detour for a player between ball and net
    const float spot = transform().Position().x;
    Ref<ServerPlayer> best;
    float least = Infinity;
    for (const Ref<ServerPlayer>& player : volleySceneContext->PlayerManager()->Players()) {
        const float place = player->MovableRoot()->Position().x;
        const float away = std::abs(place - spot) + (std::abs(place) < std::abs(spot) ? wrongSide : 0) - (player == m_Saver ? hardly : 0);
        if (player->Team == team && away < least) {
            least = away;
            best = player;
        }
    }
    return best;
}

// Predicts the ball's approximate flight. The sides, the ceiling and the net throw it back. Apes are ignored.
std::vector<Vector3> VolleyLandingSpot::PredictFlight(const SceneObject& ball) const
{
    constexpr float longest = 10, bounce = .8f; // seconds; share of its speed
    const auto limit = ball.Get<MaxVelocityLimit>();
    const float radius = ball.Get<SphereCollider>()->radius, fastest = limit ? limit->MaxVelocity : Infinity;
    const float fall = Physics::gravity.y + (limit ? limit->FakeGravity().y : 0);
    const Ref<RigidBody> body = ball.Get<RigidBody>();
    Vector3 place = body->Position(), speed = body->Velocity();
    std::vector<Vector3> way{place};
    for (float passed = 0; passed < longest && place.y >= radius; passed += Step) {
        speed.y += fall * Step;
        speed *= 1 - body->drag * Step;
        if (const float now = glm::length(speed); now > fastest)
            speed *= fastest / now;
        const Vector3 next = place + speed * Step;
        const bool hitsNet = next.y < m_NetHeight && std::abs(next.x) < radius;
        const bool hitsSide = std::abs(next.x) > m_HalfWidth - radius;
        if ((hitsNet && next.x * speed.x < 0) || (hitsSide && next.x * speed.x > 0))
            speed.x *= -bounce;
        if (next.y > m_Ceiling - radius && speed.y > 0)
            speed.y *= -bounce;
        place += speed * Step;
        way.push_back(place);
    }
    return way;
}

// Objects that throw players

void VolleyBouncingPlant::GiveForce(Vector3 force, ServerPlayer& player, Vector3)
{
    player.MovableRoot()->AddForce(force, ForceMode::Impulse);
}

void VolleyWobbleDetacher::OnCreate()
{
    BRGameObject::OnCreate();
    m_PlayerTrigger->TriggerEnterEvent.Add(this, &VolleyWobbleDetacher::OnPlayerTriggerEnter);
}

void VolleyWobbleDetacher::OnPlayerTriggerEnter(Collider& other, Ref<SceneObject>)
{
    const auto player = other.object->InParents<VolleyPlayer>();
    if (!player || !IsActiveAndEnabled())
        return;
    player->Sting(m_ForceToApply);
    if (m_Animator)
        m_Animator->SetTrigger("Hit");
}
