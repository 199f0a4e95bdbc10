#include "TugOutScore.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "TugOutBalls.h"

REGISTER(TugOutScore)
REGISTER(TugOutVase)

void TugOutScore::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &TugOutScore::OnPowerUp);
    BREvents::AddListener(this, &TugOutScore::OnPowerUpEnd);
}

void TugOutScore::OnContactStart(const Contact& contact) { Hit(*contact.collider); }

void TugOutScore::Hit(const Collider& by)
{
    if (by.object->tag != "Objective")
        return;
    const auto ball = by.object->InParents<TugOutBall>();
    const EPlayerTeam team = m_Mode == ScoringMode::BallBased && ball ? ball->LastTeam() : m_TeamToScore;
    if (team == EPlayerTeam::None)
        return;
    tugOutSceneContext->SpecificGameState()->GoalNotify(team, *this);
    if (const auto vase = object->Get<TugOutVase>())
        vase->Break();
}

void TugOutScore::LetThrough(const SceneObject& ball, bool through) const
{
    for (const Ref<Collider>& own : object->AllInChildren<Collider>())
        for (const Ref<Collider>& other : ball.AllInChildren<Collider>())
            if (!other->trigger)
                Physics::IgnorePair(*own, *other, through);
}

// Vases

void TugOutVase::Break()
{
    if (!std::exchange(m_IsBroken, true))
        StartRoutine(BreakCR());
}

Routine TugOutVase::BreakCR()
{
    const Vector3 place = transform().Position() + Up * .6f;
    ParticleHelper::PlayParticleSystem(m_Pieces, place, ParticleHelper::ToCamera(place));
    AudioHelper::PlayAudio(m_Sound);
    m_Looks->object->SetActive(false);
    co_await NextFrame(); // the ball has bounced by then
    const Ref<Collider> own = object->Get<Collider>();
    own->SetEnabled(false);
    co_await Seconds(m_Away.RandomValue());
    constexpr float room = 1.6f; // metres: a ball would be stuck in it
    while (IsBallWithin(room))
        co_await PhysicsStep();
    own->SetEnabled(true);
    m_Looks->object->SetActive(true);
    m_Size.value = 0;
    m_IsBroken = false;
}

bool TugOutVase::IsBallWithin(float distance) const
{
    const auto isNear = [&](const Ref<TugOutBall>& ball) {
        return glm::distance(ball->transform().Position(), transform().Position()) < distance;
    };
    return std::ranges::any_of(FindAll<TugOutBall>(), isNear);
}

void TugOutVase::OnFrame()
{
    constexpr float fears = 3, cowers = .72f; // metres; of its height
    m_Size.Advance(Time::delta, 1);
    m_Height.Advance(Time::delta, IsBallWithin(fears) ? cowers : 1);
    const float size = std::max(.01f, m_Size.value), high = std::clamp(m_Height.value, .5f, 1.3f), wide = 1 / std::sqrt(high);
    m_Looks->SetLocalScale(Vector3(wide, high, wide) * size);
    constexpr float leansBack = 16; // degrees, so that its number can be read from above
    if (const Ref<Camera> camera = Camera::Main())
        m_Looks->SetRotation(LookRotation(GetZeroYNormalizedVector(-camera->transform().Forward())) * Euler(-leansBack, 0, 0));
}
