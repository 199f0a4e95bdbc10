#include "TugOutScore.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "TugOutBalls.h"

REGISTER(TugOutScore)
REGISTER(TugOutSpawnerTeamSetter)
REGISTER(TugOutScoreObjectTool)
REGISTER(TugOutVase)
REGISTER(TugOutVaseGroups)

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

// Its siblings belong to the target, too, except when their parent is the whole level.
void TugOutScore::LetThrough(const SceneObject& ball, bool through) const
{
    const Ref<Transform> parent = transform().Parent();
    const SceneObject& whole = parent && !parent->object->Get<SceneContext>() ? *parent->object : *object;
    for (const Ref<Collider>& own : whole.AllInChildren<Collider>())
        for (const Ref<Collider>& other : ball.AllInChildren<Collider>())
            if (!other->trigger)
                Physics::IgnorePair(*own, *other, through);
}

void TugOutSpawnerTeamSetter::OnCreate()
{
    BRGameObject::OnCreate();
    BREvents::AddListener(this, &TugOutSpawnerTeamSetter::OnObjectSpawned);
}

void TugOutSpawnerTeamSetter::OnObjectSpawned(const ObjectSpawnerController::ObjectSpawnedEvent& event)
{
    if (m_Team == EPlayerTeam::None || event.sender != object || !event.GameObject)
        return;
    for (const Ref<TugOutScore>& score : event.GameObject->AllInChildren<TugOutScore>(true))
        score->SetTeamToScore(m_Team);
}

void TugOutScoreObjectTool::OnFrame()
{
    if (!std::exchange(m_Change, false))
        return;
    for (const Ref<Collider>& near : Physics::CollidersInSphere(transform().Position(), m_Area))
        for (const Ref<TugOutScore>& score : near->object->AllInChildren<TugOutScore>())
            score->SetTeamToScore(m_Team);
}

// Vases

void TugOutVase::OnCreate()
{
    BRGameObject::OnCreate();
    object->Get<Collider>()->SetEnabled(false);
}

void TugOutVase::Appear() { m_IsWanted = true; }

void TugOutVase::StandUp()
{
    m_IsThere = true;
    object->Get<Collider>()->SetEnabled(true);
}

void TugOutVase::Leave()
{
    m_IsWanted = false;
    if (std::exchange(m_IsThere, false))
        object->Get<Collider>()->SetEnabled(false);
}

void TugOutVase::Break()
{
    m_IsWanted = false;
    if (!std::exchange(m_IsThere, false))
        return;
    const Vector3 place = transform().Position() + Up * .6f;
    ParticleHelper::PlayParticleSystem(m_Pieces, place, ParticleHelper::ToCamera(place));
    AudioHelper::PlayAudio(m_Sound);
    if (m_Inside) {
        m_Inside->transform().SetRotation(m_Looks->Rotation());
        m_Inside->SetActive(false); // restart, because the effect may still be playing
        m_Inside->SetActive(true);
    }
    m_Size.value = 0;
    StartRoutine(DisableColliderCR());
}

Routine TugOutVase::DisableColliderCR()
{
    co_await NextFrame(); // the ball still touches the vase
    object->Get<Collider>()->SetEnabled(false);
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
    constexpr float room = 1.8f; // metres; a nearer ball would break the vase at once
    if (m_IsWanted && !m_IsThere && !IsBallWithin(room))
        StandUp();
    constexpr float fears = 3, cowers = .9f; // metres; share of its height, so that its number stays readable
    m_Size.Advance(Time::delta, m_IsThere ? 1 : 0);
    if (!m_IsThere && m_Size.value <= 0)
        m_Size.value = m_Size.speed = 0;
    m_Looks->object->SetActive(m_Size.value > 0);
    m_Height.Advance(Time::delta, IsBallWithin(fears) ? cowers : 1);
    const float size = std::max(.01f, m_Size.value), high = std::clamp(m_Height.value, .75f, 1.3f), wide = 1 / std::sqrt(high);
    m_Looks->SetLocalScale(Vector3(wide, high, wide) * size);
    if (const Ref<Camera> camera = Camera::Main())
        m_Looks->SetRotation(LookRotation(GetZeroYNormalizedVector(-camera->transform().Forward())) * Euler(-m_LeansBack, 0, 0));
}

// Their groups

void TugOutVaseGroups::OnCreate()
{
    BRGameObject::OnCreate();
    BREvents::AddListener(this, &TugOutVaseGroups::OnStart);
}

void TugOutVaseGroups::Show()
{
    m_IsThere = true;
    m_Since = 0;
    for (const Ref<TugOutVase>& vase : Group())
        vase->Appear();
    m_Worth = m_Left = GoodPoints();
}

void TugOutVaseGroups::Clear()
{
    m_IsThere = false;
    m_Since = 0;
    for (const Ref<TugOutVase>& vase : Group())
        vase->Leave();
    m_Group = (m_Group + 1) % transform().ChildCount();
}

int TugOutVaseGroups::GoodPoints() const
{
    int points = 0;
    for (const Ref<TugOutVase>& vase : Group())
        if (vase->IsWhole())
            points += std::max(vase->object->Get<TugOutScore>()->Points(), 0);
    return points;
}

void TugOutVaseGroups::OnFrame()
{
    if (!m_IsPlayed)
        return;
    m_Since += Time::delta;
    if (!m_IsThere) {
        if (m_Since > m_Breath)
            Show();
        return;
    }
    // If at most 1 / `few` of a group's points are left, the group waits for only the share `hurry` of `m_Patience`.
    constexpr int few = 3;
    constexpr float hurry = .2f;
    const int left = GoodPoints();
    if (left != std::exchange(m_Left, left))
        m_Since = 0;
    if (left == 0 || m_Since > m_Patience * (left * few > m_Worth ? 1 : hurry))
        Clear();
}
